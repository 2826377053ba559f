// The cards of this test are plugged in and out: it stands in for the library that plays on them.
#include "host/audio/card.h"

#include <SDL2/SDL.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <chrono>
#include <mutex>
#include <thread>

namespace
{
std::mutex               lock;
std::vector<const char*> plugged;       // the preferred one first
std::vector<std::string> opened;        // a device's number is its place, from 1 on
std::string              heard;

// The caller holds the lock: std::mutex can't be locked twice by one thread, so locking here would
// hang.
bool IsPlugged(const std::string& name)
{
    return std::ranges::find(plugged, name) != plugged.end();
}

// A device that has been pulled out is silent, even if it was the last one started.
std::string Heard()
{
    const std::scoped_lock guard(lock);
    return IsPlugged(heard) ? heard : "";
}
}

// These stay outside the unnamed namespace, so that they take the place of SDL's functions of the
// same names.
int SDL_GetNumAudioDevices(int)
{
    const std::scoped_lock guard(lock);
    return static_cast<int>(plugged.size());
}

const char* SDL_GetAudioDeviceName(int index, int)
{
    const std::scoped_lock guard(lock);
    return static_cast<size_t>(index) < plugged.size() ? plugged[static_cast<size_t>(index)] : nullptr;
}

int SDL_GetDefaultAudioInfo(char** name, SDL_AudioSpec*, int)
{
    const std::scoped_lock guard(lock);
    *name = SDL_strdup(plugged[0]);
    return 0;
}

// No name means the preferred device. 0 is failure, as in SDL, so the first success gives 1 and
// stands at opened[0].
SDL_AudioDeviceID SDL_OpenAudioDevice(const char* name, int, const SDL_AudioSpec*, SDL_AudioSpec*, int)
{
    const std::scoped_lock guard(lock);
    if (plugged.empty() || (name && !IsPlugged(name)))
        return 0;
    opened.push_back(name ? name : plugged[0]);
    return static_cast<SDL_AudioDeviceID>(opened.size());
}

SDL_AudioStatus SDL_GetAudioDeviceStatus(SDL_AudioDeviceID device)
{
    const std::scoped_lock guard(lock);
    return IsPlugged(opened[device - 1]) ? SDL_AUDIO_PLAYING : SDL_AUDIO_STOPPED;
}

// Any call counts as a start; the last device to get one is the one heard.
void SDL_PauseAudioDevice(SDL_AudioDeviceID device, int)
{
    const std::scoped_lock guard(lock);
    heard = opened[device - 1];
}

// Entries stay in opened, so later numbers don't shift.
void SDL_CloseAudioDevice(SDL_AudioDeviceID) {}

// The system goes on preferring the speakers.
TEST(Card, AChosenOneThatComesBackPlaysAgain)
{
    // The steps build on each other: the headset is the choice throughout, and the speakers play
    // while it is away. With nothing plugged in the card has to wait and recover.
    const struct
    {
        std::vector<const char*> plugged;
        const char*              heard;
    } steps[] = {
        {{"Speakers", "Headset"}, "Headset"},
        {{"Speakers", "Screen"}, "Speakers"},
        {{"Speakers", "Screen", "Headset"}, "Headset"},
        {{"Speakers", "Headset (2)"}, "Headset (2)"},       // the same one, back at once
        {{}, ""},
        {{"Speakers"}, "Speakers"},
        {{"Speakers", "Headset"}, "Headset"},
    };
    // Filled before the card opens, which looks for its device at once.
    plugged = steps[0].plugged;
    ASSERT_TRUE(OpenCard("Headset", {48000, 2}, [](float*, uint32_t) {}));
    for (const auto& step : steps)
    {
        {
            // Held in a block of its own, since Heard takes the same lock.
            const std::scoped_lock guard(lock);
            plugged = step.plugged;
        }
        // The card notices a change in its own time, so the test polls, for 20 seconds at most.
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (Heard() != step.heard && std::chrono::steady_clock::now() < end)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        EXPECT_EQ(Heard(), step.heard) << testing::PrintToString(step.plugged);
    }
    CloseCard();
}
