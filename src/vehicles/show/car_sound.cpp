// A car's sounds come and go.
#include "vehicles/show/car_sound.h"

#include <algorithm>
#include <numbers>

#include "dynamics/handler_line.h"
#include "dynamics/world.h"
#include "intuition/application/application.h"
#include "sound/sound.h"
#include "vehicles/car.h"

// Reads a car's sound settings from its script, opens the samples into one sound group, and
// starts, stops and places them as the car runs. ReadCarSound fills the settings and then the
// slots. A car without a group stays silent, and the methods that play or free sounds do nothing
// for it. Once a step RefreshCarSound moves the group to the body, measures the listener's
// distance and hands over to SoundEngine and SoundSurfaces, which play through Keep and
// PlayCarSoundSlot. m_slots mirrors the group's slots, so SetSlot changes both together.
constexpr char  SOUND_LINE[] = "SOUND";
constexpr float REFERENCE_DISTANCE = 5.0f;      // m within which a car is at its loudest

// --- The script's line

static void ReadSoundLine(uint16_t, t_sList* fields)
{
    // The number of fields tells two layouts apart: with four samples there are 3 + 4 * 4 + 6 = 25
    // values before the optional gain, with six there are 33.
    constexpr uint32_t longLine = 27, samplesOfShortLine = 4;
    T_FIELD_CURSOR     cursor = FirstField(fields);
    auto*              settings = UserOf<T_CAR_SOUND_SETTINGS>(cursor);
    const uint32_t     samples = CountSListEntries(fields) < longLine ? samplesOfShortLine : MOST_ENGINE_SAMPLES;
    settings->pitchScale = GetScriptNumber(&cursor);
    // MixEngine shifts a random number right by this, and a shift by 32 or more would be undefined
    // for 32 bits.
    settings->noiseShift = std::clamp(GetScriptNumber(&cursor), 0, 31);
    // Never more than the samples that the line describes: a count of 6 on a short line becomes 4.
    settings->sampleCount = std::clamp<int32_t>(GetScriptNumber(&cursor), 0, samples);
    // A braced list is evaluated from left to right, so the four reads take the fields in the
    // line's order: pitch, gain, lowest and highest rpm.
    for (T_ENGINE_SAMPLE& sample : std::span(settings->samples, samples))
        sample = {GetScriptFloat(&cursor), GetScriptFloat(&cursor), GetScriptNumber(&cursor), GetScriptNumber(&cursor)};
    for (std::string* name : {&settings->folder, &settings->baseName, &settings->loopName, &settings->starterName, &settings->hornName,
                              &settings->extraName})
        *name = GetScriptString(&cursor);
    // LoadCarSample joins folder and file name as they are. It also leaves the folder filled, by
    // which ReadCarSound knows that a line was read.
    if (!settings->folder.ends_with('\\'))
        settings->folder += '\\';
    // This last field is optional; without it the default of 0.7 stays.
    if (cursor->succ)
        settings->minMixGain = GetScriptFloat(&cursor);
}

void cCarSound::WriteCarSound(t_Script* script) const
{
    T_SCRIPT_COMMAND_SAVE* line = AddScriptCommandName(script, SOUND_LINE);
    for (const int32_t number : {settings.pitchScale, settings.noiseShift, settings.sampleCount})
        WriteScriptLong(line, number);
    // All six samples are written, whatever sampleCount says, so a line that was read as a short
    // one comes back as a long one, with zeros for the samples it lacked.
    for (const T_ENGINE_SAMPLE& sample : settings.samples)
    {
        WriteScriptFloat(line, sample.pitch);
        WriteScriptFloat(line, sample.gain);
        WriteScriptLong(line, sample.lowRpm);
        WriteScriptLong(line, sample.highRpm);
    }
    for (const std::string* name : {&settings.folder, &settings.baseName, &settings.loopName, &settings.starterName, &settings.hornName,
                                    &settings.extraName})
        WriteScriptString(line, name->c_str());
    WriteScriptFloat(line, settings.minMixGain);
}

// --- Opening

