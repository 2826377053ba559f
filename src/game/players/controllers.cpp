// The bindings of all devices, and the section "OBJECT CONFIG" that keeps them.
#include "game/players/controllers.h"

#include <algorithm>
#include <span>
#include <vector>

#include "dynamics/world.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "game/players/controllers_internal.h"
#include "host/input/input.h"
#include "intuition/hooks.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"
#include "vehicles/input/car_device.h"
#include "vehicles/input/device_mapper.h"

// Builds the bindings in layers over the same mappers: all are emptied, the defaults file is read
// for keyboards and single controllers, and then the user's file is laid over them. One line
// reader serves both files. OBJECT and DEVICE lines choose the mapper and the binding, and the CMD
// and CMDM lines after them fill it, so the order of lines matters. Saving walks the mappers in
// the same nesting and writes with the same command tables. Loading, saving and shutdown hold the
// lock of DynamicsWorld while they go through the bindings.
constexpr char BINDINGS_SECTION[] = "OBJECT CONFIG";
constexpr char DEFAULTS_FILE[]    = "Scripts\\Controllers\\DefaultControls.ini";

enum T_BINDING_COMMAND : uint16_t { COMMAND_OBJECT, COMMAND_DEVICE, COMMAND_CMD, COMMAND_CMDM };

constexpr uint32_t ENTRY_FIELDS = 5;    // beside its elements: the command, inverted, three dead zones

static const T_SCRIPT_COMMAND BINDING_COMMANDS[] = {
    {"OBJECT", COMMAND_OBJECT, SCRIPT_ALL_FIELDS},
    {"DEVICE", COMMAND_DEVICE, SCRIPT_ALL_FIELDS},
    {"CMD", COMMAND_CMD, SCRIPT_ALL_FIELDS},
    {"CMDM", COMMAND_CMDM, SCRIPT_ALL_FIELDS},
    {},
};

// The text in the file is the constant's own identifier, so renaming a constant makes stored lines
// with the old name unreadable. WriteEntry leaves out a command that isn't in this table.
#define NAMED(command) {command, #command}
static const T_VAL2STRING COMMAND_NAMES[] = {
    NAMED(IOCMD_MENU_UP),    NAMED(IOCMD_MENU_DOWN), NAMED(IOCMD_MENU_LEFT),  NAMED(IOCMD_MENU_RIGHT), NAMED(IOCMD_MENU_OK),
    NAMED(IOCMD_MENU_START), NAMED(IOCMD_MENU_BACK), NAMED(IOCMD_MENU_NEXT),  NAMED(IOCMD_MENU_PREV),  NAMED(IOCMD_TURN),
    NAMED(IOCMD_ACCELERATE), NAMED(IOCMD_BRAKE),     NAMED(IOCMD_UP_GEAR),    NAMED(IOCMD_DOWN_GEAR),  NAMED(IOCMD_HORN),
    NAMED(IOCMD_HANDBRAKE),  NAMED(IOCMD_BOOST),     NAMED(IOCMD_START),      NAMED(IOCMD_CAMERA),     NAMED(IOCMD_REAR_VIEW),
    NAMED(IOCMD_PITCH_UP),   NAMED(IOCMD_PITCH_DOWN), NAMED(IOCMD_FLAPS),     NAMED(IOCMD_CHAT),       NAMED(IOCMD_VOTE),
    NAMED(IOCMD_CLUTCH),     NAMED(IOCMD_RESPAWN),   NAMED(IOCMD_MUSIC),      NAMED(IOCMD_QUIT),       NAMED(IOCMD_PARK),
    NAMED(IOCMD_ROLL),       NAMED(IOCMD_THROTTLE),  NAMED(IOCMD_LOOK_LEFT),  NAMED(IOCMD_LOOK_RIGHT), {},
};
#undef NAMED

// --- Start and stop

void Game_InitControllers()
{
    InitCarDeviceMapper();
    Game_InitMenuMapper();
    Game_InitControllerTexts();
    IntuitionHooks.controllerKeys = PostControllerKeys;
}

void Game_KillControllers()
{
    // The hook goes first, so that no keys are posted through it while the texts and mappers
    // behind it are freed.
    IntuitionHooks.controllerKeys = nullptr;
    Game_FreeControllerTexts();
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    FreeCarDeviceMapper();
    if (T_DEVICE_MAPPER* menu = FindDeviceMapper(MENU_MAPPER))
        FreeDeviceMapper(menu);
    for (t_device* device : _DeviceBase.devices)
        if (device->classId != DEVICE_HEAD_TRACKER)
            SetDevicePolled(device, false);
}

