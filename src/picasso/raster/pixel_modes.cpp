// How the pixels of each mode become colours (0xAARRGGBB) and back.
#include <algorithm>
#include <cstring>

#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"

namespace
{
constexpr uint32_t OPAQUE = 0xFF000000;

constexpr uint32_t Red(uint32_t colour) { return colour >> 16 & 0xFF; }
constexpr uint32_t Green(uint32_t colour) { return colour >> 8 & 0xFF; }
constexpr uint32_t Blue(uint32_t colour) { return colour & 0xFF; }
constexpr uint32_t Alpha(uint32_t colour) { return colour >> 24; }
constexpr uint32_t Grey(uint32_t level) { return level << 16 | level << 8 | level; }

// The weights add up to 1000, so a grey comes back unchanged and white gives exactly 255. The
// division rounds down: pure red, 299 * 255 / 1000, gives 76.
constexpr uint32_t Luminance(uint32_t colour)
{
    return (299 * Red(colour) + 587 * Green(colour) + 114 * Blue(colour)) / 1000;
}

// A channel of fewer bits at the top of its byte; the bits below are set so that full stays full, except in black.
template <uint32_t BITS>
constexpr uint32_t Fill(uint32_t value)
{
    constexpr uint32_t BELOW = 8 - BITS;
    // Fill<3>(7) is 7 << 5 | 31 = 255, Fill<3>(1) is 63 and Fill<3>(0) stays 0. The added bits lie
    // below those the writers keep, so a value that is read and written again returns to the same
    // bits. The value must already be masked to BITS bits, or it runs into the next channel.
    return value ? value << BELOW | ((1u << BELOW) - 1) : 0;
}

inline uint32_t LoadWord(const uint8_t* pixel)
{
    // Pixels are plain bytes with no promise of alignment, so the word goes through memcpy instead
    // of a cast pointer. Its byte order is the machine's, the same as in StoreWord.
    uint16_t word;
    memcpy(&word, pixel, sizeof(word));
    return word;
}

inline void StoreWord(uint8_t* pixel, uint32_t value)
{
    const auto word = static_cast<uint16_t>(value);
    memcpy(pixel, &word, sizeof(word));
}

// --- The modes. Each has its size in bytes, a reader and a writer.

// Red, green and blue in one byte: 3, 3 and 2 bits.
constexpr uint32_t ReadRGB332(uint32_t byte)
{
    // The result has no alpha: T_RGB_332 adds OPAQUE and T_ARGB_8332 its own byte.
    return Fill<3>(byte >> 5) << 16 | Fill<3>(byte >> 2 & 7) << 8 | Fill<2>(byte & 3);
}
constexpr uint32_t PackRGB332(uint32_t colour)
{
    // Each channel keeps its top bits and drops the rest without rounding. 0xFF8040 gives 0xE0 | 4
    // << 2 | 1 = 0xF1, which reads back as 0xFF9F7F because Fill sets the lower bits.
    return (Red(colour) & 0xE0) | Green(colour) >> 5 << 2 | Blue(colour) >> 6;
}

struct T_RGB_332
{
    static constexpr uint32_t SIZE = 1;
    static uint32_t Read(const uint8_t* pixel) { return OPAQUE | ReadRGB332(*pixel); }
    static void     Write(uint32_t colour, uint8_t* pixel) { *pixel = uint8_t(PackRGB332(colour)); }
};

struct T_A_8
{
    static constexpr uint32_t SIZE = 1;
    static uint32_t Read(const uint8_t* pixel) { return uint32_t{*pixel} << 24 | 0xFFFFFF; }
    static void     Write(uint32_t colour, uint8_t* pixel) { *pixel = uint8_t(Luminance(colour)); }
};

struct T_I_8
{
    static constexpr uint32_t SIZE = 1;
    static uint32_t Read(const uint8_t* pixel) { return OPAQUE | Grey(*pixel); }
    static void     Write(uint32_t colour, uint8_t* pixel) { *pixel = uint8_t(Luminance(colour)); }
};

struct T_AI_44
{
    static constexpr uint32_t SIZE = 1;
    // Both halves go to the top of their bytes with zeros below, unlike Fill, so the byte 0xFF
    // reads as 0xF0F0F0F0.
    static uint32_t Read(const uint8_t* pixel) { return (*pixel & 0xF0u) << 24 | Grey((*pixel & 0x0Fu) << 4); }
    static void     Write(uint32_t colour, uint8_t* pixel) { *pixel = uint8_t((Alpha(colour) & 0xF0) | Luminance(colour) >> 4); }
};

struct T_RGB_565
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel)
    {
        const uint32_t word = LoadWord(pixel);
        return OPAQUE | Fill<5>(word >> 11) << 16 | Fill<6>(word >> 5 & 0x3F) << 8 | Fill<5>(word & 0x1F);
    }
    static void Write(uint32_t colour, uint8_t* pixel)
    {
        // The masks pick the top bits of a channel after it has been moved to its place in the
        // word: red's bits 19 to 23 land in 11 to 15, green's 10 to 15 in 5 to 10. Blue needs no
        // mask, since Blue() has already cut it out.
        StoreWord(pixel, (colour >> 8 & 0xF800) | (colour >> 5 & 0x07E0) | Blue(colour) >> 3);
    }
};

