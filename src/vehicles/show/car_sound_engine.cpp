// The sounds of a car's engines and drivetrain.
#include <algorithm>

#include "sound/sound.h"
#include "vehicles/car.h"
#include "vehicles/input/force_feedback.h"
#include "vehicles/units.h"
#include "vision/scene/object.h"
#include "vuzivov/random.h"

constexpr float PITCH_UNIT = 4096.0f;

// --- Cues

// The air brakes hiss when the pedal is let go, and louder after long braking.
void cCarSound::PlayCues(const cCar* car)
{
    constexpr int32_t released = 5;             // of the pedal in a step
    constexpr int32_t loudestSum = 3000;
    constexpr float   hissGain = 0.3f, knockGain = 0.5f;
    const int32_t     brake = car->device.record.mBrake, gear = car->drivetrain.gearbox.mGear;
    if (car->device.link.type == LINK_NONE)
    {
        m_brakeSum = std::min(m_brakeSum + brake, loudestSum);
        if (m_lastBrake - brake > released && !IsPlaying(CAR_SOUND_BRAKE_HISS))
        {
            PlayCarSoundSlot(car, CAR_SOUND_BRAKE_HISS, hissGain * static_cast<float>(m_brakeSum) / loudestSum * GameLink.volume);
            m_brakeSum = 0;
        }
        m_lastBrake = brake;
        if (gear != m_lastGear)
        {
            PlayCarSoundSlot(car, CAR_SOUND_GEAR_KNOCK, knockGain * GameLink.volume);
            PlayCarSoundSlot(car, CAR_SOUND_GEAR_HISS, hissGain * GameLink.volume);
        }
    }
    m_lastGear = gear;
}

// --- The motor

void cCarSound::FollowThrottle(const cCar* car)
{
    constexpr int32_t      levelPerPedal = 256;
    const T_DEVICE_RECORD& record = car->device.record;
    const int32_t          pedal = car->drivetrain.gearbox.mMode & GEARBOX_PEDALS_SWAPPED ? record.mBrake : record.mAccel;
    const int32_t          target = car->motor.mCutCnt > 0 ? 0 : pedal * levelPerPedal;
    m_throttleLevel = std::min(m_throttleLevel + (target - m_throttleLevel) / 4, FULL_LEVEL);
    if (car->device.link.type >= LINK_DRONE)
        m_throttleLevel = FULL_LEVEL;
}

// The highest sample that is heard at these rpm; the one below it is heard too.
static uint32_t FindUpperSample(std::span<const T_ENGINE_SAMPLE> samples, int32_t rpm)
{
    uint32_t upper = 1;
    for (uint32_t i = 2; i < samples.size(); ++i)
        if (rpm >= samples[i].lowRpm && rpm <= samples[i].highRpm)
            upper = i;
    return upper;
}

// Of the lower sample: falls from 1 to 0 where the two overlap.
static float CalcLowerShare(const T_ENGINE_SAMPLE& lower, const T_ENGINE_SAMPLE& upper, int32_t rpm)
{
    const float overlap = static_cast<float>(lower.highRpm) - static_cast<float>(upper.lowRpm);
    return overlap == 0.0f ? 0.0f : std::clamp((static_cast<float>(lower.highRpm) - static_cast<float>(rpm)) / overlap, 0.0f, 1.0f);
}

// From afar one sample does for all rpm. Two distances, or a car at one of them would change back and forth.
bool cCarSound::IsFar(const cCar* car) const
{
    constexpr float leaves = 35.0f, returns = 30.0f;
    return car->device.playerKind != PLAYER_LOCAL && m_listenerDistance > (IsPlaying(CAR_SOUND_IDLE) ? returns : leaves);
}

// Off the throttle an engine is half as loud, and dull. The mixer changes a filter from one frame to the next, which clicks: so the engine
// turns dull in small steps.
void cCarSound::MixEngine(const cCar* car, bool isFar)
{
    constexpr float brightnessStep = 0.01f;

    const int32_t rpm = car->motor.mRpm;
    const int64_t scaledRpm = int64_t{(RandomSeeded(&m_seed) >> settings.noiseShift) + rpm} * settings.pitchScale >> 10;
    const float   pitch = static_cast<float>(scaledRpm) / PITCH_UNIT;
    const float   gain = GainOf((m_throttleLevel + FULL_LEVEL) / 2);
    const float   wanted = std::max(settings.minMixGain, static_cast<float>(m_throttleLevel) / (FULL_LEVEL + 1));
    m_brightness = std::clamp(wanted, m_brightness - brightnessStep, m_brightness + brightnessStep);
    const auto    tune = [=, this](cSound* sound, const T_ENGINE_SAMPLE& sample, float share)
    {
        sound->SetPitch(sample.pitch * pitch);
        sound->SetGain(sample.gain * share * gain);
        sound->SetDirectGainHF(m_brightness);
    };

    if (isFar && m_slots[CAR_SOUND_IDLE])
        tune(m_slots[CAR_SOUND_IDLE], settings.samples[0], 1.0f);
    if (isFar || m_motorMix->CountMembers() != 2)
        return;
    const uint32_t upper = FindUpperSample({settings.samples, m_motorBank->CountMembers()}, rpm);
    const float    lowerShare = CalcLowerShare(settings.samples[upper - 1], settings.samples[upper], rpm);
    for (const uint32_t index : {upper - 1, upper})
        tune(m_motorBank->GetMember(index), settings.samples[index], index == upper ? 1.0f - lowerShare : lowerShare);

    // Even samples have one channel and odd ones the other, so the one that stays plays on. The other joins it at the same point of the
    // engine's round, or their firing strokes would cancel each other.
    for (const uint32_t index : {upper - 1, upper})
        m_motorMix->ReplaceMember(index % 2, m_motorBank->GetMember(index));
}

