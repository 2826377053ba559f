// Filming a car with the cameras beside the track: which of them is best placed, and the cuts between them.
#pragma once

#include <cstdint>

class cCar;
struct T_LEVEL_CAMERA;
struct T_XGAME_HANDLER;

void Game_ResetLevelCameras();          // none was used

bool  Game_CameraAllowed(const T_LEVEL_CAMERA* record, uint32_t lap);
float Game_CameraDistance(const T_LEVEL_CAMERA* record, const cCar* car);      // metres
void  Game_SetReplayCamera(T_XGAME_HANDLER* view, T_LEVEL_CAMERA* record);

// The nearest allowed one; without any the view runs along the track, and the answer is null.
T_LEVEL_CAMERA* Game_ChooseAutoCamera(T_XGAME_HANDLER* view);
T_LEVEL_CAMERA* Game_UpdateWorldCamera(T_XGAME_HANDLER* view);      // cuts when another one is better
void            Game_UpdateAutoCameras();                           // chooses anew for every view that the level's cameras film
