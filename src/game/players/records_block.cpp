// The records as bytes:
//
//     block   0, number of levels, version, size of the block; the levels; zeros up to that size
//     level   name, number of times, number of scores; the times; the scores
//     entry   player, car, race result
#include "exec/core/log.h"
#include "game/game_base.h"
#include "game/players/stored_text_internal.h"

// Turns the record lists into a block of bytes and back. Writing first chooses the entries and
// adds up the size they need, then fills a zeroed buffer of that size, with the semaphore held
// throughout because the choice consists of pointers into the lists. Reading first parses the
// whole block into copies of its own, so that a damaged one changes nothing, and then stores entry
// by entry through the functions for laps, races and scores. Restoring therefore merges: a better
// result already in the lists stays.
constexpr uint16_t BLOCK_VERSION = 9;

// Of a block's size, beside its texts and entries.
constexpr size_t ROOM_A_LEVEL = 120;
// The header takes 12 of these bytes, a level's two counts 8 of its 120. A block without levels is
// 10000 bytes, all but the header zero.
constexpr size_t ROOM_A_BLOCK = 10000;

// --- Writing

namespace {

struct T_WRITTEN_LEVEL
{
    const char*                  name;
    std::vector<T_RECORD_ENTRY*> times, scores;
};

}

static bool BelongsToBlock(const T_RECORD_ENTRY* entry, const T_PLAYER* player, bool newOnly)
{
    // For a player newOnly means RECORD_NEW alone; for the others it also lets RECORD_UPLOADED
    // through.
    if (player)
        return CompareNoCase(TextOf(entry->player), player->name) == 0 && (!newOnly || entry->type == RECORD_NEW);
    return !Game_IsLocalPlayerName(TextOf(entry->player)) && (!newOnly || entry->type != RECORD_OF_WORLD);
}

static std::vector<T_RECORD_ENTRY*> ChooseEntries(const t_List& list, const T_PLAYER* player, bool newOnly, size_t* size)
{
    std::vector<T_RECORD_ENTRY*> chosen;
    for (T_RECORD_ENTRY* entry : NodesOf<T_RECORD_ENTRY>(list))
        if (BelongsToBlock(entry, player, newOnly))
        {
            // The sum must cover the same three parts that WriteLevel writes for an entry. Whoever
            // adds a field there has to add its size here.
            chosen.push_back(entry);
            *size += StoredTextSize(TextOf(entry->player)) + StoredTextSize(TextOf(entry->car)) + RACE_RESULT_SIZE;
        }
    return chosen;
}

bool Game_HasRecords(const T_PLAYER* player)
{
    const cSemaphoreLock lock(&_GameBase.players.records);
    size_t               size = 0;
    for (const T_LEVEL_RECORD* record : _GameBase.players.levelRecords)
        for (const t_List* list : {&record->times, &record->scores})
            ChooseEntries(*list, player, false, &size);
    // The size serves as a test: a chosen entry adds at least its race result, so zero means that
    // none was chosen.
    return size > 0;
}

static void WriteLevel(cByteWriter* writer, const T_WRITTEN_LEVEL& level, bool isUpload)
{
    WriteStoredText(writer, level.name);
    writer->Write(uint32_t(level.times.size()));
    writer->Write(uint32_t(level.scores.size()));
    for (const auto* entries : {&level.times, &level.scores})
        for (T_RECORD_ENTRY* entry : *entries)
        {
            WriteStoredText(writer, TextOf(entry->player));
            WriteStoredText(writer, TextOf(entry->car));
            WriteRaceResultFields(writer, entry->result);
            // Marked when written into the block, not when the upload has succeeded.
            // Game_MarkPlayerRecordsNew turns the marks back.
            if (isUpload)
                entry->type = RECORD_UPLOADED;
        }
}

std::vector<uint8_t> Game_BuildRecordsBlock(const T_PLAYER* player, bool newOnly)
{
    const cSemaphoreLock         lock(&_GameBase.players.records);
    std::vector<T_WRITTEN_LEVEL> levels;
    size_t                       size = ROOM_A_BLOCK;
    for (const T_LEVEL_RECORD* record : _GameBase.players.levelRecords)
    {
        // A level without chosen entries is written too, with both counts zero.
        size += StoredTextSize(record->name) + ROOM_A_LEVEL;
        levels.push_back({record->name, ChooseEntries(record->times, player, newOnly, &size),
                          ChooseEntries(record->scores, player, newOnly, &size)});
    }

    std::vector<uint8_t> block(size);
    cByteWriter          writer(block.data(), size);
    writer.Write(uint32_t(0));
    writer.Write(uint16_t(levels.size()));
    writer.Write(BLOCK_VERSION);
    writer.Write(uint32_t(size));
    // Only a player's block with newOnly changes states; a save to disk, or a block of the others,
    // leaves them alone.
    for (const T_WRITTEN_LEVEL& level : levels)
        WriteLevel(&writer, level, player && newOnly);
    return block;
}

