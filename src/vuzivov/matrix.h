// 4x4 matrices for row vectors, 2x2 rotations and the matrix stack. Results go to the last argument, which may be
// one of the others. Angles are in radians.
//
//     PushFMatrix(&stack, &total_mat);
//     MulFMatrix(&total_mat, &child->matrix, &total_mat);     // child first, then what was there
//     ... draw ...
//     PopFMatrix(&stack, &total_mat);
#pragma once

#include "vuzivov/float4.h"
#include "vuzivov/vector.h"

inline fvector& AxisOf(FMATRIX& matrix, int row) { return reinterpret_cast<fvector&>(matrix.m[4 * row]); }
inline fvector& PositionOf(FMATRIX& matrix) { return AxisOf(matrix, 3); }
inline const fvector& AxisOf(const FMATRIX& matrix, int row) { return reinterpret_cast<const fvector&>(matrix.m[4 * row]); }
inline const fvector& PositionOf(const FMATRIX& matrix) { return AxisOf(matrix, 3); }

// --- Making
void IdentityFMatrix(FMATRIX* matrix);
void ResetFMatrixRot(FMATRIX* matrix);                          // keeps the translation
void ScaleFMatrix(FMATRIX* matrix, float sx, float sy, float sz);
void FMatMakeXRot(FMATRIX* matrix, float angle);                // these keep the translation
void FMatMakeYRot(FMATRIX* matrix, float angle);
void FMatMakeZRot(FMATRIX* matrix, float angle);
void FMatMakeXYZRot(FMATRIX* matrix, float ax, float ay, float az);     // turns points about z, then y, then x
void FMatMakeZYXRot(FMATRIX* matrix, float ax, float ay, float az);     // turns points about x, then y, then z
void MakeOrthoProjection(FMATRIX* matrix, float width, float height, float nearZ, float farZ);
void MakePerspectiveProjection(FMATRIX* matrix, float verticalFieldOfView, float aspect, float nearZ, float farZ);

// Turns the z axis of the matrix towards the target. Writes the rotation and element 15 only.
void AimFTarget(FMATRIX* matrix, const fvector* target);

// A camera's frame: row 1 points from the target to the eye, row 2 up. The fourth column stays as it was.
void LookAtFrame(FMATRIX* frame, const fvector* eye, const fvector* target);

// --- Combining
// out = b * a: first b, then a.
inline void MulFMatrix(const FMATRIX* a, const FMATRIX* b, FMATRIX* out)
{
    // A row of the result needs all of a, but only the same row of b: it may replace either.
    const float4 rows[4] = {LoadFloat4(a->m), LoadFloat4(a->m + 4), LoadFloat4(a->m + 8), LoadFloat4(a->m + 12)};
    for (int row = 0; row < 16; row += 4)
    {
        const float* factors = b->m + row;
        StoreFloat4(out->m + row, factors[0] * rows[0] + factors[1] * rows[1] + factors[2] * rows[2] + factors[3] * rows[3]);
    }
}

void MulFMatrixRot(const FMATRIX* a, const FMATRIX* b, FMATRIX* out);   // the 3x3 part alone
void TransposeFMatrix(const FMATRIX* source, FMATRIX* destination);
void TransposeFMatrixRot(const FMATRIX* source, FMATRIX* destination);  // keeps the destination's translation
void InverseRigidFMatrix(const FMATRIX* source, FMATRIX* destination);  // of a rotation and translation
float InverseFMatrix(const FMATRIX* source, FMATRIX* destination);     // of any; the determinant: at 0 nothing is written
void MakeOrthogonalFMatrix(const FMATRIX* source, FMATRIX* destination);    // keeps the x axis and the x-y plane
void CopyFMatrixPos(const FMATRIX* source, FMATRIX* destination);
void SubFMatrixTranslation(const FMATRIX* a, const FMATRIX* b, fvector* out);

// --- Applying
// Turns and scales a direction.
inline void ApplyFMatrixRotFV(const FMATRIX* matrix, const fvector* v, fvector* out)
{
    const float* m = matrix->m;
    *out = {v->x * m[0] + v->y * m[4] + v->z * m[8],
            v->x * m[1] + v->y * m[5] + v->z * m[9],
            v->x * m[2] + v->y * m[6] + v->z * m[10]};
}

// Moves a point. Returns its w.
inline float ApplyFMatrixFV(const FMATRIX* matrix, const fvector* v, fvector* out)
{
    const float* m = matrix->m;
    const float  w = v->x * m[3] + v->y * m[7] + v->z * m[11] + m[15];
    *out = {v->x * m[0] + v->y * m[4] + v->z * m[8] + m[12],
            v->x * m[1] + v->y * m[5] + v->z * m[9] + m[13],
            v->x * m[2] + v->y * m[6] + v->z * m[10] + m[14]};
    return w;
}

// --- The matrix stack: every push is matched by a pop in reverse order. What is pushed onto a full stack is not kept.
void PushFMatrix(T_MATRIX_STACK* stack, const FMATRIX* matrix);
void PopFMatrix(T_MATRIX_STACK* stack, FMATRIX* matrix);

// The stacks of everything that walks object hierarchies, a pair for each thread.
extern constinit thread_local T_MATRIX_STACK ViewMatrixStack;       // goes with total_mat
extern constinit thread_local T_MATRIX_STACK WorldMatrixStack;      // goes with the visited object's world matrix

// --- 2x2 rotations: (x, y) becomes (x * a + y * c, x * b + y * d)
struct FMATRIX2
{
    float a, b;
    float c, d;
};

struct fvector2
{
    float x, y;
};

void  MakeRot2D(FMATRIX2* matrix, float angle);
void  ApplyRot2D(const FMATRIX2* matrix, const fvector2* v, fvector2* out);
float InverseRot2D(const FMATRIX2* matrix, FMATRIX2* out);      // the determinant; at 0 nothing is written
