// What an editor keeps of an open script from one session to the next.
#pragma once

#include "tools/frame/record.h"

enum T_PANE_FLAGS : uint16_t
{
    PANE_SMALL    = 0x1,
    PANE_ON_RIGHT = 0x2,
};

// How a document is shown.
struct T_DOCUMENT_LOOK
{
    std::string picture = {};           // behind the preview; empty: the colour
    uint32_t    colour;
    uint32_t    sections;               // bit n: section n of the pane is open
    uint16_t    pane = 0;               // T_PANE_FLAGS
    int16_t     sunX = 4, sunY = 4;     // these three: of lens flares; pixels in the preview
    bool        showsEditInfo = true;
};

struct T_DOCUMENT_ENTRY
{
    std::string           path;
    T_DOCUMENT_LOOK       look;
    uint16_t              number;       // of its window in the tool setup
    uint16_t              current;      // places in its list, as the next
    std::vector<uint32_t> selected;
};

void             WriteDocumentEntry(cRecordWriter& record, const T_DOCUMENT_ENTRY& entry, bool withSun);
T_DOCUMENT_ENTRY ReadDocumentEntry(cByteReader& record, bool withSun);      // a damaged one leaves the reader bad
