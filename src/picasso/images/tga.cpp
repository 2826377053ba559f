// TGA files: palettes, grey and true colour, plain or run-length packed.
#include <algorithm>
#include <array>
#include <cstring>
#include <span>

#include "exec/core/bytes.h"
#include "exec/core/log.h"
#include "picasso/images/image_data.h"
#include "picasso/images/image_files.h"

namespace
{
constexpr uint32_t HEADER_SIZE = 18;
constexpr uint32_t LARGEST_SIDE = 32767;
constexpr uint32_t PALETTE_ENTRIES = 256;
constexpr uint8_t  TOP_FIRST = 0x20;            // of the descriptor
constexpr uint8_t  ALPHA_BITS = 0x0F;           // of the descriptor: how many a pixel has

enum T_TGA_KIND : uint8_t
{
    TGA_PALETTE    = 1,
    TGA_COLOUR     = 2,
    TGA_GREY       = 3,
    TGA_RUN_LENGTH = 8,                         // added to one of these
};

struct T_TGA_HEADER
{
    uint8_t  idLength;
    uint8_t  hasPalette;
    uint8_t  kind;
    uint16_t firstEntry;
    uint16_t entryCount;
    uint8_t  entryBits;
    uint16_t width, height;
    uint8_t  depth;                             // bits a pixel
    uint8_t  descriptor;

    // Rounds 15 bits up to 2 bytes: 16 / 8 is 2, and 16 bits give 17 / 8, also 2. Depths of 8, 24
    // and 32 give 1, 3 and 4.
    uint32_t PixelBytes() const { return (depth + 1u) / 8; }
    bool     IsPacked() const { return kind & TGA_RUN_LENGTH; }
    // Kind 10 is 2 + 8, a packed true colour picture, and gives TGA_COLOUR.
    uint8_t  Content() const { return uint8_t(kind & ~TGA_RUN_LENGTH); }
};

// Reads the fields in file order and leaves the reader behind the picture's id, where the palette
// or the pixels begin. A short file isn't noticed here: LoadTGA must ask Good before it uses the
// header.
T_TGA_HEADER ReadHeader(cByteReader& reader)
{
    T_TGA_HEADER header;
    header.idLength = reader.Read<uint8_t>();
    header.hasPalette = reader.Read<uint8_t>();
    header.kind = reader.Read<uint8_t>();
    header.firstEntry = reader.Read<uint16_t>();
    header.entryCount = reader.Read<uint16_t>();
    header.entryBits = reader.Read<uint8_t>();
    reader.Skip(2 * sizeof(uint16_t));          // origin
    header.width = reader.Read<uint16_t>();
    header.height = reader.Read<uint16_t>();
    header.depth = reader.Read<uint8_t>();
    header.descriptor = reader.Read<uint8_t>();
    reader.Skip(header.idLength);
    return header;
}

// The mode that the pixels arrive in; MODE_SCREEN for a kind that isn't known.
uint32_t ModeOf(const T_TGA_HEADER& header)
{
    const uint32_t depth = header.depth;
    switch (header.Content())
    {
    case TGA_PALETTE:
        // The sum of first and count keeps ReadTGAColourMap inside its array: 16 + 240 is
        // accepted, 16 + 241 is not.
        return depth == 8 && header.hasPalette == 1 && header.firstEntry + header.entryCount <= int(PALETTE_ENTRIES) ? MODE_P_8
                                                                                                                     : MODE_SCREEN;
    case TGA_COLOUR: return depth == 15 || depth == 16 ? MODE_ARGB_1555 : depth == 24 || depth == 32 ? MODE_ARGB_8888 : MODE_SCREEN;
    case TGA_GREY: return depth == 8 ? MODE_I_8 : MODE_SCREEN;
    default: return MODE_SCREEN;
    }
}

// --- The palette

uint32_t ReadPaletteEntry(cByteReader& reader, uint32_t bytes)
{
    constexpr uint32_t OPAQUE = 0xFF000000;
    uint8_t            entry[4] = {};
    reader.Read(entry, bytes);
    const uint32_t word = entry[0] | uint32_t{entry[1]} << 8;
    switch (bytes)
    {
    // One grey byte goes into all four channels, alpha too: 0x7F becomes 0x7F7F7F7F.
    case 1: return word * 0x01010101;
    // Five bits a channel move to the top of their bytes, so 0x7FFF becomes 0xFFF8F8F8. The
    // highest bit of the word is ignored and the entry is opaque.
    case 2: return OPAQUE | (word & 0x7C00) << 9 | (word & 0x03E0) << 6 | (word & 0x001F) << 3;
    case 3: return OPAQUE | uint32_t{entry[2]} << 16 | word;
    default: return uint32_t{entry[3]} << 24 | uint32_t{entry[2]} << 16 | word;
    }
}

// Entries outside the file's are 0. Files without a palette of use may still carry one.
bool ReadTGAColourMap(cByteReader& reader, const T_TGA_HEADER& header, T_RASTER* raster)
{
    if (!header.hasPalette)
        return true;
    const uint32_t bytes = (header.entryBits + 1u) / 8;
    if (bytes < 1 || bytes > 4)
        return false;
    // The pixels follow the palette, so one that isn't needed must still be stepped over.
    if (raster->mode != MODE_P_8)
    {
        reader.Skip(size_t{bytes} * header.entryCount);
        return reader.Good();
    }
    std::array<uint32_t, PALETTE_ENTRIES> palette = {};
    for (uint32_t i = 0; i < header.entryCount; ++i)
        palette[header.firstEntry + i] = ReadPaletteEntry(reader, bytes);
    // One test after the loop is enough, as ModeOf limits it to 256 entries. A palette cut short
    // is never set.
    return reader.Good() && SetRasterPalette(raster, palette.data());
}

// --- Pixels

// Runs of one pixel and runs of different ones, which may go on from row to row.
class cRunReader
{
public:
    cRunReader(cByteReader& reader, uint32_t pixelBytes) : m_reader(reader), m_pixelBytes(pixelBytes) {}

