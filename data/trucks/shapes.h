// Bodies that the parts of a truck are made of, beyond those that every scene needs.
#pragma once

#include <vector>

#include "model_mesh.h"

// A flat piece with these corners, counter-clockwise from the lower left one. It shows a whole picture.
T_MODEL_MESH MakePlate(const fvector& lowLeft, const fvector& lowRight, const fvector& highRight, const fvector& highLeft);

// A pipe through the points, open at both ends.
T_MODEL_MESH MakePipe(const std::vector<fvector>& path, float radius, uint32_t sides);

// An upright body with round corners, seen from above and from the side.
T_MODEL_MESH MakeRoundedBox(const fvector& half, float radius);
