// The frame that all pages share: a panel with the title and a column of rows, and beside it room for a list or pictures.
// It serves keyboard, mouse and controllers. A page only says what it shows now:
//
//     static void CreateSoundPage(cMenuPage& page)
//     {
//         page.Amount(TEXT_MUSIC, music, {0, 100, 10}, Game_ShowPercent, [](int32_t value) { music = value; });
//         page.Switch(TEXT_REVERB, reverb, [](bool on) { reverb = on; }).Enable(hasReverb);
//         page.Link(TEXT_MORE, PAGE_MORE);
//     }
//     const T_MENU_PAGE SoundPage = {.title = PAGE_SOUND, .id = PAGE_SOUND, .create = CreateSoundPage};
//
// That function runs again after everything the player does on the page, so no row is ever out of date. The choice stays on
// its row. What the page must remember meanwhile lives in State.
#pragma once

#include <any>
#include <deque>
#include <functional>
#include <optional>

#include "exec/memory/memory.h"
#include "game/menu/menu.h"
#include "game/menu/page_helpers.h"
#include "game/menu/table.h"
#include "game/menu/typed_line.h"
#include "intuition/gadget/gadget.h"
#include "intuition/input/mouse.h"

struct T_AMOUNT_RANGE
{
    int32_t minimum, maximum;
    int32_t step = 1;
};

class cPageRow
{
public:
    enum class Kind
    {
        Heading, Button, Value, Field, Line,
    };

    cPageRow& Enable(bool on);
    cPageRow& Hint(cLabel text);            // below the rows while this one is chosen
    cPageRow& Detail(cLabel text);          // at the right of a button
    cPageRow& Secret();                     // a field shows dots
    cPageRow& KeepTyped();                  // also when Escape ends the typing
    cPageRow& Indent();                     // it belongs to a row above
    cPageRow& Prefer(bool on = true);       // the page opens with this one chosen
    cPageRow& CountEachClick();             // of a button: also the second one of a double click
    cPageRow& OnFocus(std::function<void()> function);      // the choice has come to it

    Kind               GetKind() const { return m_kind; }
    const std::string& Label() const { return m_label; }
    const std::string& Hint() const { return m_hint; }
    const T_RPOS&      Place() const { return m_place; }        // on the screen; empty while it is scrolled out of sight
    bool               CanBeChosen() const { return m_isEnabled && m_kind != Kind::Heading; }

private:
    friend class cMenuPage;

    cTypedLine TextAsTyped() const { return cTypedLine(m_mostCharacters, m_detail, m_isSecret); }

    Kind                                    m_kind = Kind::Button;
    cLabel                                  m_label, m_hint, m_detail;
    std::vector<cLabel>                     m_cells;            // of a line
    std::function<void()>                   m_action, m_onFocus;
    std::function<void(int32_t)>            m_setValue;
    std::function<void(const std::string&)> m_setText;
    t_gadget*                               m_gadget = nullptr; // holds and shows a value
    T_RPOS                                  m_place{};
    uint32_t                                m_mostCharacters = 0;
    bool                                    m_isEnabled = true, m_isSecret = false, m_isPreferred = false, m_isIndented = false;
    bool                                    m_keepsTyped = false, m_countsEachClick = false;
};

class cMenuPage : public cPoolObject
{
public:
    // --- Rows of the panel, from the top. "Back" is added below them.
    void      Heading(cLabel label);
    cPageRow& Button(cLabel label, std::function<void()> action);       // without an action it leads back
    cPageRow& Link(cLabel label, uint32_t page);
    cPageRow& Switch(cLabel label, bool isOn, std::function<void(bool)> set);
    cPageRow& Choice(cLabel label, const std::vector<cLabel>& names, int32_t index, std::function<void(int32_t)> set);      // goes round
    cPageRow& Amount(cLabel label, int32_t value, T_AMOUNT_RANGE range, t_GadgetDisplay show, std::function<void(int32_t)> set);
    cPageRow& Field(cLabel label, cLabel text, uint32_t mostCharacters, std::function<void(const std::string&)> set);

    // --- Beside the panel: a list whose lines are chosen like rows, or what the page draws
    void      List(std::vector<T_COLUMN> columns);
    cPageRow& Line(std::vector<cLabel> cells, std::function<void()> action);
    void      Side(std::function<void(const T_RPOS& area)> draw) { m_drawSide = std::move(draw); }
    void      Behind(std::function<void()> draw) { m_drawBehind = std::move(draw); }    // below the panel, in the whole window

    // --- Behaviour
    void Subtitle(cLabel text) { m_subtitle = std::move(text); }
    void OnBack(std::function<void()> action) { m_onBack = std::move(action); }         // in place of PopMenu
    void EachFrame(std::function<void()> function) { m_eachFrame = std::move(function); }
    void PlaceRows(std::function<T_RPOS()> place) { m_placeRows = std::move(place); }   // of a page without a panel
    void SmallRows() { m_hasSmallRows = true; }         // whatever its flags say
    void CountPlayersIn(cLabel row) { m_countRow = std::move(row); }     // those who share the screen
    void Rebuild() { m_isStale = true; }                // before the next key or frame
    void GiveTimeToRead();                              // it came unasked: what is pressed at once was meant for something else
    void Refuse(uint32_t notice);                       // the sound and a timed notice
    void TypeAnew(const T_KEY_MSG* key = nullptr);      // into the first field: what is typed first, this one say, replaces its text

