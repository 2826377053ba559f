// Samples, streams and banks with their waveform; listeners, rooms and groups with a view from above.
#include <algorithm>
#include <cmath>

#include "intuition/gadget/sample_graph.h"
#include "intuition/intuition_base.h"
#include "picasso/draw/draw.h"
#include "picasso/text/text.h"
#include "sound/voices.h"
#include "tools/frame/page.h"
#include "tools/sound/sound_interface.h"
#include "tools/walker/branches.h"
#include "tools/walker/page.h"
#include "vehicles/units.h"
#include "vuzivov/matrix.h"

namespace
{
enum : uint32_t { ITEM_ZOOM_IN = 0x1001, ITEM_ZOOM_OUT, ITEM_FULL_VIEW };

constexpr T_MENU_ROW   ZOOM_MENU[] = {{0, "Context", 0x1000}, {1, "Zoom in", ITEM_ZOOM_IN}, {1, "Zoom out", ITEM_ZOOM_OUT}, {1, "Full view", ITEM_FULL_VIEW}};
constexpr T_NAMED_BITS STATES[] = {{SAMPLE_PAUSE, "Pause"}, {SAMPLE_PLAY, "Play"}};
constexpr T_NAMED_BITS EFFECTS[] = {{SAMPLE_REVERB, "Rev_ind"}, {SAMPLE_FILTER, "IIR"}, {SAMPLE_LOOP, "Loop"}};

// A bank stands for its first member; an empty one for nothing.
const cSound* SampleOf(const t_Node* resource)
{
    const auto* sound = static_cast<const cSound*>(resource);
    const auto* bank = dynamic_cast<const cSoundBank*>(sound);
    return bank ? bank->GetMember(0) : sound;
}

void StartOrStop(cSound* sound)
{
    if (sound->IsPlaying())
        KeyOffSample(sound);
    else
        KeyOnSample(sound, sound->IsLooping());
}

class cSoundPage : public cWalkerPage
{
public:
    explicit cSoundPage(cWalker& walker) : cWalkerPage(walker, SOUND_PAGE) {}

    cWalkerPage* Open()
    {
        const auto after = [](t_Window* window, t_gadget*) { ToolOf<cSoundPage>(window)->DrawCursor(); };
        if (!OpenPage("Sound Walker", 7, GADGET_TYPE_SAMPLE_GRAPH, {.min = INT16_MIN, .max = INT16_MAX, .step = sizeof(int16_t),
                      .flags = GADGET_FLAGS_SOLID | GADGET_FLAGS_SCALES, .data_type = SAMPLE_S16, .user_display = after}))
            return nullptr;
        m_view->contextMenu = MakeMenu(ZOOM_MENU);
        return this;
    }

private:
    void WriteSettings(cRecordWriter& writer) const override { writer.Write(SampleGraphOf(m_view)->samplesPerPixel); }

    void ReadSettings(cByteReader reader) override
    {
        constexpr uint32_t widestZoom = 1 << 24;
        SampleGraphOf(m_view)->samplesPerPixel = std::clamp(reader.Read<uint32_t>(), 1u, widestZoom);
    }

    void OnDoubleClick(const T_WALKER_ITEM& item) override { StartOrStop(static_cast<cSound*>(item.object)); }

    // The graph reads a copy, which no sound takes away.
    void Draw() override
    {
        cWalkerPage::Draw();
        const cEngineHold        hold;
        const cSoundLock         lock;
        const T_WALKER_ITEM*     item = Shown();
        const cSound*            sound = item ? SampleOf(item->object) : nullptr;
        const t_Sample           sample = sound ? ReadSample(sound) : t_Sample{};
        std::span<const int16_t> data = sound ? sound->GetQueuedData() : std::span<const int16_t>{};
        if (sample.data)
            data = {reinterpret_cast<const int16_t*>(sample.data), sample.format.size / sizeof(int16_t)};
        m_cursor = sample.flags & SAMPLE_PLAY ? std::optional(sample.position) : std::nullopt;
        if (std::ranges::equal(data, m_samples))
            return;
        m_samples.assign(data.begin(), data.end());
        T_SAMPLE_GRAPH* graph = SampleGraphOf(m_view);
        graph->samples = m_samples.data();
        graph->size = static_cast<uint32_t>(data.size_bytes());
        graph->flags |= GRAPH_REDRAW;
    }

    void DrawCursor() const
    {
        constexpr uint32_t red = 0xFFFF0000;
        if (m_cursor)
            DrawGraphCursor(m_view, *m_cursor, red);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item >= ITEM_ZOOM_IN && item <= ITEM_FULL_VIEW)
            (item == ITEM_ZOOM_IN ? ZoomInGraph : item == ITEM_ZOOM_OUT ? ZoomOutGraph : ZoomExtendGraph)(m_view);
        return 1;
    }

