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
    Game_PrintGadgetText(gadget, Formatted("%.1f", Game_GetSliderValue(gadget) / 10.0).c_str());
}

static void ZellVideoPage(cMenuPage& page)
{
    const auto addGamma = [&page](T_TEXT label, std::span<int32_t> colours)
    {
        page.Amount(Say(label), colours.front(), {GAMMA_RANGE.least, GAMMA_RANGE.most}, ShowTenths, [colours](int32_t tenths)
        {
            std::ranges::fill(colours, tenths);
            ApplyGamma();
        });
    };
    const std::span<int32_t> gamma(Zell->store.gamma.data(), Zell->store.gamma.size());
    addGamma(SAY_GAMMA, gamma);
    for (const T_TEXT colour : {SAY_RED, SAY_GREEN, SAY_BLUE})
        addGamma(colour, gamma.subspan(colour - SAY_RED, 1));

    std::vector<cLabel> modes;
    for (char name[64]; GetDeviceModeName(static_cast<uint32_t>(modes.size()), name);)
        modes.push_back(name);
    page.Choice("Screen Resolution", modes, static_cast<int32_t>(Zell->pages.screenMode.value_or(GetDeviceModeIndex())),
                [](int32_t mode) { Zell->pages.screenMode = static_cast<uint32_t>(mode); }).Hint("Change the screen resolution");
}

static void ApplyScreenMode(cMenuPage&)
{
    const uint32_t mode = std::exchange(Zell->pages.screenMode, {}).value_or(GetDeviceModeIndex());
    if (mode == GetDeviceModeIndex())
        return;
    CurrentScreen()->desc.mode = static_cast<uint16_t>(mode);
    _SessionBase.screenRequest = SCREEN_REQUEST_NEW;
}

// --- Display and audio

static void AddDetail(cMenuPage& page, cLabel label, int32_t bias, void (*set)(T_PLAYER* player, int32_t bias))
{
    constexpr int32_t UNBIASED = 8;
    page.Amount(std::move(label), UNBIASED - bias, {0, 2 * UNBIASED}, Game_ShowNumber,
                [set](int32_t detail) { set(EditedPlayer(), UNBIASED - detail); });
}

static void ZellDisplayPage(cMenuPage& page)
{
    constexpr uint8_t MEDIUM_SHADOWS = 2;

    T_GRAPHICS_PREFERENCES& graphics = EditedPlayer()->graphics;
    const cLabel            later    = Game_IsLevelLoaded() ? cLabel(TEXT_AT_NEXT_LEVEL) : cLabel();
    page.Amount(TEXT_REFLECTIONS, graphics.environmentMode, {ENVIRONMENT_OFF, ENVIRONMENT_ALL}, Game_ShowEnvironmentMode,
                [&graphics](int32_t mode) { graphics.environmentMode = static_cast<uint8_t>(mode); }).Hint(later);
    AddDetail(page, TEXT_CAB_DETAIL, graphics.interiorLodBias, Game_SetPlayerInteriorLodBias);
    AddDetail(page, TEXT_TRUCK_DETAIL, graphics.lodBias, Game_SetPlayerLodBias);
    AddDetail(page, Say(SAY_SCENERY_DETAIL), graphics.sceneLodBias,
              [](T_PLAYER* player, int32_t bias) { player->graphics.sceneLodBias = static_cast<int8_t>(bias); });
    AddSlider(page, Say(SAY_VIEW_RANGE), CHOICE_VIEW_RANGE, Game_ShowNumber, 100).Hint(Say(SAY_ONLY_STORED));
    page.Amount(Say(SAY_PARTICLES), graphics.particles, {0, 1000, 10}, Game_ShowNumber,
                [&graphics](int32_t amount) { graphics.particles = static_cast<uint16_t>(amount); }).Hint(later);
    page.Switch(TEXT_SHADOWS, graphics.shadowMode != 0,
                [&graphics](bool on) { graphics.shadowMode = on ? MEDIUM_SHADOWS : 0; }).Hint(later);
    page.Switch(TEXT_BLOOM, graphics.flags & GRAPHICS_BLOOM, [&graphics](bool) { Game_ChangeAndSet(&graphics.flags, GRAPHICS_BLOOM); });
}

static void ZellSoundPage(cMenuPage& page)
{
    T_PLAYER*                           player    = Game_LocalPlayer();
    const std::pair<uint32_t, uint8_t*> volumes[] = {{TEXT_ENGINES, &player->engineVolume}, {TEXT_MUSIC, &player->musicVolume},
                                                     {TEXT_EFFECTS, &player->soundVolume}};
    for (const auto& [label, volume] : volumes)
        page.Amount(label, *volume, {0, 10}, Game_ShowNumber, [volume](int32_t tenths)
        {
            *volume = static_cast<uint8_t>(tenths);
            Game_SetAllVolumes();
        });
    page.Choice("Sound Quality", {GAME_TEXT_LOW, GAME_TEXT_HIGH}, player->reverb, [player](int32_t high)
    {
        const cSemaphoreLock lock(&_ExecBase.control);
        player->reverb = high != 0;
    }).Hint("Set the sound quality");
    AddPick(page, Say(SAY_AUDIO_SWITCH), CHOICE_AUDIO_SWITCH, {GAME_TEXT_OFF, GAME_TEXT_ON}).Hint(Say(SAY_ONLY_STORED));
}

