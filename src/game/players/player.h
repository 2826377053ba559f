// A driver: a person at this machine or at another, or a computer driver. The record holds his choices, what he has won, and
// his part in the running race. It is plain data; one that is in no list is cleared and given to Game_InitPlayer.
#pragma once

#include <cstdint>

#include "dynamics/device/device.h"
#include "game/players/career.h"
#include "game/players/rewards.h"
#include "game/race/race_result.h"
#include "vehicles/game_link.h"

struct T_CATEGORY;
struct T_TEXTURE;

enum T_PLAYER_FLAGS : uint32_t
{
    PLAYER_VOTE_PENDING = 0x4,
    PLAYER_NOT_RACING   = 0x8,      // watches, or has left the race
    PLAYER_VOTED        = 0x10,     // and so takes part in the next race
};

// Whether the account at the records service has him. Stored: the numbers are fixed.
enum T_ACCOUNT_STATE : uint32_t
{
    ACCOUNT_NEVER,          // he is sent by himself
    ACCOUNT_LEFT,           // he was deleted from it, here or elsewhere: he stays out until somebody sends him again
    ACCOUNT_RENAMED,        // he has a new name, which the service has yet to confirm
    ACCOUNT_MEMBER,
};

// How the program behaves for him; not the rules of a race. A free bit may be set in every player: see DEFAULT_OPTIONS.
enum T_PLAYER_OPTIONS : uint32_t
{
    OPTION_CONFIRM_QUIT   = 0x4,
    OPTION_START_PAUSED   = 0x10,
    OPTION_NO_COUNTDOWN   = 0x80,
    OPTION_FRAMED_WINDOWS = 0x1000,
    OPTION_QUICK_ATTRACT  = 0x2000,
    OPTION_PLAYER_ONLY    = 0x4000,     // never taken over by the game
    OPTION_SPLASH_SCREENS = 0x8000,
    OPTION_STILL_STAGE    = 0x1000000,  // a truck that a page shows turns by hand alone
};

// The rules that he wants for his races. They travel in the description of a hosted game.
enum T_PLAYER_EXTRAS : uint32_t
{
    EXTRA_DAMAGE          = 0x20,
    EXTRA_NETWORK_RACE    = 0x40,
    EXTRA_NOT_COUNTED     = 0x4000,     // no statistics, records or time medal
    EXTRA_COLLISIONS      = 0x8000,     // between network players
    EXTRA_VOTE_FREE_RUN   = 0x80000,    // what a vote may ask for
    EXTRA_VOTE_QUALIFYING = 0x100000,
    EXTRA_VOTE_LOBBY      = 0x200000,
    EXTRA_VOTE_RESTART    = 0x400000,
    EXTRA_VOTE_LEVEL      = 0x800000,
    EXTRA_PASSWORD        = 0x4000000,  // the hosted game has one
};

enum T_GRAPHICS_FLAGS : uint32_t
{
    GRAPHICS_MIRRORS           = 0x2,
    GRAPHICS_BLOOM             = 0x10,
    GRAPHICS_DEPTH_OF_FIELD    = 0x40,
    GRAPHICS_HEAD_TRACKING     = 0x100,
    GRAPHICS_MOTION_BLUR       = 0x10000,
    GRAPHICS_AMBIENT_OCCLUSION = 0x20000,
    GRAPHICS_HIDE_WHEEL        = 0x40000,       // the steering wheel, in the driver's own view
    GRAPHICS_ANTI_ALIAS        = 0x80000,       // also asks for the finest texture filter
};

struct T_GRAPHICS_PREFERENCES
{
    uint16_t particles;         // the budget of a car
    uint16_t tyreMarks;         // 0 none
    int8_t   sceneLodBias;      // of everything in his view; above 0 coarser
    int8_t   lodBias;           // of cars
    int8_t   interiorLodBias;   // of his own, from the inside
    uint8_t  shadowMode;        // T_SHADOW_MODE
    uint8_t  environmentMode;   // T_ENVIRONMENT_MODE
    uint8_t  anisotropy;        // 0: a linear filter
    int8_t   brightness;        // of the whole screen: tenths above the usual one, or below
    uint32_t shadowSize;        // pixels, as the next two
    uint32_t textureSize;       // the largest, also of skins
    uint32_t environmentSize;
    uint32_t flags;             // T_GRAPHICS_FLAGS
};

// What he has chosen and won in one category. Its node is named like the category.
struct T_CATEGORY_CONFIG : t_Node, T_CAREER
{
    STRING   categoryName;
    STRING   car;
    STRING   event;             // a level, or a championship
    uint32_t categoryId;
    T_CAREER unclaimed;         // belongs to no computer: his first rating and form, and what older games have counted
};

// A player's skin for one car. The node is named like the car.
struct T_OBJCONFIG : t_Node
{
    STRING car;
    STRING skin;
};

// A player's settings for one input device. The node is named like the device.
struct T_CAR_DEVICE_CONFIG : t_Node
{
    STRING           device;
    uint16_t         level;     // of the steering's sensitivity: 0 to 100, the most
    T_FORCE_SETTINGS forces;
};

constexpr uint32_t PLATE_SIZE        = 16;
constexpr char     KEYBOARD_DEVICE[] = "keyboard";

