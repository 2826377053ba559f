// The buttons of a title bar and their entries in its context menu.
#include <algorithm>

#include "exec/language/language.h"
#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/parts/title_bar_internal.h"
#include "intuition/window/window_pass.h"
#include "picasso/draw/draw.h"

// Texts of the catalog "TitleBar".
enum T_TITLE_TEXT : uint32_t
{
    // These numbers are the field indices passed to GetFieldInMText, so they have to match the
    // order of the catalog's texts.
    TEXT_BACK     = 0,
    TEXT_IN_FRONT = 1,
    TEXT_HIDE     = 2,
    TEXT_MAXIMISE = 3,
    TEXT_CLOSE    = 4,
    TEXT_RESTORE  = 5,
};

// Entries added by AddEntry all share this code; ChooseTitleEntry tells them apart by the entry's
// pointer instead.
constexpr uint32_t CONTEXT_ITEM_CODE = 2;

// --- Looks

// The face of a button; returns the square for its glyph, which moves with a pressed face.
static T_RPOS DrawFace(const T_RPOS* area, bool sunken)
{
    // The face is 3 pixels smaller than its slot, which keeps a gap to the next button: a slot of
    // 20 gives 17.
    const int16_t e = area->w - 3;
    DrawRectangle(area->x, area->y, e, e, SchemeColour(COLOUR_SYSTEM_AREA));
    if (sunken)
        DrawInverseWorkBorder(area->x, area->y, e, e, SchemeColour(COLOUR_EDGE_LO), SchemeColour(COLOUR_EDGE_HI));
    else
        DrawWorkBorder(area->x, area->y, e, e, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
    const int16_t shift = sunken ? 1 : 0;
    return {static_cast<int16_t>(area->x + shift), static_cast<int16_t>(area->y + shift), e, e};
}

static void DrawClose(const t_Window*, const T_RPOS* area, bool pressed)
{
    const T_RPOS   face   = DrawFace(area, pressed);
    const uint32_t colour = SchemeColour(COLOUR_SYSTEM_TEXT);
    const int32_t  size   = face.w / 2;
    const int32_t  x0     = face.x + (face.w - size) / 2;
    const int32_t  y0     = face.y + (face.h - size) / 2;
    // Two strokes cross on the way down, each 2 pixels wide. A face of 17 gives size 8, a start 4
    // pixels in and, with the inclusive end, 9 rows.
    for (int32_t i = 0; i <= size; ++i)
    {
        DrawRectangle(x0 + i, y0 + i, 2, 1, colour);
        DrawRectangle(x0 + size - i, y0 + i, 2, 1, colour);
    }
}

static void DrawHide(const t_Window*, const T_RPOS* area, bool pressed)
{
    const T_RPOS  face   = DrawFace(area, pressed);
    // At least 2 pixels, so the bar stays visible on small faces: a face of 17 gives 2, one of 25
    // gives 4.
    const int32_t height = std::max(face.h * 16 / 100, 2);
    DrawRectangle(face.x + 3, face.y + face.h - height - 2, face.w - 6, height, SchemeColour(COLOUR_SYSTEM_TEXT));
}

// An outline with a filled band along its top: a small window.
static void DrawWindowGlyph(int32_t x, int32_t y, int32_t w, int32_t h, int32_t band)
{
    const uint32_t colour = SchemeColour(COLOUR_SYSTEM_TEXT);
    DrawRectangle(x, y, w, band, colour);
    DrawRectangle(x, y, 1, h, colour);
    DrawRectangle(x + w - 1, y, 1, h, colour);
    DrawRectangle(x, y + h - 1, w, 1, colour);
}

static void DrawMaximise(const t_Window* window, const T_RPOS* area, bool pressed)
{
    const T_RPOS  face = DrawFace(area, pressed);
    const int32_t band = std::max(face.h * 15 / 100, 1);
    if (window->state & WINDOW_MAXIMISED)
    {
        // For a face of 17 the size is 6 + 1 = 7, the offset 3 and the start 4 pixels in. The two
        // windows together span size + offset, which is what gets centred.
        const int32_t size   = std::max(face.w * 40 / 100, 4) + 1;
        const int32_t offset = std::max(size / 2, 2);
        const int32_t x      = face.x + (face.w - size - offset) / 2 + 1;
        const int32_t y      = face.y + (face.h - size - offset) / 2 + 1;
        DrawWindowGlyph(x + offset, y, size, size, band);
        // Blanks the front window's square first, or the lines of the rear window would show
        // through it.
        DrawRectangle(x, y + offset, size, size, SchemeColour(COLOUR_SYSTEM_AREA));
        DrawWindowGlyph(x, y + offset, size, size, band);
        return;
    }
    const int32_t w = face.w * 65 / 100;
    const int32_t h = face.h * 60 / 100;
    DrawWindowGlyph(face.x + (face.w - w) / 2 + 1, face.y + (face.h - h) / 2 + 1, w, h, band + 1);
}

static void DrawInFront(const t_Window* window, const T_RPOS* area, bool pressed)
{
    constexpr uint32_t QUALITY = 3;

    const bool    isSet = (window->flags & WF_IN_FRONT) != 0;
    // The set flag keeps the face sunken without a press, so the button shows the window's state
    // as well.
    const T_RPOS  face  = DrawFace(area, isSet || pressed);
    const int32_t share = isSet || pressed ? 30 : 20;
    // The product is divided as an integer before the cast: a face of 17 gives radius 5 when
    // sunken and 3 otherwise. The centre is taken from area, so the dot doesn't shift with the
    // face.
    DrawFilledCircle(area->x + face.w / 2, area->y + face.h / 2 + 1, static_cast<float>(face.w * share / 100),
                     SchemeColour(COLOUR_SYSTEM_TEXT), QUALITY);
}

// --- Entries of the context menu

static t_Menu* AddEntry(T_TITLEBAR_HANDLER* bar, t_TitleBar_Object* object, const char* text, char hotKey, uint32_t flags)
{
    t_Menu* entry = AddMenuItem(&bar->context, text, {.itemCode = CONTEXT_ITEM_CODE, .type = MENU_ITEM,
                                                         .flags = static_cast<uint16_t>(flags), .icon = -1, .hotKey = hotKey});
    // This pointer is what ChooseTitleEntry compares with the chosen entry, so an object has just
    // one entry that leads back to it.
    object->entry = entry;
    return entry;
}

static uint32_t DisabledUnless(const t_Window* window, uint32_t flag)
{
    return window->flags & flag ? 0 : MENU_DISABLED;
}

static const char* TitleText(uint32_t number)
{
    return GetFieldInMText(&_IntBase.titleBarTexts, number);
}

static void ClickClose(t_Window* window, t_TitleBar_Object* object, uint32_t mode)
{
    if (mode == TITLE_ADD_ENTRY)
    {
        // Added before the entry, because close heads the object list and is asked last, which
        // sets it apart at the menu's end.
        AddMenuItem(&FindTitleBar(window)->context, "", {.type = MENU_SEPARATOR, .icon = -1});
        AddEntry(FindTitleBar(window), object, object->title, 'C', DisabledUnless(window, WF_CLOSE));
        return;
    }
    // Dropping the context may close the window, so it is tested again before the message is sent.
    LooseAllContext();
    if (IsWindowOpen(window))
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
}

static void ClickMaximise(t_Window* window, t_TitleBar_Object* object, uint32_t mode)
{
    if (mode == TITLE_ADD_ENTRY)
    {
        const bool  isMaximised = (window->state & WINDOW_MAXIMISED) != 0;
        const char* text        = isMaximised ? TitleText(TEXT_RESTORE) : object->title;
        AddEntry(FindTitleBar(window), object, text, 'M', DisabledUnless(window, WF_MAXIMISE));
        return;
    }
    LooseAllContext();
    if (IsWindowOpen(window))
        MaxiFFWindow(window, false);
    UnLockMouseImage();
}

static void ClickHide(t_Window* window, t_TitleBar_Object* object, uint32_t mode)
{
    if (mode == TITLE_ADD_ENTRY)
    {
        const bool isHidden = (window->state & WINDOW_HIDDEN) != 0;
        // The entry names what a click does now: the restore text for a hidden window, otherwise
        // the object's own title.
        AddEntry(FindTitleBar(window), object, isHidden ? TitleText(TEXT_RESTORE) : object->title, 'i',
                 DisabledUnless(window, WF_MINIMISE));
        return;
    }
    ToggleWindowHidden(window);
}

static void ClickInFront(t_Window* window, t_TitleBar_Object* object, uint32_t mode)
{
    if (mode == TITLE_ADD_ENTRY)
    {
        const uint32_t checked = window->flags & WF_IN_FRONT ? MENU_CHECKED : 0;
        AddEntry(FindTitleBar(window), object, object->title, 'A', checked | DisabledUnless(window, WF_IN_FRONT_MODIFY));
        return;
    }
    // Flipped first, so that WindowToFront works with the new flag. That call follows in both
    // directions, also when the flag has just been switched off.
    window->flags ^= WF_IN_FRONT;
    WindowToFront(window);
}

static void ClickBack(t_Window* window, t_TitleBar_Object* object, uint32_t mode)
{
    if (mode == TITLE_ADD_ENTRY)
    {
        AddEntry(FindTitleBar(window), object, object->title, 0, 0);
        // Back is asked first by the walk from the tail, so this separator follows it at the top
        // of the menu.
        AddMenuItem(&FindTitleBar(window)->context, "", {.type = MENU_SEPARATOR, .icon = -1});
        return;
    }
    WindowToBack(window);
}

// --- The standard set

t_TitleBar_Object* NewTitleBarBarObject(T_TITLEBAR_HANDLER* bar, uint32_t* flagWord, uint32_t mask, const char* title, uint32_t state)
{
    t_TitleBar_Object* object = NewTailOf<t_TitleBar_Object>(&bar->objects, nullptr);
    if (!object)
        return nullptr;
    // Pointers are stored as given: the flag word is read at each layout and the title by later
    // hovers and menus, so both must outlive the object. The caller sets draw and click.
    object->flagWord = flagWord;
    object->mask     = mask;
    object->title    = title;
    object->state    = state;
    return object;
}

void AddStandardTitleObjects(t_Window* window, T_TITLEBAR_HANDLER* bar)
{
    struct T_STANDARD
    {
        uint32_t text;
        uint32_t mask;
        void (*draw)(const t_Window*, const T_RPOS*, bool);
        void (*click)(t_Window*, t_TitleBar_Object*, uint32_t);
    };
    // The order decides the layout: close lands at the right edge, and the menu lists the reverse.
    // Having no draw function leaves back to the menu alone.
    constexpr T_STANDARD STANDARD[] = {
        {TEXT_CLOSE, WF_CLOSE, DrawClose, ClickClose},
        {TEXT_MAXIMISE, WF_MAXIMISE, DrawMaximise, ClickMaximise},
        {TEXT_HIDE, WF_MINIMISE, DrawHide, ClickHide},
        {TEXT_IN_FRONT, WF_IN_FRONT_MODIFY, DrawInFront, ClickInFront},
        {TEXT_BACK, 0, nullptr, ClickBack},
    };
    for (const T_STANDARD& standard : STANDARD)
    {
        // Masks are tested against the window's live flags, so changing WF_CLOSE shows or removes
        // the button at the next layout, with no object added or deleted.
        t_TitleBar_Object* object = NewTitleBarBarObject(bar, &window->flags, standard.mask, TitleText(standard.text), 0);
        if (!object)
            continue;
        object->draw  = standard.draw;
        object->click = standard.click;
    }
}
