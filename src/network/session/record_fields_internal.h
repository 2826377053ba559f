// The two directions in which a record's one list of fields is walked, so that writer and reader can't drift apart.
#pragma once

#include <algorithm>
#include <iterator>

#include "network/message/net_object.h"

struct T_FIELD_WRITER
{
    CNetObject* object;

    void operator()(uint8_t value) const { object->WriteU8(value); }
    void operator()(uint16_t value) const { object->WriteU16(value); }
    void operator()(uint32_t value) const { object->WriteU32(value); }
    void operator()(int32_t value) const { object->WriteU32(uint32_t(value)); }
    void operator()(const T_SHA1& digest) const { object->WriteDigest(digest); }
    void operator()(const char* text) const { object->WriteString(text); }
};

struct T_FIELD_READER
{
    CNetObject* object;

    void operator()(uint8_t& value) const { value = object->ReadU8(); }
    void operator()(uint16_t& value) const { value = object->ReadU16(); }
    void operator()(uint32_t& value) const { value = object->ReadU32(); }
    void operator()(int32_t& value) const { value = int32_t(object->ReadU32()); }
    void operator()(T_SHA1& digest) const { digest = object->ReadDigest(); }

    // On one line, whatever the sender has written: such names stand in lists and logs.
    template <size_t SIZE>
    void operator()(char (&text)[SIZE]) const
    {
        object->ReadString(text);
        const auto isControl = [](char byte) { return (byte > 0 && byte < ' ') || byte == 0x7F; };
        std::fill(std::remove_if(text, std::end(text), isControl), std::end(text), 0);
    }
};
