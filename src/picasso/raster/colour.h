// The colour vocabulary: a packed word for drawing, records for editing and mixing, and hue, saturation, intensity.
#pragma once

#include <cstdint>

#include "exec/core/list.h"

// A packed colour is 0xAARRGGBB; alpha 0xFF is opaque.
constexpr uint32_t COLOUR_BLACK = 0xFF000000;
constexpr uint32_t COLOUR_WHITE = 0xFFFFFFFF;

constexpr bool IsOpaque(uint32_t colour)
{
    return colour > 0xFEFFFFFF;
}

struct T_RGBA       // 0 to 255
{
    float r, g, b, a;
};

struct T_FCOLOUR    // 0 to 1
{
    float r, g, b, a;
};

struct T_COLOUR     // the bytes of a packed colour in memory
{
    uint8_t b, g, r, a;
};

struct T_HSIA
{
    float hue;          // degrees, 0 to 359
    float saturation;   // 0 to 255
    float intensity;    // 0 to 255
    float alpha;        // 0 to 255
};

// --- Between the forms
constexpr uint32_t GetConstantRGBA(uint8_t r, uint8_t g, uint8_t b, uint8_t a)
{
    return uint32_t{a} << 24 | uint32_t{r} << 16 | uint32_t{g} << 8 | b;
}

uint32_t GetConstantTRGBA(const T_RGBA* colour);
void     IntToRGBA(uint32_t colour, T_RGBA* out);
void     RGBToColour(const T_RGBA* colour, T_COLOUR* out);
void     RGBAToFColour(const T_RGBA* colour, T_FCOLOUR* out);
void     FColourToRGBA(const T_FCOLOUR* colour, T_RGBA* out);
void     IntToFColour(uint32_t colour, T_FCOLOUR* out);
uint32_t FColourToInt(const T_FCOLOUR* colour);
uint32_t PackRGBFloat(float r, float g, float b);
uint16_t PackRGB565(uint8_t r, uint8_t g, uint8_t b);
void     RGBToHSI(const T_RGBA* colour, T_HSIA* out);
void     HSIToRGB(const T_HSIA* colour, T_RGBA* out);
void     HueToRGB(float* rgb, float hue);                  // full saturation, 0 to 1

// --- Arithmetic. rgb are three floats.
uint32_t DarkenColour(uint32_t colour, uint8_t amount);    // red, green and blue stop at 0; alpha is kept
void     ClampRGBA(T_RGBA* colour);
void     ClampFColour(T_FCOLOUR* colour, float low, float high);
void     ScaleRGB(const float* rgb, float* out, float factor);
void     LerpRGB(const float* first, const float* second, float share, float* out);    // share 1 gives the first
void     CheckerTexel(float x, float y, T_FCOLOUR* out);   // white where the whole parts add up to an odd number

// --- Named colours
struct T_NAMED_COLOUR : t_Node
{
    T_RGBA colour;
    T_HSIA hsia;
    char   text[128];       // the node's name
};

struct T_COLOUR_LIST
{
    T_LIST_OF<T_NAMED_COLOUR> colours;
    uint32_t                  count;
};

T_NAMED_COLOUR* AddNamedColour(T_COLOUR_LIST* list, uint32_t colour, const char* name);

void WriteLongLE(uint32_t value, uint8_t* out);
void InitIntRect(int32_t* rect, int32_t x0, int32_t y0, int32_t x1, int32_t y1);
