// Aubrel's two small windows: the reverb, and the name of a new bank.
#include <algorithm>

#include "intuition/intuition.h"
#include "plugins/aubrel/aubrel.h"

namespace
{
// Builds the two child windows that the tool opens. The reverb window keeps no settings of its
// own: a moved slider or a new mode goes to the tool's cSpuReverb, and Show then reads everything
// back, so the gadgets follow what the reverb holds. The bank window lets its string gadget edit a
// member buffer and passes that name to NewBank. Both keep a pointer into the tool, which must
// outlive them.
constexpr uint32_t DIALOG_FLAGS = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD;

class cReverbWindow : public cToolWindow
{
public:
    // The rows and the mode box must exist before Show runs, since it finds the sliders by item
    // code and writes through m_labels and m_values.
    void Open(cAubrel* tool)
    {
        m_reverb         = &tool->reverb;
        t_Window* parent = tool->Window();
        GrowWithFont();
        if (!OpenWindow("Reverb", {.rect = {288, 179, 300, 170}, .flags = DIALOG_FLAGS | WF_IN_FRONT_MODIFY | WF_IN_FRONT,
                                   .iconBank = parent->iconBank, .parent = parent}))
            return;
        for (uint32_t i = 0; i < ROWS; ++i)
        {
            const int32_t y = 32 + 17 * int32_t(i);
            m_labels[i]     = Add(GADGET_TYPE_TEXT, SLIDERS[i].label, 0, Area(4, y, 84));
            m_values[i]     = Add(GADGET_TYPE_TEXT, "", 0, Area(96, y, 59));
            Add(GADGET_TYPE_SLIDER, SLIDERS[i].name, FIRST_SLIDER + i, Area(160, y + 1, 124, 13),
                {.mark_height = 11, .mark_width = 11, .min = SLIDERS[i].min, .max = SLIDERS[i].max, .step = SLIDERS[i].step,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG});
        }
        Add(GADGET_TYPE_TEXT, "Mode :", 0, Area(4, 7));
        t_gadget* modes = Add(GADGET_TYPE_DROP_BOX, "My DropBox", ITEM_MODE, Area(96, 5, 140, 17));
        // Entries are added in the order of reverb_names, so the index in the box is the mode
        // number, both for UpdateDropBox and in OnItem.
        for (const char* name : reverb_names)
            AddEntry(modes, name);
        UpdateDropBox(modes, int32_t(m_reverb->SpuGetReverbModeParam().mode));
        Show();
        tool->KeepPlaceOf(this, REVERB_WINDOW);
    }

private:
    static constexpr uint32_t ITEM_MODE = 31, FIRST_SLIDER = 64;
    // Indexes SLIDERS, m_labels and m_values and gives the item codes from 64 to 69, so the order
    // here and in the table must agree.
    enum : uint32_t { TIME, ROOM_SIZE, DELAY, FILTER, OUTPUT_FILTER, VOLUME, ROWS };

    static constexpr struct
    {
        const char* label;
        const char* name;
        int32_t     min, max, step;
        // Tells the reverb which field a change of this row is meant for.
        uint32_t    mask;
    } SLIDERS[ROWS] = {{"Rev time :", "RTime slider", 1, FIXED_ONE, 1, REVERB_TIME},
                       {"Room size :", "RSize slider", 1, 30, 1, REVERB_ROOM_SIZE},
                       {"Delay    :", "Rdelay slider", 1, 4095, 1, REVERB_DELAY},
                       {"Rev filter :", "Rev filter slider", 0, 15392, 256, REVERB_FILTER},
                       {"Output filter :", "out filter slider", -FULL_VOLUME, 0, 256, REVERB_OUTPUT_FILTER},
                       {"Volume :", "Rvol slider", 0, FULL_VOLUME, 1, REVERB_VOLUMES}};

    T_SLIDER* Slider(uint32_t row) const { return SliderOf(Gadget(FIRST_SLIDER + row)); }

    // The text shows the real value, while the knob is clamped to its range. With mode 0 every
    // slider is disabled.
    void ShowRow(uint32_t row, int32_t value, const std::string& text)
    {
        t_gadget*  slider = Gadget(FIRST_SLIDER + row);
        const bool isOff  = m_reverb->SpuGetReverbModeParam().mode == 0;
        slider->flags     = isOff ? slider->flags | GADGET_FLAGS_DISABLED : slider->flags & ~uint32_t{GADGET_FLAGS_DISABLED};
        Slider(row)->value = std::clamp(value, Slider(row)->min, Slider(row)->max);
        SetGadgetText(m_values[row], text.c_str());
    }

