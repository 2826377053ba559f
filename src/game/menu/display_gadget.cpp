/*
 * Shows a scene in a menu gadget and lets the mouse turn, zoom and pan it. The input function only
 * notes where a drag begins; the work is done as each frame is drawn, where DrawDisplay reads the
 * pointer and the buttons, turns the scene by itself if nothing is dragged, and then renders the
 * view. All the state lies in the T_3D_DISPLAY behind gadget->data, and the camera in its
 * viewport's config. A scene is attached to the viewport only while it is drawn, and the camera is
 * aimed afresh when the scene differs from aimedAt.
 */
#include "game/menu/display_gadget.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "exec/Platform/main_thread.h"
#include "game/game_base.h"
#include "game/menu/interface_draw.h"
#include "game/menu/interface_image.h"
#include "game/menu/menu_internal.h"
#include "game/menu/title_vehicle.h"
#include "intuition/window/release.h"
#include "picasso/display/clip.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw.h"
#include "picasso/raster/colour.h"
#include "picasso/texture/texture.h"
#include "vision/render/post_process.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/scene.h"
#include "vision/view/viewport.h"
#include "vuzivov/matrix.h"

constexpr float PI = std::numbers::pi_v<float>;

constexpr float FIELD_OF_VIEW = 45;             // degrees
constexpr float FIRST_YAW     = -0.9f;          // radians: from the front and the left
constexpr float USUAL_PITCH   = -0.4f;          // radians; below 0 the camera looks down
// From straight down to 10 degrees upwards.
constexpr float LOWEST_PITCH = -PI / 2, HIGHEST_PITCH = PI / 18;
constexpr float LOWEST_CAMERA = 0.2f;           // metres above the ground
constexpr float NEAREST_ZOOM = 1.2f, FARTHEST_ZOOM = 4.0f;      // times the target's radius
// Radians in 1/60 s: the usual spin makes 0.3 radians a second, a full turn in about 21 seconds;
// the fastest takes about 5.
constexpr float FIRST_SPIN = 0.0002f, USUAL_SPIN = 0.005f, FASTEST_SPIN = 0.02f;

// --- What is shown

static t_Node* ListEntryOf(const T_3D_DISPLAY* display)
{
    // The object is cast unchecked, so callers must have tested for one of the list flags first.
    const auto* list = static_cast<const t_List*>(display->object);
    return IsListEmpty(list) ? nullptr : StepListEntries(list, display->index);
}

// Null without DISPLAY_TITLE_VEHICLES too, so the functions built on it do nothing for a display
// of plain scenes.
T_TITLE_VEHICLE* Game_ShownTitleVehicle(const t_gadget* gadget)
{
    const T_3D_DISPLAY* display = DisplayOf(gadget);
    return display->flags & DISPLAY_TITLE_VEHICLES ? static_cast<T_TITLE_VEHICLE*>(ListEntryOf(display)) : nullptr;
}

static t_scene* ShownScene(const t_gadget* gadget)
{
    const T_3D_DISPLAY* display = DisplayOf(gadget);
    if (const T_TITLE_VEHICLE* title = Game_ShownTitleVehicle(gadget))
        return title->scene;
    if (display->flags & DISPLAY_SCENE_LIST)
        return static_cast<t_scene*>(ListEntryOf(display));
    return display->flags & DISPLAY_SCENE ? static_cast<t_scene*>(display->object) : nullptr;
}

// Aims at the scene's title target, or at the whole scene if it has none. The radius kept here
// also sets the limits of the mouse's zoom. With a factor of 2, a radius of 3 m and a gadget of
// 200 by 400 pixels, the distance is 2 * 3 * 2 = 12 m; a wide gadget would get 6 m.
static void SetViewTarget(T_3D_DISPLAY* display, t_scene* scene, const T_RPOS& place)
{
    T_VP_CONFIG*    config = display->view->config;
    const t_object* target = Game_FindTitleTarget(scene);
    display->aimedAt       = scene;
    display->radius        = target ? target->radius : scene->root.radius;
    if (target)
        GetObjectWorldPos(target, &config->centre);
    else
        CalcSelectionCenter(display->view);

    // The field of view is that from top to bottom: a narrow gadget needs more room.
    if (target && display->distanceFactor > 0)
        config->distance = display->distanceFactor * display->radius * std::max(static_cast<float>(place.h) / place.w, 1.0f);
    else
        FitViewPort(display->view, 0);
}

