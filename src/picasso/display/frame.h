// Frames, render targets and the pixels of the screen.
#pragma once

#include <cstdint>

#include "exec/core/types.h"

struct T_TEXTURE;
struct T_CARD_TEXTURE;

// --- A frame: any number of scenes, then one swap
bool BeginScene();
void EndScene();
bool SwapScreenBuffers();                           // false exactly when the device is lost
uint32_t CountSwaps();                              // since the program's start: all that is drawn between two is one frame
void ClearScreen(uint32_t colour);                  // colour and depth, within the clip rectangle as the next three
void ClearScreenAndDepth(uint32_t colour, float depth);
void ClearColourBuffer(uint32_t colour);
void ClearDepthBuffer(float depth);
void SetGammaGains(float red, float green, float blue);
void BuildGammaRamp(float red, float green, float blue, uint16_t ramp[3][256]);

// --- Render targets
bool SetRenderTargetTexture(T_TEXTURE* texture, uint32_t slot, uint32_t face, uint32_t level);
void ReleaseRenderTargetSlots(uint32_t count);      // slots 0 to count - 1 no longer count for GetDrawingLimits
void ReleaseRenderTargetSurface();                  // slot 0
void SetDepthStencilTexture(T_TEXTURE* texture);    // null: no depth buffer
void RestoreDefaultRenderTargets();
void ResetExtraRenderTargets();                     // targets 1 and 2 off, the screen's depth buffer back
T_RECT GetDrawingLimits();                          // the screen, or more when a larger texture is the target

// --- Pixels of the screen, in its own pixel mode
enum T_SCREEN_BUFFER : uint32_t
{
    BUFFER_FRONT = 0,       // the frame last shown
    BUFFER_BACK  = 1,
    BUFFER_DEPTH = 3,
};

enum T_WRITE_MODE : uint32_t
{
    WRITE_COPY       = 0,
    WRITE_COLOUR_KEY = 1,   // pixels of the key colour are left out
    WRITE_ALPHA_TEST = 2,   // transparent pixels are left out
    WRITE_BLEND      = 3,   // not offered: works as WRITE_ALPHA_TEST
};

bool     ReadScreenBuffer(uint32_t buffer, int32_t x, int32_t y, int32_t w, int32_t h, uint32_t pitch, void* destination);
bool     LfbWriteRegion(int32_t x, int32_t y, int32_t w, int32_t h, uint32_t writeMode, uint32_t pitch, const void* source);
bool     ReadRegion(void* destination, int32_t x, int32_t y, int32_t w, int32_t h, uint32_t buffer);
bool     WriteRegion(const void* source, int32_t x, int32_t y, int32_t w, int32_t h, int32_t lineModulo);   // pixels between rows
uint32_t ReadPixel(int32_t x, int32_t y);                               // 0xAARRGGBB
bool     GrabTexture(T_TEXTURE* texture, const T_RPOS* position);       // the back buffer into the texture's pixels

// --- Counters that the tools show
struct T_GPU_PERF_STATS
{
    uint32_t pixelsIn;
    uint32_t chromaFails;
    uint32_t depthFails;
    uint32_t alphaFails;
    uint32_t pixelsOut;
    uint32_t pixelsWritten;
    uint32_t pixelsRead;
    uint32_t points;
    uint32_t lines;
    uint32_t trianglesProcessed;
    uint32_t trianglesDrawn;
    uint32_t bufferSwaps;
};
extern T_GPU_PERF_STATS DrawStats;

void ResetPixelCounters();
void ReadPixelCounters(T_GPU_PERF_STATS* stats);
