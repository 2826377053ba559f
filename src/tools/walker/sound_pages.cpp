// Samples, streams and banks with their waveform; listeners, rooms and groups with a view from above.
#include <algorithm>
#include <cmath>

#include "intuition/gadget/sample_graph.h"
#include "intuition/gadget/scroll_bar.h"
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
// The three values follow one another from 0x1001 to 0x1003, and OnItem relies on this when it
// tests for a range.
enum : uint32_t { ITEM_ZOOM_IN = 0x1001, ITEM_ZOOM_OUT, ITEM_FULL_VIEW };

constexpr T_MENU_ROW   ZOOM_MENU[] = {{0, "Context", 0x1000}, {1, "Zoom in", ITEM_ZOOM_IN}, {1, "Zoom out", ITEM_ZOOM_OUT},
                                      {1, "Full view", ITEM_FULL_VIEW}};
constexpr T_NAMED_BITS STATES[] = {{SAMPLE_PAUSE, "Pause"}, {SAMPLE_PLAY, "Play"}};
// Two channels of 16 bits each.
constexpr uint32_t     STEREO_FRAME = 4;        // bytes
constexpr T_NAMED_BITS EFFECTS[] = {{SAMPLE_REVERB, "Rev_ind"}, {SAMPLE_FILTER, "IIR"}, {SAMPLE_LOOP, "Loop"}};

// A bank stands for its first member; an empty one for nothing.
const cSound* SampleOf(const t_Node* resource)
{
    // The resource must be a sound or a bank, as this cast checks nothing. The dynamic_cast then
    // tells the two apart; a null resource passes through and comes back as null.
    const auto* sound = static_cast<const cSound*>(resource);
    const auto* bank = dynamic_cast<const cSoundBank*>(sound);
    return bank ? bank->GetMember(0) : sound;
}

// One call toggles the sound: a playing one is stopped, and a silent one is started with its own
// loop setting.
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
    // Sixteen bytes are the first four words that WriteSettings puts out, the zoom and three
    // scroll bar positions. ReadSettings accepts a block that ends there.
    explicit cSoundPage(cWalker& walker) : cWalkerPage(walker, SOUND_PAGE) { m_olderSettings = 16; }

    cWalkerPage* Open()
    {
        // The display callback is a plain function without captures, so it finds its page again
        // through the window.
        const auto after = [](t_Window* window, t_gadget*) { ToolOf<cSoundPage>(window)->DrawCursor(); };
        // The graph covers the whole range of signed 16-bit values, and one step in the data is
        // two bytes.
        if (!OpenPage("Sound Walker", 7, GADGET_TYPE_SAMPLE_GRAPH, {.min = INT16_MIN, .max = INT16_MAX, .step = sizeof(int16_t),
                      .flags = GADGET_FLAGS_SOLID | GADGET_FLAGS_SCALES, .data_type = SAMPLE_S16, .user_display = after}))
            return nullptr;
        m_view->contextMenu = MakeMenu(ZOOM_MENU);
        return this;
    }