// --- Switches

namespace
{
struct T_BIT_ROW
{
    int32_t bit;
    cLabel  label;
    bool    hasEffect = false;
    cLabel  clear = GAME_TEXT_OFF, set = GAME_TEXT_ON;
};
}

static void FlipBit(T_CHOICE word, int32_t bit)
{
    ChoicesOf(Game_LocalPlayer())[word] ^= bit;
    ApplySwitches();
    if (word == CHOICE_SWITCHES && bit == SWITCH_WIRE_FRAME && Game_IsLevelLoaded())
        (HasSwitch(SWITCH_WIRE_FRAME) ? ForceSceneInWireFrame : RestoreSceneTriangleModes)(_GameBase.level.scene);
}

static void AddBits(cMenuPage& page, T_CHOICE word, const std::vector<T_BIT_ROW>& rows)
{
    const int32_t bits = ChoicesOf(Game_LocalPlayer())[word];
    for (const T_BIT_ROW& row : rows)
        page.Choice(row.label, {row.clear, row.set}, (bits & row.bit) != 0, [word, bit = row.bit](int32_t) { FlipBit(word, bit); })
            .Hint(row.label + (row.hasEffect ? "" : std::string(": ") + Say(SAY_ONLY_STORED)));
}

static void ZellExtrasPage(cMenuPage& page)
{
    AddBits(page, CHOICE_EXTRAS,
            {{EXTRA_NO_RESPAWN, Say(SAY_NO_RESPAWN), true}, {0x2, "Reverse Mode"}, {0x4, "Force Rain"}, {0x8, "Force Snow"},
             {0x10, "Force Sun"}, {0x20, "No GPS"}, {0x40, "Radar Scrambler"}, {0x80, "Police Detector"},
             {0x100, "Super Boost in sweet mode"}, {0x200, "Dragster turbo"}, {0x400, "Huge wheels"}, {0x800, "Super grip tires"},
             {0x1000, "Plane simulation"}, {0x2000, "Helicopter simulation"}});
}

static void ZellDevPage(cMenuPage& page)
{
    std::vector<T_BIT_ROW> rows = {
        {SWITCH_TASK_BAR, Say(SAY_TASK_BAR), true, "Hidden", "Visible"},
        {SWITCH_CONFIRM_QUIT, TEXT_CONFIRM_QUIT, true},
        {SWITCH_WIRE_FRAME, Say(SAY_WIRE_FRAME), true},
        {SWITCH_QUICK_ATTRACT, Say(SAY_ATTRACT_DELAY), true, "Normal", "Short"},
        {SWITCH_SPLASH, TEXT_SPLASH_SCREENS, true},
        {SWITCH_NO_END_SCREEN, Say(SAY_END_SCREEN), true, GAME_TEXT_ON, GAME_TEXT_OFF},
        {SWITCH_NO_COUNTDOWN, "Start the game without the countdown", true},
        {0x400000, "Don't change CD Volumes"},
        {0x800000, "Don't animate menu backgrounds"}};
    for (const int32_t bit : {0x1, 0x8, 0x10, 0x80, 0x100, 0x200, 0x800, 0x1000, 0x4000, 0x20000, 0x40000, 0x80000, 0x100000})
        rows.push_back({bit, Zell->texts.With(SAY_SPARE_SWITCH, Formatted("0x%X", bit))});
    AddBits(page, CHOICE_SWITCHES, rows);
}

static void ZellOptionsPage(cMenuPage& page)
{
    ShowTabs(page, "Options", {{"Video", ZellVideoPage, ApplyScreenMode}, {"Display", ZellDisplayPage}, {"Audio", ZellSoundPage},
                               {"Dev", ZellDevPage}, {"Extras", ZellExtrasPage}});
}

const T_MENU_PAGE OptionsPages = {.title = OWN_TITLE, .id = ID_OPTIONS, .create = ZellOptionsPage, .message = TabsMessage};

// --- The pause

bool CanReplay()
{
    return Game_GetWorldReplay() && !HasGameFlag(GAME_NETWORK);
}

static void Resume()
{
    Game_SetPause(PAUSE_OFF);
}

static void ZellPausePage(cMenuPage& page)
{
    page.Button(TEXT_RESUME, Resume).Prefer();
    page.Button(TEXT_REPLAY, Game_OpenReplayControlsWindow).Enable(CanReplay());
    page.Button(GAME_TEXT_RESTART, [] { GameLink.stage == STAGE_FREE_RUN ? Game_RunAction(ACTION_RESTART) : Game_RequestRestart(); });
    page.Button(TEXT_LEAVE, [] { Game_RunAction(ACTION_QUIT_RACE); });
}

static void ZellOptionsTabs(cMenuPage& page)
{
    ShowTabs(page, GAME_TEXT_PAUSE, {{GAME_TEXT_PAUSE, ZellPausePage}, {PAGE_PLAYER, ZellPlayersPage}, {"Display", ZellDisplayPage},
                                     {Say(SAY_CAR_SETTINGS), ZellCarPage}, {"Audio", ZellSoundPage}, {"Dev", ZellDevPage}});
    page.OnBack(Resume);
}

const T_MENU_PAGE PausePages = {.title = OWN_TITLE, .id = ID_PAUSE, .create = ZellOptionsTabs, .message = TabsMessage,
                                .flags = PAGE_NO_WAY_BACK};
}
