// A player's record, and his choices of category, mode, level, car and skin.
#include "game/players/player.h"

#include <cstdio>

#include "exec/exec_base.h"
#include "game/game_base.h"
#include "game/level/car_snapshot.h"
#include "game/skin/skin_set.h"
#include "picasso/display/display.h"
#include "picasso/picasso_base.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"
#include "vision/vision_base.h"

// Fills, empties and names a player's record, and carries his choice from category to car to skin.
// Car and event are kept per category, but skins per car in one list, so a car wears the same skin
// in whatever category he drives it. Entering a category makes its configuration current, then
// that of its car. categoryConfig and objConfig point into the player's own lists and are good
// only as long as those nodes. Game_InitPlayer sets up the lists, so it has to come first.
constexpr uint32_t FIRST_RATING   = 1499;
constexpr uint32_t FIRST_FORM     = 70;
constexpr uint8_t  FULL_VOLUME    = 10;
constexpr uint8_t  MAX_ANISOTROPY = 16;

// The bits without a name mean nothing to this game; they travel in profiles and in the descriptions of games.
constexpr uint32_t DEFAULT_OPTIONS  = OPTION_CONFIRM_QUIT | OPTION_SPLASH_SCREENS | 0x800;
constexpr uint32_t DEFAULT_EXTRAS   = EXTRA_DAMAGE | EXTRA_COLLISIONS | EXTRA_VOTE_RESTART | EXTRA_VOTE_LEVEL | 0x1;
// None of the bits named in T_GRAPHICS_FLAGS is in this value, so mirrors, bloom and smooth edges
// start switched off.
constexpr uint32_t DEFAULT_GRAPHICS = 0xFE88;

// --- The record

static void FreeCategoryConfig(t_Node* node)
{
    auto* config = static_cast<T_CATEGORY_CONFIG*>(node);
    for (STRING* text : {&config->categoryName, &config->car, &config->event})
        FreeString(text);
}

static void FreeObjConfig(t_Node* node)
{
    auto* config = static_cast<T_OBJCONFIG*>(node);
    FreeString(&config->car);
    FreeString(&config->skin);
}

static void FreeDeviceConfig(t_Node* node)
{
    FreeString(&static_cast<T_CAR_DEVICE_CONFIG*>(node)->device);
}

static bool IsLowEndAdapter()
{
    constexpr uint32_t ENOUGH_TEXTURE_MEMORY = 0x20000000;
    constexpr uint16_t OLD_FRAGMENT_PROGRAMS = 0x103;
    return _PicassoBase->textureMemory < ENOUGH_TEXTURE_MEMORY || GetFragmentProgramVersion(0) <= OLD_FRAGMENT_PROGRAMS;
}

// A weak adapter and drawing in software are judged apart: software alone gives SHADOWS_BOXES and
// no environment map, yet keeps the larger sizes. Fields not named here become 0, so anisotropy
// starts as a linear filter.
static T_GRAPHICS_PREFERENCES DefaultGraphics()
{
    const bool lowEnd = IsLowEndAdapter();
    return {
        .particles       = 200,
        .tyreMarks       = 128,
        .sceneLodBias    = int8_t(lowEnd ? 2 : 0),
        .lodBias         = int8_t(lowEnd ? 1 : 0),
        .shadowMode      = uint8_t(lowEnd || _PicassoBase->drawsInSoftware ? SHADOWS_BOXES : SHADOWS_OBJECTS),
        .environmentMode = uint8_t(_PicassoBase->drawsInSoftware ? ENVIRONMENT_OFF : ENVIRONMENT_CUBE),
        .shadowSize      = lowEnd ? 128u : 256u,
        .textureSize     = lowEnd ? 1024u : 2048u,
        .environmentSize = lowEnd ? 128u : 256u,
        .flags           = DEFAULT_GRAPHICS,
    };
}

// The table "Countries" begins with those of the languages, in their order.
static uint16_t CountryOfLanguage()
{
    // The index is the country: 0x407 gives 2. A language that isn't listed gives 0, like the
    // first entry.
    constexpr uint16_t LANGUAGE_CODES[] = {0x409, 0x40C, 0x407, 0x419, 0x415};
    for (uint16_t country = 0; country < std::size(LANGUAGE_CODES); ++country)
        if (LANGUAGE_CODES[country] == GetLanguageCode(_ExecBase.language))
            return country;
    return 0;
}

// Leaves out what starts at zero, such as flags and account, and so relies on the record having
// been cleared.
static void SetDefaults(T_PLAYER* player)
{
    snprintf(player->plate, sizeof(player->plate), "HVN");
    player->country      = CountryOfLanguage();
    // A cleared 0 would be a real slot, and GetPlayerByNetID(0) could find him; negative ids are
    // refused there.
    player->netId        = -1;
    player->options      = DEFAULT_OPTIONS;
    player->date         = {2008, 3, 1};
    player->localPlayers = 1;
    player->difficulty   = 50;
    player->laps         = 1;
    player->rounds       = 2;
    player->extras       = DEFAULT_EXTRAS;
    player->musicVolume = player->soundVolume = player->engineVolume = FULL_VOLUME;
    player->reverb   = true;
    player->helps    = {.abs = 2, .asr = 2, .esp = 2, .asc = 1, .automaticGearbox = true, .automaticClutch = true};
    player->graphics = DefaultGraphics();
}

