#include "host/audio/card.h"

#include <SDL2/SDL.h>
#include <errno.h>
#include <stdlib.h>

#include <chrono>
#include <condition_variable>
#include <future>
#include <memory>
#include <mutex>
#include <thread>
#include <utility>

namespace
{
constexpr uint16_t BLOCK_FRAMES = 1024;         // that a card asks for at a time: 21 ms
constexpr char     UNNAMED[]    = "Default";    // the preferred card, where the system has no name for it

// A sound server that hangs, as some do after the machine has slept, lets whoever asks it wait for half a minute, each time, and
// whoever closes a card for as long as it hangs.
constexpr std::chrono::seconds PATIENCE{5};

bool StartSoundPart()
{
    static std::future<bool> answer;

    if (answer.valid() && answer.wait_for(PATIENCE.zero()) != std::future_status::ready)
        return false;       // it still hangs
    std::packaged_task<bool()> start([] { return SDL_InitSubSystem(SDL_INIT_AUDIO) == 0; });
    answer = start.get_future();
    std::thread(std::move(start)).detach();
    if (answer.wait_for(PATIENCE) == std::future_status::ready)
        return answer.get();
    setenv("ALSOFT_DRIVERS", "null", false);        // the mixer would ask it too, though it plays nothing itself
    return false;
}

// Listing, opening and the open card each hold the library's sound part.
class cSoundPart
{
public:
    cSoundPart()
    {
        SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
        SDL_SetHint(SDL_HINT_APP_NAME, program_invocation_short_name);      // in the system's list of volumes
        m_works = StartSoundPart();
    }
    ~cSoundPart()
    {
        if (m_works)
            SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    cSoundPart(const cSoundPart&)            = delete;
    cSoundPart& operator=(const cSoundPart&) = delete;

    bool Works() const { return m_works; }

private:
    bool m_works;
};

struct T_CARD
{
    cSoundPart        part;
    SDL_AudioSpec     wanted;
    SDL_AudioDeviceID device;
    void (*play)(float* samples, uint32_t frames);
    std::string       chosen;           // empty for the preferred one
    std::string       entry;            // of the chosen one in the list of the cards; empty while it is away
    std::jthread      keeper;
};
T_CARD* card;       // stays where it can't be closed

// From the list of the cards until one of them is open: the part takes up to a tenth of a second to end.
std::unique_ptr<cSoundPart> listed;

std::string PreferredCard(SDL_AudioSpec* spec)
{
    char* found = nullptr;
    if (SDL_GetDefaultAudioInfo(&found, spec, 0) != 0 || !found)
        return UNNAMED;
    const std::string name = found;
    SDL_free(found);
    return name;
}

void SDLCALL Play(void*, Uint8* stream, int size)
{
    card->play(reinterpret_cast<float*>(stream), static_cast<uint32_t>(size) / sizeof(float) / card->wanted.channels);
}

// The preferred one is opened without a name, so that the system can lead the sound elsewhere when the user chooses another.
SDL_AudioDeviceID OpenDevice(const std::string& name)
{
    return SDL_OpenAudioDevice(name.empty() ? nullptr : name.c_str(), 0, &card->wanted, nullptr, 0);
}

// A card that was away for a moment only comes back as "Headset (2)".
std::string FindChosenCard()
{
    for (int i = 0; !card->chosen.empty() && i < SDL_GetNumAudioDevices(0); ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 0); name && (std::string(name) + " (").starts_with(card->chosen + " ("))
            return name;
    return {};
}

// Only a new entry counts: once the sound server has started anew, the list stays as it was, and may lead to other cards.
SDL_AudioDeviceID OpenReturnedCard()
{
    const std::string       entry = FindChosenCard();
    const SDL_AudioDeviceID next  = entry.empty() || entry == card->entry ? 0 : OpenDevice(entry);
    if (entry.empty() || next != 0)
        card->entry = entry;
    return next;
}

void ReplaceLostCard()
{
    SDL_AudioDeviceID next = OpenReturnedCard();
    if (next == 0 && SDL_GetAudioDeviceStatus(card->device) == SDL_AUDIO_STOPPED)
        next = OpenDevice("");
    if (next == 0)
        return;
    SDL_CloseAudioDevice(card->device);
    card->device = next;
    SDL_PauseAudioDevice(next, 0);
}

void KeepCard(std::stop_token stop)
{
    constexpr std::chrono::milliseconds PERIOD{500};

    std::mutex                  lock;
    std::condition_variable_any end;
    std::unique_lock            guard(lock);
    while (!stop.stop_requested())
    {
        end.wait_for(guard, stop, PERIOD, [] { return false; });
        if (!stop.stop_requested())
            ReplaceLostCard();
    }
}
}

std::vector<std::string> ListCards()
{
    listed.reset();     // a sound server may have come
    listed = std::make_unique<cSoundPart>();
    const int count = listed->Works() ? SDL_GetNumAudioDevices(0) : 0;
    if (count <= 0)
        return {};
    SDL_AudioSpec            spec;
    std::vector<std::string> names = {PreferredCard(&spec)};
    for (int i = 0; i < count; ++i)
        if (const char* name = SDL_GetAudioDeviceName(i, 0))
            names.emplace_back(name);
    return names;
}

T_AUDIO_FORMAT GetCardFormat(const char* name)
{
    const cSoundPart part;
    SDL_AudioSpec    spec{};
    if (part.Works() && PreferredCard(&spec) != (name ? name : ""))
        for (int i = 0; name && i < SDL_GetNumAudioDevices(0); ++i)
            if (const char* other = SDL_GetAudioDeviceName(i, 0); other && std::string(name) == other)
                SDL_GetAudioDeviceSpec(i, 0, &spec);

    // A sound server takes four or eight channels for other speakers than they are meant for. Six it leads to all that there are.
    // A headset that is used for a call sounds like a telephone, and the card keeps its rate when the call ends.
    constexpr int LEAST_RATE = 44100, COMMON_RATE = 48000;
    return {static_cast<uint32_t>(spec.freq >= LEAST_RATE ? spec.freq : COMMON_RATE), spec.channels < 4 ? 2u : 6u};
}

bool OpenCard(const char* name, const T_AUDIO_FORMAT& format, void (*play)(float* samples, uint32_t frames))
{
    card         = new T_CARD();
    card->play   = play;
    card->wanted = {.freq = static_cast<int>(format.rate), .format = AUDIO_F32SYS, .channels = static_cast<Uint8>(format.channels),
                    .samples = BLOCK_FRAMES, .callback = Play};
    if (SDL_AudioSpec spec; name && card->part.Works() && PreferredCard(&spec) != name)
        card->chosen = card->entry = name;
    card->device = card->part.Works() ? OpenDevice(card->chosen) : 0;
    listed.reset();
    if (card->device == 0)
    {
        delete std::exchange(card, nullptr);
        return false;
    }
    SDL_PauseAudioDevice(card->device, 0);
    card->keeper = std::jthread(KeepCard);
    return true;
}

void CloseCard()
{
    listed.reset();
    if (!card)
        return;
    std::packaged_task<void()> close(
        []
        {
            card->keeper = {};
            SDL_CloseAudioDevice(card->device);
            delete std::exchange(card, nullptr);
        });
    const std::future<void> closed = close.get_future();
    std::thread(std::move(close)).detach();
    closed.wait_for(PATIENCE);
}
