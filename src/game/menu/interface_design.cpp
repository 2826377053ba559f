/*
 * Reads the menu's fonts, colours and rectangles from Interface.ini into _GameBase.menu.design,
 * and hands them out by number, with rectangles and font heights fitted to the menu window or,
 * without one, to the screen. Since scaling happens at each request, a change of size needs no new
 * reading. Fonts are opened when first asked for and stay in the design's table until
 * Game_CloseFonts gives them back.
 */
#include "game/menu/interface_design.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/script/script.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "intuition/application/application.h"
#include "intuition/intuition_base.h"
#include "intuition/window/window.h"
#include "picasso/picasso_base.h"
#include "picasso/text/text.h"

// --- The script

namespace
{
enum T_DESIGN_COMMAND : uint16_t
{
    DESIGN_FONT,
    DESIGN_COLOUR,
    DESIGN_RECT,
};
// The last figure is the number of fields: the entry's number, then a face and a height, a colour,
// or four lengths. The empty entry ends the table.
constexpr T_SCRIPT_COMMAND DESIGN_COMMANDS[] = {{"FONT", DESIGN_FONT, 3}, {"COLOUR", DESIGN_COLOUR, 2}, {"RECT", DESIGN_RECT, 5}, {}};

// In the order of T_TYPE_FACE, as positions are cast to it. The names are also part of the font
// resources' names.
constexpr const char* FACE_NAMES[TYPE_FACES] = {"Text", "Bold", "Display"};
constexpr const char* DEFAULT_DESIGN         = "Default";
}

static T_TYPE_FACE FaceByName(const char* name)
{
    const auto found = std::ranges::find_if(FACE_NAMES, [name](const char* face) { return CompareNoCase(face, name) == 0; });
    // An unknown face falls back to the text face.
    return found == std::end(FACE_NAMES) ? FACE_TEXT : static_cast<T_TYPE_FACE>(found - FACE_NAMES);
}

static void ReadDesignCommand(uint16_t id, t_sList* fields)
{
    T_INTERFACE_DESIGN& design = _GameBase.menu.design;
    T_FIELD_CURSOR      cursor = FirstField(fields);
    // A negative number turns into a huge one here, so the upper bounds below refuse it too.
    const uint32_t      number = static_cast<uint32_t>(GetScriptNumber(&cursor));
    // Each call takes the next field. Inside braces the calls run from left to right, which keeps
    // x, y, width and height in order.
    const auto          length = [&cursor] { return static_cast<int16_t>(GetScriptNumber(&cursor)); };

    if (id == DESIGN_FONT && number < INTERFACE_FONTS)
        design.fonts[number] = {FaceByName(GetScriptString(&cursor)), GetScriptFloat(&cursor)};
    else if (id == DESIGN_COLOUR && number < INTERFACE_COLOURS)
        design.colours[number] = static_cast<uint32_t>(GetScriptNumber(&cursor));
    else if (id == DESIGN_RECT && number < INTERFACE_RECTS)
        design.rects[number] = {length(), length(), length(), length()};
    else
        myprintf(1, "Interface.ini: there is no %s %u", FindScriptCommandName(DESIGN_COMMANDS, id), number);
}

bool Game_SetInterfaceDesign(const char* name)
{
    const std::string path = InterfaceFolder("Resources\\Scripts") + "Interface.ini";
    const auto        read = [&path](const char* section)
    {
        return GenericReadScript(path.c_str(), section, DESIGN_COMMANDS, ReadDesignCommand, EXPORTED_SCRIPT);
    };
    // The default section is read first and the named one over it, so that one need only hold what
    // differs. If the named one fails, the result is false but the default values are in place.
    return FileExists(path.c_str()) && read(DEFAULT_DESIGN) && (CompareNoCase(name, DEFAULT_DESIGN) == 0 || read(name));
}

// --- Places

T_RPOS Game_InterfaceArea()
{
    if (const t_Window* window = _GameBase.menu.window)
        return window->user;
    return {0, 0, static_cast<int16_t>(_PicassoBase->x1), static_cast<int16_t>(_PicassoBase->y1)};
}

float Game_InterfaceScaleX()
{
    return Game_InterfaceArea().w / DESIGN_WIDTH;
}

float Game_InterfaceScaleY()
{
    return Game_InterfaceArea().h / DESIGN_HEIGHT;
}

