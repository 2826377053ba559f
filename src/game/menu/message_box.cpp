// Message boxes in the game's style: a page of buttons on a card, over everything else.
#include <algorithm>

#include "exec/Platform/main_thread.h"
#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "host/window/window.h"
#include "intuition/dialog/message_box.h"
#include "intuition/input/keyboard.h"
#include "intuition/intuition_base.h"
#include "intuition/session/close_request.h"
#include "intuition/window/release.h"
#include "picasso/raster/colour.h"

namespace
{
// Shows questions, text fields and lists of choices as a menu page over the game's window. OpenBox
// copies a T_BOX into the page's state, and CreateBox makes the rows from it and from BUTTONS. A
// button, a choice, Escape and ACT_TERMINATE all end in Answer, which closes the window, leaves
// the result in _IntBase.messageBoxResult and tells the owner. The open box stands in
// _GameBase.menu.box and remembers the one below it, so boxes can lie on each other.
struct T_BOX_BUTTON
{
    uint32_t answer;        // 0 ends them
    uint32_t text;          // of the interface's texts for boxes
};
// CANCEL, IGNORE and OTHER report the same answer, so an owner must know which type of box it
// asked for. NO reports ACT_REQUESTER_ABORT, which keeps it apart from CANCEL where both are
// offered.
constexpr T_BOX_BUTTON OK = {ACT_REQUESTER_OK, 0}, CANCEL = {ACT_REQUESTER_CANCEL, 1}, ABORT = {ACT_REQUESTER_ABORT, 2},
                       RETRY = {ACT_REQUESTER_RETRY, 3}, IGNORE = {ACT_REQUESTER_CANCEL, 4}, YES = {ACT_REQUESTER_OK, 5},
                       NO = {ACT_REQUESTER_ABORT, 6}, OTHER = {ACT_REQUESTER_CANCEL, 7};

// By T_MESSAGE_BOX_TYPE.
constexpr T_BOX_BUTTON BUTTONS[][3] = {{OK}, {OK, CANCEL}, {ABORT, RETRY, IGNORE}, {YES, NO, CANCEL}, {YES, NO},
                                       {RETRY, CANCEL}, {YES, NO, OTHER}};

// Lives in the page's State, so the strings outlast the caller's pointers and a rebuild finds
// everything again.
struct T_BOX
{
    std::string title, text;
    t_Window*   owner;
    t_Window*   below;          // the box that was open before
    uint32_t    flags, identifier;
    std::string answer;         // typed or chosen
    uint32_t    mostCharacters; // that can be typed; 0: it has no field
    std::vector<std::string> choices;
};

// Worked out anew by PlaceBox for each layout and each drawing, so no stored place can become
// stale.
struct T_BOX_PLACES
{
    T_RPOS card, title, text, rows;
};
}

// Answer asks this about windows that may have closed while the box was open, so it looks them up
// in the list instead of reading from them. The game window itself counts as well.
static bool IsChildOfGame(const t_Window* window)
{
    const t_Window* game = _GameBase.menu.window;
    return game && (window == game || GetNodePosition(&game->children, window) >= 0);
}

static void Answer(cMenuPage& page, uint32_t answer)
{
    // A copy, because RemoveWindow ends the page that holds the state, and the owner, the
    // identifier and the text are needed afterwards.
    T_BOX box                 = page.State<T_BOX>();
    _IntBase.messageBoxResult = answer;
    RemoveWindow(page.Window());

    // The owner may have been closed meanwhile, and is then no longer among the game's windows.
    const bool hasOwner = IsChildOfGame(box.owner);
    // Comes before Game_IsMenuOpen is asked, as that counts an open box. A lower box that has
    // closed meanwhile is not brought back.
    if (IsChildOfGame(box.below))
        _GameBase.menu.box = box.below;
    // With no page or box left the owner becomes active again; otherwise Game_ActivateMenu
    // decides.
    if (hasOwner && !Game_IsMenuOpen())
        SetActiveMenuWindow(box.owner);
    Game_ActivateMenu();
    // Comes last, so that the owner finds the menu in order and may open the next box from its
    // handler. The text belongs to the local copy: an owner that wants to keep it must copy it.
    if (hasOwner)
        SendWindowMessageTo(box.owner->message, box.owner, box.identifier, answer, box.answer.data());
}

