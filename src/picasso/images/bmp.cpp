// BMP files: 8 bits with a palette, 16 and 24 bits, bottom row first.
#include <cstring>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "picasso/images/image_data.h"
#include "picasso/images/image_files.h"

namespace
{
constexpr uint32_t FILE_HEADER_SIZE = 14;
constexpr uint32_t INFO_HEADER_SIZE = 40;
constexpr uint32_t PALETTE_SIZE = 1024;
constexpr uint32_t PALETTE_ENTRIES = 256;

constexpr size_t RowBytes(uint32_t width, uint32_t bytesPerPixel)
{
    // Rows are padded to a multiple of four bytes: 5 pixels of 3 bytes are 15, stored as 16.
    return (size_t{width} * bytesPerPixel + 3) / 4 * 4;
}

struct T_BMP_HEADER
{
    uint32_t pixelOffset;       // from the start of the file
    uint32_t infoSize;
    int32_t  width, height;
    uint16_t depth;             // bits a pixel
    uint32_t compression;
    uint32_t colours;           // of the palette; 0 for all that the depth allows

    uint32_t PixelBytes() const { return depth / 8u; }
};

// The reads follow the order of the fields in the file, so none can be moved or dropped without
// shifting the rest. Running out of data isn't noticed here; LoadBMP asks the reader afterwards.
T_BMP_HEADER ReadHeader(cByteReader& reader)
{
    T_BMP_HEADER header;
    reader.Skip(FILE_HEADER_SIZE - sizeof(uint32_t));
    header.pixelOffset = reader.Read<uint32_t>();
    header.infoSize = reader.Read<uint32_t>();
    header.width = reader.Read<int32_t>();
    header.height = reader.Read<int32_t>();
    reader.Skip(sizeof(uint16_t));          // planes
    header.depth = reader.Read<uint16_t>();
    header.compression = reader.Read<uint32_t>();
    reader.Skip(3 * sizeof(uint32_t));      // size and resolution
    header.colours = reader.Read<uint32_t>();
    reader.Skip(sizeof(uint32_t));          // important colours
    // An infoSize below 40 skips nothing, as the subtraction would wrap; IsPlain refuses such a
    // header.
    if (header.infoSize > INFO_HEADER_SIZE)
        reader.Skip(header.infoSize - INFO_HEADER_SIZE);    // masks and colour space of newer programs
    return header;
}

// A negative height, which marks a file with its top row first, is refused, as is any compression.
// The upper limits also keep the later size calculations small.
bool IsPlain(const T_BMP_HEADER& header)
{
    return header.infoSize >= INFO_HEADER_SIZE && header.compression == 0 && header.width > 0 && header.height > 0 &&
           header.width <= UINT16_MAX &&
           header.height <= UINT16_MAX;
}

// MODE_SCREEN for a depth that isn't read.
uint32_t ModeOf(const T_BMP_HEADER& header)
{
    switch (header.depth)
    {
    case 8: return MODE_P_8;
    case 16: return MODE_RGB_565;
    case 24: return MODE_ARGB_8888;
    default: return MODE_SCREEN;
    }
}

// --- Pixels

// The file has five bits for each channel; green's sixth repeats its highest.
uint16_t To565(uint32_t word)
{
    // Red and green move up by one bit to make room for green's sixth. Green 16 alone is 0x0200
    // and becomes 0x0420, which is 33 of 63; full white, 0x7FFF, becomes 0xFFFF.
    return uint16_t((word & 0x7FE0) << 1 | (word >> 4 & 0x20) | (word & 0x1F));
}

// Pixels are put together from single bytes, low byte first, because 24-bit pixels don't lie on
// word boundaries. Those get full alpha, since the file has none.
void ReadRow(const uint8_t* row, T_RASTER* raster, uint32_t y, uint32_t bytes)
{
    const size_t first = size_t{y} * raster->width;
    for (size_t i = first; i < first + raster->width; ++i, row += bytes)
    {
        if (raster->mode == MODE_P_8)
            raster->data[i] = row[0];
        else if (raster->mode == MODE_RGB_565)
            reinterpret_cast<uint16_t*>(raster->data)[i] = To565(uint32_t{row[1]} << 8 | row[0]);
        else
            reinterpret_cast<uint32_t*>(raster->data)[i] = 0xFF000000 | uint32_t{row[2]} << 16 | uint32_t{row[1]} << 8 | row[0];
    }
}

// The order is that of the bytes in the file, as WriteRow copies the struct as it is.
struct T_PIXEL
{
    uint8_t b, g, r;
};

T_PIXEL PixelAt(const T_RASTER& raster, size_t index)
{
    if (raster.mode == MODE_RGB_332)
    {
        const uint32_t byte = raster.data[index];
        // The bits are only shifted to the top and not spread over the range, so a byte of 0xFF
        // gives red and green 224 and blue 192.
        return {uint8_t(byte << 6), uint8_t((byte & 0x1C) << 3), uint8_t(byte & 0xE0)};
    }
    if (raster.mode == MODE_RGB_565)
    {
        const uint32_t word = reinterpret_cast<const uint16_t*>(raster.data)[index];
        // Here too the low bits stay zero: 0xFFFF gives 248 for red and blue and 252 for green.
        return {uint8_t((word & 0x1F) << 3), uint8_t(word >> 3 & 0xFC), uint8_t(word >> 8 & 0xF8)};
    }

    // Full channels come out as 254, as in all pictures that were ever saved so.
    const auto     scaled = [](uint32_t channel) { return uint8_t((channel & 0xFF) * 255 >> 8); };
    const uint32_t colour = reinterpret_cast<const uint32_t*>(raster.data)[index];
    return {scaled(colour), scaled(colour >> 8), scaled(colour >> 16)};
}

// Writes the pixels only. The padding at the row's end is left as the caller prepared it.
void WriteRow(const T_RASTER& raster, uint32_t y, uint8_t* out)
{
    const size_t first = size_t{y} * raster.width;
    if (raster.mode == MODE_P_8)
    {
        memcpy(out, raster.data + first, raster.width);
        return;
    }
    for (uint32_t x = 0; x < raster.width; ++x, out += sizeof(T_PIXEL))
    {
        const T_PIXEL pixel = PixelAt(raster, first + x);
        memcpy(out, &pixel, sizeof(pixel));
    }
}

// The two headers together must come to exactly 54 bytes, because SaveBMP places the palette and
// the pixels by that sum. The writes therefore have to keep their order and widths.
void WriteHeaders(cByteWriter& writer, const T_RASTER& raster, uint32_t offset, uint32_t fileSize)
{
    const bool     hasPalette = raster.mode == MODE_P_8;
    const uint32_t colours = hasPalette ? PALETTE_ENTRIES : 0;
    writer.Write("BM", 2);
    writer.Write(fileSize);
    writer.Write(uint32_t{0});
    writer.Write(offset);

    writer.Write(INFO_HEADER_SIZE);
    writer.Write(uint32_t{raster.width});
    writer.Write(uint32_t{raster.height});
    writer.Write(uint16_t{1});
    writer.Write(uint16_t(hasPalette ? 8 : 24));
    for (uint32_t word : {0u, 0u, 0u, 0u, colours, colours})    // compression, size, resolution
        writer.Write(word);
}
}

