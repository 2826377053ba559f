// The values, sliders, playback buttons and wave of what is chosen.
#include <algorithm>
#include <array>
#include <utility>

#include "intuition/intuition.h"
#include "plugins/aubrel/aubrel.h"

namespace
{
// Displays one choice and lets the user play and change it. Show stores the choice and works out
// which sound to display: the first member of a bank, or whatever a voice is playing. Text, graph
// and cursor come from that shown sound, while sliders and buttons act on the chosen one. Open
// must have made the gadgets before anything is displayed, and Refresh then keeps the display up
// to date on each pass.
enum T_PANE_ITEM : uint32_t
{
    ITEM_LEFT = 24, ITEM_RIGHT, ITEM_PITCH, ITEM_REVERB, ITEM_DELAY, ITEM_FILTER, ITEM_GRAPH,
    ITEM_LOOP = 32, ITEM_RESTART, ITEM_PLAY, ITEM_STOP = 36,
};

// ValuesOfSample and ValuesOfVoice fill their arrays in this order. The last six rows have the
// sliders beside them.
constexpr const char* LABELS[] = {"Status :", "Effects :", "Size :", "Length :", "Sampling rate :", "Left volume :",
                                  "Right volume :", "Pitch :", "Reverb volume :", "Interaural delai :", "Filter :"};
using T_VALUES = std::array<std::string, std::size(LABELS)>;

// Beside the last rows, by item code. No sound has an interaural delay.
struct T_SLIDER_ROW
{
    const char*   name;
    int32_t       min, max, step;
    T_SAMPLE_ATTR attribute;
};
// Indexed by item code minus ITEM_LEFT, so Pitch, 26, is entry 2. The delay entry names no
// attribute; OnItem keeps ITEM_DELAY away from Slide, so it is not used.
constexpr T_SLIDER_ROW SLIDERS[] = {{"Lvol slider", -FULL_VOLUME, FULL_VOLUME, 1, SAMPLE_LEFT_VOLUME},
                                    {"Rvol slider", -FULL_VOLUME, FULL_VOLUME, 10, SAMPLE_RIGHT_VOLUME},
                                    {"Pitch slider", 0, 16 * UNITY_PITCH, 16, SAMPLE_PITCH},
                                    {"Rvol slider", 0, FULL_VOLUME, 10, SAMPLE_REVERB_LEVEL},
                                    {"Delay slider", -FULL_VOLUME, FULL_VOLUME, 1},
                                    {"Filter slider", 100, SPU_RATE / 2, 50, SAMPLE_FILTER_FREQUENCY}};

// From ITEM_LOOP on; those without a hover text have nothing to do.
constexpr const char* BUTTONS[] = {"Play looped", "Play once", "Play once", nullptr, "Stop", nullptr, nullptr, nullptr, nullptr};

constexpr int32_t LABEL_X = 188, VALUE_X = 300, SLIDER_X = 400, FIRST_Y = 6, ROW_HEIGHT = 16, GRAPH_Y = 215;

std::string Percent(int32_t volume)
{
    return std::to_string(volume * 100 / FULL_VOLUME);
}

// Words come out in list order, and each brings its own space.
std::string WordsOf(uint32_t flags, std::initializer_list<std::pair<uint32_t, const char*>> words)
{
    std::string text;
    for (const auto& [flag, word] : words)
        if (flags & flag)
            text += word;
    return text;
}

T_VALUES ValuesOfSample(const t_Sample& sample)
{
    const T_SOUND_FORMAT& format = sample.format;
    // The lower limit of 1 avoids a division by zero for a sound without a format; the rate below
    // is treated likewise.
    const uint32_t        frames = format.size / std::max(format.frameBytes, 1u);
    // 44100 frames at a rate of 22050 give 2000000. The product needs 64 bits from 4295 frames on,
    // and the result is capped at UINT32_MAX for TimeUnit.
    const uint64_t        length = uint64_t{frames} * 1000000 / std::max(format.rate, 1u);      // microseconds
    char                  size[64], time[64];
    return {WordsOf(sample.flags, {{SAMPLE_PAUSE, "Pause "}, {SAMPLE_PLAY, "Play "}}),
            WordsOf(sample.flags, {{SAMPLE_REVERB, "Rev_ind "}, {SAMPLE_FILTER, "IIR "}, {SAMPLE_LOOP, "Loop "}}),
            MemUnit(format.size, size),
            Formatted("%u (%s)", frames, TimeUnit(uint32_t(std::min<uint64_t>(length, UINT32_MAX)), time)),
            std::to_string(format.rate),
            Percent(sample.left),
            Percent(sample.right),
            Formatted("%x (%1.1f)", sample.pitch, double(sample.pitch) / UNITY_PITCH),
            Percent(sample.reverb),
            "0",
            Formatted("%u Hz", sample.filter)};
}

T_VALUES ValuesOfVoice(const t_Sample& sample)
{
    return {"On ", "Vol Pitch " + WordsOf(sample.flags, {{SAMPLE_LOOP, "Loop "}, {SAMPLE_REVERB, "Reverb "}}),
            std::to_string(sample.format.size), "0",
            std::to_string(int64_t{sample.pitch} * sample.format.rate / UNITY_PITCH), Percent(sample.left), Percent(sample.right),
            Formatted("%x", sample.pitch), Percent(sample.reverb), "0", "0"};
}
}

