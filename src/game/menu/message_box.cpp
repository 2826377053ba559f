// Message boxes in the game's style: a page of buttons on a card, over everything else.
#include <algorithm>

#include "exec/Platform/main_thread.h"
#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/menu/menu_internal.h"
#include "game/menu/page.h"
#include "host/window/window.h"
#include "intuition/dialog/message_box.h"
#include "intuition/intuition_base.h"
#include "intuition/session/close_request.h"
#include "intuition/window/release.h"
#include "picasso/raster/colour.h"

namespace
{
struct T_BOX_BUTTON
{
    uint32_t answer;        // 0 ends them
    uint32_t text;          // of the interface's texts for boxes
};
constexpr T_BOX_BUTTON OK = {ACT_REQUESTER_OK, 0}, CANCEL = {ACT_REQUESTER_CANCEL, 1}, ABORT = {ACT_REQUESTER_ABORT, 2},
                       RETRY = {ACT_REQUESTER_RETRY, 3}, IGNORE = {ACT_REQUESTER_CANCEL, 4}, YES = {ACT_REQUESTER_OK, 5},
                       NO = {ACT_REQUESTER_ABORT, 6}, OTHER = {ACT_REQUESTER_CANCEL, 7};

// By T_MESSAGE_BOX_TYPE.
constexpr T_BOX_BUTTON BUTTONS[][3] = {{OK}, {OK, CANCEL}, {ABORT, RETRY, IGNORE}, {YES, NO, CANCEL}, {YES, NO},
                                       {RETRY, CANCEL}, {YES, NO, OTHER}};

struct T_BOX
{
    std::string title, text;
    t_Window*   owner;
    t_Window*   below;          // the box that was open before
    uint32_t    flags, identifier;
};

struct T_BOX_PLACES
{
    T_RPOS card, title, text, rows;
};
}

static bool IsChildOfGame(const t_Window* window)
{
    const t_Window* game = _GameBase.menu.window;
    return game && (window == game || GetNodePosition(&game->children, window) >= 0);
}

static void Answer(cMenuPage& page, uint32_t answer)
{
    const T_BOX box           = page.State<T_BOX>();
    _IntBase.messageBoxResult = answer;
    RemoveWindow(page.Window());

    // The owner may have been closed meanwhile, and is then no longer among the game's windows.
    const bool hasOwner = IsChildOfGame(box.owner);
    if (IsChildOfGame(box.below))
        _GameBase.menu.box = box.below;
    if (hasOwner && !Game_IsMenuOpen())
        SetActiveMenuWindow(box.owner);
    Game_ActivateMenu();
    if (hasOwner)
        SendWindowMessageTo(box.owner->message, box.owner, box.identifier, answer, nullptr);
}

// As high as its text and buttons, in the middle of the window.
static T_BOX_PLACES PlaceBox(const T_BOX& box, size_t buttons)
{
    const int32_t margin = 2 * Game_RowMargin(), row = Game_RowHeight();
    const T_RPOS  area = Game_InterfaceArea();
    const int32_t width = Game_Scaled(_GameBase.menu.design.rects[RECT_BOX].w);
    const int32_t text = Game_ParagraphHeight(width - 2 * margin, box.text.c_str(), Game_Font(FONT_BODY)) + margin;
    const int32_t height = 2 * margin + row * 5 / 4 + text + static_cast<int32_t>(buttons) * row;

    T_BOX_PLACES places = {.card = AreaAt(area.x + (area.w - width) / 2, area.y + (area.h - height) / 2, width, height)};
    places.rows         = Inset(places.card, margin, margin);
    places.title        = TakeTop(&places.rows, row * 5 / 4);
    places.text         = TakeTop(&places.rows, text);
    return places;
}

static void DrawBox(const T_BOX& box, const T_BOX_PLACES& places)
{
    constexpr float SHADE = 0.6f, ACCENT_LINE = 6;
    T_RPOS          card  = places.card;
    Game_FillRect(Game_InterfaceArea(), WithAlpha(COLOUR_BLACK, SHADE));
    Game_FillRect(card, Game_Colour(INK_PANEL) | COLOUR_BLACK);
    Game_FillRect(TakeTop(&card, Game_Scaled(ACCENT_LINE)), Game_Colour(INK_ACCENT));
    Game_DrawText(places.title, box.title.c_str(), {Game_Font(FONT_HEADING), Game_Colour(INK_TEXT)});
    Game_DrawParagraph(places.text, box.text.c_str(), {Game_Font(FONT_BODY), Game_Colour(INK_TEXT)});
}

static void CreateBox(cMenuPage& page)
{
    const T_BOX&   box      = page.State<T_BOX>();
    const uint32_t type     = box.flags & BOX_TYPE;
    const auto&    buttons  = BUTTONS[type < std::size(BUTTONS) ? type : +BOX_OK_CANCEL];
    const size_t   count    = static_cast<size_t>(std::ranges::find(buttons, 0u, &T_BOX_BUTTON::answer) - buttons);
    const size_t   fromLast = (box.flags & BOX_DEFAULT) / BOX_DEFAULT_1;
    for (size_t i = 0; i < count; ++i)
        page.Button(GetFieldInMText(&_IntBase.messageBoxTexts, buttons[i].text),
                    [&page, answer = buttons[i].answer] { Answer(page, answer); })
            .Prefer(i + fromLast == count);
    page.OnBack([&page] { Answer(page, ACT_REQUESTER_CANCEL); });
    page.PlaceRows([&box, count] { return PlaceBox(box, count).rows; });
    page.Behind([&box, count] { DrawBox(box, PlaceBox(box, count)); });
}

static uint32_t BoxMessage(t_Window* window, uint32_t, uint32_t message, void*)
{
    if (message != ACT_TERMINATE)
        return 0;
    Answer(*cMenuPage::Of(window), ACT_REQUESTER_CANCEL);
    return 1;
}

// Where nobody can see it, only keys that wait already can answer.
static void WaitForAnswer(t_Window* window, const char* text)
{
    EnterDisplayPass();
    do
        RefreshWhileWaiting();
    while (IsWindowOpen(window) && MainLoop.running && !IsCloseWaiting() && PersonCanSee());
    if (IsWindowOpen(window))
    {
        myprintf(1, "Nobody has answered: %s", text);
        SendWindowMessage(window, 0, ACT_TERMINATE, nullptr);
    }
    LeaveDisplayPass();
}

t_Window* Game_NewMsgBox(t_Window* owner, const char* title, const char* text, uint32_t flags, uint32_t identifier)
{
    static constexpr T_MENU_PAGE BOX = {.create = CreateBox, .message = BoxMessage, .flags = PAGE_NO_WAY_BACK | PAGE_NO_PANEL};

    T_GAME_MENU& menu = _GameBase.menu;
    myprintf(2, "%s: %s", title, text);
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
    page->State<T_BOX>()      = {title, text, owner ? owner : menu.window, menu.box, flags, identifier};
    window->name              = page->State<T_BOX>().title.c_str();
    menu.box                  = window;
    _IntBase.messageBoxResult = 0;
    page->BuildIfStale();
    if (!(flags & BOX_MODAL))
        return window;
    WaitForAnswer(window, text);
    return nullptr;
}
