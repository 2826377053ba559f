/*
 * Builds small worlds from boxes, balls and computed textures; the derived scenes set their camera
 * as the last step of their constructors. The constructor of cSunnyScene runs before theirs and
 * gives the scene a background with sky and sun, which the flare scene then changes. Textures come
 * from functions that get u and v from 0 to 1 and write a colour with opacity as its fourth
 * number. A new texture brings one reference, which its first user takes over; a further user
 * needs useCount raised by one. Skid and Wait can be called again later, to add tire marks or to
 * let smoke and fire move on.
 */
#include "support/effect_scenes.h"

#include <algorithm>
#include <cstring>

#include "exec/exec_base.h"
#include "exec/memory/memory.h"
#include "picasso/picasso.h"
#include "vuzivov/matrix.h"

cSunnyScene::cSunnyScene()
{
    // The order of the scene's lights matters: the first becomes the sky light, the one after it
    // the sun. A light put in front of them would shift both roles.
    T_LIGHT* sky = FirstOf(scene->lights);
    const T_BACKGND_INIT init = {.skyLight = sky, .sunLight = NextOf(sky)};
    CreateBackGnd(scene, &init);
    scene->background->colours[BACKGND_SKY_DIFFUSE] = {};
}

// --- The road

static T_TEXTURE* MakeStripes()
{
    T_TEXTURE* texture = CreateProceduralTexture("SampleStripes", MODE_ARGB_8888, 512, 512, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // A dashed line in the middle and an unbroken one on either side, at u = 0.2 and 0.8. Ten
        // dashes fit along v, each half paint and half gap: v = 0.03 gives 0.3 and is painted, v =
        // 0.07 gives 0.7 and is not.
        const bool isLine = std::fabs(u - 0.5f) < 0.01f ? std::fmod(v * 10, 1.0f) < 0.5f : std::fabs(std::fabs(u - 0.5f) - 0.3f) < 0.008f;
        const bool isRoad = std::fabs(u - 0.5f) < 0.33f;
        *out = isLine ? T_FCOLOUR{0.9f, 0.9f, 0.85f, 1} : isRoad ? T_FCOLOUR{0.45f, 0.45f, 0.47f, 1} : T_FCOLOUR{0.35f, 0.5f, 0.25f, 1};
    }, nullptr);
    return texture;
}

static T_TEXTURE* MakeShade()
{
    T_TEXTURE* texture = CreateProceduralTexture("SampleShade", MODE_ARGB_8888, 64, 64, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // Edge is 0 in the middle and 1 at the border, measured as a square. Opacity stays at 0.8
        // up to edge = 2/3, then falls evenly to 0: at u = 0.9, v = 0.5 edge is 0.8, which leaves
        // 0.8 * 0.6 = 0.48.
        const float edge = std::max(std::fabs(u - 0.5f), std::fabs(v - 0.5f)) * 2;
        *out = {0, 0, 0, 0.8f * std::clamp((1 - edge) * 3, 0.0f, 1.0f)};
    }, nullptr);
    texture->textureFlags |= TEXTURE_ALPHA;
    return texture;
}

// Two parts: a solid one, and one with grooves.
static T_TEXTURE* MakeTread()
{
    T_TEXTURE* texture = CreateProceduralTexture("SampleTread", MODE_ARGB_8888, 64, 64, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // Across runs from 0 to 1 within each half of the texture, and the outer eighth on both
        // sides of a half fades out. The right half has four grooves: u = 0.6 gives across = 0.2
        // and a remainder of 0.8, so the opacity there is only 0.2.
        const float across = std::fmod(2 * u, 1.0f), edge = std::clamp((0.5f - std::fabs(across - 0.5f)) * 8, 0.0f, 1.0f);
        *out = {1, 1, 1, u < 0.5f || std::fmod(across * 4, 1.0f) < 0.6f ? edge : 0.2f * edge};
    }, nullptr);
    texture->textureFlags |= TEXTURE_ALPHA;
    // The cuts must meet at u = 0.5, where the pattern above changes from solid to grooved.
    for (const T_TEX_CUT& cut : {T_TEX_CUT{0, 0, 0.5f, 1}, T_TEX_CUT{0.5f, 0, 1, 1}})
        AddCutPosToTexture(texture, &cut);
    return texture;
}

