// The instruments that lie over the player's view: x to the right, z up, two units high, seen along y.
#pragma once

#include "painting.h"
#include "scene_writer.h"

class cTextureWriter;

T_MODEL_SCENE MakeDashboard();
void          PaintDashboard(const cTextureWriter& textures);
