/*
 * Opens the tool's child windows, passes their messages on to the virtual methods of the concrete
 * panel, and opens a kept window again by its number. Open checks for a scene, creates the window,
 * then lets the panel add its gadgets, fill them and arrange them, in that order. From then on
 * OnMessage calls Refresh when the contents have changed and Arrange when the size has. A panel
 * that needs a scene is asked to close as soon as a rebuild finds none.
 */
#include "plugins/dovrik/windows/panel.h"

bool cWorldPanel::Open(const T_PANEL_KIND& kind)
{
    constexpr uint32_t flags = WF_CLOSE | WF_TITLE | WF_MOVE | WF_BORDER | WF_CHILD | WF_IN_FRONT;
    constexpr uint32_t mask = IDCMP_KEY | IDCMP_WINDOW_RESIZE | IDCMP_INTERNAL_REBUILD | IDCMP_SELECTORS;

    m_needsScene = kind.needsScene;
    if (m_needsScene && !m_tool.Scene())
    {
        // The object is gone after this line, so nothing may touch a member, and the caller must
        // drop its pointer when it gets false.
        delete this;
        return false;
    }
    t_Window* parent = m_tool.Window();
    GrowWithFont();
    if (!OpenWindow(kind.title, {.rect = kind.area, .flags = flags | kind.flags, .mask = mask, .icon = static_cast<int16_t>(kind.icon),
                                 .iconBank = parent->iconBank, .parent = parent}))
        return false;

    SetUserSize(kind.area.w, kind.area.h);
    // The opening size is also the smallest one, so the fixed positions of the gadgets always fit.
    Window()->minWidth = Window()->rect.w;
    Window()->minHeight = Window()->rect.h;
    AddGadgets();
    // A resize message that arrives before this point is ignored, because Arrange may look up
    // gadgets that do not exist yet.
    m_hasGadgets = true;
    Refresh();
    Arrange();
    GrowToAtLeast(*this, 0, 0);     // onto the screen
    Rearrange();
    if (kind.number != PANEL_NOT_KEPT)
        m_tool.KeepPlaceOf(this, kind.number);
    return true;
}

uint32_t cWorldPanel::OnMessage(uint32_t item, uint32_t message, void* data)
{
    if (message == ACT_KEY)
        return OnKey(*static_cast<const T_KEY_MSG*>(data));

    if (IsSelectorMessage(message))
        OnSelector(item, message);
    else if (message == ACT_INTERNAL_REBUILD && m_needsScene && !m_tool.Scene())
        AskToClose();
    else if (message == ACT_INTERNAL_REBUILD)
        Refresh();
    else if (message == ACT_WINDOW_RESIZE && m_hasGadgets)
        Arrange();
    return 1;
}

void WorldToolReopenWindow(WorldToolState& tool, uint16_t number)
{
    constexpr std::pair<uint16_t, void (*)(WorldToolState&)> windows[] = {
        {PANEL_MATERIALS, WorldToolMaterialOpen},         {PANEL_GET_MATERIAL, WorldToolMaterialLibrary},
        {PANEL_SELECT, WorldToolSelectWindow},            {PANEL_LIGHTS, WorldToolLightingWindow},
        {PANEL_SUMMARY, WorldToolSummaryWindow},          {PANEL_PREFERENCES, WorldToolPreferencesWindow},
        {PANEL_NORMALS_COLOUR, WorldToolNormalsColour},   {PANEL_SMOOTH_GROUPS, WorldToolSmoothGroups},
        {PANEL_ENVIRONMENT, WorldToolEnvironmentWindow},  {PANEL_POSITION, WorldToolDateWindow},
        {PANEL_WIND_WAVES, WorldToolWindWavesWindow}};

    // The three colour windows share one function: number 7 becomes colour 7 - 6 = 1.
    if (number >= PANEL_MATERIAL_COLOUR && number < PANEL_GET_MATERIAL)
        WorldToolColourSelector(tool, number - PANEL_MATERIAL_COLOUR);
    for (const auto& [kept, open] : windows)
        if (kept == number)
            open(tool);
}
