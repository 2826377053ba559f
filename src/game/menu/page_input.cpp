// What keys and the mouse do on a page.
#include <algorithm>
#include <utility>

#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "game/online/online.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/input/keyboard.h"
#include "intuition/window/regions.h"

using Kind = cPageRow::Kind;

// --- The choice

void cMenuPage::Choose(size_t row)
{
    if (row == m_chosen || row >= m_rows.size() || !m_rows[row].CanBeChosen())
        return;
    m_chosen = row;
    m_unread = 0;
    Game_PlayMenuSound(MENU_SOUND_MOVE);
    if (m_rows[row].m_onFocus)
        Run(m_rows[row].m_onFocus);
}

void cMenuPage::MoveChoice(int32_t direction)
{
    if (!ChosenRow())
        return;
    const size_t count = m_rows.size(), step = direction > 0 ? 1 : count - 1;
    size_t       row   = m_chosen;
    do
        row = (row + step) % count;
    while (!m_rows[row].CanBeChosen());
    Choose(row);
}

void cMenuPage::TurnLeaf(int32_t direction)
{
    const T_STRIP& strip = m_chosen < m_list.begin ? m_panel : m_list;
    size_t         last  = m_chosen;
    for (int32_t step = 1; step < strip.inSight; ++step)
        if (const size_t row = m_chosen + static_cast<size_t>(step * direction);
            row >= strip.begin && row < strip.end && m_rows[row].CanBeChosen())
            last = row;
    Choose(last);
}

void cMenuPage::CrossOver(const T_STRIP& strip)
{
    for (size_t row = strip.begin + static_cast<size_t>(strip.first); row < strip.end; ++row)
        if (m_rows[row].CanBeChosen())
            return Choose(row);
}

// --- Acting

// By value: the action may rebuild the page, which drops the row that held it.
void cMenuPage::Run(std::function<void()> action)
{
    action();
    Rebuild();
}

void cMenuPage::Refuse(uint32_t notice)
{
    constexpr uint32_t TIME_TO_READ_WHY = 5000;     // milliseconds
    Game_PlayMenuSound(MENU_SOUND_REFUSE);
    SetMenuNoticeTimed(notice, TIME_TO_READ_WHY);
}

void cMenuPage::GiveTimeToRead()
{
    m_unread    = TIME_TO_READ;
    m_isUnasked = true;
}

void cMenuPage::GoBack()
{
    if (!m_onBack || (m_isUnasked && m_unread > 0))
        return;
    Game_PlayMenuSound(MENU_SOUND_BACK);
    Run(m_onBack);
}

void cMenuPage::SetValue(int32_t value)
{
    const cPageRow& row    = m_rows[m_chosen];
    T_SCROLLBAR*    bar    = ScrollBarOf(row.m_gadget);
    const int32_t   before = bar->position, least = bar->min, most = bar->max - 1;
    if (value > least && value < most)      // the ends needn't be multiples of the step
        value = Game_SetSliderValue(row.m_gadget, value);
    bar->position = value = std::clamp(value, least, most);
    if (value == before)
        return;
    Game_PlayMenuSound(MENU_SOUND_MOVE);
    Run([set = row.m_setValue, value] { set(value); });
}

void cMenuPage::StepValue(int32_t direction)
{
    const T_SCROLLBAR* bar   = ScrollBarOf(m_rows[m_chosen].m_gadget);
    const int32_t      value = bar->position + direction * bar->step;
    const bool         wraps = bar->state & SCROLL_STATE_WRAP;
    SetValue(wraps && value < bar->min ? bar->max - 1 : wraps && value >= bar->max ? bar->min : value);
}

void cMenuPage::Activate()
{
    const cPageRow* row = ChosenRow();
    if (!row || m_unread > 0)
        return;
    if (row->m_kind == Kind::Value)
        return StepValue(1);
    if (row->m_kind != Kind::Field && !row->m_action)
        return GoBack();

    Game_PlayMenuSound(MENU_SOUND_CHOOSE);
    if (row->m_kind != Kind::Field)
        return Run(row->m_action);
    m_edited = row->TextAsTyped();
}

