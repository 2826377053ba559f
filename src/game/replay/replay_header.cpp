/*
 * Describes the race that runs for a replay file, and turns that description into bytes and back.
 * Game_DescribeRace gathers it, Game_BuildReplayPlayerData writes it in blocks, and
 * Game_ReadReplayHeader takes the blocks apart and joins their drivers. Numbers lie at fixed
 * offsets, while texts follow each other behind them, so writer and reader must go through the
 * texts in the same order. Sizes, counts, kinds and rules from the file are checked, and one
 * failure means no header at all.
 */
#include "game/replay/replay_header.h"

#include <algorithm>

#include "exec/core/bytes.h"
#include "game/game_base.h"
#include "game/level/car_snapshot.h"
#include "vehicles/world_cars.h"

// --- The race that runs

static uint32_t RaceTimeOfLocalPlayer()
{
    const std::vector<T_STANDING> standings = Game_GetRaceStandings();
    const auto                    own = std::ranges::find(standings, Game_LocalPlayer(), &T_STANDING::player);
    // 0 says that there is no result; Game_LoadGhost turns down a file with it.
    return own == standings.end() ? 0 : own->raceTime;
}

// The car must have a player; Game_DescribeRace leaves out those without.
static T_REPLAY_DRIVER DescribeDriver(const cCar* car)
{
    const T_PLAYER* player = car->player;
    const auto      snapshot = Game_GetSnapshot(player);
    return {
        .name = player->name,
        .car = TextOf(player->objConfig->car),
        .skin = TextOf(player->objConfig->skin),
        .plate = player->plate,
        .deviceLevel = player->deviceConfig ? player->deviceConfig->level : uint16_t{0},
        .kind = car->device.playerKind,
        .startPosition = player->startPosition,
        .snapshot = {snapshot.begin(), snapshot.end()},
    };
}

T_REPLAY_HEADER Game_DescribeRace()
{
    const T_XGAME_HANDLER* view = _GameBase.views.handlers[0];
    T_REPLAY_HEADER        header = {
        .categoryId = _GameBase.race.setup.categoryId,
        .level = TextOf(_GameBase.level.name),
        .camera = view && view->record ? view->record->object->name : "",
        .rules = GetRaceRules(),
        .startFrame = _GameBase.race.startFrame,
        .raceTime = RaceTimeOfLocalPlayer(),
    };
    // The order matters: Game_LoadGhost takes a driver's place in this list as the number of his
    // object in the replay.
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        if (car->player)
            header.drivers.push_back(DescribeDriver(car));
    return header;
}

// --- The stored form: a fixed part that is mostly zeros, then the texts. It has room for 16 drivers. With traffic there are more: each
// further 16 have such a block of their own behind it.

enum T_HEADER_OFFSET : uint32_t
{
    AT_SNAPSHOTS      = 500,            // of the first driver; each lies in a record of PLAYER_RECORD_SIZE, as the next
    AT_PLATES         = AT_SNAPSHOTS + SNAPSHOT_SIZE,
    // The tables join here: 16 records of 3492 bytes end at 55872, and 16 of 64 bytes behind them
    // end at 56896, where the car sizes begin.
    AT_SKIN_SIZES     = 55872 + 28,     // of the first driver; each lies in a record of SKIN_RECORD_SIZE
    AT_CAR_SIZES      = 56896,          // 16 x 32 bits, as the next; the terminator counts
    AT_NAME_SIZES     = 56960,
    AT_DEVICE_LEVELS  = 57088,          // 16 x 16 bits
    AT_TOTAL_SIZE     = 57136,
    AT_CATEGORY       = 57140,
    AT_PLAYER_COUNT   = 57144,
    AT_COMPUTER_COUNT = 57146,
    AT_KINDS          = 57148,          // 16 x 8 bits, as the next
    AT_START_PLACES   = 57164,
    AT_RULES          = 57180,          // then the start frame and the race time
    AT_TEXTS          = 81724,          // name, car and skin of each driver; the level; the camera
};
static constexpr uint32_t PLAYER_RECORD_SIZE = 3492, SKIN_RECORD_SIZE = 64;

// One list serves both directions, so they can't differ in order. The fields lie without gaps, and
// a new one in the middle would shift those behind it in files that exist. The header is const
// when writing and not when reading.
template <class T_HEADER, class T_FUNCTION>
static void ForEachSetting(T_HEADER& header, T_FUNCTION function)
{
    const auto each = [&](auto&... fields) { (function(fields), ...); };
    auto&      rules = header.rules;
    each(rules.mode, rules.stage, rules.laps, rules.difficulty, rules.raceOptions, rules.autoRespawn, rules.checkpointRacing,
         header.startFrame, header.raceTime);
}

// --- Writing

template <class T>
static void Put(std::vector<uint8_t>* block, size_t offset, T value)
{
    cByteWriter(block->data() + offset, sizeof value).Write(value);
}

