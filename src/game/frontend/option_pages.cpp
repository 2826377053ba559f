// The options. Each belongs to the local player, and reaches a running race where that can be done.
#include <algorithm>
#include <string_view>

#include "exec/exec_base.h"
#include "game/frontend/pages.h"
#include "game/level/game_vehicles.h"
#include "game/menu/title_vehicle.h"
#include "game/system/race_options.h"
#include "intuition/session/session.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "vehicles/car.h"
#include "vehicles/seat/motion_seat.h"
#include "vision/render/environment_map.h"
#include "vision/vision_base.h"

// A choice among numbers, which starts at the nearest.
static cPageRow& AddStepChoice(cMenuPage& page, cLabel label, const std::vector<cLabel>& names, std::vector<int32_t> values, int32_t value,
                               std::function<void(int32_t)> set)
{
    // names and values run in step, and values must not be empty. A stored number between two
    // steps shows as the nearer one, and on a tie as the earlier: with steps 0, 2, 4, 8, 16 a
    // value of 3 shows as 2. The stored number itself stays until the player chooses.
    const auto nearest = std::ranges::min_element(values, {}, [value](int32_t step) { return std::abs(step - value); });
    const auto index   = static_cast<int32_t>(nearest - values.begin());
    return page.Choice(std::move(label), names, index, [values, set](int32_t chosen) { set(values[static_cast<size_t>(chosen)]); });
}

// --- The game's own

static void ChangeOption(uint32_t option)
{
    // Flips the bit in the options in force, then writes the outcome of that one bit into the
    // player's stored options. The other bits aren't carried over, so a difference elsewhere
    // between the two stays.
    uint32_t& options = _GameBase.players.options;
    uint32_t& stored  = Game_LocalPlayer()->options;
    stored            = Game_ChangeAndSet(&options, option) ? stored | option : stored & ~option;
}

static cPageRow& AddOptionSwitch(cMenuPage& page, cLabel label, uint32_t option)
{
    // The switch's new state is ignored: ChangeOption flips the bit, whatever it is. So what the
    // switch shows must agree with the options in force.
    return page.Switch(std::move(label), Game_HasOption(option), [option](bool) { ChangeOption(option); });
}

static void CreateOptionsPage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    page.Subtitle(player->name);
    for (const uint32_t topic : {PAGE_SOUND, PAGE_DISPLAY, PAGE_DRIVING, PAGE_CONTROLS})
        page.Link(topic, topic);
    if (player->car && player->car->device.link.type != LINK_NONE)
        page.Link(PAGE_MODEL, PAGE_MODEL);
    if (MotionSeat && MotionSeat->HasSettings())
        page.Link(PAGE_SEAT, PAGE_SEAT);
    page.Choice(TEXT_SPEED_UNIT, {TEXT_KMH, TEXT_MPH}, player->miles, [player](int32_t unit) { player->miles = unit != 0; });
    AddOptionSwitch(page, TEXT_CONFIRM_QUIT, OPTION_CONFIRM_QUIT);
    AddOptionSwitch(page, TEXT_SPLASH_SCREENS, OPTION_SPLASH_SCREENS);
    AddOptionSwitch(page, TEXT_FRAMED_WINDOWS, OPTION_FRAMED_WINDOWS).Hint(TEXT_AT_NEXT_START);
}

// Shared by the pages here and the host page: their callbacks change values in memory, and this
// saves them when the page's window ends. A locked session skips the saving. A failure is left as
// a menu notice, because the page itself is just closing.
uint32_t SaveWhenLeft(t_Window*, uint32_t, uint32_t message, void*)
{
    if (message == ACT_TERMINATE && !_SessionBase.locked && !Game_SaveGameConfig())
        SetMenuNoticeIfNone(GAME_TEXT_NOT_SAVED);
    return 0;
}

const T_MENU_PAGE OptionsPage = {.title = PAGE_OPTIONS, .id = PAGE_OPTIONS, .create = CreateOptionsPage, .message = SaveWhenLeft};

// --- Sound

