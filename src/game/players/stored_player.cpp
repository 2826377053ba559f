/*
 * Turns a player into a stream of bytes and back. The Visit functions fix the order of the numbers
 * for both directions, while the order of texts and lists is spelled out in WritePlayer and again
 * in ReadPlayer, so these two must change together. One writing pass serves to write, to measure
 * or to collect the present choices by address. Reading consumes each entry in full even if the
 * game can't use it, brings numbers into range, and gives the player up at the end if the form or
 * his category won't do.
 */
#include "game/players/stored_player.h"

#include <algorithm>
#include <bit>

#include "game/game_base.h"
#include "game/players/run_choices.h"
#include "game/players/stored_text_internal.h"
#include "game/skin/skin_set.h"
#include "vision/render/environment_map.h"
#include "vision/render/shadow_map.h"

// Both directions count it from the end of the player's name, so the texts behind it are found
// however many numbers are in use.
constexpr size_t FIXED_SIZE = 3172;     // the numbers, then zeros

// --- The numbers. Each of these functions names its record's in their stored order, for reading and for writing. A new number of a player
// goes behind the last, where older files have a 0; the other two records have no room for one.

template <class Player, class Visit>
static void VisitPlayer(Player& player, Visit visit)
{
    auto& helps    = player.helps;
    auto& graphics = player.graphics;
    visit(player.plate, player.computerDrivers, player.localPlayers, player.mode, player.laps, player.account, player.country,
          player.networkRace, player.difficulty, player.rounds, player.playerNumber, player.options, player.categoryId,
          player.date.year, player.date.month, player.date.day, player.musicVolume, player.soundVolume, player.engineVolume, player.reverb);
    visit(helps.automaticGearbox, helps.automaticClutch, helps.abs, helps.asr, helps.esp, helps.asc);
    visit(graphics.particles, graphics.tyreMarks, graphics.lodBias, graphics.interiorLodBias, graphics.shadowSize, graphics.textureSize,
          graphics.environmentSize, graphics.environmentMode, graphics.shadowMode, graphics.sceneLodBias);
    // Position is the format: moving these graphics values up to the others would shift what is
    // read from players already stored.
    visit(player.miles, graphics.anisotropy, graphics.flags, player.totalPoints, player.deviceChosen, graphics.brightness);
}

static_assert(GAME_MODES <= TROPHY_MODES, "The file has no room for the trophies of more modes");

// Serves a category's unclaimed results and a career part alike, which lets both share one stored
// list.
template <class Career, class Visit>
static void VisitCareer(Career& career, Visit visit)
{
    visit(career.trophies, career.racesEntered, career.racesWon, career.rating, career.form);
}

template <class Config, class Visit>
static void VisitDeviceConfig(Config& config, Visit visit)
{
    auto& forces = config.forces;
    visit(config.level, forces.level, forces.dampingGain, forces.springGain, forces.constantForceGain, forces.vibrationGain);
}

// --- Writing

namespace {

// Without a writer it only measures.
struct T_PLAYER_WRITER
{
    void Bytes(const void* bytes, size_t length)
    {
        size += length;
        if (writer)
            writer->Write(bytes, length);
    }
    std::string Choice(const void* place, std::string_view value)
    {
        // Collects the value as it stands now, before Game_ChoiceToStore may replace it with the
        // one kept from before the run.
        if (choices)
            choices->emplace(place, value);
        return Game_ChoiceToStore(place, value);
    }

    // Those of the record are his choices; a count has no place there.
    template <class T>
    void Number(T&& number)
    {
        // A named field arrives as an lvalue and its address serves as the key; a computed count
        // is a temporary, whose address would mean nothing later. An array such as plate goes as
        // one block.
        if constexpr (std::is_lvalue_reference_v<T>)
            Bytes(Choice(&number, {reinterpret_cast<const char*>(&number), sizeof(number)}).data(), sizeof(number));
        else
            Bytes(&number, sizeof(number));
    }
    void Numbers(auto&&... numbers) { (Number(std::forward<decltype(numbers)>(numbers)), ...); }
    void Text(const STRING& text) { Text(Choice(&text, TextOf(text)).c_str()); }
    void Text(const char* text)
    {
        size += StoredTextSize(text);
        if (writer)
            WriteStoredText(writer, text);
    }
    template <class Node>
    void List(const t_List& list, auto writeNode)
    {
        Numbers(CountListEntries(&list));
        for (const Node* node : NodesOf<Node>(list))
            writeNode(*node);
    }

