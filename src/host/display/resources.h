// What lives on the card: textures, buffers, vertex layouts and programs, and the surfaces that pixels are read from and written to.
#pragma once

#include "host/display/formats.h"

struct T_CARD_TEXTURE;
struct T_CARD_BUFFER;
struct T_CARD_PROGRAM;
struct T_VERTEX_LAYOUT;

// The default pool is lost with the device: its owners release it then and make it anew after the reset.
enum T_CARD_POOL : uint32_t { POOL_DEFAULT = 0, POOL_MANAGED = 1 };

enum T_CARD_USAGE : uint32_t
{
    USAGE_RENDER_TARGET = 0x1,
    USAGE_DEPTH = 0x2,
    USAGE_WRITE_ONLY = 0x8,
    USAGE_SOFTWARE_VERTICES = 0x10,
    USAGE_DYNAMIC = 0x200,
    USAGE_AUTOMATIC_MIPS = 0x400,       // level 0 makes the others
};

struct T_CARD_TEXTURE_INFO
{
    uint32_t    width, height;
    uint32_t    levels;             // 0 for all down to 1 x 1
    uint32_t    format;             // T_CARD_FORMAT
    uint32_t    usage;              // T_CARD_USAGE
    uint32_t    pool;               // T_CARD_POOL
    bool        cube;               // six faces: +x, -x, +y, -y, +z, -z
};

enum class SurfaceKind : uint8_t
{
    None,
    BackBuffer,
    FrontBuffer,                    // the last presented picture, only to read
    Depth,                          // the device's own depth buffer
    Texture,
};

// Names pixels; owns nothing.
struct T_CARD_SURFACE
{
    SurfaceKind     kind;
    T_CARD_TEXTURE* texture;        // Texture
    uint32_t        face, level;
};

constexpr T_CARD_SURFACE NO_CARD_SURFACE{SurfaceKind::None, nullptr, 0, 0};
constexpr T_CARD_SURFACE BACK_BUFFER{SurfaceKind::BackBuffer, nullptr, 0, 0};
constexpr T_CARD_SURFACE FRONT_BUFFER{SurfaceKind::FrontBuffer, nullptr, 0, 0};
constexpr T_CARD_SURFACE DEVICE_DEPTH{SurfaceKind::Depth, nullptr, 0, 0};

struct T_CARD_RECT
{
    uint32_t    x, y, w, h;         // the top row is 0
};

enum T_CARD_LOCK : uint32_t
{
    LOCK_READ_ONLY = 0x10,
    LOCK_NO_SYSTEM_LOCK = 0x800,
    LOCK_APPEND = 0x1000,           // promises to leave alone what earlier draws use
    LOCK_DISCARD = 0x2000,          // all that is locked gets new content: nothing is read back first, and loading never waits
};

struct T_LOCKED_PIXELS
{
    uint8_t*    pixels;             // first pixel of the locked rectangle
    uint32_t    pitch;              // bytes from row to row
};

enum class ElementType : uint8_t { Float1, Float2, Float3, Float4, Colour };
enum class ElementUse : uint8_t { Position, Normal, Colour, Coordinates, PointSize };

struct T_VERTEX_ELEMENT
{
    uint16_t    offset;             // bytes
    ElementType type;
    ElementUse  use;
    uint8_t     index;              // colour 0 or 1, coordinate set 0..7
};

// Bits of a fixed vertex format. Elements follow each other in this order.
constexpr uint32_t VERTEX_POSITION = 0x2, VERTEX_SCREEN_POSITION = 0x4, VERTEX_NORMAL = 0x10, VERTEX_POINT_SIZE = 0x20;
constexpr uint32_t VERTEX_DIFFUSE = 0x40, VERTEX_SPECULAR = 0x80, VERTEX_COORDINATES_1 = 0x100, VERTEX_COORDINATES_2 = 0x200;
constexpr uint32_t VERTEX_COORDINATES_0_OF_3 = 0x10000;     // set 0 has three coordinates, not two
