// A shortcut's file: the resource header, a record of 64 bytes with the sizes of four texts, and those texts.
#include "exec/exec.h"
#include "host/files/files.h"
#include "tools/finder/objects.h"
#include "tools/frame/record.h"

constexpr uint32_t SHORTCUT_TAG = 0x45454545;       // "EEEE"
constexpr uint32_t RECORD_SIZE  = 64;
constexpr size_t   NODE_SIZE    = 24;               // in front of the record's own fields
constexpr size_t   POINTER_SIZE = 4;
constexpr uint64_t LARGEST_FILE = 0x10000;

// The record lists the texts in one order, and they follow in another.
constexpr std::string T_SHORTCUT::* SIZES[] = {&T_SHORTCUT::name, &T_SHORTCUT::folder, &T_SHORTCUT::secondText, &T_SHORTCUT::iconBank};
constexpr size_t                    TEXTS[] = {0, 2, 1, 3};

std::optional<T_SHORTCUT> FinderReadShortcut(const std::string& path)
{
    // A pipe has no size, and to open it would block.
    const uint64_t       size = XGetFileSize(path.c_str());
    std::vector<uint8_t> bytes;
    if (size < RESOURCE_HEADER_SIZE || size > LARGEST_FILE || !ReadWholeFile(path.c_str(), &bytes) || bytes.size() != size)
        return {};
    const T_RESOURCE_HEADER header = ParseResourceHeader(bytes.data());
    if (header.tag != SHORTCUT_TAG || header.type != RESOURCE_FINDER_OBJECT || header.version != 0)
        return {};

    cByteReader reader(bytes.data(), bytes.size());
    reader.Skip(RESOURCE_HEADER_SIZE + NODE_SIZE);
    uint32_t sizes[std::size(SIZES)];
    for (uint32_t& textSize : sizes)
    {
        reader.Skip(POINTER_SIZE);
        textSize = reader.Read<uint32_t>();
    }
    T_SHORTCUT shortcut;
    for (uint16_t* word : {&shortcut.icon, &shortcut.flags, &shortcut.kind})
        *word = reader.Read<uint16_t>();
    reader.Seek(RESOURCE_HEADER_SIZE + RECORD_SIZE);
    for (const size_t text : TEXTS)
        shortcut.*SIZES[text] = ReadTextField(reader, sizes[text]);
    return reader.Good() ? std::optional(shortcut) : std::nullopt;
}

bool FinderWriteShortcut(const std::string& path, const T_SHORTCUT& shortcut)
{
    cRecordWriter body;
    body.Zeros(NODE_SIZE);
    for (const auto text : SIZES)
    {
        body.Zeros(POINTER_SIZE);
        body.Write(static_cast<uint32_t>((shortcut.*text).size() + 1));
    }
    for (const uint16_t word : {shortcut.icon, shortcut.flags, shortcut.kind, uint16_t{0}})
        body.Write(word);
    for (const size_t text : TEXTS)
        body.Write((shortcut.*SIZES[text]).c_str(), (shortcut.*SIZES[text]).size() + 1);

    cRecordWriter file;
    file.Write(SHORTCUT_TAG);
    file.Write(uint16_t{RESOURCE_FINDER_OBJECT});
    file.Write(uint16_t{0});
    file.Write(RESOURCE_HEADER_SIZE + body.Size());
    file.Write(body.Data(), body.Size());
    if (SaveFile(path.c_str(), file.Data(), file.Size()) == FILE_OK)
        return true;
    myprintf(0, "Could not create shortcut %s", shortcut.name.c_str());
    return false;
}