private:
    // The zoom with its scroll bars, which is all that an older block holds; the selection; where "Full view" leads back to; and
    // the range of values, of which only the middle can be moved.
    void WriteSettings(cRecordWriter& writer) const override
    {
        // The order is the file format and must stay in step with ReadSettings. The four older
        // words stay in front, so that a shorter block can still be read from its start.
        const T_SAMPLE_GRAPH* graph = SampleGraphOf(m_view);
        writer.Write(graph->samplesPerPixel);
        for (const t_gadget* bar : {&graph->position, &graph->zoom, &graph->amplitude})
            writer.Write(ScrollBarOf(bar)->position);
        for (const int32_t word : {graph->selectionStart, graph->selectionEnd, graph->selectionAnchor, graph->savedPosition})
            writer.Write(word);
        writer.Write(graph->savedZoom);
        for (const int32_t word : {graph->min, graph->max, graph->centre})
            writer.Write(word);
    }

    void ReadSettings(cByteReader reader) override
    {
        // The zoom is held between 1 and 16777216 samples a pixel, so a stored 0 becomes 1.
        constexpr uint32_t widestZoom = 1 << 24;
        T_SAMPLE_GRAPH*    graph = SampleGraphOf(m_view);
        graph->samplesPerPixel = std::clamp(reader.Read<uint32_t>(), 1u, widestZoom);
        // Only the lower end is checked here; a negative position becomes 0.
        ScrollBarOf(&graph->position)->position = std::max(reader.Read<int32_t>(), 0);
        // A bar's max is itself not a valid position: with a range of 0 to 10, a stored 25 becomes
        // 9.
        for (const t_gadget* bar : {&graph->zoom, &graph->amplitude})
            ScrollBarOf(bar)->position = std::clamp(reader.Read<int32_t>(), ScrollBarOf(bar)->min, ScrollBarOf(bar)->max - 1);
        // An older block ends here, and the fields below keep the values they have.
        if (reader.Left() == 0)
            return;
        // These may be -1 but nothing lower, so a stored -7 becomes -1.
        for (int32_t* sample : {&graph->selectionStart, &graph->selectionEnd, &graph->selectionAnchor})
            *sample = std::max(reader.Read<int32_t>(), -1);
        graph->savedPosition = std::max(reader.Read<int32_t>(), 0);
        graph->savedZoom = std::clamp(reader.Read<uint32_t>(), 1u, widestZoom);
        // The stored limits are passed over and the graph keeps its own; the centre is then
        // clamped to those. The skip is still needed to reach the centre.
        reader.Skip(sizeof(graph->min) + sizeof(graph->max));
        graph->centre = std::clamp(reader.Read<int32_t>(), graph->min, graph->max);
    }

    // The object itself is started or stopped, so a bank is handled as a bank here, although the
    // graph shows its first member.
    void OnDoubleClick(const T_WALKER_ITEM& item) override { StartOrStop(static_cast<cSound*>(item.object)); }

    // The graph reads a copy, which no sound takes away.
    void Draw() override
    {
        cWalkerPage::Draw();
        // The hold and the lock stay until the function returns, because the sample and the queued
        // data belong to the sound and are read until the copy is made.
        const cEngineHold        hold;
        const cSoundLock         lock;
        const T_WALKER_ITEM*     item = Shown();
        const cSound*            sound = item ? SampleOf(item->object) : nullptr;
        const t_Sample           sample = sound ? ReadSample(sound) : t_Sample{};
        // Queued data serves as the source only when the sample has no data of its own. The size
        // is in bytes, so 8000 bytes give 4000 values.
        std::span<const int16_t> data = sound ? sound->GetQueuedData() : std::span<const int16_t>{};
        if (sample.data)
            data = {reinterpret_cast<const int16_t*>(sample.data), sample.format.size / sizeof(int16_t)};
        // The cursor is renewed before the comparison below, since it moves while the samples stay
        // the same. It counts 16-bit values and not frames: frame 100 of a stereo sound with 4
        // bytes a frame is value 200.
        m_cursor.reset();
        if (sample.flags & SAMPLE_PLAY)
            m_cursor = sample.position * sample.format.frameBytes / sizeof(int16_t);
        // With the same contents there is nothing to copy, and the graph is not asked to redraw.
        if (std::ranges::equal(data, m_samples))
            return;
        // Assigning may move the vector's storage, so the graph's pointer and size must be set
        // again each time. The size is in bytes, not in values.
        m_samples.assign(data.begin(), data.end());
        T_SAMPLE_GRAPH* graph = SampleGraphOf(m_view);
        graph->samples = m_samples.data();
        graph->size = static_cast<uint32_t>(data.size_bytes());
        graph->flags |= GRAPH_REDRAW;
    }

    // Called from the gadget's display callback with the cursor that Draw has left; a sound that
    // is not playing leaves none.
    void DrawCursor() const
    {
        constexpr uint32_t red = 0xFFFF0000;
        if (m_cursor)
            DrawGraphCursor(m_view, *m_cursor, red);
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // The three graph functions have the same signature, so the item only picks which one is
        // called. The result is 1 for other items too.
        if (item >= ITEM_ZOOM_IN && item <= ITEM_FULL_VIEW)
            (item == ITEM_ZOOM_IN ? ZoomInGraph : item == ITEM_ZOOM_OUT ? ZoomOutGraph : ZoomExtendGraph)(m_view);
        return 1;
    }

    // The graph points into this vector, so whoever changes it must also renew the graph's samples
    // and size.
    std::vector<int16_t>    m_samples;
    // An index into the 16-bit values, empty while the shown sound is not playing.
    std::optional<uint32_t> m_cursor;
};

