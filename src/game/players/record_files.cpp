// The record files: tool setups of the session, which are open only while they are read or written.
#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/game_base.h"
#include "game/players/kept_file.h"
#include "intuition/application/application.h"
#include "intuition/application/tool_setup.h"
#include "intuition/session/session.h"

// Reads and writes record blocks as tool setups, an encrypted one for a player and a plain one for
// the world. FileOf turns a player, or null for the world, into the setup's name and a pointer to
// its state, which leaves RECORD_FILE_CLOSED at the first opening. Saving opens the file first, so
// that what it holds is merged into the lists before it is written over. Unwanted files wait in
// droppedFiles: Game_SaveMovedRecords comes first, then the save of the configuration, then
// Game_RemoveDroppedRecordFiles.
constexpr uint32_t PLAIN = 0, ENCRYPTED = 2;

namespace {

struct T_RECORD_FILE
{
    std::string setup;      // its name
    uint32_t    cryptMode;
    uint8_t*    state;      // T_RECORD_FILE_STATE

    std::string Path() const { return ToolSetupPath(setup.c_str()) + std::string(cryptMode == PLAIN ? "" : ".crf"); }
};

}

// The name may come from the command line or from the online service.
std::string Game_GetPlayerRecordsName(const char* player, bool fileForm)
{
    std::string name = player;
    // The cast keeps bytes from 0x80 up, which are negative where char is signed, from counting as
    // control characters. "A/B" gives AppQDLRecords_A_B.
    for (char& character : name)
        if (uint8_t(character) < ' ' || character == '\x7F' || strchr("\\/:", character))
            character = '_';
    return "AppQDLRecords_" + name + (fileForm ? ".ini.crf" : "");
}

bool Game_ShareRecordFile(const char* player, const char* other)
{
    // Compared after the replacement of characters: "A/B" and "a:b" are two names but one file.
    return CompareNoCase(Game_GetPlayerRecordsName(player, false).c_str(), Game_GetPlayerRecordsName(other, false).c_str()) == 0;
}

static T_RECORD_FILE FileOf(T_PLAYER* player)
{
    if (player)
        return {Game_GetPlayerRecordsName(player->name, false) + ".ini", ENCRYPTED, &player->recordFile};
    return {_GameBase.system.init.recordsName, PLAIN, &_GameBase.players.worldFile};
}

static bool KeepsRecords()
{
    return _GameBase.system.style != STYLE_VENUE;
}

static bool MayWrite()
{
    return KeepsRecords() && !_SessionBase.locked && !_ApplicationBase.locked;
}

static bool IsDropped(const char* player)
{
    return FindNode(_GameBase.players.droppedFiles.head, Game_GetPlayerRecordsName(player, true).c_str()) != nullptr;
}

// --- Reading

static bool ReadFile(const T_RECORD_FILE& file, const T_PLAYER* player)
{
    T_TOOL_SETUP* setup = LoadToolSetup(file.setup.c_str(), file.cryptMode);
    if (!setup)
        return false;
    // A null player sets both flags: entries of local players are left out, and the others become
    // RECORD_OF_WORLD. With a player, his entries alone are taken.
    const bool read = RestoreRecordsFromConfig({static_cast<const uint8_t*>(setup->config), setup->configSize}, !player, player, !player);
    RemoveResource(setup);
    return read;
}

static void OpenRecords(T_PLAYER* player)
{
    const T_RECORD_FILE file = FileOf(player);
    if (*file.state != RECORD_FILE_CLOSED || !KeepsRecords())
        return;
    *file.state = RECORD_FILE_READ;
    // A missing file counts as read. A dropped one may still be on the disk, but its content
    // belongs to an earlier owner of the name and mustn't come back with a new player.
    if (!Game_HasContent(file.Path()) || (player && IsDropped(player->name)))
        return;

    T_TIMEUNIT watch;
    StartTimeUnit(&watch);
    if (ReadFile(file, player))
    {
        myprintf(3, "Opened %s records in %u ms ", player ? "player" : "world", StopTimeUnit(&watch) / 1000);
        return;
    }
    *file.state = RECORD_FILE_UNREADABLE;
    myprintf(1, "The record file %s can't be read; it is kept", file.Path().c_str());
    Game_TellOfUnreadableFile(file.Path());
}

void Game_OpenWorldRecords()
{
    OpenRecords(nullptr);
}

void Game_OpenPlayerRecords(T_PLAYER* player)
{
    // The namesake's entries have to go before the file is read. Otherwise a better one of theirs
    // would stand as this player's own, and his stored result would lose against it.
    if (player->recordFile == RECORD_FILE_CLOSED)
    {
        myprintf(3, "Opening Player record file %s", Game_GetPlayerRecordsName(player->name, false).c_str());
        Game_ForgetWorldRecords(nullptr, player->name);     // a namesake's, somewhere else
    }
    OpenRecords(player);
}

// --- Writing

static bool WriteFile(const T_RECORD_FILE& file, const std::vector<uint8_t>& block)
{
    T_TOOL_SETUP* setup = OpenToolSetup(file.setup.c_str(), 0, file.cryptMode);
    if (!setup)
        return false;
    WriteToolConfig(setup, block.data(), uint32_t(block.size()));

    // The resource's own name has lost its extension, and with it whatever follows a point in a player's name.
    const std::string path  = ToolSetupPath(file.setup.c_str());
    const bool        saved = setup->config && SaveResourceAs(setup, path.c_str());
    RemoveResource(setup);
    return saved;
}

bool Game_SaveRecords(T_PLAYER* player)
{
    if (!MayWrite())
        return true;
    OpenRecords(player);
    const T_RECORD_FILE file = FileOf(player);
    // Without entries to write, the unreadable file stays as it is. Otherwise the copy must
    // succeed before anything is written; the state then becomes RECORD_FILE_READ, so that the
    // next save doesn't copy again.
    if (*file.state == RECORD_FILE_UNREADABLE)
    {
        if (!Game_HasRecords(player))
            return true;
        if (!Game_CopyFileAside(file.Path()))
            return false;
        *file.state = RECORD_FILE_READ;
    }
    return WriteFile(file, Game_BuildRecordsBlock(player, false));
}

// --- Dropping

void Game_DropPlayerRecordFile(const char* player)
{
    if (MayWrite() && !IsDropped(player))
        NewNameTail(&_GameBase.players.droppedFiles, Game_GetPlayerRecordsName(player, true).c_str());
}

bool Game_SaveMovedRecords()
{
    bool saved = true;
    // The &= doesn't stop at a failure: the remaining players are still saved, and the result is
    // false if one of them failed.
    if (!IsListEmpty(&_GameBase.players.droppedFiles))
        for (T_PLAYER* player : _GameBase.players.local)
            saved &= Game_SaveRecords(player);
    return saved;
}

void Game_RemoveDroppedRecordFiles()
{
    t_List& dropped = _GameBase.players.droppedFiles;
    for (const T_PLAYER* player : _GameBase.players.local)
        if (t_Node* file = FindNode(dropped.head, Game_GetPlayerRecordsName(player->name, true).c_str()))
            DelNameNode(file);      // somebody has taken the name again
    for (const t_Node* file : NodesOf<t_Node>(dropped))
        RemoveFile(ToolSetupPath(file->name));
    EmptyList(&dropped, 0);
}
