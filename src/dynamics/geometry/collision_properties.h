// The COLLISION section of an object's property text: what shape the object has, how many static triangles it may gather
// and what it is made of.
//
//     [COLLISION]
//     TYPE = HULL
//     MAX_TRIANGLE = 500
//     SURFACE = Metal
#pragma once

class cGeom;
struct t_object;

// Reads the section of the object and of all below it. Returns the shape, now the caller's, or null when there is none.
cGeom* ReadCollisionProperties(t_object* object);
