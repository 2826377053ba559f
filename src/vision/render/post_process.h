// Post-processing: bloom, depth of field, motion blur, ambient occlusion and anti-aliasing of one view, by passes of
// fragment programs over textures. Only at program level 2. Around a scene's drawing:
//
//     if (BeginPostProcessing(&_VisionBase.postProcess, context)) ... draw ...; ApplyPostProcessing; EndPostProcessing
#pragma once

#include <cstdint>

struct T_3D_CONTEXT;
struct T_PROGRAM_RESOURCE;
struct T_TEXTURE;

enum T_EFFECTS : uint32_t
{
    EFFECT_BLOOM             = 0x1,
    EFFECT_DEPTH_OF_FIELD    = 0x2,
    EFFECT_MOTION_BLUR       = 0x4,
    EFFECT_AMBIENT_OCCLUSION = 0x8,
    EFFECT_ANTI_ALIAS        = 0x10,
};

struct T_DEPTH_OF_FIELD
{
    float focus;            // metres
    float nearLimit;        // all between these two is sharp
    float farLimit;
    float factor;
    float aperture;         // f-number
    float focalLength;      // metres
};

struct T_BLOOM
{
    float intensity;
    float sky;              // also how much the background's sky shines by itself
    float environment;
    float brightPass;       // level from which a pixel glows
};

enum T_POST_PROGRAM : uint32_t
{
    POST_FILTER, POST_BRIGHT_PASS, POST_DOWN_SAMPLING, POST_HORIZONTAL_BLUR, POST_VERTICAL_BLUR, POST_MOTION_BLUR, POST_POISSON,
    POST_FOCUS, POST_AMBIENT_OCCLUSION, POST_SHADE, POST_ANTI_ALIAS, POST_PROGRAMS,
};

enum T_POST_TARGET : uint32_t
{
    TARGET_SCENE, TARGET_DEPTH, TARGET_MOTION, TARGET_BRIGHT_PASS, TARGET_DOWN_SAMPLING, TARGET_HORIZONTAL_BLUR, TARGET_VERTICAL_BLUR,
    TARGET_DOF_DOWN_SAMPLING, TARGET_DOF_HORIZONTAL_BLUR, TARGET_DOF_VERTICAL_BLUR, TARGET_DOF_DISC, TARGET_LIGHT,
    TARGET_FINAL, POST_TARGETS,
};

struct T_POST_PROCESS
{
    uint32_t            effects;            // T_EFFECTS
    uint32_t            clearColour;        // 0xAARRGGBB, behind scenes without a background
    T_BLOOM             bloom;
    float               motionBlurStrength;
    T_PROGRAM_RESOURCE* programs[POST_PROGRAMS];
    T_TEXTURE*          targets[POST_TARGETS];
    uint32_t            idle[POST_TARGETS]; // views drawn since each was needed
    uint32_t            width, height;      // of the screen that they fit
    T_3D_CONTEXT*       context;            // being post-processed
};

bool InitPostProcessing(T_POST_PROCESS* post);      // false when it is not available
void KillPostProcessing(T_POST_PROCESS* post);
bool BeginPostProcessing(T_POST_PROCESS* post, T_3D_CONTEXT* context);     // true: the scene is now drawn into its targets
bool ApplyPostProcessing(T_POST_PROCESS* post);
bool EndPostProcessing(T_POST_PROCESS* post);       // draws the picture into the context's viewport

void SetBloomParams(T_POST_PROCESS* post, float intensity, float sky, float environment, float brightPass);
void SetDepthOfField(T_DEPTH_OF_FIELD* block, float distance, float aperture, float fieldOfView);      // radians
void InitDepthOfFieldBlock(T_DEPTH_OF_FIELD* block);
