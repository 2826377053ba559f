// "Wind and waves": of the scene's water. They are saved with the scene.
#include "editors/level/wind_waves.h"

#include "editors/controls/row_pane.h"
#include "plugins/dovrik/windows/panel.h"
#include "tools/frame/page.h"
#include "vision/scene/animation.h"
#include "vision/scene/scene.h"
#include "vision/water/water.h"

namespace
{
// A page of rows for the wind and wave settings of the scene's water surface. The rows are made
// anew from the present scene for each drawing and each input, so nothing in the page points to an
// earlier scene. A change goes through the pane into the water, is noted in the edited scene, and
// is then shown by ShowWaves.
class cWindWaves : public cToolPage
{
public:
    explicit cWindWaves(WorldToolState* tool) : m_tool(*tool) {}

    void Open()
    {
        if (OpenPage(&m_tool, "Wind and waves", PANEL_WIND_WAVES, {42, 42, 330, 250}, ICON_ENVIRONMENT, 0, PAGE_FLAGS | WF_IN_FRONT))
            m_pane.Show(Rows());
    }

private:
    // Without a scene the page is made for a null surface, so the window can be open before
    // anything is loaded.
    T_EDITOR_ROWS Rows() { return WindWavesPage(m_tool.Scene() ? FindWaterSurface(m_tool.Scene()) : nullptr); }

    void Draw() override { m_pane.Show(Rows()); }

    uint32_t OnItem(uint32_t item, uint32_t, void*) override
    {
        // Kept in a local variable because row points into it until Take is done.
        const T_EDITOR_ROWS rows = Rows();
        const T_EDITOR_ROW* row = FindRow(rows, item);
        // Unknown and disabled rows are reported as not handled, and the scene isn't marked as
        // changed.
        if (!row || !row->isEnabled)
            return 0;
        m_pane.Take(*row, item);
        m_tool.Edited()->hasNewWaves = true;
        ShowWaves();
        return 1;
    }

    // The scene stands still unless its animations run.
    void ShowWaves()
    {
        // Runs the water animations once with 0.0f, so that new values show even while the
        // animations stand still.
        for (const T_ANIM* animation : m_tool.Scene()->animations->anims)
            if (animation->kind->kind == ANIM_WATER)
                RunObjectAnim(animation->item, 0.0f);
        // Marks the scene as modified and redraws the viewports.
        m_tool.SceneChanged();
    }

    WorldToolState& m_tool;
    cRowPane        m_pane{*this};
};
}

void WorldToolWindWavesWindow(WorldToolState& tool)
{
    ShowPage<cWindWaves>(&tool, &tool);
}
