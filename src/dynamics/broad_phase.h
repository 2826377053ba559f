// Finds the objects that may touch in the coming step.
#pragma once

#include <cstdint>
#include <vector>

class cObject;

// Memory for so many of them, so that no step needs to ask for any.
void ReserveBroadPhase(uint32_t objects, uint32_t pairs);

// Fills the world's table with every pair whose bounding spheres overlap, in the order of the objects, and lets the shapes
// of each pair gather the triangles that they need of each other.
void PrepareCollision(const std::vector<cObject*>& objects);