static void CreateSoundPage(cMenuPage& page)
{
    constexpr int32_t TENTH = 10;       // percent

    T_PLAYER*                           player    = Game_LocalPlayer();
    // Volumes are stored in tenths and shown in percent: 7 becomes 70, and 70 / 10 goes back as 7.
    // The array holds pointers into the player, so the callbacks still have their target when the
    // array is gone.
    const std::pair<uint32_t, uint8_t*> volumes[] = {{TEXT_VOLUME, &player->soundVolume}, {TEXT_MUSIC, &player->musicVolume},
                                                     {TEXT_ENGINES, &player->engineVolume}};
    page.Subtitle(player->name);
    for (const auto& [label, volume] : volumes)
        page.Amount(label, *volume * TENTH, {0, 100, TENTH}, Game_ShowPercent, [volume = volume](int32_t percent)
        {
            *volume = static_cast<uint8_t>(percent / TENTH);
            Game_SetAllVolumes();
        });
    page.Switch(TEXT_REVERB, player->reverb, [player](bool on)
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        player->reverb = on;
    });
}

const T_MENU_PAGE SoundPage = {.title = PAGE_SOUND, .id = PAGE_SOUND, .create = CreateSoundPage, .message = SaveWhenLeft};

// --- Display

static cLabel LaterHint()
{
    return Game_IsLevelLoaded() ? cLabel(TEXT_AT_NEXT_LEVEL) : cLabel();
}

static void AddSceneQuality(cMenuPage& page, T_PLAYER* player)
{
    T_GRAPHICS_PREFERENCES& graphics = player->graphics;
    const cLabel            later    = LaterHint();
    page.Choice(TEXT_SHADOWS, {GAME_TEXT_OFF, GAME_TEXT_LOW, GAME_TEXT_MEDIUM, GAME_TEXT_HIGH, GAME_TEXT_VERY_HIGH}, graphics.shadowMode,
                [&graphics](int32_t mode) { graphics.shadowMode = static_cast<uint8_t>(mode); }).Hint(later);
    page.Amount(TEXT_REFLECTIONS, graphics.environmentMode, {ENVIRONMENT_OFF, ENVIRONMENT_ALL}, Game_ShowEnvironmentMode,
                [&graphics](int32_t mode) { graphics.environmentMode = static_cast<uint8_t>(mode); }).Hint(later);
    AddStepChoice(page, TEXT_TEXTURE_SIZE, {"512", "1024", "2048"}, {512, 1024, 2048}, static_cast<int32_t>(graphics.textureSize),
                  [&graphics](int32_t size)
    {
        graphics.textureSize = static_cast<uint32_t>(size);
        Game_ClearTitleVehicles();      // the page "Truck" loads them anew
    }).Hint(later);
    AddStepChoice(page, TEXT_TEXTURE_FILTER, {GAME_TEXT_OFF, "2×", "4×", "8×", "16×"}, {0, 2, 4, 8, 16},
                  graphics.anisotropy, [player](int32_t level)
    {
        player->graphics.anisotropy = static_cast<uint8_t>(level);
        Game_ApplyTextureFilter(player);
    }).Enable(GetMaxAnisotropy() > 1 && !(graphics.flags & GRAPHICS_ANTI_ALIAS));
}

// Quality "good" is the models' own detail; each step is one unit of bias.
static void AddDetail(cMenuPage& page, cLabel label, int32_t bias, void (*set)(T_PLAYER* player, int32_t bias))
{
    // Bias runs against quality: quality = 4 - bias. A bias of -2 shows as 6, and choosing 2 sets
    // a bias of 2, so the range 1 to 7 stands for biases from 3 down to -3.
    constexpr int32_t LEAST = 1, GOOD = 4, MOST = 7;
    page.Amount(std::move(label), GOOD - bias, {LEAST, MOST}, Game_ShowQualityLevel,
                [set](int32_t quality) { set(Game_LocalPlayer(), GOOD - quality); });
}

