// The bounding boxes of objects, for visibility, picking and collision shapes.
#pragma once

#include "vuzivov/vector.h"

struct t_object;

// Works out the bounding volume and makes the box anew. Children first: a parent's box encloses theirs.
void CreateBoundingBoxObject(t_object* object);
void ReleaseBoundingBox(t_object* object);
void ProjectBoundingBox(t_object* object);      // its eight points, with total_mat

// For boxes around the object's origin.
bool IsPointInObjectBox(const t_object* object, const fvector* point);
