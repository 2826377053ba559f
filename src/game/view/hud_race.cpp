// The head-up display while a car is driven: place, laps, times and damage.
#include <algorithm>
#include <cmath>
#include <string>

#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/game_options.h"
#include "game/level/car_snapshot.h"
#include "game/menu/game_texts.h"
#include "game/menu/interface_image.h"
#include "game/replay/game_replay.h"
#include "game/view/hud.h"
#include "intuition/gadget/gadget_type.h"
#include "network/drone/drone_link.h"
#include "picasso/card_options.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/picasso_base.h"
#include "picasso/text/text.h"
#include "picasso/texture/card_texture.h"
#include "vehicles/car.h"

// Draws what a driver reads during a race: place and lap, lap times, clocks that run down, damage,
// the ghost and the drone. Game_DrawHud calls the functions from its list with a cHud made for the
// frame, and those that may have nothing to show return early. Figures come from the car's
// readings, from the level and from the drone link. DrawLabelledPanel and DrawRow give the panels
// one look: the first returns the room left for the value, the second moves its rectangle on to
// the next row. The drone's picture is kept in the view from one frame to the next.
constexpr float MARGIN = 22.0f;         // within a panel, in the design's units, as the next
constexpr float LABEL_HEIGHT = 44.0f;

static T_RPOS Inside(const cHud& hud, const T_RPOS& panel)
{
    // Just the sides are drawn in; top and height stay the panel's, so callers can centre text on
    // the full height.
    return AreaAt(panel.x + hud.Scaled(MARGIN), panel.y, panel.w - 2 * hud.Scaled(MARGIN), panel.h);
}

// Gives the room below the label.
static T_RPOS DrawLabelledPanel(const cHud& hud, const T_RPOS& panel, uint32_t label, uint32_t accent)
{
    constexpr float overlap = 12.0f;    // lines are higher than their letters
    const T_RPOS    inside = Inside(hud, panel);
    // The label's box is 44 high, but the value's room begins 32 below the top, so the two boxes
    // overlap by 12 units. The room gets shorter by the same amount and still ends at the panel's
    // lower edge.
    const int32_t   taken = hud.Scaled(LABEL_HEIGHT - overlap);
    hud.Panel(panel, accent);
    hud.Text(AreaAt(inside.x, inside.y, inside.w, hud.Scaled(LABEL_HEIGHT)), Game_Text(label), HUD_FONT_LABEL, Game_Colour(INK_MUTED));
    return AreaAt(inside.x, inside.y + taken, inside.w, inside.h - taken);
}

// --- Place and lap

// A large figure, and on its base line the smaller total. A total of 0 isn't shown.
static void DrawCount(const cHud& hud, const T_RPOS& panel, uint32_t label, uint32_t count, uint32_t total)
{
    const T_RPOS      box = DrawLabelledPanel(hud, panel, label, Game_Colour(INK_ACCENT));
    const T_FONT     *large = hud.Font(HUD_FONT_FIGURE), *small = hud.Font(HUD_FONT_TOTAL);
    const std::string figure = std::to_string(count);
    hud.Text(box, figure.c_str(), HUD_FONT_FIGURE, Game_Colour(INK_TEXT));
    if (total == 0)
        return;
    const int32_t taken = Game_TextWidth(large, figure.c_str()) + hud.Scaled(MARGIN / 3);
    // The large figure is centred in the box; its base line is found from there, and the small
    // font's base is taken off. With a box at 100 that is 100 high, a large line of 80 with base
    // 60 and a small base of 25, the top is 100 + 10 + 60 - 25 = 145.
    const int32_t top = box.y + (box.h - large->lineHeight) / 2 + large->base - small->base;
    // The margin is added back to the width, so a long total may run up to the panel's right edge.
    hud.Text(AreaAt(box.x + taken, top, box.w - taken + hud.Scaled(MARGIN), small->lineHeight), ("/" + std::to_string(total)).c_str(),
             HUD_FONT_TOTAL, Game_Colour(INK_MUTED));
}