// A coarse scene has coarse trucks, whatever is chosen for them: its detail goes along with theirs.
static int32_t TruckDetail(const T_GRAPHICS_PREFERENCES& graphics)
{
    // A higher bias is coarser. With a scene bias of 3 and a truck bias of 1 the result is 3; with
    // a scene bias of 0 or below the truck's own counts alone, so a fine truck at -2 stays at -2.
    return graphics.sceneLodBias > 0 ? std::max(graphics.lodBias, graphics.sceneLodBias) : graphics.lodBias;
}

static void SetTruckDetail(T_PLAYER* player, int32_t bias)
{
    // The scene goes no finer than 0 here: a bias of -2 sets 0 for the scene and passes -2 on for
    // the trucks, while 2 serves for both. Putting the scene back to 0 also stops TruckDetail from
    // overriding a finer choice.
    player->graphics.sceneLodBias = static_cast<int8_t>(std::max(bias, 0));
    Game_SetPlayerLodBias(player, bias);
}

void ShowBrightness()
{
    // brightness counts tenths around the usual gain of 1: a value of 3 gives 1.3, and -5 gives
    // 0.5.
    const float gain = 1.0f + 0.1f * static_cast<float>(Game_LocalPlayer()->graphics.brightness);
    SetGammaGains(gain, gain, gain);
}

static void AddBrightness(cMenuPage& page, T_PLAYER* player)
{
    constexpr int32_t USUAL = 100, TENTH = 10;      // percent
    // 130 percent is stored as (130 - 100) / 10 = 3, and 50 percent as -5. Steps of 10 keep the
    // division exact, and the resulting range of -5 to 10 fits the int8_t.
    page.Amount(TEXT_BRIGHTNESS, USUAL + TENTH * player->graphics.brightness, {50, 200, TENTH}, Game_ShowPercent, [player](int32_t percent)
    {
        player->graphics.brightness = static_cast<int8_t>((percent - USUAL) / TENTH);
        ShowBrightness();
    });
}

static cPageRow& AddGraphicsSwitch(cMenuPage& page, uint32_t label, uint32_t flag)
{
    T_PLAYER* player = Game_LocalPlayer();
    return page.Switch(label, player->graphics.flags & flag, [player, flag](bool)
    {
        // The filter is applied after the flip, whatever the flag, because GRAPHICS_ANTI_ALIAS is
        // among the flags set this way and the choice of texture filter depends on it.
        Game_ChangeAndSet(&player->graphics.flags, flag);
        Game_ApplyTextureFilter(player);
    });
}

static void CreateDisplayPage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    page.Subtitle(player->name);
    AddBrightness(page, player);
    AddSceneQuality(page, player);
    AddDetail(page, TEXT_TRUCK_DETAIL, TruckDetail(player->graphics), SetTruckDetail);
    AddDetail(page, TEXT_CAB_DETAIL, player->graphics.interiorLodBias, Game_SetPlayerInteriorLodBias);
    page.Link(PAGE_EFFECTS, PAGE_EFFECTS);
    AddGraphicsSwitch(page, TEXT_HEAD_TRACKING, GRAPHICS_HEAD_TRACKING);
    AddGraphicsSwitch(page, TEXT_MIRRORS, GRAPHICS_MIRRORS);
    // The flag hides the wheel, so the switch shows its opposite; flipping the bit fits both ways
    // round.
    page.Switch(TEXT_STEERING_WHEEL, !(player->graphics.flags & GRAPHICS_HIDE_WHEEL),
                [player](bool) { Game_ChangeAndSet(&player->graphics.flags, GRAPHICS_HIDE_WHEEL); }).Hint(TEXT_STEERING_WHEEL_HINT);
}

const T_MENU_PAGE DisplayPage = {.title = PAGE_DISPLAY, .id = PAGE_DISPLAY, .create = CreateDisplayPage, .message = SaveWhenLeft};

// --- Effects

