/*
 * Draws a player's truck alone into a view of its own, shrinks and compresses the result, and
 * keeps it as a texture with the player. Game_TakeSnapshot leads through the steps: the view is
 * placed, the scene is cleared of everything else while two passes render, and the picture is read
 * back as DXT5 bytes. Game_SetSnapshot stores such bytes from any caller, so a picture can also be
 * set without drawing. Storing a new picture drops the one before it.
 */
#include "game/level/car_snapshot.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "game/game_base.h"
#include "picasso/card_options.h"
#include "picasso/display/frame.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/dxt.h"
#include "picasso/raster/raster.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"
#include "vehicles/car.h"
#include "vision/render/background.h"
#include "vision/scene/light.h"
#include "vision/scene/lod_bias.h"
#include "vision/scene/scene.h"
#include "vision/view/viewport.h"

// --- Drawing

namespace
{
// While it lives, an object has its scene to itself, and the sun shines from where it is seen.
class cAloneInScene
{
public:
    // The background is taken from the scene first, and the sun is then reached through the
    // member, as the scene no longer has it. Objects that were hidden already aren't noted, so the
    // destructor doesn't show them by mistake.
    cAloneInScene(t_scene* scene, const t_object* shown, const fvector& sight)
        : m_scene(scene), m_background(std::exchange(scene->background, nullptr))
    {
        if (T_LIGHT* sun = Sun())
            m_sunDirection = std::exchange(sun->direction, sight);
        for (t_object* object : ChildrenOf(&scene->root))
            if (object != shown && !(object->objectFlags & OBJ_HIDDEN))
            {
                HideObject(object);
                m_hidden.push_back(object);
            }
    }
    ~cAloneInScene()
    {
        for (t_object* object : m_hidden)
            ShowObject(object);
        if (T_LIGHT* sun = Sun())
            sun->direction = m_sunDirection;
        m_scene->background = m_background;
    }
    // A copy would put everything back twice, the first time too early.
    cAloneInScene(const cAloneInScene&) = delete;
    cAloneInScene& operator=(const cAloneInScene&) = delete;

private:
    T_LIGHT* Sun() const { return m_background ? m_background->sunLight : nullptr; }

    t_scene*               m_scene;
    t_backgnd*             m_background;
    fvector                m_sunDirection;
    std::vector<t_object*> m_hidden;
};
}

// From its left front, where the truck's side and face show. The view draws larger than the picture is: the average of
// several pixels has smooth edges.
static T_VIEWPORT* NewViewOf(t_scene* scene, const t_object* model)
{
    constexpr int16_t     drawn = 4;        // pixels to each side of one of the picture's
    constexpr float       fromFront = -0.9f, down = -0.12f, fieldOfView = 25.0f;    // radians, radians, degrees
    constexpr float       distance = 1.45f, sinking = 0.05f;        // radii of the truck: it just fills the picture
    // Four times the size in both directions: 16 drawn pixels make one of the picture.
    const T_RPOS          place = {0, 0, SNAPSHOT_WIDTH * drawn, SNAPSHOT_HEIGHT * drawn};
    const T_VIEWPORT_INIT init = {.scene = scene, .name = "SnapShot view"};
    T_VIEWPORT*           view = NewViewPort(&init);
    if (!view)
        return nullptr;
    const fvector& side = AxisOf(model->relativeMatrix, 0);
    view->config->flags |= VP_TO_TEXTURE | VP_CLEAR;
    view->config->clearColour = 0;
    view->config->fieldOfView = fieldOfView;
    // Measured from the truck's side axis, so the picture is the same whichever way the truck
    // stands. A side along x gives -0.9; along y it gives 1.57 - 0.9 = 0.67.
    view->config->yaw = fromFront + std::atan2(side.y, side.x);
    view->config->pitch = down;
    view->config->lodBias = FINEST_LEVELS;
    // Lowered in the truck's own coordinates before it is moved into the scene. With a radius of 4
    // the camera looks 0.2 below the centre, from 5.8 away.
    view->config->centre = MovePoint(model->relativeMatrix, model->centre.position - fvector{0, 0, sinking * model->radius});
    view->config->distance = distance * model->radius;
    Set3DContextFromRpos(&place, &view->context);
    // Needs the settings and the context above. Game_TakeSnapshot reads the direction of sight
    // from the camera matrix afterwards.
    CalcViewPortCamera(view);
    return view;
}

