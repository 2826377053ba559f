// "Select Camera": a click shows the camera's view, and all but "Ok" goes back to the view from before.
#include "plugins/dovrik/view/world_view.h"
#include "plugins/dovrik/windows/panel.h"

namespace
{
// A list of the scene's cameras that previews the clicked one in the viewport that was current
// when the panel opened. Before the first preview OnItem puts the viewport's settings into
// m_before, and whether that is still filled at the end decides the result: "Ok" empties it, so
// the preview stays, while in other cases GoBack restores it.
enum T_ITEM : uint32_t { ITEM_LIST = 51914, ITEM_OK, ITEM_CANCEL };

class cSelectCamera : public cWorldPanel
{
public:
    // The number is copied, so choosing another viewport meanwhile doesn't redirect the preview.
    explicit cSelectCamera(WorldToolState& tool) : cWorldPanel(tool), m_number(tool.config.currentView) {}

    void ForgetScene() override { GoBack(); }

private:
    void     AddGadgets() override;
    void     Refresh() override;
    uint32_t OnItem(uint32_t item, uint32_t action, void* data) override;
    void     OnTerminate() override;
    void     GoBack();

    const uint16_t               m_number;      // of the viewport
    std::optional<T_VIEW_CONFIG> m_before;      // once a camera was tried
};

void cSelectCamera::AddGadgets()
{
    AddListBox(*this, "CameraList", ITEM_LIST, {6, 6, 170, 160});
    AddButton(*this, "Ok", ITEM_OK, {50, 172, 60, 20});
    AddButton(*this, "Cancel", ITEM_CANCEL, {116, 172, 60, 20});
}

void cSelectCamera::Refresh()
{
    // The lines follow the order of the scene's contexts, because OnItem hands the line's index to
    // LookThrough as the camera's number.
    EmptyListBox(Gadget(ITEM_LIST));
    if (m_tool.Scene())
        for (const t_Node* camera : m_tool.Scene()->contexts)
            AddListLine(*this, Gadget(ITEM_LIST), camera->name, ICON_OBJECT);
}

void cSelectCamera::GoBack()
{
    cWorldView* view = m_tool.views[m_number];
    // Nothing to do if no camera was tried, "Ok" has accepted it, or the viewport is gone. The
    // reset at the end makes a second call harmless.
    if (!m_before || !view)
        return;
    view->GoBackTo(*m_before);
    view->ShowScene();
    m_before.reset();
}

void cSelectCamera::OnTerminate()
{
    GoBack();
    RemoveWindow(Window());
}

uint32_t cSelectCamera::OnItem(uint32_t item, uint32_t action, void*)
{
    cWorldView* view = m_tool.views[m_number];
    if (item != ITEM_CANCEL && GetListBoxCurrentEntry(Gadget(ITEM_LIST)))
    {
        // value_or keeps what the first click stored. Without it a second click would save the
        // first camera's view as the one to go back to.
        m_before = m_before.value_or(view->Config());
        view->LookThrough(static_cast<uint16_t>(ListBoxOf(Gadget(ITEM_LIST))->current));
    }
    // A single click just previews and leaves the panel open; a double click goes on and counts as
    // "Ok".
    if (item == ITEM_LIST && action != ACT_LMOUSE_DBL)
        return 1;

    // Must come before closing, or GoBack would undo the accepted view. For "Cancel" m_before is
    // kept for that very purpose.
    if (item != ITEM_CANCEL)
        m_before.reset();
    AskToClose();
    return 1;
}
}

void WorldToolCameraWindow(WorldToolState& tool)
{
    ShowPanel<cSelectCamera>(tool, {"Select Camera", {350, 79, 182, 198}, ICON_LIST});
}
