// Whether a drone is there: its file server hands out a text with its version.
#include <cstdio>
#include <string>
#include <string_view>

#include "host/net/tcp_connection.h"
#include "network/drone/drone_link.h"

namespace
{
// The limit holds for each single connect, send and receive, not for the whole probe.
constexpr uint32_t PATIENCE    = 1000;      // milliseconds
constexpr size_t   MOST_BYTES  = 1024;

// All the commands leave in one piece, without waiting for the answers between them.
constexpr std::string_view REQUEST      = "USER anonymous\r\nCWD /\r\nPWD\r\nTYPE A\r\nPASV\r\nRETR version.txt\r\n";
constexpr std::string_view PASSIVE_LINE = "\r\n227 PASV ok (";

// False on a timeout, a closed connection or a full text. The size left is tested first, so that
// no more than MOST_BYTES ever gather.
bool ReceiveMore(cTcpConnection* connection, std::string* text)
{
    char          piece[MOST_BYTES];
    const int32_t length = text->size() < MOST_BYTES ? connection->Receive(piece, MOST_BYTES - text->size(), PATIENCE) : 0;
    if (length > 0)
        text->append(piece, size_t(length));
    return length > 0;
}

// The answers to the single commands come one by one.
T_DRONE_PROBE ReadDataPort(cTcpConnection* control, uint16_t* port)
{
    std::string answer;
    size_t      line = std::string::npos;
    // In the first round line is still npos, where find matches nothing, so reading starts. It
    // ends once a bracket closes after PASSIVE_LINE, however the answers were cut up.
    while (answer.find(')', line) == std::string::npos && ReceiveMore(control, &answer))
        line = answer.find(PASSIVE_LINE);
    if (line == std::string::npos)
        return answer.empty() ? DRONE_PROBE_NO_ANSWER : DRONE_PROBE_NO_PASSIVE;

    unsigned high = 0, low = 0;
    // The address is skipped, as the data connection goes to the known one. An answer ending in
    // 21,179 gives 21 * 256 + 179 = 5555.
    if (sscanf(answer.c_str() + line + PASSIVE_LINE.size(), "%*3u,%*3u,%*3u,%*3u,%3u,%3u)", &high, &low) != 2 || high > 0xFF || low > 0xFF)
        return DRONE_PROBE_BAD_PASSIVE;
    *port = uint16_t(high << 8 | low);
    return DRONE_PROBE_OK;
}
}

T_DRONE_PROBE DroneVersionProbe()
{
    const uint32_t address = ResolveHostAddress(DroneAddress.host);
    cTcpConnection control, data;
    if (address == ADDRESS_NONE)
        return DRONE_PROBE_UNKNOWN_HOST;
    if (!control.Connect(address, DroneAddress.versionPort, PATIENCE))
        return DRONE_PROBE_REFUSED;
    if (!control.Send(REQUEST.data(), REQUEST.size(), PATIENCE))
        return DRONE_PROBE_NO_ANSWER;

    uint16_t dataPort = 0;
    // DRONE_PROBE_OK is 0, so only failures enter the branch.
    if (const T_DRONE_PROBE failure = ReadDataPort(&control, &dataPort))
        return failure;
    if (!data.Connect(address, dataPort, PATIENCE))
        return DRONE_PROBE_DATA_REFUSED;

    std::string version;
    ReceiveMore(&data, &version);
    printf("Drone version %s detected ... press <Enter> to start the application.\n", version.c_str());
    return DRONE_PROBE_OK;
}
