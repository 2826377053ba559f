// The physics' tuning parameters, with pause, single step and restart.
#include <algorithm>

#include "dynamics/parameters.h"
#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "game/game_base.h"
#include "game/menu/game_texts.h"

namespace
{
// Sliders and number fields are numbered by parameter index from 256 and 512, which leaves room
// for 256 parameters before the two ranges meet.
enum T_DYNAMICS_ITEM : uint32_t { ITEM_PAUSE = 1, ITEM_STEP, ITEM_RESTART, ITEM_SLIDERS = 256, ITEM_FIELDS = 512 };
enum T_DYNAMICS_TEXT : uint32_t { TEXT_PAUSE = 2, TEXT_RESTART, TEXT_STEP };

void Restart()
{
    // In a network game the restart is only requested, and the pause is left alone.
    if (HasGameFlag(GAME_NETWORK))
        return Game_RequestRestart();
    // Read before the restart, which may change it; a paused game is then paused again, so that
    // parameters can be tuned from the start.
    const bool wasPaused = Game_IsPaused();
    Game_RunAction(ACTION_RESTART);
    if (wasPaused)
        Game_SetPause(PAUSE_ON);
}

T_EDITOR_ROW ParameterRow(uint32_t index)
{
    // The step is a hundredth of the range but at least 1: a maximum of 5000 gives 50, while 40
    // gives 1 where the division alone would give 0.
    T_DYN_PARAM&      parameter = DynParams[index];
    const auto        maximum   = static_cast<int32_t>(parameter.maximum);
    const T_ROW_VALUE value(GetDynParam(index), [&parameter](double number) { parameter.value = static_cast<float>(number); });
    return SliderRow(ITEM_SLIDERS + index, parameter.name, {0, maximum, std::max(maximum / 100, 1)}, value).Field(ITEM_FIELDS + index, 2);
}

class cDynamicsWindow : public cEditor
{
public:
    // Where it was closed.
    t_Window* Open(t_Window* raceWindow) { return OpenFloating(raceWindow, "Dynamics", {m_place[0], m_place[1], 320, 272}); }

private:
    T_EDITOR_ROWS Rows() override
    {
        // The pause box has no setter: its tick shows the game's state and a click toggles that
        // state. The single step is enabled only when the rows are built during a pause.
        T_EDITOR_ROWS rows = {
            CheckRow(ITEM_PAUSE, Game_Text(TEXT_PAUSE), {Game_IsPaused() ? 1.0 : 0.0, nullptr}).Does([] { Game_SetPause(PAUSE_TOGGLE); }),
            ButtonRow(ITEM_RESTART, Game_Text(TEXT_RESTART), Restart).Beside(),
            ButtonRow(ITEM_STEP, Game_Text(TEXT_STEP), Game_SingleStep).EnabledIf(Game_IsPaused()).Beside(),
            GapRow(),
        };
        for (uint32_t index = 0; index < DYN_PARAMS; ++index)
            rows.push_back(ParameterRow(index));
        return rows;
    }

    // Stores the corner of the window where Open looks for it next time.
    void OnClosed() override
    {
        cEditor::OnClosed();
        m_place[0] = Window()->rect.x;
        m_place[1] = Window()->rect.y;
    }

    // A reference into the configuration, so what OnClosed writes needs no copying back.
    int16_t (&m_place)[2] = _GameBase.system.config.dynamicsWindow;
};
}

// Each race window has at most one of these opened here; a second call activates the first and
// returns it.
t_Window* Game_OpenDynDebugWindow(t_Window* raceWindow)
{
    const std::vector<cDynamicsWindow*> open = ToolsIn<cDynamicsWindow>(raceWindow->children);
    if (open.empty())
        return (new cDynamicsWindow)->Open(raceWindow);
    ISetActiveWindow(open[0]->Window());
    return open[0]->Window();
}
