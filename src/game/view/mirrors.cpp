// What a truck's mirrors show. A camera of the truck's scene, whose name begins with "Mirror", stands at each glass and looks back.
#include <utility>

#include "game/game_base.h"
#include "game/skin/skin_set.h"
#include "game/view/view_internal.h"
#include "picasso/texture/texture.h"
#include "picasso/texture/texture_convert.h"
#include "vehicles/car.h"
#include "vision/render/render.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// All glasses share one picture, since a driver sees one at a time. Null while none is in sight.
static const T_3D_CONTEXT* FindMirrorInSight(T_XGAME_HANDLER* view)
{
    constexpr float glassRadius = 0.25f;
    SetActive3DContext(&view->context);
    for (const T_3D_CONTEXT* mirror : CamerasNamed(view->car->displayScene, "Mirror"))
    {
        const fvector place = MovePoint(view->car->model->relativeMatrix, PositionOf(mirror->camera.matrix));
        if (SphereTouchesFrustum(&view->context.camera, &place, glassRadius))
            return mirror;
    }
    return nullptr;
}

static void DrawMirror(const T_XGAME_HANDLER* view, const T_3D_CONTEXT* mirror)
{
    constexpr int16_t coarse = 2;       // levels of detail: the picture is small
    constexpr float   farthest = 300.0f;
    const T_RECT      whole = {0, 0, static_cast<int16_t>(view->mirror->width), static_cast<int16_t>(view->mirror->height)};
    T_3D_CONTEXT      context = {};
    SetDefault3DContext(&context);
    Set3DContextFromRect(&whole, &context);
    context.contextFlags = 0;
    context.camera.fieldOfView = mirror->camera.fieldOfView;
    context.camera.farZ = farthest;
    MulFMatrix(&view->car->model->relativeMatrix, &mirror->camera.matrix, &context.camera.matrix);

    const int16_t lodBias = std::exchange(_VisionBase.lodBias, coarse);
    RenderScene(_GameBase.level.scene, &context, 0, view->mirror);
    _VisionBase.lodBias = lodBias;
}

cMirrorPicture::cMirrorPicture(T_XGAME_HANDLER* view, const T_PLAYER* player)
{
    constexpr uint32_t width = 160, height = 352;
    if (!IsInsideCar(view) || !(view->car->flags & DYNOBJ_MIRROR) || !(player->graphics.flags & GRAPHICS_MIRRORS))
        return;
    const T_3D_CONTEXT* mirror = FindMirrorInSight(view);
    if (!mirror)
        return;
    if (!view->mirror)
        view->mirror = CreateScreenTexture("Mirror", TEXTURE_RENDER_TARGET | TEXTURE_LINEAR, MODE_ARGB_8888, width, height, 1);
    if (!view->mirror)
        return;

    // A mirror costs a good part of a view, so each second frame must do.
    view->isMirrorFresh = !view->isMirrorFresh && !view->isCut;
    if (!view->isMirrorFresh)
        DrawMirror(view, mirror);
    m_glass = FindModelMaterial(view->car->model, "Mirror");
    if (!m_glass)
        return;
    constexpr T_FCOLOUR asDrawn = {0.85f, 0.85f, 0.85f, 0};
    m_usual      = std::exchange(m_glass->stages[0], view->mirror);
    m_usualLight = std::exchange(m_glass->ambient, asDrawn);
    CalcMaterialColours(m_glass);
}

cMirrorPicture::~cMirrorPicture()
{
    if (!m_glass)
        return;
    m_glass->stages[0] = m_usual;
    m_glass->ambient   = m_usualLight;
    CalcMaterialColours(m_glass);
}
