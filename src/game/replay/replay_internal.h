// What the race and the files of the game's replays share.
#pragma once

#include "game/game_base.h"
#include "game/replay/replay_header.h"
#include "vehicles/replay/replay_file.h"

// --- The game's part of a snapshot
uint32_t GameStateSize();
void     SaveGameState(cByteWriter& stream);
void     LoadGameState(cByteReader& stream);

// --- The recording
void Game_StopRecording();          // the race has ended; any task
void Game_CompleteRecording();      // runs the race on until a recording that was told to stop has done so
void Game_SuspendRace();            // keeps it for Game_EndWorldReplay; nothing when one is kept, or in a saved replay
void Game_SetWorldReplay(t_Replay* file);       // takes it over; the recording waits with its race

// A file by itself, whatever is loaded. Without a sound header it has no replay either.
struct T_REPLAY_FILE
{
    explicit T_REPLAY_FILE(const char* path);
    ~T_REPLAY_FILE();
    T_REPLAY_FILE(const T_REPLAY_FILE&) = delete;
    T_REPLAY_FILE& operator=(const T_REPLAY_FILE&) = delete;

    t_Replay*       replay = nullptr;
    T_REPLAY_HEADER header{};
};

void Game_ApplyRecordedDriver(T_PLAYER* player, const T_REPLAY_DRIVER& driver);     // whose car is a known one
void Game_EndSavedReplay();                 // frees its drivers
void Game_ShowReplayError(uint32_t text);   // a box

// --- The files that the controls ask for. Their window hands the answers over.
void Game_AskWhatToOpen();
void Game_AskWhereToSave();
void Game_TakeReplayAnswer(uint32_t question, bool isYes, const char* text);

// --- The ghost
void Game_ChallengeGhost(const T_PLAYER* player, const T_RACE_RESULT& result);      // a faster one sets GAME_NEW_GHOST
void Game_SaveNewGhost();           // nothing without one
void Game_FreeGhost();
void Game_NoteGhostFrame();         // after every step and jump
void Game_MoveGhost();              // once a drawn frame