void cInfoPane::Open(cToolWindow* view)
{
    m_view = view;
    // Forgetting the shown sound makes the next ShowSound treat it as another one and fill the new
    // graph. The old m_values point to gadgets that have gone. The choice itself is kept.
    m_shown.reset();
    m_values.clear();
    for (const char* label : LABELS)
    {
        const int32_t y = FIRST_Y + ROW_HEIGHT * int32_t(m_values.size());
        view->Add(GADGET_TYPE_TEXT, label, 0, Area(LABEL_X, y));
        m_values.push_back(view->Add(GADGET_TYPE_TEXT, "", 0, Area(VALUE_X, y, 300)));
    }
    for (uint32_t i = 0; i < std::size(SLIDERS); ++i)
    {
        // Slider i belongs to row 11 - 6 + i, so the first stands beside row 5, the left volume,
        // at y = 6 + 16 * 5 = 86 before Area.
        const int32_t y = FIRST_Y + ROW_HEIGHT * int32_t(std::size(LABELS) - std::size(SLIDERS) + i);
        view->Add(GADGET_TYPE_SLIDER, SLIDERS[i].name, ITEM_LEFT + i, Area(SLIDER_X, y + 1, 200, 13),
                  {.mark_height = 11, .mark_width = 11, .min = SLIDERS[i].min, .max = SLIDERS[i].max, .step = SLIDERS[i].step,
                   .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
    }
    for (uint32_t i = 0; i < std::size(BUTTONS); ++i)
        view->Add(GADGET_TYPE_BUTTON, "", ITEM_LOOP + i, Area(i == 0 ? 3 : 10 + 22 * int32_t(i), 190, 20, 20),
                  {.icon = uint16_t(i == 0 ? 10 : i + 1), .flags = GADGET_FLAGS_ICON | (BUTTONS[i] ? 0 : uint32_t{GADGET_FLAGS_DISABLED}),
                   .icon_bank = view->Window()->iconBank, .hover_text = BUTTONS[i]});
    // The size of 1 by 1 lasts until LayOut. DrawCursor is static and finds its pane through
    // user_word, so the pane must not move while the gadget exists.
    m_graph = view->Add(GADGET_TYPE_SAMPLE_GRAPH, "Display", ITEM_GRAPH, Area(1, GRAPH_Y, 1, 1),
                        {.min = INT16_MIN, .max = INT16_MAX, .step = sizeof(int16_t),
                         .flags = GADGET_FLAGS_SOLID | GADGET_FLAGS_SCALES | GADGET_FLAGS_NO_BORDER,
                         .data_type = SAMPLE_S16, .user_display = DrawCursor, .user_word = reinterpret_cast<uintptr_t>(this)});
    SampleGraphOf(m_graph)->channelColour[0] = 0xFF10407F;
    LayOut();
}

void cInfoPane::LayOut()
{
    const T_RPOS room = m_view->Room();
    // The limits keep the graph at least 1 by 1 when the window is lower than GRAPH_Y or very
    // narrow.
    m_view->Place(m_graph, Area(1, GRAPH_Y, std::max(room.w - 3, 1), std::max(room.h - GRAPH_Y - 2, 1)));
    m_view->Rearrange();
    SampleGraphOf(m_graph)->flags |= GRAPH_REDRAW;
}

// --- Showing

void cInfoPane::Show(const T_CHOICE& choice)
{
    // SoundOnVoice and GetMember return bare pointers, so the lock must last until ShowSound has
    // counted its use.
    const cSoundLock lock;
    m_choice         = choice;
    const auto* bank = dynamic_cast<const cSoundBank*>(m_choice.sound.get());
    ShowSound(m_choice.kind == KIND_VOICE ? SoundOnVoice(m_choice.voice) : bank ? bank->GetMember(0) : m_choice.sound.get());
}

void cInfoPane::ShowSound(cSound* sound)
{
    // Compared before m_shown changes. The new use is taken before the old one is dropped, so
    // showing the same sound again can't let its count run out in between.
    const bool isOther = sound != m_shown.get();
    m_shown            = AddUse(sound);
    // While the tool closes, the uses are still exchanged but no gadget is touched.
    if (!m_view->IsOpen())
        return;
    const t_Sample sample   = sound ? ReadSample(sound) : t_Sample{.pitch = UNITY_PITCH};
    const int32_t  values[] = {sample.left, sample.right, sample.pitch, sample.reverb, 0, int32_t(sample.filter)};
    for (uint32_t i = 0; i < std::size(SLIDERS); ++i)
    {
        t_gadget*  slider   = m_view->Gadget(ITEM_LEFT + i);
        // A voice has no chosen sound, so its sliders show the values but can't be moved.
        const bool disabled = !m_choice.sound || slider->itemCode == ITEM_DELAY;
        slider->flags       = disabled ? slider->flags | GADGET_FLAGS_DISABLED : slider->flags & ~uint32_t{GADGET_FLAGS_DISABLED};
        SliderOf(slider)->value = std::clamp(values[i], SLIDERS[i].min, SLIDERS[i].max);
    }
    ShowValues();
    // For the same sound the graph keeps its zoom and selection, which matters for a voice, shown
    // again on each pass.
    if (!isOther)
        return;

    T_SAMPLE_GRAPH* graph = SampleGraphOf(m_graph);
    graph->samples        = sample.data;
    graph->size           = sample.data ? sample.format.size : 0;
    graph->stride         = std::max<uint32_t>(sample.format.frameBytes, sizeof(int16_t));
    graph->selectionStart = graph->selectionEnd = graph->selectionAnchor = -1;
    graph->flags |= GRAPH_REDRAW;
    ZoomExtendGraph(m_graph);
}

void cInfoPane::ShowValues()
{
    const bool isVoice = m_choice.kind == KIND_VOICE;
    T_VALUES   values  = {isVoice ? "Off " : "", "", "0", "0", "0", "0", "0", "0", "0", "0", "0"};
    if (m_shown)
        values = (isVoice ? ValuesOfVoice : ValuesOfSample)(ReadSample(m_shown.get()));
    // Only changed texts are set, as this runs on every display pass.
    for (size_t row = 0; row < values.size(); ++row)
        if (values[row] != m_values[row]->name)
            SetGadgetText(m_values[row], values[row].c_str());
}

void cInfoPane::Refresh()
{
    // A voice may have moved on to another sound, so it is looked up again. For the rest only the
    // texts change and the sliders are left alone.
    if (m_choice.kind == KIND_VOICE)
        Show(m_choice);
    else
        ShowValues();

    // A sound that is deactivated gives its data back, whoever holds it.
    T_SAMPLE_GRAPH* graph = SampleGraphOf(m_graph);
    // The assignment is intended: it fetches the data pointer anew, and when that is null the size
    // goes to 0, so the graph has nothing to read.
    if (m_shown && !(graph->samples = ReadSample(m_shown.get()).data))
        graph->size = 0;
}

void cInfoPane::DrawCursor(t_Window*, t_gadget* graph)
{
    const cSound*  sound  = reinterpret_cast<const cInfoPane*>(graph->userWord)->m_shown.get();
    // Without a sound the sample is all zero, so the play flag is not set and no cursor is drawn.
    const t_Sample sample = sound ? ReadSample(sound) : t_Sample{};
    if (sample.flags & SAMPLE_PLAY)
        DrawGraphCursor(graph, sample.position, 0xFEE03020);
}

// --- Changing

// A volume slider that has been near the middle snaps to it.
void cInfoPane::Slide(uint32_t item)
{
    constexpr int32_t NEAR = 512, SNAP = 2048;

    // A reference, so writing 0 moves the knob too. After 300 a drag to 1500 snaps to 0, and 1900
    // does so again because the last value is now 0; 2100 breaks free. The first move on another
    // slider never snaps.
    int32_t&   value    = SliderOf(m_view->Gadget(item))->value;
    const bool isVolume = item == ITEM_LEFT || item == ITEM_RIGHT;
    if (isVolume && item == m_lastSlider && std::abs(m_lastValue) < NEAR && std::abs(value) < SNAP)
        value = 0;
    m_lastSlider = item;
    m_lastValue  = value;
    // Goes to the choice, so with a bank it is the bank that gets the attribute and not the member
    // on display. OnItem has checked that there is a sound.
    SetSampleAttr(m_choice.sound.get(), SLIDERS[item - ITEM_LEFT].attribute, value);

    // A sound without sides has one volume.
    if (isVolume && m_shown && !m_shown->IsSourceRelative())
        SliderOf(m_view->Gadget(item == ITEM_LEFT ? ITEM_RIGHT : ITEM_LEFT))->value = value;
}

bool cInfoPane::OnItem(uint32_t item)
{
    cSound*    sound   = m_choice.sound.get();
    // A voice choice has no sound and a stream is excluded, so neither reacts to the buttons. Code
    // 32 plays looped, 33 and 34 play once, and 35 is refused.
    const bool canPlay = sound && m_choice.kind != KIND_STREAM;
    if (sound && item >= ITEM_LEFT && item <= ITEM_FILTER && item != ITEM_DELAY)
        Slide(item);
    else if (canPlay && item >= ITEM_LOOP && item <= ITEM_PLAY)
        KeyOnSample(sound, item == ITEM_LOOP);
    else if (canPlay && item == ITEM_STOP)
        KeyOffSample(sound);
    else
        return false;
    return true;
}
