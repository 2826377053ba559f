#include "startup/launcher/launcher_settings.h"

#include <algorithm>
#include <random>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "host/process/library.h"
#include "host/settings/settings.h"
#include "sound/sound.h"
#include "startup/launcher/version_block.h"

T_LAUNCHER_SETTINGS LauncherSettings;

namespace
{
constexpr char     DEFAULT_PRODUCT[] = "Obrenn";
constexpr char     LAUNCHER[]        = "ObrennMaster.exe";      // of an installation that other systems use as well
constexpr uint32_t PROGRAM_VERSION   = 1 << 24;         // 1.0
constexpr uint32_t ENGLISH           = 1033;            // the host's code

using T_OPTION_FIELD = T_LAUNCHER_OPTION T_LAUNCHER_SETTINGS::*;
using T_VALUE_FIELD  = T_LAUNCHER_VALUE T_LAUNCHER_SETTINGS::*;
using S              = T_LAUNCHER_SETTINGS;

// The choices of these lists are stored; the others are found anew at each start, and only the index is kept, with a sound device's name.
constexpr T_OPTION_FIELD STORED_LISTS[] = {&S::systemPath, &S::logPath, &S::mapFile,  &S::shaderModel, &S::resolution, &S::antiAliasing,
                                           &S::mainRam,    &S::soundRam, &S::debugRam, &S::user,        &S::mail};
constexpr T_OPTION_FIELD FOUND_LISTS[]  = {&S::adapter, &S::adapterDevice, &S::soundDevices, &S::languages};
constexpr T_VALUE_FIELD  VALUES[]       = {&S::language,    &S::renderFlags,   &S::renderDepth, &S::debugFlags,
                                           &S::memoryFlags, &S::launcherFlags, &S::logMode,     &S::logDebugLevel};

// A player who never gave an address still differs from all others.
std::string MakePlaceholderMail()
{
    std::random_device random;
    char               mail[48];
    snprintf(mail, sizeof(mail), "player-%08x%08x@localhost", random(), random());
    return mail;
}

void FillSoundDevices()
{
    T_LAUNCHER_OPTION* option = &LauncherSettings.soundDevices;
    for (const std::string& device : GetSoundDeviceList())
        AddChoiceUnique(option, device.c_str());
    SelectChoice(option, "Generic Software");
    option->defaultActive = option->active;
}

std::string ActiveName(const T_LAUNCHER_OPTION& option)
{
    return std::string("Active ") + option.name;
}

uint32_t RegReadDword(cHostSettings* settings, const char* name, uint32_t defaultValue)
{
    uint32_t value = defaultValue;
    if (!settings->GetNumber(name, &value))
        settings->SetNumber(name, defaultValue);
    return value;
}

void ReadChoices(cHostSettings* settings, T_LAUNCHER_OPTION* option)
{
    std::string text = option->defaultText;
    if (!settings->GetText(option->name, &text))
        settings->SetText(option->name, text.c_str());
    SetChoicesFromText(option, text);
}

void ReadActive(cHostSettings* settings, T_LAUNCHER_OPTION* option)
{
    const uint32_t defaultActive = static_cast<uint32_t>(option->defaultActive);
    option->active               = static_cast<int32_t>(RegReadDword(settings, ActiveName(*option).c_str(), defaultActive));
}

// The device that the system prefers comes first, and others come and go. A chosen one that is missing stands behind them, where the
// sound system opens the preferred one.
void ReadSoundDevice(const cHostSettings& settings)
{
    T_LAUNCHER_OPTION* option = &LauncherSettings.soundDevices;
    std::string        name;
    if (!settings.GetText(option->name, &name) || name.empty())
        return;     // the preferred one, or an earlier version stored the index alone
    AddChoiceUnique(option, name.c_str());
    SelectChoice(option, name.c_str());
}

// A user who chose the preferred device follows the system when that prefers another one. A user who chose a device by its name keeps it,
// even if it is the preferred one by now.
void WriteSoundDevice(cHostSettings* settings)
{
    const T_LAUNCHER_OPTION& option = LauncherSettings.soundDevices;
    const bool               exists = static_cast<size_t>(option.active) < option.choices.size();
    const std::string        name   = exists ? option.choices[static_cast<size_t>(option.active)] : "";
    std::string              stored;
    settings->GetText(option.name, &stored);
    settings->SetText(option.name, option.active > 0 || name == stored ? name.c_str() : "");
}

// Only the installation knows the codes of languages that were added to it: there the stored number holds.
void SelectLanguageOfCode()
{
    constexpr uint32_t CODES[] = {ENGLISH, 1036, 1031, 1049, 1045};     // in the order of the language list

    const auto code = std::ranges::find(CODES, LauncherSettings.language.value);
    if (code != std::end(CODES))
        LauncherSettings.languages.active = static_cast<int32_t>(code - CODES);
}

// The launcher lies in the "Bin" folder. A program started there goes on in the folder above.
void ReadCompanionLauncher(T_PROGRAM_INFO* launcher)
{
    if (ReadProgramInfo((std::string("Bin\\") + LAUNCHER).c_str(), launcher) || !ReadProgramInfo(LAUNCHER, launcher))
        return;
    if (CompareNoCase(GetPathPartial(GetCurrentFolder().c_str()), "Bin") == 0)
        SetCurrentFolder("..");
}

void SaveOrReport(cHostSettings* settings)
{
    if (!settings->Save())
        myprintf(0, "Could not save the settings in %s", GetSettingsFolder().c_str());
}

// The installation that the program is a part of, as an exported game's is. A user who starts the program there means this one.
bool FindProgramsInstallation(std::string* folder)
{
    *folder = GetProgramFolder();
    folder->resize(folder->rfind('\\') + 1);
    return HasSystemScript(*folder);
}

// An installation that was moved or copied is found where the program runs, not where it once was.
void FollowMovedInstallation()
{
    const std::string stored = GetOptionChoiceText(LauncherSettings.systemPath);
    std::string       folder;
    if (FindProgramsInstallation(&folder) ? folder == stored : HasSystemScript(stored) || !FindSystemScript(&folder))
        return;
    for (T_LAUNCHER_OPTION* option : {&LauncherSettings.systemPath, &LauncherSettings.logPath})
    {
        // Neither the old place nor the pieces of a path with a ";", which the next start would read, stay in the list. Nor does one
        // that differs only in case: the list would take it for this one.
        std::erase_if(option->choices, [&folder](const std::string& path)
                      { return !HasSystemScript(path) || CompareNoCase(path.c_str(), folder.c_str()) == 0; });
        AddChoiceUnique(option, folder.c_str());
        SelectChoice(option, folder.c_str());
    }
}
}