// --- Reading

namespace {

struct T_READ_ENTRY
{
    T_RECORD_KIND kind;
    std::string   player, car;
    T_RACE_RESULT result;
};

struct T_READ_LEVEL
{
    std::string               name;
    std::vector<T_READ_ENTRY> entries;
};

}

static T_READ_LEVEL ReadLevel(cByteReader* reader)
{
    T_READ_LEVEL   level{ReadStoredText(reader)};
    // Kept in 64 bits so that the sum of two 32-bit counts can't wrap: 4294967295 + 1 stays
    // 4294967296 instead of 0. A count that is far too high ends with the data, since the loop
    // also asks the reader.
    const uint64_t times  = reader->Read<uint32_t>();
    const uint64_t scores = reader->Read<uint32_t>();
    for (uint64_t i = 0; i < times + scores && reader->Good(); ++i)
    {
        const T_RECORD_KIND kind = i < times ? RECORD_TIME : RECORD_SCORE;
        // The braces matter: they guarantee evaluation from left to right, so player, car and
        // result are read in the order of the bytes. The arguments of an ordinary call have no
        // such order.
        level.entries.push_back({kind, ReadStoredText(reader), ReadStoredText(reader), ReadRaceResult(reader)});
    }
    return level;
}

static bool ReadBlock(cByteReader reader, std::vector<T_READ_LEVEL>* levels)
{
    reader.Skip(sizeof(uint32_t));
    const uint16_t count = reader.Read<uint16_t>();
    if (reader.Read<uint16_t>() != BLOCK_VERSION)
        return false;
    reader.Skip(sizeof(uint32_t));
    // A level without a name condemns the whole block, even if earlier levels were fine; the
    // caller then discards what was read.
    while (levels->size() < count && reader.Good())
        if (levels->emplace_back(ReadLevel(&reader)).name.empty())
            return false;
    return reader.Good();
}

static T_RECORD_ENTRY* StoreEntry(const char* level, const T_READ_ENTRY& read)
{
    const T_RECORD_CANDIDATE candidate{level, read.player.c_str(), read.car.c_str(), read.result};
    if (read.kind == RECORD_SCORE)
        return Game_StoreScoreRecord(candidate);
    // The block doesn't say whether a time is a lap or a race; the lap count decides. One with 1
    // lap competes in any mode, one with 3 only within its own.
    return read.result.laps == 1 ? Game_StoreLapRecord(candidate) : Game_StoreRaceRecord(candidate);
}

bool RestoreRecordsFromConfig(std::span<const uint8_t> block, bool skipLocalPlayers, const T_PLAYER* player, bool world)
{
    std::vector<T_READ_LEVEL> levels;
    if (!ReadBlock({block.data(), block.size()}, &levels))
        return false;

    const auto isWanted = [=](const char* name) {
        return player ? CompareNoCase(name, player->name) == 0 : !skipLocalPlayers || !Game_IsLocalPlayerName(name);
    };
    // Taken after parsing, so other tasks wait only for the storing, and they see the block's
    // entries all at once.
    const cSemaphoreLock lock(&_GameBase.players.records);
    for (const T_READ_LEVEL& level : levels)
    {
        // Storing gives null for a level without a record, so the record has to exist first. It is
        // added even when none of the entries is wanted.
        Game_FindOrAddLevelRecord(level.name.c_str());
        myprintf(3, " - Reading record on event %s", level.name.c_str());
        for (const T_READ_ENTRY& read : level.entries)
        {
            myprintf(3, " --- player, Vehicle, level %s", read.player.c_str());
            T_RECORD_ENTRY* entry = isWanted(read.player.c_str()) ? StoreEntry(level.name.c_str(), read) : nullptr;
            // Storing leaves a new or bettered entry as RECORD_NEW, so the mark for the world has
            // to come after it.
            if (entry && world)
                entry->type = RECORD_OF_WORLD;
        }
    }
    return true;
}
