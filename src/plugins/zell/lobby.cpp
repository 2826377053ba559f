// Every message reaches all machines in the same order, the own ones included: they agree at any time on who is ready.
#include "plugins/zell/lobby.h"

#include <algorithm>
#include <utility>

#include "exec/core/log.h"
#include "host/threads/clock.h"
#include "plugins/zell/zell.h"
#include "vuzivov/random.h"

namespace zell
{
// The first word of a message's header. What the trucks do is not among them: the race tells it.
enum T_MESSAGE : uint32_t
{
    MESSAGE_ASK_RECORD     = 0,     // of the player in the third word
    MESSAGE_RECORD         = 1,     // the sender's, the part in the second word
    MESSAGE_READY          = 2,
    MESSAGE_START_POSITION = 3,     // of the player in the second word: the third
    MESSAGE_START          = 4,     // with a seed of 16 bits in the third word
    MESSAGE_NOT_READY      = 6,
};
// One bit for each part, 15 for four parts. A member's partsHeard must equal it before the race
// can start.
constexpr uint32_t ALL_PARTS = (1u << RECORD_PARTS) - 1;
constexpr uint32_t PATIENCE  = 120'000;     // milliseconds

// Whatever lies between having a session object and having joined, a running search or a join
// under way, counts as Sessions.
cLobby::Stage cLobby::GetStage() const
{
    return !m_session ? Stage::Provider : m_session->State() == NetState::Joined ? Stage::Setup : Stage::Sessions;
}

// --- The session

bool cLobby::Connect()
{
    // Held locally until the connection stands, so a failure leaves m_session as it was. The hook
    // keeps a pointer to this lobby, which must therefore stay in place while the session can call
    // it.
    auto session = std::make_unique<cNetSession>();
    if (!session->InitialiseConnection())
        return false;
    m_session = std::move(session);
    m_session->SetNetMessageHook([this](const T_NET_EVENT& event) { Hear(event); });
    Search();
    return true;
}

// Leaves the present session and lists others again. Members and waiting belong to the session
// left behind; m_racers stays as it is.
void cLobby::Search()
{
    m_session->TerminateNetworkSession();
    m_session->EnumNetworkSessions(true);
    m_members.clear();
    m_isWaiting = false;
}

bool cLobby::Create(const std::string& player, const std::string& name)
{
    const bool created = m_session->NewNetworkSession(player, name, true);
    // The search goes on only if no session was made.
    m_session->EnumNetworkSessions(!created);
    return created;
}

// Reports nothing itself. A failed join shows in the session's state, which Pump turns into news.
void cLobby::Join(const std::string& player, const T_FOUND_SESSION& session)
{
    m_session->JoinNetworkSession(player, session);
    m_session->EnumNetworkSessions(false);
}

// --- Speaking

static cRecordWriter Header(uint32_t type, uint32_t second, uint32_t third)
{
    // Four words make the 16 bytes of MESSAGE_HEADER. A record's part is appended behind them.
    cRecordWriter message;
    for (const uint32_t word : {type, second, third, 0u})
        message.Write(word);
    return message;
}

void cLobby::Send(uint32_t type, uint32_t second, uint32_t third)
{
    const cRecordWriter message = Header(type, second, third);
    m_session->SendNetworkMessage(message.Data(), message.Size());
}

// Each part goes out as a message of its own, to all machines. One that is too long is left out,
// and its bit then stays missing in the receivers' partsHeard.
void cLobby::SendOwnRecord()
{
    const T_DRIVER_RECORD record = DescribeDriver(Game_LocalPlayer());
    for (uint32_t part = 0; part < RECORD_PARTS; ++part)
    {
        cRecordWriter message = Header(MESSAGE_RECORD, part, 0);
        if (WriteRecordPart(&message, record, part))
            m_session->SendNetworkMessage(message.Data(), message.Size());
    }
}

void cLobby::TellTuning()
{
    // There is no local racer until a race has started, and then nothing is sent. The own entry is
    // updated before sending, so an unchanged tuning isn't sent again at the next call.
    const auto own = std::ranges::find(m_racers, true, &T_RACER::isLocal);
    if (own == m_racers.end() || own->record.tuning == TuningOf(Game_LocalPlayer()))
        return;
    own->record.tuning = TuningOf(Game_LocalPlayer());
    SendOwnRecord();
}

void cLobby::SayReady()
{
    // Waiting is set before the message goes out, because HearStart ignores a start for anyone who
    // isn't waiting.
    m_isWaiting  = true;
    m_waitsSince = GetHostMilliseconds();
    Send(MESSAGE_READY);
}

void cLobby::Withdraw()
{
    m_isWaiting = false;
    Send(MESSAGE_NOT_READY);
}

// The player who came first starts first.
void cLobby::StartRace()
{
    // The positions go out before the start. As messages keep their order, each machine knows them
    // all when it builds its list of racers.
    uint32_t position = 0;
    for (const auto& [id, player] : m_session->Players())
        Send(MESSAGE_START_POSITION, id, position++);
    Send(MESSAGE_START, 0, static_cast<uint16_t>(Random()));
}

// --- Hearing

void cLobby::Hear(const T_NET_EVENT& event)
{
    // The higher enumerator wins, so a later small change doesn't hide a lost session before Pump
    // has told it.
    m_news = std::max(m_news, event.kind == NET_SESSION_LOST ? News::SessionLost : News::Changed);
    if (event.kind == NET_MESSAGE)
        return HearMessage(event.player, event.data);
    if (event.kind == NET_PLAYER_LEFT)
        m_members.erase(event.player);
    // Messages have returned above, so only changes of the session repeat the call. Otherwise each
    // ready heard would bring forth another.
    if (m_isWaiting)        // a newcomer hasn't heard it yet, and a new host has to ask again
        Send(MESSAGE_READY);
}

void cLobby::HearMessage(uint32_t sender, std::span<const uint8_t> bytes)
{
    cByteReader header(bytes.data(), bytes.size());
    const auto  type = header.Read<uint32_t>(), second = header.Read<uint32_t>(), third = header.Read<uint32_t>();
    // No word of the header is used before this test. What is shorter than a header is dropped.
    if (bytes.size() < MESSAGE_HEADER)
        return;
    const bool isHosts = sender == m_session->GetHostNetID();
    // The host's question names one player, but the answer goes to all, so each machine collects
    // each record.
    if (type == MESSAGE_ASK_RECORD && third == m_session->GetLocalNetID())
        SendOwnRecord();
    if (type == MESSAGE_RECORD)
        HearRecord(sender, second, bytes);
    if (type == MESSAGE_READY || type == MESSAGE_NOT_READY)
        HearReady(sender, type == MESSAGE_READY);
    // Positions and start count only from the host, so no other player can begin the race.
    if (type == MESSAGE_START_POSITION && isHosts)
        HearStartPosition(second, third);
    if (type == MESSAGE_START && isHosts)
        HearStart(third);
}

// A ready begins a new round: the parts heard so far no longer count, and the host asks for the
// record. The four answers take partsHeard from 0 to 1, 3, 7 and 15, at which AreAllReady is
// content.
void cLobby::HearReady(uint32_t sender, bool isReady)
{
    m_members[sender].isReady    = isReady;
    m_members[sender].partsHeard = 0;
    if (isReady && m_session->IsHost())
        Send(MESSAGE_ASK_RECORD, 0, sender);
}

void cLobby::HearRecord(uint32_t sender, uint32_t part, std::span<const uint8_t> message)
{
    T_MEMBER& member = m_members[sender];
    // A refused part leaves the member's record untouched and its bit unset.
    if (!ReadRecordPart({message.data(), message.size()}, part, &member.record))
        return;
    member.partsHeard |= 1u << part;
    const T_DRIVER_RECORD& record = member.record;
    // The sender is already in a race, so this is a changed tuning, as TellTuning sends it. It
    // goes to the racer and to the trucks at once.
    if (const auto racer = std::ranges::find(m_racers, sender, &T_RACER::id); racer != m_racers.end())
    {
        racer->record = record;
        return TuneNetworkTrucks();
    }
    if (member.partsHeard == ALL_PARTS)
        myprintf(3, "Received player %s : %s, %s with %s, %s, linearity %d, force gain %d", record.name.c_str(), record.category.c_str(),
                 record.car.c_str(), record.skin.c_str(), record.device.c_str(), record.linearity, record.forceGain);
}

void cLobby::HearStartPosition(uint32_t player, uint32_t position)
{
    // Looking up an unknown player in m_members would create an entry, and HearStart would make a
    // racer of it.
    if (m_session->Players().contains(player))
        m_members[player].startPosition = position;
    else
        myprintf(0, "Start position invalid network player");
}

void cLobby::HearStart(uint32_t seed)
{
    // Someone who withdrew just before the start stays out. A second start message is ignored as
    // well, since the first ends the waiting.
    if (!m_isWaiting)
        return;
    // The same seed on all machines gives them the same random numbers.
    SetRandomSeed(seed & 0xFFFF);
    m_isWaiting = false;
    // Copied, so the host's choices remain for the race even if the member is erased later.
    m_host      = m_members[m_session->GetHostNetID()].record;
    m_racers.clear();
    for (const auto& [id, member] : m_members)
        m_racers.push_back({member.record, id, member.startPosition, id == m_session->GetLocalNetID()});
    // Stable, so players with equal positions keep the order they have in m_members.
    std::ranges::stable_sort(m_racers, {}, &T_RACER::startPosition);
    m_news = News::AllReady;
}

// --- Waiting

bool cLobby::AreAllReady() const
{
    // Goes by the session's players, not by m_members: someone who has joined but said nothing has
    // no entry yet and must hold up the start.
    return std::ranges::all_of(m_session->Players(), [this](const auto& player)
    {
        const auto member = m_members.find(player.first);
        return member != m_members.end() && member->second.isReady && member->second.partsHeard == ALL_PARTS;
    });
}

// Only the host starts the race, and the others wait for its message. Whoever has waited 120
// seconds withdraws; if all are ready at that moment, the host still starts.
cLobby::News cLobby::FollowWait()
{
    if (m_session->IsHost() && AreAllReady())
        StartRace();
    else if (GetHostMilliseconds() - m_waitsSince >= PATIENCE)
    {
        Withdraw();
        return News::WaitedInVain;
    }
    return News::None;
}

// To be called regularly: the session's own Pump runs in here, and so does the watch over the
// waiting time. Each piece of news is handed out once.
cLobby::News cLobby::Pump()
{
    if (!m_session)
        return News::None;
    m_session->Pump();

    std::vector<uint32_t> listed;
    for (const T_FOUND_SESSION& found : m_session->FoundSessions())
        listed.push_back(found.id);
    // The new list is stored and the old one compared with it, so a session that appears or
    // vanishes is news, and an unchanged list isn't.
    if (std::exchange(m_listed, listed) != listed)
        m_news = std::max(m_news, News::Changed);
    if (m_session->State() == NetState::JoinFailed)
        m_news = News::JoinFailed;

    // Both ways back lead to the list of sessions. Search also ends the waiting, so FollowWait is
    // left out here.
    if (m_news == News::JoinFailed || m_news == News::SessionLost)
        Search();
    else if (m_isWaiting)
        m_news = std::max(m_news, FollowWait());
    return std::exchange(m_news, News::None);
}
}
