/*
 * Lets a set of sounds act as one cSound. Membership is kept twice, in the bank's m_members and in
 * the sound's m_banks, and the two have to stay in step. AcquireVoice gathers the members' voices
 * before the bank plays, and ReleaseVoice stops the members. The lock is taken again in nested
 * calls, such as AddSoundToBank under Duplicate, so it has to nest on one thread.
 */
#include "sound/sound_bank.h"

#include <AL/al.h>

#include <algorithm>

#include "sound/sound_manager.h"
#include "sound/voices.h"

// Compared with voices, not members, because a member may be a bank with several.
constexpr uint32_t FULL_BANK = 50;      // voices

// Leave comes before RemoveResource, so a member freed here no longer points back to this bank and
// can't be erased from m_members during the walk.
cSoundBank::~cSoundBank()
{
    Stop();
    for (const T_SOUND_MEMBER& member : m_members)
    {
        Leave(member.sound);
        if (!member.isBorrowed)
            RemoveResource(member.sound);
    }
}

cSound* cSoundBank::Duplicate() const
{
    const cSoundLock lock;
    cSoundBank*      copy = new cSoundBank;
    for (const T_SOUND_MEMBER& member : m_members)
        AddSoundToBank(copy,
                       static_cast<cSound*>(DuplicateResource(&SoundManager.sounds, member.sound, RES_ACTIVATE | RES_DUPLICATE_0100)));
    copy->CopySoundParameters(this);
    return copy;
}

// --- Members

bool cSoundBank::Add(cSound* sound)
{
    if (!sound || CountVoices() >= FULL_BANK)
        return false;
    // Asked before the next line adds this bank: a sound in no bank yet becomes this one's own,
    // while one that is already in a bank is borrowed and not freed here.
    m_members.push_back({sound, !sound->m_banks.empty()});
    sound->m_banks.push_back(this);
    return true;
}

bool AddSoundToBank(cSoundBank* bank, cSound* sound)
{
    const cSoundLock lock;
    return bank->Add(sound);
}

cSound* cSoundBank::GetMember(uint32_t index) const
{
    const cSoundLock lock;
    return index < m_members.size() ? m_members[index].sound : nullptr;
}

void cSoundBank::Forget(const cSound* sound)
{
    std::erase_if(m_members, [sound](const T_SOUND_MEMBER& member) { return member.sound == sound; });
}

void cSoundBank::Leave(cSound* sound) const
{
    const auto entry = std::find(sound->m_banks.begin(), sound->m_banks.end(), this);
    if (entry != sound->m_banks.end())
        sound->m_banks.erase(entry);
}

// The pitches of the members may change, but not their ratio.
uint32_t cSoundBank::FindPlaceBesideOthers(const cSound* sound) const
{
    const auto frames = sound->m_format.size / std::max(sound->m_format.frameBytes, 1u);
    for (const auto& [other, isBorrowed] : m_members)
    {
        const double pitch = other->GetValue(SOUND_PITCH) * other->m_format.rate;
        // Scaled by the ratio of speeds: at pitch 1, 88200 frames played at 44100 Hz are 44100 at
        // 22050 Hz, and in a sound of 30000 frames that wraps to 14100. The tests keep both
        // divisors from being 0.
        if (other->m_voice && other != sound && pitch > 0.0 && frames > 0)
            return static_cast<uint32_t>(other->GetPlayedFrames() * (sound->GetValue(SOUND_PITCH) * sound->m_format.rate / pitch)) % frames;
    }
    return 0;
}

void cSoundBank::ReplaceMember(uint32_t index, cSound* sound)
{
    const cSoundLock lock;
    if (!sound || index >= m_members.size() || m_members[index].sound == sound)
        return;

    cSound* old      = m_members[index].sound;
    m_members[index] = {sound, true};
    Leave(old);
    sound->m_banks.push_back(this);
    if (!old->m_voice)
        return;
    // The voice moves before the old sound stops, so that it isn't given up with it. The old sound
    // has left m_members by now and FindPlaceBesideOthers skips the new one, so the place comes
    // from the others.
    sound->TakeOverVoice(old);
    old->Stop();
    alSourcei(sound->Source(), AL_SAMPLE_OFFSET, static_cast<ALint>(FindPlaceBesideOthers(sound)));
    if (!IsPaused())
        alSourcePlay(sound->Source());
}

void cSoundBank::SetMemberPitches(const float* pitches, uint32_t count)
{
    const cSoundLock lock;
    // Surplus values are ignored, and members past count keep their pitch.
    for (uint32_t i = 0; i < std::min(count, CountMembers()); ++i)
        m_members[i].sound->SetPitch(pitches[i]);
}

void cSoundBank::SetMemberGains(const float* gains, uint32_t count)
{
    const cSoundLock lock;
    for (uint32_t i = 0; i < std::min(count, CountMembers()); ++i)
        m_members[i].sound->SetGain(gains[i]);
}

bool cSoundBank::Activate()
{
    // A member that can't be activated is gone afterwards, from here too.
    uint32_t index = 0;
    while (cSound* member = GetMember(index))
    {
        const uint32_t before = CountMembers();
        ActivateResource(member);
        // If the member vanished, the next one has slid into its place: with three, losing index 1
        // puts the third there, so the index stays.
        if (CountMembers() == before)
            ++index;
    }
    return true;
}

void cSoundBank::Deactivate()
{
    const cSoundLock lock;
    for (const T_SOUND_MEMBER& member : m_members)
        if (!member.isBorrowed)
            DeactivateResource(member.sound);
}

// --- Voices

uint32_t cSoundBank::CountVoices() const
{
    uint32_t voices = 0;
    for (const T_SOUND_MEMBER& member : m_members)
        voices += member.sound->CountVoices();
    return voices;
}

// A member that plays by itself keeps the voice it has.
uint32_t cSoundBank::CountMissingVoices() const
{
    uint32_t missing = 0;
    for (const T_SOUND_MEMBER& member : m_members)
        missing += member.sound->HasVoices() ? 0 : member.sound->CountVoices();
    return missing;
}

bool cSoundBank::AcquireVoice()
{
    if (m_hasVoices)
        return true;

    // Asked again after each success: what had to stop may have been a member.
    while (CountMissingVoices() > CountFreeVoices())
        if (!MakeVoicesFree(CountMissingVoices(), GetPriority()))
            return false;

    // all_of is true for no members, so without the first test an empty bank would claim to have
    // voices.
    m_hasVoices = !m_members.empty() &&
                  std::all_of(m_members.begin(), m_members.end(),
                              [](const T_SOUND_MEMBER& member) { return member.sound->AcquireVoice(); });
    return m_hasVoices;
}

// Stops borrowed members as well, and those that were playing before the bank started.
void cSoundBank::ReleaseVoice()
{
    for (const T_SOUND_MEMBER& member : m_members)
        member.sound->Stop();
    m_hasVoices = false;
}

bool cSoundBank::IsStopped() const
{
    const cSoundLock lock;
    // Without voices of its own the bank counts as stopped, even while PlayBankSound has a member
    // playing.
    return !m_hasVoices ||
           std::all_of(m_members.begin(), m_members.end(), [](const T_SOUND_MEMBER& member) { return member.sound->IsStopped(); });
}

// The resource must be a bank; a number past the end plays nothing.
void PlayBankSound(T_RESOURCE* bank, uint32_t number)
{
    const cSoundLock lock;
    if (cSound* sound = static_cast<cSoundBank*>(bank)->GetMember(number))
        sound->Start();
}