struct T_ARGB_1555
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel)
    {
        const uint32_t word = LoadWord(pixel);
        // Five bits are moved up with zeros below, so a full channel reads as 0xF8. The single
        // alpha bit becomes either 0 or 255.
        return (word & 0x8000 ? OPAQUE : 0) | (word & 0x7C00) << 9 | (word & 0x03E0) << 6 | (word & 0x001F) << 3;
    }
    static void Write(uint32_t colour, uint8_t* pixel)
    {
        // Bit 31 of the colour is the one alpha bit that survives, so an alpha of 128 or more
        // becomes opaque and 127 or less fully transparent.
        StoreWord(pixel, (colour >> 16 & 0x8000) | (colour >> 9 & 0x7C00) | (colour >> 6 & 0x03E0) | Blue(colour) >> 3);
    }
};

struct T_ARGB_4444
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel)
    {
        const uint32_t word = LoadWord(pixel), alpha = word >> 12;
        // Only alpha is stretched to its full range: 15 becomes 255, so that opaque pixels stay
        // opaque, while 14 becomes 224. The colour channels get zeros below, and a full one reads
        // as 0xF0.
        return (alpha == 15 ? 255 : alpha << 4) << 24 | (word & 0x0F00) << 12 | (word & 0x00F0) << 8 | (word & 0x000F) << 4;
    }
    static void Write(uint32_t colour, uint8_t* pixel)
    {
        StoreWord(pixel, (colour >> 16 & 0xF000) | (colour >> 12 & 0x0F00) | (colour >> 8 & 0x00F0) | Blue(colour) >> 4);
    }
};

struct T_AI_88
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel) { return uint32_t{pixel[1]} << 24 | Grey(pixel[0]); }
    static void     Write(uint32_t colour, uint8_t* pixel)
    {
        pixel[0] = uint8_t(Luminance(colour));
        pixel[1] = uint8_t(Alpha(colour));
    }
};

struct T_ARGB_8332
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel) { return uint32_t{pixel[1]} << 24 | ReadRGB332(pixel[0]); }
    static void     Write(uint32_t colour, uint8_t* pixel)
    {
        pixel[0] = uint8_t(PackRGB332(colour));
        pixel[1] = uint8_t(Alpha(colour));
    }
};

