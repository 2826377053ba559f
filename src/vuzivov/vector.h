// Vectors, planes and the records of the engine's linear algebra, with the projection that the 3D layer keeps current.
// Points are row vectors: p is moved as p * M. World space is Z-up.
#pragma once

#include <cmath>
#include <cstdint>

struct fvector
{
    float x, y, z;
};

// Sixteen elements, row by row. Rows 0, 1 and 2 are the images of the x, y and z axes, elements 12 to 14 the
// translation; elements 3, 7, 11 are 0 and element 15 is 1 unless the matrix projects.
struct FMATRIX
{
    float m[16];
};

// normal * p + d is 0 on the plane and positive in front of it.
struct FPLANE
{
    fvector normal;     // unit length
    float   d;
};

// A turn by angle a about a unit axis is (cos a/2, sin a/2 * axis).
struct FQUATERNION
{
    float w, x, y, z;
};

// A point with its last projection.
struct T_VERTICE
{
    fvector  position;      // in the object's space
    fvector  normal;        // the projection leaves it alone
    fvector  view;          // in the viewer's space; behind the eye see VRotTransPers
    float    rhw;           // 1 / w; 0 at or behind the eye
    float    screenX;       // pixels
    float    screenY;
    uint16_t projected;     // 1 after a projection, until the owner changes it
};

constexpr int32_t MATRIX_STACK_SIZE = 32;

struct T_MATRIX_STACK
{
    FMATRIX entries[MATRIX_STACK_SIZE];
    int32_t depth;          // 0 when empty
};

// --- Set by the 3D context when it becomes current; the display task's own.
extern FMATRIX total_mat;               // current object space to clip space
extern FMATRIX proj_mat;                // current projection
extern FMATRIX CurrentCameraMatrix;     // current view matrix
extern float   gtecam_scalex;           // half the viewport's width, pixels
extern float   gtecam_scaley;           // half the viewport's height, pixels
extern float   geom_offsetx;            // screen position of the projection centre
extern float   geom_offsety;
extern float   near_z;                  // near distance of the current 3D context

const FMATRIX* GetIdentityMatrix();

// --- Vectors as values
inline fvector  operator+(const fvector& a, const fvector& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
inline fvector  operator-(const fvector& a, const fvector& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
inline fvector  operator-(const fvector& v) { return {-v.x, -v.y, -v.z}; }
inline fvector  operator*(const fvector& v, float s) { return {v.x * s, v.y * s, v.z * s}; }
inline fvector& operator+=(fvector& a, const fvector& b) { return a = a + b; }
inline fvector& operator-=(fvector& a, const fvector& b) { return a = a - b; }
inline fvector& operator*=(fvector& v, float s) { return v = v * s; }

inline float FDotProduct(const fvector& a, const fvector& b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

inline fvector FCrossProduct(const fvector& a, const fvector& b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - b.x * a.y};
}

// --- Vectors by address. A result may replace an argument.
inline void FCrossProduct(const fvector* a, const fvector* b, fvector* out)
{
    *out = FCrossProduct(*a, *b);
}

inline float FVectorNorm(const fvector* v)
{
    return std::sqrt(FDotProduct(*v, *v));
}

// Returns the length of the source. A vector without length leaves the destination as it was.
inline float FVectorNormal(const fvector* source, fvector* destination)
{
    const float length = FVectorNorm(source);
    if (length != 0.0f)
        *destination = {source->x / length, source->y / length, source->z / length};
    return length;
}

inline float FDist(const fvector* p, const fvector* q)
{
    const fvector difference = *p - *q;
    return FVectorNorm(&difference);
}

// out = s * a + t * b
inline void LoadAverage(const fvector* s, const fvector* t, float a, float b, fvector* out)
{
    *out = *s * a + *t * b;
}

void     CalcAnglesFromPos(const fvector* v, float* heading, float* elevation);     // radians
uint32_t FVectorToRGB(const fvector* unit);         // 0x00RRGGBB: -1 to 1 becomes 0 to 255

// --- Planes
void MakeFPlane(FPLANE* plane, const fvector* a, const fvector* b, const fvector* c);
void MakeFPlaneFromNormal(FPLANE* plane, const fvector* normal, const fvector* point);

inline float FPlaneDistance(const FPLANE* plane, const fvector* point)
{
    return FDotProduct(plane->normal, *point) + plane->d;
}

inline bool IsBehindFPlane(const FPLANE* plane, const fvector* point, float margin)
{
    return FPlaneDistance(plane, point) < -margin;
}