void Game_ShowTitleVehicle(t_gadget* gadget, bool withSkin)
{
    T_TITLE_VEHICLE* title = Game_ShownTitleVehicle(gadget);
    if (!title)
        return;
    Game_UpdatePlayerObjConfig(Game_LocalPlayer(), title->name, nullptr);
    if (withSkin)
        Game_ApplyPlayerSkinToTitleModel(title, Game_LocalPlayer());
}

void Game_SelectTitleVehicle(t_gadget* gadget)
{
    if (T_TITLE_VEHICLE* title = Game_ShownTitleVehicle(gadget))
        Game_LoadTitleVehicleModel(title);
    Game_ShowTitleVehicle(gadget, true);
    // A drag begun on the vehicle before must not go on turning this one; it takes a new press to
    // start another.
    DisplayOf(gadget)->drag = DRAG_NONE;
}

static void StepTitleVehicle(t_gadget* gadget, bool forward)
{
    // This also keeps out the empty list, whose count of 0 would be the divisor below.
    if (!Game_ShownTitleVehicle(gadget))
        return;
    T_3D_DISPLAY*  display = DisplayOf(gadget);
    const uint32_t count   = CountListEntries(static_cast<const t_List*>(display->object));
    // The index is unsigned, so a step back adds count - 1 instead of subtracting: from 0 of 5
    // entries, (0 + 4) % 5 gives 4, the last.
    display->index         = (display->index + (forward ? 1 : count - 1)) % count;
    Game_SelectTitleVehicle(gadget);
}

void Game_PreviousTitleVehicle(t_gadget* gadget)
{
    StepTitleVehicle(gadget, false);
}

void Game_NextTitleVehicle(t_gadget* gadget)
{
    StepTitleVehicle(gadget, true);
}

// --- The mouse

static void BeginDrag(T_3D_DISPLAY* display, T_DRAG_MODE mode, const T_MOUSE_MSG* message)
{
    // Yaw and distance are kept as they were at the press, since FollowDrag works them out from
    // the whole way since then. A click without movement has lastMove at 0 and so throws nothing.
    display->drag          = mode;
    display->press         = display->last = {message->x, message->y};
    display->lastMove      = 0;
    display->pressYaw      = display->view->config->yaw;
    display->pressDistance = display->view->config->distance;
}

static void Throw(T_3D_DISPLAY* display)
{
    // 10 pixels in the last frame give about 0.0063 radians; from 32 pixels on, FASTEST_SPIN
    // limits it. Without DISPLAY_THROW a release sets the spin to 0.
    constexpr float SPIN_A_PIXEL = 2 * PI * 0.0001f;

    // The truck follows the hand, so the camera goes the other way round.
    display->spin = display->flags & DISPLAY_THROW ? std::clamp(-display->lastMove * SPIN_A_PIXEL, -FASTEST_SPIN, FASTEST_SPIN) : 0;
}

// Returns 1 for a message it has used, 0 for others. Movement and releases aren't handled here but
// in FollowMouse.
uint32_t Game_Control3DDisplayGadget(t_Window*, t_gadget* gadget, T_MOUSE_MSG* message)
{
    T_3D_DISPLAY* display = DisplayOf(gadget);
    if (IsKeyMessage(message))
    {
        if (message->action != KEY_LEFT && message->action != KEY_RIGHT)
            return 0;
        StepTitleVehicle(gadget, message->action == KEY_RIGHT);
        return 1;
    }
    switch (message->action)
    {
    case ACT_LMOUSE_DOWN:
        BeginDrag(display, DRAG_ROTATE, message);
        return 1;
    case ACT_RMOUSE_DOWN:
        // The right button pans only if it goes down while the left one is rotating. In the other
        // order the left press replaces the zoom with a rotation.
        BeginDrag(display, display->drag == DRAG_ROTATE ? DRAG_PAN : DRAG_ZOOM, message);
        return 1;
    default:
        return 0;
    }
}

