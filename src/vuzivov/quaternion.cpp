/*
 * Converts rotations between axis and angle, quaternion and matrix, and blends two of them. The
 * matrix conversions and SlerpFQuaternion expect quaternions of length 1, which
 * NormaliseFQuaternion provides. Both matrix conversions share one sense of rotation, opposite to
 * that of the FMatMake functions: a quaternion about z by some angle gives the matrix that
 * FMatMakeZRot makes for the negative angle.
 */
#include "vuzivov/quaternion.h"

#include <cmath>

#include "vuzivov/exact_math.h"

static FQUATERNION Blend(const FQUATERNION& a, float shareA, const FQUATERNION& b, float shareB)
{
    return {a.w * shareA + b.w * shareB, a.x * shareA + b.x * shareB, a.y * shareA + b.y * shareB, a.z * shareA + b.z * shareB};
}

void ConjugateFQuaternion(const FQUATERNION* source, FQUATERNION* destination)
{
    *destination = {source->w, -source->x, -source->y, -source->z};
}

float DotFQuaternion(const FQUATERNION* a, const FQUATERNION* b)
{
    return a->w * b->w + a->x * b->x + a->y * b->y + a->z * b->z;
}

float NormaliseFQuaternion(const FQUATERNION* source, FQUATERNION* destination)
{
    constexpr float shortest = 1e-10f;
    const float length = std::sqrt(DotFQuaternion(source, source));
    // Too short to have a direction: the result is all zeros, which is no rotation, and the
    // returned 0 tells the caller.
    if (length <= shortest)
    {
        *destination = {};
        return 0.0f;
    }
    const float scale = 1.0f / length;
    *destination = {source->w * scale, source->x * scale, source->y * scale, source->z * scale};
    return length;
}

void FQuaternionFromAxisAngle(const fvector* axis, FQUATERNION* out, float angle)
{
    // The axis must have length 1, since normalising afterwards doesn't restore the angle: an axis
    // of length 2 would turn 90 degrees into about 127.
    const auto [s, c] = ExactSinCos(angle * 0.5f);
    *out = {c, s * axis->x, s * axis->y, s * axis->z};
    NormaliseFQuaternion(out, out);
}

void FMatrixToFQuaternion(const FMATRIX* matrix, FQUATERNION* out)
{
    const float* m = matrix->m;
    // For a rotation the trace is 4 * w * w - 1, so a positive one means that w is above 0.5 and
    // can be divided by. A half turn about x has the diagonal 1, -1, -1 and the trace -1; the
    // branch for x then finds x = 1 and w = 0.
    const float trace = m[0] + m[5] + m[10];
    if (trace > 0.0f)
    {
        const float w = std::sqrt(trace + 1.0f) * 0.5f;
        const float k = 0.25f / w;
        *out = {w, (m[9] - m[6]) * k, (m[2] - m[8]) * k, (m[4] - m[1]) * k};
        return;
    }

    // The largest component is the safe one to divide by; it belongs to the largest diagonal element.
    if (m[0] >= m[5] && m[0] >= m[10])
    {
        const float x = std::sqrt(m[0] - m[5] - m[10] + 1.0f) * 0.5f;
        const float k = 0.25f / x;
        *out = {(m[9] - m[6]) * k, x, (m[4] + m[1]) * k, (m[8] + m[2]) * k};
    }
    else if (m[5] >= m[10])
    {
        const float y = std::sqrt(m[5] - m[10] - m[0] + 1.0f) * 0.5f;
        const float k = 0.25f / y;
        *out = {(m[2] - m[8]) * k, (m[4] + m[1]) * k, y, (m[9] + m[6]) * k};
    }
    else
    {
        const float z = std::sqrt(m[10] - m[0] - m[5] + 1.0f) * 0.5f;
        const float k = 0.25f / z;
        *out = {(m[4] - m[1]) * k, (m[8] + m[2]) * k, (m[9] + m[6]) * k, z};
    }
}

void FQuaternionToFMatrix(const FQUATERNION* q, FMATRIX* out)
{
    // Any translation in the matrix is lost, as all 16 elements are written.
    const auto [w, x, y, z] = *q;
    *out = {{1.0f - 2.0f * (y * y + z * z), 2.0f * (x * y - w * z), 2.0f * (x * z + w * y), 0,
             2.0f * (x * y + w * z), 1.0f - 2.0f * (x * x + z * z), 2.0f * (y * z - w * x), 0,
             2.0f * (x * z - w * y), 2.0f * (y * z + w * x), 1.0f - 2.0f * (x * x + y * y), 0,
             0, 0, 0, 1}};
}

void SlerpFQuaternion(const FQUATERNION* q1, const FQUATERNION* q2, float t, FQUATERNION* out)
{
    // Closer than this the arc is a line for all purposes, and its sine too small to divide by.
    constexpr float nearlyEqual = 0.9999f;
    const float cosine = DotFQuaternion(q1, q2);
    // q and -q are the same rotation; flipping the sign of q2's share takes the shorter way round.
    const float direction = cosine < 0.0f ? -1.0f : 1.0f;
    if (cosine * direction > nearlyEqual)
    {
        *out = Blend(*q1, 1.0f - t, *q2, t * direction);
        return;
    }
    // The cosine now lies between 0 and 0.9999, so the sine is at least 0.014. For 60 degrees and
    // t = 0.5 both shares are 0.5 / 0.866 = 0.577, which keeps the length at 1.
    const float angle = ExactAcos(cosine * direction);
    const float sine = ExactSin(angle);
    *out = Blend(*q1, ExactSin((1.0f - t) * angle) / sine, *q2, ExactSin(t * angle) / sine * direction);
}
