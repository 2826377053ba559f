// Lights as resources, and what the programs and the card get of them.
#include "vision/scene/light.h"

#include <algorithm>
#include <numbers>

#include "exec/memory/memory.h"
#include "picasso/display/program_resource.h"
#include "picasso/display/render_state.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/file/scene_chunks.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Registers lights as a resource type whose handler allocates, fills and frees them, and hands a
// scene's lights on in two ways. Programs get the first two of the list as constants, so there the
// order of the list decides which is sky and which is sun. Fixed-function drawing gets numbered
// card lights instead and knows the sky light by its name. A light with LIGHT_DARK keeps its place
// in the list on both ways. RestoreSceneLights has to follow SetupSceneLights, which switches off
// just the dark lights that it meets.
constexpr float    USUAL_PARAMETER = 10.0f;
constexpr float    USUAL_RANGE = 1.0e6f;
constexpr uint32_t PROGRAM_LIGHTS = 2;      // sky and sun

T_FCOLOUR SkyLightColour;

// --- The resource type

void SetDefaultLight(T_LIGHT* light)
{
    constexpr float pi = std::numbers::pi_v<float>;
    FMATRIX way = *GetIdentityMatrix();
    FMatMakeZYXRot(&way, 0.0f, pi / 4.0f, pi);
    light->type = LIGHT_DIRECTIONAL;
    light->diffuse = light->specular = {1.0f, 1.0f, 1.0f, 1.0f};
    light->direction = {way.m[0], way.m[4], way.m[8]};
    light->position = light->direction * 2.0f;
    light->parameter = USUAL_PARAMETER;
}

static void InitLight(T_LIGHT* light, const T_LIGHT_INIT* init)
{
    SetDefaultCamera(&light->camera);
    if (init)
    {
        light->type = init->type;
        light->position = init->position;
        light->direction = init->direction;
        light->diffuse = light->specular = light->ambient = init->colour;
        light->parameter = init->parameter;
    }
    else
    {
        SetDefaultLight(light);
    }
    // The position goes in before the aiming, because the target is a point, one direction vector
    // ahead of the light.
    PositionOf(light->camera.matrix) = light->position;
    const fvector target = light->position + light->direction;
    AimFTarget(&light->camera.matrix, &target);
    light->range = USUAL_RANGE;
    light->falloff = 1.0f;
    // Sets the linear term alone. With the other two at 0, the brightness falls as 1 / d: a
    // quarter at 4 metres.
    light->attenuation[1] = 1.0f;
    InitList(&light->subResources, "Children", nullptr, RESOURCE_LIGHT);
}

static void FreeLight(T_LIGHT* light)
{
    // The global pointer must not outlive the record. The glimmet control and the texture's use
    // are given back while the record can still be read; the record itself goes last.
    if (_VisionBase.light == light)
        _VisionBase.light = nullptr;
    ReleaseGlimmetControl(&light->glimmet);
    if (light->texture)
        RemoveResource(light->texture);
    FreeSceneItem(light);
}

static uintptr_t LightCommand(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_LIGHT>());
    case HANDLER_INIT:
        InitLight(reinterpret_cast<T_LIGHT*>(args->object), reinterpret_cast<const T_LIGHT_INIT*>(args->value));
        return args->object;
    // Here the light comes in args->value, whereas HANDLER_INIT has it in args->object and uses
    // args->value for the optional T_LIGHT_INIT.
    case RESOURCE_COMMAND_FREE:
        FreeLight(reinterpret_cast<T_LIGHT*>(args->value));
        return 0;
    default:
        return 0;
    }
}

void InitLights()
{
    const T_RESOURCEH_INIT init = {.type = RESOURCE_LIGHT, .version = 1, .tag = CHUNK_SCENE_FILE, .command = LightCommand, .name = "Lights",
                                   .folder = "Resources\\Scenes\\", .extension = ".3ds", .priority = -3};
    NewResourceHandler(&init);
}

void KillLights()
{
    DelResourceHandler(RESOURCE_LIGHT);
}

void SetCameraFromLight(T_CAMERA* camera, const T_LIGHT* light)
{
    // Steps back by nearZ so that the near plane passes through the light, given a direction of
    // length 1. With nearZ 0.5, a light at the origin and direction (0, 0, -1), the camera stands
    // at (0, 0, 0.5) and its near plane lies at z = 0.
    PositionOf(camera->matrix) = light->position - light->direction * camera->nearZ;
    const fvector target = light->position + light->direction;
    AimFTarget(&camera->matrix, &target);
}

// --- For the programs

static const T_LIGHT* ShiningLight(const T_LIGHT* light)
{
    // A missing light and a dark one both come out as null, so callers need one test for the two.
    return light && !(light->type & LIGHT_DARK) ? light : nullptr;
}

