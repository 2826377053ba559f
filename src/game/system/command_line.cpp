// The game's words of the command line, into GameOptions.
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>

#include "exec/core/text.h"
#include "game/game_options.h"
#include "host/net/address.h"
#include "host/net/lookup.h"

// Turns command line words into fields of GameOptions, one option for each call of
// Game_ParseOption. The word is put in upper case and looked up in OPTIONS, whose entry gives a
// reader and the number of words it needs. "-CONF" instead walks CONFIGURATION, a list of readers
// of the same kind that goes by position. Most readers are templates over a member pointer, so a
// table entry binds a field without code of its own. The result is the number of words used up,
// the option included, or 0 for an unknown word.
T_GAME_OPTIONS GameOptions;

namespace
{
using T_READ = void (*)(char** arguments);

template <auto field>
void Number(char** arguments)
{
    ReadOptionNumber(&(GameOptions.*field), arguments[0]);
}

template <auto field>
void Float(char** arguments)
{
    // No range is checked here: ApplyVolumes passes over a negative gain and cuts one above 1.
    GameOptions.*field = ParseFloat(arguments[0]);
}

// People count from 1.
template <auto field>
void Position(char** arguments)
{
    Number<field>(arguments);
    // 3 becomes 2 and 1 becomes 0. Zero or less is first raised to 0 and so ends as -1, which
    // IsGiven takes as not given.
    GameOptions.*field = static_cast<int8_t>(std::max<int8_t>(GameOptions.*field, 0) - 1);
}

template <auto field, int8_t value>
void Switch(char**)
{
    GameOptions.*field = value;
}

void ReadPlayerName(char** arguments)
{
    const char* name = arguments[0];
    size_t      size = std::min(strlen(name), sizeof(GameOptions.playerName) - 1);
    // name[size] is the first byte left out. While it continues a UTF-8 character (0x80 to 0xBF),
    // the cut moves back, so a character that doesn't fit goes as a whole. For a name that fits,
    // it is the terminator and the loop ends at once.
    while (size > 0 && (name[size] & 0xC0) == 0x80)     // the cut would go through a character
        --size;
    memcpy(GameOptions.playerName, name, size);
    GameOptions.playerName[size] = 0;
}

void ReadClient(char** arguments)
{
    constexpr std::chrono::seconds PATIENCE{2};     // no window is there yet

    T_ADDRESS_LOOKUP host    = LookUpHostAddress(arguments[0]);
    // get() would wait without limit, so it is called only on a result that is ready. A late or
    // failed lookup leaves ADDRESS_NONE, but client is set all the same.
    const bool       isKnown = host.wait_for(PATIENCE) == std::future_status::ready;
    GameOptions.client       = 1;
    GameOptions.clientHost   = isKnown ? host.get().value_or(ADDRESS_NONE) : ADDRESS_NONE;
}

void ReadLaunchManager(char** arguments)
{
    ReadOptionNumber(&GameOptions.managerAddress, arguments[0]);
    ReadOptionNumber(&GameOptions.managerPort, arguments[1]);
}

struct T_OPTION
{
    const char* word;
    // Game_ParseOption checks this count before it calls read, so the readers index their
    // arguments without a check.
    uint32_t    arguments;
    T_READ      read;
};

using O = T_GAME_OPTIONS;

constexpr T_OPTION OPTIONS[] = {
    {"-SOUNDVOLUME", 1, Float<&O::soundVolume>},
    {"-MUSICVOLUME", 1, Float<&O::musicVolume>},
    {"-ENGINEVOLUME", 1, Float<&O::engineVolume>},
    {"-NOSOUND", 0, Switch<&O::sound, 0>},
    {"-NOHUD", 0, Switch<&O::hud, 0>},
    {"-SPEEDO", 1, Number<&O::speedUnit>},
    {"KMH", 0, Switch<&O::speedUnit, 1>},
    {"MPH", 0, Switch<&O::speedUnit, 0>},
    {"-STYLE", 1, Number<&O::style>},
    {"-ISTYLE", 1, Number<&O::interfaceStyle>},
    {"-PLAYERNAME", 1, ReadPlayerName},

    {"-CATEGORY", 1, Number<&O::category>},
    {"-MODE", 1, Number<&O::mode>},
    {"-TRACK", 1, Position<&O::track>},
    {"-CAR", 1, Position<&O::car>},
    {"-SKIN", 1, Position<&O::skin>},
    {"-LAPS", 1, Number<&O::laps>},
    {"-NUMAI", 1, Number<&O::computerDrivers>},
    {"-DIFFICULTY", 1, Number<&O::difficulty>},
    {"-DAMAGES", 1, Number<&O::damages>},
    {"-TIME", 1, Number<&O::raceTime>},
    {"-NOCATCHUP", 0, Switch<&O::catchUp, 0>},
    {"-NORESPAWN", 0, Switch<&O::respawn, 0>},
    {"-NOCHECKPOINT", 0, Switch<&O::checkpoints, 0>},

    {"-ASR", 1, Number<&O::asr>},
    {"-ABS", 1, Number<&O::abs>},
    {"-ESP", 1, Number<&O::esp>},
    {"-ASC", 1, Number<&O::asc>},
    {"-AGB", 1, Number<&O::agb>},
    {"-ACT", 1, Number<&O::act>},
    {"-CAMERA", 1, Number<&O::camera>},
    {"-CAM", 1, Number<&O::camera>},
    {"-SPRINGRATE", 1, Number<&O::springRate>},

    {"-SERVER", 0, Switch<&O::server, 1>},
    {"-CLIENT", 1, ReadClient},
    {"-PORT", 1, Number<&O::port>},
    {"-PLAYERNUMBER", 1, Number<&O::playerNumber>},
    {"-PLAYERCOUNT", 1, Number<&O::playerCount>},
    {"-REMOTE", 2, ReadLaunchManager},
};

// The numbers behind "-CONF", in their order.
constexpr T_READ CONFIGURATION[] = {
    Number<&O::style>, Number<&O::category>, Number<&O::mode>, Position<&O::track>, Position<&O::car>, Position<&O::skin>,
    Number<&O::laps>, Number<&O::computerDrivers>, Number<&O::damages>,
    Number<&O::asr>, Number<&O::abs>, Number<&O::esp>, Number<&O::asc>, Number<&O::agb>, Number<&O::act>, Number<&O::camera>,
    Number<&O::difficulty>, Number<&O::motionGain>, Number<&O::motionSpeed>, Number<&O::carsOnAutopilot>,
};

bool IsWholeNumber(const char* word)
{
    // One minus may lead, then at least one digit and nothing else: "-5" passes, while "-",
    // "-SKIN" and an empty word don't.
    word += *word == '-';
    return *word && word[strspn(word, "0123456789")] == 0;
}

// A launch manager sends only the first few, and other options behind them.
uint32_t ReadConfiguration(char** arguments, uint32_t available)
{
    // Each reader takes one word. In "-CONF 1 2 3 -NOHUD" three are read, and the result leaves
    // "-NOHUD" to be parsed as an option.
    uint32_t used = 0;
    for (; used < available && used < std::size(CONFIGURATION) && IsWholeNumber(arguments[used]); ++used)
        CONFIGURATION[used](arguments + used);
    return used;
}
}

uint32_t Game_ParseOption(uint32_t count, char** words, uint32_t index)
{
    const char*    word      = ToUpper(words[index]);
    char**         arguments = words + index + 1;
    // The index must be below the count, or this unsigned difference wraps round.
    const uint32_t available = count - index - 1;
    if (strcmp(word, "-CONF") == 0)
    {
        GameOptions.forThisRun = true;
        return 1 + ReadConfiguration(arguments, available);
    }

    for (const T_OPTION& option : OPTIONS)
    {
        if (strcmp(word, option.word) != 0)
            continue;
        if (available < option.arguments)
        {
            printf("Option %s lacks its value\n", word);      // there is no log yet
            // All that is left counts as used: "-REMOTE" with one word behind it gives 2, which is
            // the end of the line.
            return 1 + available;
        }
        option.read(arguments);
        return 1 + option.arguments;
    }
    return 0;
}
