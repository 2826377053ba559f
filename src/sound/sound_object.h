// What can be played. A sound keeps its settings and has a voice of the output device only while it plays, so there may be
// far more sounds than voices. Its classes are samples, streams (music) and banks.
//
//     cSound* horn = OpenSound("Anvil\\AnvilHorn.wav", SOUND_OF_ITS_OWN);
//     horn->SetLooping(true);
//     horn->Play();
//     RemoveResource(horn);
//
// Every call may come from any task.
#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <span>
#include <vector>

#include "exec/memory/memory.h"
#include "exec/resource/resource.h"
#include "vuzivov/vector.h"

class cSound;
class cSoundBank;
struct T_SOUND_GROUP;
struct t_Voice_Tab;

enum T_SOUND_VALUE : uint32_t
{
    SOUND_PITCH,
    SOUND_GAIN,                 // all gains lie between 0 and 1
    SOUND_MIN_GAIN,             // limits of the gain after all that distance does to it
    SOUND_MAX_GAIN,
    SOUND_REFERENCE_DISTANCE,   // up to here a sound is as loud as its gain says
    SOUND_MAX_DISTANCE,         // from here on it gets no quieter
    SOUND_ROLLOFF_FACTOR,
    SOUND_CONE_INNER_ANGLE,     // radians: inside all of the sound is heard, outside the next what the outer gains leave
    SOUND_CONE_OUTER_ANGLE,
    SOUND_CONE_OUTER_GAIN,
    SOUND_CONE_OUTER_GAIN_HF,   // HF: of high frequencies
    SOUND_DIRECT_GAIN,          // straight to the speakers
    SOUND_DIRECT_GAIN_HF,
    SOUND_SEND_GAIN,            // to the reverb
    SOUND_SEND_GAIN_HF,
    SOUND_VALUES,
};

enum T_SOUND_MODE : uint32_t
{
    SOUND_AT_LISTENER = 1,      // as near as can be, wherever the listener goes
    SOUND_IN_WORLD    = 2,
};

struct T_SOUND_FORMAT
{
    uint32_t size;              // bytes of all samples; 0 for a stream
    uint32_t rate;              // frames a second
    uint32_t frameBytes;        // 2 mono, 4 stereo
};

struct T_PLAYING_SOUND : t_Node
{
    cSound* sound;
};

// Of a bank.
struct T_SOUND_MEMBER
{
    cSound* sound;
    bool    isBorrowed;         // it was another bank's when it came, and that one gives it back
};

class cSound : public T_RESOURCE, public cPoolObject
{
public:
    cSound();
    virtual ~cSound();
    cSound(const cSound&)            = delete;
    cSound& operator=(const cSound&) = delete;

    // --- Playing
    virtual bool Play();                // from the beginning, or on from a pause. False when more important sounds have all voices
    bool         Start();               // the same, but a paused sound stays paused
    void         Pause();
    void         Resume();
    void         Stop();
    bool         IsPlaying() const { return m_isPlaying; }      // also while it is paused
    bool         IsPaused() const { return m_isPaused; }
    virtual bool IsStopped() const;     // it has no voice, or nothing left to play

    // --- Settings, heard at once. A bank hands them on to its members.
    void         SetDefaults();
    void         SetValue(T_SOUND_VALUE which, float value);
    virtual void SetLooping(bool looping);
    void         SetPriority(uint8_t priority);     // a sound may take the voice of one that is no more important; 255 keeps its own
    void         SetMode(T_SOUND_MODE mode);
    void         SetSourceRelative(bool relative);  // its position is measured from the listener
    void         CopySoundParameters(const cSound* from);

    void SetPitch(float pitch) { SetValue(SOUND_PITCH, pitch); }
    void SetGain(float gain) { SetValue(SOUND_GAIN, gain); }
    void SetMinGain(float gain) { SetValue(SOUND_MIN_GAIN, gain); }
    void SetMaxGain(float gain) { SetValue(SOUND_MAX_GAIN, gain); }
    void SetGainLimits(float minimum, float maximum, float gain);
    void SetReferenceDistance(float distance) { SetValue(SOUND_REFERENCE_DISTANCE, distance); }
    void SetMaxDistance(float distance) { SetValue(SOUND_MAX_DISTANCE, distance); }
    void SetRolloffFactor(float factor) { SetValue(SOUND_ROLLOFF_FACTOR, factor); }
    void SetDistanceAttenuation(float reference, float maximum, float rolloff);
    void SetConeInnerAngle(float angle) { SetValue(SOUND_CONE_INNER_ANGLE, angle); }
    void SetConeOuterAngle(float angle) { SetValue(SOUND_CONE_OUTER_ANGLE, angle); }
    void SetConeOuterGain(float gain) { SetValue(SOUND_CONE_OUTER_GAIN, gain); }
    void SetConeOuterGainHF(float gain) { SetValue(SOUND_CONE_OUTER_GAIN_HF, gain); }
    void SetDirectGain(float gain) { SetValue(SOUND_DIRECT_GAIN, gain); }
    void SetDirectGainHF(float gain) { SetValue(SOUND_DIRECT_GAIN_HF, gain); }
    void SetSendGain(float gain) { SetValue(SOUND_SEND_GAIN, gain); }
    void SetSendGainHF(float gain) { SetValue(SOUND_SEND_GAIN_HF, gain); }

