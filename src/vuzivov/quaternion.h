// Quaternions of cameras and scenes. FQuaternionToFMatrix and FMatrixToFQuaternion undo each other, but turn the other
// way than the rotation matrices of the same angle. A result may replace an argument.
#pragma once

#include "vuzivov/vector.h"

void  ConjugateFQuaternion(const FQUATERNION* source, FQUATERNION* destination);
float DotFQuaternion(const FQUATERNION* a, const FQUATERNION* b);
float NormaliseFQuaternion(const FQUATERNION* source, FQUATERNION* destination);   // the length; 0 and zeros when nearly 0
void  FQuaternionFromAxisAngle(const fvector* axis, FQUATERNION* out, float angle);
void  FMatrixToFQuaternion(const FMATRIX* matrix, FQUATERNION* out);
void  FQuaternionToFMatrix(const FQUATERNION* q, FMATRIX* out);                    // clears the translation
void  SlerpFQuaternion(const FQUATERNION* q1, const FQUATERNION* q2, float t, FQUATERNION* out);    // the shorter way round
