// The way into a session. Its requests are single datagrams, so each is repeated until it is answered.
#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "game/game_options.h"
#include "game/menu/page.h"
#include "game/online/online_internal.h"
#include "game/system/session_services.h"
#include "host/net/lookup.h"
#include "intuition/application/application.h"
#include "intuition/application/tool_setup.h"
#include "intuition/dialog/message_box.h"

namespace
{
constexpr int32_t REPEAT_PERIOD    = 600;       // milliseconds, as the next
// With steps of exactly 600 ms, the eighth repeat goes out 4800 ms after the start, and the ninth
// turn, at 5400, gives up instead. A lookup is checked at every pass, so it ends soon after 5000.
constexpr int32_t BROWSER_PATIENCE = 5000;
constexpr size_t  MOST_LISTED      = 200;
constexpr int64_t MOST_OF_ADDRESS  = 4;         // so that nobody alone can fill the list
constexpr int32_t LONGEST_PING     = 2000;      // milliseconds; a later answer is to another ping than the list's
constexpr std::chrono::milliseconds SHORT_LOOKUP{50};     // goes on in the same frame, as an address does

// A search goes through LookingUpBrowser, GreetingBrowser and Listing, on a local network through
// Listing alone. Hosting goes from the lookup, if there is one, to Entering, and joining to
// Entering at once or by way of CheckingPassword. An answer that arrives in another step than its
// own is dropped, which makes repeated requests harmless.
enum class Step
{
    None,
    LookingUpBrowser,
    GreetingBrowser,
    Listing,
    CheckingPassword,
    Entering,           // the session has time limits of its own
};

struct T_ATTEMPT
{
    Step         step = Step::None;
    // The first measures patience over the whole step, the second the pause before the next
    // repeat.
    uint32_t     since = 0, lastRequest = 0;    // on the network's clock
    CMBGameDesc5 wanted;
    std::string  password;