struct T_PLAYER : t_Node            // the node's name is his
{
    STRING                       playerName;
    STRING                       deviceName;
    t_device*                    standIn;           // what he drives with today, while that one isn't there; may be null
    STRING                       camera;            // one of his car's views
    STRING                       controllers;       // his own "Controllers_config.ini"; empty: he has none yet
    t_List                       deviceConfigs;     // "Dev Configs"
    T_LIST_OF<T_CATEGORY_CONFIG> categoryConfigs;   // "Category Configs"
    T_LIST_OF<T_CAREER_PART>     careerParts;       // "Career Parts"
    t_List                       objConfigs;        // "Obj Configs"
    T_REWARD_SET                 rewards;

    // The current ones of those lists
    T_CATEGORY_CONFIG*   categoryConfig;
    T_OBJCONFIG*         objConfig;
    T_CAR_DEVICE_CONFIG* deviceConfig;      // null until Game_UpdatePlayerDeviceConfig

    // --- Who he is
    char     plate[PLATE_SIZE];
    uint16_t country;
    uint8_t  playerNumber;          // of his seat at a venue; of a computer driver in his category
    uint32_t creationValue;         // by which his copies are known under all names: random, and 0 until he is stored
    int32_t  netId;                 // his slot in a session; -1 without one
    uint32_t flags;                 // T_PLAYER_FLAGS
    uint32_t account;               // T_ACCOUNT_STATE
    uint32_t options;               // T_PLAYER_OPTIONS
    T_DATE   date;                  // of his career

    // --- His races
    uint32_t    categoryId;
    T_GAME_MODE mode;
    uint16_t    computerDrivers;
    uint16_t    localPlayers;
    uint16_t    difficulty;         // percent
    uint8_t     laps;
    uint8_t     rounds;
    bool        networkRace;
    uint32_t    extras;             // T_PLAYER_EXTRAS

    // --- What he hears, sees and drives with
    uint8_t                musicVolume, soundVolume, engineVolume;      // tenths
    bool                   reverb;
    bool                   miles;
    bool                   deviceChosen;    // until then he drives with what he confirms the pages with
    T_DRIVING_HELPS        helps;
    T_GRAPHICS_PREFERENCES graphics;

    T_TEXTURE* snapshot;        // of his truck, for a ghost's file; null until one is taken

    // --- The running race and series. Of these only the total points are stored.
    T_CAREER      ofThisRun;        // what it has brought him, which his career has already
    cCar*         car;              // null while he has none
    uint8_t       startPosition;    // from 0, as the next three
    uint8_t       place;
    uint8_t       seriesPlace;      // in a duel: 0 won, 1 lost, 2 a tie
    uint8_t       previousPlace;    // in the round or event before
    uint32_t      eventPoints;
    uint32_t      totalPoints;
    uint32_t      eventScore;       // as his records count it
    uint32_t      totalScore;       // of the races before this one
    T_RACE_RESULT results[MAX_EVENTS];

    uint8_t recordFile;             // T_RECORD_FILE_STATE
    bool    isNewGuest;             // made for a free slot while the race page is open: without a slot he goes with it
};

// --- The record
void Game_InitPlayer(T_PLAYER* player, uint32_t categoryId);
void Game_FreePlayer(t_Node* player);           // what it owns, not the record
void Game_SetPlayerName(T_PLAYER* player, const char* name);        // of one without records; else Game_RenamePlayer

// --- Category, mode and level. An unknown or empty category stands for the first.
T_OBJCONFIG*       Game_SelectPlayerCategory(T_PLAYER* player, uint32_t categoryId, bool makeCurrent);
T_CATEGORY_CONFIG* Game_NewPlayerCategoryConfig(t_List* configs, const T_CATEGORY* category);
T_CATEGORY_CONFIG* Game_FindPlayerCategoryConfig(const T_PLAYER* player, uint32_t categoryId);
T_CATEGORY_CONFIG* Game_CategoryConfigOf(T_PLAYER* player, const T_CATEGORY* category);    // made when there is none; null without memory
void               Game_EnterCategory(uint32_t categoryId);     // for a race: the local players drive their trucks of it, and keep their choice
void               Game_SetPlayerGameMode(T_PLAYER* player, uint32_t mode);
void               Game_ValidatePlayerLevel(T_PLAYER* player);

// --- Car and skin. Without a skin's name a new configuration takes the car's first.
T_OBJCONFIG* Game_NewPlayerObjConfigNode(T_PLAYER* player, const char* car, const char* skin);      // one that is there stays as it is
T_OBJCONFIG* Game_UpdatePlayerObjConfig(T_PLAYER* player, const char* car, const char* skin);       // and makes it current
void         Game_SetPlayerCar(T_PLAYER* player, const char* car);              // of his current category
bool         Game_SetPlayerSkinByName(T_PLAYER* player, const char* skin);      // false when that car has no such skin

// --- His settings for the device that he drives with
T_CAR_DEVICE_CONFIG* Game_UpdatePlayerDeviceConfig(T_PLAYER* player);
T_CAR_DEVICE_CONFIG* Game_GetDeviceConfig(const T_PLAYER* player);
void                 Game_ApplyDeviceConfig(T_PLAYER* player);                  // hands its sensitivity and forces to the device

// --- His car. Without one these do nothing.
void Game_SwitchCarToAutopilot(T_PLAYER* player, bool reset);
void Game_SwitchCarToDriver(T_PLAYER* player, bool reset);
bool Game_IsCarFinished(const T_PLAYER* player);        // by a result that took it out, not by its last lap

// Before a race. A series or championship that goes on keeps its points.
void Game_ResetPlayerRaceState(T_PLAYER* player);

uint32_t Game_ApplyTextureFilter(const T_PLAYER* player);     // gives the T_SAMPLE_FILTER
