/*
 * Plays the simulators, the network and the cashier for a venue under test, all in memory and on a
 * clock that moves by hand. What the venue sends is handed to the simulated machines by address
 * and port; their answers are queued and go back through Receive at the end of each second in
 * Pass. A machine's client starts games, and its game keeps the time and takes orders. The orders
 * known by name are noted in the machine's heard list. A scene is set up by saving a configuration
 * and opening the venue from it.
 */
#include "venue/context.h"

#include "server/launch_manager/refresh.h"

namespace
{
// Open gives the venue this port and Send tells clients from games by it, so both must use the
// same one.
constexpr uint16_t CLIENT_PORT = 5656;

constexpr char CATEGORIES[] = R"([ADMIN]
Category=2,Trucks,Game,1,3
GameModes=Free,Rolling,Grid
Event=Closed,0
Event=Ridge,1
Event="Long Lake",1
Vehicle=Anvil,1
Vehicle=Badger,1
Cameras=Cab,Driver,Far
Category=5,Karts,Cup,1,1
GameModes=Free
Event=Hall,1
Vehicle=Kart,1
Difficulties=Easy,Normal,Hard,CatchUp
)";

constexpr std::pair<T_MESSAGE_ID, const char*> ORDERS[] = {
    {NET_REQUEST_LM_RESTART, "restart"},   {NET_REQUEST_LM_PAUSE, "pause"},   {NET_REQUEST_LM_ABANDON, "abandon"},
    {NET_REQUEST_LM_QUIT, "quit"},         {NET_REQUEST_LM_OPTION, "option"}, {NET_REQUEST_LM_FORCE_AI, "autopilot"},
    {NET_REQUEST_LM_GIVE_TIME, "time"},    {NET_REQUEST_UPDATE_SVN, "update"}, {NET_REQUEST_SHUTDOWN, "shutdown"},
};

// Notes a known order with the numbers it carries, such as "time 600"; other messages leave no
// trace. Reading the numbers uses up the message, so the header is parsed again for the caller to
// read from the start.
void NoteOrder(T_MACHINE& machine, CNetObject* message)
{
    for (const auto& [id, name] : ORDERS)
        if (id == message->Id())
            for (machine.heard.push_back(name); message->HasMoreData();)
                machine.heard.back() += ' ' + std::to_string(message->ReadU32());
    message->ParseHeader();
}
}

// Flattens a page for comparing: a table adds "-", a row adds its cells joined by "|". A table
// with one row of cells A and 5 gives "-" and "A|5". Cells may have attributes, rows may not, and
// a cell must come after a table or row has begun.
T_TEXTS ReportRows(const std::string& page)
{
    T_TEXTS rows;
    for (size_t tag = page.find("<tr>"); tag != page.npos; tag = page.find('<', tag + 1))
        if (page.compare(tag, 4, "<tr>") == 0 || page.compare(tag, 6, "<table") == 0)
            rows.push_back(page[tag + 2] == 'r' ? "" : "-");
        else if (const size_t text = page.find('>', tag) + 1; page.compare(tag, 3, "<td") == 0)
            rows.back().append(rows.back().empty() ? "" : "|").append(page, text, page.find("</td>", text) - text);
    return rows;
}

cVenueScene::cVenueScene(uint32_t cashierFlags)
{
    setenv("TZ", "UTC", 1);
    // Without this the C library may go on using the old zone, and times in reports would depend
    // on where the test runs.
    tzset();
    SetServerLanguage(LANGUAGE_ID_ENGLISH);
    // The folder has to be current before the venue is loaded, so that it finds category.ini
    // there.
    SetCurrentFolder(ToEnginePath(folder.path.c_str()).c_str());
    folder.Write("category.ini", CATEGORIES);

    LoadVenue(venue.emplace(T_VENUE{*this, hosts}));
    venue->settings.cashierFlags    = cashierFlags;
    venue->catalogue.simulatorTypes = {{"Seat", MOTION_DBOX, 3}, {"Big rig", MOTION_FORCE_DYNAMICS, 5}};
    venue->catalogue.sessionTypes   = {{"Ten", 10, {600, 900}}, {"One", 2, {60}}};
    // The comparison yields 1 for SimC and 0 for the others, so it alone has the second type.
    for (const T_MACHINE& machine : machines)
        venue->catalogue.AddCabinet({.name = machine.name, .type = machine.name == "SimC", .categories = {0, 0, 1}});
    // Open builds a new venue, so what was set above reaches it only by way of this file.
    SaveLaunchConfig(*venue);
    Open();
}

// Acts as a restart of the desk: the hosts are forgotten and the old venue is destroyed, so
// references into it end here. The machines aren't touched, and their games run on. The three
// seconds let them answer.
void cVenueScene::Open(uint32_t firstCabinet)
{
    hosts.Clear();
    LoadVenue(venue.emplace(T_VENUE{.desk = *this, .hosts = hosts, .clientPort = CLIENT_PORT, .firstCabinet = firstCabinet}));
    OpenPanels(*venue);
    Pass(3);
}

