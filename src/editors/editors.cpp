/*
 * Ties the race's in-game menu to the editors: a table pairs menu items with the functions that
 * open their windows, and InitEditors puts the lookup behind the menu's function pointer.
 */
#include "editors/editors.h"

#include "game/level/level_windows.h"

static void OpenEditor(t_Window* raceWindow, T_IN_GAME_ITEM item)
{
    constexpr struct
    {
        T_IN_GAME_ITEM item;
        t_Window* (*open)(t_Window* raceWindow);
    } EDITORS[] = {
        {IN_GAME_SURFACES_EDITOR, OpenSurfaceEditor},  {IN_GAME_WORLD_EDITOR, OpenWorldEditor},
        {IN_GAME_ACOUSTIC_EDITOR, OpenAcousticEditor}, {IN_GAME_CAMERA_EDITOR, Game_OpenCameraEditorWindow},
        {IN_GAME_VEHICLE_EDITOR, OpenVehicleEditor},   {IN_GAME_DYNAMICS_DEBUG, Game_OpenDynDebugWindow},
    };
    // An item that isn't in the table opens nothing.
    for (const auto& editor : EDITORS)
        if (editor.item == item)
            editor.open(raceWindow);
}

void InitEditors()
{
    OpenInGameEditor = OpenEditor;
}
