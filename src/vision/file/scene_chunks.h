// The chunks of scene files, and how their common kinds are written. All numbers are little-endian, texts end with 0.
#pragma once

#include <cstdint>
#include <cstring>

#include "picasso/raster/colour.h"
#include "vision/file/chunk_file.h"

// Names the tags of nested chunks and gives the small writers from which whole scene files and
// updated ones are put together. A chunk is a 2-byte tag, a 4-byte size that counts this header
// too, and a content of values or further chunks. What is written between StartChunk and EndChunk
// lies inside that chunk, so the two calls must pair and nest. Values go out with the bytes they
// have in memory, so their C++ types decide the layout of the file.
struct T_MATERIAL;

// The underlying type is that of the tag in a chunk's header. The values are what files contain,
// so changing one makes existing files unreadable in that part.
enum T_SCENE_CHUNK : uint16_t
{
    CHUNK_SCENE_FILE       = 0x4D4D,
    CHUNK_FILE_VERSION     = 0x0002,
    CHUNK_CONTENT          = 0x3D3D,
    CHUNK_CONTENT_VERSION  = 0x3D3E,
    CHUNK_SCALE            = 0x0100,
    CHUNK_FOG              = 0x2200,
    CHUNK_FOGGED           = 0x2201,

    // Values
    CHUNK_COLOUR_FLOATS    = 0x0010,
    CHUNK_COLOUR_BYTES     = 0x0011,
    CHUNK_PERCENT          = 0x0030,
    CHUNK_PERCENT_FLOAT    = 0x0031,

    // A material
    CHUNK_MATERIAL         = 0xAFFF,
    CHUNK_MATERIAL_NAME    = 0xA000,
    CHUNK_AMBIENT          = 0xA010,
    CHUNK_DIFFUSE          = 0xA020,
    CHUNK_SPECULAR         = 0xA030,
    CHUNK_GLOSSINESS       = 0xA040,
    CHUNK_SPECULAR_LEVEL   = 0xA041,
    CHUNK_TRANSPARENCY     = 0xA050,
    CHUNK_FALLOFF          = 0xA052,
    CHUNK_REFLEXION_BLUR   = 0xA053,
    CHUNK_TWO_SIDED        = 0xA081,
    CHUNK_SELF_ILLUM       = 0xA084,
    CHUNK_WIRE_FRAME       = 0xA085,
    CHUNK_WIRE_SIZE        = 0xA087,
    CHUNK_FALL_IN          = 0xA08A,
    CHUNK_SHADING          = 0xA100,
    CHUNK_ADDITIVE         = 0xA33D,
    CHUNK_DIFFUSE_MAP      = 0xA200,
    CHUNK_SPECULAR_MAP     = 0xA204,
    CHUNK_OPACITY_MAP      = 0xA210,
    CHUNK_SHININESS_MAP    = 0xA33C,
    CHUNK_BUMP_MAP         = 0xA230,
    CHUNK_REFLEXION_MAP    = 0xA220,
    CHUNK_DIFFUSE_MASK     = 0xA33E,
    CHUNK_SPECULAR_MASK    = 0xA348,
    CHUNK_OPACITY_MASK     = 0xA342,
    CHUNK_SHININESS_MASK   = 0xA346,
    CHUNK_BUMP_MASK        = 0xA344,
    CHUNK_REFLEXION_MASK   = 0xA34C,
    CHUNK_BUMP_AMOUNT      = 0xA252,
    CHUNK_MAP_NAME         = 0xA300,
    CHUNK_MAP_TILING       = 0xA351,
    CHUNK_MAP_BLUR         = 0xA352,
    CHUNK_MAP_BLUR_2       = 0xA353,
    CHUNK_U_SCALE          = 0xA354,
    CHUNK_V_SCALE          = 0xA356,
    CHUNK_U_OFFSET         = 0xA358,
    CHUNK_V_OFFSET         = 0xA35A,
    CHUNK_MAP_ANGLE        = 0xA35C,

    // An object, light or camera
    CHUNK_OBJECT           = 0x4000,
    CHUNK_NO_SHADOW_CAST   = 0x4012,
    CHUNK_NO_SHADOW_RCV    = 0x4017,
    CHUNK_PROPERTIES       = 0xE000,
    CHUNK_MESH             = 0x4100,
    CHUNK_VERTICES         = 0x4110,
    CHUNK_FACES            = 0x4120,
    CHUNK_FACE_MATERIAL    = 0x4130,
    CHUNK_TEXTURE_COORDS   = 0x4140,
    CHUNK_SMOOTHING        = 0x4150,
    CHUNK_PLACEMENT        = 0x4160,
    CHUNK_LIGHT            = 0x4600,
    CHUNK_SPOT             = 0x4610,
    CHUNK_LIGHT_MULTIPLIER = 0x465B,
    CHUNK_CAMERA           = 0x4700,