static void FollowDrag(T_3D_DISPLAY* display, T_POINT now, int32_t width)
{
    constexpr float ZOOM_A_PIXEL = 0.1f, PITCH_A_PIXEL = 0.01f, PAN_A_PIXEL = 0.01f;        // metres, radians, metres

    T_VP_CONFIG*    config = display->view->config;
    // The camera as the last drawing left it. Panning moves the centre along its first two axes,
    // against the hand, by 1 m in 100 pixels.
    const T_CAMERA& camera = display->view->context.camera;
    const bool      orbits = display->flags & DISPLAY_ORBIT;
    const float     right = now.x - display->last.x, down = now.y - display->last.y;
    if (display->drag == DRAG_ZOOM && orbits)
    {
        // Counted from the press: 20 pixels down put the camera 2 m further away, within the
        // limits.
        config->distance = std::clamp(display->pressDistance + (now.y - display->press.y) * ZOOM_A_PIXEL, display->radius * NEAREST_ZOOM,
                                      display->radius * FARTHEST_ZOOM);
    }
    else if (display->drag == DRAG_ROTATE && orbits)
    {
        // A drag across the gadget's whole width makes one full turn. The lower bound of 1 avoids
        // a division by zero.
        config->yaw   = display->pressYaw + (display->press.x - now.x) * 2 * PI / static_cast<float>(std::max(width, 1));
        // Unlike the yaw, the pitch adds up from frame to frame, so after reaching a limit it
        // turns back as soon as the hand does.
        config->pitch = std::clamp(config->pitch - down * PITCH_A_PIXEL, LOWEST_PITCH, HIGHEST_PITCH);
    }
    else if (display->drag == DRAG_PAN && (display->flags & DISPLAY_PAN))
        config->centre += (AxisOf(camera.matrix, 0) * right + AxisOf(camera.matrix, 1) * down) * -PAN_A_PIXEL;
    // A hand that rests for a frame before the release leaves 0 here, and so no spin.
    display->lastMove = static_cast<int16_t>(right);
    display->last     = now;
}

// The buttons are asked, not their releases awaited: those go to whatever has the focus by then.
static void FollowMouse(const t_Window* window, T_3D_DISPLAY* display, int32_t width)
{
    constexpr int32_t FADE_STEP = 0x10;
    // Zooming and panning both hang on the right button: letting it go ends a pan even if the left
    // one is still held. Only the end of a rotation can throw.
    if (display->drag != DRAG_NONE && !(GetMouseButtons() & (display->drag == DRAG_ROTATE ? ACT_LMOUSE_DOWN : ACT_RMOUSE_DOWN)))
    {
        if (display->drag == DRAG_ROTATE)
            Throw(display);
        display->drag = DRAG_NONE;
    }
    if (display->drag != DRAG_NONE)
        FollowDrag(display, {window->mouseX, window->mouseY}, width);
    // The alpha goes from full to nothing in 16 frames and back in as many, whatever the frames'
    // length.
    if (display->flags & DISPLAY_FADE_MENU)
        display->menuAlpha =
            static_cast<uint8_t>(std::clamp(display->menuAlpha + (display->drag == DRAG_NONE ? FADE_STEP : -FADE_STEP), 0, 0xFF));
}

// --- Drawing

static void TurnByItself(T_3D_DISPLAY* display, t_scene* scene)
{
    constexpr float FRAME = 1e6f / 60, LONGEST = 6;                     // microseconds; frames
    constexpr float PITCH_RETURN = 1.0f / 128, SPIN_RETURN = 1.0f / 256;        // of the way in a frame

    T_VP_CONFIG* config = display->view->config;
    // Motion follows time, not pictures: 33333 microseconds count as 2 frames. The limit of 6
    // keeps the scene from leaping after a long pause.
    const float  frames = std::min(static_cast<float>(MainLoop.displayFrameTime) / FRAME, LONGEST);
    if (display->flags & DISPLAY_TURNTABLE)
    {
        // This turn is written into the scene's own objects, so it stays with the scene and not
        // with the view.
        FMATRIX turn = *GetIdentityMatrix();
        FMatMakeZRot(&turn, -display->spin * frames);
        for (t_object* object : ChildrenOf(&scene->root))
            MulFMatrixRot(&turn, &object->relativeMatrix, &object->relativeMatrix);
    }
    if (!(display->flags & DISPLAY_ORBIT))
        return;
    // Kept between -PI and PI, so that the angle doesn't grow for as long as the menu is open.
    config->yaw = std::remainder(config->yaw + display->spin * frames, 2 * PI);
    if (display->autoTilt)
    {
        // Each frame goes a fraction of the way that is left: from 0.1 the pitch first moves by
        // -0.5 / 128, about -0.004. Even 6 frames at once are under a twentieth of the way, so it
        // can't overshoot. The spin keeps its direction.
        config->pitch += (USUAL_PITCH - config->pitch) * PITCH_RETURN * frames;
        display->spin += (std::copysign(USUAL_SPIN, display->spin) - display->spin) * SPIN_RETURN * frames;
    }
    if (display->zoomStep > 0)
        config->distance = std::max(config->distance - display->zoomStep * frames, display->nearestDistance);
}

