// The whole scene of a truck, put together from its parts.
#pragma once

#include "description.h"
#include "scene_writer.h"

T_MODEL_SCENE MakeTruck(const T_TRUCK& truck);