static float UniformScale()
{
    return std::min(Game_InterfaceScaleX(), Game_InterfaceScaleY());
}

int32_t Game_Scaled(float length)
{
    // The smaller of the two scales keeps proportions. At least 1, so that thin lines don't vanish
    // in a small window.
    return std::max(static_cast<int32_t>(std::lround(length * UniformScale())), 1);
}

T_RPOS GetGadgetRect(uint32_t number)
{
    return GetGadgetRect(number, Game_InterfaceArea());
}

T_RPOS GetGadgetRect(uint32_t number, const T_RPOS& area)
{
    // Edges are rounded, not sizes: rectangles that touch in the design touch on the screen.
    const T_RPOS rect = number < INTERFACE_RECTS ? _GameBase.menu.design.rects[number] : T_RPOS{};
    // At a scale of 1.5, a rectangle from 1 to 2 covers 2 to 3, and its neighbour from 2 to 3
    // covers 3 to 5: the widths differ, but no gap opens.
    const auto   x    = [&area](int32_t at) { return static_cast<int32_t>(std::lround(static_cast<float>(at * area.w) / DESIGN_WIDTH)); };
    const auto   y    = [&area](int32_t at) { return static_cast<int32_t>(std::lround(static_cast<float>(at * area.h) / DESIGN_HEIGHT)); };
    return AreaAt(area.x + x(rect.x), area.y + y(rect.y), x(rect.x + rect.w) - x(rect.x), y(rect.y + rect.h) - y(rect.y));
}

uint32_t Game_Colour(uint32_t number)
{
    return number < INTERFACE_COLOURS ? _GameBase.menu.design.colours[number] : 0;
}

// --- Fonts

static T_FONT* InstalledFont(T_TYPE_FACE face, size_t size)
{
    T_GAME_MENU& menu = _GameBase.menu;
    // A reference to the table's slot, so that what is assigned below is kept for the next
    // request.
    T_FONT*&     font = menu.design.loaded[face][size];
    if (font)
        return font;

    const std::string name = FormatText("Game%s%u", FACE_NAMES[face], uint32_t{FONT_SIZES[size]});
    font = static_cast<T_FONT*>(OpenAppResource(menu.application, &_FontBase.fonts, name.c_str(), RES_SHARE | RES_OWN_NAME | RES_QUIET, 0));
    if (!font)
    {
        myprintf(1, "The font %s is missing", name.c_str());
        font = _IntBase.prefs.gadgetFont;
        // The substitute fills a slot like any other font, and Game_CloseFonts will release it
        // once for each slot; the extra use makes up for that.
        ++font->useCount;
    }
    return font;
}

T_FONT* Game_FontOfSize(T_TYPE_FACE face, float pixels)
{
    // Finds the largest size that isn't above the wish, or the smallest if all are. With sizes 12,
    // 16 and 20, 17 pixels give 16 and 10 give 12. FONT_SIZES must ascend.
    const auto above = std::ranges::upper_bound(FONT_SIZES, pixels, {}, [](uint8_t size) { return static_cast<float>(size); });
    return InstalledFont(face, above == FONT_SIZES ? 0 : static_cast<size_t>(above - FONT_SIZES - 1));
}

T_FONT* Game_Font(uint32_t number)
{
    const T_FONT_CHOICE choice = number < INTERFACE_FONTS ? _GameBase.menu.design.fonts[number] : T_FONT_CHOICE{};
    return Game_FontOfSize(choice.face, static_cast<float>(Game_Scaled(choice.height)));
}

// Null for a font in the smallest size or one not in the table, which is where a caller that
// shrinks step by step has to stop.
T_FONT* SmallerFont(const T_FONT* font)
{
    for (uint32_t face = 0; face < TYPE_FACES; ++face)
    {
        const auto& sizes = _GameBase.menu.design.loaded[face];
        const auto  found = std::ranges::find(sizes, font);
        if (found != std::end(sizes) && found != sizes)
            return InstalledFont(static_cast<T_TYPE_FACE>(face), static_cast<size_t>(found - sizes - 1));
    }
    return nullptr;
}

// Each slot is emptied as its font is released, so a later request opens the font again instead of
// using a stale pointer.
void Game_CloseFonts()
{
    for (auto& sizes : _GameBase.menu.design.loaded)
        for (T_FONT*& font : sizes)
            if (font)
                RemoveResource(std::exchange(font, nullptr));
}
