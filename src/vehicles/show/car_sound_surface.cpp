// A car's horn, and the sounds of its tyres and of its body against the world.
#include <algorithm>
#include <cmath>

#include "sound/sound.h"
#include "vehicles/car.h"
#include "vuzivov/random.h"

constexpr float PITCH_UNIT = 4096.0f;

// What the wheels on the ground ask for.
struct cCarSound::T_GROUND_NOISE
{
    uint32_t wheels;
    int32_t  skid;          // of the wheel that slides most
    uint32_t slipSound;     // of its ground
    uint32_t rollSound;     // of the roughest ground, which has the highest number
    int32_t  roughness;     // of all of them
};

// --- The horn

// Traffic hoots in blasts of its own length, each with a rest after it, for as long as it has a reason. Returns whether one sounds.
bool cCarSound::TimeTrafficHorn()
{
    constexpr int32_t shortestBlast = 12, blastSpread = 25, shortestRest = 18, restSpread = 50;     // steps
    if (m_hornSteps > 0)
        --m_hornSteps;
    else if (hornOn)
    {
        m_hornRest = RandomSeeded(&m_seed) % restSpread + shortestRest;
        m_hornSteps = RandomSeeded(&m_seed) % blastSpread + shortestBlast + m_hornRest;
    }
    return m_hornSteps > m_hornRest;
}

void cCarSound::SoundHorn(const cCar* car)
{
    const bool isTraffic = car->device.playerKind == PLAYER_COMPUTER && car->autopilot.mMode == AUTOPILOT_TRAFFIC;
    if (!(isTraffic ? TimeTrafficHorn() : hornOn))
        Keep(CAR_SOUND_HORN, false);
    else if (m_listenerDistance < HEARD_WITHIN)
        PlayCarSoundSlot(car, CAR_SOUND_HORN, GainOf(FULL_LEVEL));
}

// --- Tyres

void cCarSound::SoundSkid(const cCar* car, const T_GROUND_NOISE& ground)
{
    constexpr int32_t audible = 100, half = 8192, pitchRisesFrom = 6144;
    m_skidLevel += (3 * std::min(ground.skid, FULL_LEVEL) - m_skidLevel) / 10;

    // A tyre at its limit is far louder than one that has just begun to slide.
    const int32_t loudness = m_skidLevel > half ? std::min(3 * m_skidLevel - 2 * half, FULL_LEVEL) : m_skidLevel;
    m_skidLevel = std::min(m_skidLevel, half);
    if (ground.skid > 0 && m_skidBank)
        SetSlot(CAR_SOUND_SKID, m_skidBank->GetMember(ground.slipSound));
    if (m_skidLevel <= audible || !m_slots[CAR_SOUND_SKID])
    {
        Keep(CAR_SOUND_SKID, false);
        return;
    }
    const int32_t pitch = m_skidLevel < pitchRisesFrom ? 1024 : m_skidLevel / 8 + 256;
    m_slots[CAR_SOUND_SKID]->SetPitch(0.8f * static_cast<float>(pitch) / PITCH_UNIT);
    PlayCarSoundSlot(car, CAR_SOUND_SKID, GainOf(loudness));
}

// In the air the bank's last sound is heard.
void cCarSound::SoundRolling(const cCar* car, const T_GROUND_NOISE& ground)
{
    constexpr float smooth = 200.0f, perRoughness = 4.0f, audible = 1000.0f;
    const float     speed = std::trunc(FVectorNorm(&car->body->mDQ));
    const float     intensity = (smooth + perRoughness * static_cast<float>(ground.roughness)) * speed;
    if (!m_rollBank)
        return;
    cSound* sound = m_rollBank->GetMember(ground.wheels > 0 ? ground.rollSound : m_rollBank->CountMembers() - 1);
    if (!sound || !(intensity > audible))
    {
        Keep(CAR_SOUND_ROLL, false);
        return;
    }
    SetSlot(CAR_SOUND_ROLL, sound);
    sound->SetPitch(1.0f + speed / PITCH_UNIT);
    PlayCarSoundSlot(car, CAR_SOUND_ROLL, GainOf(static_cast<int32_t>(std::min<float>(intensity, FULL_LEVEL))));
}

// --- The body

// A scrape lasts many steps: it doesn't cut short a bang that was louder.
void cCarSound::SoundCrash(const cCar* car)
{
    constexpr int32_t audible = 500, soft = 4096;
    if (crashLevel <= audible)
        return;
    const float gain = GainOf(crashLevel < soft ? 4 * crashLevel : std::min(crashLevel, FULL_LEVEL));
    if (IsPlaying(CAR_SOUND_CRASH) && gain <= m_slots[CAR_SOUND_CRASH]->GetValue(SOUND_GAIN))
        return;
    if (m_crashBank)
        SetSlot(CAR_SOUND_CRASH, m_crashBank->GetMember(crashSound));
    PlayCarSoundSlot(car, CAR_SOUND_CRASH, gain);
}

void cCarSound::SoundSurfaces(const cCar* car)
{
    const cChassis& chassis = car->chassis;
    T_GROUND_NOISE  ground = {};
    for (uint32_t slot = 0; slot < chassis.wheelCount; ++slot)
    {
        if (!chassis.contacts[slot].triangle)
            continue;
        const T_SURFACE_PAIR& surface = chassis.SurfaceUnder(slot);
        ++ground.wheels;
        ground.rollSound = std::max(ground.rollSound, surface.rollSound);
        ground.roughness += static_cast<int32_t>(std::clamp<float>(surface.vib_rnd + surface.vib_ampl, 0.0f, FULL_LEVEL));
        if (chassis.contacts[slot].skid > ground.skid)
        {
            ground.skid = chassis.contacts[slot].skid;
            ground.slipSound = surface.slipSound;
        }
    }
    SoundHorn(car);
    SoundSkid(car, ground);
    SoundCrash(car);
    SoundRolling(car, ground);
}
