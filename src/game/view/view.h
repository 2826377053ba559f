// Looking at a race. Each local player has a view: a part of his race window that follows one car through a camera, draws
// the scene and the head-up display, and is where the sound is heard from.
//
//     level's start    Game_ApplyGraphicsSettings; NewXGameHandler for each window
//     race's set-up    Game_ResetLevelCameras; Game_FollowObject, then Game_ResetViewCamera for the player's own camera;
//                      Game_WarmUpViews before the clock runs
//     every frame      Game_DisplayHandler, then each window draws its view, then Game_EndDisplayPass
//     level's end      the windows take their views with them
//
// All of it is the display task's, unless it says otherwise.
#pragma once

#include <atomic>
#include <cstdint>

#include "game/replay/typewriter.h"
#include "game/system/game_config.h"
#include "game/view/world_cameras.h"
#include "vehicles/game_link.h"
#include "vision/scene/context.h"

class cCar;
struct t_Window;
struct T_PLAYER;
struct T_SOUND_LISTENER;
struct T_TEXTURE;

enum T_CAMERA_MODE : uint32_t
{
    CAMERA_MANUAL = 0,
    CAMERA_WORLD  = 2,          // the level's cameras cut to each other
    CAMERA_AUTO   = 3,          // and now and then to one on the car
};

enum T_VIEW_KIND : uint32_t
{
    VIEW_WORLD     = 2,         // 0 and 1 too
    VIEW_PILOT     = 3,
    VIEW_ON_BOARD  = 4,         // the car's "R" cameras
    VIEW_PLAYER    = 5,         // the camera that the player drives with
    VIEW_ORBIT     = 6,
};

enum T_CAMERA_KIND : uint32_t
{
    CAMERA_INSIDE      = 0,     // fixed in the cab
    CAMERA_HEAD        = 1,
    CAMERA_ON_CAR      = 3,
    CAMERA_CHASE       = 4,
    CAMERA_STANDING    = 5,     // of the level
    CAMERA_ORBIT       = 6,
    CAMERA_AIMING      = 7,     // of the level, at the car
    CAMERA_ALONG_TRACK = 8,
};

constexpr uint16_t CAMERA_SET_FINISHED = 31;

// The window part "XGame".
struct T_XGAME_HANDLER : t_Handler
{
    t_Window*           window;
    uint32_t            slot;               // of its local player
    T_3D_CONTEXT        context;            // what is drawn
    T_SOUND_LISTENER*   listener;           // "Cam"; owned
    T_TEXTURE*          mirror;             // what the truck's mirror shows; owned, null until one has been in sight
    bool                isMirrorFresh;      // drawn in the last frame: this one keeps it
    T_TEXTURE*          dronePicture;       // what its player's drone sees; owned, null until that has come

    cCar*               car;                // followed; may be null, as the next two
    const T_3D_CONTEXT* camera;             // in use: of the car's scene or of the level's
    T_LEVEL_CAMERA*     record;             // when it is the level's
    T_CAMERA_MODE       cameraMode;
    uint32_t            view;               // T_VIEW_KIND
    T_CAMERA_KIND       kind;
    int32_t             rIndex;             // of the "R" camera
    uint16_t            cameraSet;          // the number in the camera's name; instruments may be hidden by it

    // What moves smoothly
    fvector             eye;                // of a car's camera, in the car's axes
    float               tilt;               // radians down; in a loop the camera looks up
    float               look;               // radians to the left, while a look button is held
    FQUATERNION         chase;              // the car's orientation, lagging
    float               orbitSmoothing;     // share of that lag which the orbit makes up in 1/60 s
    uint32_t            followedSince;      // on the race's clock
    bool                isCut;              // the next frame doesn't follow from the last

    // Where it is heard from; guarded by the sound system's semaphore
    FMATRIX             ear;
    const cCar*         earCar;             // in whose axes; null: in the world's
    fvector             earCarPlace;        // at the last update of the sounds

    uint32_t            finishPlace;        // from 1, of its player; 0 while he races
    T_TYPEWRITER_TEXT   caption;            // of the head-up display, before a race
    uint32_t            captionIndex;
    uint32_t            captionFrames;      // that it has been whole
};

// What the control task leaves for a view.
struct T_VIEW_REQUESTS
{
    std::atomic<uint32_t> buttons;          // held now
    std::atomic<uint32_t> cameraPresses;    // not yet carried out
    std::atomic<bool>     wasPlaced;        // its player's car was put elsewhere
};

// Of a level's frames.
struct T_FRAME_TIMES
{
    uint32_t count;
    uint32_t shortest, longest;     // microseconds, as the next, without the first frame
    uint64_t total;
};

struct T_GAME_VIEWS
{
    T_XGAME_HANDLER*  handlers[LOCAL_SLOTS]; // null without a window
    T_VIEW_REQUESTS   requests[LOCAL_SLOTS];
    std::atomic<bool> arePagesOpen;          // of the players' buttons they leave the trucks only the one for the pause
    T_COUNTDOWN       countdown;             // as of this frame
    int32_t           drawn;                 // views, in this frame
    uint32_t          videoFrame;            // number of the next picture; 0 until the folder has been looked through
    int32_t           zoom;                  // that the wheel gives a replay of the attract loop; above 0 nearer
    T_FRAME_TIMES     frames;
};

// --- Views
T_XGAME_HANDLER* NewXGameHandler(t_Window* window, uint32_t slot);     // with its listener; enters it in the table
void             Game_DisplayHandler(t_Handler* handler);              // the refresh of "Game Display"
void             Game_EndDisplayPass();                                // after all windows: a recorded race may take its next step
void             Game_ForgetWhatWasShown();                            // tyre marks and smoke of a moment that the race has left
void             Game_LogFrameStatistics();                            // of the level that is left; they start anew
void             Game_WarmUpViews();                                   // draws unseen all that the race will draw, so that it never stalls

// Shadows, reflections, tyre marks and texture filter as the local player wants them, for the level's scene.
void Game_ApplyGraphicsSettings(t_scene* scene);

// --- Whom they follow
void Game_FollowObject(T_XGAME_HANDLER* view, cCar* car);              // with the automatic cameras; null changes nothing
void Game_FollowNextCar(T_XGAME_HANDLER* view);
void Game_FollowPreviousCar(T_XGAME_HANDLER* view);

// --- Through which camera
void Game_ResetViewCamera(T_XGAME_HANDLER* view, T_PLAYER* player);    // follows his car with the camera that he has chosen
void Game_SetViewportView(T_XGAME_HANDLER* view, uint32_t kind, T_CAMERA_MODE mode, uint16_t cameraSet);
void Game_SetViewKind(T_XGAME_HANDLER* view, uint32_t kind);
void Game_CycleView(T_XGAME_HANDLER* view, int32_t step);              // of a replay: 1 or -1
void Game_SetViewObject(T_XGAME_HANDLER* view, const T_3D_CONTEXT* camera);    // one of the followed car's
void Game_SetupPilotView(T_XGAME_HANDLER* view);                       // puts the camera in its place at once
void Game_SetupAllPilotViews();
void Game_FreezeViews();                                               // after FreezeSceneDisplay: what moves with a camera stays sharp

// The button word of a local player's car, in every step: Start, Camera, Music and the looks. On the control task.
void Game_OnCarControls(cCar* car, uint32_t buttons);
