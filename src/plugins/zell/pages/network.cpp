// The way to a network race: a provider, a session, and the setup that only the host can change.
#include "game/online/online_texts.h"
#include "intuition/dialog/message_box.h"
#include "plugins/zell/pages/pages.h"

namespace zell
{
static void Tell(const char* title, const char* text)
{
    Game_NewMsgBox(Game_CurrentPage(), title, text, BOX_OK, 0);
}

static void ZellProviderPage(cMenuPage& page)
{
    page.Heading("Select Provider");
    page.Button(NET_CONNECTION_NAME, []
    {
        if (!Zell->lobby.Connect())
            Tell("Chat connect", "Could not initialise the desired connection.");
    }).Hint("Select the provider service for network playing");
}

static void ZellSessionPage(cMenuPage& page)
{
    constexpr uint32_t LONGEST_NAME = 31;

    std::string& name = Zell->pages.sessionName;
    page.Heading("Create a new session");
    page.Field("New session name", name, LONGEST_NAME, [&name](const std::string& typed) { name = typed; })
        .Hint("Set the name of a new session");
    page.Button("Create!", [&page, &name]
    {
        if (!Zell->lobby.Create(Game_LocalPlayer()->name, name))
            page.Refuse(TEXT_HOSTING_FAILED);
    }).Hint("Create a new session");

    page.List({{"Sessions Available", 1}});
    for (const T_FOUND_SESSION& session : Zell->lobby.Session().FoundSessions())
        page.Line({session.name}, [session] { Zell->lobby.Join(Game_LocalPlayer()->name, session); });
}

static void ZellNetworkSetupPage(cMenuPage& page)
{
    const cNetSession& session = Zell->lobby.Session();
    if (Zell->lobby.IsWaiting())
        page.Heading("Waiting for network players...");
    else
        page.Button(TEXT_START, []
        {
            SetLocalPlayers(1);
            Zell->lobby.SayReady();
        }).Hint(session.IsHost() ? "This machine is the host machine" : "").Prefer();
    if (session.IsHost() && !Zell->lobby.IsWaiting())
        AddRaceRules(page);

    cTable players({{"Network Players", 1}, {Formatted("%zu players", session.Players().size()), 1, TEXT_AT_RIGHT}});
    for (const auto& [id, player] : session.Players())
        players.AddLine({player.name, ""}, id == session.GetLocalNetID());
    page.Side([players](const T_RPOS& area) { players.Draw(area); });
}

static std::vector<T_TAB> TabsOfStage()
{
    const cLobby::Stage stage = Zell->lobby.GetStage();
    if (stage != cLobby::Stage::Setup)
        return {{Say(SAY_SETUP), stage == cLobby::Stage::Provider ? ZellProviderPage : ZellSessionPage}};

    std::vector<T_TAB> tabs = {{Say(SAY_SETUP), ZellNetworkSetupPage}, {PAGE_TRUCK, ZellCarChooser, ZellClearChooser}};
    if (Zell->lobby.Session().IsHost())
        tabs.push_back({TEXT_TRACK, ZellLevelChooser});
    tabs.push_back({Say(SAY_CAR_SETTINGS), ZellCarPage});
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
    RefreshNetworkPage(news != News::None);
    if (news == News::None || Game_IsLevelLoaded())
        return;

    if (news == News::AllReady)
        BeginNetworkRace();
    else if (news == News::JoinFailed)
        Tell("Connection Error", "Could not connect to session");
    else if (news != News::Changed)
        Tell("Connection Error", news == News::SessionLost ? Game_Text(TEXT_HOST_LOST) : Say(SAY_NOT_ALL_READY));
}
}