    // Fills out with exactly the given number of pixels, unless the data ends first. What is left
    // of a run stays in m_left for the next call: with rows of 100, a run of 128 fills one row and
    // the first 28 pixels of the next. The caller must therefore use one reader for the whole
    // picture.
    void Read(uint8_t* out, uint32_t pixels)
    {
        while (pixels && m_reader.Good())
        {
            if (!m_left)
                StartRun();
            // At least 1, since StartRun never leaves m_left at 0, so the loop always moves on. A
            // run longer than the row is cut here and can't write past it.
            const uint32_t count = std::min(pixels, m_left);
            if (m_repeats)
            {
                for (uint32_t i = 0; i < count; ++i)
                    memcpy(out + i * m_pixelBytes, m_pixel, m_pixelBytes);
            }
            else
            {
                m_reader.Read(out, size_t{count} * m_pixelBytes);
            }
            out += size_t{count} * m_pixelBytes;
            pixels -= count;
            m_left -= count;
        }
    }

private:
    void StartRun()
    {
        const auto head = m_reader.Read<uint8_t>();
        // The low seven bits hold the length less one: 0x83 repeats one pixel 4 times, 0x03
        // announces 4 different ones.
        m_left = (head & 0x7Fu) + 1;
        m_repeats = head & 0x80;
        if (m_repeats)
            m_reader.Read(m_pixel, m_pixelBytes);
    }

