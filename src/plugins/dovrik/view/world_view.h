// One of the scene tool's four viewports: a child window that renders only when something has changed.
#pragma once

#include "intuition/menu/menu.h"
#include "plugins/dovrik/world_tool.h"
#include "tools/viewport/navigation.h"
#include "tools/viewport/view_drawing.h"
#include "vision/scene/fog.h"
#include "vision/view/picking.h"

class cWorldView : public cToolWindow
{
public:
    static cWorldView* Open(WorldToolState& tool, uint16_t number);

    T_VIEW_CONFIG& Config() const { return m_tool.config.views[m_number]; }

    void Arrange();             // in its quarter, or over all four
    void Redraw();
    void TakeScene();           // the tool's, in place of the one before
    void ShowScene();           // places the camera; one of the scene's that is missing gives way to the orbit
    void SetKind(T_VIEWPORT_KIND kind);
    void LookThrough(uint16_t camera);
    void GoBackTo(const T_VIEW_CONFIG& before);     // until ShowScene, only in its settings
    void Fit(bool toSelection);
    void FollowSelection();     // a view that was fitted to the selection turns round it from the next drag on

private:
    cWorldView(WorldToolState& tool, uint16_t number) : m_tool(tool), m_number(number) {}

    uint32_t OnMessage(uint32_t item, uint32_t message, void* data) override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnClosed() override;
    void     ChooseCamera();

    // --- view_render.cpp
    void        Display(const T_RPOS& area);
    void        Render();
    void        UpdateHover();
    void        DrawHover();
    void        ShowStatus() const;
    const char* Name() const;

    // --- view_mouse.cpp
    void OnMouse(uint32_t action);
    void OnPress(int16_t x, int16_t y);
    void Drag(T_DRAG_STEP step, uint16_t mode);
    void ZoomAll(T_DRAG_STEP step);
    void OpenMenu(int16_t x, int16_t y);
    void FitCurrentObject();
    bool Pick(int16_t x, int16_t y, T_COLSCAN_INFO* hit);

    enum T_VIEW_ITEM : uint32_t
    {
        ITEM_WORLD = 61,
        MENU_SELECT = 256, MENU_FIT, MENU_PROPERTIES, MENU_VIEW_OPTIONS = 512, MENU_ENVIRONMENT = 768,
    };

    WorldToolState& m_tool;
    const uint16_t  m_number;       // 0 top left, then clockwise
    T_VIEWPORT*     m_viewport = nullptr;
    cCachedView     m_picture;
    T_FOG           m_fog = {};     // the scene's, as this view shows it
    t_Menu          m_objectMenu = {}, m_viewportMenu = {};

    std::optional<T_COLSCAN_INFO> m_hover;      // what the pointer is on; none while that isn't known
};