static void PlaceInWorld(cSound* sound)
{
    sound->SetMode(SOUND_IN_WORLD);
    sound->SetRolloffFactor(1.0f);
    sound->SetReferenceDistance(REFERENCE_DISTANCE);
}

cSound* cCarSound::LoadCarSample(const std::string& name, bool isLooping, uint32_t quiet) const
{
    // A name that the script leaves blank is asked for quietly, whatever the caller wants.
    const uint32_t     flags = uint32_t{SOUND_OF_ITS_OWN} | RES_OWN_NAME | (name.empty() ? uint32_t{RES_QUIET} : quiet);
    const std::string  path = settings.folder + name;
    auto*              sound = static_cast<cSound*>(OpenAppResource(GameLink.application, &SoundManager.sounds, path.c_str(), flags, 0));
    if (!sound)
        return nullptr;
    sound->SetLooping(isLooping);
    PlaceInWorld(sound);
    return sound;
}

void cCarSound::SetSlot(T_CAR_SOUND_SLOT slot, cSound* sound)
{
    // SoundSkid and SoundRolling call this step after step, mostly with the sound that is already
    // there. A null leaves the slot's earlier sound in place.
    if (!sound || sound == m_slots[slot])
        return;
    m_slots[slot] = sound;
    SetGroupSlot(m_group, sound, slot, false, false);
}

// A jet blows backwards, and is dull from the front.
static void AimJet(cSound* jet)
{
    constexpr float degree = std::numbers::pi_v<float> / 180.0f;
    jet->SetDirection({0, 1, 0});
    jet->SetConeInnerAngle(60 * degree);
    jet->SetConeOuterAngle(120 * degree);
    jet->SetConeOuterGain(0.8f);
    jet->SetConeOuterGainHF(0.4f);
    // Replaces the distance that PlaceInWorld set, so the sample must have been loaded before: 10
    // m instead of 5.
    jet->SetReferenceDistance(2 * REFERENCE_DISTANCE);
}

void cCarSound::OpenEngineSounds(const cCar* car)
{
    m_motorBank = NewSoundBank("Motor_bank");
    m_motorMix = NewSoundBank("Motor_mix");
    // Files count from 1 and bank members from 0: "_1" is member 0 and belongs to
    // settings.samples[0]. MixEngine uses one index for both, so the order matters.
    for (int32_t number = 1; number <= settings.sampleCount; ++number)
        AddSoundToBank(m_motorBank, LoadCarSample(settings.baseName + "_" + std::to_string(number), true));
    // MixEngine mixes only while the mix has two members; from then on it swaps them by even and
    // odd index.
    for (uint32_t channel = 0; channel < 2; ++channel)
        AddSoundToBank(m_motorMix, m_motorBank->GetMember(channel));
    m_motorMix->SetLooping(true);
    PlaceInWorld(m_motorMix);
    SetSlot(CAR_SOUND_MOTOR, m_motorMix);
    SetSlot(CAR_SOUND_IDLE, LoadCarSample(settings.baseName, true));
    SetSlot(CAR_SOUND_WHISTLE, LoadCarSample(settings.loopName, true));
    // With any other motor the whistle follows car->jet, as in TuneWhistle; where the motor itself
    // is a jet, it isn't aimed.
    if (m_slots[CAR_SOUND_WHISTLE] && car->motor.type != ENGINE_JET)
        AimJet(m_slots[CAR_SOUND_WHISTLE]);
}

// The motor fires just before its starter ends.
static int16_t IgnitionStepsOf(const T_SOUND_FORMAT& starter)
{
    constexpr uint64_t overlap = 2, shortest = 10;
    const uint64_t     frames = starter.size / std::max(starter.frameBytes, 1u);
    const uint64_t     substeps = frames * static_cast<uint64_t>(SUBSTEP_RATE) / std::max(starter.rate, 1u);
    // Two seconds of sound give 2 * SUBSTEP_RATE - 2. Clamping before the subtraction keeps the
    // unsigned value from wrapping: an empty sample gives 12 - 2 = 10.
    return static_cast<int16_t>(std::clamp<uint64_t>(substeps, shortest + overlap, INT16_MAX) - overlap);
}