// --- The turbocharger, or the jet

// The turbocharger spins up slowly and is blown off fast.
static int32_t FollowBoost(int32_t level, int32_t target, bool isCut)
{
    if (isCut)
        return level - level / 32;
    return level + (target - level) / (target > level ? 32 : 8);
}

void cCarSound::TuneWhistle(const cCar* car)
{
    constexpr float loudest = 0.7f;
    cSound*         whistle = m_slots[CAR_SOUND_WHISTLE];
    const T_ENGINE &motor = car->motor, &jet = car->jet;
    if (whistle && motor.type == ENGINE_JET && motor.mState == ENGINE_RUNNING)
    {
        constexpr float levelPerBoost = 1536.0f, lowestPitch = 0.3f, highestPitch = 3.0f;
        const float     range = static_cast<float>(std::max(motor.maxRpm - motor.idleRpm, 1));
        const float     revs = static_cast<float>(motor.mRpm - motor.idleRpm) / range;
        const float     drowned = 0.5f * revs * revs * revs * revs;     // by the engine itself
        const int32_t   target = WholePart(levelPerBoost * motor.mBoost, 0, FULL_LEVEL);
        m_whistleLevel = std::min(FollowBoost(m_whistleLevel, target, motor.mCutCnt > 0), FULL_LEVEL);
        whistle->SetPitch(std::min(motor.mBoost + lowestPitch + revs, highestPitch));
        whistle->SetGain((1.0f - drowned) * GainOf(m_whistleLevel) * loudest);
    }
    else if (whistle && motor.type != ENGINE_JET && jet.mState != ENGINE_OFF)
    {
        constexpr int32_t levelPerThrottle = 32;
        const auto        throttle = WholePart((jet.mBoost + 1.0f) * car->jet.jetThrottle);
        m_whistleLevel = std::min(FollowBoost(m_whistleLevel, levelPerThrottle * throttle, jet.mCutCnt > 0), FULL_LEVEL);
        whistle->SetPitch(0.5f + static_cast<float>(jet.mRpm / 4) / PITCH_UNIT);
        whistle->SetGain(GainOf(m_whistleLevel) * loudest);
    }
}

// --- Which of them play

void cCarSound::StartAndStopEngine(cCar* car, bool isFar)
{
    const int16_t state = car->motor.mState;
    const int16_t whistler = car->motor.type == ENGINE_JET ? state : car->jet.mState;

    if (!isFar && state == ENGINE_OFF && IsPlaying(CAR_SOUND_MOTOR))
        SendMotionSeatEvent(car, SEAT_EVENT_ENGINE_STOP);
    if (!isFar && state == ENGINE_IGNITING && m_slots[CAR_SOUND_STARTER] && !IsPlaying(CAR_SOUND_STARTER))
    {
        SendMotionSeatEvent(car, SEAT_EVENT_ENGINE_START);
        PlayCarSoundSlot(car, CAR_SOUND_STARTER, GameLink.volume);
    }
    if (state == ENGINE_OFF)
        Keep(CAR_SOUND_STARTER, false);
    Keep(CAR_SOUND_MOTOR, state == ENGINE_RUNNING && !isFar);
    Keep(CAR_SOUND_IDLE, state == ENGINE_RUNNING && isFar);
    Keep(CAR_SOUND_WHISTLE, !isFar && (car->motor.type == ENGINE_JET ? whistler == ENGINE_RUNNING : whistler != ENGINE_OFF));
}

// The zone's own handler knows its reverb.
static void EnterReverbZone(const cCar* car)
{
    const T_TRIGGER* zone = car->race.mReverbTrigger;
    if (car->device.playerKind == PLAYER_LOCAL && car->race.touched.mEvents & RACE_EVENT_REVERB && zone && zone->object->eventHandler)
        SetHandlerValue(zone->object->eventHandler, reinterpret_cast<uintptr_t>(zone->object), 0);
}

void cCarSound::SoundEngine(cCar* car)
{
    const bool isFar = IsFar(car);
    if (car->motor.mState == ENGINE_RUNNING)
    {
        PlayCues(car);
        FollowThrottle(car);
        MixEngine(car, isFar);
    }
    else
    {
        m_lastGear = car->drivetrain.gearbox.mGear;
    }
    TuneWhistle(car);
    EnterReverbZone(car);
    StartAndStopEngine(car, isFar);
}