// --- Keys

// Sideways changes a value, or else leads between the panel and the list.
void cMenuPage::TakeSideways(int32_t direction)
{
    if (ChosenRow() && ChosenRow()->m_kind == Kind::Value)
        StepValue(direction);
    else if ((m_chosen < m_list.begin) == (direction > 0))
        CrossOver(direction > 0 ? m_list : m_panel);
}

// A held arrow key would flip the switch many times a second. In a network race the host hears of each flip, and only then of a vote.
bool cMenuPage::IsHeldOnSwitch(const T_KEY_MSG& key) const
{
    const cPageRow* row = ChosenRow();
    if (!(key.qualifiers & QUALIFIER_REPEATED) || !row || row->m_kind != Kind::Value)
        return false;
    const T_SCROLLBAR* bar = ScrollBarOf(row->m_gadget);
    return bar->max - bar->min == 2 && (key.key == KEY_LEFT || key.key == KEY_RIGHT);
}

void cMenuPage::TakeKey(T_KEY_MSG key)
{
    if (key.key == GAME_KEY_OK)
        key.key = KEY_ENTER;

    // One that was held before the page opened, such as the accelerator at the finish, was meant for the race. Enter and Escape act once:
    // whoever lets go late doesn't mean the page or the field that they have led to.
    const bool actsOnce = key.key == KEY_ENTER || key.key == KEY_ESCAPE;
    if (key.qualifiers & QUALIFIER_REPEATED && (actsOnce || !m_hasPress))
        return;
    m_hasPress = true;
    BuildIfStale();
    _GameBase.menu.followsMouse = false;
    if (IsEditing() && m_edited->IsMarked() && key.qualifiers & QUALIFIER_KEYBOARD && (key.key == KEY_UP || key.key == KEY_DOWN))
        EndEditing(false);      // he leaves the offered text as it is
    if (IsEditing())
        return EditKey(key);
    if (m_definition->message && m_definition->message(m_window, CommandOf(key), ACT_KEY, &key))
        return;

    if (IsHeldOnSwitch(key))
        return;

    m_followsChoice = true;
    switch (key.key)
    {
    case KEY_UP:        return MoveChoice(-1);
    case KEY_DOWN:      return MoveChoice(1);
    case KEY_PAGE_UP:   return TurnLeaf(-1);
    case KEY_PAGE_DOWN: return TurnLeaf(1);
    case KEY_LEFT:      return TakeSideways(-1);
    case KEY_RIGHT:     return TakeSideways(1);
    case KEY_ENTER:     return Activate();
    case KEY_ESCAPE:    return GoBack();
    case GAME_KEY_VOTE: return Game_AnswerNetworkVote(Game_LocalPlayer(), VOTE_YES);
    default:            return;
    }
}

// --- The mouse

size_t cMenuPage::RowAt(int32_t x, int32_t y) const
{
    const auto found = std::ranges::find_if(m_rows, [x, y](const cPageRow& row) { return PointBoxColl(&row.m_place, x, y); });
    return found == m_rows.end() || found->m_place.h == 0 ? NO_ROW : static_cast<size_t>(found - m_rows.begin());
}

void cMenuPage::DragValue(int32_t x)
{
    const t_gadget*    gadget = m_rows[m_chosen].m_gadget;
    const T_SCROLLBAR* bar    = ScrollBarOf(gadget);
    const T_RPOS       track  = Game_SliderTrack(gadget);
    const int32_t      width  = std::max<int32_t>(track.w, 1);
    SetValue(bar->min + ((x - track.x) * (bar->max - 1 - bar->min) + width / 2) / width);
}

void cMenuPage::PressOnValue(int32_t x)
{
    const t_gadget* gadget = m_rows[m_chosen].m_gadget;
    const T_RPOS    track  = Game_SliderTrack(gadget);
    const bool      wraps  = ScrollBarOf(gadget)->state & SCROLL_STATE_WRAP;
    if (x >= gadget->screen.x && x < track.x)
        StepValue(-1);
    else if (wraps || x >= track.x + track.w)
        StepValue(1);
    else if (x >= track.x)
    {
        m_isDragging = true;
        DragValue(x);
    }
}