    cByteReader& m_reader;
    uint32_t     m_pixelBytes;
    uint32_t     m_left = 0;
    bool         m_repeats = false;
    // Room for the largest pixel; ModeOf lets no depth above 32 through.
    uint8_t      m_pixel[4] = {};
};

// From three bytes a pixel to four, in place.
void SpreadRow(uint8_t* row, uint32_t width)
{
    // Runs from the right, because the wider pixels would otherwise cover those not yet read.
    // Pixel 1 is read from bytes 3 to 5 and written to 4 to 7, and pixel 0 in bytes 0 to 2 stays
    // whole. Each colour is put together before its own bytes are overwritten.
    for (uint32_t x = width; x-- > 0;)
    {
        const uint8_t* from = row + x * 3;
        const uint32_t colour = 0xFF000000 | uint32_t{from[2]} << 16 | uint32_t{from[1]} << 8 | from[0];
        memcpy(row + x * sizeof(colour), &colour, sizeof(colour));
    }
}

bool ReadRows(cByteReader& reader, const T_TGA_HEADER& header, T_RASTER* raster)
{
    const uint32_t bytes = header.PixelBytes(), height = raster->height;
    const size_t   rowBytes = size_t{raster->width} * GetModeBytesPerPixel(raster->mode);
    cRunReader     runs(reader, bytes);
    for (uint32_t i = 0; i < height && reader.Good(); ++i)
    {
        // Without TOP_FIRST the file starts with the bottom row: of 3 rows, the first one read
        // goes to row 2.
        uint8_t* row = raster->data + rowBytes * (header.descriptor & TOP_FIRST ? i : height - 1 - i);
        if (header.IsPacked())
            runs.Read(row, raster->width);
        else
            reader.Read(row, size_t{raster->width} * bytes);
        // Depth 24 comes in MODE_ARGB_8888, so the row has room for four bytes a pixel while the
        // file filled only three.
        if (bytes == 3)
            SpreadRow(row, raster->width);
    }
    return reader.Good();
}

// Programs that know no alpha leave its bits at 0. Their pictures aren't invisible.
template <class PIXEL>
void FillMissingAlpha(T_RASTER* raster, PIXEL alpha)
{
    const std::span pixels(reinterpret_cast<PIXEL*>(raster->data), size_t{raster->width} * raster->height);
    PIXEL           used = 0;
    for (const PIXEL pixel : pixels)
        used |= pixel;
    // Any alpha bit set in any pixel means that the alpha is real, and it stays. A picture of
    // nothing but zeros stays as it is too. With pixels 0x00102030 and 0x00FF0000 there is colour
    // but no alpha, so both become opaque.
    if (!used || used & alpha)
        return;
    for (PIXEL& pixel : pixels)
        pixel |= alpha;
}
}

T_BITMAP* LoadTGA(const char* path)
{
    const cImageData file(path);
    if (!file)
        return nullptr;
    cByteReader        reader(file.Data(), file.Size());
    const T_TGA_HEADER header = ReadHeader(reader);
    const uint32_t     mode = ModeOf(header);
    // Tested before anything is allocated, as the sizes of a short or unknown file mean nothing.
    if (!reader.Good() || mode == MODE_SCREEN || header.width > LARGEST_SIDE || header.height > LARGEST_SIDE)
        return ReportDamagedImage(path);

    T_NEW_BITMAP bitmap = NewBitmap(mode, header.width, header.height);
    // The palette comes before the rows in the file, and both move the same reader, so this order
    // is fixed. A side of 0 ends here as well, because NewBitmap then gives null.
    if (!bitmap || !ReadTGAColourMap(reader, header, &bitmap->raster) || !ReadRows(reader, header, &bitmap->raster))
        return ReportDamagedImage(path);
    // Only for files whose descriptor declares no alpha bits. Pictures of 24 bits got their alpha
    // in SpreadRow and pass through FillMissingAlpha unchanged.
    if (mode == MODE_ARGB_1555 && !(header.descriptor & ALPHA_BITS))
        FillMissingAlpha<uint16_t>(&bitmap->raster, 0x8000);
    if (mode == MODE_ARGB_8888 && !(header.descriptor & ALPHA_BITS))
        FillMissingAlpha<uint32_t>(&bitmap->raster, 0xFF000000);
    if (header.IsPacked())
        bitmap->loadOptions |= BITMAP_RUN_LENGTH;
    return bitmap.release();
}

bool SaveTGA(const char* path, T_BITMAP* bitmap)
{
    constexpr uint8_t COLOUR_DEPTH = 32;
    const T_RASTER&   raster = bitmap->raster;
    // Nothing is converted here; a bitmap in another mode is refused.
    if (raster.mode != MODE_ARGB_8888 || !raster.data)
        return false;

    std::vector<uint8_t> output(HEADER_SIZE + size_t{raster.size});
    cByteWriter          writer(output.data(), output.size());
    // These 12 bytes, two sides of 2 bytes each, the depth and the descriptor make up the 18 of
    // HEADER_SIZE.
    for (uint8_t byte : {0, 0, int{TGA_COLOUR}, 0, 0, 0, 0, 0, 0, 0, 0, 0})
        writer.Write(byte);
    writer.Write(raster.width);
    writer.Write(raster.height);
    writer.Write(COLOUR_DEPTH);
    writer.Write(uint8_t{0});
    const size_t rowBytes = size_t{raster.width} * sizeof(uint32_t);
    // The descriptor written above is 0, without TOP_FIRST, so the bottom row has to go first.
    for (uint32_t row = raster.height; row-- > 0;)
        writer.Write(raster.data + row * rowBytes, rowBytes);
    return SaveImageData(path, output.data(), output.size());
}