// The lists come first, because the configurations go into them, and those are made before the id
// is looked up. An id without a configuration leaves categoryConfig null until
// Game_SelectPlayerCategory puts a playable category in its place.
void Game_InitPlayer(T_PLAYER* player, uint32_t categoryId)
{
    InitList(&player->categoryConfigs, "Category Configs", FreeCategoryConfig, 0);
    InitList(&player->careerParts, "Career Parts", nullptr, 0);
    InitList(&player->objConfigs, "Obj Configs", FreeObjConfig, 0);
    InitList(&player->deviceConfigs, "Dev Configs", FreeDeviceConfig, 0);
    Game_InitRewardSet(&player->rewards);
    Game_GiveOpenRewards(&_GameBase.players.rewards, player);
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        Game_NewPlayerCategoryConfig(&player->categoryConfigs, category);
    AllocString(&player->deviceName, KEYBOARD_DEVICE);
    AllocString(&player->camera, "Pilot");
    SetDefaults(player);
    player->categoryId     = categoryId;
    player->categoryConfig = Game_FindPlayerCategoryConfig(player, categoryId);
}

void Game_FreePlayer(t_Node* node)
{
    T_PLAYER* player = static_cast<T_PLAYER*>(node);
    for (STRING* text : {&player->playerName, &player->deviceName, &player->camera, &player->controllers})
        FreeString(text);
    EmptyList(&player->categoryConfigs, sizeof(T_CATEGORY_CONFIG));
    EmptyList(&player->careerParts, sizeof(T_CAREER_PART));
    EmptyList(&player->objConfigs, sizeof(T_OBJCONFIG));
    EmptyList(&player->deviceConfigs, sizeof(T_CAR_DEVICE_CONFIG));
    Game_EmptyRewardSet(&player->rewards);
    Game_FreeSnapshot(player);
    // These would point into memory that has just been freed: name into the text of playerName,
    // the others into the emptied lists.
    player->name           = nullptr;
    player->categoryConfig = nullptr;
    player->objConfig      = nullptr;
    player->deviceConfig   = nullptr;
}

void Game_SetPlayerName(T_PLAYER* player, const char* name)
{
    // Game_CreateNewPlayer already holds this lock when it calls, so the same thread must be able
    // to take it twice.
    const cSemaphoreLock lock(&_GameBase.players.profiles);
    player->name = AllocString(&player->playerName, name);
}

// --- Category, mode and level

// Keeps a choice that the list offers; else the list's first stands in.
static void ChooseAmong(STRING* choice, const t_List& offered)
{
    if (!IsListEmpty(&offered) && !FindNode(offered.head, TextOf(*choice)))
        AllocString(choice, offered.head->name);
}

// Appends without a search, so the caller has to know that the category has no configuration yet,
// as Game_CategoryConfigOf does.
T_CATEGORY_CONFIG* Game_NewPlayerCategoryConfig(t_List* configs, const T_CATEGORY* category)
{
    T_CATEGORY_CONFIG* config = NewTailOf<T_CATEGORY_CONFIG>(configs, nullptr);
    if (!config)
        return nullptr;
    config->name       = AllocString(&config->categoryName, category->name);
    config->categoryId = category->id;
    config->rating     = FIRST_RATING;
    config->form       = FIRST_FORM;
    // Comes after rating and form are set, so that the copy starts with 1499 and 70 as well. It
    // takes only the career part of the configuration, not its strings.
    config->unclaimed  = *config;
    ChooseAmong(&config->car, category->cars);
    ChooseAmong(&config->event, category->levels);
    return config;
}

T_CATEGORY_CONFIG* Game_FindPlayerCategoryConfig(const T_PLAYER* player, uint32_t categoryId)
{
    for (T_CATEGORY_CONFIG* config : player->categoryConfigs)
        if (config->categoryId == categoryId)
            return config;
    return nullptr;
}

T_CATEGORY_CONFIG* Game_CategoryConfigOf(T_PLAYER* player, const T_CATEGORY* category)
{
    T_CATEGORY_CONFIG* config = Game_FindPlayerCategoryConfig(player, category->id);
    return config ? config : Game_NewPlayerCategoryConfig(&player->categoryConfigs, category);
}

// When no configuration can be made, the current category and car stay as they were. The null skin
// leaves an earlier choice for this car alone.
static T_OBJCONFIG* EnterCategory(T_PLAYER* player, const T_CATEGORY* category)
{
    T_CATEGORY_CONFIG* config = Game_CategoryConfigOf(player, category);
    if (!config)
        return nullptr;
    player->categoryConfig = config;
    return Game_UpdatePlayerObjConfig(player, TextOf(config->car), nullptr);
}

