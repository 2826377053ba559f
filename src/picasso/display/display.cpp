// The device's life: made, opened in a mode, set up, lost, restored and closed.
#include "picasso/display/display.h"

#include <algorithm>
#include <cstring>
#include <memory>

#include "exec/Platform/main_thread.h"
#include "exec/Platform/time.h"
#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "exec/hooks.h"
#include "host/process/process.h"
#include "host/window/window.h"
#include "picasso/display/device.h"
#include "picasso/display/display_modes.h"
#include "picasso/display/frame.h"
#include "picasso/display/render_state.h"
#include "picasso/draw/draw_texture.h"
#include "picasso/hooks.h"
#include "picasso/picasso_base.h"
#include "picasso/raster/colour.h"
#include "picasso/raster/raster_mode.h"
#include "picasso/texture/card_texture.h"
#include "picasso/texture/texture.h"

// Called with 0 while a lost device's objects are released and with 1 once textures and
// environment map are back. ReleaseDirect3D clears it, so it has to be set again after a new
// start.
void (*DeviceResetHook)(uint32_t restored);
DisplayBackend DeviceBackend = DisplayBackend::Automatic;

namespace
{
std::unique_ptr<cDisplayDevice> device;
T_DEVICE_PARAMETERS             parameters;         // of the opened device, for resets
T_VERTEX_LAYOUT*                defaultLayout;
T_VERTEX_LAYOUT*                particuleLayout;
bool                            restorePending;     // card objects went with a device that was ready

struct T_FORMAT_NAME
{
    uint32_t    format;
    const char* name;
};
constexpr T_FORMAT_NAME DEPTH_FORMAT_NAMES[] = {
    {CARD_D16_LOCKABLE, "D16 Lockable"}, {CARD_D32, "D32"}, {CARD_D15S1, "D15S1"},
    {CARD_D24S8, "D24S8"}, {CARD_D24X8, "D24X8"}, {CARD_D24X4S4, "D24X4S4"},
    {CARD_D16, "D16"}, {CARD_D32F_LOCKABLE, "D32F Lockable"}, {CARD_D24FS8, "D24FS8"},
};

// Hardware processes the vertices, on a pure device without keeping a clip status.
void LogBoardMode(const T_CARD_CAPS& caps)
{
    myprintf(2, "Board Mode : %s%s", caps.hardwareTransform && caps.pureDevice ? "Pure Device, " : "",
             caps.hardwareTransform ? "Hardware Vertex Processing" : "Software Vertex Processing");
}

const char* DepthFormatName(uint32_t format)
{
    const auto entry = std::ranges::find(DEPTH_FORMAT_NAMES, format, &T_FORMAT_NAME::format);
    return entry == std::end(DEPTH_FORMAT_NAMES) ? "" : entry->name;
}

// A line of the start-up timings.
void LogStep(const char* step, T_TIMEUNIT* watch)
{
    myprintf(3, "------%s: %lu ms", step, static_cast<unsigned long>(StopTimeUnitMs(watch) / 1000));
}

// The major number is in the second byte and the minor one in the lowest: 0x103 is logged as 1.3.
// Zero means that the card has no such program.
void LogProgramVersion(const char* kind, uint32_t version)
{
    if (version)
        myprintf(2, "%s Program Version : %d.%d", kind, int(version >> 8 & 0xFF), int(version & 0xFF));
    else
        myprintf(2, "No %s Program", kind);
}

// Reads the pixel size that InitDisplayDevice stores, so it belongs after a successful opening.
void LogOpenedDisplay()
{
    const T_CARD_CAPS& caps = device->Caps();
    myprintf(2, "Screen Mode : %d x %d, %d bits, Depth Stencil Buffer Mode %s FSAA x %d", int(parameters.width), int(parameters.height),
             _PicassoBase->bytesPerPixel * 8, DepthFormatName(parameters.depthFormat), int(parameters.samples));
    LogProgramVersion("Vertex", caps.vertexProgramVersion);
    LogProgramVersion("Fragment", caps.fragmentProgramVersion);
}

T_DEVICE_PARAMETERS ChooseParameters(const T_ADAPTOR& adaptor)
{
    const T_ADAPTOR_DEVICE& type = adaptor.devices[adaptor.activeDevice];
    const T_DEVICE_MODE&    mode = type.modes[type.activeMode];
    // The test against 32 keeps the shift within the mask's width. With a mask of 0x14, type 4 is
    // allowed (0x14 >> 4 is 1) and type 3 is not (0x14 >> 3 is 2, whose lowest bit is 0).
    const bool              canMultisample = type.multisampleType < 32 && mode.multisampleMask >> type.multisampleType & 1;
    T_DEVICE_PARAMETERS     wanted = {mode.width, mode.height, mode.format, mode.depthFormat, canMultisample ? type.multisampleType : 0,
                                      type.presentationInterval, false};
    // A window shares the desktop's pixel format, whatever the mode says, and goes without
    // multisampling. Only its size still comes from the mode.
    if (type.windowed)
    {
        wanted.windowed = true;
        wanted.format = adaptor.desktop.format;
        wanted.samples = 0;
    }
    return wanted;
}

// The device itself takes the whole screen when it isn't windowed.
void ShowWindow()
{
    if (parameters.windowed)
        PlaceHostWindow(int32_t(parameters.width), int32_t(parameters.height), false);
    ShowHostWindow();
    ShowHostCursor(false);
}

// An adapter that records the device's work takes precedence, with its own device type.
const T_ADAPTOR& ChooseAdaptor(uint32_t* type)
{
    const T_ADAPTOR* chosen = nullptr;
    // Runs to the end even after a match, so that the log names every adapter. The first match is
    // the one that counts.
    for (uint32_t i = 0; i < GetAdaptorCount(); ++i)
    {
        const T_ADAPTOR* adaptor = GetAdaptor(i);
        myprintf(0, "Adapter : %s", adaptor->description);
        if (!chosen && strstr(adaptor->description, "PerfHUD"))
            chosen = adaptor;
    }
    const T_ADAPTOR& active = *GetActiveAdaptor();
    *type = chosen ? uint32_t{CARD_REFERENCE} : active.devices[active.activeDevice].type;
    return chosen ? *chosen : active;
}

void SetFixedStates()
{
    const T_CARD_CAPS& caps = device->Caps();
    device->SetRenderState(RenderState::Clipping, 1);
    device->SetRenderState(RenderState::Lighting, 0);
    // Needed only by a card that has fragment programs of at least 1.3 but no vertex programs.
    device->SetRenderState(RenderState::SoftwareVertices, caps.vertexProgramVersion == 0 && caps.fragmentProgramVersion >= 0x103);
    device->SetRenderState(RenderState::Ambient, COLOUR_WHITE);
    device->SetRenderState(RenderState::SeparateAlphaBlend, 1);
    device->SetRenderState(RenderState::AlphaBlendSource, BLEND_SOURCE_ALPHA);
    device->SetRenderState(RenderState::AlphaBlendDestination, BLEND_INVERSE_SOURCE_ALPHA);
    // Stage 1 passes on the alpha of stage 0 unless a combiner sets it otherwise.
    device->SetStageState(1, StageState::AlphaOperation, STAGE_SELECT_2);
    device->SetStageState(1, StageState::AlphaArgument2, STAGE_CURRENT);
    SetFixedFormatDefault();
}

void CreateLayouts()
{
    // The offsets add up the sizes before them: 12 bytes each for position and normal, 4 for the
    // colour and 8 for the coordinates make a vertex of 36 bytes. Whoever fills such buffers must
    // keep to this.
    constexpr T_VERTEX_ELEMENT ELEMENTS[] = {
        {0, ElementType::Float3, ElementUse::Position, 0},
        {12, ElementType::Float3, ElementUse::Normal, 0},
        {24, ElementType::Colour, ElementUse::Colour, 0},
        {28, ElementType::Float2, ElementUse::Coordinates, 0},
    };
    // The last element starts at 68 and has 16 bytes, so a vertex takes 84.
    constexpr T_VERTEX_ELEMENT PARTICULE_ELEMENTS[] = {
        {0, ElementType::Float3, ElementUse::Position, 0},
        {12, ElementType::Colour, ElementUse::Colour, 0},
        {16, ElementType::Colour, ElementUse::Colour, 1},
        {20, ElementType::Float2, ElementUse::Coordinates, 0},
        {28, ElementType::Float2, ElementUse::Coordinates, 1},
        {36, ElementType::Float4, ElementUse::Coordinates, 2},
        {52, ElementType::Float4, ElementUse::Coordinates, 3},
        {68, ElementType::Float4, ElementUse::Coordinates, 4},
    };
    // InitDisplayDevice runs at each restore, but the layouts are kept until ReleaseDirect3D.
    // Without this test every reset would create them again and lose the old ones.
    if (!defaultLayout)
        defaultLayout = device->CreateVertexLayout(ELEMENTS, std::size(ELEMENTS));
    if (!particuleLayout)
        particuleLayout = device->CreateVertexLayout(PARTICULE_ELEMENTS, std::size(PARTICULE_ELEMENTS));
}

// Sets up a device that has just been opened or reset. The states are written anew each time,
// because a Direct3D reset puts them back to their defaults.
void InitDisplayDevice(uint32_t screen)
{
    T_TIMEUNIT watch;
    StartTimeUnitMs(&watch);
    T_PICASSO_BASE* base = _PicassoBase;
    LogBoardMode(device->Caps());

    const uint32_t depthMode = RasterModeFromD3DFormat(parameters.depthFormat);
    base->screenMode = static_cast<uint16_t>(RasterModeFromD3DFormat(parameters.format));
    base->depthMode = static_cast<uint16_t>(depthMode);
    base->bytesPerPixel = static_cast<uint16_t>(GetModeBytesPerPixel(base->screenMode));
    base->multisampleType = parameters.samples;
    // Two colour buffers and one depth buffer: 1024 x 768 with 4 bytes for each pixel in all three
    // gives 12 * 786432 = 9437184 bytes. The value is set, not added, so repeated restores don't
    // pile up.
    SetVideoMemory(VIDEO_FRAME_BUFFERS, (2 * base->bytesPerPixel + GetModeBytesPerPixel(depthMode)) * parameters.width * parameters.height);
    ReadDeviceLimits();

    SetDefaultDeviceStates(screen);
    LogStep("Init GPU ", &watch);
    SetFixedStates();
    LogStep("Set Default Program", &watch);
    SetScreenRect(parameters.width, parameters.height);
    CreateLayouts();
    LogStep("Create Vertex Declaration", &watch);
    base->textureMemory = device->TextureMemory();
    base->drawsInSoftware = device->Caps().drawsInSoftware;
    LogStep("Init GetAvailableTextureMem", &watch);
}

// --- Loss and restore

bool IsLostWithDevice(const T_TEXTURE& texture)
{
    return HasCardTexture(texture.card) && texture.cardPool == POOL_DEFAULT;
}

// A Direct3D reset fails while objects of the default pool still exist, so all this has to happen
// before ReviveDevice can succeed.
void ReleaseLostObjects()
{
    for (T_TEXTURE* texture : _PicassoBase->textures)
    {
        if (!IsLostWithDevice(*texture))
            continue;
        DeactivateResource(texture);
        // Marks the textures that were on the card, so that RestoreLostObjects brings back these
        // and no others.
        texture->lostWithDevice = 1;
    }
    if (DeviceResetHook)
        DeviceResetHook(0);
    ReleaseEnvironmentMap();
    ReleaseRenderTargetSlots(RENDER_TARGETS);
}

void RestoreLostObjects()
{
    for (T_TEXTURE* texture : _PicassoBase->textures)
    {
        if (!texture->lostWithDevice)
            continue;
        texture->lostWithDevice = 0;
        ActivateResource(texture);
    }
    RestoreEnvironmentMap();
    if (DeviceResetHook)
        DeviceResetHook(1);
}

// Stops drawing on every call, but releases objects only when the device was ready: a second call
// finds it lost already. It returns false because ValidateDisplayDevice reports whether the device
// can be used.
bool LoseDevice()
{
    const cSemaphoreLock lock(&_ExecBase.display);
    _PicassoBase->skipDrawing = 1;
    if (_PicassoBase->displayState != DISPLAY_READY)
        return false;
    _PicassoBase->displayState = DISPLAY_LOST;
    ReleaseLostObjects();
    restorePending = true;
    return false;
}

// Whether the device answers, after a reset if it asked for one.
bool ReviveDevice(uint32_t screen)
{
    const auto test = static_cast<uint32_t>(RequestDeviceTest());
    if (test == DEVICE_OK)
        return true;
    // Any other answer means that the device can't be reset yet. The caller gets false, the state
    // stays as it was, and a later call can try again.
    return test == DEVICE_NOT_RESET && RequestDeviceReset(static_cast<int32_t>(screen)) == DEVICE_OK;
}

// Brings a device from lost to ready, both after its first opening and after a real loss. Drawing
// is let in again at the very end, when states and card objects are complete.
bool RestoreDevice(uint32_t screen)
{
    T_TIMEUNIT watch;
    StartTimeUnitMs(&watch);
    if (!device->IsOpen() || !ReviveDevice(screen))
        return false;

    LogStep("Init Device", &watch);
    InitDisplayDevice(screen);
    LogStep("Init Device", &watch);
    // Nothing is pending at the first opening. After a change of mode there is, since
    // CloseDisplayDevice releases the objects of a ready device by way of LoseDevice.
    if (restorePending)
        RestoreLostObjects();
    restorePending = false;
    LogStep("Validate ", &watch);
    _PicassoBase->displayState = DISPLAY_READY;
    _PicassoBase->skipDrawing = 0;
    return true;
}

// Goes down from the wanted mode first, then up from the one above it: with 3 wanted out of 6 the
// order is 3, 2, 1, 0, 4, 5. CreateDisplayDevice reads activeMode through the active adapter, so
// the mode that opened stays recorded there.
bool TryModes(T_ADAPTOR_DEVICE* type)
{
    const uint32_t wanted = type->activeMode;
    // The counter is signed so that the loop can end below 0.
    for (int32_t mode = int32_t(wanted); mode >= 0; --mode)
    {
        type->activeMode = uint32_t(mode);
        if (CreateDisplayDevice(0))
            return true;
    }
    for (uint32_t mode = wanted + 1; mode < type->modeCount; ++mode)
    {
        type->activeMode = mode;
        if (CreateDisplayDevice(0))
            return true;
    }
    return false;
}

// The last resort: the first mode of the first adapter's first device, on the whole screen.
bool TryFirstMode()
{
    T_ADAPTOR* adaptor = SelectAdaptorMode(0, 0, 0);
    adaptor->devices[0].windowed = 0;
    return CreateDisplayDevice(0);
}
}