    // The echo and delay modes use the first row for feedback instead of time, and allow larger
    // rooms and longer delays. These limits must be set before the ShowRow calls, which clamp to
    // them.
    void Show()
    {
        const T_REVERB_PARAMS& now     = m_reverb->SpuGetReverbModeParam();
        const bool             echoes  = now.mode == REVERB_MODE_ECHO || now.mode == REVERB_MODE_DELAY;
        const auto             percent = [](int64_t value) { return std::to_string(value * 100 / FIXED_ONE); };
        SetGadgetText(m_labels[TIME], echoes ? "Feedback :" : SLIDERS[TIME].label);
        Slider(ROOM_SIZE)->max = echoes ? 360 : SLIDERS[ROOM_SIZE].max;
        Slider(DELAY)->max     = echoes ? 0xBFFF : SLIDERS[DELAY].max;
        ShowRow(TIME, echoes ? now.feedback : now.time,
                echoes ? Formatted("%1.1f", double(now.feedback) / FIXED_ONE) : Formatted("%2.1f s", now.time * 0.001));
        ShowRow(ROOM_SIZE, now.roomSize, std::to_string(now.roomSize) + " m");
        // Widened first, because a delay above 2147483 times 1000 would overflow 32 bits.
        ShowRow(DELAY, now.delay, std::to_string(int64_t{now.delay} * 1000 / SPU_RATE) + " ms");
        ShowRow(FILTER, now.reverbFilter, percent(now.reverbFilter));
        ShowRow(OUTPUT_FILTER, now.outputFilter, percent(now.outputFilter));
        // One side is enough, as the slider sets both volumes to the same value.
        ShowRow(VOLUME, now.volume[1], percent(now.volume[1]));
    }

    // The mask picks the field that counts.
    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        if (item == ITEM_MODE)
            m_reverb->SpuSetReverbModeParam({.mask = REVERB_MODE, .mode = uint32_t(DropBoxOf(Gadget(item))->current)});
        else if (const uint32_t row = item - FIRST_SLIDER; row < ROWS)
        {
            const int32_t value = Slider(row)->value;
            // The value is put into every field. A delay of 49151 becomes -16385 as a volume,
            // which does no harm since the row's mask leaves the volumes out.
            m_reverb->SpuSetReverbModeParam({SLIDERS[row].mask, 0, {int16_t(value), int16_t(value)}, value, value,
                                             value, value, value, value});
        }
        // Reads the new state back, as a change of mode alters labels, limits and which rows are
        // enabled.
        Show();
        return 1;
    }

    cSpuReverb* m_reverb = nullptr;
    t_gadget*   m_labels[ROWS] = {};
    t_gadget*   m_values[ROWS] = {};
};

// A bank grows with its samples, so their number is not asked for.
class cNewBankWindow : public cToolWindow
{
public:
    void Open(cAubrel* tool)
    {
        m_tool           = tool;
        t_Window* parent = tool->Window();
        GrowWithFont();
        if (!OpenWindow("New bank",
                        {.rect = {137, 139, 200, 108}, .flags = DIALOG_FLAGS | WF_CLIP_PARENT, .icon = 11, .iconBank = parent->iconBank,
                         .parent = parent}))
            return;
        Add(GADGET_TYPE_TEXT, "Name :", 0, Area(4, 9));
        Add(GADGET_TYPE_TEXT, "N samples :", 0, Area(4, 32), {.flags = GADGET_FLAGS_DISABLED});
        // Disabled and for show: m_count is not read when the bank is made.
        Add(GADGET_TYPE_STRING, "My String", COUNT, Area(84, 31, 46),
            {.max = 2, .flags = GADGET_FLAGS_DISABLED, .type_data = m_count, .data_size = sizeof(m_count)});
        Add(GADGET_TYPE_BUTTON, "Create", CREATE, Area(4, 56, 72, 20));
        Add(GADGET_TYPE_BUTTON, "Cancel", CANCEL, Area(114, 56, 72, 20));
        // The gadget edits m_name in place, with one byte kept for the closing zero: 127
        // characters at most. It is made active so that typing goes there at once.
        ActivateStringGadget(Window(), Add(GADGET_TYPE_STRING, "My String", NAME, Area(84, 8, 102),
                                           {.max = sizeof(m_name) - 1, .type_data = m_name, .data_size = sizeof(m_name)}));
    }

private:
    enum : uint32_t { NAME = 1, COUNT = 4, CREATE, CANCEL };

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // With an empty name Create does nothing and the window stays open. Otherwise the bank is
        // made first, then the window is asked to close.
        if (item == CREATE && *m_name)
            m_tool->NewBank(m_name);
        if (item == CANCEL || (item == CREATE && *m_name))
            AskToClose();
        return 1;
    }

    cAubrel* m_tool = nullptr;
    char     m_name[128] = "New bank";
    char     m_count[4] = "50";     // the most that a bank holds
};
}

void OpenReverbWindow(cAubrel* tool)
{
    // Looks for a reverb window among the tool's children, so that there is one at most.
    if (ToolsIn<cReverbWindow>(tool->Window()->children).empty())
        (new cReverbWindow)->Open(tool);
}

void OpenNewBankWindow(cAubrel* tool)
{
    (new cNewBankWindow)->Open(tool);
}