// --- The file

std::string Game_ControllerFilePath()
{
    return MakeUserPath(_SessionBase.userName, nullptr) + std::string("Controllers_config.ini");
}

bool Game_MayWriteControllerFile()
{
    return !_SessionBase.locked;
}

static std::string ReadControllerFile()
{
    const std::string path  = Game_ControllerFilePath();
    uint8_t*          bytes = PlainFileExists(path.c_str()) ? LoadTextFile(path.c_str()) : nullptr;
    if (!bytes)
        return "";
    // The text is copied before its buffer is freed, and ends at the first zero byte.
    const std::string text = reinterpret_cast<const char*>(bytes);
    FreeMem(bytes);
    return text;
}

// Without a file the copy becomes empty, which Game_RestoreControllerFile takes as having none.
void Game_LoadPlayerControllerCopy(T_PLAYER* player)
{
    AllocString(&player->controllers, ReadControllerFile().c_str());
}

void Game_RestoreControllerFile()
{
    const T_PLAYER*   player = Game_LocalPlayer();
    const std::string copy   = player ? TextOf(player->controllers) : "";
    // An empty copy never wipes the file: such a player goes on with the bindings that are there.
    // Equal texts save a needless write.
    if (!copy.empty() && Game_MayWriteControllerFile() && copy != ReadControllerFile())
        SaveFile(Game_ControllerFilePath().c_str(), copy.data(), copy.size());
}

// --- Reading

namespace {

// Lines that have nothing to apply to are passed over.
struct T_BINDING_READER
{
    const char*              device;        // of a section that names none
    // Null after an OBJECT line with an unknown name; then everything is skipped until the next
    // OBJECT.
    T_DEVICE_MAPPER*         mapper;
    // What the CMD and CMDM lines fill. While it is null, ReadEntry ignores them.
    T_DEVICE_BINDING*        binding;
    std::vector<std::string> merged;        // the controllers that the elements count, when the device is "Multiple"
};

}

static bool IsMerged(const T_DEVICE_BINDING* binding)
{
    return binding->device && Game_IsMergedDevice(binding->device);
}

static void ReadEntry(const T_BINDING_READER& reader, t_sList* fields, bool keyPair)
{
    const uint32_t count = keyPair ? BINDING_ELEMENTS : 1;
    // A CMD line needs 1 + 5 = 6 fields, such as IOCMD_HORN, 4, 0, 0, 0, 0. A line with more or
    // fewer is dropped whole, so the reads below can't run past its end.
    if (!reader.binding || CountSListEntries(fields) != count + ENTRY_FIELDS)
        return;
    T_FIELD_CURSOR cursor = FirstField(fields);
    const uint16_t id     = uint16_t(FindV2SByString(COMMAND_NAMES, GetScriptString(&cursor)));
    uint16_t       elements[BINDING_ELEMENTS] = {};
    for (uint32_t i = 0; i < count; ++i)
        elements[i] = uint16_t(GetScriptNumber(&cursor));
    // The stored number counts through the controllers that were there when it was saved. It has
    // to be translated before BindControl gets it.
    if (IsMerged(reader.binding))
        elements[ELEMENT_MAIN] = Game_PlaceMergedElement(elements[ELEMENT_MAIN], reader.merged);

    // Each read moves the cursor on, so the order here must stay that of WriteEntry: inverted,
    // then the low, centre and high dead zones.
    const bool inverted = GetScriptNumber(&cursor) != 0;
    if (T_BINDING_ENTRY* entry = BindControl(reader.mapper, reader.binding, nullptr, id, elements, keyPair, inverted))
        for (uint16_t* zone : {&entry->deadLow, &entry->deadCentre, &entry->deadHigh})
            *zone = uint16_t(GetScriptNumber(&cursor));
}