    cByteWriter* writer;
    T_CHOICES*   choices = nullptr;
    size_t       size = 0;
};

// A part of a career looks like one more category, which games that know no parts keep as it is.
void WriteCareers(const T_PLAYER& player, T_PLAYER_WRITER& out)
{
    const auto numbers = [&](const auto&... values) { out.Numbers(values...); };
    // The two lists are stored as one: 5 categories and 2 parts give a count of 7.
    out.Numbers(CountListEntries(&player.categoryConfigs) + CountListEntries(&player.careerParts));
    for (const T_CATEGORY_CONFIG* config : player.categoryConfigs)
    {
        out.Numbers(config->categoryId);
        out.Text(config->car);
        out.Text(config->event);
        VisitCareer(config->unclaimed, numbers);
    }
    for (const T_CAREER_PART* part : player.careerParts)
    {
        // A part fills the shape of a category: its number stands for the id, and two decimal
        // texts stand for car and event. The reader tells it by the CAREER_PART bit, so the number
        // must carry that.
        out.Numbers(part->number);
        out.Text(std::to_string(part->categoryId).c_str());
        out.Text(std::to_string(part->revision).c_str());
        VisitCareer(part->career, numbers);
    }
}

}

static size_t WritePlayer(const T_PLAYER& player, T_PLAYER_WRITER out)
{
    static const uint8_t ZEROS[FIXED_SIZE] = {};
    const auto           numbers           = [&](const auto&... values) { out.Numbers(values...); };

    out.Numbers(player.creationValue, player.extras);
    out.Text(player.playerName);
    const size_t fixedEnd = out.size + FIXED_SIZE;
    VisitPlayer(player, numbers);
    // Fills up what the numbers leave: after 400 bytes, 2772 zeros follow. The numbers must not
    // outgrow FIXED_SIZE, as the unsigned difference would wrap to a huge length.
    out.Bytes(ZEROS, fixedEnd - out.size);
    out.Text(player.deviceName);
    out.Text(player.camera);

    WriteCareers(player, out);
    out.List<T_OBJCONFIG>(player.objConfigs, [&](const T_OBJCONFIG& config) {
        out.Text(config.car);
        out.Text(config.skin);
    });
    out.List<T_CAR_DEVICE_CONFIG>(player.deviceConfigs, [&](const T_CAR_DEVICE_CONFIG& config) {
        out.Text(config.device);
        VisitDeviceConfig(config, numbers);
    });
    out.List<T_REWARD>(player.rewards.elements, [&](const T_REWARD& reward) { out.Text(reward.rewardName); });
    out.Text(player.controllers);
    return out.size;
}

size_t Game_PlayerStoredSize(const T_PLAYER* player)
{
    // Measures the values that would be stored, so the size holds for a later write only while the
    // player and the kept choices stay unchanged.
    return WritePlayer(*player, {nullptr});
}

// The keys are addresses inside the player and his list nodes, so two results can be compared only
// while these objects stay in place.
T_CHOICES Game_ChoicesOf(const T_PLAYER* player)
{
    T_CHOICES choices;
    WritePlayer(*player, {nullptr, &choices});
    return choices;
}

void Game_WritePlayerStoredForm(const T_PLAYER* player, cByteWriter* writer)
{
    WritePlayer(*player, {writer});
}

// --- Reading. The form may come from another machine.

static void ReadNumber(cByteReader* reader, bool& value)
{
    // Any byte but 0 becomes true; copied straight into a bool, a foreign byte could leave it
    // neither true nor false.
    value = reader->Read<uint8_t>() != 0;
}

static void ReadNumber(cByteReader* reader, auto& value)
{
    reader->Read(&value, sizeof(value));
}

