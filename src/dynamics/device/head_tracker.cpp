#include "dynamics/device/head_tracker.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "dynamics/device/drivers.h"
#include "exec/memory/memory.h"
#include "host/process/library.h"
#include "host/settings/settings.h"

constexpr const char* SETTINGS = "Devices";
constexpr const char* LIBRARY = "NPClient.so";
constexpr uint32_t    ALL_SIX_VALUES = 119;
constexpr uint32_t    PROGRAM_PROFILE = 13901;
constexpr size_t      TRACKED_AXES = 6;

// The library's functions take and give 32-bit values; 0 is success. All but the signature may be missing.
static struct
{
    uint32_t (*registerWindow)(uint32_t window);
    uint32_t (*unregisterWindow)();
    uint32_t (*registerProfile)(uint32_t profile);
    uint32_t (*queryVersion)(uint16_t* version);
    uint32_t (*requestData)(uint32_t values);
    uint32_t (*getSignature)(T_TRACKER_SIGNATURE* signature);
    uint32_t (*getData)(T_TRACKER_FRAME* frame);
    uint32_t (*stopCursor)();
    uint32_t (*startTransmission)();
    uint32_t (*stopTransmission)();
    T_HOST_LIBRARY* library;
} client;

template <class Function>
static bool Bind(Function*& function, const char* name)
{
    function = reinterpret_cast<Function*>(FindInLibrary(client.library, name));
    return function;
}

uint32_t GetNPClientPath(std::string* folder)
{
    if (!folder)
        return TRACKER_NO_BUFFER;
    return cHostSettings(SETTINGS).GetText("HeadTracker", folder) ? TRACKER_OK : TRACKER_MISSING;
}

static bool IsKnownSignature()
{
    T_TRACKER_SIGNATURE signature{};
    std::string first, second;
    const cHostSettings settings(SETTINGS);
    return client.getSignature(&signature) == TRACKER_OK &&
           settings.GetText("HeadTrackerSignature1", &first) && settings.GetText("HeadTrackerSignature2", &second) &&
           first == std::string(signature.first, strnlen(signature.first, sizeof(signature.first))) &&
           second == std::string(signature.second, strnlen(signature.second, sizeof(signature.second)));
}

uint32_t LoadNPClient(const char* folder)
{
    const std::string path = std::string(folder) + (*folder ? "\\" : "") + LIBRARY;
    client = {};
    client.library = OpenHostLibrary(path.c_str());
    if (!client.library)
        return TRACKER_MISSING;
    if (!Bind(client.getSignature, "NP_GetSignature") || !IsKnownSignature())
    {
        CloseHostLibrary(client.library);
        client = {};
        return TRACKER_MISSING;
    }
    Bind(client.registerWindow, "NP_RegisterWindowHandle");
    Bind(client.unregisterWindow, "NP_UnregisterWindowHandle");
    Bind(client.registerProfile, "NP_RegisterProgramProfileID");
    Bind(client.queryVersion, "NP_QueryVersion");
    Bind(client.requestData, "NP_RequestData");
    Bind(client.getData, "NP_GetData");
    Bind(client.stopCursor, "NP_StopCursor");
    Bind(client.startTransmission, "NP_StartDataTransmission");
    Bind(client.stopTransmission, "NP_StopDataTransmission");
    return TRACKER_OK;
}

bool StartHeadTrackerClient()
{
    std::string folder;
    if (GetNPClientPath(&folder) != TRACKER_OK || LoadNPClient(folder.c_str()) != TRACKER_OK)
        return false;
    uint16_t version;
    if (!client.registerWindow || client.registerWindow(0) != TRACKER_OK || !client.queryVersion ||
        client.queryVersion(&version) != TRACKER_OK)
        return false;
    if (client.requestData)
        client.requestData(ALL_SIX_VALUES);
    if (client.registerProfile)
        client.registerProfile(PROGRAM_PROFILE);
    return client.stopCursor && client.stopCursor() == TRACKER_OK && client.startTransmission && client.startTransmission() == TRACKER_OK;
}

static int32_t WholePart(float value)
{
    constexpr float LARGEST = 2147483520.0f;        // the last float below 2^31
    return std::isnan(value) ? 0 : int32_t(std::clamp(value, -LARGEST, LARGEST));
}

// The word for previous buttons holds the number of the last frame taken.
static int32_t ReadHeadTracker(t_device* device)
{
    T_TRACKER_FRAME* frame = static_cast<T_TRACKER_FRAME*>(device->block);
    if (!client.getData || !frame)
        return TRACKER_MISSING;
    if (const uint32_t result = client.getData(frame))
        return int32_t(result);
    if (frame->status != 0)
        return TRACKER_INVALID_FRAME;
    if (frame->number == device->previousButtons)
        return TRACKER_OK;

    const float values[TRACKED_AXES] = {frame->pitch, frame->roll, frame->yaw, frame->x, frame->z, frame->y};
    for (size_t i = 0; i < std::min<size_t>(TRACKED_AXES, device->axisCount); ++i)
        device->axes[i].value = WholePart(values[i]);
    device->previousButtons = frame->number;
    return TRACKER_OK;
}

static int32_t CloseHeadTracker(t_device* device)
{
    if (client.stopTransmission)
        client.stopTransmission();
    if (client.unregisterWindow)
        client.unregisterWindow();
    if (device->block)
        FreeMem(device->block);
    device->block = nullptr;
    return 1;
}

static int32_t HeadTrackerDriver(t_device* device, uint32_t code)
{
    switch (OperationOf(code))
    {
    case DEVICE_OPEN:
        device->flags |= DEVICE_POLLED;
        device->kind = KIND_HEAD_TRACKER;
        return 1;
    case DEVICE_CLOSE:
        return CloseHeadTracker(device);
    case DEVICE_VALUE:
        ReadHeadTracker(device);
        return 1;
    default:
        return 0;
    }
}

bool OpenHeadTracker()
{
    if (!StartHeadTrackerClient())
        return false;
    t_device* device = NewDevice(DEVICE_HEAD_TRACKER, HeadTrackerDriver, ReadHeadTracker, "HeadTracking");
    if (!device)
        return false;
    device->block = AllocRecord<T_TRACKER_FRAME>();
    if (device->block && CreateDevice(device))
        return true;
    RemoveDevice(device);
    return false;
}