    std::vector<int16_t>    m_samples;
    std::optional<uint32_t> m_cursor;
};

// --- Places

// In the current listener's axes: x to his right, z ahead.
fvector AsHeard(const fvector& position)
{
    if (!SoundManager.listener)
        return position;
    const FMATRIX& ears = SoundManager.listener->matrix;
    const fvector  way = position - PositionOf(ears);
    return {FDotProduct(way, AxisOf(ears, 0)), FDotProduct(way, AxisOf(ears, 1)), FDotProduct(way, AxisOf(ears, 2))};
}

std::string DescribePlace(const fvector& position)
{
    const fvector heard = AsHeard(position);
    return Formatted("Pos\t: %s\nCartesian\t: %s\nPolar\t: (%.0f,%.0f°,%.0f°)\n", VectorText(position).c_str(), VectorText(heard).c_str(),
                     FVectorNorm(&heard), std::atan2(heard.x, heard.z) / RAD_PER_DEGREE,
                     std::atan2(-heard.y, std::hypot(heard.x, heard.z)) / RAD_PER_DEGREE);
}

T_COLUMNS Describe(const T_SOUND_ACOUSTICS* room)
{
    return {Formatted("Pos\t: %s\nMode\t: %s\nDelay\t: %.0f ms\nFeedBack\t: %.2f s\nDepth\t: %.2f\nObs Depth\t: %.2f\nRoom Size\t: %.0f %s\n",
                      VectorText(PositionOf(room->matrix)).c_str(), room->enable ? "On" : "Off", room->reflectionsDelay * 1000, room->decayTime,
                      room->gain, room->gainHF, room->radius, VectorText({room->sizeX, room->sizeY, room->sizeZ}).c_str())};
}

T_COLUMNS Describe(const T_SOUND_GROUP* group)
{
    const cSound* start = group->defaultSlot < group->slotCount ? group->slots[group->defaultSlot].sound : nullptr;
    return {DescribePlace(PositionOf(group->matrix)), Formatted("Flags\t: %s\nN Sound\t: %u\n\nContext\t: %s\nStart Sound\t: %s\n",
                      group->active ? "Play" : "", group->slotCount, NameOrNone(SoundManager.listener), NameOrNone(start))};
}

T_COLUMNS Describe(const cSound* sound)
{
    const t_Sample sample = ReadSample(sound);
    return {DescribePlace(sound->GetPosition()) + Formatted("Main Vol\t: 0x%x\nMain Pitch\t: 0x%x\n", std::max(sample.left, sample.right), sample.pitch),
            Formatted("Prio\t: %d\nContext\t: %s\nFlags\t:%s\nEffects\t:%s\n", sound->GetPriority(), NameOrNone(SoundManager.listener),
                      NamesOfBits(sample.flags, STATES).c_str(), NamesOfBits(sample.flags, EFFECTS).c_str())};
}

class cSpatialPage : public cWalkerPage
{
public:
    explicit cSpatialPage(cWalker& walker) : cWalkerPage(walker, SPATIAL_PAGE) {}

    cWalkerPage* Open() { return OpenPage("Spatial Walker", 7) ? this : nullptr; }

private:
    void OnDoubleClick(const T_WALKER_ITEM& item) override
    {
        if (auto* group = item.object->type == RESOURCE_SOUND_GROUP ? static_cast<T_SOUND_GROUP*>(item.object) : nullptr)
            (group->active ? StopGroupSlot : PlayGroupSlot)(group, 0);
        else if (item.object->type <= RESOURCE_SOUND_BANK)
            StartOrStop(static_cast<cSound*>(item.object));
    }

    static void DrawAxis(int32_t x, int32_t y, int32_t dx, int32_t dy, const char* label, uint32_t colour)
    {
        constexpr int32_t length = 30, head = 5;
        const int32_t     tipX = x + dx * length, tipY = y + dy * length;
        DrawLine(x, y, tipX, tipY, colour);
        for (const int32_t side : {-head, head})
            DrawLine(tipX - dx * head + dy * side, tipY - dy * head + dx * side, tipX, tipY, colour);
        StartPrinting(tipX + 3, tipY - LineHeight());
        Print("%s", label);
    }

