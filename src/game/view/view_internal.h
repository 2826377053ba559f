// What the sources of the views share.
#pragma once

#include <vector>

#include "game/view/view.h"
#include "picasso/raster/colour.h"

struct T_MATERIAL;

T_PLAYER* PlayerOf(const T_XGAME_HANDLER* view);        // the local one of its slot; may be null

inline bool IsInsideCar(const T_XGAME_HANDLER* view)
{
    return view->kind == CAMERA_INSIDE || view->kind == CAMERA_HEAD;
}

// --- Choosing cameras
std::vector<const T_3D_CONTEXT*> CamerasNamed(const t_scene* scene, const char* beginning);    // none without a scene
uint16_t            CameraSetOf(const T_3D_CONTEXT* camera);
uint32_t            Game_CountRCameras(const t_scene* scene);
const T_3D_CONTEXT* Game_SelectRCamera(T_XGAME_HANDLER* view, int32_t step);       // null for a car without any
void                Game_DirectView(T_XGAME_HANDLER* view);        // once a frame: what its player and the automatic modes ask for

// --- Placing them
void PlaceLevelCamera(T_XGAME_HANDLER* view);
void PlaceCameraAlongTrack(T_XGAME_HANDLER* view);

// --- Hearing
void Game_CreateCameraListener(T_XGAME_HANDLER* view);
void Game_UpdateViewListener(T_XGAME_HANDLER* view);    // after its camera was placed
void Game_ChooseViewListener();                         // once a frame, with the control semaphore held
void Game_FreeCameraListener(T_XGAME_HANDLER* view);

// --- Drawing
uint32_t Game_GetViewEffects(const T_PLAYER* player);   // T_EFFECTS
void     Game_DrawView(T_XGAME_HANDLER* view);
void     Game_DrawHud(T_XGAME_HANDLER* view);           // with the view's context active
void     Game_LoadHudFonts(T_XGAME_HANDLER* view);

// The mirrors of the truck in whose cab the view is. The picture lies in the glass as long as this lives.
class cMirrorPicture
{
public:
    cMirrorPicture(T_XGAME_HANDLER* view, const T_PLAYER* player);
    ~cMirrorPicture();

private:
    T_MATERIAL* m_glass = nullptr;
    T_TEXTURE*  m_usual = nullptr;
    T_FCOLOUR   m_usualLight = {};
};