// As high as its text and rows, in the middle of the window. The rows scroll when there are many.
static T_BOX_PLACES PlaceBox(const T_BOX& box, size_t rows)
{
    constexpr size_t MOST_ROWS = 9;
    const int32_t margin = 2 * Game_RowMargin(), row = Game_RowHeight();
    const T_RPOS  area = Game_InterfaceArea();
    const int32_t width = Game_Scaled(_GameBase.menu.design.rects[RECT_BOX].w);
    const int32_t lines = box.text.empty() ? 0 : Game_ParagraphHeight(width - 2 * margin, box.text.c_str(), Game_Font(FONT_BODY));
    const int32_t text = lines + margin;
    // With a row of 40, a margin of 20, no text and three rows this is 40 + 50 + 20 + 120 = 230.
    // Twelve rows count as nine and give 470.
    const int32_t height = 2 * margin + row * 5 / 4 + text + static_cast<int32_t>(std::min(rows, MOST_ROWS)) * row;

    T_BOX_PLACES places = {.card = AreaAt(area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height)};
    // Starts as the whole inside of the card; title and text are then cut off its top in this
    // order, and the rest is for the rows. Of the 230 above, 120 remain, just three rows.
    places.rows         = Inset(places.card, margin, margin);
    places.title        = TakeTop(&places.rows, row * 5 / 4);
    places.text         = TakeTop(&places.rows, text);
    return places;
}

static void DrawBox(const T_BOX& box, const T_BOX_PLACES& places)
{
    constexpr float SHADE = 0.6f, ACCENT_LINE = 6;
    // A copy, since TakeTop cuts the accent line off it.
    T_RPOS          card  = places.card;
    Game_FillRect(Game_InterfaceArea(), WithAlpha(COLOUR_BLACK, SHADE));
    Game_FillRect(card, Game_Colour(INK_PANEL) | COLOUR_BLACK);
    Game_FillRect(TakeTop(&card, Game_Scaled(ACCENT_LINE)), Game_Colour(INK_ACCENT));
    Game_DrawText(places.title, box.title.c_str(), {Game_Font(FONT_HEADING), Game_Colour(INK_TEXT)});
    Game_DrawParagraph(places.text, box.text.c_str(), {Game_Font(FONT_BODY), Game_Colour(INK_TEXT)});
}

// Enter behind the text confirms the box; a click only ends the typing.
static void TakeText(cMenuPage& page, const std::string& text)
{
    // Kept after a click, too, so that the OK button later brings what was typed.
    page.State<T_BOX>().answer = text;
    if (!_GameBase.menu.followsMouse)
        Answer(page, ACT_REQUESTER_OK);
}

static void AddAnswers(cMenuPage& page, const T_BOX& box)
{
    // Each action holds its own copy of the choice, and the owner gets that text, not an index.
    for (const std::string& choice : box.choices)
        page.Button(choice, [&page, choice]
        {
            page.State<T_BOX>().answer = choice;
            Answer(page, ACT_REQUESTER_OK);
        });
    if (box.mostCharacters)
        page.Field("", box.answer, box.mostCharacters, [&page](const std::string& text) { TakeText(page, text); });
}

static void CreateBox(cMenuPage& page)
{
    // A reference into the page's state, which the functions given to PlaceRows and Behind keep
    // using after this one has returned.
    const T_BOX&   box      = page.State<T_BOX>();
    const uint32_t type     = box.flags & BOX_TYPE;
    const auto&    buttons  = BUTTONS[type < std::size(BUTTONS) ? type : +BOX_OK_CANCEL];
    // Unused places in a row of the table are zero, so {YES, NO} gives 2. A full row has no zero,
    // and the search ends at 3.
    const size_t   count    = static_cast<size_t>(std::ranges::find(buttons, 0u, &T_BOX_BUTTON::answer) - buttons);
    // Counts the preferred button from the end: with three buttons 1 means the last and 3 the
    // first. 0 prefers none, and the page then opens on its first row that can be chosen.
    const size_t   fromLast = (box.flags & BOX_DEFAULT) / BOX_DEFAULT_1;
    AddAnswers(page, box);
    for (size_t i = box.choices.empty() ? 0 : 1; i < count; ++i)        // a choice needs no OK
        page.Button(GetFieldInMText(&_IntBase.messageBoxTexts, buttons[i].text),
                    [&page, answer = buttons[i].answer] { Answer(page, answer); })
            .Prefer(i + fromLast == count);
    // Escape answers ACT_REQUESTER_CANCEL even where no button does, as in a box with only YES and
    // NO.
    page.OnBack([&page] { Answer(page, ACT_REQUESTER_CANCEL); });
    // Counted when all rows have been added, so that layout and drawing reckon with the same
    // height.
    const size_t rows = page.Rows().size();
    page.PlaceRows([&box, rows] { return PlaceBox(box, rows).rows; });
    page.Behind([&box, rows] { DrawBox(box, PlaceBox(box, rows)); });
}