static t_object* Hang(t_object* parent, t_object* child)
{
    AttachObject(parent, child);
    return child;
}

// Each point goes to the corner of a square of 16 by 16 that the signs of its x and y choose, and
// top and bottom fall into one plane. With x and y of middle between -8 and 8 the signs survive,
// so a point shared by several vertices, or a second call, ends in the same corner.
void SpreadGroundShadow(t_object* ground, const fvector& middle)
{
    for (t_vt* table : *ground->vertexTables)
    {
        table->projected = true;
        constexpr float reach = 8.0f;
        for (uint32_t i = 0; i < table->vertexCount; ++i)
        {
            T_STATIC_VERTEX& vertex = table->vertices[i];
            fvector&         place = vertex.point->position;
            place = middle + fvector{std::copysign(reach, place.x), std::copysign(reach, place.y), 0.01f};
            constexpr uint8_t black[4] = {0, 0, 0, 255};
            memcpy(vertex.colour, black, sizeof(black));
        }
        // Comes after the loop, so that the buffers are built from the moved and blackened
        // vertices.
        BuildVertexTableBuffers(table);
    }
}

cRoadScene::cRoadScene()
{
    // Centre and half height put the surface at z = 0, from which the heights of truck, wheels and
    // marks are reckoned.
    road = AddBox("Road", AddMaterial("Road", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeStripes()}}), {0, 0, -0.5f}, {20, 20, 0.5f});
    FreezeObject(road);
    T_MATERIAL* red = AddMaterial("Red", 0xFFD03020);
    T_MATERIAL* dark = AddMaterial("Dark", 0xFF404048);
    red->specularLevel = 60;
    CalcMaterialColours(red);
    UpdateMaterialStages(red);

    truck = AddBox("Truck", red, {0, 0, 1.9f}, {1.25f, 3, 0.9f}, OBJ_SPHERE_TEST | OBJ_DYNAMIC_SHADOW);
    Hang(truck, AddBox("Cab", red, {0, 2.2f, 1.2f}, {1.1f, 0.8f, 0.4f}));
    // Bit 0 of the number chooses the side, bit 1 the axle: wheel 2 stands at x = -1, y = 2.
    // Places are relative to the truck, so a wheel's lowest point is 1.9 - 1.4 - 0.5 = 0, just on
    // the road.
    for (int wheel = 0; wheel < 4; ++wheel)
        Hang(truck, AddBox("Wheel", dark, {wheel & 1 ? 1.0f : -1.0f, wheel & 2 ? 2.0f : -2.0f, -1.4f}, {0.2f, 0.5f, 0.5f}));

    // The ground under the truck lies in the world, black and as dense as the sun is strong on it.
    T_MATERIAL* shade = AddMaterial("Shadow", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeShade()}});
    SetMaterialOpacity(shade, 254);
    UpdateMaterialStages(shade);
    shade->zBias = 1;
    t_object* ground = AddBox("Shadow", shade, {0, 0, -1.89f}, {1.7f, 3.6f, 0.001f}, OBJ_DONT_CAST_SHADOW);
    Hang(truck, ground);
    SpreadGroundShadow(ground, {});
    // Bounding boxes wait until the parts hang on the truck and the shadow plane has its full
    // size; the truck's comes before the root's.
    CreateBoundingBoxObject(truck);
    CreateBoundingBoxObject(&scene->root);

    T_MATERIAL* bright = AddMaterial("Bright", 0xFFFFFFFF);
    // Reaches 25 to each side and from z = -5 to 15, so the road with its 20 to each side and the
    // truck lie inside. It must not cast a shadow, or it would darken what it encloses.
    AddBox("ShadowBox", bright, {0, 0, 5}, {25, 25, 10}, OBJ_DONT_CAST_SHADOW);
    T_MATERIAL* rubber = AddMaterial("TireMark", 0xFFFFFFFF, {{SLOT_DIFFUSE, MakeTread()}});
    SetMaterialOpacity(rubber, 254);
    UpdateMaterialStages(rubber);
    rubber->zBias = 1;
    CreateTireMarks(scene, road, rubber, 200);
    // The marks need road and the tire mark store from the call above; UpdateTireMarks follows
    // once both trails are laid.
    Skid(-1, 0.02f);
    Skid(1, 0.02f);
    UpdateTireMarks(scene);
    LookAt({-9, 12, 7}, {1, 1, 1});
}