struct T_L6V5U5
{
    static constexpr uint32_t SIZE = 2;
    static uint32_t Read(const uint8_t* pixel)
    {
        const uint32_t word = LoadWord(pixel);
        // Same idea as T_RGB_565 with the bits shared out differently: six for what becomes red,
        // five each for green and blue. Write has to use the same split.
        return OPAQUE | Fill<6>(word >> 10) << 16 | Fill<5>(word >> 5 & 0x1F) << 8 | Fill<5>(word & 0x1F);
    }
    static void Write(uint32_t colour, uint8_t* pixel)
    {
        StoreWord(pixel, (colour >> 8 & 0xFC00) | (colour >> 6 & 0x03E0) | Blue(colour) >> 3);
    }
};

struct T_BGR_888
{
    static constexpr uint32_t SIZE = 3;
    // Red lies in the first byte. T_RGB_888 has blue there, and this order is all that separates
    // the two.
    static uint32_t Read(const uint8_t* pixel) { return OPAQUE | uint32_t{pixel[0]} << 16 | uint32_t{pixel[1]} << 8 | pixel[2]; }
    static void     Write(uint32_t colour, uint8_t* pixel)
    {
        pixel[0] = uint8_t(Red(colour));
        pixel[1] = uint8_t(Green(colour));
        pixel[2] = uint8_t(Blue(colour));
    }
};

struct T_RGB_888
{
    static constexpr uint32_t SIZE = 3;
    static uint32_t Read(const uint8_t* pixel) { return OPAQUE | uint32_t{pixel[2]} << 16 | uint32_t{pixel[1]} << 8 | pixel[0]; }
    static void     Write(uint32_t colour, uint8_t* pixel)
    {
        pixel[0] = uint8_t(Blue(colour));
        pixel[1] = uint8_t(Green(colour));
        pixel[2] = uint8_t(Red(colour));
    }
};

struct T_ARGB_8888
{
    static constexpr uint32_t SIZE = 4;
    static uint32_t Read(const uint8_t* pixel)
    {
        // The pixel is already a colour in the machine's byte order, so it is copied as it stands.
        // memcpy serves pixels at any address.
        uint32_t colour;
        memcpy(&colour, pixel, sizeof(colour));
        return colour;
    }
    static void Write(uint32_t colour, uint8_t* pixel) { memcpy(pixel, &colour, sizeof(colour)); }
};

// --- The tables: a function a pixel for callers, and one a run for conversions

struct T_MODE_FUNCTIONS
{
    T_PIXEL_READER read;
    // Returns the bytes written, so a caller can step to the next pixel; 0 means that the mode has
    // no writer.
    T_PIXEL_WRITER write;
    void (*readRun)(const uint8_t* pixels, uint32_t* colours, size_t count);    // null without a reader
    void (*writeRun)(const uint32_t* colours, uint8_t* pixels, size_t count);   // null without a writer
};

// Builds the four functions of a mode from its SIZE, Read and Write. The lambdas capture nothing,
// which lets them become plain function pointers. The run versions name Mode directly inside their
// loops, so a run costs one call through a pointer instead of one a pixel.
template <class Mode>
constexpr T_MODE_FUNCTIONS FunctionsOf()
{
    return {
        Mode::Read,
        [](uint32_t colour, uint8_t* pixel)
        {
            Mode::Write(colour, pixel);
            return Mode::SIZE;
        },
        [](const uint8_t* pixels, uint32_t* colours, size_t count)
        {
            for (size_t i = 0; i < count; ++i)
                colours[i] = Mode::Read(pixels + i * Mode::SIZE);
        },
        [](const uint32_t* colours, uint8_t* pixels, size_t count)
        {
            for (size_t i = 0; i < count; ++i)
                Mode::Write(colours[i], pixels + i * Mode::SIZE);
        },
    };
}

