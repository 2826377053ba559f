// Keys by name, and the files that keep which command each of them runs.
#include <string>
#include <vector>

#include "exec/exec.h"
#include "intuition/application/application.h"
#include "intuition/application/command.h"
#include "intuition/input/keyboard.h"
#include "intuition/session/session.h"
#include "intuition/session/user.h"

// --- Names

static constexpr T_VAL2STRING KEY_NAMES[] = {
    {KEY_BACKSPACE, "Backspace"}, {KEY_LEFT_CTRL, "Left Ctrl"}, {KEY_RIGHT_CTRL, "Right Ctrl"},
    {KEY_LEFT_SHIFT, "Left Shift"}, {KEY_RIGHT_SHIFT, "Right Shift"}, {KEY_CTRL_ENTER, "Ctrl+Enter"},
    {KEY_ENTER, "Enter"}, {KEY_SPACE, "Space"}, {KEY_TAB, "Tab"}, {KEY_ESCAPE, "Escape"}, {KEY_PAGE_UP, "Page Up"},
    {KEY_PAGE_DOWN, "Page Down"}, {KEY_END, "End"}, {KEY_HOME, "Home"}, {KEY_LEFT, "Left arrow"},
    {KEY_UP, "Up arrow"}, {KEY_RIGHT, "Right arrow"}, {KEY_DOWN, "Down arrow"}, {KEY_INSERT, "Insert"},
    {KEY_DELETE, "Delete"},
    {KEY_CTRL_SPACE, "Ctrl+Space bar"}, {'+', "+"}, {'-', "-"},
    {KEY_F1, "F1"}, {KEY_F1 + 1, "F2"}, {KEY_F1 + 2, "F3"}, {KEY_F1 + 3, "F4"}, {KEY_F1 + 4, "F5"},
    {KEY_F1 + 5, "F6"}, {KEY_F1 + 6, "F7"}, {KEY_F1 + 7, "F8"}, {KEY_F1 + 8, "F9"}, {KEY_F1 + 9, "F10"},
    {KEY_F1 + 10, "F11"}, {KEY_F1 + 11, "F12"},
    {KEY_CTRL_A, "Ctrl+A"}, {KEY_CTRL_A + 1, "Ctrl+B"}, {KEY_CTRL_A + 2, "Ctrl+C"}, {KEY_CTRL_A + 3, "Ctrl+D"},
    {KEY_CTRL_A + 4, "Ctrl+E"}, {KEY_CTRL_A + 5, "Ctrl+F"}, {KEY_CTRL_A + 6, "Ctrl+G"}, {KEY_CTRL_A + 7, "Ctrl+H"},
    {KEY_CTRL_A + 8, "Ctrl+I"}, {KEY_CTRL_A + 9, "Ctrl+J"}, {KEY_CTRL_A + 10, "Ctrl+K"}, {KEY_CTRL_A + 11, "Ctrl+L"},
    {KEY_CTRL_A + 12, "Ctrl+M"}, {KEY_CTRL_A + 13, "Ctrl+N"}, {KEY_CTRL_A + 14, "Ctrl+O"},
    {KEY_CTRL_A + 15, "Ctrl+P"}, {KEY_CTRL_A + 16, "Ctrl+Q"}, {KEY_CTRL_A + 17, "Ctrl+R"},
    {KEY_CTRL_A + 18, "Ctrl+S"}, {KEY_CTRL_A + 19, "Ctrl+T"}, {KEY_CTRL_A + 20, "Ctrl+U"},
    {KEY_CTRL_A + 21, "Ctrl+V"}, {KEY_CTRL_A + 22, "Ctrl+W"}, {KEY_CTRL_A + 23, "Ctrl+X"},
    {KEY_CTRL_A + 24, "Ctrl+Y"}, {KEY_CTRL_A + 25, "Ctrl+Z"},
    {KEY_CTRL_0, "Ctrl+0"}, {KEY_CTRL_0 + 1, "Ctrl+1"}, {KEY_CTRL_0 + 2, "Ctrl+2"}, {KEY_CTRL_0 + 3, "Ctrl+3"},
    {KEY_CTRL_0 + 4, "Ctrl+4"}, {KEY_CTRL_0 + 5, "Ctrl+5"}, {KEY_CTRL_0 + 6, "Ctrl+6"}, {KEY_CTRL_0 + 7, "Ctrl+7"},
    {KEY_CTRL_0 + 8, "Ctrl+8"}, {KEY_CTRL_0 + 9, "Ctrl+9"},
    {'0', "0"}, {'1', "1"}, {'2', "2"}, {'3', "3"}, {'4', "4"}, {'5', "5"}, {'6', "6"}, {'7', "7"}, {'8', "8"},
    {'9', "9"},
    {'A', "A"}, {'B', "B"}, {'C', "C"}, {'D', "D"}, {'E', "E"}, {'F', "F"}, {'G', "G"}, {'H', "H"}, {'I', "I"},
    {'J', "J"}, {'K', "K"}, {'L', "L"}, {'M', "M"}, {'N', "N"}, {'O', "O"}, {'P', "P"}, {'Q', "Q"}, {'R', "R"},
    {'S', "S"}, {'T', "T"}, {'U', "U"}, {'V', "V"}, {'W', "W"}, {'X', "X"}, {'Y', "Y"}, {'Z', "Z"},
    {},
};

