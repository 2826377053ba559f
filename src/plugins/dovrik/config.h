// What the scene tool keeps from one session to the next.
#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>

#include "vision/view/viewport.h"

enum T_WORLD_FLAGS : uint32_t
{
    WORLD_SELECTED_LIGHTS = 0x4000,         // only the lights of the mask shine
    WORLD_AXES            = 0x10000,
    WORLD_NORMALS         = 0x20000,
    WORLD_SAVE_MAPS       = 0x40000,        // after each calculation of shadows
    WORLD_BLUR            = 0x80000,
    WORLD_FORCE_LOD       = 0x200000,
    WORLD_WIRE_FRAME      = 0x1000000,
    WORLD_ANIMATE         = 0x2000000,      // the scene's animations run, and every frame is rendered
    WORLD_SUBTREE         = 0x80000000,     // the list of objects shows children too
    WORLD_STORED_FLAGS    = 0x8B2FC0FF,
};

enum T_LOAD_OPTIONS : uint32_t
{
    LOAD_WELD         = 0x1,
    LOAD_NO_LIGHTING  = 0x2,        // the scene's stored shadows are not shown
    LOAD_COLLISION    = 0x14,       // with all objects frozen
    LOAD_OBJECT_FILES = 0x8,
    LOAD_BLOCKS       = 0x20,
    LOAD_OPTIONS      = 0x3F,
};

// What a drag in a viewport does. These are item codes too, as the axes are.
enum T_MOUSE_MODE : uint16_t
{
    MODE_ROTATE = 0x100, MODE_MOVE, MODE_ZOOM, MODE_ZOOM_ALL, MODE_FIELD, MODE_SELECT_OBJECT, MODE_SELECT_TRIANGLE, MODE_SELECT_POINT,
    MODE_OBJECT_MOVE, MODE_IDLE,
    MODE_OBJECT_ROTATE = 0x110,
};

constexpr bool IsMouseMode(uint32_t item)
{
    return (item >= MODE_ROTATE && item <= MODE_IDLE) || item == MODE_OBJECT_ROTATE;
}

enum T_AXIS_CONSTRAINT : uint16_t { AXIS_X = 0xF500, AXIS_Y, AXIS_Z, AXIS_XY };
enum T_REFERENCE_FRAME : uint16_t { FRAME_VIEW, FRAME_SCREEN, FRAME_WORLD, FRAME_PARENT, FRAME_LOCAL };
enum T_LIGHTING_MODE : uint8_t { LIGHTING_NONE, LIGHTING_DIFFUSE, LIGHTING_SPECULAR, LIGHTING_BOTH, LIGHTING_AUTOMATIC };

enum T_VIEWPORT_KIND : uint16_t
{
    VIEW_FRONT, VIEW_LEFT, VIEW_RIGHT, VIEW_TOP, VIEW_BOTTOM, VIEW_BEHIND, VIEW_PERSPECTIVE, VIEW_USER, VIEW_CAMERA,
};
static_assert(VIEW_CAMERA == VIEW_KIND_FIXED);

constexpr uint32_t VIEWS = 4;
constexpr uint32_t MATERIAL_SAMPLES = 8, NAMED_SAMPLES = 6;     // the materials of the first ones are stored
constexpr int32_t  MOST_LOD_BIAS = 8;

struct T_VIEW_CONFIG
{
    T_VIEW_CONFIG() { SetDefaultVPConfig(&orbit); }

    T_VP_CONFIG orbit;
    bool        isMaximised = false;
    uint16_t    camera = 0;             // of VIEW_CAMERA: its place among the scene's
};

enum T_MATERIAL_EDITOR_FLAGS : uint32_t
{
    EDITOR_BASIC_OPEN = 0x8,
    EDITOR_MAPS_OPEN  = 0x20,
};

struct T_MATERIAL_EDITOR_CONFIG
{
    uint32_t    flags = EDITOR_BASIC_OPEN;
    uint16_t    slot = 0;
    uint16_t    colour = 0;                 // 0 ambient, 1 diffuse, 2 specular
    std::string names[NAMED_SAMPLES];
    uint32_t    mipLevels = 1;              // these three: of the texture selector
    uint32_t    pixelMode = 0;
    uint32_t    filter = 0;
};

struct WorldToolConfig
{
    WorldToolConfig();

    uint32_t                 flags = 0;                 // T_WORLD_FLAGS
    T_VIEW_CONFIG            views[VIEWS];
    T_VIEW_CONFIG            globe;
    T_MATERIAL_EDITOR_CONFIG materials;
    uint32_t                 lightMask = 0xFFFFFFFF;    // bit i: the scene's light i
    uint32_t                 smoothMask = 0;            // bit n - 1: smooth group n
    uint32_t                 loadOptions = LOAD_NO_LIGHTING;
    uint16_t                 blurPasses = 1;            // 1 to 9
    uint16_t                 blurRadius = 8;            // 4 or 8 neighbours
    uint16_t                 currentView = 0;
    int16_t                  fieldOfView = 45;          // degrees, after a reset
    uint16_t                 mode = MODE_ROTATE;
    uint16_t                 frame = FRAME_VIEW;
    uint16_t                 axis = AXIS_X;
    uint16_t                 animationSpeed = 1;        // 1 to 60
    int16_t                  axisLength = 1;            // tenths of a metre, 1 to 64
    int16_t                  normalsLength = 1;         // tenths of a metre, 1 to 255
    float                    weldDistance = 0.0f;       // metres, 0 to 10
    std::string              scenesFolder;
    std::string              sceneFile;
    std::string              texturesFolder;
    uint32_t                 backgroundColour;
    uint32_t                 normalsColour = 0x80FF7F7F;
};

using T_STORED_CONFIG = std::array<uint8_t, 1176>;

T_STORED_CONFIG StoreWorldToolConfig(WorldToolConfig config);
bool            ParseWorldToolConfig(std::span<const uint8_t> stored, WorldToolConfig* config);     // false, unchanged: too short
