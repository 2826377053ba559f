// What the head-up display shows now and then: the start's lights, messages, the race's end, and names.
#include <algorithm>
#include <string>

#include "exec/Platform/laptop.h"
#include "exec/Platform/main_thread.h"
#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/menu/game_texts.h"
#include "game/view/hud.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/session/session.h"
#include "picasso/raster/colour.h"
#include "picasso/text/text.h"
#include "vehicles/world_cars.h"
#include "vuzivov/matrix.h"
#include "vuzivov/projection.h"

// --- The start

// The green ones make way for the road after two seconds.
bool AreStartLightsShown()
{
    constexpr uint32_t lastShownStep = 6;
    const T_COUNTDOWN& countdown = _GameBase.views.countdown;
    return countdown.lights[0] != LIGHT_OFF && countdown.CountDownCount <= lastShownStep && !HasGameFlag(GAME_REPLAYING);
}

// Game_DrawHud calls this after its list of elements, so the lights are drawn over them, and also
// when GameOptions.hud is 0.
void DrawStartLights(const cHud& hud)
{
    // countdown.lights is read row by row: lamp 5 is in column 5 % 4 = 1 of row 5 / 4 = 1.
    constexpr uint32_t columns = 4, rows = 2;
    constexpr float    margin = 12.0f;
    const T_COUNTDOWN& countdown = _GameBase.views.countdown;
    if (!AreStartLightsShown())
        return;
    const T_RPOS  panel = hud.Rect(HUD_LIGHTS);
    // The lamps are square and sized by the panel's width alone. At scale 1 a panel 424 wide gives
    // (424 - 24) / 4 = 100 a lamp, so two rows with their borders need a height of 224.
    const int32_t border = hud.Scaled(margin), side = (panel.w - 2 * border) / static_cast<int32_t>(columns);
    Game_FillRect(panel, Game_Colour(INK_PANEL));
    for (uint32_t lamp = 0; lamp < columns * rows; ++lamp)
    {
        const uint8_t  light = countdown.lights[lamp];
        // A lamp that is neither red nor green is drawn as unlit, not left out, so the panel keeps
        // its eight lamps while they change.
        const uint32_t colour = Game_Colour(light == LIGHT_RED     ? uint32_t{INK_BAD}
                                            : light == LIGHT_GREEN ? uint32_t{INK_GOOD}
                                                                   : HUD_INK_LAMP_OFF);
        const T_RPOS   cell = AreaAt(panel.x + border + static_cast<int32_t>(lamp % columns) * side,
                                     panel.y + border + static_cast<int32_t>(lamp / columns) * side, side, side);
        // A car whose bank has no lamp picture gets a plain square instead, drawn in by the border
        // so that neighbouring lamps don't touch.
        if (!hud.Picture(HUD_PICTURE_LAMP, cell, colour))
            Game_FillRect(AreaAt(cell.x + border, cell.y + border, side - 2 * border, side - 2 * border), colour);
    }
}

// --- Messages

// As wide as its text, in the middle of the place.
static void DrawBanner(const cHud& hud, const T_RPOS& place, const char* text, uint32_t colour)
{
    constexpr float margin = 44.0f, underline = 6.0f;
    // The text sets the width, up to that of the area. A longer text gets a banner no wider than
    // the area.
    const int32_t   width = std::min<int32_t>(Game_TextWidth(hud.Font(HUD_FONT_MESSAGE), text) + 2 * hud.Scaled(margin), hud.area.w);
    // A banner wider than its place juts out equally on both sides: 600 in a place 500 wide that
    // starts at 700 begins at 650. The underline then lies below the place's own height, so that
    // strip must be free in the design too.
    const T_RPOS    banner = AreaAt(place.x + (place.w - width) / 2, place.y, width, place.h);
    Game_FillRect(banner, Game_Colour(HUD_INK_PANEL));
    Game_FillRect(AreaAt(banner.x, banner.y + banner.h, banner.w, hud.Scaled(underline)), colour);
    hud.Text(banner, text, HUD_FONT_MESSAGE, Game_Colour(INK_TEXT), TEXT_AT_CENTRE);
}

