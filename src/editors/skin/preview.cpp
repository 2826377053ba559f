/*
 * Shows the truck in a 3D gadget and finds the skin point under the pointer. The camera is kept in
 * SkinTool->view, not in the gadget, so that it survives a change of page: PlaceSkinPreview loads
 * it before a frame, and StorePreviewView takes it back afterwards with whatever the user has
 * turned. An empty view stands for the first one, in which the display finds its own distance.
 */
#include "editors/skin/preview.h"

#include "game/menu/display_gadget.h"
#include "game/menu/title_vehicle.h"
#include "intuition/gadget/gadget_type.h"
#include "intuition/window/regions.h"
#include "intuition/window/window.h"
#include "picasso/picasso_base.h"
#include "vision/render/post_process.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/view/picking.h"
#include "vision/view/viewport.h"

t_gadget* CreateSkinPreviewGadget(t_Window* window, t_GadgetDisplay overlay)
{
    constexpr float DISTANCE = 2.1f;        // radii of the truck
    t_gadget* preview = Game_New3DDisplayGadget(window, {}, nullptr, DISTANCE, 0,
                                                DISPLAY_SCENE | DISPLAY_ORBIT | DISPLAY_PAN, ITEM_PREVIEW);
    if (!preview)
        return nullptr;
    DisplayOf(preview)->spin  = 0;
    DisplayOf(preview)->after = overlay;
    return preview;
}

void PlaceSkinPreview(t_Window* window, t_gadget* preview, const T_RPOS& place)
{
    constexpr float FIRST_YAW = -0.4f, FIRST_PITCH = -0.2f;         // radians: the left side, and some of the front

    T_3D_DISPLAY*          display = DisplayOf(preview);
    T_VP_CONFIG*           config  = display->view->config;
    const T_TITLE_VEHICLE* title   = PreviewVehicle();
    // The place is on the screen, but a gadget's rectangle counts from the window's user area: 500
    // on the screen is 480 when that area begins at 20.
    preview->base = preview->rect = AreaAt(place.x - window->user.x, place.y - window->user.y, place.w, place.h);
    display->object               = title ? title->scene : nullptr;

    // The display aims at a scene that it hasn't aimed at before.
    const T_PREVIEW_VIEW view = SkinTool->view.value_or(T_PREVIEW_VIEW{.yaw = FIRST_YAW, .pitch = FIRST_PITCH});
    // With a stored view the scene is marked as already aimed at, so the display keeps the values
    // below. Null makes it aim anew, starting from the first yaw and pitch.
    display->aimedAt          = title && SkinTool->view ? title->scene : nullptr;
    display->radius           = view.radius;
    config->centre            = view.centre;
    config->yaw               = view.yaw;
    config->pitch             = view.pitch;
    config->distance          = view.distance;

    // Without a graphics card, smooth edges take half of a frame's time: they wait until the hand lets go.
    config->effects = _PicassoBase->drawsInSoftware && GetMouseButtons() ? 0 : +EFFECT_ANTI_ALIAS;
}

void StorePreviewView(const t_gadget* preview)
{
    const T_3D_DISPLAY* display = DisplayOf(preview);
    const T_VP_CONFIG*  config  = display->view->config;
    // Until the display has aimed, its camera holds nothing worth keeping.
    if (display->aimedAt)
        SkinTool->view = {config->centre, config->yaw, config->pitch, config->distance, display->radius};
}

void ResetPreviewView()
{
    // The next PlaceSkinPreview finds no view and has the display aim again.
    SkinTool->view.reset();
}

T_SKIN_PICK PickSkinPoint(const t_gadget* preview, int16_t x, int16_t y)
{
    const T_3D_DISPLAY* display = preview ? DisplayOf(preview) : nullptr;
    T_COLSCAN_INFO      hit     = {.x = x, .y = y, .mode = PICK_TRIANGLES, .flagsMask = OBJ_RENDER, .flagsValue = OBJ_RENDER};
    // The tests run from left to right, and the later ones need the earlier: no display, not aimed
    // yet, pointer outside the gadget, no triangle hit. Each gives an empty pick.
    if (!display || !display->aimedAt || !PointBoxColl(&preview->screen, x, y)
        || !GetObjectUnderPoint(&hit, static_cast<t_scene*>(display->object), &display->view->context))
        return {};
    const T_MATERIAL* material = hit.vertexTable->material;
    // A part that doesn't wear the skin's picture, such as one with its own texture, still reports
    // its material, but no point.
    if (!material || material->slots[SLOT_DIFFUSE] != SkinTool->composer->Picture())
        return {material, {}};
    // Texture coordinates become skin coordinates: a u of 0.5 is the middle of SKIN_SIDE.
    return {material, fvector2{hit.u * SKIN_SIDE, hit.v * SKIN_SIDE}};
}
