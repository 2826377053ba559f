// What a car sounds like: its engine as samples that fade into each other, starter, whistle, cues, horn, tyres and
// crashes. All lie in one group that follows the body. Nothing here changes how the car drives, but for the starter's
// length, which is the time that the motor takes to start.
#pragma once

#include <array>
#include <cstdint>
#include <string>

class cCar;
class cSound;
class cSoundBank;
struct t_Script;
struct T_SOUND_GROUP;

enum T_CAR_SOUND_SLOT : uint32_t
{
    CAR_SOUND_MOTOR,
    CAR_SOUND_IDLE,             // the whole engine of a car that is far away
    CAR_SOUND_WHISTLE,
    CAR_SOUND_STARTER,
    CAR_SOUND_SKID,
    CAR_SOUND_CRASH,
    CAR_SOUND_ROLL,
    CAR_SOUND_HORN,
    CAR_SOUND_GEAR_KNOCK,
    CAR_SOUND_GEAR_HISS,
    CAR_SOUND_BRAKE_HISS,
    CAR_SOUND_SLOTS,
};

// In the order of the section "Hit" of Material_Sounds.ini.
enum T_CRASH_SOUND : uint32_t
{
    CRASH_INTO_WORLD,
    CRASH_INTO_CAR,
};

constexpr uint32_t MOST_ENGINE_SAMPLES = 6;

struct T_ENGINE_SAMPLE
{
    float   pitch;              // at 4096 scaled rpm
    float   gain;
    int32_t lowRpm, highRpm;    // where it is heard
};

// The line "SOUND".
struct T_CAR_SOUND_SETTINGS
{
    int32_t         pitchScale = 1024;      // 1024: the rpm as they are
    int32_t         noiseShift = 15;        // the pitch trembles by up to 32768 >> this many rpm
    int32_t         sampleCount = 0;
    T_ENGINE_SAMPLE samples[MOST_ENGINE_SAMPLES] = {};
    std::string     folder, baseName, loopName, starterName, hornName, extraName;
    float           minMixGain = 0.7f;      // of the engine's high frequencies, off the throttle
};

class cCarSound
{
public:
    cCarSound() = default;
    ~cCarSound();
    cCarSound(const cCarSound&) = delete;
    cCarSound& operator=(const cCarSound&) = delete;

    void ReadCarSound(cCar* car, t_Script* script);     // after the motor's line; a second one is ignored. Silent without the sound system
    void WriteCarSound(t_Script* script) const;
    void ResetCarSound(const cCar* car);
    void RefreshCarSound(cCar* car);                    // once a step
    void StopCarSounds();
    void PlayWarning();                                 // of the cab

    bool           IsPlaying(T_CAR_SOUND_SLOT slot) const;
    T_SOUND_GROUP* GetGroup() const { return m_group; }                 // as the sound system has the car; null for a silent one

    T_CAR_SOUND_SETTINGS settings;

    // Written by the car's other components during a step
    bool          hornOn = false;
    int32_t       crashLevel = 0;           // the step's largest impact x 1000
    T_CRASH_SOUND crashSound = CRASH_INTO_WORLD;

private:
    struct T_GROUND_NOISE;

    static constexpr int32_t FULL_LEVEL = 0x3FFF;
    static constexpr float   HEARD_WITHIN = 250.0f;     // m; farther away a car starts nothing but its engine

    static float GainOf(int32_t level);                 // with the game's volume

    // --- car_sound.cpp
    void    OpenEngineSounds(const cCar* car);
    void    OpenCues(cCar* car);
    void    CopySurfaceSounds();
    cSound* LoadCarSample(const std::string& name, bool isLooping, uint32_t quiet = 0) const;     // RES_QUIET: a truck may lack it
    void    SetSlot(T_CAR_SOUND_SLOT slot, cSound* sound);
    void    PlayCarSoundSlot(const cCar* car, T_CAR_SOUND_SLOT slot, float gain);
    void    Keep(T_CAR_SOUND_SLOT slot, bool isPlaying);

    // --- car_sound_engine.cpp
    void PlayCues(const cCar* car);
    void FollowThrottle(const cCar* car);
    bool IsFar(const cCar* car) const;
    void MixEngine(const cCar* car, bool isFar);
    void TuneWhistle(const cCar* car);
    void StartAndStopEngine(cCar* car, bool isFar);
    void SoundEngine(cCar* car);

    // --- car_sound_surface.cpp
    void SoundHorn(const cCar* car);
    bool TimeTrafficHorn();
    void SoundSkid(const cCar* car, const T_GROUND_NOISE& ground);
    void SoundCrash(const cCar* car);
    void SoundRolling(const cCar* car, const T_GROUND_NOISE& ground);
    void SoundSurfaces(const cCar* car);

    T_SOUND_GROUP* m_group = nullptr;       // null until the line is read
    std::array<cSound*, CAR_SOUND_SLOTS> m_slots{};     // any may be null
    cSoundBank*    m_motorMix = nullptr;    // the two samples that are heard
    cSoundBank*    m_motorBank = nullptr;   // all of them
    cSoundBank*    m_skidBank = nullptr;    // these three may be null
    cSoundBank*    m_crashBank = nullptr;
    cSoundBank*    m_rollBank = nullptr;
    cSound*        m_extra = nullptr;

    int32_t m_throttleLevel = 0;            // the pedal, smoothed; 0 to FULL_LEVEL, as the next two
    int32_t m_whistleLevel = 0;
    int32_t m_skidLevel = 0;
    int32_t m_brakeSum = 0;                 // pedal x steps since the brakes last hissed
    int32_t m_lastBrake = 0;
    int32_t m_lastGear = 0;
    int32_t m_hornSteps = 0;                // left of traffic's blast and of the rest after it
    int32_t m_hornRest = 0;                 // steps of that rest
    float   m_brightness = 1.0f;            // gain of the engine's high frequencies
    float   m_listenerDistance = 0.0f;      // m
    int32_t m_seed = 1;                     // its own: a replay must not depend on who listens
};
