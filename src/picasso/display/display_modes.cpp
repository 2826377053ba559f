// The table of display adapters, device types and screen modes, and the questions that others ask it.
#include "picasso/display/display_modes.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <memory>

#include "exec/core/log.h"
#include "exec/exec_base.h"
#include "picasso/display/device.h"

namespace
{
constexpr uint32_t MIN_WIDTH = 640, MIN_HEIGHT = 400;
constexpr uint32_t MAX_WINDOW_SIZE = 8192;      // every card can draw that
constexpr uint32_t DEFAULT_WIDTH = 640, DEFAULT_HEIGHT = 480;

// Indexed by the device type number, so the order is fixed: 1 gives "HAL" and 2 gives "REF".
constexpr const char* DEVICE_TYPE_NAMES[] = {nullptr, "HAL", "REF", "SW", "NONE"};

constexpr uint32_t DISPLAY_FORMATS[] = {CARD_A8R8G8B8, CARD_X8R8G8B8, CARD_R5G6B5};

// Entries below adaptorCount have at least one device, and each counted device has at least one
// mode. The clamps with "count - 1" further down rely on this.
std::unique_ptr<T_ADAPTOR[]> adaptors;
uint32_t adaptorCount;
uint32_t activeAdaptor;

T_ADAPTOR_DEVICE* ActiveDevice()
{
    return adaptorCount ? &adaptors[activeAdaptor].devices[adaptors[activeAdaptor].activeDevice] : nullptr;
}

// Highest format number first, then by width and height: 16-bit modes lead.
bool CompareDeviceModes(const T_DISPLAY_MODE& a, const T_DISPLAY_MODE& b)
{
    // Format 23 comes before 22, and 22 before 21. FindDefaultMode and FindWindowModeIndex depend
    // on this order.
    if (a.format != b.format)
        return a.format > b.format;
    return a.width != b.width ? a.width < b.width : a.height < b.height;
}

// The adapter's usable modes, each once with its highest refresh rate.
std::vector<T_DISPLAY_MODE> CollectModes(const T_DISPLAY_ADAPTER& adapter)
{
    std::vector<T_DISPLAY_MODE> modes;
    for (const T_DISPLAY_MODE& mode : adapter.modes)
    {
        if (mode.width < MIN_WIDTH || mode.height < MIN_HEIGHT ||
            std::ranges::find(DISPLAY_FORMATS, mode.format) == std::end(DISPLAY_FORMATS))
            continue;
        // Modes that differ only in refresh rate become one entry: 800x600 at 60 and at 75 Hz is
        // kept once, with 75.
        const auto same = std::ranges::find_if(modes, [&](const T_DISPLAY_MODE& other)
            { return other.width == mode.width && other.height == mode.height && other.format == mode.format; });
        if (same == modes.end())
            modes.push_back(mode);
        else
            same->refreshRate = std::max(same->refreshRate, mode.refreshRate);
    }
    std::ranges::stable_sort(modes, CompareDeviceModes);
    return modes;
}

// The first depth format that goes with a display format; 0 when there is none.
uint32_t ChooseDepthStencilFormat(const T_DISPLAY_FORMAT& format)
{
    // The first match wins, so the order of this list is the preference: 32 bits, then 24, then
    // 16.
    constexpr uint32_t BY_PREFERENCE[] = {CARD_D32, CARD_D24X8, CARD_D24S8, CARD_D24X4S4, CARD_D16_LOCKABLE, CARD_D16};
    for (uint32_t depth : BY_PREFERENCE)
    {
        if (std::ranges::find(format.depthFormats, depth) != format.depthFormats.end())
            return depth;
    }
    return CARD_NONE;
}

// Modes are appended in the order given, so the sorting of CollectModes carries over to the
// device. Once MAX_DEVICE_MODES is reached the rest are dropped, which are the last ones in that
// order.
void AddModes(T_ADAPTOR_DEVICE* device, const std::vector<T_DISPLAY_MODE>& modes, const T_CARD_TYPE_INFO& type)
{
    for (const T_DISPLAY_MODE& mode : modes)
    {
        const auto     format = std::ranges::find(type.formats, mode.format, &T_DISPLAY_FORMAT::format);
        // A display format that this device type doesn't list counts as having no depth format,
        // and its modes are left out. The format iterator is therefore valid wherever it is read
        // below.
        const uint32_t depth = format == type.formats.end() ? CARD_NONE : ChooseDepthStencilFormat(*format);
        if (depth == CARD_NONE || device->modeCount == MAX_DEVICE_MODES)
            continue;

        // Captured films keep the plain picture.
        const bool multisampled = !_ExecBase.capture;
        device->modes[device->modeCount++] = {mode.width, mode.height, mode.format, mode.refreshRate, depth,
                                              multisampled ? format->multisampleMask : 0, multisampled ? format->qualityCount : 0};
    }
}

// The 640 x 480 mode in 16 bits, else the last one in 32 bits.
uint32_t FindDefaultMode(const T_ADAPTOR_DEVICE& device)
{
    // Stays 0, the first mode, when the device has no mode of the default size.
    uint32_t found = 0;
    for (uint32_t i = 0; i < device.modeCount; ++i)
    {
        const T_DEVICE_MODE& mode = device.modes[i];
        if (mode.width != DEFAULT_WIDTH || mode.height != DEFAULT_HEIGHT)
            continue;
        found = i;
        // The 16-bit modes lead the list, so a match here is final. Without one the loop runs on,
        // and a later 32-bit match replaces an earlier one.
        if (Is16BitFormat(mode.format))
            break;
    }
    return found;
}

// Fills the next free device slot for each wanted type, hardware first, and counts the slot only
// when it got a mode. A type without usable modes leaves its slot to the next type.
void AddDevices(T_ADAPTOR* adaptor, const T_DISPLAY_ADAPTER& adapter)
{
    const std::vector<T_DISPLAY_MODE> modes = CollectModes(adapter);
    for (uint32_t wanted : {CARD_HARDWARE, CARD_REFERENCE})
    {
        const auto type = std::ranges::find(adapter.types, wanted, &T_CARD_TYPE_INFO::type);
        if (type == adapter.types.end())
            continue;

        T_ADAPTOR_DEVICE& device = adaptor->devices[adaptor->deviceCount];
        // Clears what a type without modes may have left in this slot, above all its mode count.
        device = {};
        device.type = wanted;
        device.name = DEVICE_TYPE_NAMES[wanted];
        device.vertexProgramVersion = static_cast<uint16_t>(type->caps.vertexProgramVersion);
        device.fragmentProgramVersion = static_cast<uint16_t>(type->caps.fragmentProgramVersion);
        AddModes(&device, modes, *type);
        device.activeMode = FindDefaultMode(device);
        if (device.modeCount)
            ++adaptor->deviceCount;
    }
}

const T_ADAPTOR* AdaptorOrActive(uint32_t adaptor)
{
    // With an empty table the active index 0 is not below the count 0, so this case gives null
    // too.
    const uint32_t index = adaptor == ACTIVE_ADAPTOR ? activeAdaptor : adaptor;
    return index < adaptorCount ? &adaptors[index] : nullptr;
}
}