void cCarSound::OpenCues(cCar* car)
{
    SetSlot(CAR_SOUND_STARTER, LoadCarSample(settings.starterName, false));
    // Without a starter sample the motor keeps the ignitionSteps it had.
    if (const cSound* starter = m_slots[CAR_SOUND_STARTER])
        car->motor.ignitionSteps = IgnitionStepsOf(starter->GetFormat());
    SetSlot(CAR_SOUND_GEAR_KNOCK, LoadCarSample("Tak", false, RES_QUIET));
    SetSlot(CAR_SOUND_GEAR_HISS, LoadCarSample("LongPshit", false, RES_QUIET));
    SetSlot(CAR_SOUND_BRAKE_HISS, LoadCarSample("ShortPshit", false, RES_QUIET));
    SetSlot(CAR_SOUND_HORN, LoadCarSample(settings.hornName, true));
    if (cSound* horn = m_slots[CAR_SOUND_HORN])
        horn->SetDirection({0, -1, 0});
    // Has no slot in the group, so PlayWarning starts it directly, StopCarSounds doesn't reach it
    // and the destructor removes it separately.
    m_extra = LoadCarSample(settings.extraName, false);
    if (m_extra)
        m_extra->SetMode(SOUND_AT_LISTENER);
}

void cCarSound::CopySurfaceSounds()
{
    const struct { cSoundBank* original; cSoundBank** copy; T_CAR_SOUND_SLOT slot; } banks[] = {
        {GameLink.slipSounds, &m_skidBank, CAR_SOUND_SKID},
        {GameLink.hitSounds, &m_crashBank, CAR_SOUND_CRASH},
        {GameLink.rollSounds, &m_rollBank, CAR_SOUND_ROLL},
    };
    // Each car gets banks of its own, as it sets their priority, and the pitch and gain of what
    // they play, for itself. Member 0 only fills the slot until a surface or a crash picks
    // another.
    for (const auto& [original, copy, slot] : banks)
    {
        *copy = original ? static_cast<cSoundBank*>(DuplicateResource(&SoundManager.banks, original, RES_OWN_NAME)) : nullptr;
        if (!*copy)
            continue;
        PlaceInWorld(*copy);
        SetSlot(slot, (*copy)->GetMember(0));
    }
}

void cCarSound::ReadCarSound(cCar* car, t_Script* script)
{
    if (!settings.folder.empty())
        return;
    ReadHandlerLine(script, SOUND_LINE, SCRIPT_ALL_FIELDS, ReadSoundLine, &settings);
    // The settings are kept even without a sound system, so WriteCarSound can still write them.
    if (settings.folder.empty() || !FindResourceHandler(RESOURCE_SOUND_GROUP))
        return;
    // Must exist before the sounds are opened, since SetSlot puts them into it.
    m_group = NewSoundGroup("Car", CAR_SOUND_SLOTS);
    // Cars with different numbers get different random sequences, so their engines don't tremble
    // in unison.
    m_seed += static_cast<int32_t>(car->instanceNumber);
    OpenEngineSounds(car);
    OpenCues(car);
    CopySurfaceSounds();
}

cCarSound::~cCarSound()
{
    if (!m_group)
        return;
    const cSoundLock lock;
    RemoveResource(m_group);

    // The surfaces' sounds go with their banks.
    m_slots[CAR_SOUND_SKID] = m_skidBank;
    m_slots[CAR_SOUND_CRASH] = m_crashBank;
    m_slots[CAR_SOUND_ROLL] = m_rollBank;
    for (cSound* sound : m_slots)
        if (sound)
            RemoveResource(sound);
    // The motor's slot held m_motorMix, which is gone by now; these two never had a slot.
    for (cSound* sound : {static_cast<cSound*>(m_motorBank), m_extra})
        if (sound)
            RemoveResource(sound);
}

// --- Playing

float cCarSound::GainOf(int32_t level)
{
    // Full level is 16383 / 16384, just under 1; a level of 8192 gives half the game's volume.
    return static_cast<float>(level) / (FULL_LEVEL + 1) * GameLink.volume;
}