// Lays one trail with a cursor of its own, so that it doesn't join an earlier one, and ends it
// before the cursor goes out of scope. It doesn't call UpdateTireMarks; that is left to the
// caller.
void cRoadScene::Skid(float x, float bend)
{
    constexpr float width = 0.15f;
    constexpr uint32_t colour = 0xC0181818;
    T_MARK_CURSOR  cursor = {};
    T_MARK_EMITTER wheel = {.cursor = &cursor, .object = road, .normal = {0, 0, 1}};
    for (float y = -16; y < -2; y += 0.4f)
    {
        // A parabola that meets x at y = -2, where the rear wheels stand. With x = -1 and bend =
        // 0.02 the trail starts at y = -16 with -1 + 0.02 * 196 = 2.92 and swings in to -1.
        const float at = x + bend * (y + 2) * (y + 2);
        wheel.edge = {{at - width, y, 0.005f}, {at + width, y, 0.005f}, colour, colour};
        AddTireMark(&wheel);
    }
    EndTireMark(&wheel);
}

// --- The room

// As a mirroring ball shows it: the sky above, the ground below, a cloud on the right.
static T_TEXTURE* MakeHorizon()
{
    return CreateProceduralTexture("RoomHorizon", MODE_ARGB_8888, 256, 256, [](T_FCOLOUR* out, void*, float u, float v)
    {
        // The cloud is an ellipse around u = 0.72, v = 0.3, about 0.1 to each side and 0.07 up and
        // down, so it stays clear of the ground that starts at v = 0.5.
        const float x = u - 0.72f, y = v - 0.3f;
        const bool  isCloud = x * x + 2 * y * y < 0.01f;
        *out = v > 0.5f  ? T_FCOLOUR{0.45f, 0.35f, 0.2f, 1}
               : isCloud ? T_FCOLOUR{1, 1, 1, 1}
                         : T_FCOLOUR{0.3f + 0.5f * v, 0.5f + 0.6f * v, 0.95f, 1};
    }, nullptr);
}

cMirrorScene::cMirrorScene()
{
    struct T_WALL { const char* name; uint32_t colour; fvector position, half; };
    constexpr float size = 6, thin = 0.1f;
    constexpr T_WALL walls[] = {
        {"East", 0xFFE03030, {size, 0, 0}, {thin, size, size}},  {"West", 0xFF30C040, {-size, 0, 0}, {thin, size, size}},
        {"North", 0xFF3050E0, {0, size, 0}, {size, thin, size}}, {"South", 0xFFE0D030, {0, -size, 0}, {size, thin, size}},
        {"Top", 0xFFF0F0F0, {0, 0, size}, {size, size, thin}},   {"Floor", 0xFF9018C0, {0, 0, -size}, {size, size, thin}}};
    T_TEXTURE* squares = MakeCheckerTexture("RoomSquares", 256, 6, 0xFFFFFFFF, 0xFFB0B0B0);
    for (const T_WALL& wall : walls)
    {
        // One reference for each wall's material. The one from making the texture is left over and
        // is given back after the loop.
        ++squares->useCount;
        T_MATERIAL* material = AddMaterial(wall.name, wall.colour, {{SLOT_DIFFUSE, squares}});
        SetMaterialSelfIllum(material, 120);
        AddBox(wall.name, material, wall.position, wall.half);
    }
    RemoveResource(squares);

    T_TEXTURE* sky = MakeHorizon();
    // Two chrome materials share the sky: one takes the reference from its making, the other this
    // one.
    ++sky->useCount;
    const auto addChrome = [&](const char* name)
    {
        ++_VisionBase.whiteTexture->useCount;
        T_MATERIAL* chrome = AddMaterial(name, 0xFFFFFFFF, {{SLOT_DIFFUSE, _VisionBase.whiteTexture}, {SLOT_REFLEXION, sky}});
        chrome->mixFactor = 0.9f;
        CalcMaterialColours(chrome);
        return chrome;
    };
    ball = AddBall("Ball", addChrome("Ball"), {-1.5f, 0, 0}, 1.5f, OBJ_SPHERE_TEST | OBJ_ENV_MAP | OBJ_DYNAMIC_ENV);
    plate = AddBox("Plate", addChrome("Plate"), {2, 0.5f, 0}, {1.2f, 0.05f, 1.5f}, OBJ_SPHERE_TEST | OBJ_ENV_MAP);
    LookAt({1.5f, -5.5f, 1}, {0, 0, 0});
}

