// The volumes of the output, and its compressor. A slider counts decibels downwards from 0.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "sound/output.h"
#include "tools/prefs/pages.h"
#include "tools/sound/sound_interface.h"

namespace
{
// Sets the volumes, the balance and the curve of the compressor. Each event fetches the whole
// T_SOUND_OUTPUT, changes the part that belongs to the item, hands it all back and then puts the
// curve's sliders where the accepted values are. Volume and curve sliders hold decibels as
// positive numbers below 0, so the sign turns at every crossing between slider and output.
// DrawCurve paints from the live output, not from the sliders.
enum T_SOUND_ITEM : uint32_t
{
    ITEM_VOLUME = 1, ITEM_BALANCE, ITEM_CURVE = 6, ITEM_ENABLE = 8, ITEM_FLAT = 0xE,
    ITEM_INPUT_1 = 0x10, ITEM_OUTPUT_1, ITEM_INPUT_2, ITEM_OUTPUT_2, ITEM_OUTPUT_3,
    ITEM_MUSIC = 0xCD0,
};

constexpr int32_t SLIDER_TOP = 48, SLIDER_HEIGHT = 132;
constexpr int32_t FULL_BALANCE = 4096;

constexpr struct
{
    uint32_t    item;
    int32_t     x;
    const char* hover;
} SLIDERS[] = {{ITEM_VOLUME, 12, "Volume"},    {ITEM_MUSIC, 40, "Music volume"}, {ITEM_INPUT_1, 88, "Input 1"},
               {ITEM_OUTPUT_1, 116, "Output 1"},
               {ITEM_INPUT_2, 152, "Input 2"}, {ITEM_OUTPUT_2, 180, "Output 2"}, {ITEM_OUTPUT_3, 216, "Output 3"}};

// Valid only for the five items from ITEM_INPUT_1 to ITEM_OUTPUT_3, whose numbers must stay
// consecutive and in the order of the table: ITEM_INPUT_2 is 0x12, so index 2 gives input[2].
int32_t* PointOf(T_SOUND_OUTPUT* output, uint32_t item)
{
    int32_t* const points[] = {&output->input[1], &output->output[1], &output->input[2], &output->output[2], &output->output[3]};
    return points[item - ITEM_INPUT_1];
}

// Relates the volume to that at 0 dB, so 0 gives exactly 1.0 and negative decibels a fraction of
// it.
float GainOf(int32_t decibels)
{
    return static_cast<float>(IdToVolume(dBToId(decibels))) / static_cast<float>(IdToVolume(dBToId(0)));
}

void DrawCurve(t_Window*, t_gadget* gadget)
{
    const T_RPOS&        r      = gadget->screen;
    const T_SOUND_OUTPUT output = GetSoundOutput();
    // QUIETEST_DB is negative, so the quotient is positive: 0 dB lies at the right and top edges,
    // QUIETEST_DB at the left and bottom. If it were -60, an input of -15 in a width of 149 would
    // lie 37 from the right edge.
    const auto           x      = [&](size_t i) { return r.x + r.w - r.w * output.input[i] / QUIETEST_DB; };
    const auto           y      = [&](size_t i) { return r.y + r.h * output.output[i] / QUIETEST_DB; };
    DrawRectangle(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_WORK_AREA));
    // Each pass joins a point to the next, so the loop stops one before the last.
    for (size_t i = 0; i + 1 < output.input.size(); ++i)
        DrawLine(x(i), y(i), x(i + 1), y(i + 1), SchemeColour(output.compress ? COLOUR_WORK_TEXT : COLOUR_MENU_TEXTDISABLED));
    DrawInverseWorkBorder(r.x, r.y, r.w, r.h, SchemeColour(COLOUR_EDGE_HI), SchemeColour(COLOUR_EDGE_LO));
}

class cSoundPage : public cToolPage
{
public:
    explicit cSoundPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        // The bottom leaves a line under the sliders for the numbers Draw prints there: 48 + 132 +
        // 13 = 193, plus the gap.
        constexpr int32_t WIDTH = 412, LINE = 13, bottom = SLIDER_TOP + SLIDER_HEIGHT + LINE + PAGE_GAP;