cDisplayDevice& Device()
{
    return *device;
}

bool InitDisplay(void* window)
{
    _PicassoBase->window = window;
    _PicassoBase->displayState = DISPLAY_CLOSED;
    _PicassoBase->skipDrawing = 1;
    DeviceRequests = {ResetDisplayDevice, TestDisplayDevice};
    // The device must exist before the adapters are enumerated, and a failure of the first step
    // skips the second.
    return InitDirect3D() && EnumerateAdaptors();
}

bool InitDirect3D()
{
    myprintf(3, "Initialising 3d interface");
    device = MakeDisplayDevice(DeviceBackend);
    return device != nullptr;
}

// Callbacks go first, so that none can reach the device while it is taken down. Then go the
// objects made by the device, and the device itself last.
void ReleaseDirect3D()
{
    myprintf(3, "Releasing DX");
    DeviceRequests = {};
    DeviceResetHook = nullptr;
    restorePending = false;
    FreeAdaptors();
    for (T_VERTEX_LAYOUT** layout : {&defaultLayout, &particuleLayout})
    {
        // There may be no device if InitDirect3D has failed. The pointers are cleared in either
        // case, so that CreateLayouts makes new ones for the next device.
        if (device && *layout)
            device->ReleaseVertexLayout(*layout);
        *layout = nullptr;
    }
    device.reset();
    for (uint32_t kind : {VIDEO_FRAME_BUFFERS, VIDEO_TEXTURES, VIDEO_GEOMETRY})
        SetVideoMemory(kind, 0);
}