static uint32_t BoxMessage(t_Window* window, uint32_t item, uint32_t message, void* data)
{
    cMenuPage& page = *cMenuPage::Of(window);
    // A character typed anywhere in the box goes into the field without choosing it first. Space
    // is left to the frame.
    if (message == ACT_KEY && item > KEY_SPACE && item < FIRST_KEY_CODE && page.State<T_BOX>().mostCharacters)
    {
        page.TypeAnew(static_cast<const T_KEY_MSG*>(data));
        return 1;
    }
    if (message != ACT_TERMINATE)
        return 0;

    // The game closes it, as when others start the next race. A question gets its safe answer, and a text the offered one.
    Answer(page, page.State<T_BOX>().mostCharacters ? ACT_REQUESTER_OK : ACT_REQUESTER_CANCEL);
    return 1;
}

// Where nobody can see it, only keys that wait already can answer.
static void WaitForAnswer(t_Window* window, const char* text)
{
    EnterDisplayPass();
    // At least one frame runs before the conditions are asked, which gives waiting keys their
    // chance.
    do
        RefreshWhileWaiting();
    while (IsWindowOpen(window) && MainLoop.running && !IsCloseWaiting() && PersonCanSee());
    // Still open, the box is ended through BoxMessage, so the caller finds ACT_REQUESTER_CANCEL; a
    // modal box has no field.
    if (IsWindowOpen(window))
    {
        myprintf(1, "Nobody has answered: %s", text);
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
    }
    LeaveDisplayPass();
}

static t_Window* OpenBox(const T_BOX& box)
{
    // Static, because the page keeps a pointer to its definition.
    static constexpr T_MENU_PAGE BOX = {.create = CreateBox, .message = BoxMessage, .flags = PAGE_NO_WAY_BACK | PAGE_NO_PANEL};

    T_GAME_MENU& menu = _GameBase.menu;
    myprintf(2, "%s: %s", box.title.c_str(), box.text.c_str());
    // Stands if no window can be made, so that a modal caller then reads a cancel. Once the box is
    // open it becomes 0.
    _IntBase.messageBoxResult = ACT_REQUESTER_CANCEL;
    t_Window*  window = IsWindowOpen(menu.window) ? NewWindow("Box", {.rect = Game_InterfaceArea(),
                                                                      .flags = WF_CHILD | WF_NO_BACK | WF_SEETHROUGH | WF_IN_FRONT,
                                                                      .parent = menu.window}) : nullptr;
    cMenuPage* page   = window ? cMenuPage::Attach(window, &BOX) : nullptr;
    if (!page)
    {
        RemoveWindow(window);
        return nullptr;
    }
    // Must be filled before BuildIfStale, as CreateBox reads it.
    T_BOX& state              = page->State<T_BOX>() = box;
    state.owner               = box.owner ? box.owner : menu.window;
    // Read before menu.box is replaced by the new window.
    state.below               = menu.box;
    // Points into the page's copy of the title, which is deleted only after the window has closed.
    window->name              = state.title.c_str();
    menu.box                  = window;
    _IntBase.messageBoxResult = 0;
    page->BuildIfStale();
    return window;
}

t_Window* Game_NewMsgBox(t_Window* owner, const char* title, const char* text, uint32_t flags, uint32_t identifier)
{
    t_Window* window = OpenBox({.title = title, .text = text, .owner = owner, .flags = flags, .identifier = identifier});
    if (!window || !(flags & BOX_MODAL))
        return window;
    WaitForAnswer(window, text);
    return nullptr;
}

// Title, text and offered become strings and must not be null. With mostCharacters 0 the box would
// have no field.
t_Window* Game_NewTextBox(t_Window* owner, const char* title, const char* text, const char* offered, uint32_t mostCharacters,
                          uint32_t identifier)
{
    return OpenBox({.title = title, .text = text, .owner = owner, .flags = BOX_OK_CANCEL | BOX_DEFAULT_2, .identifier = identifier,
                    .answer = offered, .mostCharacters = mostCharacters});
}

t_Window* Game_NewChoiceBox(t_Window* owner, const char* title, const std::vector<std::string>& choices, uint32_t identifier)
{
    // Without choices a plain box says so. Its answer carries identifier 0 instead of the
    // caller's.
    if (choices.empty())
        return Game_NewMsgBox(owner, title, Game_Text(GAME_TEXT_EMPTY_LIST), BOX_OK, 0);
    return OpenBox({.title = title, .owner = owner, .flags = BOX_OK_CANCEL, .identifier = identifier, .choices = choices});
}
