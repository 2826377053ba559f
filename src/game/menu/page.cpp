// A page as a part of its window, and its rows as they come and go.
#include "game/menu/page.h"

#include <algorithm>

#include "exec/Platform/main_thread.h"
#include "game/menu/menu_internal.h"
#include "intuition/gadget/scroll_bar.h"
#include "intuition/window/release.h"
#include "picasso/text/font.h"

// Ties a cMenuPage to its window and keeps its rows in step with what the page's create function
// says. Keys, mouse and frames arrive through PartCommand and PartRefresh, other messages through
// WindowMessage. What changes the page only marks it stale; BuildIfStale then drops the rows, runs
// create again, sorts panel rows before list lines and finds the chosen row again.
constexpr const char* PART_NAME     = "Page";
constexpr int16_t     PART_PRIORITY = 8;        // drawn below the gadgets, and asked before them

namespace
{
// Only points to the page, which is deleted after HANDLER_KILL.
struct T_PAGE_PART : t_Handler
{
    cMenuPage* page;
};
}

// --- The window

cMenuPage* cMenuPage::Attach(t_Window* window, const T_MENU_PAGE* definition)
{
    auto* page = new cMenuPage(window, definition);
    auto* part = page && NewGadgetHandler(window)
               ? static_cast<T_PAGE_PART*>(NewHandler(&window->parts, PartCommand, PartRefresh, PART_NAME, PART_PRIORITY,
                                                      sizeof(T_PAGE_PART), window))
               : nullptr;
    // The window stays the caller's to remove when this fails.
    if (!part)
    {
        delete page;
        return nullptr;
    }
    part->page      = page;
    window->message = WindowMessage;
    // Without this a mouse at rest would seem to have moved in the first frame.
    GetMouseXY(&page->m_pointer.x, &page->m_pointer.y);
    return page;
}

cMenuPage* cMenuPage::Of(const t_Window* window)
{
    // Whatever part bears this name is taken for a T_PAGE_PART, so no other kind may use it.
    const t_Node* part = IsWindowOpen(window) ? FindNode(window->parts.head, PART_NAME) : nullptr;
    return part ? static_cast<const T_PAGE_PART*>(part)->page : nullptr;
}

uint32_t cMenuPage::WindowMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    // The page has seen its keys before the frame.
    cMenuPage* page = Of(window);
    if (page && message != ACT_KEY)
    {
        // The answer to a box may change what the page shows. Marking it here is enough, as create
        // runs only later, after the page has dealt with the answer.
        if (message == ACT_REQUESTER_OK || message == ACT_REQUESTER_CANCEL)
            page->Rebuild();
        if (page->m_definition->message && page->m_definition->message(window, item, message, data))
            return 1;
    }
    return Game_MenuPageMsg(window, item, message, data);
}

uintptr_t cMenuPage::PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args)
{
    cMenuPage* page = static_cast<T_PAGE_PART*>(part)->page;
    switch (command)
    {
    case COMMAND_KEY:
        page->TakeKey(*reinterpret_cast<const T_KEY_MSG*>(args->value));
        page->BuildIfStale();       // what that has to load is not loaded in the middle of a frame
        return 1;
    case COMMAND_MOUSE:
    {
        const bool isTaken = page->TakeMouse(*reinterpret_cast<const T_MOUSE_MSG*>(args->value));
        page->BuildIfStale();
        return isTaken;
    }
    case COMMAND_LOOSE_CONTEXT:
        page->m_isDragging = page->m_hasClick = false;
        return 0;
    case HANDLER_KILL:
        ForgetMenuWindow(page->m_window);
        // The window may be closed by an action of the page itself, and the code around that
        // action still uses the page, as COMMAND_KEY does above.
        CallLater([](void* closed) { delete static_cast<cMenuPage*>(closed); }, page);
        return 0;
    default:
        return 0;
    }
}

void cMenuPage::PartRefresh(t_Handler* part)
{
    cMenuPage* page = static_cast<T_PAGE_PART*>(part)->page;
    page->BuildIfStale();
    // Runs a copy, because a rebuild sets m_eachFrame to null, which would destroy the function
    // while it runs.
    if (const std::function<void()> eachFrame = page->m_eachFrame)
        eachFrame();
    // Asked again after each step that may have closed the window.
    if (IsWindowOpen(page->m_window))
        page->FollowPointer();
    if (!IsWindowOpen(page->m_window))
        return;
    // Shows in this same frame what the two steps above have made stale.
    page->BuildIfStale();
    page->Layout();
    page->Draw();

    // Nobody has seen the page in the frame that made it, which may have closed a race, too.
    constexpr uint32_t LONGEST_SEEN = 100'000;      // microseconds
    // A long frame counts for 100,000 at most, so a pause for loading does not use up the time to
    // read: 500,000 less a frame of 16,000 leaves 484,000. Taking the least also keeps the
    // unsigned value from going below 0.
    page->m_unread -= std::min({page->m_unread, MainLoop.displayFrameTime.load(), LONGEST_SEEN});
    page->m_isUnasked &= page->m_unread > 0;
}

