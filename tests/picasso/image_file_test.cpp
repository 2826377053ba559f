// Image files of the four formats, whole and damaged.
#include <jpeglib.h>
#include <png.h>

#include "exec/core/bytes.h"
#include "picture_context.h"

namespace
{
using T_LOADER = T_BITMAP* (*)(const char*);
using T_SAVER = bool (*)(const char*, T_BITMAP*);

// One row per file extension, so that the same round trip runs through each loader and saver. A
// loader returns null for a file it refuses, and a saver returns false if it can't write.
struct T_IMAGE_FORMAT
{
    const char* extension;
    T_LOADER    load;
    T_SAVER     save;
    uint32_t    tolerance;      // of a channel after saving and loading
    bool        keepsAlpha;
};
constexpr T_IMAGE_FORMAT FORMATS[] = {
    {"png", LoadPNG, SavePNG, 0, true}, {"tga", LoadTGA, SaveTGA, 0, true}, {"jpg", LoadJPEG, SaveJPEG, 6, false},
    {"jpeg", LoadJPEG, SaveJPEG, 6, false}, {"bmp", LoadBMP, SaveBMP, 1, false}};

// Tests write a file into the test folder, byte by byte or through a saver, load it and compare
// the pixels as 32-bit colours. Damaged files are made by changing bytes of a good one, so that a
// refusal comes from that change.
class ImageFiles : public cPictureTest
{
protected:
    // This setting is global and changes how files are opened. Resetting it here also works when a
    // failed ASSERT leaves the test early.
    ~ImageFiles() override { ResourceOpenArgument = 0; }

    std::string Write(const char* name, const std::vector<uint8_t>& bytes)
    {
        // EXPECT and not ASSERT, because an ASSERT can only stand in a function that returns
        // nothing.
        EXPECT_TRUE(WriteWholeFile(PathOf(name).c_str(), bytes.data(), bytes.size()));
        return PathOf(name);
    }