// A pointer at rest leaves the choice to the keys.
void cMenuPage::FollowPointer()
{
    const bool    moved = Game_FollowPointer(m_window, &m_pointer);
    const T_POINT now   = m_pointer;

    // Asked, not awaited: the release goes to a box that has opened meanwhile.
    if (!(GetMouseButtons() & ACT_LMOUSE_DOWN))
    {
        m_isDragging = false;
        m_scrolled   = nullptr;
    }
    if (!moved || IsEditing() || IGetActiveWindow() != m_window)
        return;
    if (m_scrolled)
        ScrollTo(now.y);
    else if (m_isDragging && ChosenRow() && ChosenRow()->m_gadget)
        DragValue(now.x);
    else if (const size_t row = RowAt(now.x, now.y); row != NO_ROW && !(GetMouseButtons() & (ACT_LMOUSE_DOWN | ACT_RMOUSE_DOWN)))
    {
        m_followsChoice = false;        // a row that scrolled away under a click would not be clicked
        Choose(row);
    }
}

void cMenuPage::ScrollTo(int32_t y)
{
    const T_RPOS& bar   = m_scrolled->bar->screen;
    const int32_t count = static_cast<int32_t>(m_scrolled->end - m_scrolled->begin);
    if (bar.h > 0)
        m_scrolled->first = (y - bar.y) * count / bar.h - m_scrolled->inSight / 2;
}

// The wheel over a strip, or a press on its bar.
bool cMenuPage::Scroll(const T_MOUSE_MSG& mouse)
{
    for (T_STRIP* strip : {&m_panel, &m_list})
    {
        const int32_t count = static_cast<int32_t>(strip->end - strip->begin);
        if (count <= strip->inSight || !strip->bar)
            continue;
        if ((mouse.action & ACT_MOUSE_WHEEL) && PointBoxColl(&strip->area, mouse.x, mouse.y))
            strip->first += mouse.action == ACT_WHEEL_UP ? -1 : 1;
        else if (mouse.action == ACT_LMOUSE_DOWN && PointBoxColl(&strip->bar->screen, mouse.x, mouse.y))
        {
            m_scrolled = strip;
            ScrollTo(mouse.y);
        }
        else
            continue;
        m_followsChoice = false;
        return true;
    }
    return false;
}

// Some players double-click everything. The first click has then opened this page, or the field that is edited, and the second is ignored.
bool cMenuPage::IsSecondClick(const T_MOUSE_MSG& mouse)
{
    if (mouse.action == ACT_LMOUSE_DOWN)
        m_hasClick = true;
    return mouse.action == ACT_LMOUSE_DBL && (!m_hasClick || IsEditing());
}

bool cMenuPage::TakeMouse(const T_MOUSE_MSG& mouse)
{
    const bool isPress = mouse.action == ACT_LMOUSE_DOWN || mouse.action == ACT_LMOUSE_DBL;
    _GameBase.menu.followsMouse = true;
    if (IsSecondClick(mouse))
        return true;
    if (isPress && IsEditing())
        EndEditing(true);
    BuildIfStale();
    if (!IsWindowOpen(m_window) || Scroll(mouse))
        return true;

    const size_t row = RowAt(mouse.x, mouse.y);
    if (mouse.action == ACT_LMOUSE_UP)
    {
        const size_t pressed = std::exchange(m_pressed, NO_ROW);
        m_isDragging         = false;
        if (pressed != NO_ROW && pressed == row && row == m_chosen && m_rows[row].m_kind != Kind::Value)
            Activate();
        return pressed != NO_ROW;
    }
    if (row == NO_ROW || !isPress)
        return row != NO_ROW;
    if (mouse.action == ACT_LMOUSE_DBL && m_rows[row].m_kind == Kind::Button && !m_rows[row].m_countsEachClick)
        return true;        // its first click has done it

    m_pressed       = row;
    m_followsChoice = false;
    Choose(row);
    if (row == m_chosen && m_rows[row].m_kind == Kind::Value)
        PressOnValue(mouse.x);
    return true;
}