// What trucks leave behind.
static void AddTraces(cMenuPage& page, T_GRAPHICS_PREFERENCES& graphics)
{
    // A stored number other than 200 shows as on too, but is lost once the switch goes off and on
    // again.
    constexpr int32_t USUAL_TYRE_MARKS = 200;
    page.Switch(TEXT_TYRE_MARKS, graphics.tyreMarks != 0, [&graphics](bool on) { graphics.tyreMarks = on ? USUAL_TYRE_MARKS : 0; })
        .Hint(LaterHint());
    // A stored amount of 120 is 70 away from 50 and 80 away from 200, and so shows as low.
    AddStepChoice(page, TEXT_PARTICLES, {GAME_TEXT_OFF, GAME_TEXT_LOW, GAME_TEXT_MEDIUM, GAME_TEXT_HIGH}, {0, 50, 200, 1000},
                  graphics.particles, [&graphics](int32_t amount) { graphics.particles = static_cast<uint16_t>(amount); }).Hint(LaterHint());
}

static void CreateEffectsPage(cMenuPage& page)
{
    constexpr std::pair<uint32_t, uint32_t> OF_FINISHED_PICTURE[] = {
        {TEXT_ANTI_ALIAS, GRAPHICS_ANTI_ALIAS},   {TEXT_BLOOM, GRAPHICS_BLOOM}, {TEXT_DEPTH_OF_FIELD, GRAPHICS_DEPTH_OF_FIELD},
        {TEXT_MOTION_BLUR, GRAPHICS_MOTION_BLUR}, {TEXT_AMBIENT_OCCLUSION, GRAPHICS_AMBIENT_OCCLUSION}};
    T_PLAYER* player = Game_LocalPlayer();
    page.Subtitle(player->name);
    AddTraces(page, player->graphics);
    // Without the POST_FILTER program the switches are still listed but disabled, and the flags
    // remain as stored.
    for (const auto& [label, flag] : OF_FINISHED_PICTURE)
        AddGraphicsSwitch(page, label, flag).Enable(_VisionBase.postProcess.programs[POST_FILTER]);
}

const T_MENU_PAGE EffectsPage = {.title = PAGE_EFFECTS, .id = PAGE_EFFECTS, .create = CreateEffectsPage, .message = SaveWhenLeft};

// --- Driving

static void AddCameraChoice(cMenuPage& page, T_PLAYER* player)
{
    // A player may have a view by the end of its name alone.
    const auto isOwn = [player](std::string_view name) { return name.ends_with(TextOf(player->camera)); };
    // The names stand in the order of PLAYER_CAMERAS, since the chosen index goes straight back
    // into that array; a change to one needs the same in the other.
    page.Choice(TEXT_CAMERA, {TEXT_CAMERA_INSIDE, TEXT_CAMERA_DRIVER, TEXT_CAMERA_NEAR, TEXT_CAMERA_FAR},
                static_cast<int32_t>(std::ranges::find_if(PLAYER_CAMERAS, isOwn) - PLAYER_CAMERAS),
                [player](int32_t index) { Game_SetPlayerCamera(player, PLAYER_CAMERAS[index]); });
}

void AddDrivingHelps(cMenuPage& page, T_PLAYER* player)
{
    const T_DRIVING_HELPS&    helps  = player->helps;
    const std::vector<cLabel> levels = {GAME_TEXT_OFF, TEXT_HELP_LOW, TEXT_HELP_HIGH}, hands = {TEXT_MANUAL, TEXT_AUTOMATIC};
    // Makes the callback for one kind of help. player and help are copied into it, so it can
    // outlive this function; the level is the place in levels, with 0 for off.
    const auto                set    = [player](T_DRIVING_HELP_KIND help)
    {
        return [player, help](int32_t level) { Game_SetDrivingHelp(player, help, static_cast<uint32_t>(level)); };
    };
    page.Choice(TEXT_GEARBOX, hands, helps.automaticGearbox, [player](int32_t on) { Game_SetGearboxHelp(player, on != 0); })
        .Hint(TEXT_GEARBOX_HINT);
    page.Choice(TEXT_CLUTCH, hands, helps.automaticClutch, [player](int32_t on) { Game_SetClutchHelp(player, on != 0); })
        .Hint(TEXT_CLUTCH_HINT);
    page.Choice("ABS", levels, helps.abs, set(HELP_KIND_ABS)).Hint(TEXT_ABS_HINT);
    page.Choice("ASR", levels, helps.asr, set(HELP_KIND_ASR)).Hint(TEXT_ASR_HINT);
    page.Choice("ESP", levels, helps.esp, set(HELP_KIND_ESP)).Hint(TEXT_ESP_HINT);
    // As a switch it passes true or false, which become level 1 or 0.
    page.Switch("ASC", helps.asc != 0, set(HELP_KIND_ASC)).Hint(TEXT_ASC_HINT);
}

