// "Select smooth groups": while it is open, the viewports draw only the groups that are pressed.
#include "plugins/dovrik/windows/panel.h"

namespace
{
// A grid of toggle buttons for the 32 bits of the config's smoothMask. OnItem changes the mask,
// and Refresh then sets the buttons from it and redraws the viewports, so the mask is the one
// place that holds the state. It outlives the panel, whose being open is what
// WorldToolChoosesSmoothGroups reports.
constexpr uint32_t GROUPS = 32;     // each one's item code is its number, from 1
enum T_ITEM : uint32_t { ITEM_ALL = 33, ITEM_INVERT };

class cSmoothGroups : public cWorldPanel
{
public:
    using cWorldPanel::cWorldPanel;

private:
    void AddGadgets() override
    {
        constexpr int32_t inRow = 8, across = 26, down = 23;
        // Four rows of eight. Group index 8, labelled 9, begins the second row at x = 4, y = 27.
        for (int32_t group = 0; group < int32_t{GROUPS}; ++group)
            AddButton(*this, std::to_string(group + 1).c_str(), group + 1,
                      Area(4 + across * (group % inRow), 4 + down * (group / inRow), 24, 21));
        AddButton(*this, "All", ITEM_ALL, {4, 100, 50, 20});
        AddButton(*this, "Invert", ITEM_INVERT, {56, 100, 50, 20});
    }

    void Refresh() override
    {
        // Bit 0 belongs to button 1. The shift binds tighter than the &, so this tests the single
        // bit of the group.
        for (uint32_t group = 0; group < GROUPS; ++group)
            SetPressed(Gadget(group + 1), m_tool.config.smoothMask >> group & 1);
        m_tool.Redraw();
    }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        uint32_t& mask = m_tool.config.smoothMask;
        // Button 1 flips bit 0 and button 32 flips bit 31. The range test keeps the shift below
        // 32, and 1u keeps it unsigned for the top bit.
        if (item >= 1 && item <= GROUPS)
            mask ^= 1u << (item - 1);
        else if (item == ITEM_ALL || item == ITEM_INVERT)
            mask = item == ITEM_ALL ? ~0u : ~mask;
        Refresh();
        return 1;
    }

    // The mask isn't cleared, but it no longer applies, so the viewports have to be drawn again
    // without it.
    void OnClosed() override { m_tool.Redraw(); }
};
}

void WorldToolSmoothGroups(WorldToolState& tool)
{
    ShowPanel<cSmoothGroups>(tool, {"Select smooth groups", {183, 103, 214, 124}, ICON_VIEWS, PANEL_SMOOTH_GROUPS});
}

bool WorldToolChoosesSmoothGroups(const WorldToolState& tool)
{
    return FindPanel<cSmoothGroups>(tool);
}