// The wishes are written into the adapter's record, where ChooseParameters picks them up at each
// attempt. An open device has to be closed first, because CreateDisplayDevice refuses while one is
// ready.
void OpenDisplay(uint32_t mode, bool windowed, uint32_t adaptor, uint32_t deviceType, uint32_t presentationInterval,
                 uint32_t multisampleType)
{
    CloseDisplayDevice(0);
    T_ADAPTOR*        active = SelectAdaptorMode(adaptor, deviceType, mode);
    T_ADAPTOR_DEVICE& type = active->devices[active->activeDevice];
    type.windowed = windowed;
    type.presentationInterval = presentationInterval;
    type.multisampleType = multisampleType;

    if (!TryModes(&type) && !TryFirstMode())
    {
        ENGINE_FAULT("No screen resolution could be determined,fatal error");
        EndProcess(-1);
    }
    LogOpenedDisplay();
}

// False also means that a ready device was there already and has been left alone.
bool CreateDisplayDevice(uint32_t screen)
{
    if (_PicassoBase->displayState == DISPLAY_READY)
        return false;

    T_TIMEUNIT watch;
    StartTimeUnitMs(&watch);
    uint32_t         type;
    const T_ADAPTOR& adaptor = ChooseAdaptor(&type);
    // Size and format come from the active adapter even when ChooseAdaptor has picked another one
    // to open the device on.
    parameters = ChooseParameters(*GetActiveAdaptor());
    const bool opened = device->Open(adaptor.index, type, parameters) == DEVICE_OK;
    if (opened)
    {
        ShowWindow();
        _PicassoBase->displayState = DISPLAY_LOST;      // until it answers
        // The outcome isn't part of the result: a device that opened but doesn't answer yet still
        // gives true. It stays lost until a later ValidateDisplayDevice succeeds.
        ValidateDisplayDevice(screen, true);
    }
    LogStep("Create Video Device", &watch);
    return opened;
}

