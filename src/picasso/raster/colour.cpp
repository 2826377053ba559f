/*
 * Converts colours between packed 0xAARRGGBB words, float records and hue, saturation and
 * intensity, and does small arithmetic on them. T_RGBA is the hub: packed words and T_FCOLOUR meet
 * there, and the hue functions start from it or end in it. The functions keep no state of their
 * own; AddNamedColour is the one that grows a list, which the caller owns. Conversions to bytes
 * cut fractions off and do not clamp, so a caller with values out of range clamps them first.
 */
#include "picasso/raster/colour.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "exec/core/bytes.h"

namespace
{
enum Channel : int { R, G, B };

// Which of the six sectors of 60 degrees a colour lies in, by its largest and its smallest channel.
constexpr int SECTOR_OF[3][3] = {
    {0, 5, 0},
    {2, 0, 1},
    {3, 4, 0},
};

// The channels of a sector's pure colours: one is full, one is empty, one runs between them.
struct T_SECTOR
{
    Channel full, empty, between;
};
// Indexed by sector number, and the counterpart of SECTOR_OF: red full and blue empty is sector 0
// there, and entry 0 here says the same. Change both together.
constexpr T_SECTOR SECTORS[6] = {{R, B, G}, {G, B, R}, {G, R, B}, {B, R, G}, {B, G, R}, {R, G, B}};

constexpr float SECTOR_DEGREES = 60.0f;
// Hues just under 360 are lowered to this, so a red with a trace of blue (255, 0, 1) gives 359
// instead of about 359.8.
constexpr float MAX_HUE = 359.0f;

// A float outside the range of a byte keeps its low bits.
uint8_t LowByte(float value)
{
    // The step through a signed integer gives negative values and values above 255 a defined
    // result: 300.7 becomes 300 and then 44.
    return static_cast<uint8_t>(static_cast<int32_t>(value));
}

}

uint32_t GetConstantTRGBA(const T_RGBA* colour)
{
    return GetConstantRGBA(LowByte(colour->r), LowByte(colour->g), LowByte(colour->b), LowByte(colour->a));
}

void IntToRGBA(uint32_t colour, T_RGBA* out)
{
    *out = {float(colour >> 16 & 0xFF), float(colour >> 8 & 0xFF), float(colour & 0xFF), float(colour >> 24)};
}

void RGBToColour(const T_RGBA* colour, T_COLOUR* out)
{
    *out = {LowByte(colour->b), LowByte(colour->g), LowByte(colour->r), LowByte(colour->a)};
}

void RGBAToFColour(const T_RGBA* colour, T_FCOLOUR* out)
{
    constexpr float SCALE = 1.0f / 255.0f;
    *out = {colour->r * SCALE, colour->g * SCALE, colour->b * SCALE, colour->a * SCALE};
}

void FColourToRGBA(const T_FCOLOUR* colour, T_RGBA* out)
{
    *out = {colour->r * 255.0f, colour->g * 255.0f, colour->b * 255.0f, colour->a * 255.0f};
}

void IntToFColour(uint32_t colour, T_FCOLOUR* out)
{
    T_RGBA bytes;
    IntToRGBA(colour, &bytes);
    RGBAToFColour(&bytes, out);
}

uint32_t FColourToInt(const T_FCOLOUR* colour)
{
    T_RGBA bytes;
    FColourToRGBA(colour, &bytes);
    // Nothing is clamped on the way: a channel of 1.5 becomes 382.5, then 382, and is stored as
    // 126.
    return GetConstantTRGBA(&bytes);
}

uint32_t PackRGBFloat(float r, float g, float b)
{
    // The channels are added, not masked, so one above 255 carries into the next: a green of 256
    // raises red by one. For channels from 0 to 255 the top byte stays 0.
    return static_cast<int32_t>(r) * 0x10000 + static_cast<int32_t>(g) * 0x100 + static_cast<int32_t>(b);
}

uint16_t PackRGB565(uint8_t r, uint8_t g, uint8_t b)
{
    // Low bits are dropped without rounding: (0xFF, 0x80, 0x08) gives 31, 32 and 1, packed as
    // 0xFC01.
    return static_cast<uint16_t>((r >> 3) << 11 | (g >> 2) << 5 | (b >> 3));
}

uint32_t DarkenColour(uint32_t colour, uint8_t amount)
{
    // Subtracted as int, so the result can go below zero and be stopped there instead of wrapping
    // round.
    const auto darker = [&](int shift) { return static_cast<uint8_t>(std::max(int(colour >> shift & 0xFF) - amount, 0)); };
    return GetConstantRGBA(darker(16), darker(8), darker(0), static_cast<uint8_t>(colour >> 24));
}

void ClampRGBA(T_RGBA* colour)
{
    for (float* channel : {&colour->r, &colour->g, &colour->b, &colour->a})
        *channel = std::clamp(*channel, 0.0f, 255.0f);
}

