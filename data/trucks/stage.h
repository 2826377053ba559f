// Where the menus show the trucks.
#pragma once

#include "painting.h"
#include "scene_writer.h"

T_MODEL_SCENE MakeStage();
cPainting     PaintStageFloor();
