// The entries of the level records.
#include "game/players/records.h"

#include "game/game_base.h"

// Keeps two sorted lists for a level, times and scores, in which a driver has one entry for each
// combination of the keys that count. Results from races and from stored blocks alike pass through
// Game_StoreRecord, which refuses implausible ones, looks up the driver's competing entry,
// overwrites it only with something better and moves it up. The finders depend on that order,
// since they stop at the first fit. The functions lock players.records and call each other while
// holding it, so the semaphore must let its holder enter again.
constexpr uint32_t SHORTEST_TIME = 30001;       // milliseconds; less is a shortcut, not a lap
constexpr uint32_t HIGHEST_SCORE = 699999;

static T_GAME_PLAYERS& players = _GameBase.players;

// --- Levels

static void FreeEntry(t_Node* node)
{
    // Frees the texts but not the node. The lists get it as their callback, and the functions that
    // forget entries call it themselves before DelNode.
    auto* entry = static_cast<T_RECORD_ENTRY*>(node);
    FreeString(&entry->player);
    FreeString(&entry->car);
}

T_LEVEL_RECORD* Game_FindLevelRecord(const char* level)
{
    const cSemaphoreLock lock(&players.records);
    return static_cast<T_LEVEL_RECORD*>(FindNode(players.levelRecords.head, level));
}

T_LEVEL_RECORD* Game_FindOrAddLevelRecord(const char* level)
{
    // Held over both the search and the adding, so that two tasks can't add the same level twice.
    const cSemaphoreLock lock(&players.records);
    T_LEVEL_RECORD*      record = Game_FindLevelRecord(level);
    if (record || !(record = NewTailOf<T_LEVEL_RECORD>(&players.levelRecords, nullptr)))
        return record;
    record->name = AllocString(&record->level, level);
    InitList(&record->times, "BestTimes", FreeEntry, 0);
    InitList(&record->scores, "BestScores", FreeEntry, 0);
    return record;
}

void Game_EmptyLevelRecord(t_Node* node)
{
    auto* record = static_cast<T_LEVEL_RECORD*>(node);
    // Entries are created with the name of their record, so they go before the text that holds it.
    EmptyList(&record->times, sizeof(T_RECORD_ENTRY));
    EmptyList(&record->scores, sizeof(T_RECORD_ENTRY));
    FreeString(&record->level);
}

// --- Finding

static t_List* ListOf(T_LEVEL_RECORD* record, T_RECORD_KIND kind)
{
    return kind == RECORD_TIME ? &record->times : &record->scores;
}

static bool IsBetter(const T_RACE_RESULT& result, const T_RACE_RESULT& other, T_RECORD_KIND kind)
{
    // Strict on purpose: of two equal results neither is better, so a tie replaces nothing and
    // moves nothing.
    return kind == RECORD_TIME ? result.raceTime < other.raceTime : result.score > other.score;
}

static bool NameFits(const STRING& name, const char* wanted)
{
    return !wanted || CompareNoCase(TextOf(name), wanted) == 0;
}

static bool Fits(const T_RECORD_ENTRY* entry, const T_RECORD_QUERY& query)
{
    return NameFits(entry->player, query.player) && NameFits(entry->car, query.car) &&
           (!(query.keys & RECORD_KEY_MODE) || entry->result.mode == query.mode) &&
           (!(query.keys & RECORD_KEY_LEVEL) || entry->result.levelIndex == query.difficultyLevel) &&
           (!(query.keys & RECORD_KEY_LAPS) || entry->result.laps == query.laps);
}

// The lists are sorted: the first that fits is the best.
T_RECORD_ENTRY* Game_FindBestRecord(const T_RECORD_QUERY& query)
{
    // The result points into the list. It stays valid only while the caller holds the semaphore
    // himself, as this lock ends with the return.
    const cSemaphoreLock lock(&players.records);
    if (T_LEVEL_RECORD* record = Game_FindLevelRecord(query.level))
        for (T_RECORD_ENTRY* entry : NodesOf<T_RECORD_ENTRY>(*ListOf(record, query.kind)))
            if (Fits(entry, query))
                return entry;
    return nullptr;
}

T_RECORD_ENTRY* Game_FindPlayerScoreEntry(const char* level, const char* player, const char* car)
{
    // The fields left out are zero, so no key counts: the best score in whatever mode and
    // difficulty.
    if (level)
        return Game_FindBestRecord({level, player, car, RECORD_SCORE});

    const cSemaphoreLock lock(&players.records);
    T_RECORD_ENTRY*      best = nullptr;
    for (const T_LEVEL_RECORD* record : players.levelRecords)
    {
        // Calls itself with a level's name and so takes the short way above. Of equal scores the
        // one on the earlier level stays.
        T_RECORD_ENTRY* entry = Game_FindPlayerScoreEntry(record->name, player, car);
        if (entry && (!best || IsBetter(entry->result, best->result, RECORD_SCORE)))
            best = entry;
    }
    return best;
}

T_RECORD_ENTRY* Game_FindPlayerBestScore(const T_PLAYER* player)
{
    return Game_FindPlayerScoreEntry(nullptr, player->name, nullptr);
}

// --- Storing

