// The way to a network race: a provider, a session, and the setup that only the host can change.
#include <algorithm>

#include "game/online/online_texts.h"
#include "intuition/dialog/message_box.h"
#include "network/network.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
static void Tell(const char* title, const char* text)
{
    Game_NewMsgBox(Game_CurrentPage(), title, text, BOX_OK, 0);
}

static void ZellNoNetworkPage(cMenuPage& page)
{
    page.Heading(Say(SAY_NO_NETWORK));
}

static void ZellProviderPage(cMenuPage& page)
{
    page.Heading(Say(SAY_PROVIDER));
    page.Button(NET_CONNECTION_NAME, []
    {
        if (!Zell->lobby.Connect())
            Tell("Chat connect", Say(SAY_NO_PROVIDER));
    }).Hint(Say(SAY_PROVIDER_HINT));
}

static void ZellSessionPage(cMenuPage& page)
{
    constexpr uint32_t LONGEST_NAME = 31;

    std::string& name = Zell->pages.sessionName;
    page.Heading(Say(SAY_NEW_SESSION));
    page.Field(Say(SAY_SESSION_NAME), name, LONGEST_NAME, [&name](const std::string& typed) { name = typed; })
        .Hint(Say(SAY_SESSION_NAME_HINT));
    page.Button(Say(SAY_CREATE), [&page, &name]
    {
        if (!Zell->lobby.Create(Game_LocalPlayer()->name, name))
            page.Refuse(TEXT_HOSTING_FAILED);
    }).Hint(Say(SAY_NEW_SESSION));

    page.List({{Say(SAY_SESSIONS), 1}});
    for (const T_FOUND_SESSION& session : Zell->lobby.Session().FoundSessions())
        page.Line({session.name}, [session] { Zell->lobby.Join(Game_LocalPlayer()->name, session); });
}

// A network race is neither a free run nor a chase.
static void AddNetworkRules(cMenuPage& page)
{
    T_CHOICES& choices   = ChoicesOf(Game_LocalPlayer());
    choices[CHOICE_LAPS] = std::max(choices[CHOICE_LAPS], 1);
    choices[CHOICE_MODE] = std::min<int32_t>(choices[CHOICE_MODE], MODE_RACE);
    AddRaceRules(page);
}

static void StartNetworkRace()
{
    SetLocalPlayers(1);
    Zell->lobby.SayReady();
}

static void ZellNetworkSetupPage(cMenuPage& page)
{
    const cNetSession& session = Zell->lobby.Session();
    if (Zell->lobby.IsWaiting())
    {
        page.Heading(Say(SAY_WAITING));
        page.OnBack([] { Zell->lobby.Withdraw(); });
    }
    else
    {
        AddStartButton(page, StartNetworkRace).Prefer();
        if (session.IsHost())
            AddNetworkRules(page);
    }

    const std::string count = Zell->texts.With(SAY_PLAYER_COUNT, std::to_string(session.Players().size()));
    cTable            players({{Say(SAY_NETWORK_PLAYERS), 3}, {count, 1, TEXT_AT_RIGHT}});
    for (const auto& [id, player] : session.Players())
        players.AddLine({player.name, ""}, id == session.GetLocalNetID());
    if (session.IsHost())
        players.AddLine({Say(SAY_IS_HOST), ""});
    page.Side([players](const T_RPOS& area) { players.Draw(area); });
}

// A player who has said that he is ready has told the others about his truck, so he can't change it any more.
static std::vector<T_TAB> TabsOfStage()
{
    const cLobby::Stage stage = Zell->lobby.GetStage();
    if (UDPSession.GetState() == e_inactive)        // no port was free, or the machine has no network
        return {{Say(SAY_NETWORK_ERROR), ZellNoNetworkPage, nullptr, ICON_NETWORK}};
    if (stage != cLobby::Stage::Setup)
        return {{Say(SAY_SETUP), stage == cLobby::Stage::Provider ? ZellProviderPage : ZellSessionPage, nullptr, ICON_NETWORK}};

    std::vector<T_TAB> tabs = {{Say(SAY_SETUP), ZellNetworkSetupPage, nullptr, ICON_NETWORK}};
    if (Zell->lobby.IsWaiting())
        return tabs;
    tabs.push_back({PAGE_TRUCK, ZellCarChooser, ZellClearChooser, ICON_TRUCK});
    if (Zell->lobby.Session().IsHost())
        tabs.push_back({TEXT_TRACK, ZellLevelChooser, nullptr, ICON_TRACK});
    tabs.push_back({Say(SAY_CAR_SETTINGS), ZellCarPage, nullptr, ICON_TUNING});
    return tabs;
}

static void ZellNetworkPage(cMenuPage& page)
{
    if (page.IsNew())
        page.State<cLobby::Stage>() = Zell->lobby.GetStage();
    ShowTabs(page, PAGE_NETWORK, TabsOfStage());
}

const T_MENU_PAGE NetworkPages = {.title = OWN_TITLE, .id = ID_NETWORK, .create = ZellNetworkPage, .message = TabsMessage};

// Each stage begins on its first tab and with its own first choice.
static void RefreshNetworkPage(bool hasNews)
{
    cMenuPage* page = Game_CurrentPageId() == ID_NETWORK ? cMenuPage::Of(Game_CurrentPage()) : nullptr;
    if (page && page->State<cLobby::Stage>() != Zell->lobby.GetStage())
    {
        PopMenu();
        OpenMenuPage(ID_NETWORK);
    }
    else if (page && hasNews)
        page->Rebuild();
}

// The session lives on while other pages are shown, and in the race, where nothing that it says matters any more.
void FollowLobby(t_Handler*)
{
    using News      = cLobby::News;
    const News news = Zell->lobby.Pump();
    Zell->lobby.TellTuning();
    OrderNetworkGrid();
    RefreshNetworkPage(news != News::None);
    if (news == News::None || Game_IsLevelLoaded())
        return;

    if (news == News::AllReady)
        BeginNetworkRace();
    else if (news == News::JoinFailed)
        Tell(Say(SAY_CONNECTION_ERROR), Say(SAY_JOIN_FAILED));
    else if (news != News::Changed)
        Tell(Say(SAY_CONNECTION_ERROR), news == News::SessionLost ? Game_Text(TEXT_HOST_LOST) : Say(SAY_NOT_ALL_READY));
}
}