    // --- The master browser's
    T_ADDRESS_LOOKUP address;
    // Called once, by TakeBrowserAddress. It is a plain function pointer and carries no data, so
    // what it needs must already stand in attempt or in the list's variables.
    void (*whenLookedUp)(bool isFound) = nullptr;
} attempt;

uint32_t listAddress;       // to which the list's request goes
uint16_t listPort;
uint32_t listPage;          // which shows the list, and alone tells how its search goes

// Sends nothing itself: the caller makes the first request, and RepeatSearchRequests the later
// ones, the first of them no sooner than REPEAT_PERIOD from here.
void Begin(Step step, uint32_t notice, uint32_t page = 0)
{
    attempt.step  = step;
    attempt.since = attempt.lastRequest = NetworkClock();
    SetMenuNotice(notice, page);
    NoteChange();
}

// The text must not be a string that lies in attempt, for EndAttempt empties that before the text
// is shown.
void Fail(const std::string& text)
{
    UDPSession.Reset();
    EndAttempt();
    TellFailure(text);
}

// --- Where to look

std::string SettingsName()
{
    return std::string(_GameBase.system.init.configName) + "Network";
}

void SetNetwork(uint32_t address, uint16_t port)
{
    listAddress = address;
    listPort    = port;
    UDPSession.SetMasterBrowser(address, port);
}

void TakeBrowserAddress(uint32_t address)
{
    // Without an address the network is still set, to ADDRESS_NONE, so that no earlier browser
    // stays in use.
    SetNetwork(address, _GameBase.system.init.masterBrowserPort);
    // The callback may end the attempt or begin its next step, so nothing after it may count on
    // the old contents of attempt.
    attempt.whenLookedUp(address != ADDRESS_NONE);
}

// Whatever is called from here has to leave LookingUpBrowser, or the next pass would ask for the
// same result again. A lookup that fails and one that takes too long both end as ADDRESS_NONE.
void FollowLookup(std::chrono::milliseconds patience)
{
    if (attempt.address.wait_for(patience) == std::future_status::ready)
        TakeBrowserAddress(attempt.address.get().value_or(ADDRESS_NONE));
    else if (TimeSince(NetworkClock(), attempt.since) > BROWSER_PATIENCE)
        TakeBrowserAddress(ADDRESS_NONE);
}

// What is to be done then hears whether the master browser's name leads anywhere.
void ChooseNetwork(bool usesMasterBrowser, uint32_t page, void (*then)(bool isFound))
{
    // The callback may run before this function returns: on a local network, or if the name is
    // found within SHORT_LOOKUP. So callers fill in attempt.wanted or listPage first.
    UDPSession.Reset();
    DropWaitingReports();       // "Open the race" may have been pressed twice: only the second one stands
    UDPSession.FollowLocalAddress();
    if (!usesMasterBrowser)
    {
        SetNetwork(NO_MASTER_BROWSER, _GameBase.system.config.sessionPort);
        return then(true);
    }
    attempt.address      = LookUpHostAddress(Game_MasterBrowserName());
    attempt.whenLookedUp = then;
    // Begin has to precede FollowLookup, which measures its patience from attempt.since and may
    // already start the next step; a later Begin would throw that step back.
    Begin(Step::LookingUpBrowser, GAME_TEXT_CONNECTING, page);
    FollowLookup(SHORT_LOOKUP);
}

// This step has no patience of its own. The request is repeated until the list's end is reported
// or something else ends or replaces the attempt.
void BeginListing()
{
    UDPSession.StartEnumeration(listAddress, listPort);
    Begin(Step::Listing, GAME_TEXT_SEARCHING, listPage);
}

// The port counts too, as several hosts can share one public address. The result points into the
// list, so don't keep it while entries are added or cleared.
T_LISTED_GAME* FindListed(uint32_t address, uint16_t port)
{
    const auto isThere = [=](const T_LISTED_GAME& game)
    {
        return game.description.publicAddress == address && game.description.publicPort == port;
    };
    const auto found   = std::ranges::find_if(_OnlineBase.listed, isThere);
    return found == _OnlineBase.listed.end() ? nullptr : &*found;
}

// No box: it would come while the player is about to change the address.
void GiveUpBrowser()
{
    UDPSession.Reset();
    EndAttempt();
    // Comes after EndAttempt, which takes down whatever notice there is.
    SetMenuNotice(TEXT_BROWSER_SILENT, listPage);
}

// --- Getting in

void Host()
{
    const T_GAME_CONFIG& config      = _GameBase.system.config;
    // A reference into attempt: FailAttempt empties it, so each failure below must be the last
    // thing done here.
    CMBGameDesc5&        description = attempt.wanted;
    if (config.gamePassword[0])
        UDPSession.SetPassword(config.gamePassword);

    // On a local network nobody could check a password, and the search looks for hosts at one port.
    if (!UDPSession.HasMasterBrowser())
    {
        description.flags &= ~GAME_PROTECTED;
        if (UDPSession.ReopenPort(config.sessionPort) != config.sessionPort)
            return FailAttempt(TEXT_OTHER_HOST_HERE);
    }
    Begin(Step::Entering, GAME_TEXT_CONNECTING);
    if (!UDPSession.HostGame(description, DescribeLocalPlayer(description.category).name))
        FailAttempt(TEXT_HOSTING_FAILED);
}

void Join()
{
    // Begin comes first. If JoinGame refuses at once, FailJoin ends this attempt and may start a
    // new search, which a later Begin would overwrite.
    Begin(Step::Entering, GAME_TEXT_CONNECTING);
    if (!UDPSession.JoinGame(attempt.wanted, DescribeLocalPlayer(attempt.wanted.category)))
        FailJoin();
}
}

// --- The player's choice: a letter for the kind of network, then the master browser's name