static void CreateDrivingPage(cMenuPage& page)
{
    T_PLAYER* player = Game_LocalPlayer();
    page.Subtitle(player->name);
    AddDrivingHelps(page, player);
    AddCameraChoice(page, player);
    page.Switch(TEXT_COUNTDOWN, !Game_HasOption(OPTION_NO_COUNTDOWN), [](bool) { ChangeOption(OPTION_NO_COUNTDOWN); });
    AddOptionSwitch(page, TEXT_START_PAUSED, OPTION_START_PAUSED);
}

const T_MENU_PAGE DrivingPage = {.title = PAGE_DRIVING, .id = PAGE_DRIVING, .create = CreateDrivingPage, .message = SaveWhenLeft};

// --- The motion seat, whose settings belong to the machine

// Without a truck they wait for the next race.
static void SetSeatValue(int8_t* setting, int32_t value)
{
    // The lock covers both steps, so whoever takes the same lock finds the value stored and handed
    // to the seat together. Storing comes first, because ApplySettings is given the whole motion
    // block and not the single value.
    const cSemaphoreLock lock(&_ExecBase.control);
    cCar*                car = Game_LocalPlayer()->car;
    *setting                 = static_cast<int8_t>(value);
    if (MotionSeat && car)
        MotionSeat->ApplySettings(car, &_GameBase.system.config.motion);
}

static void CreateSeatPage(cMenuPage& page)
{
    constexpr T_AMOUNT_RANGE               GAIN    = {-20, 10};
    const std::pair<cLabel, T_MOTION_GAIN> gains[] = {
        {TEXT_STRENGTH, MOTION_GAIN_MASTER}, {TEXT_SIDEWAYS, MOTION_GAIN_LATERAL},      {TEXT_LENGTHWAYS, MOTION_GAIN_LONGITUDINAL},
        {TEXT_HEAVE, MOTION_GAIN_HEAVE},     {TEXT_SUSPENSION, MOTION_GAIN_SUSPENSION}, {TEXT_ENGINES, MOTION_GAIN_ENGINE},
        {TEXT_ROAD, MOTION_GAIN_ROAD},
        {Game_FormatText(TEXT_DBOX_GAIN, 2), MOTION_GAIN_DBOX_2}, {Game_FormatText(TEXT_DBOX_GAIN, 8), MOTION_GAIN_DBOX_8}};

    T_MOTION_SETTINGS& settings = _GameBase.system.config.motion;
    // The callbacks keep a pointer to one entry of the game's configuration, not to the local
    // array, which is gone when they run.
    for (const auto& [label, gain] : gains)
        page.Amount(label, settings.gains[gain], GAIN, Game_ShowDecibels,
                    [setting = &settings.gains[gain]](int32_t value) { SetSeatValue(setting, value); });
    // The upper end is the most an int8_t can hold, so the cast in SetSeatValue loses nothing; the
    // lower end keeps the player from choosing 0.
    page.Amount(TEXT_AXIS_SPEED, settings.maximumAxisSpeed, {1, INT8_MAX}, Game_ShowNumber,
                [speed = &settings.maximumAxisSpeed](int32_t value) { SetSeatValue(speed, value); });
}

const T_MENU_PAGE SeatPage = {.title = PAGE_SEAT, .id = PAGE_SEAT, .create = CreateSeatPage, .message = SaveWhenLeft};
