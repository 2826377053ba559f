// Starting and stopping the 2D layer, the record of the screen that everything draws on, and pictures of that screen.
#pragma once

#include <atomic>
#include <cstdint>

#include "exec/core/list.h"
#include "exec/core/types.h"
#include "host/display/states.h"

struct T_TEXTURE;
struct T_RASTER;

constexpr uint32_t MAX_SCREENS = 10;

enum T_DISPLAY_STATE : uint32_t
{
    DISPLAY_CLOSED = 0,
    DISPLAY_READY  = 1,
    DISPLAY_LOST   = 2,     // the card's default objects are released
};

struct T_PICASSO_BASE
{
    T_LIST_OF<T_TEXTURE> textures;          // "Texture list", of T_TEXTURE
    t_List               textureBanks;      // "Texture banks"
    t_List               vertexPrograms;    // "Vertex Programs"
    t_List               fragmentPrograms;  // "Fragment Programs"

    T_TEXTURE* boundTextures[TEXTURE_STAGES];
    uint32_t   textureStages;       // blend stages of the device
    uint16_t   x0, y0, x1, y1;      // the screen, pixels
    uint32_t   maxTextureSize;      // pixels
    uint32_t   texturePeriod;       // texture coordinates repeat after this: 1
    void*      window;
    uint32_t   writeMode;           // T_WRITE_MODE of WriteRegion
    uint32_t   multisampleType;     // samples, 0 none
    uint16_t   bytesPerPixel;       // of the back buffer
    uint16_t   screenMode;          // T_RASTER_MODE of the back buffer
    uint16_t   depthMode;           // T_RASTER_MODE of the depth buffer
    uint16_t   shaderLevel;         // 0 fixed function only, else the generation of the programs in use (1 to 3)
    uint32_t   pixelsRead;          // counters of ReadRegion and WriteRegion
    uint32_t   pixelsWritten;
    bool       drawsInSoftware;     // without a card every pixel and vertex costs the processor's time
    uint32_t   textureMemory;       // bytes on the card when the device was made
    std::atomic<uint32_t> skipDrawing;      // set while the device is lost: all drawing is discarded
    std::atomic<uint32_t> displayState;     // T_DISPLAY_STATE
    uint16_t   centreThird;         // left edge of the middle one of three monitors side by side, else 0
    uint16_t   screenIndex;
    uint32_t   stageMode;           // 2 when the device has a single texture stage, else 1
    float      maxPointSize;        // pixels
};

// The current screen. There is one even before InitPicasso.
extern T_PICASSO_BASE* _PicassoBase;

bool InitPicasso(void* window);     // false without a display layer
void KillPicasso();
void InitScreenRecords();           // clears the records of all screens; runs by itself at program start

// --- The screen
const char* GetPILLString();
void        GetScreenRect(T_RECT* out);
uint16_t    GetScreenCount();

// Index of the nearest ratio of width to height: 0 is 4:3, 1 is 16:10, 2 is 16:9.
constexpr float ASPECT_RATIOS[] = {1.3333334f, 1.6f, 1.7777778f};
uint32_t FindAspectRatioIndex(float ratio);
uint32_t GetScreenAspectIndex();

// --- Screenshots. The extension picks the format; missing folders are made.
// Corners of the given radius fade to transparent, by ramp alpha steps a pixel.
bool SaveScreenImage(const char* path, uint32_t width, uint32_t height, const T_RPOS* source, uint32_t cornerRadius,
                     uint32_t cornerExtra, float cornerRamp);
bool SaveScreenShot(const char* path, uint32_t width, uint32_t height);
void FeatherRasterCorners(T_RASTER* raster, uint32_t radius, float ramp);
