// The sound output: both channels with meters and lamps, live or frozen.
#include "intuition/intuition.h"
#include "sound/output.h"
#include "tools/kortal/kortal.h"
#include "tools/kortal/scope.h"
#include "tools/sound/sound_interface.h"

namespace
{
// The five window kinds take 0 to 4 by their number, so TEXT_PEAK can't move below 5.
enum T_SOUND_TEXT : uint32_t { TEXT_FIRST_WINDOW, TEXT_PEAK = 5, TEXT_SOLID, TEXT_LIVE, TEXT_SPECTRUM, TEXT_WINDOW, TEXT_NO_PEAK };
enum T_SOUND_ITEM : uint32_t
{
    // Meters, lamps and graphs take two numbers each, one a channel: 2 and 3, 4 and 5, 17 and 18.
    ITEM_FIRST_METER = 2, ITEM_FIRST_LAMP = 4, ITEM_SOLID = 6, ITEM_LIVE, ITEM_SPECTRUM, ITEM_FALLING, ITEM_WINDOW, ITEM_PEAK = 12,
    ITEM_FIRST_GRAPH = 17, ITEM_ALPHA = 68,
};

// Ties each check box to its flag, for Open to set the boxes and OnItem to read them. The items
// follow one another from ITEM_SOLID, as Open finds their captions by that distance.
constexpr std::pair<uint32_t, uint32_t> FLAG_OF_BOX[] = {{ITEM_SOLID, SOUND_SOLID}, {ITEM_LIVE, SOUND_LIVE},
                                                         {ITEM_SPECTRUM, SOUND_SPECTRUM},
                                                         {ITEM_FALLING, SOUND_FALLING}};

// The flags are the window's own and start as a copy of the stored ones, while the window function
// and its parameter are read from the settings at each draw, so a change reaches the other sound
// windows too.
class cSoundWindow : public cToolPage
{
public:
    explicit cSoundWindow(T_KORTAL_SETTINGS* settings) : m_settings(settings), m_flags(settings->soundFlags) {}

    void Open(cTool* kortal)
    {
        if (!OpenPage(kortal, "Sound", KORTAL_SOUND, {16, 40, 590, 290}, ICON_KORTAL, IDCMP_WINDOW_RESIZE,
                      PAGE_FLAGS | WF_RESIZE | WF_MAXIMISE | WF_IN_FRONT_MODIFY | WF_IN_FRONT))
            return;
        SetFFTWindowSize(SCOPE_TRANSFORM_SIZE);
        for (uint32_t channel = 0; channel < 2; ++channel)
            m_scopes[channel].AddGadgets(this, ITEM_FIRST_GRAPH + channel, ITEM_FIRST_METER + channel, ITEM_FIRST_LAMP + channel);

        // Starts at 42, level with the graphs in Layout, to the right of both meters.
        cGadgetRow  row(this, 42, 4);
        const char* captions[] = {m_texts[TEXT_SOLID], m_texts[TEXT_LIVE], m_texts[TEXT_SPECTRUM], "+/-"};
        for (const auto& [item, flag] : FLAG_OF_BOX)
            row.Add(GADGET_TYPE_CHECK_BOX, captions[item - ITEM_SOLID], item, 0,
                    {.flags = GADGET_FLAGS_AUTOSIZE})->value = (m_flags & flag) != 0;
        row.Add(GADGET_TYPE_TEXT, m_texts[TEXT_WINDOW], 0, 0);
        t_gadget* kinds = row.Add(GADGET_TYPE_DROP_BOX, "", ITEM_WINDOW, 100);
        for (uint32_t kind = 0; kind < FFT_WINDOW_KINDS; ++kind)
            AddEntry(kinds, m_texts[TEXT_FIRST_WINDOW + kind]);
        UpdateDropBox(kinds, m_settings->windowKind);
        row.Add(GADGET_TYPE_SLIDER, "", ITEM_ALPHA, 55,
                {.mark_height = 8, .mark_width = 9, .init_val = m_settings->windowParameter, .max = 4096, .step = 256,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG, .hover_text = "Alpha"});
        m_peak = row.Add(GADGET_TYPE_TEXT, m_texts[TEXT_NO_PEAK], ITEM_PEAK, 85);
        Layout();
        // Takes one block at once, so that a window that isn't live has a signal to show.
        Listen();
    }

private:
    void Layout()
    {
        // With a line height of 12 and 283 pixels, top is 26 and each graph 125 high. The second
        // starts at 156 and ends at 281.
        const int32_t top = LineHeight() + 14, height = (Window()->user.h - top - 7) / 2;
        for (int32_t channel = 0; channel < 2; ++channel)
            m_scopes[channel].PlaceGadgets(this, Area(42, top + channel * (height + 5), Window()->user.w - 44, height),
                                           Area(3 + 19 * channel, 5, 15, Window()->user.h - 7));
    }

