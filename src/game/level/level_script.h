// A level's script, "Levels\<name>.ini": its look, the cameras beside the road and the reverb of its zones.
// Readers and writers work on the loaded level; a writer replaces its own section, and answers false when that wasn't saved.
#pragma once

#include <cstdint>

#include "exec/core/text.h"
#include "vision/render/post_process.h"
#include "vuzivov/vector.h"

struct t_object;
struct t_scene;
struct t_Script;
struct T_3D_CONTEXT;
struct T_SOUND_ACOUSTICS;
struct T_TRACK;
struct T_TRACK_INFO;

t_Script* Game_OpenLevelScript(const char* level);      // null when it is missing; given back with RemoveResource

// --- "World". Fog, colours and bloom live in the scene.
struct T_LEVEL_WORLD
{
    STRING sceneName;
    STRING skyTexture;          // empty: the scene's own, as for the next
    STRING sunTexture;
    STRING introMusic;          // these three are only kept for the script
    STRING skill;
    STRING cameraDistance;

    T_BLOOM bloomBefore;        // the bloom is the whole screen's: it gets this back after the level
};

bool Game_ReadLevelSceneName(t_Script* script);
void Game_ReadLevelWorld(t_Script* script);             // once the scene is open
bool Game_WriteLevelWorld();

// --- "Ref_Times": the race's medal times for the present mode and laps
void Game_SetWorldReferenceTimes();

// --- "Cameras"
enum T_LEVEL_CAMERA_KIND : uint8_t
{
    LEVEL_CAMERA_STATIC   = 5,
    LEVEL_CAMERA_ROTATION = 6,  // turns after the truck
    LEVEL_CAMERA_FOLLOW   = 7,  // and moves with it
};

enum T_CAMERA_ZOOM : uint8_t { ZOOM_OFF, ZOOM_SMALL, ZOOM_NORMAL, ZOOM_FULL, ZOOM_CUT };

enum T_LAP_CONTROL : uint8_t { LAPS_ALWAYS, LAPS_FIRST, LAPS_ODD, LAPS_EVEN, LAPS_ONCE, LAPS_NEVER, LAPS_AFTER_START };

struct T_LEVEL_CAMERA
{
    T_3D_CONTEXT*       object;         // the scene's camera; its name is this one's
    T_LEVEL_CAMERA_KIND kind;
    T_CAMERA_ZOOM       zoom;
    T_LAP_CONTROL       lapControl;
    bool                used;           // in this race
    uint8_t             falseZoom;
    uint8_t             flag;           // kept for the script, as the values
    uint16_t            number;         // from 1
    int32_t             minFov;         // thousandths of a degree
    int32_t             maxFov;
    int32_t             values[2];
    int32_t             animSpeed;      // percent
    fvector             position;
    fvector             target;
    float               sharpness;
    T_TRACK*            track;          // the nearest driving line and its nearest point
    T_TRACK_INFO*       point;
};

void            Game_ReadLevelCameras(t_Script* script);    // a record for each camera of the scene, with or without a line
bool            Game_WriteLevelCameras();
T_LEVEL_CAMERA* Game_FindLevelCamera(const char* name);     // null: none

// --- "REVERB"
struct T_REVERB_ZONE
{
    t_object*          object;          // of the scene, with the event REVERB
    T_SOUND_ACOUSTICS* preset;          // owned; named like it
};

void Game_ReadLevelReverb(t_Script* script);                // a zone for each such object, with or without a line
bool Game_WriteLevelReverb();
void Game_FreeLevelReverb();