// --- Places

// In the current listener's axes: x to his right, z ahead.
fvector AsHeard(const fvector& position)
{
    // Without a listener there are no axes to measure against, and the position is returned as it
    // is.
    if (!SoundManager.listener)
        return position;
    const FMATRIX& ears = SoundManager.listener->matrix;
    // The way from the listener is projected on each of his axes in turn. With the listener at
    // (10,0,0) and unit axes, a sound at (13,0,4) is heard at (3,0,4): 3 to the right and 4 ahead.
    const fvector  way = position - PositionOf(ears);
    return {FDotProduct(way, AxisOf(ears, 0)), FDotProduct(way, AxisOf(ears, 1)), FDotProduct(way, AxisOf(ears, 2))};
}

std::string DescribePlace(const fvector& position)
{
    // The polar form is distance, angle to the side and height angle. For a heard position of
    // (3,-5,4) that is (7,37°,45°). The sign of y is turned, so a negative y gives a positive
    // height angle; atan2 also copes with a sound straight to the side, where z is 0.
    const fvector heard = AsHeard(position);
    return Formatted("Pos\t: %s\nCartesian\t: %s\nPolar\t: (%.0f,%.0f°,%.0f°)\n", VectorText(position).c_str(), VectorText(heard).c_str(),
                     FVectorNorm(&heard), std::atan2(heard.x, heard.z) / RAD_PER_DEGREE,
                     std::atan2(-heard.y, std::hypot(heard.x, heard.z)) / RAD_PER_DEGREE);
}

T_COLUMNS Describe(const T_SOUND_LISTENER* listener)
{
    // The interaural distance and the split mode are fixed text; the other lines come from the
    // listener.
    return {Line("Pos", VectorText(listener->position)) + Line("Interaural Dist", 0) + Line("Rev Mode", listener->zoneMode)
            + Line("Split Mode", "None")};
}

T_COLUMNS Describe(const T_SOUND_ACOUSTICS* room)
{
    // The delay is kept in seconds and shown in milliseconds, so 0.02 reads "20 ms".
    return {Line("Pos", VectorText(PositionOf(room->matrix))) + Line("Mode", room->enable ? "On" : "Off")
            + Line("Delay", Formatted("%.0f ms", room->reflectionsDelay * 1000)) + Line("FeedBack", Formatted("%.2f s", room->decayTime))
            + Line("Depth", room->gain, 2) + Line("Obs Depth", room->gainHF, 2)
            + Line("Room Size", Formatted("%.0f ", room->radius) + VectorText({room->sizeX, room->sizeY, room->sizeZ}))};
}

T_COLUMNS Describe(const T_SOUND_GROUP* group)
{
    // The default slot may lie beyond the slots in use, so it is checked before the array is read;
    // such a group shows no start sound.
    const cSound* start = group->defaultSlot < group->slotCount ? group->slots[group->defaultSlot].sound : nullptr;
    return {DescribePlace(PositionOf(group->matrix)),
            Line("Flags", group->active ? "Play" : "") + Line("Effects", "None") + Line("N Sound", group->slotCount) + "\n"
                + Line("Context", NameOrNone(SoundManager.listener)) + Line("Start Sound", NameOrNone(start))};
}

// Each effect with its parameters. What sounds at the listener's ear has none of distance.
std::string DescribeSpatialEffects(const cSound* sound)
{
    const auto value = [sound](T_SOUND_VALUE which) { return Formatted("%.2f ", sound->GetValue(which)); };
    // The direction, distance and Doppler lines are left out for a source placed relative to the
    // listener. A frame of exactly 4 bytes counts as stereo, and any other size as mono.
    return (sound->IsSourceRelative() ? "" : Line("Dir", value(SOUND_CONE_INNER_ANGLE) + value(SOUND_CONE_OUTER_ANGLE))
                + Line("Dist", value(SOUND_REFERENCE_DISTANCE) + value(SOUND_MAX_DISTANCE) + value(SOUND_ROLLOFF_FACTOR)) + "Doppler\n")
         + Line("RevInd", value(SOUND_SEND_GAIN)) + (sound->GetFormat().frameBytes == STEREO_FRAME ? "Stereo\n" : "Mono\n");
}

