// A control pass's share of the sound system in a race of sixteen trucks.
#include <benchmark/benchmark.h>

#include <cmath>

#include "exec/exec.h"
#include "support/exec_scope.h"
#include "support/sound_scope.h"
#include "vuzivov/matrix.h"

namespace
{
// Measures how long one control pass keeps the sound system busy: SetEngine for every truck, then
// a single UpdateSoundSystem. Each truck is a sound group whose looping sounds are all started
// before the first pass. Mixing runs with the clock paused, so it separates the passes without
// counting towards them.
constexpr uint32_t TRUCKS = 16;
constexpr uint32_t LOOPS  = 5;          // that each truck plays

cSound* NewLoop()
{
    constexpr uint32_t FRAMES = 22050;
    // One second of sound: 22050 frames of 2 bytes at 22050 frames a second, so 44100 bytes.
    T_SOUND_DESC       tone   = {{.size = FRAMES * 2, .rate = FRAMES, .frameBytes = 2}, static_cast<uint8_t*>(AllocMemC(FRAMES * 2))};
    cSound*            sound  = static_cast<cSound*>(CreateResource(&SoundManager.sounds, "loop", &tone, RES_ACTIVATE));
    sound->SetLooping(true);
    return sound;
}

T_SOUND_GROUP* NewTruck()
{
    T_SOUND_GROUP* truck = NewSoundGroup("Car", LOOPS);
    for (uint32_t slot = 0; slot < LOOPS; ++slot)
    {
        SetGroupSlot(truck, NewLoop(), slot, true, false);
        PlayGroupSlot(truck, slot);
    }
    // Each call shifts the group's matrix, so it differs from the one that the last update saw.
    truck->update = [](T_SOUND_GROUP* moved) { moved->matrix.m[12] += 0.5f; };
    return truck;
}

// What each truck sets in a pass: its engine's pitch and loudness.
void SetEngine(const T_SOUND_GROUP* truck, float speed)
{
    for (uint32_t slot = 0; slot < LOOPS; ++slot)
    {
        cSound* sound = truck->slots[slot].sound;
        // ControlPass passes a speed between -0.1 and 0.1, so pitch stays within 0.9 to 1.1 and
        // gain within 0.4 to 0.6.
        sound->SetPitch(1.0f + speed);
        sound->SetGain(0.5f + speed);
        sound->SetDirectGainHF(0.7f + speed);
    }
}

void ControlPass(benchmark::State& state)
{
    const cExecScope  exec;
    const cSoundScope sound(1 << 20);
    std::vector<T_SOUND_GROUP*> trucks;
    for (uint32_t i = 0; i < TRUCKS; ++i)
        trucks.push_back(NewTruck());

    float              phase = 0.0f;
    std::vector<float> heard(735 * 2);
    for (auto _ : state)
    {
        phase += 0.1f;
        for (const T_SOUND_GROUP* truck : trucks)
            SetEngine(truck, 0.1f * std::sin(phase));
        UpdateSoundSystem(nullptr);

        state.PauseTiming();
        RenderAudio(heard.data(), 735);
        state.ResumeTiming();
    }
}
BENCHMARK(ControlPass)->Unit(benchmark::kMicrosecond);
}