void LoadNetworkSettings()
{
    T_TOOL_SETUP* setup = LoadToolSetup(SettingsName().c_str(), 0);
    if (!setup)
        return;
    const std::string_view stored(static_cast<const char*>(setup->config), setup->config ? setup->configSize : 0);
    // "Mabc" means a master browser named "abc"; any first letter but M means the local network. A
    // lone letter gives an empty name. The name is copied, so it outlives the resource that is
    // removed below.
    if (!stored.empty())
        _OnlineBase.settings = {stored.front() == 'M', CleanPeerText(stored.substr(1, SERVER_ADDRESS_SIZE - 1))};
    RemoveResource(setup);
}

bool Game_SaveNetworkSettings()
{
    // A locked application writes nothing, yet reports success, so the caller sees no failure.
    if (_ApplicationBase.locked)
        return true;
    const std::string stored = (_OnlineBase.settings.usesMasterBrowser ? "M" : "L") + _OnlineBase.settings.masterBrowser;
    T_TOOL_SETUP*     setup  = OpenToolSetup(SettingsName().c_str(), 0, 0);
    if (!setup)
        return false;
    WriteToolConfig(setup, stored.data(), static_cast<uint32_t>(stored.size()));
    const bool saved = SaveResource(setup);
    RemoveResource(setup);
    return saved;
}

const char* Game_MasterBrowserName()
{
    // An empty choice stands for the configured name. The pointer may lead into the settings' own
    // string and is good only until that changes.
    const std::string& chosen = _OnlineBase.settings.masterBrowser;
    return chosen.empty() ? _GameBase.system.init.masterBrowser : chosen.c_str();
}

// --- The list

static void SearchChosenNetwork(bool isFound)
{
    if (!isFound)
        return GiveUpBrowser();
    // On a local network there is no browser to greet, so the listing starts at once.
    if (!UDPSession.HasMasterBrowser())
        return BeginListing();
    Game_SendAliveToMasterBrowser();
    Begin(Step::GreetingBrowser, GAME_TEXT_CONNECTING, listPage);
}

static void RenewList()
{
    // Set before ChooseNetwork, whose callback may use it immediately. The old entries stay and
    // are updated in place; only Game_SearchGames empties the list first.
    listPage = Game_CurrentPageId();
    ChooseNetwork(_OnlineBase.settings.usesMasterBrowser, listPage, SearchChosenNetwork);
}

void Game_SearchGames()
{
    _OnlineBase.listed.clear();
    RenewList();
}

void Game_StopSearch()
{
    // Once the player is in a session, the reset below would throw him out of it.
    if (NetworkGame.isEntered)
        return;
    UDPSession.Reset();
    DropWaitingReports();
    EndAttempt();
}

void TakeBrowserAnswer(uint32_t latestVersion)
{
    if (attempt.step != Step::GreetingBrowser)
        return;
    GameLink.flags |= GAME_BROWSER_ALIVE;
    BeginListing();
    // Set after BeginListing, which puts up its own notice. TakeListEnd later reads this one back
    // to learn that a newer version was reported.
    if (latestVersion > _ExecBase.programVersion)
        SetMenuNotice(TEXT_BROWSER_NEWER, listPage);
}

void TakeListedGame(const CMBGameDesc5& game)
{
    // Only the first game found is kept here, for as long as the flag stays set.
    if (!HasGameFlag(GAME_HOST_FOUND))
        _GameBase.system.foundGame = game;
    GameLink.flags |= GAME_HOST_FOUND;

    T_LISTED_GAME* listed = FindListed(game.publicAddress, game.publicPort);
    const auto isNeighbour = [&](const T_LISTED_GAME& other) { return other.description.publicAddress == game.publicAddress; };
    // The limits hold for new entries only: a fifth game from one address is dropped, but a listed
    // one is still updated when the list is full.
    if (!listed && (_OnlineBase.listed.size() == MOST_LISTED || std::ranges::count_if(_OnlineBase.listed, isNeighbour) >= MOST_OF_ADDRESS))
        return;
    listed              = listed ? listed : &_OnlineBase.listed.emplace_back();
    listed->description = game;
    listed->isRacing    = game.race.further[SETTING_OPENING] == RACE_IS_ON;
    listed->description.SetName(CleanPeerText(game.name));
    listed->description.SetName2(CleanPeerText(game.level));
    NoteChange();
    // The members are asked for again when their number no longer matches the description, for
    // instance three names for four players.
    if (UDPSession.HasMasterBrowser() && (listed->ping < 0 || listed->members.size() != game.players))
        UDPSession.SendU32ToMasterBrowser(NET_REQUEST_SESSIONINFO, game.sessionId);
    // Below 0 means not yet measured. Until an answer counts, each new mention of the game sends
    // another ping.
    if (listed->ping >= 0)
        return;
    listed->pingSent = NetworkClock();
    UDPSession.SendTo(game.publicAddress, game.publicPort, CNetObjectMTU(NET_REQUEST_PING));
}

