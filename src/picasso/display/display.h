// Display adapters, screen modes and the life of the device: opened, lost, restored, closed.
// Order of use: InitDisplay once, OpenDisplay for every change of mode, ReleaseDirect3D at the end.
#pragma once

#include <cstdint>

#include "host/display/adapters.h"

constexpr uint32_t MAX_ADAPTORS        = 10;
constexpr uint32_t MAX_ADAPTOR_DEVICES = 5;
constexpr uint32_t MAX_DEVICE_MODES    = 150;

struct T_DEVICE_MODE
{
    uint32_t width, height;         // pixels
    uint32_t format;                // device format: 21 and 22 are 32 bits a pixel, 23 is 16
    uint32_t refreshRate;           // Hz, the highest offered
    uint32_t depthFormat;           // device format
    uint32_t multisampleMask;       // bit n: n samples are possible
    uint32_t qualityCount;
};

struct T_ADAPTOR_DEVICE
{
    uint32_t      type;             // 1 hardware, 2 reference
    const char*   name;             // "HAL" or "REF"
    uint16_t      vertexProgramVersion;     // major << 8 | minor
    uint16_t      fragmentProgramVersion;
    uint32_t      presentationInterval;     // 0 at once
    uint32_t      multisampleType;  // samples, 0 none
    uint32_t      modeCount;
    T_DEVICE_MODE modes[MAX_DEVICE_MODES];  // 16-bit modes first, then by width and height
    uint32_t      activeMode;
    uint32_t      windowed;
};

struct T_ADAPTOR
{
    char             description[512];
    uint32_t         index;         // by which the platform knows it
    T_DISPLAY_MODE   desktop;
    uint32_t         deviceCount;
    T_ADAPTOR_DEVICE devices[MAX_ADAPTOR_DEVICES];
    uint32_t         activeDevice;
};

bool InitDisplay(void* window);
bool InitDirect3D();
bool EnumerateAdaptors();
void ReleaseDirect3D();

// Falls back to smaller, then larger modes, then to the first one; ends the program when none works.
void OpenDisplay(uint32_t mode, bool windowed, uint32_t adaptor, uint32_t device, uint32_t presentationInterval, uint32_t multisampleType);
bool CreateDisplayDevice(uint32_t screen);
void CloseDisplayDevice(uint32_t screen);
void CloseScreenDisplay(uint32_t screen);

// False: the device was lost, its objects go. True: tries to restore it. Returns whether it can be drawn on.
bool    ValidateDisplayDevice(uint32_t screen, bool valid);
int32_t ResetDisplayDevice(int32_t screen);     // these two run on the main thread, through RequestDeviceReset and RequestDeviceTest
int32_t TestDisplayDevice();

void SetScreenRect(uint32_t width, uint32_t height);

// --- Adapters and modes. Names are null, and flags false, for an index out of range.
const char*      GetAdaptorName(uint32_t adaptor);
const T_ADAPTOR* GetAdaptor(uint32_t adaptor);
uint32_t         GetActiveAdaptorIndex();
uint32_t         GetActiveAdaptorDeviceIndex();
const char*      GetAdaptorDeviceName(uint32_t device);
uint32_t         GetDeviceModeIndex();
bool             GetDeviceModeName(uint32_t mode, char* buffer);                            // "1280x1024 32 bit"
uint32_t         FindScreenModeIndex(const char* text, uint32_t adaptor, uint32_t device);  // "1280x1024x32"; else the desktop's
uint32_t         FindWindowModeIndex(const char* text, uint32_t adaptor, uint32_t device);  // the same; adds a size that no screen has

// --- What the device can do
constexpr uint32_t ACTIVE_ADAPTOR = 0xFFFFFFFF;
uint16_t GetVertexProgramVersion(uint32_t adaptor = ACTIVE_ADAPTOR);        // major << 8 | minor
uint16_t GetFragmentProgramVersion(uint32_t adaptor = ACTIVE_ADAPTOR);

constexpr uint32_t CAPS_BUMP_MAP    = 0x200000;
constexpr uint32_t CAPS_DOT_PRODUCT = 0x800000;
uint32_t GetDisplayCapsFlags();

enum T_DISPLAY_INFO : uint32_t
{
    INFO_MAX_TEXTURE_WIDTH  = 10,
    INFO_MAX_TEXTURE_ASPECT = 11,
    INFO_ADAPTORS           = 15,
    INFO_TEXTURE_STAGES     = 19,
    INFO_TEXTURE_PERIOD     = 43,
};
void GetDisplayInfo(uint32_t code, uint32_t* out);      // other codes leave out as it is

enum T_VIDEO_MEMORY : uint32_t
{
    VIDEO_FRAME_BUFFERS = 0,
    VIDEO_TEXTURES      = 1,
    VIDEO_GEOMETRY      = 2,
};
uint32_t GetVideoMemoryUsed(uint32_t kind);     // bytes
uint32_t GetFreeVideoMemory();

// --- Pixel modes as device formats, and back; 0 when there is none
uint32_t D3DFormatFromRasterMode(uint32_t mode);
uint32_t RasterModeFromD3DFormat(uint32_t format);
