// What the machine's display adapters can do. The device fills this record once; a test may replace it by one of its own.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct T_DISPLAY_MODE
{
    uint32_t width, height;     // pixels
    uint32_t refreshRate;       // Hz
    uint32_t format;            // T_CARD_FORMAT
};

// Bits of T_CARD_CAPS::filters.
constexpr uint32_t FILTER_MIN_POINT = 0x100, FILTER_MIN_LINEAR = 0x200, FILTER_MIN_ANISOTROPIC = 0x400;
constexpr uint32_t FILTER_MIP_POINT = 0x10000, FILTER_MIP_LINEAR = 0x20000;
constexpr uint32_t FILTER_MAG_POINT = 0x1000000, FILTER_MAG_LINEAR = 0x2000000, FILTER_MAG_ANISOTROPIC = 0x4000000;

// Bits of T_CARD_CAPS::textureOperations that are asked for.
constexpr uint32_t OPERATION_BUMP_ENVIRONMENT = 0x200000, OPERATION_DOT_PRODUCT = 0x800000;

struct T_CARD_CAPS
{
    bool        hardwareTransform;          // transforms and lights vertices itself
    bool        drawsInSoftware;            // there is no card: the processor does its work
    bool        pureDevice;                 // keeps no clip status
    bool        wBuffer;
    bool        depthBias;
    bool        mipBias;
    bool        gamma;                      // gamma ramp on the full screen
    uint32_t    vertexProgramVersion;       // major << 8 | minor; 0 without programs
    uint32_t    fragmentProgramVersion;
    uint32_t    textureOperations;
    uint32_t    filters;
    uint32_t    textureStages;              // blend stages of fixed-function drawing
    uint32_t    maxTextureWidth, maxTextureHeight;
    uint32_t    maxTextureAspect;           // longest side / shortest side
    uint32_t    maxAnisotropy;
    float       maxPointSize;               // pixels
    uint32_t    textureMemory;              // bytes for all textures, buffers and targets together
};

// A format that a device type can show on the full screen.
struct T_DISPLAY_FORMAT
{
    uint32_t                format;
    uint32_t                multisampleMask;    // bit n: n samples a pixel
    uint32_t                qualityCount;       // quality levels of each of them
    std::vector<uint32_t>   depthFormats;       // those that go with it
};

enum T_CARD_TYPE : uint32_t
{
    CARD_HARDWARE = 1,
    CARD_REFERENCE = 2,
};

struct T_CARD_TYPE_INFO
{
    uint32_t                        type;       // T_CARD_TYPE
    T_CARD_CAPS                     caps;
    std::vector<T_DISPLAY_FORMAT>   formats;
};

struct T_DISPLAY_ADAPTER
{
    std::string                     driver;
    std::string                     description;    // the name shown to people
    std::string                     deviceName;
    T_DISPLAY_MODE                  desktop;
    std::vector<T_DISPLAY_MODE>     modes;          // in no order
    std::vector<T_CARD_TYPE_INFO>   types;
};