    // The listener is in the middle, and looks up the screen.
    void DrawView(const T_WALKER_ITEM& item, const T_RPOS& area) override
    {
        constexpr float pixelsAMetre = 2, farthest = 4000;
        const int32_t   x = area.x + area.w / 2, y = area.y + area.h / 2;
        const auto      cross = [&](const fvector& position)
        {
            const fvector heard = AsHeard(position) * pixelsAMetre;
            const int32_t atX = x + WholePart(heard.x, -farthest, farthest), atY = y - WholePart(heard.z, -farthest, farthest);
            DrawLine(atX, atY - 10, atX, atY + 10, SchemeColour(COLOUR_SYSTEM_TEXT));
            DrawLine(atX - 5, atY, atX + 5, atY, SchemeColour(COLOUR_SYSTEM_TEXT));
        };
        if (item.object->type == RESOURCE_SOUND_ACOUSTIC)
            return;
        DrawAxis(x, y, 1, 0, "X", 0xFF0000FF);
        DrawAxis(x, y, 0, -1, "Z", 0xFF00A000);

        const cSoundLock lock;
        if (item.object->type <= RESOURCE_SOUND_BANK)
            cross(static_cast<cSound*>(item.object)->GetPosition());
        for (const T_SOUND_GROUP* group : NodesOf<T_SOUND_GROUP>(SoundManager.groups))
            if (group == item.object || item.object->type == RESOURCE_SOUND_LISTENER)
                cross(PositionOf(group->matrix));
    }
};
}

cWalkerPage* OpenSoundPage(cWalker& walker)
{
    return (new cSoundPage(walker))->Open();
}

cWalkerPage* OpenSpatialPage(cWalker& walker)
{
    return (new cSpatialPage(walker))->Open();
}

void AddGroupSounds(cWalker& walker, const cBranch& branch)
{
    const auto* group = static_cast<const T_SOUND_GROUP*>(branch.item->object);
    for (uint32_t slot = 0; slot < group->slotCount; ++slot)
        if (cSound* sound = group->slots[slot].sound; sound && sound->name)
            branch.Add(sound->name, ResourceIcon(branch, RESOURCE_SOUND),
                       {.isThere = [=] { return slot < group->slotCount && group->slots[slot].sound == sound; },
                        .describe = [sound] { return DescribeSpatial(sound); }, .page = walker.spatialPage, .object = sound, .listName = "Spatials"});
}

T_COLUMNS DescribeSound(const t_Node* resource)
{
    const cSoundLock lock;
    const cSound*    sound = SampleOf(resource);
    if (!sound)
        return {};
    const t_Sample sample = ReadSample(sound);
    std::string    text = Formatted("SRAM addr\t: %p\nSize\t: %s\n", sample.data, RoundSize(sample.format.size).c_str());
    if (sample.format.frameBytes && sample.format.rate)
    {
        const uint64_t frames = sample.format.size / sample.format.frameBytes;
        char           count[64], length[64];
        text += Formatted("N samples\t: %s\nLength\t: (%s)\n", DecimalUnit(frames, count),
                          TimeUnit(static_cast<uint32_t>(frames * 1'000'000 / sample.format.rate), length));
    }
    return {text + Formatted("SRate\t: %u\nFlags\t:%s\nEffects\t:%s\n", sample.format.rate, NamesOfBits(sample.flags, STATES).c_str(),
                             NamesOfBits(sample.flags, EFFECTS).c_str()),
            Formatted("Left vol\t: 0x%x\nRight vol\t: 0x%x\nPitch\t: 0x%x\nIIR\t: 0x%x\nPrio\t: %d\n", sample.left, sample.right, sample.pitch,
                      sample.filter, sound->GetPriority()),
            Formatted("Effects param :\nInd Reverb\t: %x\nIIR\t: %x\n", sample.reverb, sample.filter)};
}

T_COLUMNS DescribeSpatial(const t_Node* resource)
{
    const cSoundLock lock;
    if (resource->type == RESOURCE_SOUND_ACOUSTIC)
        return Describe(static_cast<const T_SOUND_ACOUSTICS*>(resource));
    if (resource->type == RESOURCE_SOUND_GROUP)
        return Describe(static_cast<const T_SOUND_GROUP*>(resource));
    if (resource->type != RESOURCE_SOUND_LISTENER)
        return Describe(static_cast<const cSound*>(resource));
    const auto* listener = static_cast<const T_SOUND_LISTENER*>(resource);
    return {Formatted("Pos\t: %s\nRev Mode\t: %u\nSplit Mode\t: None\n", VectorText(listener->position).c_str(), listener->zoneMode)};
}

std::string DescribePlayList()
{
    const cSoundLock lock;
    uint32_t         playing = 0;
    for (uint32_t voice = 0; voice < SPU_VOICES; ++voice)
        playing |= SoundOnVoice(voice) ? 1u << voice : 0;
    return Formatted("N free\t: %u\nPlayMask\t: %x\n", CountFreeVoices(), playing);
}