void DrawPlaceAndLap(const cHud& hud)
{
    const T_CAR_READINGS& car = hud.car;
    const bool            isRace = GameLink.stage == STAGE_RACE && GetDrivingRules() != GAME_MODE_FREE_DRIVE;
    const bool            isCounted = car.carsAhead < car.cars;       // not who is out, whom a replay still shows
    // The place is carsAhead + 1, so the test isCounted also keeps it from exceeding the number of
    // cars.
    const bool            hasPlace = isRace && car.isLocal && car.cars > 1 && isCounted;
    // The lap is 0 until the first one has begun, and is shown as 1.
    const uint32_t        lap = std::max(car.lap, 1u);
    if (hasPlace)
        DrawCount(hud, hud.Rect(HUD_PLACE), GAME_TEXT_HUD_PLACE, car.carsAhead + 1, car.cars);
    // Without a place the lap moves up into the first panel, so no gap is left. In a race the lap
    // stops at the total: lap 6 of 5 reads "5/5". Outside a race the total is 0, which DrawCount
    // leaves out.
    DrawCount(hud, hud.Rect(hasPlace ? HUD_LAP : HUD_PLACE), GAME_TEXT_HUD_LAP,
              isRace ? std::min<uint32_t>(lap, car.laps) : lap, isRace ? car.laps : 0);
}

// --- Times

static std::string TimeText(uint32_t milliseconds)
{
    char text[32];
    // The text is returned as a string of its own, because the buffer ends with this function.
    return FormatRaceTime(text, sizeof(text), static_cast<int32_t>(milliseconds));
}

constexpr float ROW_GAP = 4.0f;

// Leaves the place of the next row.
static void DrawRow(const cHud& hud, T_RPOS* row, uint32_t label, const char* text, uint32_t ink)
{
    // The value is drawn first, at the right, and the label gets what is left. With 200 inside, a
    // value 90 wide and a gap of 4, the label has 106, so a long label can't claim the value's
    // room.
    T_RPOS inside = Inside(hud, *row);
    Game_FillRect(*row, Game_Colour(HUD_INK_PANEL));
    hud.Text(inside, text, HUD_FONT_VALUE, Game_Colour(ink), TEXT_AT_RIGHT);
    inside.w = static_cast<int16_t>(inside.w - Game_TextWidth(hud.Font(HUD_FONT_VALUE), text) - hud.Scaled(ROW_GAP));
    hud.Text(inside, Game_Text(label), HUD_FONT_LABEL, Game_Colour(INK_MUTED));
    row->y = static_cast<int16_t>(row->y + row->h + hud.Scaled(ROW_GAP));
}

void DrawLapTimes(const cHud& hud)
{
    const T_CAR_READINGS& car = hud.car;
    if (HasGameFlag(GAME_REPLAYING))        // the cars' clocks stand still
        return;
    const T_RPOS box = DrawLabelledPanel(hud, hud.Rect(HUD_TIME), GAME_TEXT_HUD_TIME, Game_Colour(INK_ACCENT));
    // Before the first lap the clock shows zero, whatever lapTime holds.
    hud.Text(box, TimeText(car.lap > 0 ? car.lapTime : 0).c_str(), HUD_FONT_TIME, Game_Colour(INK_TEXT));

    const uint32_t record = _GameBase.race.recordLap;
    // The last lap is green when it equals the best. The best is green when it matches or beats
    // the record, and also when the record holds a marker for no time, as that is larger than a
    // real time.
    const struct { uint32_t label, time, ink; } rows[] = {
        {GAME_TEXT_HUD_LAST, car.lastLap, car.lastLap == car.bestLap ? INK_GOOD : INK_TEXT},
        {GAME_TEXT_HUD_BEST, car.bestLap, car.bestLap <= record ? INK_GOOD : INK_TEXT},
        {GAME_TEXT_HUD_RECORD, record, INK_TEXT},
    };
    T_RPOS row = hud.Rect(HUD_TIME_ROW);
    for (const auto& [label, time, ink] : rows)
    {
        // Zero and values from NO_TIME_MARKER up mean that there is no time yet. Such a row is
        // skipped without moving the rectangle, so the next one closes up.
        if (time != 0 && time < NO_TIME_MARKER)
            DrawRow(hud, &row, label, TimeText(time).c_str(), ink);
    }
}

