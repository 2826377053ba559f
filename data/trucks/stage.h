// Where the menus show the trucks.
#pragma once

#include "scene_writer.h"

T_MODEL_SCENE MakeStage();