static auto NumbersFrom(cByteReader* reader)
{
    // The comma fold reads from left to right, which keeps the stored order. Copies of the
    // function share one reader and so its position.
    return [=](auto&... numbers) { (ReadNumber(reader, numbers), ...); };
}

static void ReadList(cByteReader* reader, T_PLAYER* player, void (*readNode)(cByteReader*, T_PLAYER*))
{
    // A damaged count may be huge, so the loop also ends once the reader has failed.
    for (uint32_t count = reader->Read<uint32_t>(); count > 0 && reader->Good(); --count)
        readNode(reader, player);
}

// The type comes from the value alone, so plain literals convert to it instead of clashing in the
// deduction.
template <class T>
static void Limit(T* value, std::type_identity_t<T> lowest, std::type_identity_t<T> highest)
{
    *value = std::clamp(*value, lowest, highest);
}

static void LimitGraphics(T_GRAPHICS_PREFERENCES* graphics)
{
    Limit(&graphics->shadowMode, SHADOWS_OFF, SHADOWS_SCENE);
    Limit(&graphics->environmentMode, ENVIRONMENT_OFF, ENVIRONMENT_ALL);
    Limit(&graphics->anisotropy, 0, 16);
    Limit(&graphics->brightness, -5, 10);
    // Gives a power of two from 16 to 8192: 3000 becomes 2048 and 0 becomes 16. The clamp comes
    // first, so that rounding down can't fall below 16.
    for (uint32_t* size : {&graphics->shadowSize, &graphics->textureSize, &graphics->environmentSize})
        *size = std::bit_floor(std::clamp(*size, 16u, 8192u));
}

static void LimitNumbers(T_PLAYER* player)
{
    // The plate came as raw bytes, so its end is set here for those who read it as text.
    player->plate[PLATE_SIZE - 1] = 0;
    player->account &= ACCOUNT_MEMBER;
    Limit(&player->mode, GAME_MODE_FREE_DRIVE, T_GAME_MODE(GAME_MODES - 1));
    Limit(&player->computerDrivers, 0, 15);
    Limit(&player->localPlayers, 1, LOCAL_SLOTS);
    Limit(&player->difficulty, 0, 100);
    Limit(&player->laps, 1, UINT8_MAX);
    Limit(&player->rounds, 1, UINT8_MAX);
    for (uint8_t* volume : {&player->musicVolume, &player->soundVolume, &player->engineVolume})
        Limit(volume, 0, 10);
    for (uint8_t* level : {&player->helps.abs, &player->helps.asr, &player->helps.esp, &player->helps.asc})
        Limit(level, 0, 2);
    LimitGraphics(&player->graphics);
}

static void ReadCareerPart(cByteReader* reader, T_PLAYER* player, uint32_t number, uint32_t categoryId, uint32_t revision)
{
    // Takes the numbers if no part could be made: they must be read all the same, or the next
    // entry would start in the middle of this one.
    T_CAREER_PART  dropped{};
    T_CAREER_PART* made = Game_CareerPartOf(player, number, categoryId);
    T_CAREER_PART& part = made ? *made : dropped;
    part.revision       = revision;
    VisitCareer(part.career, NumbersFrom(reader));
}

// That of a category which the game's script lacks now, maybe by a slip, stays as it is until the script has it again.
static void ReadCategoryConfig(cByteReader* reader, T_PLAYER* player)
{
    const auto        id       = reader->Read<uint32_t>();
    const T_CATEGORY* category = Game_FindCategory(id);
    const std::string car      = ReadStoredText(reader);
    const std::string event    = ReadStoredText(reader);
    if (id & CAREER_PART)
        return ReadCareerPart(reader, player, id, ParseULong(car.c_str()), ParseULong(event.c_str()));

    T_CATEGORY_CONFIG  dropped{};
    T_CATEGORY_CONFIG* config = category ? Game_FindPlayerCategoryConfig(player, id)
                                         : NewTailOf<T_CATEGORY_CONFIG>(&player->categoryConfigs, nullptr);
    VisitCareer((config ? *config : dropped).unclaimed, NumbersFrom(reader));
    if (!config)
        return;
    config->categoryId = id;
    // A known category accepts only names from its own lists, otherwise the configuration keeps
    // what it had. For an unknown one there is nothing to compare with, so both texts are taken
    // over.
    if (!category || FindNode(category->cars.head, car.c_str()))
        AllocString(&config->car, car.c_str());
    if (!category || FindNode(category->levels.head, event.c_str()) || FindNode(category->championships.head, event.c_str()))
        AllocString(&config->event, event.c_str());
}