static void KeepCameraAboveGround(T_VIEWPORT* view)
{
    T_VP_CONFIG* config = view->config;
    CalcViewPortCamera(view);
    if (PositionOf(view->context.camera.matrix).z >= LOWEST_CAMERA)
        return;
    // The pitch at which the camera stands just at the lowest height: with the centre at 1.2 m and
    // a distance of 5 m, asin(1 / 5), about 11.5 degrees upwards. The clamp keeps asin defined
    // when the centre is higher than the distance can make up for.
    config->pitch = std::asin(std::clamp((config->centre.z - LOWEST_CAMERA) / config->distance, -1.0f, 1.0f));
    CalcViewPortCamera(view);
}

// The same from further and further round, each picture fainter than the one before.
static void DrawTrail(T_VIEWPORT* view, const T_RPOS& place, float length, uint32_t passes)
{
    T_VP_CONFIG*   config = view->config;
    const float    yaw = config->yaw, step = std::copysign(length / static_cast<float>(passes), yaw);
    const uint32_t flags = std::exchange(config->flags, config->flags | VP_TO_TEXTURE | VP_CLEAR);
    std::swap(view->renderTexture, view->attachedTexture);      // with the first one set it wouldn't draw on the screen
    const T_CLIP   clip = ClipRectangle;
    // The picture already on the screen weighs passes + 1. With 3 passes the alphas are 3/7, 2/9
    // and 1/10, which leave the pictures with 4, 3, 2 and 1 tenths of the result.
    uint32_t       sum = passes + 1;
    for (uint32_t weight = passes; weight > 0; --weight)
    {
        config->yaw += step;
        CalcViewPortCamera(view);
        RenderViewPort(view);
        SetDepthBufferMode(DEPTH_OFF);
        ClipRectangle = clip;
        // Leaves the loop, not the function: the textures, yaw and flags must still be put back.
        if (!view->renderTexture)
            break;
        view->renderTexture->textureFlags |= TEXTURE_BLEND;
        sum += weight;
        Game_DrawImageWithin(view->renderTexture, place, WithAlpha(COLOUR_WHITE, static_cast<float>(weight) / static_cast<float>(sum)));
        // The picture has to be drawn before the next pass renders into the texture.
        FlushDrawBuffers(nullptr, nullptr, true);
    }
    std::swap(view->renderTexture, view->attachedTexture);
    config->yaw = yaw;
    config->flags = flags;
}

static void DrawView(t_gadget* gadget, t_scene* scene)
{
    T_3D_DISPLAY* display = DisplayOf(gadget);
    display->view->scene  = scene;
    Set3DContextFromRpos(&gadget->screen, &display->view->context);
    // Only for another scene, or the user's zoom and pan would be lost in each frame. It comes
    // before the ground check, which needs the centre and the distance.
    if (display->aimedAt != scene)
        SetViewTarget(display, scene, gadget->screen);
    KeepCameraAboveGround(display->view);

    const T_CLIP clip = ClipRectangle;
    FlushDrawBuffers(nullptr, nullptr, true);       // what lies below
    RenderViewPort(display->view);
    SetDepthBufferMode(DEPTH_OFF);
    ClipRectangle        = clip;
    if (display->trailPasses > 0)
        DrawTrail(display->view, gadget->screen, display->trailLength, display->trailPasses);
    display->view->scene = nullptr;                 // its owner may free it before the next frame
}

