// The look of title bars.
#include <cstdio>

#include "intuition/intuition_base.h"
#include "intuition/look/draw.h"
#include "intuition/parts/dock.h"
#include "intuition/parts/title_bar_internal.h"
#include "intuition/window/clip.h"
#include "intuition/window/regions.h"
#include "picasso/display/render_state.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

constexpr uint32_t INACTIVE_TINT = 0xFFA0A0A0;

// A dock container stands for the docked window in front.
static const t_Window* ShownWindow(const t_Window* window)
{
    // Null stands for no dock as well as for a dock without a current window; DrawTitleBar then
    // falls back to the window itself.
    const T_DOCK* dock = DockOf(window);
    return dock ? dock->current : nullptr;
}

static void DrawButtons(const t_Window* window, const T_TITLEBAR_HANDLER* bar)
{
    // PlaceButtons sets the placed bit only on objects with a draw function, so draw needs no null
    // test here.
    for (const t_TitleBar_Object* object : bar->objects)
        if (object->state & TITLE_OBJECT_PLACED)
            object->draw(window, &object->rect, (object->state & TITLE_OBJECT_PRESSED) != 0);
}

static void DrawTitleText(const t_Window* window, const T_TITLEBAR_HANDLER* bar, const T_RPOS* rect, bool active)
{
    const bool    hasIcon   = window->iconBank && window->icon >= 0;
    const int32_t border    = window->borderWidth;
    const int32_t iconWidth = hasIcon ? bar->height : 0;
    if (hasIcon)
    {
        SetTextureConstantColour(active ? COLOUR_WHITE : INACTIVE_TINT);
        DrawIconResize(window->iconBank, window->icon, rect->x + 2, rect->y + 1, bar->height - 2);
        SetTextureConstantColour(COLOUR_WHITE);
    }

    char title[512];
    // The separator appears only with a subtitle and the star only for a modified window, as in
    // "Notes - Page 2 *". Text beyond 511 characters is cut.
    snprintf(title, sizeof(title), "%s%s%s%s", window->name ? window->name : "", *TextOf(window->subTitle) ? " - " : "",
             TextOf(window->subTitle), window->state & WINDOW_MODIFIED ? " *" : "");
    SetConsoleColour(SchemeColour(active ? COLOUR_TITLETEXT_ACTIVE : COLOUR_TITLETEXT_INACTIVE));
    // Centres the text in the bar: height 20 and a font of 14 start it 3 pixels down. The title
    // font must already be active, as its height is read here.
    SetConsoleXY(rect->x + 2 + iconWidth, rect->y + (bar->height - GetActiveFontHeight()) / 2);
    DisplayDDText(title, bar->buttonsLeft - window->rect.x - 2 * border - (hasIcon ? iconWidth + 2 : 0));
}

void DrawTitleBar(t_Handler* part)
{
    T_TITLEBAR_HANDLER* bar    = static_cast<T_TITLEBAR_HANDLER*>(part);
    const t_Window*     window = WindowOf(bar);
    if (!(window->flags & WF_TITLE) || (bar->flags & (TITLE_COVERED | TITLE_HIDDEN)))
        return;

    const t_Window* docked = ShownWindow(window);
    // A dock container with a current window is drawn active, whichever window is the active one.
    const bool      active = docked || window == _IntBase.activeWindow || (window->state & WINDOW_TITLE_ACTIVE);
    const T_RPOS    rect   = GetTitleRect(window, bar);
    ClipWindow(rect.x, rect.y, rect.x + rect.w, rect.y + rect.h);
    if (bar->texture)
    {
        SetTextureConstantColour(active ? COLOUR_WHITE : INACTIVE_TINT);
        DrawTextureRegions(&bar->visible, bar->texture, &rect);
        // Put back to white, since the tint would otherwise colour the textures drawn next.
        SetTextureConstantColour(COLOUR_WHITE);
    }
    else
        FillRegions(&bar->visible, active ? bar->activeColour : SchemeColour(COLOUR_TITLE_INACTIVE));
    DrawButtons(window, bar);

    _FontBase.activeFont = _IntBase.prefs.titleFont;
    SetFontStyle(0);
    // The clip is narrowed once the buttons are drawn, so a long title stops at the leftmost one.
    ClipInsideWindow(rect.x, rect.y, bar->buttonsLeft, rect.y + rect.h);
    DrawTitleText(docked ? docked : window, bar, &rect, active);
}
