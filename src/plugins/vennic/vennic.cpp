// Vennic: a test signal and its spectrum under the transform's window functions.
#include <cmath>

#include "intuition/intuition.h"
#include "tools/controls/controls.h"
#include "tools/frame/frame.h"
#include "tools/frame/page.h"
#include "tools/kortal/scope.h"

namespace
{
enum T_VENNIC_ITEM : uint32_t
{
    ITEM_METER = 2, ITEM_LAMP = 4, ITEM_SPECTRUM = 6, ITEM_TRIGGER = 8, ITEM_FALLING, ITEM_WINDOW, ITEM_PEAK = 12,
    ITEM_GRAPH = 17, ITEM_ALPHA = 68,
};

constexpr int32_t FIRST_ALPHA = 400;

class cVennic : public cTool
{
public:
    // The window comes first because the controls are laid out in it. The transform's size and the
    // signal are set here, before Open returns.
    t_Window* Open(const T_CREATE_APPLICATION* create)
    {
        if (!OpenTool(create, "Vennic",
                      T_WINDOWOBJINIT{.rect = {116, 83}, .flags = TOOL_WINDOW_FLAGS, .mask = IDCMP_WINDOW_RESIZE}))
            return nullptr;
        SetFFTWindowSize(SCOPE_TRANSFORM_SIZE);
        AddControls();
        MakeSignal(FIRST_ALPHA);
        return Window();
    }

private:
    void AddControls()
    {
        T_RPOS least = {0, 0, 560, 280};
        // The least size is given for a base font and scaled to the gadget font in use, so the row
        // of controls has room with larger letters too.
        AdjustSizeFromFont(&least.w, &least.h, _IntBase.prefs.gadgetFont);
        GrowToAtLeast(*this, least.w, least.h);
        m_scope.AddGadgets(this, ITEM_GRAPH, ITEM_METER, ITEM_LAMP);

        cGadgetRow row(this, 24, 4);
        for (const auto& [item, text] : {std::pair{ITEM_SPECTRUM, "Time / Freq"}, {ITEM_TRIGGER, "Trigger"}, {ITEM_FALLING, "+/-"}})
            row.Add(GADGET_TYPE_CHECK_BOX, text, item, 0, {.flags = GADGET_FLAGS_AUTOSIZE});
        row.Add(GADGET_TYPE_TEXT, "Window", 0, 0);
        t_gadget* kinds = row.Add(GADGET_TYPE_DROP_BOX, "", ITEM_WINDOW, 100);
        // The order is part of the code: Draw passes the chosen entry's index straight to
        // SetFFTWindow.
        for (const char* kind : {"Square", "Hamming", "Hanning", "Hamming var", "Blackman"})
            AddEntry(kinds, kind);
        // Dragging is reported as it happens, so the signal follows the slider and not just its
        // release.
        row.Add(GADGET_TYPE_SLIDER, "", ITEM_ALPHA, 80,
                {.mark_height = 9, .mark_width = 8, .init_val = FIRST_ALPHA, .min = 409, .max = 4096, .step = 256,
                 .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG, .hover_text = "Alpha"});
        m_peak = row.Add(GADGET_TYPE_TEXT, "0 Hz", ITEM_PEAK, 64);
        Layout();
    }

    // The controls are made anew for the new font and lose their values. The slider begins at its
    // first value again, so the signal is made again with it.
    void OnFontsChanged() override
    {
        RemoveControls(*this);
        AddControls();
        MakeSignal(FIRST_ALPHA);
    }

    // The graph leaves 24 units at the left for the narrow second area and 2 at the right and
    // bottom. With an area of 560 by 280 and a line height of 16, top is 30 and the graph 534 by
    // 248.
    void Layout()
    {
        const T_RPOS& user = Window()->user;
        const int32_t top  = LineHeight() + 14;
        m_scope.PlaceGadgets(this, Area(24, top, user.w - 26, user.h - top - 2), Area(3, 5, 15, user.h - 7));
    }

    // sin(t) / t, the faster the larger alpha is.
    void MakeSignal(int32_t alpha)
    {
        // The whole signal spans alpha / 4096 * 100 in t, whatever its length. For alpha 400 that
        // is about 9.8, a step of 0.0098 with 1000 samples; for 4096 it is 100, a step of 0.1.
        const float step = static_cast<float>(alpha) / 4096.0f * 100.0f / static_cast<float>(m_signal.size());
        float       t    = 0.0f;
        for (int16_t& sample : m_signal)
        {
            // The first sample has t = 0, where the division would give no number. The limit there
            // is 1, hence the full height.
            sample = t == 0.0f ? INT16_MAX : static_cast<int16_t>(INT16_MAX * std::sin(t) / t);
            t += step;
        }
    }

    // Reads the controls afresh at each drawing, so the check boxes and the drop box need no
    // handler that stores their state.
    void Draw() override
    {
        const int32_t kind = DropBoxOf(Gadget(ITEM_WINDOW))->current;
        SetFFTWindow(static_cast<uint32_t>(kind), kind);
        m_scope.Show(m_signal, {.spectrum = Gadget(ITEM_SPECTRUM)->value != 0, .trigger = Gadget(ITEM_TRIGGER)->value != 0,
                                .falling = Gadget(ITEM_FALLING)->value != 0});
        SetGadgetText(m_peak, Formatted("%u Hz", m_scope.PeakFrequency()).c_str());
    }

    uint32_t OnMessage(uint32_t, uint32_t message, void*) override
    {
        // A resize can arrive while the window has no controls yet. m_peak is the last one made,
        // so it tells that the others exist.
        if (message == ACT_WINDOW_RESIZE && m_peak)
            Layout();
        return 1;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Only the slider changes the samples. The other controls take effect when Draw reads
        // them.
        if (item == ITEM_ALPHA)
            MakeSignal(SliderOf(Gadget(item))->value);
        return 1;
    }

    cScope                    m_scope;
    t_gadget*                 m_peak = nullptr;
    std::array<int16_t, 1000> m_signal{};
};
}

extern "C" t_Window* Dll_OpenVennicWindow(T_CREATE_APPLICATION* create)
{
    return (new cVennic)->Open(create);
}
