// What is shown without a page: the background, the line of notices, alerts and the loading picture.
#include <algorithm>
#include <functional>

#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "host/threads/clock.h"
#include "intuition/window/clip.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"

// Draws what belongs to no page: the picture behind the menu, the line of notices, and whole
// frames for work that keeps the display task busy. A notice is a text, an end and a page in
// _GameBase.menu; the setters write them, and Game_ShowsNotice decides from them whether
// DrawNotice paints. PresentAtOnce opens a scene of its own, lets its caller draw and swaps the
// buffers, so an alert or the loading picture does not wait for the next regular frame.
constexpr float ACCENT_LINE = 6;        // thickness, in the design's screen

// Whatever is to be read lies over a blurred copy of the picture.
void DrawMenuBackground(t_Handler* part)
{
    if (GameLink.raceWorld)
        return;
    const T_RPOS&    area  = WindowOf(part)->user;
    const cMenuPage* page  = cMenuPage::Of(Game_CurrentPage());
    // Left of this the picture is blurred. Without a page that is nothing, with a list or side
    // picture everything, else the panel's width: in an area from 0 to 1600 with a panel of 500,
    // the sharp picture runs from 500 to 1600.
    const int32_t    right = area.x + area.w, edge = !page ? area.x : page->FillsSide() ? right : area.x + GetGadgetRect(RECT_PANEL).w;
    // Both pictures are laid over the whole area and only the clipping differs, so they meet at
    // the edge without a shift.
    ClipWindow(area.x, area.y, edge, area.y + area.h);
    Game_DrawImageCovering(Game_InterfaceImage("BackgroundBlurred", area), area);
    ClipWindow(edge, area.y, right, area.y + area.h);
    Game_DrawImageCovering(Game_InterfaceImage(MENU_BACKGROUND, area), area);
}

// --- Notices

void SetMenuNotice(uint32_t text, uint32_t page)
{
    _GameBase.menu.noticeEnd  = 0;
    _GameBase.menu.noticePage = page;
    _GameBase.menu.notice     = text;
}

void SetMenuNoticeTimed(uint32_t text, uint32_t milliseconds)
{
    // The lowest bit keeps the end from being 0, which would mean that the notice stays. It costs
    // a millisecond at most: 4000 + 2000 becomes 6001.
    _GameBase.menu.noticeEnd  = (GetHostMilliseconds() + milliseconds) | 1;
    _GameBase.menu.noticePage = 0;
    _GameBase.menu.notice     = text;
}

bool Game_ShowsNotice()
{
    const uint32_t end = _GameBase.menu.noticeEnd, page = _GameBase.menu.noticePage;
    // The signed difference also holds when the clock wraps: an end of 0x10 seen at 0xFFFFFFF0 is
    // still 32 ms away.
    const bool     isOver = end != 0 && static_cast<int32_t>(end - GetHostMilliseconds()) < 0;
    return _GameBase.menu.notice != 0 && !isOver && (page == 0 || page == Game_CurrentPageId());
}

void SetMenuNoticeIfNone(uint32_t text)
{
    if (!Game_ShowsNotice())
        SetMenuNoticeTimed(text);
}

void DrawNotice()
{
    const uint32_t number = _GameBase.menu.notice;
    if (!Game_ShowsNotice())
        return;
    T_RPOS line = GetGadgetRect(RECT_NOTICE);
    Game_FillRect(line, Game_Colour(INK_PANEL) | COLOUR_BLACK);      // a page may have a text below it
    Game_FillRect(TakeLeft(&line, Game_Scaled(ACCENT_LINE)), Game_Colour(INK_ACCENT));
    Game_DrawLabel(Inset(line, Game_RowMargin(), 0), Game_Text(number), {Game_Font(FONT_BODY), Game_Colour(INK_TEXT)});
}

// --- Frames outside the display pass

static void PresentAtOnce(const std::function<void(const T_RPOS& area)>& draw)
{
    // Where nothing can be drawn the call simply returns, and the caller is not told.
    if (_PicassoBase->skipDrawing || !BeginScene())
        return;
    // What was gathered before is drawn first, under the clipping and depth settings it was meant
    // for.
    FlushDrawBuffers(nullptr, nullptr, true);
    const T_RPOS area = Game_InterfaceArea();
    SetClipFullScreen();
    SetDepthBufferMode(DEPTH_OFF);
    const float desktopScale = _FontBase.scale;
    draw(area);
    // Sends off what the caller has drawn while the scene is still open; only then the font scale
    // found at the start is put back.
    FlushDrawBuffers(nullptr, nullptr, true);
    SetFontScale(desktopScale);
    EndScene();
    SwapScreenBuffers();
}

void Game_DisplayAlert(const char* text)
{
    PresentAtOnce([text](const T_RPOS& area)
    {
        T_FONT*       font  = Game_Font(FONT_HEADING);
        // Three margins on either side of the text, but never wider than the screen area.
        const int32_t width = std::min<int32_t>(Game_TextWidth(font, text) + 6 * Game_RowMargin(), area.w),
                      height = 2 * Game_RowHeight();
        T_RPOS        box   = AreaAt(area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height);
        Game_FillRect(box, Game_Colour(INK_PANEL) | COLOUR_BLACK);
        Game_FillRect(TakeTop(&box, Game_Scaled(ACCENT_LINE)), Game_Colour(INK_ACCENT));
        Game_DrawText(Inset(box, Game_RowMargin(), 0), text, {font, Game_Colour(INK_TEXT), TEXT_AT_CENTRE});
    });
}

void Game_DisplayLoading(const char* level, float progress)
{
    PresentAtOnce([level, progress](const T_RPOS& area)
    {
        Game_FillRect(area, COLOUR_BLACK);
        Game_DrawLevelImage(level, area);

        const T_RPOS band = GetGadgetRect(RECT_LOADING);
        // Indents the text by as much as the page titles, plus a row's margin.
        const T_RPOS line = Inset(band, GetGadgetRect(RECT_TITLE).x - area.x + Game_RowMargin(), 0);
        const T_RPOS bar  = AreaAt(band.x, band.y, band.w, Game_Scaled(ACCENT_LINE));
        Game_FillRect(band, Game_Colour(INK_PANEL));
        Game_FillRect(bar, Game_Colour(INK_LINE));
        // A progress of 0.25 fills 400 of 1600, and 1.2 is held at the full width.
        Game_FillRect(AreaAt(bar.x, bar.y, static_cast<int32_t>(bar.w * std::clamp(progress, 0.0f, 1.0f)), bar.h), Game_Colour(INK_ACCENT));
        Game_DrawText(line, level, {Game_Font(FONT_TITLE), Game_Colour(INK_TEXT)});
        Game_DrawText(line, Game_Text(GAME_TEXT_PLEASE_WAIT), {Game_Font(FONT_BODY), Game_Colour(INK_MUTED), TEXT_AT_RIGHT});
    });
}