void Game_DrawStillView(t_gadget* gadget, t_scene* scene)
{
    T_3D_DISPLAY*     display = DisplayOf(gadget);
    const T_VP_CONFIG before  = *display->view->config;
    display->view->config->yaw   = FIRST_YAW;
    display->view->config->pitch = USUAL_PITCH;
    // Forces DrawView to aim at this scene. It is cleared again afterwards because the radius now
    // belongs to this scene, and the next frame must aim for its own.
    display->aimedAt             = nullptr;
    DrawView(gadget, scene);
    *display->view->config = before;
    display->aimedAt       = nullptr;
}

static void DrawDisplay(t_Window* window, t_gadget* gadget)
{
    T_3D_DISPLAY* display = DisplayOf(gadget);
    const T_RPOS& place   = gadget->screen;
    if (!(display->flags & DISPLAY_FROZEN))
        FollowMouse(window, display, place.w);
    // The flag holds for one frame; whoever wants the mouse ignored for longer has to set it each
    // time.
    display->flags &= static_cast<uint16_t>(~DISPLAY_FROZEN);

    // An empty rectangle is kept out because SetViewTarget divides by the width. The frame and the
    // after function are drawn even without a scene.
    if (t_scene* scene = ShownScene(gadget); scene && place.w > 0 && place.h > 0)
    {
        if (display->drag == DRAG_NONE && !Game_HasOption(OPTION_STILL_STAGE))
            TurnByItself(display, scene);
        DrawView(gadget, scene);
    }
    if (display->flags & DISPLAY_BLACK_FRAME)
        DrawOutLineBox(place.x, place.y, place.w, place.h, COLOUR_BLACK);
    if (display->after)
        display->after(window, gadget);
}

// --- Its life

static void FreeDisplay(t_Window* window, t_gadget* gadget)
{
    // The view goes first, as the pointer to it lies in the data freed next.
    DelViewPort(DisplayOf(gadget)->view);
    FreeTypeData(window, gadget);
}

// Returns null if the gadget, its data or its viewport can't be made. Members not named in the
// initialiser start at zero: no trail, no tilting back, and no scene aimed at, so the first
// drawing aims the camera.
t_gadget* Game_New3DDisplayGadget(t_Window* window, const T_RPOS& rect, void* object, float distanceFactor, uint32_t index, uint16_t flags,
                                  uint32_t identifier)
{
    const uint32_t passive = flags & DISPLAY_PASSIVE ? +GADGET_FLAGS_PASSIVE : 0;
    t_gadget*      gadget  = NewGadget(NewGadgetHandler(window), "3d display",
                                       {.x = rect.x, .y = rect.y, .type = GADGET_TYPE_USER, .base_height = rect.h, .base_width = rect.w,
                                        .cursor = POINTER_HAND, .item_code = identifier,
                                        .flags = GADGET_FLAGS_NEVER_CLIP | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_CURSOR | passive});
    const T_VIEWPORT_INIT init    = {.name = "3d display"};
    T_3D_DISPLAY*         display = gadget ? NewTypeData<T_3D_DISPLAY>(gadget) : nullptr;
    T_VIEWPORT*           view    = display ? NewViewPort(&init) : nullptr;
    if (!view)
    {
        // The free function isn't set yet, so FreeDisplay doesn't run for a display without a
        // view.
        RemoveGadget(window, gadget);
        return nullptr;
    }
    *display = {.object = object, .index = index, .flags = flags, .view = view, .distanceFactor = distanceFactor, .spin = FIRST_SPIN,
                .menuAlpha = 0xFF};
    view->config->clearColour = STAGE_COLOUR;
    view->config->fieldOfView = FIELD_OF_VIEW;
    view->config->yaw         = FIRST_YAW;
    view->config->pitch       = USUAL_PITCH;
    view->config->effects     = EFFECT_ANTI_ALIAS;
    view->config->lodBias     = FINEST_LEVELS;

    gadget->gadgetType = GADGET_KIND_3D_DISPLAY;
    gadget->display    = DrawDisplay;
    gadget->input      = Game_Control3DDisplayGadget;
    gadget->free       = FreeDisplay;
    return gadget;
}

void Game_Remove3DDisplayGadget(t_Window* window)
{
    // Gadgets are removed while the list is walked, hence LiveNodesOf. Those of other kinds stay.
    if (window->gadgets)
        for (t_gadget* gadget : LiveNodesOf<t_gadget>(window->gadgets->gadgets))
            if (gadget->gadgetType == GADGET_KIND_3D_DISPLAY)
                RemoveGadget(window, gadget);
}