// --- Building

void cMenuPage::ClearRows()
{
    // The rows hold the only pointers to these gadgets, so they go first.
    for (const cPageRow& row : m_rows)
        RemoveGadget(m_window, row.m_gadget);
    m_rows.clear();
    // From here on, what create does not set again is gone. The state, the count row, the placing
    // of rows and the small rows are not reset and outlast a rebuild.
    m_subtitle  = m_definition->text ? cLabel(m_definition->text) : cLabel();
    m_drawSide  = nullptr;
    m_eachFrame = m_drawBehind = nullptr;
    m_onBack    = m_definition->flags & PAGE_NO_WAY_BACK ? nullptr : PopMenu;
    m_hasList   = false;
}

// Rows may have come and gone: the row of the same name, else the nearest.
void cMenuPage::RestoreChoice(const std::string& label)
{
    const size_t before = m_chosen == NO_ROW ? 0 : m_chosen;
    // A wanted row costs only its distance, any other the number of rows on top, so a wanted one
    // always wins. Of six rows with the choice at 3, the same label at 5 costs 2, and a stranger
    // at 3 costs 6. Before the first choice the preferred rows are the wanted ones.
    const auto   cost   = [&](size_t i)
    {
        const bool isWanted = m_chosen == NO_ROW ? m_rows[i].m_isPreferred : m_rows[i].m_label == label;
        return (isWanted ? 0 : m_rows.size()) + (i > before ? i - before : before - i);
    };
    size_t best = NO_ROW;
    // Of two equally near rows the upper one wins.
    for (size_t i = 0; i < m_rows.size(); ++i)
        if (m_rows[i].CanBeChosen() && (best == NO_ROW || cost(i) < cost(best)))
            best = i;
    // The old row is still there but cannot be chosen now, so the choice jumps to another. The
    // time to read keeps a key meant for the old row from setting off the new one.
    const bool isStillThere = m_chosen != NO_ROW && std::ranges::count(m_rows, label, &cPageRow::Label) > 0;
    if (isStillThere && best != NO_ROW && m_rows[best].m_label != label)
        m_unread = TIME_TO_READ;
    m_chosen = best;
}

void cMenuPage::BuildIfStale()
{
    // A covered page waits until it is seen again: the page above may show the same truck in another skin.
    if (!m_isStale || IsEditing() || !IsWindowOpen(m_window) || m_window->state & WINDOW_HIDDEN)
        return;
    // Cleared before create runs, so that a Rebuild called in there leads to another build.
    m_isStale                = false;
    // A copy, as ClearRows destroys the row it comes from.
    const std::string chosen = ChosenRow() ? ChosenRow()->Label() : "";
    ClearRows();
    // The two scroll bars are made once and outlive the rows.
    if (IsNew())
    {
        m_panel.bar = NewBar(GADGET_FLAGS_VERTICAL);
        m_list.bar  = NewBar(GADGET_FLAGS_VERTICAL);
    }
    m_definition->create(*this);
    // Counted after create, which can therefore ask IsNew during its first run.
    ++m_builds;
    if (!(m_definition->flags & PAGE_NO_WAY_BACK))
        Button(GAME_TEXT_BACK, nullptr);

    const auto isOfPanel = [](const cPageRow& row) { return row.m_kind != cPageRow::Kind::Line; };
    // The order within each group stays: Button, Line, Line, Back becomes Button, Back, Line,
    // Line, with the panel ending at 2 and the list from 2 to 4. Rows move here, so a reference to
    // one must not be kept beyond create.
    m_panel.end = m_list.begin = static_cast<size_t>(std::stable_partition(m_rows.begin(), m_rows.end(), isOfPanel) - m_rows.begin());
    m_list.end                 = m_rows.size();
    // Only now, since the choice is an index into the sorted rows.
    RestoreChoice(chosen);
    Layout();
}

const cPageRow* cMenuPage::ChosenRow() const
{
    // NO_ROW is the largest size_t and fails this test, too.
    return m_chosen < m_rows.size() ? &m_rows[m_chosen] : nullptr;
}

// --- Rows

t_gadget* cMenuPage::NewBar(uint32_t orientation)
{
    t_gadget* bar = NewGadget(m_window->gadgets, "", {.type = GADGET_TYPE_SCROLLBAR,
                                                      .flags = orientation | GADGET_FLAGS_NO_BORDER | GADGET_FLAGS_NEVER_CLIP});
    if (!bar || !bar->data)
        return nullptr;
    bar->display = Game_DrawSliderGadget;
    bar->input   = [](t_Window*, t_gadget*, T_MOUSE_MSG*) { return uint32_t{0}; };     // the frame moves it
    SetGadgetColours(bar, 0, Game_Colour(INK_TEXT));
    return bar;
}

cPageRow& cMenuPage::AddRow(cPageRow::Kind kind, cLabel label)
{
    // A deque leaves earlier rows where they are when one is added, so create may hold one while
    // adding others.
    cPageRow& row = m_rows.emplace_back();
    row.m_kind    = kind;
    row.m_label   = std::move(label);
    return row;
}

