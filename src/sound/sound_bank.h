// Several sounds that start, pause and stop together, or just lie together. What is set on a bank is set on every member.
#pragma once

#include <vector>

#include "sound/sound_object.h"

class cSoundBank : public cSound
{
public:
    ~cSoundBank() override;     // gives back its members, but for those that were another bank's when they came

    uint32_t CountMembers() const { return static_cast<uint32_t>(m_members.size()); }
    cSound*  GetMember(uint32_t index) const;           // null past the end

    // Each value goes to the member at its place.
    void SetMemberPitches(const float* pitches, uint32_t count);
    void SetMemberGains(const float* gains, uint32_t count);

    // The new member plays on with the old one's voice. Neither is the bank's to give back then.
    void ReplaceMember(uint32_t index, cSound* sound);

    void SetValue(T_SOUND_VALUE which, float value) override;
    void SetLooping(bool looping) override;
    void SetPriority(uint8_t priority) override;
    void SetMode(T_SOUND_MODE mode) override;
    void SetSourceRelative(bool relative) override;
    void SetPosition(const fvector& position) override;
    void SetDirection(const fvector& direction) override;
    void SetMatrix(const FMATRIX& matrix) override;
    void SetPreviousPosition(const fvector& position) override;
    void SetVelocity(const fvector& velocity) override;

    bool     IsStopped() const override;
    void     Update() override;
    bool     AcquireVoice() override;
    void     ReleaseVoice() override;
    uint32_t CountVoices() const override;
    cSound*  Duplicate() const override;

    void Activate();            // its members' resources
    void Deactivate();

protected:
    bool HasVoices() const override { return m_hasVoices; }
    void CallForSources(T_SOURCE_CALL function) const override;

private:
    friend bool AddSoundToBank(cSoundBank*, cSound*);
    friend class cSound;

    struct T_MEMBER
    {
        cSound* sound;
        bool    isBorrowed;     // another bank gives it back
    };

    void Forget(const cSound* sound);

    std::vector<T_MEMBER> m_members;
    bool                  m_hasVoices = false;
};

// The bank gives the sound back with itself. False for null and for a full bank.
bool AddSoundToBank(cSoundBank* bank, cSound* sound);

// Plays a member of a bank that was opened by name; for gadgets.
void PlayBankSound(T_RESOURCE* bank, uint32_t number);
