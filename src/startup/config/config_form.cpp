/*
 * Ties a dialog's control numbers to the fields of the global LauncherSettings and keeps those
 * within what the display adapters can do. Changes go straight into the global, so there is no
 * separate step that applies them. Click and Choose change a setting and then run FitToDisplay,
 * which rebuilds the dependent lists from the adapter down to the anti-aliasing. GetList,
 * IsChecked and IsEnabled only read, so they must be asked again after a change. Enter only adds a
 * choice; picking it takes a call of Choose.
 */
#include "startup/config/config_form.h"

#include <algorithm>

#include "exec/core/text.h"
#include "exec/exec_base.h"
#include "exec/file/file.h"
#include "exec/language/language.h"
#include "exec/memory/memory.h"
#include "host/files/files.h"
#include "host/process/process.h"
#include "picasso/display/device.h"
#include "picasso/display/display_modes.h"
#include "startup/launcher/launcher_settings.h"

namespace
{
constexpr uint32_t LEAST_WIDTH = 800, LEAST_HEIGHT = 600;
constexpr uint32_t MOST_SAMPLES  = 16;
constexpr size_t   LONGEST_ENTRY = 255;

T_LAUNCHER_SETTINGS& settings = LauncherSettings;

// The log mode and log level are plain numbers without a list of choices, so GetList and Choose
// treat them apart from this table.
const struct T_LIST_SETTING { T_CONFIG_CONTROL combo; T_LAUNCHER_OPTION* option; } LISTS[] = {
    {CONFIG_ADAPTER, &settings.adapter},          {CONFIG_DEVICE, &settings.adapterDevice},
    {CONFIG_RESOLUTION, &settings.resolution},    {CONFIG_ANTI_ALIASING, &settings.antiAliasing},
    {CONFIG_SHADER_MODEL, &settings.shaderModel}, {CONFIG_SOUND_DEVICE, &settings.soundDevices},
    {CONFIG_MAP_FILE, &settings.mapFile},         {CONFIG_MAIN_RAM, &settings.mainRam},
    {CONFIG_SOUND_RAM, &settings.soundRam},       {CONFIG_DEBUG_RAM, &settings.debugRam},
    {CONFIG_PATH, &settings.systemPath},          {CONFIG_USER, &settings.user},
    {CONFIG_LANGUAGE, &settings.languages},
};

// The two depth buttons aren't here, because they share one number instead of owning bits.
const struct T_FLAG_SETTING { T_CONFIG_CONTROL box; T_LAUNCHER_VALUE* word; uint32_t bits; } FLAGS[] = {
    {CONFIG_FULL_SCREEN, &settings.renderFlags, RENDER_FULL_SCREEN},
    {CONFIG_SYNC, &settings.renderFlags, RENDER_SYNC},
    {CONFIG_NO_LOGOS, &settings.debugFlags, DEBUG_NO_LOGOS},
    {CONFIG_DEBUG_VERSION, &settings.debugFlags, DEBUG_VERSION},
    {CONFIG_MULTI_TASK, &settings.debugFlags, DEBUG_MULTI_TASK},
    {CONFIG_CAPTURE, &settings.debugFlags, DEBUG_CAPTURE},
    {CONFIG_EXEC_MEMORY, &settings.memoryFlags, MEM_READY},
    {CONFIG_SEMAPHORES, &settings.memoryFlags, MEM_THREAD_SAFE},
    {CONFIG_CALL_STACK, &settings.memoryFlags, MEM_CALL_STACKS},
    {CONFIG_MEMORY_DEBUGGING, &settings.memoryFlags, MEM_CHECK | MEM_STRICT | MEM_GUARD},
    {CONFIG_MEMORY_COLOURING, &settings.memoryFlags, MEM_FILL},
    {CONFIG_CHECK_AT_START, &settings.launcherFlags, LAUNCHER_CHECK_VERSION},
    {CONFIG_LOCK_SESSIONS, &settings.launcherFlags, LAUNCHER_LOCK_SESSIONS},
};

// The combo must be in LISTS: the result of the search is followed without a test for the end.
T_LAUNCHER_OPTION* OptionOf(T_CONFIG_CONTROL combo)
{
    return std::ranges::find(LISTS, combo, &T_LIST_SETTING::combo)->option;
}

const T_FLAG_SETTING* FindFlag(T_CONFIG_CONTROL box)
{
    const T_FLAG_SETTING* flag = std::ranges::find(FLAGS, box, &T_FLAG_SETTING::box);
    return flag == std::end(FLAGS) ? nullptr : flag;
}

bool IsShaderModel(const char* name)
{
    return CompareNoCase(GetOptionChoiceText(settings.shaderModel), name) == 0;
}

bool NeedsFullScreen()
{
    return settings.antiAliasing.active > 0 && IsShaderModel("1.3");
}

// What was chosen stays chosen wherever it stands in the new list; when it is gone, the one at the fallback is.
void Refill(T_LAUNCHER_OPTION* option, std::vector<std::string> choices, int32_t fallback)
{
    // A copy, because GetOptionChoiceText points into the choices that the next line replaces.
    const std::string chosen = GetOptionChoiceText(*option);
    option->choices          = std::move(choices);
    // A fallback past the end means the last entry: INT32_MAX with 5 choices gives 4. An empty
    // list gives -1, which is raised to 0.
    option->active           = std::max(0, std::min(fallback, static_cast<int32_t>(option->choices.size()) - 1));
    SelectChoice(option, chosen.c_str());
}

// Bit n of the mask stands for n samples, so 0x14, with bits 2 and 4, gives None, FSAA x2 and FSAA
// x4. A mask of 0 still leaves None.
void FillAntiAliasing(uint32_t multisampleMask)
{
    std::vector<std::string> choices{"None"};
    for (uint32_t samples = 1; samples <= MOST_SAMPLES; ++samples)
        if (multisampleMask >> samples & 1)
            choices.push_back("FSAA x" + std::to_string(samples));
    Refill(&settings.antiAliasing, std::move(choices), 0);
    if (IsShaderModel("2.0"))
        settings.antiAliasing.active = 0;
}

// Each user keeps the users that he has made in a folder "Users" of his own.
void CollectUsers(const std::string& folder, bool holdsUsers, std::vector<std::string>* users)
{
    std::vector<T_FILE_INFO> entries;
    ListFolder(folder.c_str(), &entries);
    for (const T_FILE_INFO& entry : entries)
    {
        // Following links could lead back to a folder above and never end.
        if (!entry.isFolder || entry.isLink)
            continue;
        if (holdsUsers && CompareNoCase(entry.name.c_str(), "root") != 0)
            users->push_back(entry.name);
        CollectUsers(folder + entry.name + '\\', CompareNoCase(entry.name.c_str(), "users") == 0, users);
    }
}

// The order must stay that of _ExecBase.languages, because Choose passes the position in this list
// on as the number of the language.
void FillLanguages()
{
    settings.languages.choices.clear();
    for (const T_LANGUAGE* language : _ExecBase.languages)
        AddChoice(&settings.languages, TextOf(language->text));
}

void FillUsers()
{
    std::vector<std::string> users;
    CollectUsers(GetOptionChoiceText(settings.systemPath) + std::string("System\\Users\\"), true, &users);
    if (!users.empty())
        Refill(&settings.user, std::move(users), 0);
}

// The folder as the engine writes it; empty, after a message, when it is no installation.
std::string CheckRootFolder(const std::string& typed)
{
    std::string folder = ToEnginePath(typed.c_str());
    // The backslash must be there before the folder is stored, because others append to it
    // directly, as FillUsers does with System\Users\.
    if (!folder.ends_with('\\'))
        folder += '\\';
    if (HasSystemScript(folder))
        return folder;
    const char* reason = DirectoryExists(folder.c_str()) ? "System cannot be found at this path" : "Path does not exist";
    ShowMessageBox("Launcher Error", reason, MessageButtons::Ok, MessageIcon::Error);
    return {};
}

// Empty without a number.
std::string AsMegabytes(const std::string& typed)
{
    // A list of one choice borrows the number search of the launcher options: 64 and 64MB both
    // become 64 Mb, so AddChoiceUnique sees one entry. A 0 counts as no number.
    const int32_t size = GetActiveChoiceNumber({.choices = {typed}});
    return size > 0 ? std::to_string(size) + " Mb" : "";
}
}