// The size counts the terminator: "Bob" adds four bytes and gives 4.
static uint32_t AppendText(std::vector<uint8_t>* block, const std::string& text)
{
    block->insert(block->end(), text.c_str(), text.c_str() + text.size() + 1);
    return static_cast<uint32_t>(text.size() + 1);
}

static void WriteDriver(std::vector<uint8_t>* block, size_t index, const T_REPLAY_DRIVER& driver)
{
    // Appending can move the block's storage. Put is given the vector and asks for its data only
    // after the text is in, so it writes to the right place.
    Put(block, AT_NAME_SIZES + index * sizeof(uint32_t), AppendText(block, driver.name));
    Put(block, AT_CAR_SIZES + index * sizeof(uint32_t), AppendText(block, driver.car));
    Put(block, AT_SKIN_SIZES + index * SKIN_RECORD_SIZE, AppendText(block, driver.skin));
    Put(block, AT_DEVICE_LEVELS + index * sizeof(uint16_t), driver.deviceLevel);
    Put(block, AT_KINDS + index, static_cast<uint8_t>(driver.kind));
    Put(block, AT_START_PLACES + index, driver.startPosition);
    std::ranges::copy(driver.plate, block->begin() + static_cast<ptrdiff_t>(AT_PLATES + index * PLAYER_RECORD_SIZE));
    // An empty snapshot leaves the block's zeros, which the reader takes for none.
    std::ranges::copy(driver.snapshot, block->begin() + static_cast<ptrdiff_t>(AT_SNAPSHOTS + index * PLAYER_RECORD_SIZE));
}

// Takes at most 16 drivers, or their entries would run into the next table.
static std::vector<uint8_t> BuildBlock(const T_REPLAY_HEADER& header, std::span<const T_REPLAY_DRIVER> drivers)
{
    std::vector<uint8_t> block(AT_TEXTS);
    for (size_t index = 0; index < drivers.size(); ++index)
        WriteDriver(&block, index, drivers[index]);
    // Each block repeats the level, the camera and the settings, so it can be read by itself.
    AppendText(&block, header.level);
    AppendText(&block, header.camera);

    const auto computers = static_cast<uint16_t>(std::ranges::count(drivers, PLAYER_COMPUTER, &T_REPLAY_DRIVER::kind));
    // Only now, with the last text in place, is the size final.
    Put(&block, AT_TOTAL_SIZE, static_cast<uint32_t>(block.size()));
    Put(&block, AT_CATEGORY, header.categoryId);
    Put(&block, AT_PLAYER_COUNT, static_cast<uint16_t>(drivers.size() - computers));
    Put(&block, AT_COMPUTER_COUNT, computers);
    cByteWriter settings(block.data() + AT_RULES, AT_TEXTS - AT_RULES);
    ForEachSetting(header, [&](auto field) { settings.Write(field); });
    return block;
}

std::vector<uint8_t> Game_BuildReplayPlayerData(const T_REPLAY_HEADER& header)
{
    const std::span      drivers = header.drivers;
    std::vector<uint8_t> blocks;
    // With 16 to a block, 20 drivers make blocks of 16 and 4. No drivers make no bytes, which the
    // reader refuses.
    for (size_t first = 0; first < drivers.size(); first += MAX_RACERS)
    {
        const std::vector<uint8_t> block = BuildBlock(header, drivers.subspan(first, std::min<size_t>(drivers.size() - first, MAX_RACERS)));
        blocks.insert(blocks.end(), block.begin(), block.end());
    }
    return blocks;
}

// --- Reading

namespace
{

class cHeaderReader
{
public:
    // The block must hold at least AT_TEXTS bytes; ReadBlock sees to that before it makes a
    // reader.
    explicit cHeaderReader(std::span<const uint8_t> block) : m_fields(block.data(), AT_TEXTS), m_texts(block.subspan(AT_TEXTS)) {}

    template <class T>
    T At(size_t offset)
    {
        // Seeks each time, so numbers can be read in any order, unlike the texts.
        m_fields.Seek(offset);
        return m_fields.Read<T>();
    }

    // Empty when there is none: older files have zeros there.
    std::vector<uint8_t> Snapshot(size_t offset)
    {
        std::vector<uint8_t> pixels(SNAPSHOT_SIZE);
        m_fields.Seek(offset);
        m_fields.Read(pixels.data(), pixels.size());
        return std::ranges::count(pixels, 0) == SNAPSHOT_SIZE ? std::vector<uint8_t>() : pixels;
    }

    std::string Plate(size_t offset)
    {
        // One byte less than the array is read, so the text ends even if the file has no
        // terminator there.
        char text[PLATE_SIZE] = {};
        m_fields.Seek(offset);
        m_fields.Read(text, PLATE_SIZE - 1);
        return text;
    }

    // The next text, which must end within so many bytes.
    std::string Text(size_t size)
    {
        // The size comes from the file, so it is cut to what is left. A size of 0 finds no
        // terminator and fails as well.
        const auto text = m_texts.first(std::min(size, m_texts.size()));
        const auto end = std::ranges::find(text, 0);
        // Once false it stays so: the caller can read everything and ask Good() at the end.
        m_isGood = m_isGood && size <= m_texts.size() && end != text.end() && end - text.begin() <= LONGEST_NAME;
        // Goes on by the stored size, not from the terminator that was found.
        m_texts = m_texts.subspan(text.size());
        return {text.begin(), end};
    }