// To the next checkpoint, and below that of a limited play time.
void DrawTimeLeft(const cHud& hud)
{
    constexpr uint32_t urgent = 10;     // seconds
    constexpr float    gap = 8.0f;
    const uint32_t     playTime  = GameLink.shown.sessionTimeLeft;
    // A play time of 0 has two meanings: with raceTime set it has run out and is shown as 0:00,
    // without it there is no limit and no clock.
    const bool         isLimited = _GameBase.level.settings.Level_timer && (GameOptions.raceTime > 0 || playTime != 0);
    // The 64 bits hold the unsigned play time in full as well as a negative time left, which is
    // shown as 0:00 below.
    const struct { bool isShown; uint32_t label; int64_t milliseconds; } clocks[] = {
        {GameLink.checkpointRacing && hud.car.isLocal, GAME_TEXT_HUD_CHECKPOINT, hud.car.timeLeft},
        {isLimited, GAME_TEXT_HUD_PLAY_TIME, playTime},
    };
    T_RPOS panel = hud.Rect(HUD_TIME_LEFT);
    if (HasGameFlag(GAME_REPLAYING) || AreStartLightsShown())
        return;
    for (const auto& [isShown, label, milliseconds] : clocks)
    {
        if (!isShown)
            continue;
        // Rounded up, so that 0:00 appears just when the time is up: 1 ms still reads 0:01, and
        // 61200 ms reads 1:02. The clock turns red at 10000 ms, when it first reads 0:10.
        const auto   seconds = static_cast<uint32_t>((std::max<int64_t>(milliseconds, 0) + 999) / 1000);
        const T_RPOS box = DrawLabelledPanel(hud, panel, label, Game_Colour(seconds <= urgent ? INK_BAD : INK_ACCENT));
        hud.Text(box, FormatText("%u:%02u", seconds / 60, seconds % 60), HUD_FONT_TIME,
                 Game_Colour(seconds <= urgent ? INK_BAD : INK_TEXT));
        // Moved just after a clock that is shown, so a play time without a checkpoint clock takes
        // the upper place.
        panel.y = static_cast<int16_t>(panel.y + panel.h + hud.Scaled(gap));
    }
}

// --- The car seen from above, with what is broken

static uint32_t DamageColour(float damage, bool isFlashing)
{
    // Both limits belong to the worse colour: 0.15 already warns, 0.6 is already bad. Flashing
    // goes before either of them.
    constexpr float scratched = 0.15f, serious = 0.6f;
    return Game_Colour(isFlashing            ? uint32_t{INK_TEXT}
                       : damage >= serious   ? uint32_t{INK_BAD}
                       : damage >= scratched ? uint32_t{HUD_INK_WARNING}
                                             : INK_MUTED);
}

void DrawDamage(const cHud& hud)
{
    constexpr float       gripWeight = 4;       // a tenth of its grip means more than a tenth of a wheel's strength
    const T_CAR_READINGS& car = hud.car;
    if (!(car.raceOptions & RACE_DAMAGE) || !hud.view->car->dashboard.hud)
        return;
    const T_RPOS panel = hud.Rect(HUD_DAMAGE);
    // One bit for each part, numbered as in car.damage, so the same index serves both.
    const auto   flashes = [&car](uint32_t slot) { return (car.flashing >> slot & 1) != 0; };
    Game_FillRect(panel, Game_Colour(HUD_INK_PANEL));
    hud.Picture(HUD_PICTURE_CHASSIS, panel, DamageColour(car.damage[DAMAGE_CHASSIS], flashes(DAMAGE_CHASSIS)));
    hud.Picture(HUD_PICTURE_MOTOR, panel, DamageColour(car.damage[DAMAGE_MOTOR], flashes(DAMAGE_MOTOR)));
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        // Full condition gives 0. A tyre at 0.9 counts as 0.4 and warns; one at 0.8 counts as 0.8
        // and is shown as bad.
        const float grip = gripWeight * (1.0f - car.tyreCondition[slot]);
        // One picture stands for wheel, suspension and tyre, so it takes the colour of the worst
        // of them, and flashes if wheel or suspension does.
        const float worst = std::max({car.damage[DAMAGE_WHEEL + slot], car.damage[DAMAGE_SUSPENSION + slot], grip});
        hud.Picture(HUD_PICTURE_WHEEL + slot, panel,
                    DamageColour(worst, flashes(DAMAGE_WHEEL + slot) || flashes(DAMAGE_SUSPENSION + slot)));
    }
}