void CloseDisplayDevice(uint32_t screen)
{
    if (_PicassoBase->displayState == DISPLAY_CLOSED)
        return;
    // A lost device has released its objects already and can be closed straight away. A ready one
    // is cleared to black while it still draws, then gives up its objects.
    if (_PicassoBase->displayState == DISPLAY_READY)
    {
        ClearScreen(COLOUR_BLACK);
        ValidateDisplayDevice(screen, false);
    }
    device->Close();
    _PicassoBase->displayState = DISPLAY_CLOSED;
}

void CloseScreenDisplay(uint32_t screen)
{
    // Only screen 0 is ever opened.
    if (screen == 0)
        CloseDisplayDevice(screen);
}

bool ValidateDisplayDevice(uint32_t screen, bool valid)
{
    return valid ? RestoreDevice(screen) : LoseDevice();
}

int32_t ResetDisplayDevice(int32_t)
{
    // The interval stays 0 for later resets too, until CreateDisplayDevice chooses the parameters
    // afresh.
    parameters.interval = 0;
    return static_cast<int32_t>(device->Reset(parameters));
}

int32_t TestDisplayDevice()
{
    return static_cast<int32_t>(device->Test());
}

void SetScreenRect(uint32_t width, uint32_t height)
{
    T_PICASSO_BASE* base = _PicassoBase;
    base->x0 = base->y0 = 0;
    base->x1 = static_cast<uint16_t>(width);
    base->y1 = static_cast<uint16_t>(height);
    // Non-zero only if the picture is at least three times as wide as high, as with three screens
    // side by side: 3840 x 1024 gives 1280, while 1920 x 1080 gives 0.
    base->centreThird = static_cast<uint16_t>(3 * height <= width ? width / 3 : 0);
    SetViewport(0, 0, int32_t(width), int32_t(height));
}

void SetDefaultVertexDeclaration()
{
    device->SetVertexLayout(defaultLayout);
}

void SetParticuleVertexDeclaration()
{
    device->SetVertexLayout(particuleLayout);
}