cPageRow& cMenuPage::AddValueRow(cLabel label, int32_t value, T_AMOUNT_RANGE range, std::function<void(int32_t)> set)
{
    t_gadget* gadget = NewBar(GADGET_FLAGS_HORIZONTAL);
    // Without a gadget the label still shows, but as a heading it cannot be chosen.
    if (!gadget)
        return AddRow(cPageRow::Kind::Heading, std::move(label));
    Game_SetSliderRange(gadget, range.minimum, range.maximum, range.step);
    ScrollBarOf(gadget)->position = std::clamp(value, range.minimum, range.maximum);     // not rounded to a step

    cPageRow& row  = AddRow(cPageRow::Kind::Value, std::move(label));
    row.m_gadget   = gadget;
    row.m_setValue = std::move(set);
    return row;
}

void cMenuPage::Heading(cLabel label)
{
    AddRow(cPageRow::Kind::Heading, std::move(label));
}

cPageRow& cMenuPage::Button(cLabel label, std::function<void()> action)
{
    cPageRow& row = AddRow(cPageRow::Kind::Button, std::move(label));
    row.m_action  = std::move(action);
    return row;
}

cPageRow& cMenuPage::Link(cLabel label, uint32_t page)
{
    return Button(std::move(label), [page] { OpenMenuPage(page); });
}

cPageRow& cMenuPage::Switch(cLabel label, bool isOn, std::function<void(bool)> set)
{
    return Choice(std::move(label), {GAME_TEXT_OFF, GAME_TEXT_ON}, isOn, [set](int32_t index) { set(index != 0); });
}

cPageRow& cMenuPage::Choice(cLabel label, const std::vector<cLabel>& names, int32_t index, std::function<void(int32_t)> set)
{
    const int32_t count = static_cast<int32_t>(names.size());
    // An empty list gives the range 0 to 0 instead of ending at -1, and the row is disabled below.
    cPageRow&     row   = AddValueRow(std::move(label), index, {0, std::max(count - 1, 0)}, std::move(set));
    if (!row.m_gadget || names.empty())
        return row.Enable(false);
    // The name comes from the value as clamped: index 7 of three names shows the third.
    Game_SetGadgetText(row.m_gadget, names[static_cast<size_t>(Game_GetSliderValue(row.m_gadget))].c_str());
    if (count > 1)
        ScrollBarOf(row.m_gadget)->state |= SCROLL_STATE_WRAP;
    return row;
}

cPageRow& cMenuPage::Amount(cLabel label, int32_t value, T_AMOUNT_RANGE range, t_GadgetDisplay show, std::function<void(int32_t)> set)
{
    cPageRow& row = AddValueRow(std::move(label), value, range, std::move(set));
    if (row.m_gadget)
        ScrollBarOf(row.m_gadget)->after = show;
    return row;
}

cPageRow& cMenuPage::Field(cLabel label, cLabel text, uint32_t mostCharacters, std::function<void(const std::string&)> set)
{
    cPageRow& row        = AddRow(cPageRow::Kind::Field, std::move(label));
    row.m_detail         = std::move(text);
    row.m_mostCharacters = mostCharacters;
    row.m_setText        = std::move(set);
    return row;
}

void cMenuPage::List(std::vector<T_COLUMN> columns)
{
    m_table   = cTable(std::move(columns));
    m_hasList = true;
}

cPageRow& cMenuPage::Line(std::vector<cLabel> cells, std::function<void()> action)
{
    // The first cell serves as the label by which RestoreChoice finds the line after a rebuild;
    // lines that begin alike are told apart by nearness only.
    cPageRow& row = AddRow(cPageRow::Kind::Line, cells.empty() ? cLabel() : cells.front());
    row.m_cells   = std::move(cells);
    row.m_action  = std::move(action);
    return row;
}

cPageRow& cPageRow::Enable(bool on)
{
    // Kept in the row for CanBeChosen and in the gadget, if there is one, for its own state.
    m_isEnabled = on;
    if (m_gadget)
        SetGadgetFlag(m_gadget, GADGET_FLAGS_DISABLED, !on);
    return *this;
}

cPageRow& cPageRow::Hint(cLabel text)
{
    m_hint = std::move(text);
    return *this;
}

cPageRow& cPageRow::Detail(cLabel text)
{
    m_detail = std::move(text);
    return *this;
}

cPageRow& cPageRow::Secret()
{
    m_isSecret = true;
    return *this;
}

cPageRow& cPageRow::KeepTyped()
{
    m_keepsTyped = true;
    return *this;
}

cPageRow& cPageRow::CountEachClick()
{
    m_countsEachClick = true;
    return *this;
}

cPageRow& cPageRow::Indent()
{
    m_isIndented = true;
    return *this;
}

cPageRow& cPageRow::Prefer(bool on)
{
    // Counts only while nothing has been chosen yet; later builds go by the label.
    m_isPreferred = on;
    return *this;
}

cPageRow& cPageRow::OnFocus(std::function<void()> function)
{
    m_onFocus = std::move(function);
    return *this;
}
