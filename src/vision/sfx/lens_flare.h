// Lens flares: definitions read from scripts, and the control that ties one to the sun of a scene.
#pragma once

#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/text.h"
#include "vuzivov/vector.h"

struct t_scene;
struct T_TEXTURE;
struct T_TEXTURE_BANK;

constexpr uint32_t MAX_GLIMMET_IMAGES = 32;

struct T_GLIMMET_IMAGE
{
    uint32_t colour;            // 0x00RRGGBB
    int32_t  alpha;             // 0 to 255
    uint16_t frame;             // picture of the bank
    uint16_t number;            // kept
    float    position;          // 0 at the sun, 0.5 in the middle of the view, 1 opposite
    float    size;              // pixels
};

struct T_GLIMMET : t_Node
{
    STRING          name;           // the node's name
    STRING          haloName;
    STRING          bankName;
    T_TEXTURE*      halo;           // may be null, as the next one
    T_TEXTURE_BANK* bank;
    float           haloRotation;   // turn of the halo over the width of the view
    float           haloSize;
    uint32_t        haloColour;     // its alpha counts
    uint32_t        imageCount;
    T_GLIMMET_IMAGE images[MAX_GLIMMET_IMAGES];
};

enum T_GLIMMET_TEST : uint16_t
{
    GLIMMET_OFF        = 0,
    GLIMMET_TEST_PIXEL = 2,         // other values: no pixel test
    GLIMMET_TEST_NONE  = 8,
};

struct T_GLIMMET_CONTROL
{
    const fvector*   sunPosition;   // on the screen, with its depth; zeros while the sun is behind the camera
    const T_GLIMMET* current;       // null: no flare
    uint32_t         colour;        // 0x00RRGGBB, tints the halo
    uint32_t         testColour;    // in which the sun was drawn
    uint16_t         sampleSize;    // pixels
    uint16_t         testMode;      // T_GLIMMET_TEST
    uint32_t         images;        // draws the images
    int32_t          visibility;    // 0 to 255
    T_TEXTURE*       target;        // "LightVisibility", released with the light
};

void       LoadGlimmets(void* application, const char* script, t_List* list);
bool       SaveGlimmets(const char* script, const t_List* list);       // as LoadGlimmets reads them
T_GLIMMET* NewGlimmet(t_List* list, const char* name);
void       DestroyGlimmet(t_Node* glimmet);     // the destructor of flare lists

int32_t    UpdateGlimmetVisibility(T_GLIMMET_CONTROL* control);
void       DisplayGlimmet(T_GLIMMET_CONTROL* control);
void       ReleaseGlimmetControl(T_GLIMMET_CONTROL* control);      // its target

// --- The flare of a scene's sun, if it has one. RenderScene does both.
void       UpdateSceneGlimmet(t_scene* scene);
void       DrawSceneGlimmet(t_scene* scene);