cConfigForm::cConfigForm(std::vector<T_ADAPTOR> adapters, bool forDeveloper) : m_adapters(std::move(adapters)), m_forDeveloper(forDeveloper)
{
    if (forDeveloper)
        FillUsers();
    FillLanguages();
    FillAdapters();
    FillShaderModels();
    // The model is settled only after FillShaderModels has limited its index. A depth of 16
    // survives the start only with model 2.0, and FitToDisplay needs the final depth to pick the
    // modes.
    if (!IsShaderModel("2.0") || settings.renderDepth.value != 16)
        settings.renderDepth.value = 32;
    FitToDisplay();
}

// --- What the display can do

const T_ADAPTOR_DEVICE* cConfigForm::ChosenDevice() const
{
    return m_adapters.empty() ? nullptr : &m_adapters[settings.adapter.active].devices[settings.adapterDevice.active];
}

void cConfigForm::FillAdapters()
{
    const auto fill = [](T_LAUNCHER_OPTION* option, size_t count, const auto& nameOf)
    {
        option->choices.clear();
        for (size_t i = 0; i < count; ++i)
            AddChoice(option, nameOf(i));
        // The cast turns a negative index into a huge one, so this one test catches both ends.
        if (static_cast<size_t>(option->active) >= count)
            option->active = 0;
    };
    fill(&settings.adapter, m_adapters.size(), [&](size_t i) { return m_adapters[i].description; });
    const T_ADAPTOR* adapter = m_adapters.empty() ? nullptr : &m_adapters[settings.adapter.active];
    fill(&settings.adapterDevice, adapter ? adapter->deviceCount : 0, [&](size_t i) { return adapter->devices[i].name; });
}