T_COLUMNS Describe(const cSound* sound)
{
    // The sample is read once, so volume, pitch and flags belong to the same moment. The main
    // volume is the louder side: 0x2000 left and 0x3000 right show 0x3000.
    const t_Sample sample = ReadSample(sound);
    return {DescribePlace(sound->GetPosition()) + Line("Main Vol", Formatted("0x%x", std::max(sample.left, sample.right)))
                + Line("Main Pitch", Formatted("0x%x", sample.pitch)) + Line("Band Vols", "None"),
            Line("Prio", sound->GetPriority()) + Line("Type", sound->type) + Line("N Loop", sound->IsLooping()) + Line("N Band", 0)
                + Line("Context", NameOrNone(SoundManager.listener)) + Line("Flags", NamesOfBits(sample.flags, STATES)),
            DescribeSpatialEffects(sound)};
}

class cSpatialPage : public cWalkerPage
{
public:
    explicit cSpatialPage(cWalker& walker) : cWalkerPage(walker, SPATIAL_PAGE) {}

    cWalkerPage* Open() { return OpenPage("Spatial Walker", 7) ? this : nullptr; }

private:
    void OnDoubleClick(const T_WALKER_ITEM& item) override
    {
        // An active group is stopped and an idle one is played, in both cases with slot 0. Of the
        // rest, the types up to RESOURCE_SOUND_BANK are treated as sounds, so the cast depends on
        // the order of the type numbers; types above it do nothing.
        if (auto* group = item.object->type == RESOURCE_SOUND_GROUP ? static_cast<T_SOUND_GROUP*>(item.object) : nullptr)
            (group->active ? StopGroupSlot : PlayGroupSlot)(group, 0);
        else if (item.object->type <= RESOURCE_SOUND_BANK)
            StartOrStop(static_cast<cSound*>(item.object));
    }