// In each second the machines move first, then the desk asks and at last the answers arrive, so
// the desk acts on them a second later. A game that is loading uses up none of its time.
void cVenueScene::Pass(uint32_t seconds)
{
    for (; seconds > 0; --seconds)
    {
        clock.Step(1000);
        for (T_MACHINE& machine : machines)
            if (machine.loading)
                --machine.loading;
            else if (machine.isOn && machine.gameRuns && !machine.paused && machine.timeLeft)
                --machine.timeLeft, machine.played += !machine.isDemo;
        hosts.CheckSessionTimeouts();
        RefreshLaunchManager(*venue);
        // An answer may make the desk send again, and what that brings is delivered in the same
        // loop. Each entry is removed only after it has run.
        for (; !m_answers.empty(); m_answers.pop_front())
            m_answers.front()();
    }
}

void cVenueScene::Sell(uint32_t panel, const std::string& nickname, uint32_t formula)
{
    nextSale = {nickname, formula};
    SelectPlayerForPanel(*venue, venue->slots[panel]);
}

// The panel is a second behind its game.
void cVenueScene::Race(uint32_t panel, uint32_t seconds)
{
    LaunchSolo(*venue, venue->slots[panel]);
    Pass(T_MACHINE::LOADING_TIME + seconds + 1);
}

void cVenueScene::Receive(uint32_t address, const T_DATAGRAM& datagram, uint16_t port)
{
    CNetObject message;
    message.AttachBuffer(datagram.data(), datagram.size());
    // A message is tried as an answer first. Only one that isn't goes to the request filter, and
    // only what that accepts is carried out.
    if (!OnSimulatorAnswer(hosts, {address, port}, &message) && requests.Accepts(hosts, {address, port}, message))
        OnSimulatorRequest(*venue, {address, port}, &message);
}

bool cVenueScene::Ask(const std::string& text, T_SERVER_TEXT)
{
    m_told.push_back(text);
    if (whileAsked)
        std::exchange(whileAsked, {})();
    return agrees;
}

// --- The machines

void cVenueScene::Send(const T_ENDPOINT& to, const CNetObject& sent)
{
    if (to == T_ENDPOINT{ADDRESS_BROADCAST, 60000} && sent.Good())
        wakeUps.emplace_back(sent.Bytes().begin(), sent.Bytes().end());
    for (T_MACHINE& machine : machines)
    {
        // Reading moves on within a message, so each machine gets its own object over the same
        // bytes.
        CNetObject message;
        message.AttachBuffer(sent.Bytes().data(), sent.Bytes().size());
        if (!machine.isOn || !machine.hasCable || (to.address != machine.address && to.address != ADDRESS_BROADCAST))
            continue;
        // The client hears everything while the machine is on, but a game that is still loading
        // hears nothing, as if it had not opened its port.
        if (to.port == CLIENT_PORT)
            OnClientMessage(machine, &message);
        else if (to.port == DEFAULT_GAME_PORT && machine.gameRuns && !machine.loading)
            OnGameMessage(machine, &message);
    }
}

void cVenueScene::OnClientMessage(T_MACHINE& machine, CNetObject* message)
{
    // The datagram and the address are copied into the queue, since both must last until Pass
    // delivers them.
    const auto answer = [&](const T_DATAGRAM& datagram)
    { m_answers.push_back([=, this, address = machine.address] { Receive(address, datagram, CLIENT_PORT); }); };

    // The client tells the game to quit again and again. That counts only for a game that hasn't heard it from the desk.
    if (message->Id() == NET_REQUEST_LM_QUIT && !std::exchange(machine.gameRuns, false))
        return;
    NoteOrder(machine, message);
    if (message->Id() == NET_REQUEST_MB_ALIVE)
        answer(Datagram(NET_ANSWER_MB_ALIVE, machine.name, 0));
    if (message->Id() == NET_REQUEST_MB_GAME_LAUNCHED)
        answer(Datagram(NET_ANSWER_MB_GAME_LAUNCHED, uint32_t{machine.gameRuns}));
    if (message->Id() != NET_REQUEST_LM_LAUNCH)
        return;
    char line[512];
    message->ReadString(line);
    // The line is noted even if the machine then refuses it or already has a game, so attempts can
    // be counted.
    machine.heard.push_back(line);
    if (machine.gameRuns || !machine.launches)
        return;
    machine.gameRuns = true;
    machine.paused   = false;
    machine.loading  = T_MACHINE::LOADING_TIME;
    // The line must contain "-Time "; six characters on, atoi reads up to the next blank, so
    // "-Time 600 " gives 600.
    machine.timeLeft = uint32_t(atoi(strstr(line, "-Time ") + 6));
    machine.isDemo   = strstr(line, "-PlayerName Demo");
}

void cVenueScene::OnGameMessage(T_MACHINE& machine, CNetObject* message)
{
    const auto answer = [&](const T_DATAGRAM& datagram)
    { m_answers.push_back([=, this, address = machine.address] { Receive(address, datagram); }); };

    NoteOrder(machine, message);
    switch (message->Id())
    {
    case NET_REQUEST_LOADING_STATE: return answer(Datagram(NET_ANSWER_LOADING_STATE, 0, 0, uint8_t{STATE_RACE}));
    case NET_REQUEST_MB_TIME_LEFT:  return answer(Datagram(NET_ANSWER_MB_TIME_LEFT, machine.timeLeft));
    // The time is replaced, not added to, and NoteOrder has already set the message back for this
    // read.
    case NET_REQUEST_LM_GIVE_TIME:  machine.timeLeft = message->ReadU32(); break;
    // The same order pauses and resumes.
    case NET_REQUEST_LM_PAUSE:      machine.paused = !machine.paused; break;
    case NET_REQUEST_LM_QUIT:       machine.gameRuns = false; break;
    }
}
