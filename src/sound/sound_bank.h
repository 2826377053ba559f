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

    // The new member plays on with the old one's voice, from where it would be had it begun with the others. Neither is the bank's to
    // give back then. Null changes nothing.
    void ReplaceMember(uint32_t index, cSound* sound);

    bool    IsStopped() const override;
    bool    AcquireVoice() override;
    void    ReleaseVoice() override;
    uint32_t CountVoices() const override;
    bool    Activate() override;
    void    Deactivate() override;
    cSound* Duplicate() const override;

protected:
    std::span<const T_SOUND_MEMBER> Members() const override { return m_members; }
    bool HasVoices() const override { return m_hasVoices; }

private:
    friend bool AddSoundToBank(cSoundBank*, cSound*);
    friend class cSound;

    uint32_t CountMissingVoices() const;
    uint32_t FindPlaceBesideOthers(const cSound* sound) const;      // a frame of its data
    bool Add(cSound* sound);
    void Forget(const cSound* sound);           // a member that is being freed
    void Leave(cSound* member) const;           // a member that stays

    std::vector<T_SOUND_MEMBER> m_members;
    bool                        m_hasVoices = false;
};

// The bank gives the sound back with itself. False for null and for a full bank.
bool AddSoundToBank(cSoundBank* bank, cSound* sound);

// Plays a member of a bank that was opened by name; for gadgets.
void PlayBankSound(T_RESOURCE* bank, uint32_t number);
