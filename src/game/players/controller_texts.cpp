// What the keys and the elements of controllers are called. The section "CONTROLLERS" lists the controllers that were ever seen.
#include <algorithm>

#include "dynamics/device/device.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/players/controllers_internal.h"
#include "host/input/input.h"
#include "vehicles/input/device_mapper.h"

constexpr char     TEXTS_SECTION[] = "CONTROLLERS";
constexpr uint32_t USUAL_NAMES     = 32;
constexpr uint32_t MOST_NAMES      = 256;

static T_CONTROLLERS& controllers = _GameBase.players.controllers;

// The list calls this for the nodes it drops. The name comes from the same AllocString as the
// controller text, so it isn't freed separately.
static void FreeControllerText(t_Node* node)
{
    auto* text = static_cast<T_CONTROLLER_TEXT*>(node);
    FreeMText(&text->names);
    FreeString(&text->controller);
}

void Game_InitControllerTexts()
{
    InitList(&controllers.texts, "Controller Text", FreeControllerText, 0);
    InitMText(&controllers.keyNames, HOST_KEYS);
}

void Game_FreeControllerTexts()
{
    EmptyList(&controllers.texts, sizeof(T_CONTROLLER_TEXT));
    FreeMText(&controllers.keyNames);
}

// --- The section

static T_CONTROLLER_TEXT* FindControllerText(const char* controller)
{
    return static_cast<T_CONTROLLER_TEXT*>(FindNode(controllers.texts.head, controller));
}

// False when it has one already.
static bool AddControllerText(const char* controller, uint32_t count)
{
    // False also when no node could be made. Of two lines with the same name the first keeps its
    // count.
    T_CONTROLLER_TEXT* text = FindControllerText(controller) ? nullptr : NewTailOf<T_CONTROLLER_TEXT>(&controllers.texts, nullptr);
    if (!text)
        return false;
    text->name  = AllocString(&text->controller, controller);
    // The file may hold any count: 1000 becomes 256.
    text->count = std::min(count, MOST_NAMES);
    InitMText(&text->names, text->count);
    return true;
}

static void ReadAddLine(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (!cursor->succ)
        return;
    // The cursor moves on with each read, so the name must come before the count, in the order in
    // which SaveControllerTexts writes them.
    const char* controller = GetScriptString(&cursor);
    AddControllerText(controller, uint32_t(GetScriptNumber(&cursor)));
}

static void SaveControllerTexts()
{
    // Without leave to write, or when the file can't be opened, the new entries stay in memory
    // only.
    t_Script* script = Game_MayWriteControllerFile() ? OpenScriptToWrite(Game_ControllerFilePath().c_str()) : nullptr;
    if (!script)
        return;
    t_sList* lines = StartWriteScript(script, TEXTS_SECTION);
    for (const T_CONTROLLER_TEXT* text : controllers.texts)
    {
        T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommandName(lines, "ADD");
        WriteScriptString(line, text->name);
        WriteScriptULong(line, text->count);
    }
    // The local player's copy is loaded again only after the file has been finished successfully.
    if (FinishWriteScript(script) && Game_LocalPlayer())
        Game_LoadPlayerControllerCopy(Game_LocalPlayer());
    RemoveResource(script);
}

void Game_InstallControllerText()
{
    static const T_SCRIPT_COMMAND COMMANDS[] = {{"ADD", 0, SCRIPT_ALL_FIELDS}, {}};
    Game_RestoreControllerFile();
    // Emptied first, so that the section can be installed again. The file is read before the
    // devices are looked at: an entry made earlier with USUAL_NAMES would make AddControllerText
    // refuse the count from the file.
    EmptyList(&controllers.texts, sizeof(T_CONTROLLER_TEXT));
    GenericReadScript(Game_ControllerFilePath().c_str(), TEXTS_SECTION, COMMANDS, ReadAddLine);

    bool added = false;
    for (const t_device* device : _DeviceBase.devices)
        if (device->classId == DEVICE_CONTROLLER)
            added |= AddControllerText(device->name, USUAL_NAMES);
    // Written only when a device was new to the list, so a start with known controllers leaves the
    // file alone.
    if (added)
        SaveControllerTexts();
}

// --- Names. A table is read when it is first asked, and again after a change of the language.

// A controller names itself, so its name may be anything.
static std::string NamesFileOf(const t_device* device)
{
    const std::string own = std::string("Controllers\\") + device->name;
    // A separator or colon in the name would lead to another folder, so such a device gets a
    // general table: a pad called "A/B" uses the one for pads.
    if (!strpbrk(device->name, "\\/:") && PlainFileExists((MakePathFromResources("Scripts")->text + own + ".xml").c_str()))
        return own;
    return device->kind == uint16_t(ControllerKind::Pad) ? "Controllers\\Pad" : "Controllers\\JoystickTemplate";
}

static const char* NameInTable(T_MTEXT* table, const std::string& file, uint32_t element)
{
    // A table that can't be installed, a missing field and the field "-" all end the same way:
    // element 7 is called "#7".
    const char* name = InstallMTextByName(table, file.c_str(), "Names") ? GetFieldInMText(table, element) : nullptr;
    return name && strcmp(name, "-") != 0 ? name : FormatText("#%u", element);
}

const char* Game_GetElementName(const t_device* device, uint32_t element)
{
    if (element == NO_ELEMENT)
        return "-";
    if (device->classId == DEVICE_KEYBOARD)
    {
        const std::string letter = GetKeyLetter(element);
        // The table serves the keys that have no letter. The local string ends with this block, so
        // a pointer into it can't be returned, and FormatText makes the text instead.
        return letter.empty() ? NameInTable(&controllers.keyNames, "Keyboard", element) : FormatText("%s", letter.c_str());
    }

    // The tables count CONTROLLER_AXES axes before the buttons; the merged device has those of all controllers.
    T_CONTROLLER_TEXT* text   = FindControllerText(device->name);
    const bool         isAxis = element < device->axisCount;
    // An axis beyond the table's share would read the entry of a button, so it is shown by its
    // number, as is any element of a controller that isn't in the list.
    if (!text || (isAxis && element >= CONTROLLER_AXES))
        return FormatText("#%u", element);
    // Buttons keep their entries however many axes a device has. With 2 axes, element 2 is the
    // first button and reads entry CONTROLLER_AXES; element 5 reads CONTROLLER_AXES + 3.
    return NameInTable(&text->names, NamesFileOf(device), isAxis ? element : element - device->axisCount + CONTROLLER_AXES);
}