void ClampFColour(T_FCOLOUR* colour, float low, float high)
{
    for (float* channel : {&colour->r, &colour->g, &colour->b, &colour->a})
        *channel = std::min(std::max(*channel, low), high);
}

void ScaleRGB(const float* rgb, float* out, float factor)
{
    for (int i = R; i <= B; ++i)
        out[i] = rgb[i] * factor;
}

void LerpRGB(const float* first, const float* second, float share, float* out)
{
    // Both inputs of a channel are read before it is written, so out may be the same array as
    // first or second.
    for (int i = R; i <= B; ++i)
        out[i] = first[i] * share + second[i] * (1.0f - share);
}

void CheckerTexel(float x, float y, T_FCOLOUR* out)
{
    // The casts cut towards zero, so values between -1 and 1 all count as 0 and the cell around
    // zero is twice as wide as the others.
    const float grey = (static_cast<int32_t>(x) + static_cast<int32_t>(y)) & 1 ? 1.0f : 0.0f;
    *out = {grey, grey, grey, 1.0f};
}

void RGBToHSI(const T_RGBA* colour, T_HSIA* out)
{
    const float channels[3] = {colour->r, colour->g, colour->b};
    // The 0 in the list makes a colour with no positive channel count as black. It then leaves at
    // the saturation test, before the searches below, which need the largest value to be one of
    // the channels.
    const float largest = std::max({0.0f, channels[R], channels[G], channels[B]});
    const float smallest = std::min({channels[R], channels[G], channels[B]});

    out->intensity = largest;
    out->saturation = largest == 0.0f ? 0.0f : (1.0f - smallest / largest) * 255.0f;
    out->alpha = colour->a;
    out->hue = 0.0f;
    // A grey has no hue and keeps 0. Leaving here also keeps the division by largest - smallest
    // from being one by zero.
    if (out->saturation == 0.0f)
        return;

    // On a tie the first channel wins: yellow (255, 255, 0) has red on top, blue at the bottom and
    // green between, so sector 0 with fraction 1 and a hue of 60.
    const int   top = int(std::find(channels, channels + 3, largest) - channels);
    const int   bottom = int(std::find(channels, channels + 3, smallest) - channels);
    // The indices 0, 1 and 2 add up to 3, so taking away two different ones leaves the third.
    const int   between = R + G + B - top - bottom;
    const int   sector = SECTOR_OF[top][bottom];
    const float fraction = (channels[between] - channels[bottom]) / (largest - smallest);

    // Within odd sectors the hue runs against its middle channel.
    const float hue = (sector & 1 ? sector + 1 - fraction : sector + fraction) * SECTOR_DEGREES;
    out->hue = std::min(hue, MAX_HUE);
}

void HueToRGB(float* rgb, float hue)
{
    // Hue 90 gives sector 1 and fraction 0.5: green full, blue empty, red 0.5. Hue 360 gives 6,
    // which falls back to sector 0 with fraction 0, pure red.
    const int       whole = static_cast<uint16_t>(static_cast<int32_t>(hue)) / int(SECTOR_DEGREES);
    const float     fraction = (hue - whole * SECTOR_DEGREES) / SECTOR_DEGREES;
    const int       sector = whole > 5 ? 0 : whole;
    const T_SECTOR& roles = SECTORS[sector];

    rgb[roles.full] = 1.0f;
    rgb[roles.empty] = 0.0f;
    rgb[roles.between] = sector & 1 ? 1.0f - fraction : fraction;
}

void HSIToRGB(const T_HSIA* colour, T_RGBA* out)
{
    float pure[3];
    HueToRGB(pure, colour->hue);
    // Saturation draws the pure channel away from 1, then intensity scales it. An empty channel at
    // saturation 127.5 and intensity 200 becomes (-0.5 + 1) * 200 = 100.
    const auto mix = [&](float channel) { return ((channel - 1.0f) * colour->saturation / 255.0f + 1.0f) * colour->intensity; };
    *out = {mix(pure[R]), mix(pure[G]), mix(pure[B]), colour->alpha};
}

T_NAMED_COLOUR* AddNamedColour(T_COLOUR_LIST* list, uint32_t colour, const char* name)
{
    auto* entry = NewTailOf<T_NAMED_COLOUR>(&list->colours, nullptr);
    if (!entry)
        return nullptr;

    strncpy(entry->text, name, sizeof(entry->text) - 1);
    // The name points into the entry itself, so the caller's string need not outlive the call, but
    // a copied entry would still point at the first one's text.
    entry->name = entry->text;
    IntToRGBA(colour, &entry->colour);
    RGBToHSI(&entry->colour, &entry->hsia);
    ++list->count;
    return entry;
}

void WriteLongLE(uint32_t value, uint8_t* out)
{
    cByteWriter(out, sizeof(value)).Write(value);
}

void InitIntRect(int32_t* rect, int32_t x0, int32_t y0, int32_t x1, int32_t y1)
{
    rect[0] = x0;
    rect[1] = y0;
    rect[2] = x1;
    rect[3] = y1;
}