void SetLightConstants(const t_scene* scene)
{
    // Light 0 takes vertex registers 30 and 31, light 1 takes 37 and 38; in the fragment program
    // the colours go to 5 and 6, the directions to 8 and 9.
    constexpr uint32_t vertexRegister = 30, vertexStep = 7, colourRegister = 5, directionRegister = 8;
    const T_LIGHT* light = FirstOf(scene->lights);
    // Once the list ends the pointer stays null and the loop goes on, so black and a range of 0
    // overwrite what an earlier scene left in the registers.
    for (uint32_t n = 0; n < PROGRAM_LIGHTS; ++n, light = light ? NextOf(light) : nullptr)
    {
        const T_LIGHT*  shining = ShiningLight(light);
        const T_FCOLOUR colour = shining ? shining->diffuse : T_FCOLOUR{0.0f, 0.0f, 0.0f, 1.0f};
        const fvector   way = shining ? shining->direction : fvector{};
        const float     direction[4] = {way.x, way.y, way.z, shining ? shining->range : 0.0f};
        SetVertexProgramConstants(vertexRegister + n * vertexStep, direction, 1);
        SetVertexProgramConstants(vertexRegister + 1 + n * vertexStep, &colour.r, 1);
        SetFragmentProgramConstants(colourRegister + n, &colour.r, 1);
        SetFragmentProgramConstants(directionRegister + n, direction, 1);
    }
}

static T_FCOLOUR Product(const T_FCOLOUR& a, const T_FCOLOUR& b, float fourth)
{
    return {a.r * b.r, a.g * b.g, a.b * b.b, fourth};
}

void SetMaterialLightConstants(const T_MATERIAL* material, const T_PROGRAM_RESOURCE* program)
{
    constexpr T_FCOLOUR dark = {0.0f, 0.0f, 0.0f, 1.0f};
    const T_LIGHT*  first = _VisionBase.scene ? FirstOf(_VisionBase.scene->lights) : nullptr;
    // A lone light serves as both sky and sun.
    const T_LIGHT*  second = first && NextOf(first) ? NextOf(first) : first;
    const T_FCOLOUR sky = first ? first->diffuse : dark, sun = second ? second->diffuse : dark;
    // Amounts are stored around 100: 150 gives a bump of 0.5, 100 gives 0 and 60 gives -0.4.
    const float     bump = (material->amounts[SLOT_BUMP] - BUMP_AMOUNT_NONE) * 0.01f;

    T_FCOLOUR skyColour = ShiningLight(first) ? sky : dark;
    skyColour.a = material->specularLevel * 0.0025f;
    const T_FCOLOUR inputs[] = {
        material->ambient,
        material->diffuse,
        second ? Product(material->scaledSpecular, sun, material->mixFactor) : material->scaledSpecular,
        Product(material->diffuse, sky, material->glossiness * 0.5f),
        {bump, 0.0f, 0.0f, bump},
        skyColour,
        ShiningLight(second) ? sun : dark,
    };
    // The order of inputs is the index into constantMap, so both have to change together. An entry
    // is the register plus one; 0 means that the program has no place for that input, which is
    // then skipped.
    for (size_t input = 0; input < std::size(inputs); ++input)
        if (const uint32_t place = program->built.constantMap[input])
            SetFragmentProgramConstants(place - 1, &inputs[input].r, 1);
}

// --- For fixed-function drawing

static T_CARD_LIGHT MakeCardLight(const T_LIGHT* light, float diffuse, float specular)
{
    const T_FCOLOUR& colour = light->diffuse;
    const fvector   &position = light->position, &direction = light->direction;
    return {.type = light->type,
            .diffuse = {colour.r * diffuse, colour.g * diffuse, colour.b * diffuse, colour.a},
            .specular = {specular, specular, specular, specular},
            .ambient = {light->ambient.r, light->ambient.g, light->ambient.b, light->ambient.a},
            .position = {position.x, position.y, position.z},
            .direction = {direction.x, direction.y, direction.z},
            .range = light->range,
            .falloff = light->falloff,
            .attenuation = {light->attenuation[0], light->attenuation[1], light->attenuation[2]},
            .innerCone = light->innerCone,
            .outerCone = light->outerCone};
}

void SetupSceneLights(const t_scene* scene)
{
    constexpr float skyShare = 0.6f;        // the rest of the sky's light comes as ambient colour
    uint32_t number = 0;
    for (const T_LIGHT* light : scene->lights)
    {
        if (number == CARD_LIGHTS)
            return;
        const bool isSky = CompareNoCase(light->name, "SkyLight") == 0;
        if (isSky && ShiningLight(light))
            SkyLightColour = light->diffuse;
        // The sky light gives 0.6 of its diffuse colour and no highlight: a red of 0.5 goes out as
        // 0.3. Alpha is not scaled.
        const T_CARD_LIGHT card = MakeCardLight(light, isSky ? skyShare : 1.0f, isSky ? 0.0f : 1.0f);
        // A dark light still uses up a number but is just switched off; its type word with
        // LIGHT_DARK in it does not reach the card.
        if (ShiningLight(light))
            SetLight(number, &card);
        EnableLight(number++, ShiningLight(light));
    }
}

void RestoreSceneLights()
{
    // Goes through the card's whole range and not the scene's count, so a following scene with
    // fewer lights does not inherit lit numbers from this one.
    for (uint32_t number = 0; number < CARD_LIGHTS; ++number)
        EnableLight(number, false);
}