bool Is16BitFormat(uint32_t format)
{
    return format == CARD_R5G6B5 || format == CARD_X1R5G5B5 || format == CARD_A1R5G5B5;
}

// Builds the table anew from the device's adapter list and makes the first entry active. Pointers
// into the earlier table are dead afterwards. Returns false when no adapter has a usable device.
bool EnumerateAdaptors()
{
    adaptors = std::make_unique<T_ADAPTOR[]>(MAX_ADAPTORS);
    adaptorCount = 0;
    activeAdaptor = 0;

    const std::vector<T_DISPLAY_ADAPTER>& adapters = Device().Adapters();
    for (uint32_t i = 0; i < adapters.size() && adaptorCount < MAX_ADAPTORS; ++i)
    {
        T_ADAPTOR& adaptor = adaptors[adaptorCount];
        adaptor = {};
        // The platform's number can differ from the position in the table. If adapter 0 has no
        // usable mode, adapter 1 takes position 0 and keeps index 1.
        adaptor.index = i;
        adaptor.desktop = adapters[i].desktop;
        // A longer description is cut to 511 characters and the terminator.
        snprintf(adaptor.description, sizeof(adaptor.description), "%s", adapters[i].description.c_str());
        AddDevices(&adaptor, adapters[i]);
        // A refused adapter isn't counted, and the next one overwrites its entry.
        if (adaptor.deviceCount)
            ++adaptorCount;
    }
    return adaptorCount != 0;
}

