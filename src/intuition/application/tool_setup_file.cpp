/*
 * Turns tool setups into files and back. A file holds the number of commands, the size of the
 * application's block, the block itself and then the commands. Reading checks both sizes against
 * the data before it allocates, and leaves the list of objects and the open mode to the caller.
 * Saving doesn't write the commands that were read: it makes new ones from the windows that are
 * open at that moment.
 */
#include "intuition/application/tool_setup_file.h"

#include <vector>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/menu/menu.h"
#include "intuition/window/window.h"

constexpr uint32_t SIZES_SIZE   = 8;        // two counts in front of block and commands
// Bytes in the file, not in memory: two fields of 2 and four of 4 make 20. A change to ReadCommand
// or WriteCommand has to change this too.
constexpr uint32_t COMMAND_SIZE = 20;

// By open mode: plain and the two encrypted forms.
static constexpr const char* READ_MODES[]  = {"rhc", "rhcl", "rhck"};
// Entries with the same index belong together, since the mode a setup was read with is the one it
// is saved with.
static constexpr const char* WRITE_MODES[] = {"wh", "whl", "whk"};

// A mode outside 0 to 2 counts as plain.
static const char* Letters(const char* const (&modes)[3], uint32_t openMode)
{
    return modes[openMode < 3 ? openMode : 0];
}

// --- Reading

static T_AS_COMMAND ReadCommand(cByteReader* reader)
{
    // Read field by field, so padding in the struct has no effect on the file. The order is that
    // of WriteCommand.
    T_AS_COMMAND command;
    command.command = reader->Read<uint16_t>();
    command.type    = reader->Read<uint16_t>();
    command.owner   = reader->Read<uint32_t>();
    command.object  = reader->Read<uint32_t>();
    command.a       = reader->Read<int32_t>();
    command.b       = reader->Read<int32_t>();
    return command;
}

static T_TOOL_SETUP* ParseToolSetup(cByteReader reader)
{
    const uint32_t count      = reader.Read<uint32_t>();
    const uint32_t configSize = reader.Read<uint32_t>();
    // Added up in 64 bits: a count of 214748365 times 20 would wrap to 4 in 32 bits and pass.
    // Bytes beyond the commands are allowed.
    if (!reader.Good() || uint64_t{configSize} + uint64_t{count} * COMMAND_SIZE > reader.Left())
        return nullptr;

    T_TOOL_SETUP* setup = AllocRecord<T_TOOL_SETUP>();
    if (!setup)
        return nullptr;
    if (configSize > 0)
        WriteToolConfig(setup, reader.Take(configSize), configSize);
    if (count > 0)
        setup->commands = static_cast<T_AS_COMMAND*>(AllocMemC(count * sizeof(T_AS_COMMAND)));
    // If the memory can't be had, the count becomes 0, so that nobody walks a null array; the
    // block is still delivered.
    setup->commandCount = setup->commands ? count : 0;
    for (uint32_t i = 0; i < setup->commandCount; ++i)
        setup->commands[i] = ReadCommand(&reader);
    return setup;
}

T_TOOL_SETUP* ReadToolSetupFile(const char* path, uint32_t openMode)
{
    T_RFILE* file = ROpen(path, Letters(READ_MODES, openMode), RESOURCE_TOOL_SETUP);
    if (!file)
        return nullptr;
    // Parsing copies all it needs, so the file can be closed while the setup lives on.
    T_TOOL_SETUP* setup = ParseToolSetup({file->data + file->position, BytesLeft(file)});
    if (!setup)
        myprintf(1, "Tool setup %s is damaged", path);
    RClose(file);
    return setup;
}

// --- Writing

static void AddWindowPlace(std::vector<T_AS_COMMAND>* commands, const t_Window* window, uint32_t id)
{
    const bool    maximised = (window->state & WINDOW_MAXIMISED) != 0;
    // A maximised window stores the place it would return to. One that is clipped to its parent
    // stores its relative position, but takes its size from the ordinary rectangle.
    const T_RPOS& place     = maximised ? window->savedRect : window->flags & WF_CLIP_PARENT ? window->relative : window->rect;
    const T_RPOS& size      = maximised ? window->savedRect : window->rect;
    commands->push_back({SETUP_OPEN, SETUP_WINDOW, 0, id, static_cast<int32_t>(window->flags), static_cast<int32_t>(window->state)});
    commands->push_back({SETUP_MOVE, SETUP_WINDOW, 0, id, place.x, place.y});
    commands->push_back({SETUP_SIZE, SETUP_WINDOW, 0, id, size.w, size.h});
    commands->push_back({SETUP_PRIORITY, SETUP_WINDOW, 0, id, window->priority, static_cast<int32_t>(window->flags & WF_IN_FRONT)});
    // Comes after place and size, as the commands are carried out in this order and the window
    // should be maximised last.
    if (maximised)
        commands->push_back({SETUP_MAXIMISE, SETUP_WINDOW, 0, id, 0, 0});
}

static void AddTornOffMenus(std::vector<T_AS_COMMAND>* commands, const t_Window* window, uint32_t id)
{
    for (const t_Window* child : window->children)
    {
        const t_Menu* menu = GetMenuOfWindow(child);
        if (!menu)
            continue;
        // Two 16-bit values in one field, x in the lower half: x 100 and y 50 give 50 * 65536 +
        // 100 = 3276900. The cast to uint16_t keeps a negative x from filling the upper half.
        const uint32_t place = static_cast<uint16_t>(child->rect.x) | static_cast<uint32_t>(static_cast<uint16_t>(child->rect.y)) << 16;
        commands->push_back({SETUP_DETACH, SETUP_MENU, id, menu->itemCode, static_cast<int32_t>(place), menu->flags});
    }
}

static std::vector<T_AS_COMMAND> DescribeWindows(const T_TOOL_SETUP* setup)
{
    std::vector<T_AS_COMMAND> commands;
    for (const T_SETUP_OBJECT* object : setup->objects)
    {
        // Menus are found through the windows that own them, so their own entries are passed over.
        // A closed window leaves nothing in the new file.
        if (object->objectType != SETUP_WINDOW || !IsWindowOpen(object->window))
            continue;
        AddWindowPlace(&commands, object->window, object->id);
        AddTornOffMenus(&commands, object->window, object->id);
    }
    return commands;
}

static void WriteCommand(cByteWriter* writer, const T_AS_COMMAND& command)
{
    writer->Write(command.command);
    writer->Write(command.type);
    writer->Write(command.owner);
    writer->Write(command.object);
    writer->Write(command.a);
    writer->Write(command.b);
}

bool SaveToolSetup(const T_TOOL_SETUP* setup, const char* path)
{
    if (_ApplicationBase.locked)
        return false;
    const std::vector<T_AS_COMMAND> commands = DescribeWindows(setup);
    const uint32_t                  count    = static_cast<uint32_t>(commands.size());
    // Needed in full before the file is opened: a block of 64 bytes and six commands take 8 + 64 +
    // 120 = 192.
    const uint32_t                  size     = SIZES_SIZE + setup->configSize + count * COMMAND_SIZE;
    T_RFILE*                        file     = ROpen(path, Letters(WRITE_MODES, setup->openMode), RESOURCE_TOOL_SETUP, size);
    if (!file)
        return false;

    cByteWriter writer(file->data + file->position, size);
    writer.Write(count);
    writer.Write(setup->configSize);
    writer.Write(setup->config, setup->configSize);
    for (const T_AS_COMMAND& command : commands)
        WriteCommand(&writer, command);
    RClose(file);
    // Asked after closing, so that an error from RClose counts as well.
    return ExecFileError == FILE_OK;
}
