// What the task bar's views show.
#include <algorithm>
#include <cmath>

#include "exec/Platform/laptop.h"
#include "exec/Platform/main_thread.h"
#include "exec/core/ring_buffer.h"
#include "exec/exec.h"
#include "exec/memory/memory_debug.h"
#include "intuition/input/mouse.h"
#include "intuition/intuition_base.h"
#include "intuition/session/session.h"
#include "intuition/session/session_internal.h"
#include "intuition/session/task_bar.h"
#include "picasso/display/display.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"

namespace
{
// Draws the small live readings that the task bar's views can show. AddTaskBarViewTypes prepares
// the shared samples and registers a draw function for each gauge; a view then has its function
// called with the area to fill. Most gauges only read a value and print it, some over a bar from
// DrawBar. Frame rate, control time and slow passes also keep a history, which moves on when they
// are drawn. FreeViewBuffers gives the ring of control times back.
constexpr uint32_t SAMPLES = 32;

constexpr uint32_t COLOUR_USED   = 0xFFF00000;
constexpr uint32_t COLOUR_FREE   = 0xFF00F070;
constexpr uint32_t COLOUR_SLOW   = 0xFFFF0000;
constexpr uint32_t COLOUR_MEDIUM = 0xFFF88000;
constexpr uint32_t COLOUR_FAST   = 0xFF00FF00;

// There is one set for all views, so two views of the same gauge share and advance the same
// history.
struct T_SAMPLES
{
    T_RBUFFER  controlTimes;        // microseconds
    T_TIMEUNIT frameWatch;
    float      frameRate;           // smoothed
    uint32_t   slowPasses;          // of the control task, longer than its period
};
T_SAMPLES samples;

// --- Bars

// A share of the width in the first colour, the rest in the second.
void DrawBar(const T_RPOS* area, int32_t height, int32_t aboveBottom, uint64_t part, uint64_t whole, uint32_t first, uint32_t second)
{
    // An area 100 wide with part 30 of 120 gives 25 pixels. The product is formed in 64 bits
    // because the parts may be byte counts. A part above the whole fills the bar, and a whole of 0
    // leaves it in the second colour without dividing.
    const int32_t width = whole ? static_cast<int32_t>(static_cast<uint64_t>(area->w) * std::min(part, whole) / whole) : 0;
    // The distance runs from the bottom edge to the top of the bar. In an area 40 high, 6 above
    // the bottom with height 4 covers rows 34 to 37 and leaves two rows below.
    const int32_t y     = area->y + area->h - aboveBottom;
    DrawRectangle(area->x, y, width, height, first);
    DrawRectangle(area->x + width, y, area->w - width, height, second);
}

void DrawUsedBar(const T_RPOS* area, int32_t height, int32_t aboveBottom, uint64_t free, uint64_t total)
{
    // 30 free of 100 gives 70 used. If more is free than the total, used is 0, as the unsigned
    // difference would wrap to a huge number.
    DrawBar(area, height, aboveBottom, total > free ? total - free : 0, total, COLOUR_USED, COLOUR_FREE);
}

// --- Memory and data

void DrawTime(const T_RPOS*)
{
    T_DATE_TIME now;
    GetLocalDate(&now);
    Print("%02d:%02d:%02d", now.hour, now.minute, now.second);
}

void DrawMemory(const T_RPOS* area)
{
    char unit[64];
    DrawUsedBar(area, 4, 6, AvailableMem(MEM_MAIN), TotalMemType(MEM_MAIN));
    Print("%s", MemUnit(AvailableMem(MEM_MAIN), unit));
}

void DrawMemoryInBytes(const T_RPOS* area)
{
    char unit[64];
    DrawUsedBar(area, 4, 6, AvailableMem(MEM_MAIN), TotalMemType(MEM_MAIN));
    Print("%s", DecimalUnit(static_cast<int64_t>(AvailableMem(MEM_MAIN)), unit));
}

void DrawAllocations(const T_RPOS*)
{
    Print("%lu allocs", static_cast<unsigned long>(CountRecordedBlocks()));
}

void DrawDataLoaded(const T_RPOS*)
{
    char unit[64];
    Print("%s", MemUnit(_ResourceBase.totalLoaded, unit));
}

void DrawLastFile(const T_RPOS*)
{
    char unit[64];
    Print("%s", MemUnit(GetLoadFileSize(), unit));
}

void DrawSessions(const T_RPOS*)
{
    char unit[64];
    Print("%s", DecimalUnit(_SessionBase.openCounter + 1, unit));
}

void DrawMemoryLost(const T_RPOS*)
{
    const T_SESSION_MEMORY& memory = _SessionBase.memory;
    char                    all[64];
    char                    lately[64];
    // Both values are made signed before subtracting, so a gain shows as a negative loss: first
    // 500 and latest 520 give -20.
    DecimalUnit(static_cast<int64_t>(memory.first) - static_cast<int64_t>(memory.latest), all);
    Print("%s (%s)", all, DecimalUnit(memory.lostLately, lately));
}

void DrawVideoMemory(const T_RPOS* area)
{
    constexpr uint32_t NO_VALUE = 3'000'000'000;

    char     unit[64];
    uint32_t free = GetFreeVideoMemory();
    // A figure this large is not taken as an amount. With 0 free, the bar shows as fully used once
    // something is in use.
    if (free > NO_VALUE)
        free = 0;
    uint64_t used = 0;
    for (const uint32_t kind : {VIDEO_FRAME_BUFFERS, VIDEO_TEXTURES, VIDEO_GEOMETRY})
        used += GetVideoMemoryUsed(kind);
    // The total is made up of free and used, so the first part of the bar is exactly what the
    // three kinds use.
    DrawUsedBar(area, 2, 4, free, used + free);
    Print("%s", MemUnit(free, unit));
}

void DrawSoundMemory(const T_RPOS* area)
{
    char unit[64];
    DrawUsedBar(area, 4, 6, AvailableMem(MEM_SOUND), TotalMemType(MEM_SOUND));
    Print("%s", DecimalUnit(static_cast<int64_t>(AvailableMem(MEM_SOUND)), unit));
}

// --- Times

float SampleFrameRate()
{
    constexpr float SECOND = 1'000'000.0f;
    constexpr float MEMORY = 200'000.0f;        // microseconds after which a rate counts for little

    // At least one microsecond, because the rate divides by it. The watch starts again at once, so
    // each interval runs from one call to the next.
    const uint32_t time = std::max(StopTimeUnit(&samples.frameWatch), 1u);
    StartTimeUnit(&samples.frameWatch);
    const float rate   = SECOND / static_cast<float>(time);
    // The weight of the old rate falls with the time that has passed, not with the number of
    // frames, which makes the smoothing alike at high and low rates. After 10,000 microseconds the
    // old rate keeps about 95 percent, after 200,000 about 37.
    const float weight = std::exp(-static_cast<float>(time) / MEMORY);
    samples.frameRate  = (1.0f - weight) * rate + weight * samples.frameRate;
    // The caller gets the raw rate; the smoothed one is left in the samples.
    return rate;
}

void DrawFrameRate(const T_RPOS* area)
{
    constexpr float SLOW   = 30.0f;
    constexpr float MEDIUM = 60.0f;
    constexpr float FULL   = 120.0f;

    // This call has to come first, since it updates the smoothed rate read on the next line.
    const float    rate     = SampleFrameRate();
    const float    smoothed = samples.frameRate;
    const uint32_t colour   = smoothed < SLOW ? COLOUR_SLOW : smoothed < MEDIUM ? COLOUR_MEDIUM : COLOUR_FAST;
    // The bar's length follows the raw rate and its colour the smoothed one. 60 fps fills half the
    // width, and from 120 on it is full.
    const int32_t  width    = static_cast<int32_t>(static_cast<float>(area->w) * std::min(rate / FULL, 1.0f));
    DrawRectangle(area->x, area->y, width, area->h, colour);
    if (smoothed < 1.0f || rate < 1.0f)
        Print("%3.1f fps (%3.1f)", double{smoothed}, double{rate});
    else
        Print("%3.0f fps (%3.0f)", double{smoothed}, double{rate});
}

// Divides by the number of samples held, not by the ring's size, so the mean is right before the
// ring is full. An empty ring gives 0. The order of the samples does not matter for a mean.
uint32_t MeanOf(const T_RBUFFER& ring)
{
    uint64_t sum = 0;
    for (uint32_t i = 0; i < ring.count; ++i)
        sum += reinterpret_cast<const uint32_t*>(ring.data)[i];
    return static_cast<uint32_t>(sum / std::max(ring.count, 1u));
}

void DrawControlTime(const T_RPOS*)
{
    const uint32_t time = MainLoop.lastControlTime;
    char           mean[64];
    char           latest[64];
    // Stored before the mean is taken, so the latest time is part of it.
    WriteToRBuffer(&samples.controlTimes, &time);
    Print("%s [%s]", TimeUnit(MeanOf(samples.controlTimes), mean), TimeUnit(time, latest));
}

void DrawSlowTask(const T_RPOS*)
{
    constexpr uint32_t MILLISECOND = 1000;

    // The period is brought to microseconds first: a period of 10 sets the limit at 10,000, and a
    // pass of exactly that length is not slow.
    if (MainLoop.lastControlTime > _ExecBase.controlTaskPeriod * MILLISECOND)
        ++samples.slowPasses;
    Print("%d", static_cast<int>(samples.slowPasses));
}

// --- Mouse

void DrawMouse(const T_RPOS*)
{
    int16_t x, y;
    GetMouseXY(&x, &y);
    Print("%d,%d %d", x, y, GetMouseButtons());
}

void DrawMouseMovement(const T_RPOS*)
{
    const T_MOUSE_READ* mouse = CurrentScreen()->mouseRead;
    if (!mouse)
        return;
    const T_POINT position = mouse->position;
    const T_POINT previous = mouse->previous;
    Print("%d,%d", position.x - previous.x, position.y - previous.y);
}

// --- The machine

void DrawBattery(const T_RPOS* area)
{
    constexpr int HOUR    = 3600;
    constexpr int LONGEST = 20 * HOUR;     // more is no estimate

    if (!IsLaptop())
    {
        Print("AC mode");
        return;
    }
    const int percent = static_cast<int>(GetBatteryPercent());
    const int seconds = static_cast<int>(GetBatteryTimeLeft());
    // The colours are the other way round than in DrawUsedBar, because the first part here is the
    // charge that is left.
    DrawBar(area, 4, 6, GetBatteryPercent(), 100, COLOUR_FREE, COLOUR_USED);
    if (GetPowerSource() != POWER_BATTERY)
        Print("AC mode: %d %c", percent, '%');
    else if (seconds > 0 && seconds < LONGEST)
        Print("%d %c -> %02d h %02d m", percent, '%', seconds / HOUR, seconds % HOUR / 60);
    else
        Print("%d %c", percent, '%');
}

// The cases are tried in order: no adapter, an adapter without a connection, then the signal. A
// connected adapter with a signal of 0 draws nothing.
void DrawNetwork(const T_RPOS* area)
{
    if (!HasWirelessAdapter())
        Print("Deconnecte.");
    else if (!IsWirelessConnected())
        Print("Connection filaire.");
    else if (const uint32_t signal = GetWirelessSignal())
    {
        DrawBar(area, 4, 6, signal, 100, COLOUR_FREE, COLOUR_USED);
        Print("Signal: %d %c", static_cast<int>(signal), '%');
    }
}
}