    // The same for one whose size isn't stored.
    std::string Text() { return Text(static_cast<size_t>(std::ranges::find(m_texts, 0) - m_texts.begin()) + 1); }

    bool Good() const { return m_isGood; }

private:
    static constexpr ptrdiff_t LONGEST_NAME = 255;

    cByteReader              m_fields;
    std::span<const uint8_t> m_texts;
    bool                     m_isGood = true;
};

}

// Braces evaluate their parts from left to right, so the three texts are taken in the order in
// which WriteDriver appended them.
static T_REPLAY_DRIVER ReadDriver(cHeaderReader* reader, size_t index)
{
    return {
        .name = reader->Text(reader->At<uint32_t>(AT_NAME_SIZES + index * sizeof(uint32_t))),
        .car = reader->Text(reader->At<uint32_t>(AT_CAR_SIZES + index * sizeof(uint32_t))),
        .skin = reader->Text(reader->At<uint32_t>(AT_SKIN_SIZES + index * SKIN_RECORD_SIZE)),
        .plate = reader->Plate(AT_PLATES + index * PLAYER_RECORD_SIZE),
        .deviceLevel = reader->At<uint16_t>(AT_DEVICE_LEVELS + index * sizeof(uint16_t)),
        .kind = static_cast<T_PLAYER_KIND>(reader->At<uint8_t>(AT_KINDS + index)),
        .startPosition = reader->At<uint8_t>(AT_START_PLACES + index),
        .snapshot = reader->Snapshot(AT_SNAPSHOTS + index * PLAYER_RECORD_SIZE),
    };
}

// The kind was cast from a raw byte and may be no value of the enum, or one that no stored driver
// can have, such as PLAYER_GHOST.
static bool IsPossible(const T_REPLAY_DRIVER& driver)
{
    return driver.kind == PLAYER_LOCAL || driver.kind == PLAYER_NETWORK || driver.kind == PLAYER_COMPUTER;
}

// A replay can't be of the replay mode itself, and a race needs a lap.
static bool IsPossible(const T_RACE_RULES& rules)
{
    return rules.mode < GAME_MODES && rules.mode != GAME_MODE_REPLAY && rules.stage <= STAGE_RACE && rules.laps > 0 &&
           rules.difficulty <= 100;
}

// Takes it from the front.
static std::optional<T_REPLAY_HEADER> ReadBlock(std::span<const uint8_t>* blocks)
{
    // Too few bytes for the fixed part count as size 0, which the next test refuses.
    const uint32_t size = blocks->size() < AT_TEXTS ? 0 : cHeaderReader(*blocks).At<uint32_t>(AT_TOTAL_SIZE);
    if (size < AT_TEXTS || size > blocks->size())
        return {};
    cHeaderReader  reader(blocks->first(size));
    const uint32_t count = reader.At<uint16_t>(AT_PLAYER_COUNT) + reader.At<uint16_t>(AT_COMPUTER_COUNT);
    *blocks = blocks->subspan(size);
    // Keeps the index at 15 or below, inside the tables of the fixed part.
    if (count == 0 || count > MAX_RACERS)
        return {};

    T_REPLAY_HEADER header = {.categoryId = reader.At<uint32_t>(AT_CATEGORY)};
    for (size_t index = 0; index < count; ++index)
        header.drivers.push_back(ReadDriver(&reader, index));
    header.level = reader.Text();
    header.camera = reader.Text();
    size_t offset = AT_RULES;
    ForEachSetting(header, [&]<class T>(T& field)
    {
        // A bool is read as a byte, since the file may hold something other than 0 or 1; any other
        // number becomes true. The step is the field's own size, as the writer packs them.
        field = static_cast<T>(reader.At<std::conditional_t<std::is_same_v<T, bool>, uint8_t, T>>(offset));
        offset += sizeof(T);
    });

    const bool isSound = reader.Good() && IsPossible(header.rules) &&
                         std::ranges::all_of(header.drivers, [](const T_REPLAY_DRIVER& driver) { return IsPossible(driver); });
    return isSound ? std::optional(std::move(header)) : std::nullopt;
}

std::optional<T_REPLAY_HEADER> Game_ReadReplayHeader(std::span<const uint8_t> blocks)
{
    std::optional<T_REPLAY_HEADER> header = ReadBlock(&blocks);
    // Ends in any case, because a good block takes at least AT_TEXTS bytes off the front. Later
    // blocks only add their drivers; level, camera and rules are those of the first. Bytes left
    // over that form no block spoil the whole header.
    while (header && !blocks.empty())
    {
        const std::optional<T_REPLAY_HEADER> more = ReadBlock(&blocks);
        if (!more)
            return {};
        header->drivers.insert(header->drivers.end(), more->drivers.begin(), more->drivers.end());
    }
    return header;
}