static void ReadBindingLine(uint16_t command, t_sList* fields)
{
    T_FIELD_CURSOR    cursor = FirstField(fields);
    T_BINDING_READER& reader = *UserOf<T_BINDING_READER>(cursor);
    if (command == COMMAND_CMD || command == COMMAND_CMDM)
        return ReadEntry(reader, fields, command == COMMAND_CMDM);

    const char* name = cursor->succ ? GetScriptString(&cursor) : nullptr;
    if (command == COMMAND_OBJECT)
        reader.mapper = name ? FindDeviceMapper(name) : nullptr;
    // In the defaults an OBJECT line is enough, as the caller has named the device. In the user's
    // file reader.device is null, so an OBJECT line leaves no binding until a DEVICE line follows.
    const char* device = command == COMMAND_DEVICE ? name : reader.device;
    reader.binding     = reader.mapper && device ? GetDeviceBinding(reader.mapper, device, 0, nullptr) : nullptr;
    // The cursor already stands behind the device's name, so what is left of the line are the
    // names of the controllers.
    if (reader.binding && IsMerged(reader.binding))
        reader.merged = Game_ReadMergedControllers(cursor);
}

// The reader's address travels through GenericReadScript as a number, and UserOf gets it back for
// each line. Each call starts with a fresh one, so no mapper or binding carries over from another
// section.
static bool ReadBindings(const std::string& path, const char* section, const char* device)
{
    T_BINDING_READER reader{device};
    return GenericReadScript(path.c_str(), section, BINDING_COMMANDS, ReadBindingLine, 0, reinterpret_cast<uintptr_t>(&reader));
}

static void ReadDefaults(const t_device* device)
{
    if (device->classId != DEVICE_KEYBOARD && (device->classId != DEVICE_CONTROLLER || Game_IsMergedDevice(device)))
        return;
    const char* section = device->classId == DEVICE_KEYBOARD ? "Keyboard" : device->kind == uint16_t(ControllerKind::Pad) ? "Pad" : "Other";
    if (!ReadBindings(MakePathFromResources("")->text + std::string(DEFAULTS_FILE), section, device->name))
        myprintf(1, "Could not open %s", DEFAULTS_FILE);
}

// Entries are emptied in place, not removed, because KeepMissingThrottles later copies remembered
// ones back by position. The dead zones are reset by hand, as BindControl isn't given them.
static void ClearBindings(T_DEVICE_MAPPER* mapper)
{
    constexpr uint16_t NONE[BINDING_ELEMENTS] = {NO_ELEMENT, NO_ELEMENT, NO_ELEMENT};
    for (T_DEVICE_BINDING* binding : mapper->bindings[0])
        for (T_BINDING_ENTRY& entry : binding->entries)
        {
            BindControl(mapper, binding, nullptr, entry.id, NONE, entry.control->bipolar);
            entry.deadLow = entry.deadCentre = entry.deadHigh = 0;
        }
}

namespace {

struct T_LAST_BINDING
{
    // Points to the live binding, while the entries are a copy from before the clearing.
    T_DEVICE_BINDING*            binding;
    std::vector<T_BINDING_ENTRY> entries;
};

}

static bool HasThrottle(const T_DEVICE_BINDING* binding)
{
    const T_BINDING_ENTRY* entry = FindDeviceMapperEntry(binding, IOCMD_ACCELERATE);
    return entry && entry->elements[ELEMENT_MAIN] != NO_ELEMENT;
}

bool Game_HasThrottle(const t_device* device)
{
    const T_DEVICE_BINDING* binding = FindDeviceBinding(FindDeviceMapper(CAR_MAPPER), device->name, 0);
    return binding && HasThrottle(binding);
}

static std::vector<T_LAST_BINDING> RememberThrottles()
{
    std::vector<T_LAST_BINDING> last;
    for (T_DEVICE_BINDING* binding : FindDeviceMapper(CAR_MAPPER)->bindings[0])
        if (HasThrottle(binding))
            last.push_back({binding, {binding->entries.begin(), binding->entries.end()}});
    return last;
}

// No wheel has pedals before somebody binds them. One that this player never bound stays as the last player drove it.
static void KeepMissingThrottles(const std::vector<T_LAST_BINDING>& last)
{
    // The whole set of entries comes back, not just the throttle, and replaces whatever the files
    // have set for this binding. It must still have at least as many entries as were remembered. A
    // binding that has a throttle again keeps what was read.
    for (const auto& [binding, entries] : last)
        if (!HasThrottle(binding))
            std::ranges::copy(entries, binding->entries.begin());
}

