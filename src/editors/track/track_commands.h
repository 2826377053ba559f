// What the buttons of the driving-line editor do. All need a loaded level, run on the display task, and take the locks they need.
// Those that give a text give an empty one, or what the user must be told.
#pragma once

#include <string>

class cCar;
struct T_TURN;

// --- The test driver
cCar* TestDriver();                     // the local player's truck, else the first one; null without any
void RestartTest();
void TestTurn(const T_TURN* turn);      // from the start, or from a way before that turn of the main track
void ToggleFastForward();
bool IsTuning();
void ToggleTuning();                    // the tuner tries each turn's madness while the race goes on
void TuneAtOnce();
std::string MeasureReferenceTimes();

void ChangeComputerSkills(bool invert);     // or else all become the best

// --- Files, in the folder of the level's scene
std::string SaveTracks();
std::string ReloadTracks();
std::string RebuildTracks();            // from the scene's file; no pointer to a track, turn or point outlives it
std::string LogLapTimes(const char* mark);