void InitLauncherSettings()
{
    std::string root;
    FindSystemScript(&root);
    LauncherSettings = {
        .systemPath    = {"System Path", root, 0},
        .logPath       = {"Log Path", root, 0},
        .mapFile       = {"Map File", root + "Obrenn.map", 0},
        .shaderModel   = {"Shader Model", "None;1.3;2.0;", 2},
        .adapter       = {"Adapter", "", 0},
        .adapterDevice = {"AdapterDevice", "", 0},
        .resolution    = {"Resolution", "800x600", 0},
        .antiAliasing  = {"Anti Aliasing", "None", 0},
        .mainRam       = {"Main Ram", "128 Mb;256 Mb;512 Mb;", 2},
        .soundRam      = {"Sound Ram", "2 Mb;4 Mb;6 Mb;8 Mb;16 Mb;", 2},
        .debugRam      = {"Debug Ram", "32 Mb", 0},
        .user          = {"User", "Default", 0},
        .languages     = {"Languages", "English;Français;German;Russian;Polish;", 0},
        .mail          = {"Mail", MakePlaceholderMail(), 0},
        .soundDevices  = {"SoundDevices", "", 0},
        .debugFlags    = {"Debug Flags", DEBUG_NO_LOGOS | DEBUG_MULTI_TASK},
        .renderDepth   = {"Render Depth", 32},
        .renderFlags   = {"Render Flags", RENDER_FULL_SCREEN},
        .memoryFlags   = {"Memory Flags", MEM_READY | MEM_THREAD_SAFE},
        .launcherFlags = {"Launcher Flags", 0},
        .language      = {"Language", ENGLISH},
        .logMode       = {"Active LogMode", 2},
        .logDebugLevel = {"Active LogDebugLevel", 2},
    };
    for (const T_OPTION_FIELD field : STORED_LISTS)
        SetChoicesFromText(&(LauncherSettings.*field), (LauncherSettings.*field).defaultText);
    SetChoicesFromText(&LauncherSettings.languages, LauncherSettings.languages.defaultText);
    for (const T_VALUE_FIELD field : VALUES)
        (LauncherSettings.*field).value = (LauncherSettings.*field).defaultValue;
    FillSoundDevices();
}

