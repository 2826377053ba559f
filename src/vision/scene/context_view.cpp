// The matrices and planes of a camera's view.
#include <cmath>
#include <numbers>

#include "vision/scene/context.h"
#include "vuzivov/matrix.h"

// Width by height of the viewport, 2 for 1024 by 512. The two y edges must differ, since their
// distance is the divisor.
static float AspectOf(const T_CAMERA* camera)
{
    return static_cast<float>(camera->viewport.x1 - camera->viewport.x0) / static_cast<float>(camera->viewport.y1 - camera->viewport.y0);
}

static float FieldOfViewOf(const T_CAMERA* camera)
{
    return camera->fieldOfView * std::numbers::pi_v<float> / 180.0f;
}

void Calc3DContextView(T_CAMERA* camera, FMATRIX* out)
{
    // The short inverse for a rotation with a position: the camera's matrix must be free of scale.
    // The result is also kept in the camera, which is why callers can't pass a const one.
    InverseRigidFMatrix(&camera->matrix, &camera->view);
    *out = camera->view;
}

void Calc3DContextProjection(const T_CAMERA* camera, FMATRIX* out)
{
    // A field of view of exactly 0 selects the parallel view. Its width follows from the height:
    // 10 metres at an aspect of 2 are 20 metres wide.
    if (camera->fieldOfView != 0.0f)
        MakePerspectiveProjection(out, FieldOfViewOf(camera), AspectOf(camera), camera->nearZ, camera->farZ);
    else
        MakeOrthoProjection(out, camera->height * AspectOf(camera), camera->height, camera->nearZ, camera->farZ);
}

void Calc3DContextViewProjection(T_CAMERA* camera, FMATRIX* out)
{
    FMATRIX view, projection;
    Calc3DContextView(camera, &view);
    Calc3DContextProjection(camera, &projection);
    // The same change of sign as in SetActive3DContext, so that a matrix kept from here can be
    // compared with ViewState.viewProjection.
    projection.m[5] = -projection.m[5];
    MulFMatrix(&projection, &view, out);
}

void Calc3DContextPosition(T_3D_CONTEXT* context)
{
    Calc3DContextViewProjection(&context->camera, &context->lastViewProjection);
    context->motionBlurScale = 0.0f;
}

// --- The planes of the view

// A side of a perspective view passes through the eye and leans outwards by the slope.
static void SetSlopingPlane(FPLANE* plane, const T_CAMERA* camera, const fvector& inwards, float slope)
{
    // With a slope of 1, a field of view of 90 degrees, the right plane's normal is forward plus
    // left. A point 10 ahead and 10 to the right then lies exactly on the plane.
    fvector normal = AxisOf(camera->matrix, 2) * slope + inwards;
    FVectorNormal(&normal, &normal);
    MakeFPlaneFromNormal(plane, &normal, &PositionOf(camera->matrix));
}

static void SetParallelPlane(FPLANE* plane, const T_CAMERA* camera, const fvector& inwards, float distance)
{
    // The plane lies against its inward normal by the distance: the right one has its normal to
    // the left and stands to the right of the camera.
    const fvector point = PositionOf(camera->matrix) - inwards * distance;
    MakeFPlaneFromNormal(plane, &inwards, &point);
}

// Works from the camera's matrix and viewport, not from the view matrix. The planes are stored, so
// they have to be calculated again when the camera moves or its lens or viewport changes.
void CalcFrustumPlanes(T_CAMERA* camera)
{
    const fvector x = AxisOf(camera->matrix, 0), y = AxisOf(camera->matrix, 1), z = AxisOf(camera->matrix, 2);
    const bool    isPerspective = camera->fieldOfView != 0.0f;
    // A slope for a perspective view but half the height in metres for a parallel one; the
    // function chosen below takes the matching meaning.
    const float   high = isPerspective ? std::tan(FieldOfViewOf(camera) / 2.0f) : camera->height / 2.0f;
    const float   wide = high * AspectOf(camera);
    const auto    setSide = isPerspective ? SetSlopingPlane : SetParallelPlane;
    setSide(&camera->planes[PLANE_RIGHT], camera, -x, wide);
    setSide(&camera->planes[PLANE_LEFT], camera, x, wide);
    setSide(&camera->planes[PLANE_BOTTOM], camera, -y, high);
    setSide(&camera->planes[PLANE_TOP], camera, y, high);
    // The near plane faces forward and lies ahead of the camera, hence the negative distance. The
    // far plane faces back, so its distance is positive.
    SetParallelPlane(&camera->planes[PLANE_NEAR], camera, z, -camera->nearZ);
    SetParallelPlane(&camera->planes[PLANE_FAR], camera, -z, camera->farZ);
}

uint32_t SphereInFrustum(const T_CAMERA* camera, const fvector* centre, float radius)
{
    struct T_SIDE { T_VIEW_PLANE plane; uint32_t code; };
    constexpr T_SIDE sides[] = {{PLANE_FAR, VISIBILITY_FAR}, {PLANE_NEAR, VISIBILITY_NEAR}, {PLANE_RIGHT, VISIBILITY_RIGHT},
                                {PLANE_LEFT, VISIBILITY_LEFT}, {PLANE_BOTTOM, VISIBILITY_BOTTOM}, {PLANE_TOP, VISIBILITY_TOP}};
    uint32_t code = VISIBILITY_INSIDE;
    for (const T_SIDE& side : sides)
    {
        const float distance = FPlaneDistance(&camera->planes[side.plane], centre);
        // Wholly behind one plane is enough to be out of view. For a radius of 2, a distance of -3
        // ends here, 1 adds the plane's bit and 5 adds nothing. Near a corner, a sphere outside
        // the view can still pass, as each plane is tested alone.
        if (distance < -radius)
            return VISIBILITY_INVISIBLE;
        if (distance <= radius)
            code |= side.code;
    }
    return code;
}

bool SphereTouchesFrustum(const T_CAMERA* camera, const fvector* centre, float radius)
{
    return SphereInFrustum(camera, centre, radius) != VISIBILITY_INVISIBLE;
}