    static void DrawAxis(int32_t x, int32_t y, int32_t dx, int32_t dy, const char* label, uint32_t colour)
    {
        constexpr int32_t length = 30, head = 5;
        // The direction is a unit step along one screen axis. Swapping dx and dy gives the line
        // across it, which places the two strokes of the arrow head: for (1,0) the tip is 30 to
        // the right and the strokes start at 25, 5 above and 5 below.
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
        // A sound 50 metres to the right and 20 ahead is drawn 100 pixels right of the middle and
        // 40 above it. The height is subtracted because screen y grows downwards, and 4000 pixels
        // is the limit handed to WholePart on either side.
        constexpr float pixelsAMetre = 2, farthest = 4000;
        const int32_t   x = area.x + area.w / 2, y = area.y + area.h / 2;
        const auto      cross = [&](const fvector& position)
        {
            const fvector heard = AsHeard(position) * pixelsAMetre;
            const int32_t atX = x + WholePart(heard.x, -farthest, farthest), atY = y - WholePart(heard.z, -farthest, farthest);
            DrawLine(atX, atY - 10, atX, atY + 10, SchemeColour(COLOUR_SYSTEM_TEXT));
            DrawLine(atX - 5, atY, atX + 5, atY, SchemeColour(COLOUR_SYSTEM_TEXT));
        };
        // A room gets neither axes nor crosses.
        if (item.object->type == RESOURCE_SOUND_ACOUSTIC)
            return;
        DrawAxis(x, y, 1, 0, "X", 0xFF0000FF);
        DrawAxis(x, y, 0, -1, "Z", 0xFF00A000);

        // The lock is taken before the first position is read and is kept through the walk over
        // the groups.
        const cSoundLock lock;
        if (item.object->type <= RESOURCE_SOUND_BANK)
            cross(static_cast<cSound*>(item.object)->GetPosition());
        // For the listener every group gets a cross, for a group only its own.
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
    // The branch must belong to a sound group, as the cast does not check it.
    const auto* group = static_cast<const T_SOUND_GROUP*>(branch.item->object);
    // Slots without a sound, or with a sound that has no name, are passed over.
    for (uint32_t slot = 0; slot < group->slotCount; ++slot)
        if (cSound* sound = group->slots[slot].sound; sound && sound->name)
            branch.Add(sound->name, ResourceIcon(branch, RESOURCE_SOUND),
                       {.isThere = [=] { return slot < group->slotCount && group->slots[slot].sound == sound; },
                        .describe = [sound] { return DescribeSpatial(sound); },
                        .page = walker.spatialPage, .object = sound, .listName = "Spatials"});
}

T_COLUMNS DescribeSound(const t_Node* resource)
{
    // Held until the text is complete, since the sound and its sample are read throughout.
    const cSoundLock lock;
    const cSound*    sound = SampleOf(resource);
    // An empty bank has no first member to describe and gives no columns.
    if (!sound)
        return {};
    const t_Sample sample = ReadSample(sound);
    const auto     hex = [](const char* label, uint32_t value) { return Line(label, Formatted("0x%x", value)); };
    std::string    text = Line("SRAM addr", Formatted("%p", sample.data)) + Line("Size", RoundSize(sample.format.size));
    // Both values are divisors below, so a sample without a format shows neither count nor length.
    if (sample.format.frameBytes && sample.format.rate)
    {
        // 88200 bytes at 4 bytes a frame are 22050 frames, which at a rate of 44100 last 500000
        // microseconds. The product with a million already exceeds 32 bits here, hence the 64-bit
        // count.
        const uint64_t frames = sample.format.size / sample.format.frameBytes;
        char           count[64], length[64];
        text += Line("N samples", DecimalUnit(frames, count))
              + Line("Length", Formatted("(%s)", TimeUnit(static_cast<uint32_t>(frames * 1'000'000 / sample.format.rate), length)));
    }
    return {text + Line("SRate", sample.format.rate) + Line("Flags", NamesOfBits(sample.flags, STATES))
                + Line("Effects", NamesOfBits(sample.flags, EFFECTS)),
            hex("Left vol", sample.left) + hex("Right vol", sample.right) + hex("Pitch", sample.pitch) + Line("Delai", 0)
                + hex("IIR", sample.filter) + Line("Prio", sound->GetPriority()),
            "Effects param :\n" + hex("Ind Reverb", sample.reverb) + hex("IIR", sample.filter)};
}

// Takes the lock for all the Describe overloads, which take none themselves. Types not named in
// the switch are read as sounds, so the caller must pass nothing else.
T_COLUMNS DescribeSpatial(const t_Node* resource)
{
    const cSoundLock lock;
    switch (resource->type)
    {
    case RESOURCE_SOUND_LISTENER: return Describe(static_cast<const T_SOUND_LISTENER*>(resource));
    case RESOURCE_SOUND_ACOUSTIC: return Describe(static_cast<const T_SOUND_ACOUSTICS*>(resource));
    case RESOURCE_SOUND_GROUP:    return Describe(static_cast<const T_SOUND_GROUP*>(resource));
    default:                      return Describe(static_cast<const cSound*>(resource));
    }
}

std::string DescribePlayList()
{
    const cSoundLock lock;
    uint32_t         mask = 0;
    bool             isConsistent = true;
    // Each voice in use sets the bit of its number, so voices 0 and 3 give 9. The mask has 32
    // bits, and SPU_VOICES must not exceed that.
    for (uint32_t voice = 0; voice < SPU_VOICES; ++voice)
        mask |= SoundOnVoice(voice) ? 1u << voice : 0;
    // Every sound in the play list should report that it is playing; a single one that does not is
    // enough for the extra line at the end.
    for (const T_PLAYING_SOUND* playing : SoundManager.playing)
        isConsistent &= playing->sound->IsPlaying();
    // The two key masks are fixed at 0; the free count and the play mask are taken at the time of
    // the call.
    return Line("N free", CountFreeVoices()) + Line("PlayMask", Formatted("%x", mask)) + Line("KeyOnMask", 0) + Line("KeyOffMask", 0)
         + (isConsistent ? "" : "Play list inconsistent\n");
}