void ReadCompanionLauncherInfo()
{
    T_PROGRAM_INFO launcher{.version = PROGRAM_VERSION};
    ReadCompanionLauncher(&launcher);
    const std::string product    = launcher.productName.empty() ? DEFAULT_PRODUCT : launcher.productName;
    const std::string name       = launcher.internalName.empty() ? DEFAULT_PRODUCT : launcher.internalName;
    LauncherSettings.productName = product;
    LauncherSettings.key         = "Software\\Pelomir\\" + product;
    snprintf(_ExecBase.productName, sizeof(_ExecBase.productName), "%s", product.c_str());
    snprintf(_ExecBase.internalName, sizeof(_ExecBase.internalName), "%s", name.c_str());
    _ExecBase.programVersion = launcher.version;
}

bool ReadLauncherSettings()
{
    cHostSettings settings(LauncherSettings.key.c_str());
    for (const T_OPTION_FIELD field : STORED_LISTS)
    {
        ReadChoices(&settings, &(LauncherSettings.*field));
        ReadActive(&settings, &(LauncherSettings.*field));
    }
    for (const T_OPTION_FIELD field : FOUND_LISTS)
        ReadActive(&settings, &(LauncherSettings.*field));
    ReadSoundDevice(settings);
    for (const T_VALUE_FIELD field : VALUES)
    {
        T_LAUNCHER_VALUE* value = &(LauncherSettings.*field);
        value->value            = RegReadDword(&settings, value->name, value->defaultValue);
    }
    SaveOrReport(&settings);
    SelectLanguageOfCode();
    FollowMovedInstallation();
    return settings.Existed();
}

void WriteLauncherSettings()
{
    cHostSettings settings(LauncherSettings.key.c_str());
    for (const T_OPTION_FIELD field : STORED_LISTS)
    {
        const T_LAUNCHER_OPTION& option = LauncherSettings.*field;
        settings.SetText(option.name, JoinChoices(option).c_str());
        settings.SetNumber(ActiveName(option).c_str(), static_cast<uint32_t>(option.active));
    }
    for (const T_OPTION_FIELD field : FOUND_LISTS)
        settings.SetNumber(ActiveName(LauncherSettings.*field).c_str(), static_cast<uint32_t>((LauncherSettings.*field).active));
    WriteSoundDevice(&settings);
    for (const T_VALUE_FIELD field : VALUES)
        settings.SetNumber((LauncherSettings.*field).name, (LauncherSettings.*field).value);
    SaveOrReport(&settings);
}

void WriteRaceResult(uint8_t status, uint32_t finishTime, uint8_t place)
{
    cHostSettings settings(LauncherSettings.key.c_str());
    settings.SetNumber("Result_Status", status);
    settings.SetNumber("Result_FinishTime", finishTime);
    settings.SetNumber("Result_Place", place);
    SaveOrReport(&settings);
}

void FreeLauncherSettings()
{
    LauncherSettings = {};
}

// --- The root folder

bool HasSystemScript(const std::string& folder)
{
    return FileExists((folder + "System\\Resources\\Scripts\\System.ini").c_str());
}

bool FindSystemScript(std::string* folder)
{
    if (FindProgramsInstallation(folder))
        return true;
    *folder = GetCurrentFolder();
    if (folder->back() != '\\')
        *folder += '\\';
    if (HasSystemScript(*folder))
        return true;

    // The program may have been started in the installation's "Bin" folder.
    char root[512];
    if (folder->size() >= sizeof(root) || CutPathAtComponent(root, folder->c_str(), "Bin\\") < 0 || !HasSystemScript(root))
        return false;
    *folder = root;
    return true;
}