void TakeListedPing(uint32_t address, uint16_t port, uint32_t time)
{
    T_LISTED_GAME* listed = FindListed(address, port);
    if (!listed || listed->ping >= 0 || TimeSince(time, listed->pingSent) > LONGEST_PING)
        return;
    // Sent at 1000 and answered at 1045 gives 45. A time before the latest sending gives 0, since
    // a negative value would pass for unmeasured.
    listed->ping = std::max(TimeSince(time, listed->pingSent), 0);
    NoteChange();
}

void TakeListedMembers(uint32_t sessionId, const std::vector<T_SESSION_INFO_ENTRY>& members)
{
    for (T_LISTED_GAME& listed : _OnlineBase.listed)
    {
        if (listed.description.sessionId != sessionId)
            continue;
        listed.members = members;
        // CleanPeerText returns a string of its own, so the name can be written back over its
        // source.
        for (T_SESSION_INFO_ENTRY& member : listed.members)
            CopyNetText(member.name, CleanPeerText(member.name));
        NoteChange();
    }
}

void TakeListEnd()
{
    if (attempt.step != Step::Listing)
        return;
    // Must be read before EndAttempt clears the notice. The news of a version outranks an empty
    // list, and is shown even if games were found.
    const bool tellsOfVersion = _GameBase.menu.notice == TEXT_BROWSER_NEWER;
    EndAttempt();
    if (_OnlineBase.listed.empty() || tellsOfVersion)
        SetMenuNotice(tellsOfVersion ? TEXT_BROWSER_NEWER : TEXT_NO_GAME_FOUND, listPage);
}

// --- A profile at the master browser

static bool hasClaimed;     // and waits for the answer

void Game_ClaimProfile(const std::string& code)
{
    // An empty code withdraws a claim that is still waiting, and its answer is then ignored.
    hasClaimed = !code.empty();
    if (hasClaimed)
        UDPSession.SendStringPairToMasterBrowser(NET_REQUEST_NAME_FROM_PROFILE_CODE, Game_LocalPlayer()->name, code.c_str());
}

void TakeProfileName(const std::string& sent)
{
    const std::string name = CleanPeerText(sent);
    // The exchange stands first so that any answer uses up the claim, even one that comes too
    // late, inside a session.
    if (!std::exchange(hasClaimed, false) || NetworkGame.isEntered)
        return;
    if (name.empty())
        return TellFailure(Game_Text(TEXT_UNKNOWN_CODE));
    // A profile that already exists here under that name takes the seat; otherwise the present
    // player is renamed.
    if (T_PLAYER* known = Game_FindPlayer(name.c_str()))
        Game_SeatPlayer(known, 0);
    else if (!Game_RenamePlayer(Game_LocalPlayer(), name.c_str(), true))
        return TellFailure(Game_Text(GAME_TEXT_NOT_SAVED));
    NoteChange();
}

// --- Hosting and joining

void HostOn(bool usesMasterBrowser, const T_RACE_SETUP& race, uint32_t players)
{
    Game_FillGameDescription(race, players, &attempt.wanted);
    ChooseNetwork(usesMasterBrowser, 0, [](bool isFound) { isFound ? Host() : FailAttempt(TEXT_BROWSER_SILENT); });
}