    static T_BITMAP BitmapOf(const T_RASTER& raster)
    {
        T_BITMAP bitmap = {};
        CopyRasterRecord(&raster, &bitmap.raster);
        return bitmap;
    }
};

// The largest difference in red, green or blue; alpha is left out. 0xFF102030 and 0x00132030
// differ by 3. The channels are compared as signed numbers, since an unsigned difference below 0
// would wrap round.
uint32_t Difference(uint32_t a, uint32_t b)
{
    uint32_t most = 0;
    for (uint32_t shift = 0; shift < 24; shift += 8)
        most = std::max(most, uint32_t(std::abs(int32_t(a >> shift & 0xFF) - int32_t(b >> shift & 0xFF))));
    return most;
}

// Odd sizes fill no whole words or blocks. Files that end too early are refused.
TEST_F(ImageFiles, SavedAndLoaded)
{
    // No channel leaves its byte: at x = 40 and y = 22 alpha is 240, red 200 and green 198. Slow
    // changes also keep the loss of JPEG small.
    const auto smooth = [](uint32_t x, uint32_t y) { return (x * 6) << 24 | (x * 5) << 16 | (y * 9) << 8 | 100; };
    for (const T_IMAGE_FORMAT& format : FORMATS)
    {
        SCOPED_TRACE(format.extension);
        const std::string path = PathOf("picture.") + format.extension;
        T_SCRATCH_RASTER  picture;
        T_PICTURE(41, 23, smooth).GiveTo(&picture);
        auto* bitmap = static_cast<T_BITMAP*>(CreateResource(&BitmapSettings.bitmaps, "picture", nullptr, RES_OWN_NAME));
        picture.GiveTo(&bitmap->raster);
        // Saving and opening go by the path here, so this also checks that the extension leads to
        // the right format.
        ASSERT_TRUE(SaveResourceAs(bitmap, path.c_str()));

        const auto* loaded = OpenResourceAs<T_BITMAP>(&BitmapSettings.bitmaps, path.c_str(), RES_FULL_PATH | RES_OWN_NAME);
        ASSERT_TRUE(loaded);
        ASSERT_EQ(loaded->raster.width, 41);
        ASSERT_EQ(loaded->raster.height, 23);
        ASSERT_EQ(loaded->raster.mode, MODE_ARGB_8888);
        for (uint32_t i = 0; i < 41 * 23; ++i)
        {
            const uint32_t colour = ColoursOf(&loaded->raster)[i], expected = smooth(i % 41, i / 41);
            ASSERT_LE(Difference(colour, expected), format.tolerance) << i;
            // Formats without alpha must come back opaque, although the picture that was saved is
            // mostly translucent.
            ASSERT_EQ(colour >> 24, format.keepsAlpha ? expected >> 24 : 255) << i;
        }
        ExpectAllCutsRefused(path, format.load);
        // A folder that isn't there and a file that isn't there must be reported by the return
        // value.
        EXPECT_FALSE(format.save(PathOf("no folder\\picture").c_str(), bitmap));
        EXPECT_FALSE(format.load(PathOf("missing").c_str()));
    }
}

// --- PNG

TEST_F(ImageFiles, PngOfEveryKindBecomesTrueColour)
{
    // Samples narrower than a byte start at its high bits: 0x40 is 01 in binary at one bit each,
    // black and then white. Of 16-bit samples the high byte counts, so 10, 0 becomes 0x0A. The
    // palette row 0x10 means entry 1 and then entry 0.
    const struct
    {
        png_byte             type, depth;
        std::vector<uint8_t> row;       // of two pixels
        T_COLOURS            expected;
    } cases[] = {
        {PNG_COLOR_TYPE_GRAY, 8, {10, 20}, {0xFF0A0A0A, 0xFF141414}},
        {PNG_COLOR_TYPE_GRAY, 1, {0x40}, {0xFF000000, 0xFFFFFFFF}},
        {PNG_COLOR_TYPE_GRAY, 16, {10, 0, 20, 0}, {0xFF0A0A0A, 0xFF141414}},
        {PNG_COLOR_TYPE_GRAY_ALPHA, 8, {10, 1, 20, 2}, {0x010A0A0A, 0x02141414}},
        {PNG_COLOR_TYPE_RGB, 8, {1, 2, 3, 4, 5, 6}, {0xFF010203, 0xFF040506}},
        {PNG_COLOR_TYPE_PALETTE, 4, {0x10}, {0xFF000001, 0xFF0000FF}},
    };
    for (const auto& [type, depth, row, expected] : cases)
    {
        const std::filesystem::path path = m_folder / "kind.png";
        FILE*                       file = fopen(path.c_str(), "wb");
        png_structp                 png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
        png_infop                   info = png_create_info_struct(png);
        const png_color             palette[] = {{0, 0, 255}, {0, 0, 1}};
        png_init_io(png, file);
        png_set_IHDR(png, info, 2, 1, depth, type, PNG_INTERLACE_ADAM7, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
        // A palette image needs its palette set before png_write_info writes the chunks that
        // precede the pixels.
        if (type == PNG_COLOR_TYPE_PALETTE)
            png_set_PLTE(png, info, palette, 2);
        png_write_info(png, info);
        // An interlaced image is written in several passes, and libpng wants the full row again in
        // each of them.
        for (int pass = png_set_interlace_handling(png); pass > 0; --pass)
            png_write_row(png, row.data());
        png_write_end(png, info);
        png_destroy_write_struct(&png, &info);
        // Closed before loading, as the end of the file may still sit in the stream's buffer.
        fclose(file);

        const T_BITMAP* bitmap = LoadPNG(PathOf("kind.png").c_str());
        ASSERT_TRUE(bitmap);
        EXPECT_EQ(ColoursIn(bitmap->raster), expected) << int(type) << " " << int(depth);
    }
}

// --- TGA

std::vector<uint8_t> Tga(uint8_t kind, uint8_t width, uint8_t height, uint8_t depth, uint8_t descriptor,
                         const std::vector<uint8_t>& content,
                         uint8_t firstEntry = 0, uint8_t entries = 0)
{
    const uint8_t        hasPalette = entries ? 1 : 0;
    // The header has 18 bytes, with sizes as low byte and high byte. The first byte announces an
    // id of two bytes, which a loader must skip to find the palette or the pixels.
    std::vector<uint8_t> bytes = {2, hasPalette, kind, firstEntry, 0, entries, 0, uint8_t(hasPalette * 24), 0, 0, 0, 0, width, 0, height, 0,
                                  depth, descriptor, 'i', 'd'};
    std::copy(content.begin(), content.end(), std::back_inserter(bytes));
    return bytes;
}

TEST_F(ImageFiles, TgaKinds)
{
    // Colours are stored blue first and expected from the top row down. In the packed kinds 0x82
    // repeats the next pixel three times and 0x00 is followed by a single one, so the run of 9
    // starts in the first row and fills the second. With two palette entries from 10 on, index 12
    // has no entry and turns black.
    const struct
    {
        const char*          what;
        std::vector<uint8_t> file;
        T_COLOURS            expected;
    } cases[] = {
        {"bottom row first", Tga(2, 1, 2, 24, 0, {1, 2, 3, 4, 5, 6}), {0xFF060504, 0xFF030201}},
        {"top row first", Tga(2, 1, 2, 32, 0x20, {1, 2, 3, 4, 5, 6, 7, 8}), {0x04030201, 0x08070605}},
        {"five bits a channel", Tga(2, 1, 1, 16, 0, {0x00, 0xFC}), {0xFFF80000}},
        {"no alpha", Tga(2, 2, 1, 16, 0, {0x00, 0x7C, 0x00, 0x00}), {0xFFF80000, 0xFF000000}},
        {"an alpha of 0", Tga(2, 1, 1, 32, 8, {1, 2, 3, 0}), {0x00030201}},
        {"grey", Tga(3, 2, 1, 8, 0, {7, 8}), {0xFF070707, 0xFF080808}},
        {"a run over the end of a row", Tga(11, 2, 2, 8, 0x20, {0x00, 1, 0x82, 9}), {0xFF010101, 0xFF090909, 0xFF090909, 0xFF090909}},
        {"packed colours", Tga(10, 3, 1, 24, 0, {0x81, 1, 2, 3, 0x00, 4, 5, 6}), {0xFF030201, 0xFF030201, 0xFF060504}},
        {"palette from entry 10", Tga(1, 3, 1, 8, 0, {1, 2, 3, 4, 5, 6, 10, 11, 12}, 10, 2), {0xFF030201, 0xFF060504, 0xFF000000}},
    };
    for (const auto& [what, file, expected] : cases)
    {
        const T_BITMAP* bitmap = LoadTGA(Write("kind.tga", file).c_str());
        ASSERT_TRUE(bitmap) << what;
        EXPECT_EQ(ColoursIn(bitmap->raster), expected) << what;
    }
    // In turn: no width, an unknown kind, a depth that doesn't fit true colour, a palette image
    // without a palette, and entries 250 to 269, past what a byte can address. The last has more
    // than enough content, so it isn't refused for being short.
    for (const auto& damaged : {Tga(2, 0, 1, 24, 0, {}), Tga(4, 1, 1, 24, 0, {1, 2, 3}), Tga(2, 1, 1, 8, 0, {1}), Tga(1, 1, 1, 8, 0, {0}),
                                Tga(1, 1, 1, 8, 0, std::vector<uint8_t>(100), 250, 20)})
        EXPECT_FALSE(LoadTGA(Write("damaged.tga", damaged).c_str()));

    // Its header asks for 4 GB.
    std::vector<uint8_t> huge = Tga(2, 1, 1, 32, 0, {1, 2, 3, 4});
    // These are the high bytes of width and height, which become 0x7D01 = 32001 each. At four
    // bytes a pixel that is about 4.1 billion bytes, from a file of 24.
    huge[13] = huge[15] = 0x7D;
    EXPECT_FALSE(LoadTGA(Write("huge.tga", huge).c_str()));
    EXPECT_TRUE(cExecScope::boxes.empty());
}

// --- BMP

TEST_F(ImageFiles, BmpRowsFillWholeWords)
{
    T_PICTURE picture(5, 2, T_COLOURS(10, 0xFFFFFFFF));
    T_BITMAP  bitmap = BitmapOf(picture);
    ASSERT_TRUE(SaveBMP(PathOf("white.bmp").c_str(), &bitmap));
    std::vector<uint8_t> bytes = BytesOf(PathOf("white.bmp"));
    // Five pixels of three bytes make 15, filled up to 16 for each of the two rows after 54 bytes
    // of headers.
    ASSERT_EQ(bytes.size(), 54u + 2 * 16);
    // White is stored as 254, within the tolerance of 1 that the format table allows. Byte 69 is
    // the filler after the first row's 15 bytes.
    EXPECT_EQ(bytes[54], 254);
    EXPECT_EQ(bytes[69], 0);

    // Headers that mean another layout are refused.
    for (const auto& [offset, value] : {std::pair{14, 108}, {30, 1}, {25, 0x80}, {18, 6}})
    {
        // Each change starts from the good file. A width of 6 needs rows of 20 bytes, more than
        // the file has, and an info header of 108 bytes would reach past the start of the pixels
        // at 54.
        std::vector<uint8_t> other = bytes;
        other[size_t(offset)] = uint8_t(value);
        EXPECT_FALSE(LoadBMP(Write("other.bmp", other).c_str())) << offset;
    }

    ASSERT_TRUE(ConvertRaster(&picture, nullptr, MODE_P_8));
    // The conversion changed the picture's raster, so the bitmap needs its record anew.
    bitmap = BitmapOf(picture);
    ASSERT_TRUE(SaveBMP(PathOf("palette.bmp").c_str(), &bitmap));
    // 54 bytes of headers and 256 palette entries of four bytes make 1078; a row of five indices
    // is filled up to 8.
    EXPECT_EQ(BytesOf(PathOf("palette.bmp")).size(), 1078u + 2 * 8);
    const T_BITMAP* loaded = LoadBMP(PathOf("palette.bmp").c_str());
    EXPECT_EQ(loaded->raster.mode, MODE_P_8);
    EXPECT_EQ(ColoursIn(loaded->raster), T_COLOURS(10, 0xFFFFFFFF));
}

TEST_F(ImageFiles, BmpOfOtherPrograms)
{
    // One pixel, behind a table of that many colours and a gap.
    const auto colourOf = [this](uint16_t depth, const T_COLOURS& table, uint32_t gap, uint32_t pixel, uint32_t infoSize = 40)
    {
        const uint32_t       offset = uint32_t(14 + infoSize + table.size() * 4 + gap);
        std::vector<uint8_t> bytes(offset + 4);
        cByteWriter          writer(bytes.data(), bytes.size());
        writer.Write("BM", 2);
        // Planes and depth are two 16-bit fields, written as one word: 1 | depth << 16. The row of
        // one pixel takes four bytes, so the file ends at offset + 4.
        for (const uint32_t word : {offset + 4, 0u, offset, infoSize, 1u, 1u, 1u | depth << 16, 0u, 0u, 0u, 0u, uint32_t(table.size()), 0u})
            writer.Write(word);
        writer.Write(std::vector<uint8_t>(infoSize - 40).data(), infoSize - 40);
        for (const uint32_t colour : table)
            writer.Write(colour);
        memcpy(&bytes[offset], &pixel, 4);
        const T_BITMAP* bitmap = LoadBMP(Write("foreign.bmp", bytes).c_str());
        // The mask hides the low three bits, which five-bit channels don't carry. A refused file
        // gives 1, which no masked colour can equal.
        return bitmap ? ColoursIn(bitmap->raster)[0] & 0xF8F8F8 : 1;
    };
    EXPECT_EQ(colourOf(16, {}, 0, 0x7C00), 0xF80000u);
    // 0x03E1 has all five green bits set and a blue of 1, which becomes 8 when moved to the top of
    // its byte.
    EXPECT_EQ(colourOf(16, {}, 0, 0x03E1), 0x00F808u);
    EXPECT_EQ(colourOf(24, {1, 2, 3}, 0, 0x102030), 0x102030u);
    EXPECT_EQ(colourOf(8, {0, 0x405060}, 0, 1), 0x405060u);
    // The pixel is found through the offset in the header; reading right behind the table would
    // hit the gap.
    EXPECT_EQ(colourOf(8, {0, 0x405060}, 100, 1), 0x405060u);
    EXPECT_EQ(colourOf(8, {0, 0x405060}, 0, 1, 124), 0x405060u);
}

// --- JPEG

TEST_F(ImageFiles, LargeJpegsAreDecodedAtTheSizeWanted)
{
    T_PICTURE picture(2048, 64, [](uint32_t, uint32_t) { return 0xFF406080; });
    T_BITMAP  bitmap = BitmapOf(picture);
    ASSERT_TRUE(SaveJPEG(PathOf("wide.jpg").c_str(), &bitmap));
    // Saving converts the raster it is given, so the record goes back to the picture afterwards.
    EXPECT_EQ(bitmap.raster.mode, MODE_BGR_888);
    CopyRasterRecord(&bitmap.raster, &picture);

    ResourceOpenArgument = BITMAP_FIXED_SIZE;
    // Decoding can shrink by halves: 2048, 1024, 512, 256. For 300 the width 256 would be too
    // small, so 512 is taken, and 4000 doesn't enlarge the picture.
    for (const auto& [wanted, width] : {std::pair{512, 512}, {300, 512}, {4000, 2048}})
    {
        BitmapSettings.fixedWidth = uint16_t(wanted);
        const T_BITMAP* loaded = LoadJPEG(PathOf("wide.jpg").c_str());
        EXPECT_EQ(loaded->raster.width, width) << wanted;
    }
}

// Of one pixel, in ten scans.
std::vector<uint8_t> ProgressiveJpeg()
{
    jpeg_compress_struct info = {};
    jpeg_error_mgr       errors;
    unsigned char*       data = nullptr;
    unsigned long        size = 0;
    JSAMPLE              pixel[] = {10, 20, 30};
    JSAMPROW             row = pixel;
    info.err = jpeg_std_error(&errors);
    jpeg_create_compress(&info);
    jpeg_mem_dest(&info, &data, &size);
    info.image_width = info.image_height = 1;
    info.input_components = 3;
    info.in_color_space = JCS_RGB;
    jpeg_set_defaults(&info);
    jpeg_simple_progression(&info);
    jpeg_start_compress(&info, TRUE);
    jpeg_write_scanlines(&info, &row, 1);
    jpeg_finish_compress(&info);
    jpeg_destroy_compress(&info);
    // With an empty buffer to start from, jpeg_mem_dest allocates one that jpeg_destroy_compress
    // doesn't release, so the bytes are copied and the buffer is freed by hand.
    const std::vector<uint8_t> bytes(data, data + size);
    free(data);
    return bytes;
}

// A small file could cost minutes, or gigabytes.
TEST_F(ImageFiles, AJpegOfCountlessScansOrPixelsIsRefused)
{
    const std::vector<uint8_t>   usual = ProgressiveJpeg();
    const std::array<uint8_t, 2> scanMark = {0xFF, 0xDA}, frameMark = {0xFF, 0xC2};
    const auto                   end = usual.end() - 2;
    // From the last start-of-scan mark up to the two bytes that end the image, which makes a piece
    // that can be repeated in front of that end.
    const std::vector<uint8_t>   lastScan(std::find_end(usual.begin(), usual.end(), scanMark.begin(), scanMark.end()), end);
    // With the ten scans of the original these files have 10, 60 and 210, so the limit must lie
    // between the last two.
    for (const auto& [repeated, isRead] : {std::pair{0, true}, {50, true}, {200, false}})
    {
        std::vector<uint8_t> bytes(usual.begin(), end);
        for (int i = 0; i < repeated; ++i)
            bytes.insert(bytes.end(), lastScan.begin(), lastScan.end());
        bytes.insert(bytes.end(), end, usual.end());
        EXPECT_EQ(LoadJPEG(Write("scans.jpg", bytes).c_str()) != nullptr, isRead) << repeated;
    }

    std::vector<uint8_t> huge = usual;
    // Five bytes after the start of the frame mark, past the mark, its length and the sample
    // depth, lie height and width. Both become 0xFEFE = 65278, which libjpeg still accepts as a
    // dimension.
    const auto           size = std::search(huge.begin(), huge.end(), frameMark.begin(), frameMark.end()) + 5;
    std::fill(size, size + 4, uint8_t{0xFE});
    EXPECT_FALSE(LoadJPEG(Write("huge.jpg", huge).c_str()));
}

// Each file holds a picture of four fields, A and B above C and D, as a camera that was held that way stores it.
TEST_F(ImageFiles, PhotosStandUprightHoweverTheCameraWasHeld)
{
    // Fields are taller than wide, so a picture that wasn't turned has the wrong size. Both sides
    // are multiples of 8, so that field edges fall on the edges of JPEG blocks and don't blur.
    constexpr uint32_t WIDTH = 16, HEIGHT = 32;     // of a field
    const auto         grey = [](char field) { return 0xFF000000 | uint32_t(field - 'A') * 0x505050; };
    uint8_t            orientation = 0;
    for (const char* stored : {"ABCD", "BADC", "DCBA", "CDAB", "ACBD", "BDAC", "DBCA", "CADB"})
    {
        SCOPED_TRACE(stored);
        // Orientations 5 to 8 swap the sides. For 6 the file holds B D above A C; a quarter turn
        // clockwise brings A B to the top and C D below.
        const bool     isTurned = ++orientation > 4;
        const uint32_t width = isTurned ? HEIGHT : WIDTH, height = isTurned ? WIDTH : HEIGHT;
        T_PICTURE      photo(2 * width, 2 * height, [&](uint32_t x, uint32_t y) { return grey(stored[y / height * 2 + x / width]); });
        T_BITMAP       bitmap = BitmapOf(photo);
        ASSERT_TRUE(SaveJPEG(PathOf("photo.jpg").c_str(), &bitmap));
        CopyRasterRecord(&bitmap.raster, &photo);

        // An Exif segment of 36 bytes, whose length field of 34 leaves out the two-byte mark. Its
        // numbers are big-endian, and its only entry is tag 0x0112, the orientation.
        const std::vector<uint8_t> note = {0xFF, 0xE1, 0, 34, 'E', 'x', 'i', 'f', 0, 0, 'M', 'M', 0, 42, 0, 0, 0, 8,
                                           0, 1, 1, 0x12, 0, 3, 0, 0, 0, 1, 0, orientation, 0, 0, 0, 0, 0, 0};
        std::vector<uint8_t>       bytes = BytesOf(PathOf("photo.jpg"));
        // The segment belongs right behind the two bytes that start the image.
        bytes.insert(bytes.begin() + 2, note.begin(), note.end());
        T_BITMAP* loaded = LoadJPEG(Write("photo.jpg", bytes).c_str());
        ASSERT_TRUE(loaded && loaded->raster.width == 2 * WIDTH && loaded->raster.height == 2 * HEIGHT);
        for (const char field : {'A', 'B', 'C', 'D'})
        {
            // One pixel inside the top left corner of each field: (1, 1) for A and (17, 33) for D.
            const uint32_t x = (field - 'A') % 2 * WIDTH + 1, y = (field - 'A') / 2 * HEIGHT + 1;
            EXPECT_LT(Difference(ColoursIn(loaded->raster)[y * 2 * WIDTH + x], grey(field)), 4u) << field;
        }
        FreeBitmap(loaded);
    }
}
}