// --- Smoke

static T_TEXTURE* MakePuff()
{
    T_TEXTURE* texture = CreateProceduralTexture("SamplePuff", MODE_ARGB_8888, 64, 64, [](T_FCOLOUR* out, void*, float u, float v)
    {
        const float x = 2 * u - 1, y = 2 * v - 1, inside = std::max(1 - x * x - y * y, 0.0f);
        // Cloud stays between 0 and 1. Where inside gets small near the rim, subtracting 0.4 cuts
        // the thin places to nothing and frays the edge; in the middle cloud is 0.5 and inside 1,
        // which clamps to full opacity.
        const float cloud = 0.5f + 0.25f * std::sin(11 * x + 3 * std::sin(5 * y)) * std::cos(9 * y - 2 * x) +
                            0.25f * std::sin(17 * y + 13 * x);
        const float light = 0.8f + 0.2f * cloud;
        *out = {light, light, light, inside * std::clamp(cloud + inside - 0.4f, 0.0f, 1.0f)};
    }, nullptr);
    texture->textureFlags |= TEXTURE_ALPHA;
    return texture;
}

// Fills both forms of each colour under the same index and stores the last index, not the count:
// four colours give 3. The list needs at least one colour, and no more than the arrays hold.
static void SetColours(t_Particule_base* system, std::initializer_list<uint32_t> colours)
{
    uint32_t state = 0;
    for (const uint32_t colour : colours)
    {
        system->colourWords[state] = colour;
        IntToRGBA(colour, &system->colours[state++]);
    }
    system->colourStates = static_cast<uint16_t>(colours.size() - 1);
}

cSmokeScene::cSmokeScene()
{
    AddGround();
    AddBox("Chimney", AddMaterial("Brick", 0xFFA05030), {0, 0, 1}, {0.4f, 0.4f, 1});
    // Has to agree with the 0.016 seconds that Wait counts for a period.
    _ExecBase.controlTaskPeriod = 16;
    t_List* systems = GetSceneParticleSet(scene, nullptr);
    smoke = NewParticuleBase(systems, "Smoke");
    smoke->texture = MakePuff();
    smoke->emission = {0.3f, 0, 0.9f};
    smoke->emissionSpread = {0.4f, 0.4f, 0.2f};
    smoke->startSize = 0.7f;
    smoke->endSize = 3.5f;
    smoke->particles = 3;
    smoke->randomRotation = 6;
    smoke->startRotation = smoke->endRotation = 700;
    SetColours(smoke, {0x00707070, 0x70909090, 0x48B0B0B0, 0x00D0D0D0});

    fire = NewParticuleBase(systems, "Fire");
    fire->texture = smoke->texture;
    ++fire->texture->useCount;
    fire->emission = {0, 0, 0.8f};
    fire->emissionSpread = {0.3f, 0.3f, 0.3f};
    fire->startSize = 0.7f;
    fire->endSize = 0.2f;
    fire->lifetime = 0.8f;
    fire->particles = 4;
    fire->selfIllumination = 1;
    SetParticuleBlendMode(fire, 1);
    SetColours(fire, {0x80FFC040, 0xA0FF6010, 0x00801000});
    LookAt({1, -12, 3}, {1, 0, 3});
}

