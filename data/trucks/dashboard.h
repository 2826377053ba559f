// What lies over the player's view: the instruments, which are a scene with x to the right and z up, two units high and seen
// along y, and the pictures of the head-up display.
#pragma once

#include "painting.h"
#include "scene_writer.h"

class cTextureWriter;

T_MODEL_SCENE          MakeDashboard(bool hasJets);
void                   PaintDashboard(const cTextureWriter& textures);
std::vector<cPainting> PaintHudPictures();      // in the order of T_HUD_PICTURE