void Game_OpenControllerScript()
{
    // Comes before all reading, so that the file read below is the local player's.
    Game_RestoreControllerFile();

    const cSemaphoreLock lock(&DynamicsWorld->lock);
    // Must precede ClearBindings, after which no throttle would be left to remember.
    const std::vector<T_LAST_BINDING> last = RememberThrottles();
    for (T_DEVICE_MAPPER* mapper : NodesOf<T_DEVICE_MAPPER>(DeviceMapperList))
        ClearBindings(mapper);
    for (const t_device* device : _DeviceBase.devices)
        ReadDefaults(device);
    Game_PlaceMergedControllers();
    // Read after the defaults, so that the user's entries win. The null device means that each
    // DEVICE line names its own.
    ReadBindings(Game_ControllerFilePath(), BINDINGS_SECTION, nullptr);
    KeepMissingThrottles(last);

    for (t_device* device : _DeviceBase.devices)
    {
        if (device->classId == DEVICE_KEYBOARD || device->classId == DEVICE_CONTROLLER)
            BindDeviceMapper(CAR_MAPPER, device, 0, nullptr);
        if (device->classId == DEVICE_CONTROLLER)
            Game_SetMenuDevice(device->name);
    }
    Game_PollPlayerDevices();
}

// --- Writing

static bool IsUnbound(const T_BINDING_ENTRY& entry)
{
    const auto isNone = [](uint16_t element) { return element == NO_ELEMENT; };
    // A key pair counts as unbound only when all its elements are empty; one key is enough to keep
    // it. For other entries only the first element is looked at, as the rest isn't stored.
    return std::ranges::all_of(std::span(entry.elements, entry.keyPair ? BINDING_ELEMENTS : 1), isNone);
}

static void WriteEntry(t_sList* lines, const T_BINDING_ENTRY& entry)
{
    const char* name = FindV2SByCode(COMMAND_NAMES, entry.id);
    if (!name)
        return;
    T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(lines, BINDING_COMMANDS, entry.keyPair ? COMMAND_CMDM : COMMAND_CMD);
    WriteScriptString(line, name);
    for (const uint16_t element : std::span(entry.elements, entry.keyPair ? BINDING_ELEMENTS : 1))
        WriteScriptUWord(line, element);
    // These four and the name make up ENTRY_FIELDS. ReadEntry drops the line if the number of
    // values changes on one side only.
    for (const uint16_t value : {uint16_t(entry.inverted), entry.deadLow, entry.deadCentre, entry.deadHigh})
        WriteScriptUWord(line, value);
}

static void WriteBindings(t_sList* lines)
{
    const cSemaphoreLock lock(&DynamicsWorld->lock);
    for (const T_DEVICE_MAPPER* mapper : NodesOf<T_DEVICE_MAPPER>(DeviceMapperList))
    {
        WriteScriptString(WriteScriptCommand(lines, BINDING_COMMANDS, COMMAND_OBJECT), mapper->name);
        for (const T_DEVICE_BINDING* binding : mapper->bindings[0])
        {
            // Without any element a device gets its defaults again, also one that is absent now.
            const auto& entries = binding->entries;
            if (std::ranges::all_of(entries, IsUnbound))
                continue;
            T_SCRIPT_COMMAND_SAVE* device = WriteScriptCommand(lines, BINDING_COMMANDS, COMMAND_DEVICE);
            WriteScriptString(device, binding->name);
            if (IsMerged(binding))
                for (const std::string& controller : Game_MergedControllers())
                    WriteScriptString(device, controller.c_str());
            // Unbound entries are written too, as NO_ELEMENT. Without them the default that is
            // read first would return at the next load, and a control that the user has removed
            // would work again.
            for (const T_BINDING_ENTRY& entry : entries)
                WriteEntry(lines, entry);
        }
    }
}

bool Game_SaveControllerScript()
{
    // A locked session counts as success: the bindings hold in memory, and there is no failure to
    // report.
    if (!Game_MayWriteControllerFile())
        return true;
    t_Script* script = OpenScriptToWrite(Game_ControllerFilePath().c_str());
    if (!script)
        return false;
    WriteBindings(StartWriteScript(script, BINDINGS_SECTION));
    const bool saved = FinishWriteScript(script);
    RemoveResource(script);
    // The player's copy must follow the new file. Otherwise Game_RestoreControllerFile would find
    // a difference at the next opening and put the old bindings back over it.
    if (saved && Game_LocalPlayer())
        Game_LoadPlayerControllerCopy(Game_LocalPlayer());
    return saved;
}