void cConfigForm::FillShaderModels()
{
    const uint32_t version = ChosenDevice() ? ChosenDevice()->fragmentProgramVersion : 0;
    m_shaderModels         = settings.shaderModel.choices;
    // The limits are exclusive: 0x104 keeps 1.3 and loses 2.0. Without a device the version is 0
    // and both go.
    std::erase_if(m_shaderModels, [&](const std::string& model)
                  { return (model == "1.3" && version <= 0x102) || (model == "2.0" && version <= 0x200); });
    // The same index is used in the stored list and in this shorter one, so the models that may
    // drop out must stand at the end of the stored list.
    settings.shaderModel.active = std::max(0, std::min(settings.shaderModel.active, static_cast<int32_t>(m_shaderModels.size()) - 1));
}

// Answers the multisample mask of the chosen one.
uint32_t cConfigForm::FillResolutions()
{
    std::vector<std::string> sizes;
    std::vector<uint32_t>    masks;
    const T_ADAPTOR_DEVICE*  device = ChosenDevice();
    for (uint32_t i = 0; device && i < device->modeCount; ++i)
    {
        const T_DEVICE_MODE& mode    = device->modes[i];
        const bool           isDeep  = settings.renderDepth.value == 16 ? Is16BitFormat(mode.format) : mode.format == CARD_X8R8G8B8;
        if (!isDeep || mode.width < LEAST_WIDTH || mode.height < LEAST_HEIGHT)
            continue;
        sizes.push_back(std::to_string(mode.width) + 'x' + std::to_string(mode.height));
        masks.push_back(mode.multisampleMask);
    }
    constexpr int32_t desktopSize = INT32_MAX;      // the last one
    Refill(&settings.resolution, std::move(sizes), desktopSize);
    // The sizes and masks grew together, so the index that Refill settled for the one fits the
    // other.
    return masks.empty() ? 0 : masks[settings.resolution.active];
}

// The order matters: shader models and resolutions need a valid device, the anti-aliasing needs
// the mask of the chosen resolution, and the full screen rule needs the final anti-aliasing. Full
// screen is switched on here, but not off again.
void cConfigForm::FitToDisplay()
{
    FillAdapters();
    FillShaderModels();
    FillAntiAliasing(FillResolutions());
    if (NeedsFullScreen())
        settings.renderFlags.value |= RENDER_FULL_SCREEN;
}

// --- What is shown

T_CONFIG_LIST cConfigForm::GetList(T_CONFIG_CONTROL combo) const
{
    switch (combo)
    {
    case CONFIG_LOG_MODE:
        return {{"No Log", "Append to existing Log", "New Log"}, static_cast<int32_t>(settings.logMode.value)};
    case CONFIG_LOG_LEVEL:
        return {{"Critical messages only", "warning messages", "Info messages", "Debug messages"},
                static_cast<int32_t>(settings.logDebugLevel.value)};
    case CONFIG_SHADER_MODEL:
        return {m_shaderModels, settings.shaderModel.active};
    default:
        return {OptionOf(combo)->choices, OptionOf(combo)->active};
    }
}