// Only the letters a to z change: 'c' is 99, and 99 - 97 + 65 gives 67, which is 'C'. Digits, '+'
// and the special keys come back as they are.
uint16_t CapitalKey(uint16_t key)
{
    return key >= 'a' && key <= 'z' ? static_cast<uint16_t>(key - 'a' + 'A') : key;
}

// The table lists letters as capitals only, so the key is folded first: 'c' and 'C' are both found
// as "C".
const char* GetKeyName(uint16_t key)
{
    return FindV2SByCode(KEY_NAMES, CapitalKey(key));
}

// --- Files: a count, then the command's id, its key and its flags, little-endian.

constexpr size_t RECORD_SIZE = 8;

// One file for each user and application name; saving and loading both get the path here, so they
// can't drift apart. Nothing is put between folder and name, so the folder has to end in its own
// separator.
static std::string BindingPath(APPLICATION_STATE* state)
{
    return std::string(GetUserAppDataPath(state, _SessionBase.userName)) + state->name + ".key";
}

// Commands without a key are stored too: else a key that the user has removed would come back.
void SaveAppKeyBindings(APPLICATION_STATE* state)
{
    // While the application system is locked, the file on disk keeps the bindings it had.
    if (_ApplicationBase.locked)
        return;
    // The buffer gets its final size before anything is written: four bytes for the count and
    // eight for each command, so three commands take 4 + 3 * 8 = 28 bytes.
    const uint32_t       count = CountListEntries(&state->commands);
    std::vector<uint8_t> bytes(sizeof(count) + count * RECORD_SIZE);
    cByteWriter          writer(bytes.data(), bytes.size());
    writer.Write(count);
    for (const t_App_Command* command : state->commands)
    {
        // Order and widths must stay those that ReadBindings expects, and together make up
        // RECORD_SIZE.
        writer.Write(command->id);
        writer.Write(command->key);
        writer.Write(command->flags);
    }
    SaveFile(BindingPath(state).c_str(), bytes.data(), bytes.size());
}

// Changes the commands in place and tells whether at least one record met a command of this
// instance.
static bool ReadBindings(APPLICATION_STATE* state, cByteReader reader)
{
    bool read = false;
    // Both the count and the bytes left end the loop: a count of 5 with only 20 bytes behind it
    // gives two records, and the last four bytes are ignored.
    for (uint32_t left = reader.Read<uint32_t>(); left > 0 && reader.Left() >= RECORD_SIZE; --left)
    {
        t_App_Command* command = FindAppCommandById(state, reader.Read<uint32_t>());
        const uint16_t key     = reader.Read<uint16_t>();
        // Stored flags are not taken over, but have to be stepped past, or the next record would
        // be read from the wrong place.
        reader.Skip(sizeof(command->flags));
        // An id that the application doesn't have is dropped only now, with its whole record
        // consumed.
        if (!command)
            continue;
        command->key = key;
        read         = true;
    }
    return read;
}

// The commands must be in the instance's list before this runs, as a record is only applied to a
// command that is found.
void LoadAppKeyBindings(APPLICATION_STATE* state)
{
    const std::string path = BindingPath(state);
    // A user without a file keeps the keys that the commands already have.
    if (!PlainFileExists(path.c_str()))
        return;
    uint8_t* bytes = LoadFile(path.c_str());
    if (!bytes)
        return;
    // The size call takes no argument, so it has to follow its LoadFile directly. Menus are
    // refreshed only if a key was taken over.
    if (ReadBindings(state, {bytes, GetLoadFileSize()}))
        RefreshAppCommandMenus(state->window, state);
    FreeMem(bytes);
}
