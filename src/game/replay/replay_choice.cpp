// The files that the replay controls open and save.
#include <algorithm>
#include <functional>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/menu/page_helpers.h"
#include "game/replay/replay_internal.h"
#include "host/files/files.h"
#include "intuition/dialog/message_box.h"

// Leads the player through the boxes for opening and saving a replay. A box belongs to the
// controls window, and its answer comes back through Game_TakeReplayAnswer with the number of the
// question, which decides the next step. Saving can take several rounds: a name, then a yes or no
// if a file has that name, and a no leads back to the name.
enum T_REPLAY_QUESTION : uint32_t
{
    ASK_WHAT_TO_OPEN = 95,
    ASK_FOR_NAME     = 250,
    ASK_TO_REPLACE   = 251,
};

// --- Opening

// The demonstrations lie in the same folder, but no player has saved them.
static bool IsDemonstration(const std::string& name)
{
    return FindNode(_GameBase.system.script.attractFiles.head, name.c_str()) != nullptr;
}

static bool IsSavedReplay(const T_FILE_INFO& file)
{
    // Only the part from the last dot is cut off, so a name may have dots of its own.
    return !file.isFolder && MatchesPattern(file.name.c_str(), (std::string("*") + REPLAY_EXTENSION).c_str())
        && !IsDemonstration(file.name.substr(0, file.name.rfind('.')));
}

std::vector<std::string> Game_ListSavedReplays()
{
    std::vector<T_FILE_INFO> files;
    ListFolder(Game_GetReplayFolder(), &files);
    std::erase_if(files, std::not_fn(IsSavedReplay));
    // Files with the same time keep the order of the listing.
    std::ranges::stable_sort(files, std::greater{}, &T_FILE_INFO::modified);

    std::vector<std::string> names;
    for (const T_FILE_INFO& file : files)
        names.push_back(file.name.substr(0, file.name.rfind('.')));
    return names;
}

void Game_AskWhatToOpen()
{
    Game_NewChoiceBox(_GameBase.replay.controls, Game_Text(GAME_TEXT_OPEN_REPLAY), Game_ListSavedReplays(), ASK_WHAT_TO_OPEN);
}

static void Open(const char* name)
{
    if (!Game_LoadReplayFile(Game_GetReplayPath(name).c_str()))
        Game_ShowReplayError(GAME_TEXT_REPLAY_OF_OTHER_RACE);
}

// --- Saving

// It offers a name that no other file has: nobody has to type, and the replay can be saved when the next race interrupts him.
void Game_AskWhereToSave()
{
    constexpr uint32_t mostCharacters = 60;     // in any alphabet a file's name has room for them
    T_DATE_TIME        now;
    GetLocalDate(&now);
    // Hyphens part the time because Windows allows no colon in a file's name.
    const std::string offered = FormatText("%s %04d-%02d-%02d %02d-%02d-%02d", TextOf(_GameBase.level.name), now.year, now.month, now.day,
                                           now.hour, now.minute, now.second);
    Game_NewTextBox(_GameBase.replay.controls, Game_Text(GAME_TEXT_SAVE_REPLAY), Game_Text(GAME_TEXT_REPLAY_NAME),
                    offered.c_str(), mostCharacters, ASK_FOR_NAME);
}

static void Save(const char* name)
{
    MakeEntireDirectory(Game_GetReplayFolder());
    if (!Game_SaveReplayFile(Game_GetReplayPath(name).c_str()))
        Game_ShowReplayError(GAME_TEXT_REPLAY_NOT_SAVED);
}

// Taken by value, since the cleaning works in its buffer. That can't change the string's size, so
// from then on the text is read through c_str().
static void SaveUnder(std::string name)
{
    Game_CleanName(name.data());
    StripLeadingSpaces(name.data(), static_cast<uint32_t>(name.size() + 1));
    StripTrailingSpaces(name.data());
    if (!name[0])
        return Game_AskWhereToSave();
    // Built from c_str(), so that nothing behind the terminator gets between name and suffix:
    // "Demo" becomes "Demo 2". If that exists too, the question below follows.
    if (IsDemonstration(name.c_str()))
        name = name.c_str() + std::string(" 2");
    if (!FileExists(Game_GetReplayPath(name.c_str()).c_str()))
        return Save(name.c_str());
    // The yes or no brings no name with it, so the name waits here for the answer.
    AllocString(&_GameBase.replay.takenName, name.c_str());
    Game_NewMsgBox(_GameBase.replay.controls, Game_Text(GAME_TEXT_SAVE_REPLAY),
                   Game_FormatText(GAME_TEXT_REPLACE_REPLAY, name.c_str()).c_str(), BOX_YES_NO | BOX_DEFAULT_1, ASK_TO_REPLACE);
}

// --- Answers

void Game_TakeReplayAnswer(uint32_t question, bool isYes, const char* text)
{
    // A no to the first two questions ends the matter.
    if (question == ASK_WHAT_TO_OPEN && isYes)
        Open(text);
    else if (question == ASK_FOR_NAME && isYes)
        SaveUnder(text);
    else if (question == ASK_TO_REPLACE && isYes)
        Save(TextOf(_GameBase.replay.takenName));
    else if (question == ASK_TO_REPLACE)
        Game_AskWhereToSave();
}