    // The keyframer: hierarchy and animation
    CHUNK_KEYFRAMER        = 0xB000,
    CHUNK_OBJECT_NODE      = 0xB002,
    CHUNK_CAMERA_NODE      = 0xB003,
    CHUNK_TARGET_NODE      = 0xB004,
    CHUNK_LIGHT_NODE       = 0xB005,
    CHUNK_SPOT_NODE        = 0xB007,
    CHUNK_SEGMENT          = 0xB008,
    CHUNK_CURRENT_FRAME    = 0xB009,
    CHUNK_KEYFRAMER_HEADER = 0xB00A,
    CHUNK_FRAME_RATE       = 0xB00B,
    CHUNK_NODE_HEADER      = 0xB010,
    CHUNK_INSTANCE_NAME    = 0xB011,
    CHUNK_PIVOT            = 0xB013,
    CHUNK_POSITION_TRACK   = 0xB020,
    CHUNK_ROTATION_TRACK   = 0xB021,
    CHUNK_SCALE_TRACK      = 0xB022,
    CHUNK_FOV_TRACK        = 0xB023,
    CHUNK_ROLL_TRACK       = 0xB024,
    CHUNK_NODE_ID          = 0xB030,
};

// Written to both the file's and the content's version chunk with all 4 bytes of its type.
constexpr uint32_t SCENE_FILE_VERSION = 3;
constexpr char     ART_DRIVE[] = "X:\\";              // root of the pictures that materials name
// Stands in the 16-bit parent field of a node header, so it must stay a uint16_t: a wider type
// would lengthen the record.
constexpr uint16_t NO_PARENT_NODE = 0xFFFF;
constexpr char     DUMMY_NODE_NAME[] = "$$$DUMMY";      // of nodes without geometry; their own name is the instance's

// Of the material slots in their order.
constexpr uint16_t MAP_CHUNKS[] = {CHUNK_DIFFUSE_MAP,   CHUNK_SPECULAR_MAP, CHUNK_OPACITY_MAP,
                                   CHUNK_SHININESS_MAP, CHUNK_BUMP_MAP,     CHUNK_REFLEXION_MAP};

// --- Writing. A value is a number or a record of floats.
template <class... Values>
void WriteValues(T_RFILE* file, const Values&... values)
{
    (WriteStruct(file, &values, sizeof(values)), ...);
}

// The size of the content is the sum of the argument types, with no conversion to what the tag
// expects. A uint16_t gives 2 bytes and a plain int 4, which is why callers cast or use typed
// constants.
template <class... Values>
void WriteValueChunk(T_RFILE* file, uint16_t tag, const Values&... values)
{
    StartChunk(file, tag);
    WriteValues(file, values...);
    EndChunk(file);
}

// Needs a text that isn't null. An empty one still writes its closing 0, so a reader finds where
// the next field starts.
inline void WriteText(T_RFILE* file, const char* text)
{
    WriteStruct(file, text, static_cast<uint32_t>(strlen(text) + 1));
}

inline void WriteTextChunk(T_RFILE* file, uint16_t tag, const char* text)
{
    StartChunk(file, tag);
    WriteText(file, text);
    EndChunk(file);
}

// A whole number in a percentage chunk of its own.
inline void WritePercentChunk(T_RFILE* file, uint16_t tag, uint16_t percent)
{
    // Two chunks, one in the other: 50 percent takes 6 + 2 = 8 bytes for the inner one and 6 + 8 =
    // 14 for the outer one.
    StartChunk(file, tag);
    WriteValueChunk(file, CHUNK_PERCENT, percent);
    EndChunk(file);
}

void WriteColourChunk(T_RFILE* file, uint16_t tag, const T_FCOLOUR& colour);    // parts 0 to 1
// Writes only what is inside CHUNK_MATERIAL. The caller opens and closes that chunk, so it can add
// further parts before the end, as an update does with maps it keeps.
void WriteMaterialContent(T_RFILE* file, const T_MATERIAL* material);
bool HasNamedMap(const T_MATERIAL* material, uint32_t slot);        // one that a file can hold