// --- Registration: a session stores views by their place in this order.

void AddTaskBarViewTypes(t_Window* taskBar)
{
    // The catalog number counts only where the name is null; gauges with a fixed name carry 0.
    struct T_GAUGE
    {
        T_TASKBAR_DRAW draw;
        uint32_t       text;        // of the catalog "Views"
        const char*    name;        // in its place
    };
    // The position is the view type, and it differs from the text number: DrawVideoMemory is type
    // 12 with text 15. An entry put in between would shift the types after it, so stored views
    // would show another gauge.
    constexpr T_GAUGE GAUGES[] = {
        {DrawTime, 2, nullptr}, {DrawMemory, 3, nullptr}, {DrawMemoryInBytes, 4, nullptr}, {DrawAllocations, 5, nullptr},
        {DrawFrameRate, 6, nullptr}, {DrawControlTime, 7, nullptr}, {DrawMouse, 8, nullptr}, {DrawMouseMovement, 9, nullptr},
        {DrawDataLoaded, 10, nullptr}, {DrawLastFile, 11, nullptr}, {DrawSessions, 12, nullptr}, {DrawMemoryLost, 13, nullptr},
        {DrawVideoMemory, 15, nullptr}, {DrawSoundMemory, 16, nullptr}, {DrawSlowTask, 0, "Slow Task"}, {DrawBattery, 0, "Battery"},
        {DrawNetwork, 0, "Network"},
    };
    // The ring must exist before DrawControlTime writes to it. The watch is started here too, so
    // the first frame rate has an interval to measure.
    InitRBuffer(&samples.controlTimes, SAMPLES, sizeof(uint32_t));
    StartTimeUnit(&samples.frameWatch);
    for (const T_GAUGE& gauge : GAUGES)
        AddViewType(taskBar, gauge.draw, gauge.name ? gauge.name : SessionText(&_SessionBase.viewTexts, gauge.text));
}

// After this, the control time must not be drawn until AddTaskBarViewTypes has set up the ring
// again.
void FreeViewBuffers()
{
    FreeRBuffer(&samples.controlTimes);
}
