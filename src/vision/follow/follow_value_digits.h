// Displays made of digits: vertex tables side by side, each of which shows one of several materials.
#pragma once

#include <cstdint>

struct t_object;
struct t_scene;
struct t_vt;
struct T_MATERIAL;

constexpr uint32_t MOST_POSITIONS = 8, MOST_GLYPHS = 32, HIGHEST_BASE = 16;

struct T_DIGIT_DISPLAY
{
    uint32_t    positions;
    uint32_t    glyphCount;
    uint32_t    base;                   // of the number; the glyph behind the last digit is a blank
    uint32_t    lowColour, highColour;  // 0xAARRGGBB, below the low value and from there on
    uint32_t    lowValue;
    bool        showsZeros;             // in front of the number
    bool        alignsLeft;
    bool        hasColours;
    t_vt*       slots[MOST_POSITIONS];  // lowest digit first
    T_MATERIAL* glyphs[MOST_GLYPHS];
};

// Finds the object's digits and their materials by the numbers in their names.
T_DIGIT_DISPLAY* NewDigitDisplay(t_scene* scene, t_object* object);
void             FreeDigitDisplay(T_DIGIT_DISPLAY* display);        // shows the first glyphs in order, as it was modelled
void             UseDigitColours(T_DIGIT_DISPLAY* display);         // the glyphs lose their own
void             ShowDigits(T_DIGIT_DISPLAY* display, uint32_t number);