void FreeAdaptors()
{
    adaptors.reset();
    adaptorCount = 0;
    activeAdaptor = 0;
}

// The table must hold an adaptor: with a count of 0, "count - 1" would wrap and clamp nothing.
// Indices too high become the last one, so device 3 of 2 becomes 1. The choice is stored at each
// level, so every adaptor remembers its own device and every device its own mode.
T_ADAPTOR* SelectAdaptorMode(uint32_t adaptor, uint32_t device, uint32_t mode)
{
    activeAdaptor = std::min(adaptor, adaptorCount - 1);
    T_ADAPTOR& active = adaptors[activeAdaptor];
    active.activeDevice = std::min(device, active.deviceCount - 1);
    T_ADAPTOR_DEVICE& chosen = active.devices[active.activeDevice];
    chosen.activeMode = std::min(mode, chosen.modeCount - 1);
    return &active;
}

// Unlike GetAdaptor this checks nothing, so it may be called only while the table exists.
T_ADAPTOR* GetActiveAdaptor()
{
    return &adaptors[activeAdaptor];
}

uint32_t GetAdaptorCount()
{
    return adaptorCount;
}

const T_ADAPTOR* GetAdaptor(uint32_t adaptor)
{
    return adaptor < adaptorCount ? &adaptors[adaptor] : nullptr;
}

const char* GetAdaptorName(uint32_t adaptor)
{
    return adaptor < adaptorCount ? adaptors[adaptor].description : nullptr;
}

uint32_t GetActiveAdaptorIndex()
{
    return activeAdaptor;
}

uint32_t GetActiveAdaptorDeviceIndex()
{
    return adaptorCount ? adaptors[activeAdaptor].activeDevice : 0;
}

const char* GetAdaptorDeviceName(uint32_t device)
{
    return adaptorCount && device < adaptors[activeAdaptor].deviceCount ? adaptors[activeAdaptor].devices[device].name : nullptr;
}

// 0 is also the index of the first mode, so the result doesn't tell whether there is an adaptor.
uint32_t GetDeviceModeIndex()
{
    const T_ADAPTOR_DEVICE* device = ActiveDevice();
    return device ? device->activeMode : 0;
}

// The buffer's size isn't passed, so the caller must provide room: "1280x1024 32 bit" takes 17
// bytes with its terminator. On false the buffer is left as it was.
bool GetDeviceModeName(uint32_t mode, char* buffer)
{
    const T_ADAPTOR_DEVICE* device = ActiveDevice();
    if (!device || mode >= device->modeCount)
        return false;

    const T_DEVICE_MODE& entry = device->modes[mode];
    // CARD_R5G6B5 is the one 16-bit format that CollectModes lets in, so comparing with it is
    // enough here.
    sprintf(buffer, "%dx%d %s", int(entry.width), int(entry.height), entry.format == CARD_R5G6B5 ? "16 bit" : "32 bit");
    return true;
}

