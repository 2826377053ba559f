/*
 * Writes a document's entry to a byte record and reads it back in the same order: sizes, counts
 * and look first, then the two texts and the selected places. Both sides need the same withSun,
 * since nothing in the entry tells whether those fields are there.
 */
#include "tools/script_editor/document_entry.h"

void WriteDocumentEntry(cRecordWriter& record, const T_DOCUMENT_ENTRY& entry, bool withSun)
{
    const T_DOCUMENT_LOOK& look = entry.look;
    // Counts the closing zero: "a.ini" takes 6 bytes, an empty text none.
    const auto             sizeOf = [](const std::string& text) { return static_cast<uint32_t>(text.empty() ? 0 : text.size() + 1); };
    // The two zero words fill places that the reader skips.
    for (const uint32_t word : {0u, sizeOf(entry.path), 0u, sizeOf(look.picture), look.colour, look.sections})
        record.Write(word);
    for (const uint16_t word : {static_cast<uint16_t>(entry.selected.size()), look.pane, entry.number, entry.current})
        record.Write(word);
    if (withSun)
    {
        record.Write(look.sunX);
        record.Write(look.sunY);
        record.Write(uint32_t{look.showsEditInfo});
    }
    record.Write(entry.path.c_str(), sizeOf(entry.path));
    record.Write(look.picture.c_str(), sizeOf(look.picture));
    for (const uint32_t place : entry.selected)
        record.Write(place);
}

T_DOCUMENT_ENTRY ReadDocumentEntry(cByteReader& record, bool withSun)
{
    T_DOCUMENT_ENTRY entry = {};
    T_DOCUMENT_LOOK& look = entry.look;
    record.Skip(4);
    const uint32_t pathSize = record.Read<uint32_t>();
    record.Skip(4);
    const uint32_t pictureSize = record.Read<uint32_t>();
    look.colour = record.Read<uint32_t>();
    look.sections = record.Read<uint32_t>();
    // Makes room by the stored count; the loop at the end fills it.
    entry.selected.resize(record.Read<uint16_t>());
    look.pane = record.Read<uint16_t>();
    entry.number = record.Read<uint16_t>();
    entry.current = record.Read<uint16_t>();
    if (withSun)
    {
        look.sunX = record.Read<int16_t>();
        look.sunY = record.Read<int16_t>();
        // The low byte alone decides.
        look.showsEditInfo = record.Read<uint32_t>() & 0xFF;
    }
    entry.path = ReadTextField(record, pathSize);
    look.picture = ReadTextField(record, pictureSize);
    for (uint32_t& place : entry.selected)
        place = record.Read<uint32_t>();
    return entry;
}
