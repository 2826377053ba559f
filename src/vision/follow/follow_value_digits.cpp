/*
 * Finds the digits of a modelled display and shows numbers on it by swapping the materials of its
 * vertex tables. NewDigitDisplay fills the record that the other functions share: FindSlots sorts
 * the tables by place, then FindGlyphs collects materials by the name of the one on the lowest
 * place. ShowDigits splits a number, hands its digits to SetGlyph and afterwards tints the
 * materials now on show if UseDigitColours has been called.
 */
#include "vision/follow/follow_value_digits.h"

#include <algorithm>
#include <string>

#include "exec/core/log.h"
#include "exec/memory/memory.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"

static void FindSlots(const t_object* object, T_DIGIT_DISPLAY* display)
{
    for (t_vt* table : *object->vertexTables)
    {
        char number[32];
        GetNumbers(number, std::string(table->name).substr(0, sizeof(number) - 1).c_str());
        const uint32_t slot = ParseULong(number);
        if (!number[0] || slot >= MOST_POSITIONS)
            continue;
        display->slots[slot] = table;
    }
    // Names may count from 1.
    if (!display->slots[0] && display->slots[1])
        std::rotate(display->slots, display->slots + 1, std::end(display->slots));
    // Gaps count as places: with tables 0 and 2, positions is 3 and slot 1 stays null.
    for (uint32_t slot = 0; slot < MOST_POSITIONS; ++slot)
        if (display->slots[slot])
            display->positions = slot + 1;
}

// Materials named like the first digit's, with numbers from 0 on.
static void FindGlyphs(const t_scene* scene, const t_object* object, T_DIGIT_DISPLAY* display)
{
    if (!display->slots[0])
    {
        ENGINE_FAULT("Could not find first material in anim for object %s", object->name);
        return;
    }
    T_MATERIAL* first = display->slots[0]->material;
    std::string prefix(first->name);
    StripNumbers(prefix.data(), first->name);
    // The loop counts in the record itself and ends at the first missing number: with materials 0,
    // 1 and 3 it keeps two.
    for (uint32_t& count = display->glyphCount; count < MOST_GLYPHS; ++count)
    {
        // StripNumbers shortens the text inside the string but not its size, so c_str() is needed
        // to end it at the terminator.
        const std::string name = prefix.c_str() + std::to_string(count);
        display->glyphs[count] = static_cast<T_MATERIAL*>(FindNode(scene->materials.head, name.c_str()));
        if (!display->glyphs[count])
            break;
    }
    if (display->glyphCount == 0)
        display->glyphs[display->glyphCount++] = first;
}

T_DIGIT_DISPLAY* NewDigitDisplay(t_scene* scene, t_object* object)
{
    constexpr uint32_t decimal = 10;
    auto* display = AllocRecord<T_DIGIT_DISPLAY>();
    display->base = decimal;
    display->lowColour = display->highColour = COLOUR_WHITE;
    FindSlots(object, display);
    FindGlyphs(scene, object, display);
    return display;
}

static void SetGlyph(const T_DIGIT_DISPLAY* display, uint32_t position, uint32_t glyph)
{
    if (display->slots[position] && glyph < display->glyphCount)
        display->slots[position]->material = display->glyphs[glyph];
}

void FreeDigitDisplay(T_DIGIT_DISPLAY* display)
{
    for (uint32_t position = 0; position < display->positions; ++position)
        SetGlyph(display, position, position);
    FreeMem(display);
}

void UseDigitColours(T_DIGIT_DISPLAY* display)
{
    display->hasColours = true;
    for (uint32_t glyph = 0; glyph < display->glyphCount; ++glyph)
        ApplyColourToMaterial(display->glyphs[glyph], 0.0f, 0.0f, 0.0f);
}

static void SetColours(const T_DIGIT_DISPLAY* display, uint32_t colour)
{
    T_FCOLOUR shown;
    IntToFColour(colour, &shown);
    for (uint32_t position = 0; position < display->positions; ++position)
    {
        if (!display->slots[position])
            continue;
        T_MATERIAL* material = display->slots[position]->material;
        // The material keeps its own alpha, so the alpha byte of the colour has no effect.
        shown.a = material->ambient.a;
        material->ambient = shown;
        CalcMaterialColours(material);
    }
}

void ShowDigits(T_DIGIT_DISPLAY* display, uint32_t number)
{
    const uint32_t positions = display->positions, blank = display->base;
    uint32_t       digits[MOST_POSITIONS], used = 0;
    // Lowest digit first: 305 on five positions gives 5, 0, 3, 0, 0 and used is 3. Digits beyond
    // the last position are dropped, and base must not be 0.
    for (uint32_t position = 0, rest = number; position < positions; ++position, rest /= display->base)
    {
        digits[position] = rest % display->base;
        if (digits[position] != 0)
            used = position + 1;
    }
    // Glyph number base is the blank, glyph 10 for decimal. Without it the unused places have to
    // show zeros.
    if (display->showsZeros || blank >= display->glyphCount)
        used = positions;

    // With 305 on five positions shift is 2, so slots 2 to 4 take the digits and slots 0 and 1 go
    // blank.
    const uint32_t shift = display->alignsLeft ? positions - used : 0;
    for (uint32_t position = 0; position < positions; ++position)
        SetGlyph(display, position, position >= shift && position < shift + used ? digits[position - shift] : blank);
    if (display->hasColours)
        SetColours(display, number < display->lowValue ? display->lowColour : display->highColour);
}
