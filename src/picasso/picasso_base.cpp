/*
 * Starts and stops the 2D layer and keeps one record for each possible screen, with _PicassoBase
 * pointing to the current one. The records are cleared once at program start, so their lists work
 * before InitPicasso, and again at the end of KillPicasso. InitPicasso brings up the display first
 * and the systems for programs, bitmaps, textures and text after it; KillPicasso closes the
 * display last. The remaining functions answer questions about the current screen and its shape.
 */
#include "picasso/picasso_base.h"

#include <cmath>
#include <iterator>

#include "exec/core/log.h"
#include "exec/core/text.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "picasso/display/display.h"
#include "picasso/display/program_resource.h"
#include "picasso/draw/draw.h"
#include "picasso/images/bitmap.h"
#include "picasso/text/text.h"
#include "picasso/texture/bank.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/helper_textures.h"
#include "picasso/texture/texture.h"

namespace
{
T_PICASSO_BASE screens[MAX_SCREENS];
uint32_t       screenCount;

constexpr float FARTHEST_RATIO = 100.0f;

void LogTakenMemory(uint64_t before)
{
    char text[64];
    myprintf(3, "InitPicasso Allocated %s", MemUnitExact(before - AvailableMem(MEM_MAIN), text));
}
}

T_PICASSO_BASE* _PicassoBase = screens;

// Lists can be filled before the 2D layer starts.
static const bool recordsReady = (InitScreenRecords(), true);

bool InitPicasso(void* window)
{
    // Measured before the display starts, so the logged figure includes what the display takes.
    const uint64_t available = AvailableMem(MEM_MAIN);
    if (!InitDisplay(window))
    {
        ENGINE_FAULT("Error Initialising graphics subsystem.");
        return false;
    }

    InitVertexProgramSystem();
    InitFragmentProgramSystem();
    InitBitmapSystem();
    InitTextureSystem();
    InitTextureBankSystem();
    InitDrawBuffers();
    InitFonts();
    LogTakenMemory(available);

    GetDisplayInfo(INFO_ADAPTORS, &screenCount);
    return true;
}

void KillPicasso()
{
    myprintf(3, "Removing Picasso :");
    myprintf(3, "  Removing Font Resource Handler");
    // Goes first, while the texture system still runs.
    ReleaseHelperTextures();
    DelResourceHandler(RESOURCE_FONT);
    myprintf(3, "  Removing Draw buffers");
    KillDrawBuffers();
    myprintf(3, "  Removing Texture Bank System");
    KillTextureBankSystem();
    myprintf(3, "  Removing Texture System");
    KillTextureSystem();
    myprintf(3, "  Removing Bitmap System");
    KillBitmapSystem();
    myprintf(3, "  Removing Vertex Program System");
    KillVertexProgramSystem();
    myprintf(3, "  Removing Fragment Program System");
    KillFragmentProgramSystem();
    myprintf(3, "  Removing Display Interface");
    SetEnvironmentMapSize(0);
    // Needs the count from InitPicasso, so screenCount is set to 0 only afterwards.
    for (uint32_t screen = 0; screen < screenCount; ++screen)
        CloseScreenDisplay(screen);
    ReleaseDirect3D();
    screenCount = 0;
    InitScreenRecords();
}

void InitScreenRecords()
{
    _PicassoBase = screens;
    for (uint32_t i = 0; i < MAX_SCREENS; ++i)
    {
        // Built anew in place, because the atomic members rule out assigning an empty record.
        T_PICASSO_BASE* screen = new (&screens[i]) T_PICASSO_BASE{};
        screen->screenIndex = static_cast<uint16_t>(i);
        for (t_List* list : T_LISTS{&screen->textures, &screen->textureBanks, &screen->vertexPrograms, &screen->fragmentPrograms})
            InitList(list, nullptr, nullptr, 0);
    }
}

const char* GetPILLString()
{
    return "DirectX 9.0";
}

void GetScreenRect(T_RECT* out)
{
    *out = {int16_t(_PicassoBase->x0), int16_t(_PicassoBase->y0), int16_t(_PicassoBase->x1), int16_t(_PicassoBase->y1)};
}

uint16_t GetScreenCount()
{
    return static_cast<uint16_t>(screenCount);
}

uint32_t FindAspectRatioIndex(float ratio)
{
    uint32_t nearest = 0;
    float    distance = FARTHEST_RATIO;
    for (uint32_t i = 0; i < std::size(ASPECT_RATIOS); ++i)
    {
        const float candidate = std::fabs(ratio - ASPECT_RATIOS[i]);
        // Only a smaller distance wins, so a tie keeps the lower index. A ratio of 1.5 is 0.17,
        // 0.1 and 0.28 away and gives 1. When nothing is nearer than FARTHEST_RATIO, the answer is
        // 0.
        if (candidate < distance)
        {
            distance = candidate;
            nearest = i;
        }
    }
    return nearest;
}

uint32_t GetScreenAspectIndex()
{
    const T_PICASSO_BASE* base = _PicassoBase;
    // In a cleared record this is 0 / 0, which is not a number; every comparison with it fails and
    // the index is 0. A screen of 1920 x 1080 gives 2.
    return FindAspectRatioIndex(float(base->x1 - base->x0) / float(base->y1 - base->y0));
}