// Checks the header and takes the pixel data before any raster is allocated, so a file too short
// for the size it claims is refused first. Null is returned on every failure; otherwise the caller
// owns the bitmap.
T_BITMAP* LoadBMP(const char* path)
{
    const cImageData file(path);
    if (!file)
        return nullptr;
    cByteReader        reader(file.Data(), file.Size());
    const T_BMP_HEADER header = ReadHeader(reader);
    if (!reader.Good() || !IsPlain(header))
        return ReportDamagedImage(path);
    const uint32_t mode = ModeOf(header);
    // A sound file of another depth, such as 32 bits, gets its own message and isn't reported as
    // damaged.
    if (mode == MODE_SCREEN)
    {
        myprintf(1, "Can't open bitmap, unknown raster mode: %s", path);
        return nullptr;
    }

    uint32_t palette[PALETTE_ENTRIES] = {};
    // A count of 0 stands for all 256 entries, and larger counts are cut to the array. Entries
    // that the file doesn't give stay 0.
    if (mode == MODE_P_8)
        reader.Read(palette, std::min(header.colours ? header.colours : PALETTE_ENTRIES, PALETTE_ENTRIES) * sizeof(uint32_t));
    // Only forward: if the offset lies before the current position, the pixels are read from where
    // the reader stands.
    if (header.pixelOffset > reader.Position())
        reader.Skip(header.pixelOffset - reader.Position());
    const size_t   rowBytes = RowBytes(uint32_t(header.width), header.PixelBytes());
    const uint8_t* rows = reader.Take(rowBytes * size_t(header.height));
    if (!reader.Good())
        return ReportDamagedImage(path);
    // The smart pointer frees the bitmap if the palette can't be set; release() at the end hands
    // it to the caller.
    T_NEW_BITMAP bitmap = NewBitmap(mode, uint32_t(header.width), uint32_t(header.height));
    if (!bitmap || (mode == MODE_P_8 && !SetRasterPalette(&bitmap->raster, palette)))
    {
        myprintf(1, "Could not allocate raster for bitmap");
        return nullptr;
    }
    // The first row in the file is the lowest of the picture, so y runs from height - 1 down to 0.
    // Testing before the decrement ends the loop properly with an unsigned counter.
    for (uint32_t y = bitmap->raster.height; y-- > 0; rows += rowBytes)
        ReadRow(rows, &bitmap->raster, y, header.PixelBytes());
    return bitmap.release();
}

// Paletted rasters are saved with 8 bits, the three other modes with 24. A picture in MODE_RGB_565
// therefore comes back from LoadBMP as MODE_ARGB_8888.
bool SaveBMP(const char* path, T_BITMAP* bitmap)
{
    const T_RASTER& raster = bitmap->raster;
    const bool      hasPalette = raster.mode == MODE_P_8;
    // MODE_P_8 needs its palette as well, since that is copied into the file below.
    if (!raster.data || (raster.mode != MODE_RGB_332 && raster.mode != MODE_RGB_565 && raster.mode != MODE_ARGB_8888 &&
                         !(hasPalette && raster.palette)))
        return false;

    const size_t         rowBytes = RowBytes(raster.width, hasPalette ? 1 : 3);
    // 14 + 40 + 1024 = 1078 with a palette, 54 without.
    const uint32_t       offset = FILE_HEADER_SIZE + INFO_HEADER_SIZE + (hasPalette ? PALETTE_SIZE : 0);
    // The vector starts out zeroed, which also fills the padding that WriteRow leaves untouched.
    std::vector<uint8_t> output(offset + rowBytes * raster.height);
    cByteWriter          writer(output.data(), output.size());
    WriteHeaders(writer, raster, offset, uint32_t(output.size()));
    if (hasPalette)
        writer.Write(raster.palette, PALETTE_SIZE);
    uint8_t* out = output.data() + offset;
    for (uint32_t y = raster.height; y-- > 0; out += rowBytes)
        WriteRow(raster, y, out);
    return SaveImageData(path, output.data(), output.size());
}