    // Splits the latest output into one array a channel, as a scope takes a single signal.
    void Listen()
    {
        std::array<T_STEREO_FRAME, SCOPE_TRANSFORM_SIZE> frames;
        MonitorSoundOutput(frames);
        // Values beyond 1 would not fit 16 bits. 0.5 becomes 16383, and 1 or more becomes 32767,
        // which is just enough to light the lamp in cScope::Show.
        const auto sample = [](float value) { return static_cast<int16_t>(std::clamp(value, -1.0f, 1.0f) * INT16_MAX); };
        for (size_t i = 0; i < frames.size(); ++i)
        {
            m_samples[0][i] = sample(frames[i].left);
            m_samples[1][i] = sample(frames[i].right);
        }
    }

    void Draw() override
    {
        // A frozen window keeps its samples and still draws them anew, so changes of view or
        // window function show on the same signal.
        if (m_flags & SOUND_LIVE)
            Listen();
        // Comes before Show, since the spectrum takes the window function from the shared library
        // state.
        SetFFTWindow(m_settings->windowKind, m_settings->windowParameter);
        // The trigger is always on, which keeps a steady tone from wandering across a live graph.
        // The rate is asked for at each draw, as the spectrum's scale and peak depend on it.
        const T_SCOPE_VIEW view = {.spectrum = (m_flags & SOUND_SPECTRUM) != 0, .solid = (m_flags & SOUND_SOLID) != 0, .trigger = true,
                                   .falling = (m_flags & SOUND_FALLING) != 0,
                                   .rate = static_cast<uint32_t>(GetSoundDeviceInteger(SOUND_MIXING_RATE))};
        for (uint32_t channel = 0; channel < 2; ++channel)
            m_scopes[channel].Show(m_samples[channel], view);
        // Follows the loop, as Show works out the peak. The number is that of the left channel.
        SetGadgetText(m_peak,
                      view.spectrum ? m_texts.With(TEXT_PEAK, std::to_string(m_scopes[0].PeakFrequency())).c_str() : m_texts[TEXT_NO_PEAK]);
    }

    uint32_t OnMessage(uint32_t, uint32_t message, void*) override
    {
        // Open sets m_peak after adding its other gadgets, so a resize before that is passed over.
        if (message == ACT_WINDOW_RESIZE && m_peak)
            Layout();
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // The result also goes to the settings, so the next window to open starts with the flags
        // changed last.
        for (const auto& [box, flag] : FLAG_OF_BOX)
            if (box == item)
                m_settings->soundFlags = m_flags = Gadget(box)->value ? m_flags | flag : m_flags & ~flag;
        if (item == ITEM_WINDOW)
            m_settings->windowKind = static_cast<uint16_t>(DropBoxOf(Gadget(item))->current);
        // The slider ends at 4096, which fits the 16 bits stored.
        if (item == ITEM_ALPHA)
            m_settings->windowParameter = static_cast<int16_t>(SliderOf(Gadget(item))->value);
        return 1;
    }

    T_KORTAL_SETTINGS*                        m_settings;
    uint32_t                                  m_flags;      // T_SOUND_WINDOW_FLAGS: each window has its own
    const cTexts                              m_texts{"Kortal", "Sound"};
    t_gadget*                                 m_peak = nullptr;
    // Their meters hold pointers into these objects, which therefore live as members and aren't
    // moved.
    cScope                                    m_scopes[2];
    std::array<int16_t, SCOPE_TRANSFORM_SIZE> m_samples[2] = {};
};
}

void OpenSoundWindow(cTool* kortal, T_KORTAL_SETTINGS* settings)
{
    if (IsSpuAvailable())
        (new cSoundWindow(settings))->Open(kortal);
}
