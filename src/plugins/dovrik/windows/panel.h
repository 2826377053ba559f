// The small windows of the scene tool. All are children of its main window and, but for "Properties", open once.
#pragma once

#include "plugins/dovrik/world_tool.h"
#include "tools/controls/controls.h"

// Under these numbers the tool's setup keeps their places.
enum T_PANEL_NUMBER : uint16_t
{
    PANEL_NOT_KEPT = 0, PANEL_MATERIALS = 1,
    PANEL_MATERIAL_COLOUR = 6,      // three of them
    PANEL_GET_MATERIAL = 9, PANEL_SELECT, PANEL_LIGHTS, PANEL_SUMMARY, PANEL_PREFERENCES,
    PANEL_NORMALS_COLOUR = 15, PANEL_SMOOTH_GROUPS, PANEL_ENVIRONMENT, PANEL_POSITION, PANEL_WIND_WAVES,
};

struct T_PANEL_KIND
{
    const char* title;
    T_RPOS      area;           // its place on the screen and the size of its user area
    uint16_t    icon;
    uint16_t    number = PANEL_NOT_KEPT;
    bool        needsScene = false;
    uint32_t    flags = 0;      // T_WINDOW_FLAGS beside the usual ones
};

class cWorldPanel : public cToolWindow
{
public:
    explicit cWorldPanel(WorldToolState& tool) : m_tool(tool) {}

    bool Open(const T_PANEL_KIND& kind);        // false: the object is deleted

    // The scene is about to go: selectors that work on it are cancelled, and nothing points into it any more.
    virtual void ForgetScene() {}

protected:
    virtual void AddGadgets() = 0;
    virtual void Refresh() {}                   // at first, and after the scene has changed
    virtual void Arrange() {}                   // at first, and after a change of size
    virtual void OnSelector(uint32_t, uint32_t) {}      // id and message
    virtual bool OnKey(const T_KEY_MSG&) { return false; }

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;

    WorldToolState& m_tool;

private:
    bool m_needsScene = false;
    bool m_hasGadgets = false;
};

template <class T>
T* FindPanel(const WorldToolState& tool)
{
    const std::vector<T*> panels = ToolsIn<T>(tool.Window()->children);
    return panels.empty() ? nullptr : panels.front();
}

// The one that is open, else a new one; null when it needs a scene and there is none.
template <class T>
T* ShowPanel(WorldToolState& tool, const T_PANEL_KIND& kind)
{
    if (T* open = FindPanel<T>(tool))
        return open;
    T* panel = new T(tool);
    return panel->Open(kind) ? panel : nullptr;
}

void WorldToolMaterialOpen(WorldToolState& tool);
void WorldToolSelectWindow(WorldToolState& tool);
void WorldToolCameraWindow(WorldToolState& tool);
void WorldToolSmoothGroups(WorldToolState& tool);
void WorldToolLightingWindow(WorldToolState& tool);
void WorldToolEnvironmentWindow(WorldToolState& tool);
void WorldToolWindWavesWindow(WorldToolState& tool);
void WorldToolDateWindow(WorldToolState& tool);
void WorldToolCrashTestWindow(WorldToolState& tool);
void WorldToolPreferencesWindow(WorldToolState& tool);
void WorldToolViewportOptions(WorldToolState& tool);
void WorldToolSummaryWindow(WorldToolState& tool);
void WorldToolPropertiesWindow(WorldToolState& tool);       // of the current object

// Those that belong to another one, which opens first.
void WorldToolColourSelector(WorldToolState& tool, uint32_t colour);
void WorldToolMaterialLibrary(WorldToolState& tool);
void WorldToolMaterialLibraryClose(WorldToolState& tool);
void WorldToolNormalsColour(WorldToolState& tool);

void WorldToolReopenWindow(WorldToolState& tool, uint16_t number);
bool WorldToolChoosesSmoothGroups(const WorldToolState& tool);      // only then groups are hidden