bool cCarSound::IsPlaying(T_CAR_SOUND_SLOT slot) const
{
    return m_slots[slot] && m_slots[slot]->IsPlaying();
}

// Acts only on a change, so it can be called each step without restarting a sound. An empty slot
// is ignored.
void cCarSound::Keep(T_CAR_SOUND_SLOT slot, bool isPlaying)
{
    if (m_slots[slot] && isPlaying != IsPlaying(slot))
        (isPlaying ? PlayGroupSlot : StopGroupSlot)(m_group, slot);
}

// A loop that plays goes on; anything else begins again.
void cCarSound::PlayCarSoundSlot(const cCar* car, T_CAR_SOUND_SLOT slot, float gain)
{
    cSound*    sound = m_slots[slot];
    // Beyond 250 m a sound that still plays gets its new gain, but nothing is started, except for
    // the local player's car.
    const bool isHeard = m_listenerDistance < HEARD_WITHIN || car->device.playerKind == PLAYER_LOCAL;
    if (!sound || !(isHeard || sound->IsPlaying()))
        return;
    sound->SetGain(gain);
    if (isHeard && !(sound->IsLooping() && sound->IsPlaying()))
        PlayGroupSlot(m_group, slot);
}

void cCarSound::PlayWarning()
{
    constexpr float gain = 0.8f;
    if (!m_extra)
        return;
    m_extra->SetGain(gain * GameLink.volume);
    m_extra->Start();
}

void cCarSound::StopCarSounds()
{
    // A silent car needs no test here: its slots are all null.
    for (uint32_t slot = 0; slot < CAR_SOUND_SLOTS; ++slot)
        Keep(static_cast<T_CAR_SOUND_SLOT>(slot), false);
}

// When voices run short, the player's car keeps all of its own; of the others the engines are the last to go.
void cCarSound::ResetCarSound(const cCar* car)
{
    // Comes before the test for a group, so that silent cars are cleared too.
    m_throttleLevel = m_whistleLevel = m_skidLevel = m_brakeSum = m_lastBrake = m_hornSteps = m_hornRest = crashLevel = 0;
    m_listenerDistance = 0.0f;
    hornOn = false;
    if (!m_group)
        return;

    const cSoundLock lock;
    const struct { cSound* sound; uint8_t local, other; } priorities[] = {
        {m_motorBank, 255, 206}, {m_motorMix, 255, 206}, {m_slots[CAR_SOUND_WHISTLE], 254, 205}, {m_slots[CAR_SOUND_IDLE], 253, 204},
        {m_skidBank, 252, 0},    {m_crashBank, 251, 0},  {m_rollBank, 250, 0},                   {m_extra, 249, 0},
    };
    for (const auto& [sound, local, other] : priorities)
        if (sound)
            sound->SetPriority(car->device.playerKind == PLAYER_LOCAL ? local : other);
    for (const T_CAR_SOUND_SLOT slot : {CAR_SOUND_MOTOR, CAR_SOUND_IDLE, CAR_SOUND_WHISTLE})
        if (m_slots[slot])
            m_slots[slot]->SetGain(0.0f);
}

void cCarSound::RefreshCarSound(cCar* car)
{
    if (!m_group)
        return;
    const cSoundLock lock;
    m_group->matrix = car->body->worldMatrix;
    const T_SOUND_LISTENER* listener = m_group->listener ? m_group->listener : SoundManager.listener;
    // With several steps to a frame, or in single steps, the sounds are left as they are; only the
    // group's place is kept up to date.
    if (listener && GameLink.stepsPerFrame <= 1 && !(DynamicsWorld->flags & DYN_SINGLE_STEP))
    {
        // Comes first, because IsFar and PlayCarSoundSlot decide by this distance.
        m_listenerDistance = FDist(&car->body->mQ, &listener->position);
        SoundEngine(car);
        if (car->device.link.type != LINK_DRONE)
            SoundSurfaces(car);
    }
    // Cleared after SoundSurfaces has used it, and also when sounds were skipped, so an old impact
    // isn't heard late.
    crashLevel = 0;
}