constexpr auto MODES = []
{
    std::array<T_MODE_FUNCTIONS, RASTER_MODES> modes{};
    modes.fill({[](const uint8_t*) { return 0u; }, [](uint32_t, uint8_t*) { return 0u; }, nullptr, nullptr});
    modes[MODE_RGB_332] = FunctionsOf<T_RGB_332>();
    modes[MODE_A_8] = FunctionsOf<T_A_8>();
    modes[MODE_I_8] = FunctionsOf<T_I_8>();
    modes[MODE_AI_44] = FunctionsOf<T_AI_44>();
    modes[MODE_ARGB_1555] = modes[MODE_D15S1] = FunctionsOf<T_ARGB_1555>();
    modes[MODE_ARGB_4444] = FunctionsOf<T_ARGB_4444>();
    modes[MODE_AI_88] = FunctionsOf<T_AI_88>();
    modes[MODE_ARGB_8332] = FunctionsOf<T_ARGB_8332>();
    modes[MODE_L6V5U5] = FunctionsOf<T_L6V5U5>();
    modes[MODE_BGR_888] = FunctionsOf<T_BGR_888>();
    modes[MODE_RGB_888] = FunctionsOf<T_RGB_888>();
    for (uint32_t mode : {MODE_16BIT, MODE_RGB_565, MODE_D16_LOCK, MODE_D16})
        modes[mode] = FunctionsOf<T_RGB_565>();
    for (uint32_t mode : {MODE_ARGB_8888, MODE_X8L8V8U8, MODE_Q8W8V8U8, MODE_D32, MODE_D24S8, MODE_D24X8, MODE_D24X4S4})
        modes[mode] = FunctionsOf<T_ARGB_8888>();

    // A vector reads as the colour that shows it. Writing one takes more than a pixel.
    modes[MODE_AXYZ_8888].read = modes[MODE_ARGB_8888].read;
    // Copied from a finished entry, so these lines must follow the loop that fills MODE_ARGB_8888.
    // The write functions keep their defaults, and HasPixelWriter answers false for this mode.
    modes[MODE_AXYZ_8888].readRun = modes[MODE_ARGB_8888].readRun;
    return modes;
}();

template <auto Member>
constexpr auto Column()
{
    // MODES is const, and so is a member taken from it. Without remove_cvref_t the array would
    // have const elements or references, and transform could not fill it.
    std::array<std::remove_cvref_t<decltype(MODES[0].*Member)>, RASTER_MODES> column{};
    std::transform(MODES.begin(), MODES.end(), column.begin(), [](const T_MODE_FUNCTIONS& mode) { return mode.*Member; });
    return column;
}
}

// constinit has the tables filled at compile time, so code that runs during static initialisation
// can already use them. They are indexed by mode without a check: the mode must be below
// RASTER_MODES.
constinit const std::array<T_PIXEL_READER, RASTER_MODES> RasterPixelReaders = Column<&T_MODE_FUNCTIONS::read>();
constinit const std::array<T_PIXEL_WRITER, RASTER_MODES> RasterPixelWriters = Column<&T_MODE_FUNCTIONS::write>();

void ReadPixels(uint32_t mode, const uint32_t* palette, const uint8_t* pixels, uint32_t* colours, size_t count)
{
    // The palette is indexed by a whole byte, so it needs 256 entries; their alpha is overridden
    // as opaque. Without a palette the mode falls through to the table. A mode without a reader,
    // or one outside the table, fills the colours with 0, so the output is set in every case.
    if (mode == MODE_P_8 && palette)
        std::transform(pixels, pixels + count, colours, [=](uint8_t index) { return palette[index] | OPAQUE; });
    else if (mode < RASTER_MODES && MODES[mode].readRun)
        MODES[mode].readRun(pixels, colours, count);
    else
        std::fill_n(colours, count, 0);
}

void WritePixels(uint32_t mode, const uint32_t* colours, uint8_t* pixels, size_t count)
{
    // A mode without a writer leaves the pixels untouched and reports nothing. HasPixelWriter
    // makes the same test, so ask it first where that matters; the two must stay in step.
    if (mode < RASTER_MODES && MODES[mode].writeRun)
        MODES[mode].writeRun(colours, pixels, count);
}

bool HasPixelWriter(uint32_t mode)
{
    return mode < RASTER_MODES && MODES[mode].writeRun;
}