// False when nothing was drawn, as without a display.
static bool ReadPicture(T_VIEWPORT* view, std::array<uint8_t, SNAPSHOT_SIZE>* pixels)
{
    T_TEXTURE* drawn = view->renderTexture;
    T_RASTER   small{};
    if (!drawn || !ReadTextureToRaster(drawn) || !AllocRaster(&small, MODE_ARGB_8888, SNAPSHOT_WIDTH, SNAPSHOT_HEIGHT))
        return false;
    // Only borrows the texture's pixels, so just the small raster is freed below.
    T_RASTER large = {.data = drawn->data, .size = drawn->dataSize, .width = drawn->width, .height = drawn->height,
                      .mode = static_cast<uint16_t>(drawn->mode)};
    ReduceRasterBilin(&large, &small);
    // The view is cleared to 0, so a pixel with any alpha in its top byte was drawn. A picture
    // without one counts as not done.
    const auto isCovered = [](uint32_t pixel) { return pixel >> 24 != 0; };
    const std::span picture(reinterpret_cast<const uint32_t*>(small.data), size_t{SNAPSHOT_WIDTH} * SNAPSHOT_HEIGHT);
    const bool isDone = std::ranges::any_of(picture, isCovered) &&
                        CompressRasterToDXT(small.data, pixels->data(), MODE_DXT5, SNAPSHOT_WIDTH, SNAPSHOT_HEIGHT);
    FreeRaster(&small);
    return isDone;
}

void Game_TakeSnapshot(T_PLAYER* player)
{
    t_scene* scene = _GameBase.level.scene;
    // BeginScene must stay the last condition: once it has succeeded, the way down has to reach
    // EndScene.
    if (!player->car || _PicassoBase->skipDrawing || !BeginScene())
        return;
    T_TIMEUNIT watch{};
    StartTimeUnit(&watch);

    std::array<uint8_t, SNAPSHOT_SIZE> pixels;
    if (T_VIEWPORT* view = NewViewOf(scene, player->car->model))
    {
        // Made after the view, whose camera gives the direction for the sun, and alive through
        // both passes. The scene is whole again at the end of this block, before EndScene.
        const cAloneInScene alone(scene, player->car->model, AxisOf(view->context.camera.matrix, 2));
        RenderViewPort(view);
        RenderViewPortAlpha(view);
        if (ReadPicture(view, &pixels))
            Game_SetSnapshot(player, pixels);
        DelViewPort(view);
    }
    EndScene();
    myprintf(3, "Snapshot time : %u ms", StopTimeUnit(&watch) / 1000);
}

// --- The picture

void Game_SetSnapshot(T_PLAYER* player, std::span<const uint8_t, SNAPSHOT_SIZE> pixels)
{
    T_TEXTURE_INIT init = {.flags = TEXTURE_LINEAR | TEXTURE_ALPHA, .addressU = ADDRESS_CLAMP, .addressV = ADDRESS_CLAMP,
                           .mode = MODE_DXT5, .scale = 1.0f};
    CalcMipLevels(&init, SNAPSHOT_WIDTH, SNAPSHOT_HEIGHT, 1);
    // The texture gets memory of its own, since the caller's bytes may be a local array, as in
    // Game_TakeSnapshot. If there is none, the player keeps the old picture, which is freed only
    // after the copy.
    init.data = static_cast<uint8_t*>(AllocMem(SNAPSHOT_SIZE));
    if (!init.data)
        return;
    CopyMem(pixels.data(), init.data, SNAPSHOT_SIZE);
    Game_FreeSnapshot(player);
    auto* picture = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, "SnapShot", &init, RES_OWN_NAME | RES_ON_CARD));
    player->snapshot = ActivateResource(picture) ? picture : nullptr;
}

// Empty without a picture. The bytes still belong to the texture, so the span is good only until
// the snapshot is freed or replaced.
std::span<const uint8_t> Game_GetSnapshot(const T_PLAYER* player)
{
    const T_TEXTURE* picture = player->snapshot;
    return picture && picture->data ? std::span<const uint8_t>(picture->data, picture->dataSize) : std::span<const uint8_t>();
}

void Game_FreeSnapshot(T_PLAYER* player)
{
    // The pointer is cleared as it is handed over, so a second call finds nothing to remove.
    if (player->snapshot)
        RemoveResource(std::exchange(player->snapshot, nullptr));
}