// The picture of the ghost's truck keeps its pixels: it is small, and stretched it would blur. In a small view it leaves half its room to
// the name.
void DrawGhost(const cHud& hud)
{
    const T_PLAYER* ghost = Game_GetGhost();
    if (!ghost)
        return;
    const T_RPOS panel = hud.Rect(HUD_GHOST);
    T_RPOS       box = DrawLabelledPanel(hud, panel, GAME_TEXT_HUD_GHOST, Game_Colour(INK_MUTED));
    if (ghost->snapshot)
    {
        // Enlarged by whole numbers to keep the pixels sharp: a scale of 1.6 gives 2, one of 0.4
        // still gives 1. The halving applies when the picture at its own size would fill more than
        // half of the box.
        const int32_t enlarged = std::max<int32_t>(std::lround(hud.scale), 1), halved = box.w < 2 * SNAPSHOT_WIDTH ? 2 : 1;
        const int32_t width = SNAPSHOT_WIDTH * enlarged / halved, height = SNAPSHOT_HEIGHT * enlarged / halved;
        // The width is taken off before the name is drawn, so the name ends where the picture
        // begins. The picture is centred on the whole panel, beside the label too.
        box.w = static_cast<int16_t>(box.w - width);
        Game_DrawImageWithin(ghost->snapshot, AreaAt(box.x + box.w, panel.y + (panel.h - height) / 2, width, height));
    }
    hud.Text(box, ghost->name, HUD_FONT_VALUE, Game_Colour(INK_TEXT));
}

// --- The drone that its driver flies with the truck's controls

// The lines of the drone's pictures are longer than the picture is wide.
constexpr uint32_t DRONE_LINE = DRONE_FRAME_PITCH / sizeof(uint32_t);

static T_TEXTURE* NewDronePicture()
{
    // The texture is as wide as a full line of the frame, padding included, so that a frame can be
    // copied in without rearranging its lines.
    T_TEXTURE_INIT init = {.flags = TEXTURE_LINEAR | TEXTURE_DYNAMIC, .addressU = ADDRESS_CLAMP, .addressV = ADDRESS_CLAMP,
                           .mode = MODE_ARGB_8888, .scale = 1};
    CalcMipLevels(&init, DRONE_LINE, DRONE_FRAME_HEIGHT, 1);
    auto* picture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "Drone", &init, RES_OWN_NAME | RES_ON_CARD));
    return ActivateResource(picture) ? picture : nullptr;
}

static void DrawDronePicture(T_XGAME_HANDLER* view, const T_RPOS& box)
{
    // The texture is drawn wider than the box by this factor and cut off at the box, which hides
    // the padding. If a line had 1024 pixels for a picture of 960, a box of 320 would be drawn 341
    // wide.
    constexpr float beyond = static_cast<float>(DRONE_LINE) / DRONE_FRAME_WIDTH;
    // Made when the first frame has come, so a view without a drone holds no texture. If it can't
    // be made, the pointer stays null, and a later new frame tries again.
    if (!view->dronePicture && GetDroneTelemetry().newFrame)
        view->dronePicture = NewDronePicture();
    if (!view->dronePicture)
        return;
    // Uploaded just when a frame was copied; otherwise the picture of the last one is drawn again.
    if (CopyDroneFrame(view->dronePicture->data))
        UploadTextureLevels(view->dronePicture);
    DrawTextureUV(view->dronePicture, box.x, box.y, box.w * beyond, box.h, box.x, box.y, box.w, box.h, 1, 1);
}

void DrawDrone(const cHud& hud)
{
    if (!FliesDrone(hud.view->car) || HasGameFlag(GAME_REPLAYING))
        return;
    constexpr uint32_t      low     = 20;       // percent
    // Read once, so that the battery's figure and its colour come from the same reading.
    const T_DRONE_TELEMETRY drone   = GetDroneTelemetry();
    const bool              isHeard = IsDroneHeard();
    T_RPOS                  row     = hud.Rect(HUD_DRONE_ROW);
    // When the drone isn't heard its picture goes, but both rows stay, with a dash for the value,
    // so the driver sees that the link is out.
    if (isHeard)
        DrawDronePicture(hud.view, hud.Rect(HUD_DRONE));
    // DrawRow moves the row down, so the height comes below the battery; the order of the two
    // calls is their order on the screen.
    DrawRow(hud, &row, GAME_TEXT_HUD_DRONE_BATTERY, isHeard ? FormatText("%u %%", drone.battery) : "–",
            drone.battery < low ? INK_BAD : INK_TEXT);
    DrawRow(hud, &row, GAME_TEXT_HUD_HEIGHT, isHeard ? FormatText("%.1f m", static_cast<double>(drone.altitude)) : "–", INK_TEXT);
}