    float   GetValue(T_SOUND_VALUE which) const;
    uint8_t GetPriority() const { return m_priority; }
    bool    IsLooping() const { return m_isLooping; }
    bool    IsSourceRelative() const { return m_isRelative; }
    const T_SOUND_FORMAT& GetFormat() const { return m_format; }

    // --- What its voice holds, with the sound system locked. Nothing without a voice.
    virtual std::span<const int16_t> GetQueuedData() const { return {}; }
    uint32_t                         GetPlayedFrames() const;                   // of that data
    virtual float                    GetOutputShare() const { return 1.0f; }    // what the user's volumes leave of its gain

    // --- Place. In a group, a position or direction becomes the sound's place on the group's body.
    void    SetPosition(const fvector& position);
    void    SetDirection(const fvector& direction);         // turns the cone on; (0, 0, 0) turns it off
    void    SetMatrix(const FMATRIX& matrix);
    void    SetPreviousPosition(const fvector& position);   // the next velocity is the way from here
    void    SetVelocity(const fvector& velocity);           // until the next update
    void    SetPositionXYZ(float x, float y, float z) { SetPosition({x, y, z}); }
    void    SetDirectionXYZ(float x, float y, float z) { SetDirection({x, y, z}); }
    FMATRIX GetMatrix() const;
    fvector GetPosition() const;
    fvector GetForward() const;

    // Called before each update with the sound system locked; may be null. It must not free the sound.
    void (*update)(cSound* sound) = nullptr;

    // --- For the sound system, which calls these with itself locked
    virtual void     Update();                          // once a frame while the sound plays
    virtual bool     AcquireVoice();                    // false when there is none for this sound
    virtual void     ReleaseVoice();
    virtual void     Bind() {}                          // puts the data on a voice that was just taken
    virtual bool     EndsByItself() const { return !m_isLooping; }
    virtual uint32_t CountVoices() const { return 1; }  // that it needs
    virtual bool     Activate() { return true; }        // makes it ready to play
    virtual void     Deactivate() {}
    virtual cSound*  Duplicate() const = 0;             // shares the data; null when that can't be read again
    void             JoinGroup(T_SOUND_GROUP* group, uint32_t slot);
    void             LeaveGroup();

protected:
    virtual std::span<const T_SOUND_MEMBER> Members() const { return {}; }
    virtual bool HasVoices() const { return m_voice != nullptr; }
    uint32_t     Source() const;            // 0 without a voice

    T_SOUND_FORMAT m_format{};

private:
    friend class cSoundBank;

    void CollectSources(std::vector<uint32_t>* sources) const;
    void CallForSources(void (*function)(int count, const uint32_t* sources)) const;
    void TakeOverVoice(cSound* from);
    void ApplyAll();
    void ApplyValue(T_SOUND_VALUE which);
    void ApplyGain();
    void ApplyPlace() const;
    void MeasureVelocity();
    void SetConeShare(float share);         // 1: the listener is inside the cone, or there is none
    void UpdateCone();
    void UpdatePlace();
    void KeepPlaceInGroup() const;
    void AimAlong(const fvector& direction);

    std::array<float, SOUND_VALUES> m_values;
    FMATRIX  m_matrix;                      // row 2 is the direction
    fvector  m_previousPosition{};
    fvector  m_velocity{};                  // units a second
    float    m_coneGain      = 1.0f;        // what the cone leaves in the listener's direction
    float    m_coneGainHF    = 1.0f;
    float    m_sourceGain    = 0.0f;        // as the voice has it
    bool     m_isDirectional = false;       // the cone counts
    bool     m_isRelative    = true;
    T_SOUND_MODE m_mode      = SOUND_AT_LISTENER;

    // Written with the sound system locked, read by anyone.
    std::atomic<uint8_t> m_priority  = 255;
    std::atomic<bool>    m_isLooping = false;
    std::atomic<bool>    m_isPlaying = false;
    std::atomic<bool>    m_isPaused  = false;

    t_Voice_Tab*             m_voice = nullptr;
    T_PLAYING_SOUND          m_playingNode{};
    T_SOUND_GROUP*           m_group = nullptr;
    uint32_t                 m_slot  = 0;
    std::vector<cSoundBank*> m_banks;       // that it is a member of
};