bool cConfigForm::IsChecked(T_CONFIG_CONTROL box) const
{
    // Any depth other than 16 counts as 32, so exactly one of the two is on.
    if (box == CONFIG_16_BITS || box == CONFIG_32_BITS)
        return (settings.renderDepth.value == 16) == (box == CONFIG_16_BITS);
    if (box == CONFIG_MEMORY_DEBUGGING)
        return settings.memoryFlags.value & MEM_GUARD;
    const T_FLAG_SETTING* flag = FindFlag(box);
    return flag && flag->word->value & flag->bits;
}

bool cConfigForm::IsEnabled(T_CONFIG_CONTROL control) const
{
    // The player's dialog has no box for capturing, so a flag left over from the developer's would
    // lock controls that he couldn't free.
    const bool captures = m_forDeveloper && IsChecked(CONFIG_CAPTURE);
    switch (control)
    {
    case CONFIG_FULL_SCREEN:      return !captures && !NeedsFullScreen();
    case CONFIG_ANTI_ALIASING:    return !captures && !IsShaderModel("2.0");
    case CONFIG_MULTI_TASK:       return !captures;
    case CONFIG_LOG_LEVEL:        return settings.logMode.value != 0;
    case CONFIG_MAP_FILE:         return IsChecked(CONFIG_DEBUG_VERSION);
    case CONFIG_DEBUG_RAM:
    case CONFIG_CALL_STACK:       return IsChecked(CONFIG_EXEC_MEMORY) && IsChecked(CONFIG_MEMORY_DEBUGGING);
    case CONFIG_MAIN_RAM:
    case CONFIG_SOUND_RAM:
    case CONFIG_SEMAPHORES:
    case CONFIG_MEMORY_DEBUGGING:
    case CONFIG_MEMORY_COLOURING: return IsChecked(CONFIG_EXEC_MEMORY);
    case CONFIG_DEBUG_VERSION:
    case CONFIG_TRAPS:
    case CONFIG_SENTINELS:        return false;
    default:                      return true;
    }
}

// --- What the user does

void cConfigForm::Click(T_CONFIG_CONTROL box)
{
    if (box == CONFIG_16_BITS || box == CONFIG_32_BITS)
        settings.renderDepth.value = box == CONFIG_16_BITS ? 16 : 32;
    else if (const T_FLAG_SETTING* flag = FindFlag(box))
    {
        uint32_t& word = flag->word->value;
        // The bits go off only when all of them are on; a partly set group is completed first.
        // With bits 6, a word of 2 becomes 6, and 6 becomes 0.
        word           = (word & flag->bits) == flag->bits ? word & ~flag->bits : word | flag->bits;
    }
    FitToDisplay();
}

void cConfigForm::Choose(T_CONFIG_CONTROL combo, int32_t index)
{
    if (combo == CONFIG_LOG_MODE || combo == CONFIG_LOG_LEVEL)
        (combo == CONFIG_LOG_MODE ? settings.logMode : settings.logDebugLevel).value = static_cast<uint32_t>(index);
    else
        OptionOf(combo)->active = index;

    if (combo == CONFIG_LANGUAGE)
    {
        settings.language.value = GetLanguageCode(static_cast<uint32_t>(index));
        SetCurrentLanguage(static_cast<uint8_t>(index));        // the message boxes follow
    }
    if (combo == CONFIG_PATH)
    {
        // The log path takes the same index, so both lists must hold the same folders in the same
        // order; Enter adds to both.
        settings.logPath.active = index;
        FillUsers();
    }
    FitToDisplay();
}

// Each step that refuses the text leaves it empty, and one test then drops it. Typing ;x ends
// there too, since the cut leaves nothing. Without a ';' find gives the largest size_t, which
// never is the minimum.
void cConfigForm::Enter(T_CONFIG_CONTROL combo, std::string text)
{
    // The choices are stored as one text with ";" between them.
    text.resize(std::min({text.size(), text.find(';'), LONGEST_ENTRY}));
    if (combo == CONFIG_MAIN_RAM || combo == CONFIG_SOUND_RAM || combo == CONFIG_DEBUG_RAM)
        text = AsMegabytes(text);
    if (combo == CONFIG_PATH && !text.empty())
        text = CheckRootFolder(text);
    if (text.empty())
        return;

    AddChoiceUnique(OptionOf(combo), text.c_str());
    if (combo == CONFIG_PATH)
    {
        AddChoiceUnique(&settings.logPath, text.c_str());
        SelectChoice(&settings.logPath, text.c_str());
    }
}
