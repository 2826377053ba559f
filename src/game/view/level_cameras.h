// The cameras beside the track, and the cuts between them. The section "Cameras" of a level's script has their settings.
#pragma once

#include <cstdint>

#include "exec/core/table.h"
#include "vuzivov/vector.h"

class cCar;
struct t_scene;
struct t_Script;
struct T_3D_CONTEXT;
struct T_XGAME_HANDLER;

enum T_LEVEL_CAMERA_KIND : uint8_t
{
    LEVEL_CAMERA_STATIC   = 5,
    LEVEL_CAMERA_ROTATING = 6,      // turns after the car
    LEVEL_CAMERA_MOVING   = 7,      // and gives way to it
};

enum T_CAMERA_ZOOM : uint8_t
{
    ZOOM_OFF,
    ZOOM_SMALL,                     // these three: how large it keeps the car
    ZOOM_NORMAL,
    ZOOM_FULL,
    ZOOM_CUT,                       // jumps between its two limits
};

enum T_CAMERA_RULE : uint8_t
{
    RULE_ALWAYS,
    RULE_FIRST_LAP,
    RULE_ODD_LAPS,
    RULE_EVEN_LAPS,
    RULE_ONCE,
    RULE_NEVER,
    RULE_AFTER_START,
};

struct T_LEVEL_CAMERA
{
    T_3D_CONTEXT* object;           // the scene's; has its name
    uint8_t       kind;             // T_LEVEL_CAMERA_KIND
    uint8_t       zoom;             // T_CAMERA_ZOOM
    uint8_t       falseZoom;        // kept for the editor, as the next two
    uint8_t       flag;
    int32_t       values[2];
    uint8_t       rule;             // T_CAMERA_RULE
    bool          isUsed;           // a view has left it in this race
    int32_t       minFieldOfView;   // thousandths of a degree, as the next
    int32_t       maxFieldOfView;
    int32_t       animationSpeed;   // percent
    fvector       position;         // world, as the next
    fvector       target;
    float         sharpness;        // f-number
    int32_t       trackPoint;       // nearest on the main driving line; -1 without one
};

// One record for each camera of the scene; after the level's tracks are made. The script may be null.
void Game_LoadLevelCameras(t_scene* scene, t_Script* script);
bool Game_WriteLevelCameras(t_Script* script);          // false: not saved
void Game_FreeLevelCameras();
void Game_ResetLevelCameras();                          // none was used

bool  Game_CameraAllowed(const T_LEVEL_CAMERA* record, uint32_t lap);
float Game_CameraDistance(const T_LEVEL_CAMERA* record, const cCar* car);      // metres
void  Game_SetReplayCamera(T_XGAME_HANDLER* view, T_LEVEL_CAMERA* record);

// The nearest allowed one; without any the view runs along the track, and the answer is null.
T_LEVEL_CAMERA* Game_ChooseAutoCamera(T_XGAME_HANDLER* view);
T_LEVEL_CAMERA* Game_UpdateWorldCamera(T_XGAME_HANDLER* view);      // cuts when another one is better
void            Game_UpdateAutoCameras();                           // chooses anew for every view that the level's cameras film
