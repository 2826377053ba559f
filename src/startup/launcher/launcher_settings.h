// What a player or developer chooses before the engine starts. Read at program start, edited by the launcher's
// dialogs, written back at the end.
#pragma once

#include <cstdint>
#include <string>

#include "startup/launcher/launcher_option.h"

struct T_LAUNCHER_VALUE
{
    const char* name;
    uint32_t    defaultValue;
    uint32_t    value;
};

enum T_DEBUG_FLAGS : uint32_t
{
    DEBUG_VERSION    = 0x02,    // the map file is used
    DEBUG_NO_LOGOS   = 0x04,
    DEBUG_MULTI_TASK = 0x08,    // control and display run on threads of their own
    DEBUG_CAPTURE    = 0x10,
};

enum T_RENDER_FLAGS : uint32_t
{
    RENDER_FULL_SCREEN = 0x01,
    RENDER_SYNC        = 0x02,
};

enum T_LAUNCHER_FLAGS : uint32_t
{
    LAUNCHER_CHECK_VERSION = 0x02,      // ask for a new one at start
    LAUNCHER_LOCK_SESSIONS = 0x04,      // nothing of them is saved, whoever the user is
};

constexpr int32_t CONFIG_PROGRAM_LAUNCH = 10;           // how the dialogs' program ends after "Launch"; no failure ends so

struct T_LAUNCHER_SETTINGS
{
    T_LAUNCHER_OPTION systemPath;
    T_LAUNCHER_OPTION logPath;
    T_LAUNCHER_OPTION mapFile;
    T_LAUNCHER_OPTION shaderModel;
    T_LAUNCHER_OPTION adapter;
    T_LAUNCHER_OPTION adapterDevice;
    T_LAUNCHER_OPTION resolution;
    T_LAUNCHER_OPTION antiAliasing;
    T_LAUNCHER_OPTION mainRam;
    T_LAUNCHER_OPTION soundRam;
    T_LAUNCHER_OPTION debugRam;
    T_LAUNCHER_OPTION user;
    T_LAUNCHER_OPTION languages;
    T_LAUNCHER_OPTION mail;             // tells this player from the others of a network race
    T_LAUNCHER_OPTION soundDevices;

    T_LAUNCHER_VALUE  debugFlags;       // T_DEBUG_FLAGS
    T_LAUNCHER_VALUE  renderDepth;      // bits a pixel, 16 or 32
    T_LAUNCHER_VALUE  renderFlags;      // T_RENDER_FLAGS
    T_LAUNCHER_VALUE  memoryFlags;      // T_MEM_FLAGS
    T_LAUNCHER_VALUE  launcherFlags;
    T_LAUNCHER_VALUE  language;         // host language code, 1033 for English
    T_LAUNCHER_VALUE  logMode;
    T_LAUNCHER_VALUE  logDebugLevel;

    std::string       key;              // of the stored settings
    std::string       productName;
};
extern T_LAUNCHER_SETTINGS LauncherSettings;

void InitLauncherSettings();
void ReadCompanionLauncherInfo();       // sets the key, so it comes before the next four
bool ReadLauncherSettings();            // false on a first start, which stores the defaults
void WriteLauncherSettings();
void WriteRaceResult(uint8_t status, uint32_t finishTime, uint8_t place);       // of the last race, for an outside launcher
void FreeLauncherSettings();

// The root folder: where "System\Resources\Scripts\System.ini" lies. False leaves the current folder in the text.
bool FindSystemScript(std::string* folder);
bool HasSystemScript(const std::string& folder);        // with its trailing backslash
