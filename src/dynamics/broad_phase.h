// Finds the objects that may touch in the coming step.
#pragma once

#include <vector>

class cObject;

// Fills the world's table with every pair whose bounding spheres overlap, in the order of the objects, and lets the shapes
// of each pair gather the triangles that they need of each other.
void PrepareCollision(const std::vector<cObject*>& objects);