static void ReadObjConfig(cByteReader* reader, T_PLAYER* player)
{
    const std::string car  = ReadStoredText(reader);
    const std::string skin = ReadStoredText(reader);
    if (FindVehicleSkin(car.c_str(), skin.c_str()))
        Game_UpdatePlayerObjConfig(player, car.c_str(), skin.c_str());
}

// A configuration is made for the player's present device.
static void ReadDeviceConfig(cByteReader* reader, T_PLAYER* player)
{
    AllocString(&player->deviceName, ReadStoredText(reader).c_str());
    T_CAR_DEVICE_CONFIG  dropped{};
    T_CAR_DEVICE_CONFIG* made   = Game_UpdatePlayerDeviceConfig(player);
    T_CAR_DEVICE_CONFIG& config = made ? *made : dropped;
    VisitDeviceConfig(config, NumbersFrom(reader));

    T_FORCE_SETTINGS& forces = config.forces;
    Limit(&config.level, 0, 100);
    Limit(&forces.level, -FULL_FORCE, FULL_FORCE);
    for (int16_t* gain : {&forces.dampingGain, &forces.springGain, &forces.constantForceGain, &forces.vibrationGain})
        Limit(gain, 0, FULL_FORCE);
}

static void ReadReward(cByteReader* reader, T_PLAYER* player)
{
    // Only names are stored, so each reward comes back as REWARD_OPEN, and a repeated name gives
    // one node.
    Game_FindOrAddReward(&player->rewards.elements, ReadStoredText(reader).c_str(), REWARD_OPEN);
}

static bool ReadPlayer(cByteReader* reader, T_PLAYER* player)
{
    NumbersFrom(reader)(player->creationValue, player->extras);
    Game_SetPlayerName(player, ReadStoredText(reader).c_str());
    const size_t fixedEnd = reader->Position() + FIXED_SIZE;
    VisitPlayer(*player, NumbersFrom(reader));
    reader->Seek(fixedEnd);
    LimitNumbers(player);

    // Held back until the lists are read, because ReadDeviceConfig overwrites deviceName with that
    // of each entry.
    const std::string device = ReadStoredText(reader);
    AllocString(&player->camera, ReadStoredText(reader).c_str());
    for (const auto readNode : {ReadCategoryConfig, ReadObjConfig, ReadDeviceConfig, ReadReward})
        ReadList(reader, player, readNode);
    AllocString(&player->controllers, ReadStoredText(reader).c_str());
    AllocString(&player->deviceName, device.c_str());
    Game_SumCareer(player);
    player->deviceConfig = nullptr;
    // Failures on the way are not acted upon before this point. The category is selected only if
    // the reader is still good and the player has a name.
    return reader->Good() && player->name[0] && Game_SelectPlayerCategory(player, player->categoryId, false);
}

T_PLAYER* Game_RestorePlayerFromConfig(t_List* list, cByteReader* reader)
{
    T_PLAYER* player = AllocRecord<T_PLAYER>();
    if (!player)
        return nullptr;
    // Has to come before reading, so that Game_FreePlayer finds a properly set up player even when
    // the form breaks off early.
    Game_InitPlayer(player, 0);
    if (!ReadPlayer(reader, player))
    {
        Game_FreePlayer(player);
        FreeMem(player);
        return nullptr;
    }
    {
        // Until he is in the list nobody else can reach the player, so only the linking needs the
        // lock.
        const cSemaphoreLock lock(&_GameBase.players.profiles);
        AddTail(list, player);
    }
    if (list == &_GameBase.players.local)
        Game_OpenPlayerRecords(player);
    return player;
}