namespace
{
struct T_WANTED_MODE
{
    T_ADAPTOR_DEVICE* type = nullptr;       // null: the text names no size, or there is no adaptor
    uint32_t          width = 0, height = 0;
    uint32_t          index = 0;            // the type's mode count when it has none
};

// Without a mode of that depth one with 16 bits will do. The type's mode count when it has none.
uint32_t FindSize(const T_ADAPTOR_DEVICE& type, uint32_t width, uint32_t height, uint32_t bits)
{
    // The first pass looks for the wanted depth, the second for 16 bits. A depth of 32, or 0 when
    // the text names none, starts with the 32-bit modes.
    for (bool wants16Bits : {bits == 16, true})
    {
        for (uint32_t i = 0; i < type.modeCount; ++i)
        {
            const T_DEVICE_MODE& mode = type.modes[i];
            if (mode.width == width && mode.height == height && Is16BitFormat(mode.format) == wants16Bits)
                return i;
        }
    }
    return type.modeCount;
}

T_WANTED_MODE FindMode(const char* text, uint32_t adaptor, uint32_t device)
{
    T_WANTED_MODE wanted;
    uint32_t      bits = 0;
    // Two numbers are enough: "1280x1024" leaves bits at 0, which FindSize treats like 32. "1280"
    // alone yields one number, so type stays null and index 0.
    if (!adaptorCount || sscanf(text, "%ux%ux%u", &wanted.width, &wanted.height, &bits) < 2)
        return wanted;

    // Clamped in the same way as in SelectAdaptorMode, so the index found fits the device that
    // would be selected there.
    T_ADAPTOR& chosen = adaptors[std::min(adaptor, adaptorCount - 1)];
    wanted.type = &chosen.devices[std::min(device, chosen.deviceCount - 1)];
    wanted.index = FindSize(*wanted.type, wanted.width, wanted.height, bits);
    return wanted;
}
}

uint32_t FindScreenModeIndex(const char* text, uint32_t adaptor, uint32_t device)
{
    const T_WANTED_MODE wanted = FindMode(text, adaptor, device);
    // Covers two cases: no type, where index is 0, and a mode that was found.
    if (!wanted.type || wanted.index < wanted.type->modeCount)
        return wanted.index;

    // The mode was chosen for another monitor.
    const T_DISPLAY_MODE& desktop = adaptors[std::min(adaptor, adaptorCount - 1)].desktop;
    // The depth in the text no longer counts here: the desktop's size is looked up in 32 bits
    // first, then in 16.
    const uint32_t        index   = FindSize(*wanted.type, desktop.width, desktop.height, 32);
    const bool            isFound = index < wanted.type->modeCount;
    myprintf(1, "There is no screen mode %s: the %s is taken", text, isFound ? "desktop's" : "first one");
    return isFound ? index : 0;
}

uint32_t FindWindowModeIndex(const char* text, uint32_t adaptor, uint32_t device)
{
    const T_WANTED_MODE wanted = FindMode(text, adaptor, device);
    if (!wanted.type || wanted.index < wanted.type->modeCount)
        return wanted.index;
    // The size wasn't found, so index equals the mode count. If that is MAX_DEVICE_MODES there is
    // no room for another entry.
    if (wanted.index == MAX_DEVICE_MODES || wanted.width < MIN_WIDTH || wanted.height < MIN_HEIGHT ||
        wanted.width > MAX_WINDOW_SIZE || wanted.height > MAX_WINDOW_SIZE)
    {
        myprintf(1, "There can be no window of %s: the first screen mode is taken", text);
        return 0;
    }
    T_DEVICE_MODE* modes = wanted.type->modes;
    // The new entry takes format, refresh rate, depth format and multisampling from the last mode,
    // which is a 32-bit one if the adapter list gave any. A counted device has at least one mode,
    // so index - 1 is valid.
    modes[wanted.index] = modes[wanted.index - 1];
    modes[wanted.index].width = wanted.width;
    modes[wanted.index].height = wanted.height;
    // Returns the old count, which is the new entry's index: with 40 modes the size goes to entry
    // 40 and the count becomes 41. The entry stands outside the sorted order, but asking for the
    // same size again finds it.
    return wanted.type->modeCount++;
}

uint16_t GetVertexProgramVersion(uint32_t adaptor)
{
    const T_ADAPTOR* entry = AdaptorOrActive(adaptor);
    return entry ? entry->devices[entry->activeDevice].vertexProgramVersion : 0;
}

uint16_t GetFragmentProgramVersion(uint32_t adaptor)
{
    const T_ADAPTOR* entry = AdaptorOrActive(adaptor);
    return entry ? entry->devices[entry->activeDevice].fragmentProgramVersion : 0;
}