// Nothing is drawn once the message's counter is 0, nor for a car whose own dashboard shows
// "MessageID", or the driver would read the message twice.
void DrawMessage(const cHud& hud)
{
    constexpr struct { T_DASHBOARD_MESSAGE id; uint32_t text, ink; } messages[] = {
        {MESSAGE_USE_BOOST, GAME_TEXT_HUD_USE_BOOST, INK_ACCENT},   {MESSAGE_LAST_LAP, GAME_TEXT_HUD_LAST_LAP, INK_ACCENT},
        {MESSAGE_BEST_LAP, GAME_TEXT_HUD_BEST_LAP, INK_GOOD},       {MESSAGE_LAP_RECORD, GAME_TEXT_HUD_LAP_RECORD, INK_GOOD},
        {MESSAGE_WRONG_WAY, GAME_TEXT_HUD_WRONG_WAY, INK_BAD},      {MESSAGE_GREAT_JUMP, GAME_TEXT_HUD_GREAT_JUMP, INK_GOOD},
        {MESSAGE_TIME_IS_UP, GAME_TEXT_TIME_IS_UP, INK_BAD},
    };
    // In a replay the last message of the race would stand for good.
    if (hud.car.message.counter == 0 || HasGameFlag(GAME_REPLAYING) || hud.view->car->dashboard.ShowsValue("MessageID"))
        return;
    // An id that isn't in the table draws nothing, so a new message needs a row there to be seen.
    for (const auto& [id, text, ink] : messages)
        if (id == hud.car.message.id)
            DrawBanner(hud, hud.Rect(HUD_MESSAGE), Game_Text(text), Game_Colour(ink));
}

// --- The end

// Black bars close in on a race that is lost.
static void DrawResult(const cHud& hud)
{
    // The bars grow with race.narrow_screen and stop at 60. In a view 1080 high a full bar is 1080
    // / 7 = 154 pixels, and at step 30 it is 154 * 30 / 60 = 77. The height is divided by seven
    // first, in whole numbers.
    constexpr uint32_t growing = 60;        // steps
    constexpr int32_t  partOfView = 7;
    // The bars span the whole view, over three monitors too, while the banner keeps to the place
    // that cHud gives it.
    const T_RPOS&      area = hud.whole;
    const auto         bar = static_cast<int32_t>(area.h / partOfView *
                                                  std::min<uint32_t>(_GameBase.race.narrow_screen, growing) / growing);
    Game_FillRect(AreaAt(area.x, area.y, area.w, bar), COLOUR_BLACK);
    Game_FillRect(AreaAt(area.x, area.y + area.h - bar, area.w, bar), COLOUR_BLACK);
    // The bars close in either way; just the banner is left to a dashboard that shows the result
    // itself.
    if (!hud.view->car->dashboard.ShowsValue("ResultMessageID"))
        DrawBanner(hud, hud.Rect(HUD_MESSAGE), Game_Text(hud.car.resultMessage), Game_Colour(INK_BAD));
}

static void DrawFinish(const cHud& hud)
{
    char       time[32];
    // A place means something just among several cars, and for a car that has a player. Otherwise
    // the panel shows the time alone.
    const bool hasPlace = hud.car.cars > 1 && hud.view->car->player;
    FormatRaceTime(time, sizeof(time), static_cast<int32_t>(hud.car.raceTime));
    DrawBanner(hud, hud.Rect(HUD_MESSAGE), Game_Text(GAME_TEXT_HUD_FINISH), Game_Colour(INK_ACCENT));
    // The trailing blanks part the place from the time, as both are drawn as one centred text.
    // Without a place the string is empty, and the time stands in the middle.
    const std::string place = hasPlace ? FormatText("%s %u     ", Game_Text(GAME_TEXT_HUD_PLACE), hud.view->finishPlace) : "";
    const T_RPOS      panel = hud.Rect(HUD_FINISH);
    Game_FillRect(panel, Game_Colour(HUD_INK_PANEL));
    hud.Text(panel, (place + time).c_str(), HUD_FONT_TOTAL, Game_Colour(INK_TEXT), TEXT_AT_CENTRE);
}

void DrawRaceEnd(const cHud& hud)
{
    // A result message goes before a finish, even if the view has a finish place. A car that isn't
    // local and has no result message gets neither.
    if (hud.car.resultMessage != 0)
        DrawResult(hud);
    else if (hud.car.isLocal && hud.view->finishPlace != 0)
        DrawFinish(hud);
}

// --- Before a race: the level, the mode and the driver in turn

void DrawCaption(const cHud& hud)
{
    if (Game_ShowsNotice())     // in the same place
        return;
    constexpr uint32_t restFrames = 100;
    constexpr float    margin = 28.0f;
    T_XGAME_HANDLER*   view = hud.view;
    const T_PLAYER*    driver = view->car->player;
    // The mode is added to GAME_TEXT_MODE, so the texts of the modes must stand in the order of
    // the modes. A car without a player is shown by its own name.
    const char*        texts[] = {TextOf(_GameBase.level.name), Game_Text(GAME_TEXT_MODE + uint32_t{GameLink.mode}),
                                  driver ? driver->name : view->car->name.text};
    // The count runs just while the text is finished, because the second test isn't reached
    // before. The 101st such frame moves on to the next text. These are drawn frames, so the rest
    // is shorter at a higher frame rate.
    if (view->caption.finished && ++view->captionFrames > restFrames)
    {
        view->caption.finished = view->caption.started = false;
        view->captionFrames = 0;
        ++view->captionIndex;
    }

    const T_RPOS panel = hud.Rect(HUD_CAPTION);
    T_FONT*      font = hud.Font(HUD_FONT_TOTAL);
    // The index grows without being set back, and the remainder makes it go round: 0, 1, 2, then 3
    // gives the level's name again. The text is set on each frame, so it follows a change of
    // driver.
    view->caption.text = texts[view->captionIndex % std::size(texts)];
    hud.Panel(panel, Game_Colour(INK_ACCENT));
    Game_UseText(font, Game_Colour(INK_TEXT));
    constexpr bool hidesCursor = false;     // it blinks behind a whole text, too
    DrawTypewriterText(&view->caption, static_cast<int16_t>(panel.x + hud.Scaled(margin)),
                       static_cast<int16_t>(panel.y + (panel.h - font->lineHeight) / 2),
                       static_cast<int16_t>(panel.w - hud.Scaled(margin)), false, hidesCursor);
}