T_OBJCONFIG* Game_SelectPlayerCategory(T_PLAYER* player, uint32_t categoryId, bool makeCurrent)
{
    T_CATEGORY* category = Game_PlayableCategory(categoryId);
    // Stores the id of the category that was found, which may differ from the one asked for.
    player->categoryId   = category->id;
    if (makeCurrent)
        _GameBase.system.script.category = category;
    return EnterCategory(player, category);
}

// Leaves categoryId alone, so afterwards categoryConfig can belong to another category than
// categoryId names.
void Game_EnterCategory(uint32_t categoryId)
{
    T_CATEGORY* category             = Game_PlayableCategory(categoryId);
    _GameBase.system.script.category = category;
    for (T_PLAYER* player : _GameBase.players.active)
        if (player)
            EnterCategory(player, category);
}

void Game_SetPlayerGameMode(T_PLAYER* player, uint32_t mode)
{
    player->mode = Game_OfferedMode(Game_PlayableCategory(player->categoryId), mode);
}

// The answer depends on category and mode, so both must be settled first. It is held in a string
// of its own while AllocString replaces the text that it was made from.
void Game_ValidatePlayerLevel(T_PLAYER* player)
{
    STRING*           event = &player->categoryConfig->event;
    const std::string valid = Game_OfferedEvent(Game_PlayableCategory(player->categoryId), player->mode, TextOf(*event));
    AllocString(event, valid.c_str());
}

void Game_ResetPlayerRaceState(T_PLAYER* player)
{
    // Before the second event of a series, a player with 10 points in total keeps them, and only
    // his event points go to 0. A single race off the network doesn't touch the totals.
    player->eventPoints = player->eventScore = 0;
    if ((Game_IsSeries() || HasGameFlag(GAME_NETWORK)) && Game_IsSeriesAtStart())
        player->totalPoints = player->totalScore = 0;
}

// --- Car and skin

static const char* FirstSkinOf(const char* car)
{
    // A known car without a set gets one made here, and a set without entries gives its default
    // skin. An unknown car gives an empty name.
    const T_VEHICLE_SKINS* set = FindVehicleSkinSet(car);
    if (!set && Game_IsKnownCar(car))
        set = NewVehicleSkinSet(car);
    const T_SKIN_ENTRY* skin = !set ? nullptr : IsListEmpty(&set->entries) ? Game_DefaultSkin(set) : FirstOf(set->entries);
    return skin ? skin->name : "";
}

T_OBJCONFIG* Game_NewPlayerObjConfigNode(T_PLAYER* player, const char* car, const char* skin)
{
    T_OBJCONFIG* config = static_cast<T_OBJCONFIG*>(FindNode(player->objConfigs.head, car));
    // Ends here with the car's node as it is, or with null when none could be made. FirstSkinOf,
    // which may create a skin set, therefore runs for new nodes only.
    if (config || !(config = NewTailOf<T_OBJCONFIG>(&player->objConfigs, nullptr)))
        return config;
    config->name = AllocString(&config->car, car);
    AllocString(&config->skin, skin ? skin : FirstSkinOf(car));
    return config;
}

T_OBJCONFIG* Game_UpdatePlayerObjConfig(T_PLAYER* player, const char* car, const char* skin)
{
    T_OBJCONFIG* config = Game_NewPlayerObjConfigNode(player, car, skin);
    // A new node has this skin already; the line is for one that was there before.
    if (config && skin)
        AllocString(&config->skin, skin);
    return player->objConfig = config;
}

void Game_SetPlayerCar(T_PLAYER* player, const char* car)
{
    Game_UpdatePlayerObjConfig(player, AllocString(&player->categoryConfig->car, car), nullptr);
}

bool Game_SetPlayerSkinByName(T_PLAYER* player, const char* skin)
{
    const char*         car   = TextOf(player->categoryConfig->car);
    const T_SKIN_ENTRY* entry = FindVehicleSkin(car, skin);
    return entry && Game_UpdatePlayerObjConfig(player, car, entry->name);
}

// --- Graphics

// Smooth edges bring the best filter. The player's own choice is kept, and holds again once he switches them off.
uint32_t Game_ApplyTextureFilter(const T_PLAYER* player)
{
    // With smooth edges this is 16 whatever he chose. Without them a choice of 4 gives 4, and 0
    // gives the linear filter with a maximum of 1.
    const uint32_t anisotropy = player->graphics.flags & GRAPHICS_ANTI_ALIAS ? MAX_ANISOTROPY : player->graphics.anisotropy;
    _VisionBase.maxAnisotropy = anisotropy ? anisotropy : 1;
    return _VisionBase.textureFilter = anisotropy ? FILTER_ANISOTROPIC : FILTER_LINEAR;
}
