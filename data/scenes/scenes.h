// The scenes of the installation.
#pragma once

#include "scene_writer.h"

T_MODEL_SCENE MakeCubeScene();      // a box on a ground: the smallest scene that shows everything