void Game_HostNetworkGame(const T_RACE_SETUP& race)
{
    _OnlineBase.isDirectStart = false;
    HostOn(_OnlineBase.settings.usesMasterBrowser, race, _GameBase.system.config.maxPlayers);
}

void Game_JoinNetworkGame(const CMBGameDesc5& game, const std::string& password)
{
    if (game.players >= game.maxPlayers)
    {
        Fail(Game_Text(GAME_TEXT_RACE_FULL));
        // Only after Fail, which would otherwise end the new search.
        return RenewList();     // it was full when it was listed
    }
    if (!IsLevelKnown(game))
        return Fail(Game_FormatText(TEXT_UNKNOWN_LEVEL, CleanPeerText(game.level).c_str()));

    // Copies, because the list may change while the password is being checked, and the repeats
    // need both.
    attempt.wanted   = game;
    attempt.password = password;
    if (!(game.flags & GAME_PROTECTED) || !UDPSession.HasMasterBrowser())
        return Join();
    Begin(Step::CheckingPassword, GAME_TEXT_CONNECTING);
    UDPSession.CheckJoinPassword(game.sessionId, password.c_str());
}

void TakePasswordAnswer(bool isRight)
{
    if (attempt.step == Step::CheckingPassword)
        isRight ? Join() : FailAttempt(TEXT_WRONG_PASSWORD);
}

// --- Waiting, and its end

void RepeatSearchRequests()
{
    // Polled at every pass without waiting, as no datagram is repeated for it.
    if (attempt.step == Step::LookingUpBrowser)
        return FollowLookup({});
    const uint32_t now = NetworkClock();
    if (attempt.step == Step::None || attempt.step == Step::Entering || TimeSince(now, attempt.lastRequest) < REPEAT_PERIOD)
        return;
    attempt.lastRequest = now;
    if (attempt.step == Step::Listing)
        UDPSession.SendTo(listAddress, listPort, CNetObjectMTU(NET_REQUEST_GAMELIST));
    else if (TimeSince(now, attempt.since) > BROWSER_PATIENCE)
        attempt.step == Step::GreetingBrowser ? GiveUpBrowser() : FailJoin();
    else if (attempt.step == Step::GreetingBrowser)
        UDPSession.SendU32ToMasterBrowser(NET_REQUEST_MB_ALIVE, _ExecBase.programVersion);
    else
        UDPSession.CheckJoinPassword(attempt.wanted.sessionId, attempt.password.c_str());
}

void EndAttempt()
{
    // The list's address, port and page lie outside attempt and survive, so a notice can still
    // find its page.
    attempt = {};
    SetMenuNotice(0);
    NoteChange();
}

void FailAttempt(T_ONLINE_TEXT reason)
{
    Fail(Game_Text(reason));
}

// The race was listed a while ago. Its host may have been away since, and then it has a new number.
void FailJoin()
{
    FailAttempt(TEXT_JOINING_FAILED);
    if (!_OnlineBase.isDirectStart)
        RenewList();
}

void TellFailure(const std::string& text)
{
    // Game_CurrentPage is asked again for the box, so that a home page opened here can carry it.
    const T_GAME_SYSTEM& system = _GameBase.system;
    myprintf(0, "%s", text.c_str());
    if (system.style == STYLE_VENUE)
        Game_RequestExit(false, false);
    else if (!Game_CurrentPage() && system.init.openHomePage)
    {
        _GameBase.system.directStart = false;
        _OnlineBase.returnsToList    = true;
        Game_PlayMenuMusic(MUSIC_MENU);
        system.init.openHomePage();
    }

    // The player may still be driving.
    if (t_Window* box = Game_NewMsgBox(Game_CurrentPage(), Game_Text(GAME_TEXT_NETWORK_RACE), text.c_str(), BOX_OK, 0))
        cMenuPage::Of(box)->GiveTimeToRead();
}
