// The options, and the pause, which has some of their tabs.
#include <algorithm>

#include "exec/exec_base.h"
#include "game/level/game_vehicles.h"
#include "intuition/intuition.h"
#include "intuition/session/session.h"
#include "picasso/picasso.h"
#include "plugins/zell/pages/pages.h"
#include "vision/render/environment_map.h"
#include "vision/vision.h"

namespace zell
{
// --- Video

static void ShowTenths(t_Window*, t_gadget* gadget)
{
    // The sliders hold whole tenths: 12 is shown as "1.2".
    Game_PrintGadgetText(gadget, Formatted("%.1f", Game_GetSliderValue(gadget) / 10.0).c_str());
}

static void ZellVideoPage(cMenuPage& page)
{
    // One slider for a run of stored values: it shows the first and writes its own value to the
    // whole run. The span is copied into the action but points into Zell->store, so it still holds
    // when the slider is moved after this function has returned.
    const auto addGamma = [&page](T_TEXT label, std::span<int32_t> colours)
    {
        page.Amount(Say(label), colours.front(), {GAMMA_RANGE.least, GAMMA_RANGE.most}, ShowTenths, [colours](int32_t tenths)
        {
            std::ranges::fill(colours, tenths);
            ApplyGamma();
        }).Hint(Say(colours.size() > 1 ? SAY_GAMMA_HINT : SAY_COLOUR_HINT));
    };
    const std::span<int32_t> gamma(Zell->store.gamma.data(), Zell->store.gamma.size());
    // This slider spans the whole array, so moving it overwrites what was set for the single
    // colours: red 8 and green 10 both become 12 when it is moved to 12.
    addGamma(SAY_GAMMA, gamma);
    // The distance from SAY_RED is the index into the array, so the three texts must follow one
    // another in the order of the stored colours. SAY_BLUE gives subspan(2, 1).
    for (const T_TEXT colour : {SAY_RED, SAY_GREEN, SAY_BLUE})
        addGamma(colour, gamma.subspan(colour - SAY_RED, 1));

    std::vector<cLabel> modes;
    // Asks for modes 0, 1, 2 and so on until there is none. The place in the list is the number of
    // the mode, so none may be left out or sorted.
    for (char name[64]; GetDeviceModeName(static_cast<uint32_t>(modes.size()), name);)
        modes.push_back(name);
    // The choice is only noted here; ApplyScreenMode acts on it when the tab is left. Until
    // something is noted, the row shows the mode in use.
    page.Choice(Say(SAY_RESOLUTION), modes, static_cast<int32_t>(Zell->pages.screenMode.value_or(GetDeviceModeIndex())),
                [](int32_t mode) { Zell->pages.screenMode = static_cast<uint32_t>(mode); }).Hint(Say(SAY_RESOLUTION_HINT));
}

static void ApplyScreenMode(cMenuPage&)
{
    // Taking the noted mode also clears it, so the next visit starts from the mode in use. With
    // nothing noted, the current mode stands in and the function ends below without asking for a
    // new screen.
    const uint32_t mode = std::exchange(Zell->pages.screenMode, {}).value_or(GetDeviceModeIndex());
    if (mode == GetDeviceModeIndex())
        return;
    CurrentScreen()->desc.mode = static_cast<uint16_t>(mode);
    _SessionBase.screenRequest = SCREEN_REQUEST_NEW;
}

// --- Display and audio

static void AddDetail(cMenuPage& page, cLabel label, int32_t bias, void (*set)(T_PLAYER* player, int32_t bias))
{
    // Detail runs against the bias: a bias of 3 shows as 5, and moving the slider to 12 sets a
    // bias of -4. The range 0 to 16 thus stands for biases from 8 down to -8.
    constexpr int32_t UNBIASED = 8;
    page.Amount(std::move(label), UNBIASED - bias, {0, 2 * UNBIASED}, Game_ShowNumber,
                [set](int32_t detail) { set(EditedPlayer(), UNBIASED - detail); });
}

static void ZellDisplayPage(cMenuPage& page)
{
    constexpr uint8_t MEDIUM_SHADOWS = 2;

    // A race takes all but the details from the player in the first slot.
    T_GRAPHICS_PREFERENCES& graphics = Game_LocalPlayer()->graphics;
    // The selector matters for the three detail rows, which read and set the edited player. The
    // other rows change the local player, whoever is selected.
    AddPlayerSelector(page);
    // Here and below, the actions capture references that are bound to the player's own data, not
    // to a local copy, so they may run after this function has returned.
    page.Amount(TEXT_REFLECTIONS, graphics.environmentMode, {ENVIRONMENT_OFF, ENVIRONMENT_ALL}, Game_ShowEnvironmentMode,
                [&graphics](int32_t mode)
    {
        graphics.environmentMode = static_cast<uint8_t>(mode);
        ApplyGraphics();
    });
    AddDetail(page, TEXT_CAB_DETAIL, EditedPlayer()->graphics.interiorLodBias, Game_SetPlayerInteriorLodBias);
    AddDetail(page, TEXT_TRUCK_DETAIL, EditedPlayer()->graphics.lodBias, Game_SetPlayerLodBias);
    AddDetail(page, Say(SAY_SCENERY_DETAIL), EditedPlayer()->graphics.sceneLodBias,
              [](T_PLAYER* player, int32_t bias) { player->graphics.sceneLodBias = static_cast<int8_t>(bias); });
    constexpr T_RANGE RANGES = CHOICE_RANGES[CHOICE_VIEW_RANGE];
    int32_t&          range  = ChoicesOf(Game_LocalPlayer())[CHOICE_VIEW_RANGE];
    page.Amount(Say(SAY_VIEW_RANGE), range, {RANGES.least, RANGES.most, 100}, Game_ShowNumber, [&range](int32_t metres)
    {
        range = metres;
        ApplyViewRange();
    }).Hint(Say(SAY_VIEW_RANGE_HINT));
    page.Amount(Say(SAY_PARTICLES), graphics.particles, {0, 1000, 10}, Game_ShowNumber, [&graphics](int32_t amount)
    {
        graphics.particles = static_cast<uint16_t>(amount);
        ApplyGraphics();
    });
    // Any mode but 0 shows as on, but switching on always writes MEDIUM_SHADOWS. Another mode is
    // therefore lost once the row is switched off and on again.
    page.Switch(Say(SAY_SHADOWS), graphics.shadowMode != 0, [&graphics](bool on)
    {
        graphics.shadowMode = on ? MEDIUM_SHADOWS : 0;
        ApplyGraphics();
    });
    page.Switch(TEXT_BLOOM, graphics.flags & GRAPHICS_BLOOM, [&graphics](bool) { Game_ChangeAndSet(&graphics.flags, GRAPHICS_BLOOM); });
}

static void ZellSoundPage(cMenuPage& page)
{
    T_PLAYER*  player    = Game_LocalPlayer();
    const bool keepMusic = HasSwitch(SWITCH_KEEP_MUSIC);
    // Gives back the row, so that the caller can still disable it. The action keeps the pointer to
    // the player's volume, not its value.
    const auto addVolume = [&page](cLabel label, uint8_t* volume) -> cPageRow&
    {
        return page.Amount(std::move(label), *volume, {0, 10}, Game_ShowNumber, [volume](int32_t tenths)
        {
            *volume = static_cast<uint8_t>(tenths);
            ApplyVolumes();
        });
    };
    addVolume(TEXT_VOLUME, &player->soundVolume);
    // While SWITCH_KEEP_MUSIC is set, this row and the audio switch below are disabled. That is
    // read once, when the page is built.
    addVolume(TEXT_MUSIC, &player->musicVolume).Enable(!keepMusic);
    addVolume(TEXT_ENGINES, &player->engineVolume);
    page.Choice(Say(SAY_SOUND_QUALITY), {GAME_TEXT_LOW, GAME_TEXT_HIGH}, player->reverb, [player](int32_t high)
    {
        // Held until the action returns, so the change is made under the lock.
        const cSemaphoreLock lock(&_ExecBase.control);
        player->reverb = high != 0;
    }).Hint(Say(SAY_SOUND_QUALITY_HINT));
    page.Switch(Say(SAY_AUDIO_SWITCH), ChoicesOf(player)[CHOICE_AUDIO_SWITCH] != 0, [player](bool on)
    {
        ChoicesOf(player)[CHOICE_AUDIO_SWITCH] = on;
        ApplyVolumes();
    }).Hint(Say(SAY_AUDIO_SWITCH_HINT)).Enable(!keepMusic);
}

// --- Switches

namespace
{
// A row needs just its bit and label: the answers default to off and on, and without a hint
// AddBits shows the label as the hint.
struct T_BIT_ROW
{
    int32_t bit;
    cLabel  label;
    cLabel  off = GAME_TEXT_OFF, on = GAME_TEXT_ON;
    cLabel  hint = {};
};
}

// Flips the bit whichever answer was chosen. That works because a row has two answers, and it
// spares the inverted rows a case of their own: one flip turns either kind round. The other bits
// of the word stay as they are.
static void FlipBit(T_CHOICE word, int32_t bit)
{
    ChoicesOf(Game_LocalPlayer())[word] ^= bit;
    ApplySwitches();
}

// The inverted bits are set while their row is off.
static void AddBits(cMenuPage& page, T_CHOICE word, const std::vector<T_BIT_ROW>& rows, int32_t inverted = 0)
{
    // Only what is shown gets inverted, not what is stored. With a word of 0 and SWITCH_NO_HUD
    // among the inverted bits, that row reads on; choosing off then sets the bit.
    const int32_t bits = ChoicesOf(Game_LocalPlayer())[word] ^ inverted;
    // The action copies the bit, since the callers' lists of rows are temporaries that are gone by
    // the time a row is clicked.
    for (const T_BIT_ROW& row : rows)
        page.Choice(row.label, {row.off, row.on}, (bits & row.bit) != 0, [word, bit = row.bit](int32_t) { FlipBit(word, bit); })
            .Hint(row.hint.empty() ? row.label : row.hint);
}

static void ZellExtrasPage(cMenuPage& page)
{
    const cLabel off = GAME_TEXT_OFF, on = GAME_TEXT_ON, stored = Say(SAY_ONLY_STORED);
    // The rows with a bare number for their bit carry the hint SAY_ONLY_STORED. The three with a
    // named bit have no hint of their own and repeat their label.
    AddBits(page, CHOICE_EXTRAS,
            {{EXTRA_NO_RESPAWN, Say(SAY_NO_RESPAWN)}, {0x2, "Reverse Mode", off, on, stored}, {0x4, "Force Rain", off, on, stored},
             {0x8, "Force Snow", off, on, stored}, {0x10, "Force Sun", off, on, stored}, {0x20, "No GPS", off, on, stored},
             {0x40, "Radar Scrambler", off, on, stored}, {0x80, "Police Detector", off, on, stored},
             {0x100, "Super Boost in sweet mode", off, on, stored}, {EXTRA_TURBO, "Dragster turbo"}, {0x400, "Huge wheels", off, on, stored},
             {EXTRA_SUPER_GRIP, "Super grip tires"}, {0x1000, "Plane simulation", off, on, stored},
             {0x2000, "Helicopter simulation", off, on, stored}});
}

static void ZellDevPage(cMenuPage& page)
{
    const cLabel off = GAME_TEXT_OFF, on = GAME_TEXT_ON;
    // The mask at the end names the bits that turn something off while their label names the thing
    // itself, as with SWITCH_NO_HUD. A bit whose label already says "Don't" or "without" stays out
    // of it, or its row would read the wrong way round. In a framed game both answers for the task
    // bar read "Visible".
    AddBits(page, CHOICE_SWITCHES,
            {{SWITCH_SHOW_AXES, Say(SAY_SHOW_AXES)},
             {SWITCH_TASK_BAR, Say(SAY_TASK_BAR), _GameBase.system.isFramed ? "Visible" : "Hidden", "Visible"},
             {SWITCH_CONFIRM_QUIT, TEXT_CONFIRM_QUIT}, {SWITCH_SHOW_SHAPES, Say(SAY_SHOW_SHAPES)},
             {SWITCH_START_PAUSED, Say(SAY_START_PAUSED)}, {SWITCH_WIRE_FRAME, Say(SAY_WIRE_FRAME)},
             {SWITCH_SHOW_FORCES, Say(SAY_SHOW_FORCES)}, {SWITCH_SHOW_BOUNDS, Say(SAY_SHOW_BOUNDS)}, {SWITCH_NO_HUD, Say(SAY_HUD)},
             {SWITCH_AUTOPILOT, Say(SAY_AUTOPILOT)}, {SWITCH_FRAMED_WINDOWS, TEXT_FRAMED_WINDOWS, off, on, TEXT_AT_NEXT_START},
             {SWITCH_QUICK_ATTRACT, Say(SAY_ATTRACT_DELAY), "Normal", "Short"}, {SWITCH_KEEP_TRUCKS, Say(SAY_KEEP_TRUCKS)},
             {SWITCH_SPLASH, TEXT_SPLASH_SCREENS}, {SWITCH_STAY_OFF, Say(SAY_COME_BACK)}, {SWITCH_NO_DUST, Say(SAY_DUST)},
             {SWITCH_NO_TYRE_MARKS, TEXT_TYRE_MARKS}, {SWITCH_NO_MIRRORS, Say(SAY_MIRRORS)}, {SWITCH_NO_END_SCREEN, Say(SAY_END_SCREEN)},
             {SWITCH_KEEP_MUSIC, "Don't change CD Volumes"}, {SWITCH_STILL_BACKGROUND, "Don't animate menu backgrounds"},
             {SWITCH_NO_COUNTDOWN, "Start the game without the countdown"}},
            SWITCH_NO_HUD | SWITCH_STAY_OFF | SWITCH_NO_DUST | SWITCH_NO_TYRE_MARKS | SWITCH_NO_MIRRORS | SWITCH_NO_END_SCREEN);
}

static void ZellOptionsPage(cMenuPage& page)
{
    // Only the video tab has something to do on leaving: it applies the noted screen mode.
    ShowTabs(page, PAGE_OPTIONS, {{Say(SAY_VIDEO), ZellVideoPage, ApplyScreenMode, ICON_SCREEN},
                                  {Say(SAY_DISPLAY), ZellDisplayPage, nullptr, ICON_DISPLAY},
                                  {Say(SAY_AUDIO), ZellSoundPage, nullptr, ICON_SOUND},
                                  {"Dev", ZellDevPage, nullptr, ICON_DEVELOPER},
                                  {Say(SAY_EXTRAS), ZellExtrasPage, nullptr, ICON_EXTRAS}});
}

const T_MENU_PAGE OptionsPages = {.title = OWN_TITLE, .id = ID_OPTIONS, .create = ZellOptionsPage, .message = TabsMessage};

// --- The pause

bool CanReplay()
{
    // In a network race the replay has to wait until the race is over; elsewhere it is enough that
    // there is one.
    return Game_GetWorldReplay() && (!HasGameFlag(GAME_NETWORK) || Game_IsRaceOver());
}

static void Resume()
{
    Game_SetPause(PAUSE_OFF);
}

static void ZellPausePage(cMenuPage& page)
{
    page.Button(TEXT_RESUME, Resume).Prefer();
    page.Button(TEXT_REPLAY, Game_OpenReplayControlsWindow).Enable(CanReplay());
    // A free run restarts through the game's action, any other stage through a request for a
    // restart.
    page.Button(GAME_TEXT_RESTART, [] { GameLink.stage == STAGE_FREE_RUN ? Game_RunAction(ACTION_RESTART) : Game_RequestRestart(); });
    page.Button(GAME_TEXT_LEAVE, [] { Game_RunAction(ACTION_QUIT_RACE); });
}

static void ZellOptionsTabs(cMenuPage& page)
{
    // The tabs for display, audio and the switches are built by the same functions as in the
    // options, so a change there shows in both places. The video tab is left out, and with it the
    // change of resolution during a race.
    ShowTabs(page, GAME_TEXT_PAUSE, {{GAME_TEXT_PAUSE, ZellPausePage, nullptr, ICON_PAUSE},
                                     {PAGE_PLAYER, ZellPlayersPage, nullptr, ICON_PLAYERS},
                                     {Say(SAY_DISPLAY), ZellDisplayPage, nullptr, ICON_DISPLAY},
                                     {Say(SAY_CAR_SETTINGS), ZellCarPage, nullptr, ICON_TUNING},
                                     {Say(SAY_AUDIO), ZellSoundPage, nullptr, ICON_SOUND},
                                     {"Dev", ZellDevPage, nullptr, ICON_DEVELOPER}});
    // The page is flagged PAGE_NO_WAY_BACK, and going back ends the pause just as the first button
    // does.
    page.OnBack(Resume);
}

// A pad's Start button resumes as in the game's pause.
static uint32_t PauseTabsMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // Keys go to the message function of the game's own pause page, and other messages to the one
    // that the tabs need.
    return (message == ACT_KEY ? PausePage.message : TabsMessage)(window, item, message, data);
}

const T_MENU_PAGE PausePages = {.title = OWN_TITLE, .id = ID_PAUSE, .create = ZellOptionsTabs, .message = PauseTabsMessage,
                                .flags = PAGE_NO_WAY_BACK};
}