// An entry only ever gets better. Among equal results the earlier stays in front.
static void MoveUp(t_List* list, T_RECORD_ENTRY* entry, T_RECORD_KIND kind)
{
    // Needs the new result in the entry already. With 60000, 62000 and 65000 in front, an entry
    // that now has 61000 passes two of them and goes in before 62000. Looking towards the head is
    // enough, because a result never gets worse.
    t_Node* place = entry;
    while (place != list->head && IsBetter(entry->result, static_cast<T_RECORD_ENTRY*>(place->pred)->result, kind))
        place = place->pred;
    if (place == entry)
        return;
    SubNode(entry);
    InsertNodeBefore(entry, place);
}

static bool IsPlausible(const T_RACE_RESULT& result, T_RECORD_KIND kind)
{
    // Entries read from files and blocks are tested here too, so an implausible one is dropped
    // while the rest of its block is taken.
    return kind == RECORD_TIME ? result.raceTime >= SHORTEST_TIME : result.score > 0 && result.score <= HIGHEST_SCORE;
}

T_RECORD_ENTRY* Game_StoreRecord(const T_RECORD_CANDIDATE& candidate, uint32_t keys, T_RECORD_KIND kind)
{
    const cSemaphoreLock lock(&players.records);
    const T_RACE_RESULT& result = candidate.result;
    T_LEVEL_RECORD*      record = IsPlausible(result, kind) ? Game_FindLevelRecord(candidate.level) : nullptr;
    if (!record)
        return nullptr;

    // The car isn't part of the query: a better result in another car replaces the driver's entry,
    // car included, instead of adding a second one.
    const T_RECORD_QUERY own{candidate.level, candidate.player, nullptr, kind, keys, result.mode, result.levelIndex, result.laps};
    T_RECORD_ENTRY*      entry = Game_FindBestRecord(own);
    if (entry && !IsBetter(result, entry->result, kind))
        return entry;
    // A new entry starts at the tail without a result; it is filled in below before MoveUp
    // compares it.
    if (!entry && !(entry = NewTailOf<T_RECORD_ENTRY>(ListOf(record, kind), record->name)))
        return nullptr;
    AllocString(&entry->player, candidate.player);
    AllocString(&entry->car, candidate.car);
    entry->result = result;
    entry->type   = RECORD_NEW;
    MoveUp(ListOf(record, kind), entry, kind);
    return entry;
}

T_RECORD_ENTRY* Game_StoreLapRecord(T_RECORD_CANDIDATE candidate)
{
    // The candidate is a copy, so the caller's lap count stays. Mode isn't a key here: a driver's
    // laps compete across modes.
    candidate.result.laps = 1;
    return Game_StoreRecord(candidate, RECORD_KEY_LAPS, RECORD_TIME);
}

T_RECORD_ENTRY* Game_StoreRaceRecord(const T_RECORD_CANDIDATE& candidate)
{
    // A race over 3 laps doesn't compete with one over 5, nor with one in another mode.
    return Game_StoreRecord(candidate, RECORD_KEY_MODE | RECORD_KEY_LAPS, RECORD_TIME);
}

T_RECORD_ENTRY* Game_StoreScoreRecord(const T_RECORD_CANDIDATE& candidate)
{
    return Game_StoreRecord(candidate, RECORD_KEY_MODE | RECORD_KEY_LEVEL, RECORD_SCORE);
}

// --- All entries of one driver

template <class Function>
static void ForEachEntryOf(const char* player, Function function)
{
    // Some of the functions passed in delete the entry they get, so the walk must know the next
    // node before it calls them.
    const cSemaphoreLock lock(&players.records);
    for (const T_LEVEL_RECORD* record : players.levelRecords)
        for (const t_List* list : {&record->times, &record->scores})
            for (T_RECORD_ENTRY* entry : NodesOf<T_RECORD_ENTRY>(*list))
                if (NameFits(entry->player, player))
                    function(entry);
}

void Game_MarkPlayerRecordsNew(const T_PLAYER* player)
{
    // Uploaded entries become new again as well, so the next block built with newOnly holds
    // everything he has.
    ForEachEntryOf(player->name, [](T_RECORD_ENTRY* entry) { entry->type = RECORD_NEW; });
}

void Game_RenameRecords(const char* player, const char* newName)
{
    // The order depends on results alone, so a new name needs no sorting.
    ForEachEntryOf(player, [=](T_RECORD_ENTRY* entry) { AllocString(&entry->player, newName); });
}

void Game_ForgetWorldRecords(const char* level, const char* player)
{
    ForEachEntryOf(player, [level](T_RECORD_ENTRY* entry) {
        if (entry->type != RECORD_OF_WORLD || (level && CompareNoCase(entry->name, level) != 0))
            return;
        FreeEntry(entry);
        DelNode(entry);
    });
}

void Game_ForgetPlayerRecords(T_PLAYER* player)
{
    ForEachEntryOf(player->name, [](T_RECORD_ENTRY* entry) {
        FreeEntry(entry);
        DelNode(entry);
    });
    // The state is set to read so that a later opening doesn't bring the forgotten entries back
    // from the file.
    Game_DropPlayerRecordFile(player->name);
    player->recordFile = RECORD_FILE_READ;
}