        GrowWithFont();
        if (!OpenPage(m_panel, "Sound options", PAGE_SOUND, {10, 10, WIDTH, 221}, NO_OWN_ICON, 0, PAGE_FLAGS | WF_ALTF4))
            return;
        Add(GADGET_TYPE_GROUP, "Compressor/Expander/Limiter", 0, Area(72, 4, WIDTH - 78, bottom - 2));
        Add(GADGET_TYPE_CHECK_BOX, "Enable", ITEM_ENABLE, Area(84, 22),
            {.flags = GADGET_FLAGS_AUTOSIZE})->value = GetSoundOutput().compress;
        Add(GADGET_TYPE_BUTTON, "Flat", ITEM_FLAT, Area(296, 22, 56, 0), {.flags = GADGET_FLAGS_AUTOSIZE});
        Add(GADGET_TYPE_USER, "", ITEM_CURVE, Area(250, SLIDER_TOP, 149, SLIDER_HEIGHT),
            {.flags = GADGET_FLAGS_PASSIVE, .user_display = DrawCurve});

        Add(GADGET_TYPE_SLIDER, "", ITEM_BALANCE, Area(10, 24, 48, 12),
            {.mark_height = 7, .mark_width = 9, .min = -FULL_BALANCE, .max = FULL_BALANCE, .step = 32,
             .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG,
             .hover_text = "Balance"});
        for (const auto& slider : SLIDERS)
            Add(GADGET_TYPE_SLIDER, "", slider.item, Area(slider.x, SLIDER_TOP, 16, SLIDER_HEIGHT),
                {.mark_height = 12, .mark_width = 14, .max = -QUIETEST_DB, .step = 1,
                 .flags = GADGET_FLAGS_VERTICAL | GADGET_FLAGS_REPORT_DRAG,
                 .hover_text = slider.hover});
        // The gadgets stand at fixed places instead of in rows, so the size is given outright.
        SetUserSize(WIDTH, bottom + PAGE_GAP);

        const T_SOUND_OUTPUT output = GetSoundOutput();
        Value(ITEM_VOLUME)          = -VolTodB(static_cast<int32_t>(output.volume * FULL_VOLUME));
        Value(ITEM_MUSIC)           = -VolTodB(static_cast<int32_t>(output.musicVolume * FULL_VOLUME));
        // A balance of 0.5 becomes 2048, and OnItem divides by the same 4096 to get it back.
        Value(ITEM_BALANCE)         = static_cast<int32_t>(output.balance * FULL_BALANCE);
        ShowCurve(output);
    }

private:
    int32_t& Value(uint32_t item) const { return SliderOf(Gadget(item))->value; }

    // Takes its own copy because PointOf needs an output it may hand out pointers into.
    void ShowCurve(T_SOUND_OUTPUT output) const
    {
        for (uint32_t item = ITEM_INPUT_1; item <= ITEM_OUTPUT_3; ++item)
            Value(item) = -*PointOf(&output, item);
    }

    void Draw() override
    {
        for (const auto& slider : SLIDERS)
        {
            const T_RPOS&     place = Gadget(slider.item)->screen;
            // Turned back to the sign of decibels: a slider at 12 shows -12.
            const std::string text  = std::to_string(-Value(slider.item));
            StartPrinting(place.x + (place.w - GetFontStringWidth(_IntBase.prefs.gadgetFont, text.c_str())) / 2, place.y + place.h + 2);
            Print("%s", text.c_str());
        }
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        T_SOUND_OUTPUT output = GetSoundOutput();
        switch (item)
        {
        case ITEM_VOLUME:   output.volume = GainOf(-Value(item)); break;
        case ITEM_BALANCE:  output.balance = static_cast<float>(Value(item)) / FULL_BALANCE; break;
        case ITEM_MUSIC:    output.musicVolume = GainOf(-Value(item)); break;
        case ITEM_ENABLE:   output.compress = Gadget(item)->value != 0; break;
        // Keeps the four leading fields and lets all others, the curve among them, fall back to
        // the defaults of T_SOUND_OUTPUT. This relies on those four being declared first, in this
        // order.
        case ITEM_FLAT:     output = {output.volume, output.balance, output.musicVolume, output.compress}; break;
        // The inputs must not pass each other. With input[2] at -20, a first slider moved to 10
        // asks for -10 but gets -20, and ShowCurve moves the knob back to 20.
        case ITEM_INPUT_1:  output.input[1] = std::min(-Value(item), output.input[2]); break;
        // The clamp needs input[1] not above input[3], which holds as long as the three inputs are
        // in ascending order.
        case ITEM_INPUT_2:  output.input[2] = std::clamp(-Value(item), output.input[1], output.input[3]); break;
        case ITEM_OUTPUT_1:
        case ITEM_OUTPUT_2:
        case ITEM_OUTPUT_3: *PointOf(&output, item) = -Value(item); break;
        }
        SetSoundOutput(output);
        ShowCurve(output);
        return 1;
    }

    cTool* m_panel;
};
}

void ShowSoundPage(cTool* panel)
{
    ShowPage<cSoundPage>(panel, panel);
}