// --- Names over the other players' cars

static void DrawPlayerName(const cHud& hud, const cCar* car)
{
    // A name fades out over the last metres before the farthest depth. At 145 m its alpha is 5 *
    // 25 / 255 = 0.49, and from 139.8 m inwards it is full.
    constexpr float nearest = 1.0f, farthest = 150.0f, fadePerMetre = 25.0f / 255.0f, room = 400.0f;
    const t_object* model = car->model;
    // In the model's own space, a fifth of its half height above its top, so that the name clears
    // the roof. The model's matrix then carries the point into the world, and the name follows a
    // car that tilts.
    const fvector   above = {0.0f, model->centre.position.y, model->centre.position.z + 1.2f * model->halfExtents.z};
    T_VERTICE       point = {.position = MovePoint(model->relativeMatrix, above)};
    // Depth along the camera's axis, tested before the projection: a point behind the camera could
    // otherwise land on the screen as if it lay ahead.
    const float     depth = MovePoint(hud.view->context.camera.view, point.position).z;
    if (depth <= nearest || depth >= farthest)
        return;
    // This matrix is shared with other drawing, so it is set right before the point is projected.
    total_mat = ViewState.worldToScreen;
    VRotTransPers(&point);
    const T_RPOS& area = hud.whole;
    // Just the point itself is tested, so a name near the edge may reach beyond the view.
    if (point.screenX < area.x || point.screenX > area.x + area.w || point.screenY < area.y || point.screenY > area.y + area.h)
        return;

    T_FONT*        font = hud.Font(HUD_FONT_VALUE);
    const uint32_t ink = car->dashboard.shown.drivingMode == DRIVING_OUT ? INK_GOOD : INK_TEXT;
    // The box ends at the projected point and is centred on it, with 200 units of the design to
    // each side.
    const T_RPOS   box = AreaAt(static_cast<int32_t>(point.screenX) - hud.Scaled(room / 2),
                                static_cast<int32_t>(point.screenY) - font->lineHeight, hud.Scaled(room), font->lineHeight);
    Game_DrawText(box, car->player->name,
                  {font, WithAlpha(Game_Colour(ink), std::min((farthest - depth) * fadePerMetre, 1.0f)), TEXT_AT_CENTRE, true});
}

void Game_DrawPlayerNames(const cHud& hud)
{
    if (!HasRaceOption(RACE_SHARED))
        return;
    // The test for a player comes first because DrawPlayerName reads its name without asking. The
    // followed car is named just in VIEW_WORLD.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player && car->device.playerKind != PLAYER_COMPUTER && (car != hud.view->car || hud.view->view == VIEW_WORLD))
            DrawPlayerName(hud, car);
}

// --- The machine

void DrawBattery(const cHud& hud)
{
    constexpr uint32_t  low  = 20;      // percent
    // On a split screen the first view alone shows the battery; the others draw an empty text.
    const std::string   text = hud.view->slot == 0 ? Game_BatteryText() : "";
    // At exactly 20 percent the warning colour is already in use.
    const uint32_t      ink  = GetBatteryPercent() > low ? uint32_t{INK_TEXT} : HUD_INK_WARNING;
    Game_DrawText(hud.Rect(HUD_BATTERY), text.c_str(), {hud.Font(HUD_FONT_LABEL), Game_Colour(ink), TEXT_AT_CENTRE, true});
}

// --- For developers

void DrawFrameRate(const cHud& hud)
{
    if (_SessionBase.debugFlags == 0 || _GameBase.system.style != STYLE_PURE || hud.view->slot != 0)
        return;
    // The frame time is in microseconds: 16667 gives 16.7 ms and 60 fps. At least 1 is taken,
    // since a time of 0 would be divided by below.
    const float milliseconds = static_cast<float>(std::max(MainLoop.displayFrameTime.load(), 1u)) * 0.001f;
    Game_DrawText(hud.Rect(HUD_FRAME_RATE), FormatText("%.0f fps  %.1f ms", 1000.0f / milliseconds, milliseconds),
                  {hud.Font(HUD_FONT_LABEL), Game_Colour(INK_TEXT), TEXT_AT_CENTRE, true});
}