// Wait(1) runs periods 0 to 62 and emits in 13 of them, 0, 5 and so on up to 60. The count starts
// anew with each call, so any wait above zero begins with a puff.
void cSmokeScene::Wait(float seconds)
{
    const fvector top = {0, 0, 2.1f}, hearth = {2.5f, 0, 0.2f};
    for (int period = 0; period * 0.016f < seconds; ++period)
    {
        if (period % 5 == 0)
        {
            EmitParticules(smoke, &top, nullptr, 0, 0);
            EmitParticules(fire, &hearth, nullptr, 0, 0);
        }
        ControlParticuleSystem(scene->particles);
    }
}

// --- The sun

static T_TEXTURE* MakeGlow(const char* name, float power, float ring)
{
    // The function captures nothing and gets these two numbers through its user pointer. They live
    // on the stack, so it may run only while CreateProceduralTexture does.
    struct T_GLOW { float power, ring; } glow = {power, ring};
    T_TEXTURE* texture = CreateProceduralTexture(name, MODE_ARGB_8888, 128, 128, [](T_FCOLOUR* out, void* user, float u, float v)
    {
        const auto* glow = static_cast<const T_GLOW*>(user);
        // Far is 0 in the middle and 1 at the nearest points of the border. A power below 1 makes
        // a full disc, a high one a small core: at far = 0.5 inside is 0.52, which gives 0.82 with
        // power 0.3 but 0.19 with 2.5.
        const float far = std::hypot(2 * u - 1, 2 * v - 1), inside = std::clamp(1.02f - far, 0.0f, 1.0f);
        // A ring around far = 0.85 that fades out 0.125 to either side; with ring = 0 there is
        // none.
        const float rim = std::max(1 - std::fabs(far - 0.85f) * 8, 0.0f) * glow->ring;
        *out = {1, 1, 1, std::clamp(std::pow(inside, glow->power) + rim, 0.0f, 1.0f)};
    }, &glow);
    texture->textureFlags |= TEXTURE_ALPHA;
    texture->alphaInUse = 1;
    return texture;
}

cFlareScene::cFlareScene()
{
    AddGround();
    post = AddBox("Post", AddMaterial("Post", 0xFF604020), {-0.8f, -6.2f, 4}, {0.4f, 0.4f, 6});
    t_backgnd* background = scene->background;
    background->mode = BACKGND_FLAT;
    background->colours[BACKGND_LEVEL] = {70, 110, 170, 255};
    background->sunTexture = MakeGlow("SampleSun", 0.3f, 0);
    ApplyLightToBackGnd(background);

    T_GLIMMET* flare = NewGlimmet(&scene->lensFlares, "Flare");
    flare->halo = MakeGlow("SampleHalo", 2.5f, 0);
    flare->haloSize = 420;
    flare->haloColour = 0xD0000000;
    const T_TEXTURE_BANK_INIT pictures = {.textureCount = 2};
    flare->bank = static_cast<T_TEXTURE_BANK*>(CreateResource(&_PicassoBase->textureBanks, "SampleFlare", &pictures, RES_OWN_NAME));
    AddTextureToBank(flare->bank, MakeGlow("SampleRing", 4, 0.5f));
    AddTextureToBank(flare->bank, MakeGlow("SampleSpot", 0.4f, 0));
    constexpr T_GLIMMET_IMAGE images[] = {{0x60A0FF, 110, 0, 0, 0.35f, 90}, {0xFFB060, 90, 1, 0, 0.6f, 40}, {0x80FF90, 80, 0, 0, 0.8f, 130},
                                          {0xC080FF, 90, 1, 0, 1.05f, 70}};
    std::copy(std::begin(images), std::end(images), flare->images);
    flare->imageCount = std::size(images);
    // Fields not named here are reset. The glimmet points at the background's own sunPosition, so
    // it sees later changes of it, and the background must outlive its use.
    background->sunLight->glimmet = {.sunPosition = &background->sunPosition, .current = flare, .colour = 0xFFF0D0, .sampleSize = 4,
                                     .testMode = GLIMMET_TEST_PIXEL, .images = 1};

    const fvector eye = {0, 0, 1.7f};
    // Looks along the sun's direction, but shifted: the target lies 0.15 lower, which puts the sun
    // above the middle of the picture.
    LookAt(eye, eye + background->sunDirection + fvector{0.12f, -0.2f, -0.15f});
}
