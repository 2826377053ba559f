// The editors inside the running race. A right click on a race's window opens the menu that leads to them.
//
//     controls/    what all stand on: a control is a row of a table, an editor a window that shows such rows
//     level/       surfaces, the world with wind and waves, acoustics, cameras
//     vehicle/     a truck's twelve pages with their curves and texts, the filter tool, the physics' parameters
//
// They run on the display task and change the race at once; only "Save" writes files.
#pragma once

struct t_Window;

// Makes the menu's items work.
void InitEditors();

// Each docks at the left of the race's window. Null when it could not be opened.
t_Window* OpenSurfaceEditor(t_Window* raceWindow);
t_Window* OpenWorldEditor(t_Window* raceWindow);
t_Window* OpenAcousticEditor(t_Window* raceWindow);
t_Window* Game_OpenCameraEditorWindow(t_Window* raceWindow);
t_Window* OpenVehicleEditor(t_Window* raceWindow);          // also null in a world without vehicles

// This window floats. One that is open comes to the front.
t_Window* Game_OpenDynDebugWindow(t_Window* raceWindow);
