// What the machines of a lobby tell each other of their players: a record in four parts, a message each. The parts keep room for
// pointers, lists and bindings. Those mean nothing elsewhere, so they are sent as zeros and never read.
#pragma once

#include <optional>

#include "exec/core/bytes.h"
#include "plugins/zell/store.h"
#include "tools/frame/record.h"

struct T_PLAYER;

namespace zell
{
constexpr size_t   MESSAGE_HEADER = 16;     // bytes; three words and a free one
constexpr uint32_t RECORD_PARTS   = 4;

struct T_DRIVER_RECORD
{
    T_CHOICES   choices;            // the host's are the rules of the race
    std::string name, category, device, car, skin;
    T_TUNING    tuning;             // of that truck
    int32_t     linearity = 0;      // of that device, as the next
    int32_t     forceGain = 0;
};

T_DRIVER_RECORD DescribeDriver(const T_PLAYER* player);

// Adds a part to the message, behind its header. False when its texts are too long to be sent.
bool WriteRecordPart(cRecordWriter* message, const T_DRIVER_RECORD& record, uint32_t part);

// False, and nothing changed, for a part that is cut short or says what no player can choose.
bool ReadRecordPart(cByteReader message, uint32_t part, T_DRIVER_RECORD* record);
}
