// Moving and turning the selected objects by one step of a drag.
#pragma once

#include "vuzivov/vector.h"

class cSelection;
struct t_object;

struct T_OBJECT_DRAG
{
    float    left, up;      // how far the pointer went: metres for a move, radians for a turn
    FMATRIX  camera;
    uint16_t viewKind;      // T_VIEWPORT_KIND
    uint16_t frame;         // T_REFERENCE_FRAME
    uint16_t axis;          // T_AXIS_CONSTRAINT
};

void MoveSelection(const cSelection& selection, const T_OBJECT_DRAG& drag);
void RotateSelection(const cSelection& selection, const T_OBJECT_DRAG& drag);

void SetObjectFrozen(t_object* object, bool frozen);        // it and its children stay where they are in the world
