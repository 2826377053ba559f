// The session's periods and time-outs, in milliseconds. Peers count on them: a member must ping well within the host's patience.
#pragma once

#include <cstdint>

constexpr int32_t EVENT_POLL_PERIOD      = 100;     // an answer or a trigger brings the next poll forward
constexpr int32_t PING_PERIOD            = 1000;
constexpr int32_t BROWSER_REFRESH_PERIOD = 5000;
constexpr int32_t REQUEST_PERIOD         = 700;     // until it is answered
constexpr int32_t TRAFFIC_PERIOD         = 1000;

constexpr int32_t ENUMERATION_TIME       = 2500;
constexpr int32_t RELAY_TIME             = 4000;
constexpr int32_t JOIN_TIMEOUT           = 10000;
constexpr int32_t CREATE_TIMEOUT         = 20000;
constexpr int32_t MEMBER_TIMEOUT         = 20000;   // the host has heard no ping
constexpr int32_t LISTING_TIMEOUT        = 22000;   // the master browser drops a race after 20 s of silence
constexpr int32_t HOST_TIMEOUT           = 10000;   // a client has got no event, not even the one that keeps it alive
constexpr int32_t PUMP_GAP_ALERT         = 5000;

// A second login this soon is a copy of the first: a joiner only begins anew after JOIN_TIMEOUT.
constexpr int32_t LOGIN_ECHO_TIME        = JOIN_TIMEOUT / 2;

// So long after the last newcomer every member must have been reached directly. The host has dropped the dead ones by then.
constexpr int32_t PEER_CHECK_DELAY       = MEMBER_TIMEOUT + 2 * PING_PERIOD;

// When nothing has come from a member's port for so long, he may have moved to another.
constexpr int32_t SILENCE                = 3 * PING_PERIOD;

constexpr int32_t EVENTS_TIME            = 10000;   // in which a member may send EVENTS_AT_ONCE
constexpr int32_t QUEUE_PATIENCE         = 20000;   // with members who are slow to fetch the others' events