    template <class T>
    T& State()
    {
        return m_state.has_value() ? std::any_cast<T&>(m_state) : m_state.emplace<T>();
    }

    t_Window*                   Window() const { return m_window; }
    bool                        IsNew() const { return m_builds == 0; }     // gadgets of the page's own outlive a rebuild
    const std::deque<cPageRow>& Rows() const { return m_rows; }
    const cPageRow*             ChosenRow() const;
    bool                        IsEditing() const { return m_edited.has_value(); }
    const std::string&          EditedText() const { return m_edited->Text(); }
    bool                        IsCountChosen() const { return !m_countRow.empty() && ChosenRow() && ChosenRow()->Label() == m_countRow; }
    bool                        FillsSide() const { return m_hasList || m_drawSide; }

    // The page lives until the display pass in which its window closes has ended.
    static cMenuPage* Attach(t_Window* window, const T_MENU_PAGE* definition);
    static cMenuPage* Of(const t_Window* window);       // null for any other window
    void              BuildIfStale();

private:
    // The rows of the panel, or the lines of the list.
    struct T_STRIP
    {
        size_t    begin = 0, end = 0;       // of its rows
        int32_t   first = 0;                // in sight, counted from begin
        int32_t   inSight = 1;
        T_RPOS    area{};
        t_gadget* bar = nullptr;
    };

    cMenuPage(t_Window* window, const T_MENU_PAGE* definition) : m_window(window), m_definition(definition) {}

    // page.cpp
    static uint32_t  WindowMessage(t_Window* window, uint32_t item, uint32_t message, void* data);
    static uintptr_t PartCommand(t_Handler* part, uint32_t command, T_HANDLER_ARGS* args);
    static void      PartRefresh(t_Handler* part);
    cPageRow&        AddRow(cPageRow::Kind kind, cLabel label);
    cPageRow&        AddValueRow(cLabel label, int32_t value, T_AMOUNT_RANGE range, std::function<void(int32_t)> set);
    t_gadget*        NewBar(uint32_t orientation);
    void             ClearRows();
    void             RestoreChoice(const std::string& label);

    // page_input.cpp
    void     TakeKey(T_KEY_MSG key);
    bool     IsHeldOnSwitch(const T_KEY_MSG& key) const;
    bool     TakeMouse(const T_MOUSE_MSG& mouse);
    bool     IsSecondClick(const T_MOUSE_MSG& mouse);
    void     FollowPointer();
    void     Choose(size_t row);
    void     MoveChoice(int32_t direction);
    void     TurnLeaf(int32_t direction);
    void     TakeSideways(int32_t direction);
    void     CrossOver(const T_STRIP& strip);
    void     Activate();
    void     StepValue(int32_t direction);
    void     SetValue(int32_t value);
    void     PressOnValue(int32_t x);
    void     DragValue(int32_t x);
    bool     Scroll(const T_MOUSE_MSG& mouse);
    void     ScrollTo(int32_t y);
    void     GoBack();
    void     Run(std::function<void()> action);
    size_t   RowAt(int32_t x, int32_t y) const;

    // page_field.cpp
    void EditKey(const T_KEY_MSG& key);
    void EndEditing(bool keep);
    void DrawField(const cPageRow& row, const T_RPOS& box, bool isChosen) const;

    // page_draw.cpp
    void Layout();
    void LayoutStrip(T_STRIP& strip, T_RPOS area);
    bool HasLargeRows() const { return m_definition->flags & PAGE_LARGE_ROWS && !m_hasSmallRows; }
    void Draw() const;
    void DrawPanel() const;
    void DrawList() const;
    void DrawRow(const cPageRow& row, bool isChosen) const;

    static constexpr size_t   NO_ROW       = SIZE_MAX;
    static constexpr uint32_t TIME_TO_READ = 500'000;       // microseconds

    t_Window*                          m_window;
    const T_MENU_PAGE*                 m_definition;
    std::deque<cPageRow>               m_rows;              // those of the panel, then the lines
    T_STRIP                            m_panel, m_list;
    cTable                             m_table;             // the list's columns
    cLabel                             m_subtitle, m_countRow;
    std::function<void(const T_RPOS&)> m_drawSide;
    std::function<void()>              m_drawBehind, m_onBack, m_eachFrame;
    std::function<T_RPOS()>            m_placeRows;
    std::any                           m_state;
    std::optional<cTypedLine>          m_edited;            // the text of the chosen field while somebody types there
    size_t                             m_chosen = NO_ROW;
    size_t                             m_pressed = NO_ROW;  // by the mouse button that is down
    T_POINT                            m_pointer{};         // at the last frame
    T_STRIP*                           m_scrolled = nullptr;        // whose bar the mouse holds
    uint32_t                           m_builds = 0;
    bool                               m_isStale = true, m_hasList = false, m_isDragging = false;
    bool                               m_hasSmallRows = false;
    bool                               m_hasPress = false;          // a key was pressed here, so that its repeats count
    bool                               m_hasClick = false;          // the same for the mouse and double clicks
    bool                               m_followsChoice = true;      // the strips scroll to keep it in sight
    uint32_t                           m_unread = 0;                // microseconds until somebody can have read the chosen row
    bool                               m_isUnasked = false;         // nor has he read anything else here until then
};
