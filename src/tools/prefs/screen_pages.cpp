// The display's mode, and how long a frame stays at least.
#include "intuition/intuition.h"
#include "picasso/picasso.h"
#include "tools/prefs/pages.h"

namespace
{
// Holds two pages, one for the display mode and one for the videoSync setting. On the first, a new
// adapter, device, mode or window state is written into the current screen's description and
// raised as _SessionBase.screenRequest; once that request is cleared, Draw reads back what the
// display has become. Dithering and anti-aliasing need no request and are switched by direct
// calls. The second page writes its scroll bar's position straight into the preferences and
// repeats it in a label.
class cDisplayPage : public cToolPage
{
public:
    explicit cDisplayPage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        constexpr uint32_t TEXT_TITLE = 1;

        if (!OpenPage(m_panel, cTexts("Prefs", "Res")[TEXT_TITLE], PAGE_DISPLAY, {176, 95, 240, 234}, NO_OWN_ICON))
            return;
        for (const uint32_t box : {ITEM_ADAPTER, ITEM_DEVICE, ITEM_MODE})
            AddRow(GADGET_TYPE_DROP_BOX, "", box);
        for (const auto& [item, text] : {std::pair{ITEM_DITHER, "Dithering"}, {ITEM_ANTI_ALIAS, "Anti Aliasing"},
                                         {ITEM_WINDOWED, "Windowed"}})
            AddRow(GADGET_TYPE_CHECK_BOX, text, item, {.flags = GADGET_FLAGS_AUTOSIZE});
        FitToRows();
    }

private:
    enum T_ITEM : uint32_t { ITEM_ADAPTER = 1, ITEM_DEVICE, ITEM_MODE, ITEM_DITHER = 5, ITEM_ANTI_ALIAS, ITEM_WINDOWED };

    // Asks nameOf for index 0, 1, 2 and so on until it returns null, so the names must be without
    // gaps. It is called twice for each entry and must give the same answer both times.
    void Fill(uint32_t item, uint32_t current, const std::function<const char*(uint32_t index)>& nameOf)
    {
        EmptyDropBox(Gadget(item));
        for (uint32_t index = 0; nameOf(index); ++index)
            AddEntry(Gadget(item), nameOf(index));
        UpdateDropBox(Gadget(item), static_cast<int32_t>(current));
    }

    // What the display has become, which may not be what was asked for.
    void Draw() override
    {
        // While a request is pending, the description holds the wish and not the result.
        // m_mustRead keeps the boxes from being refilled at every drawing.
        if (!m_mustRead || _SessionBase.screenRequest != SCREEN_REQUEST_NONE)
            return;
        char mode[64];
        Fill(ITEM_ADAPTER, GetActiveAdaptorIndex(), GetAdaptorName);
        Fill(ITEM_DEVICE, GetActiveAdaptorDeviceIndex(), GetAdaptorDeviceName);
        // All names pass through the one buffer, each overwriting the last. A false result becomes
        // null, which ends the loop in Fill.
        Fill(ITEM_MODE, GetDeviceModeIndex(), [&](uint32_t index) { return GetDeviceModeName(index, mode) ? mode : nullptr; });
        const T_SCREEN_DESC& screen    = CurrentScreen()->desc;
        Gadget(ITEM_DITHER)->value     = (screen.flags & SCREEN_DITHER) != 0;
        Gadget(ITEM_ANTI_ALIAS)->value = (screen.flags & SCREEN_ANTI_ALIAS) != 0;
        Gadget(ITEM_WINDOWED)->value   = screen.windowed != 0;
        m_mustRead                     = false;
    }

    bool TakeFlag(uint32_t item, uint32_t flag) const
    {
        uint32_t& flags = CurrentScreen()->desc.flags;
        // Changes this one bit and leaves the others: flags of 0x3 with the box for 0x2 cleared
        // become 0x1.
        flags           = Gadget(item)->value ? flags | flag : flags & ~flag;
        return (flags & flag) != 0;
    }

    void Request(uint16_t* setting, intptr_t value)
    {
        // A choice made while a request is pending is dropped, not queued. If this page raised
        // that request, m_mustRead is still set, and the next reading puts the box back to the
        // real state.
        if (*setting == value || _SessionBase.screenRequest != SCREEN_REQUEST_NONE)
            return;
        *setting                   = static_cast<uint16_t>(value);
        _SessionBase.screenRequest = SCREEN_REQUEST_NEW;
        m_mustRead                 = true;
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        T_SCREEN_DESC& screen = CurrentScreen()->desc;
        switch (item)
        {
        case ITEM_ADAPTER:    Request(&screen.adapter, DropBoxOf(Gadget(item))->current); break;
        case ITEM_DEVICE:     Request(&screen.device, DropBoxOf(Gadget(item))->current); break;
        case ITEM_MODE:       Request(&screen.mode, DropBoxOf(Gadget(item))->current); break;
        case ITEM_WINDOWED:   Request(&screen.windowed, Gadget(item)->value); break;
        // TakeFlag also records the state in the description, so a later reading in Draw agrees
        // with the box.
        case ITEM_DITHER:     SetDitherMode(TakeFlag(item, SCREEN_DITHER) ? 2 : 0); break;
        case ITEM_ANTI_ALIAS: SetAntiAliasMode(TakeFlag(item, SCREEN_ANTI_ALIAS)); break;
        }
        return 1;
    }

    static constexpr uint32_t SCREEN_ANTI_ALIAS = 0x2;      // beside SCREEN_DITHER

    cTool* m_panel;
    bool   m_mustRead = true;
};

class cFramePage : public cToolPage
{
public:
    explicit cFramePage(cTool* panel) : m_panel(panel) {}

    void Open()
    {
        constexpr int32_t MOST = 16;

        if (!OpenPage(m_panel, m_texts[0], PAGE_FRAME, {320, 205, 247, 97}, NO_OWN_ICON))
            return;
        m_label = AddRow(GADGET_TYPE_TEXT, "", ITEM_LABEL);
        // The range is one more than MOST because the mark itself takes up 1: of 17 steps, the
        // last position is 16.
        AddRow(GADGET_TYPE_SCROLLBAR, "Swap", ITEM_SWAP,
               {.mark_width = 1, .init_val = _IntBase.prefs.videoSync, .max = MOST + 1, .step = 1,
                .flags = GADGET_FLAGS_HORIZONTAL | GADGET_FLAGS_REPORT_DRAG}, 16);
        SetScrollBar(Gadget(ITEM_SWAP), _IntBase.prefs.videoSync, MOST + 1, 1);
        FitToRows();
        // The label was added empty and gets its first text here.
        ShowValue();
    }

private:
    enum T_ITEM : uint32_t { ITEM_SWAP = 1, ITEM_LABEL };

    void ShowValue() { SetGadgetText(m_label, Formatted("%s: %d", m_texts[1], _IntBase.prefs.videoSync).c_str()); }

    uint32_t OnItem(uint32_t, uint32_t, void*) override
    {
        // The item number is not looked at, since the scroll bar is the one control here that
        // holds a value.
        _IntBase.prefs.videoSync = static_cast<uint16_t>(ScrollBarOf(Gadget(ITEM_SWAP))->position);
        ShowValue();
        return 1;
    }

    cTool*       m_panel;
    const cTexts m_texts{"Prefs", "Frame"};
    t_gadget*    m_label = nullptr;
};
}

void ShowDisplayPage(cTool* panel)
{
    ShowPage<cDisplayPage>(panel, panel);
}

void ShowFramePage(cTool* panel)
{
    ShowPage<cFramePage>(panel, panel);
}
