// Banks: sounds that play together, and who gives them back.
#include "sound_context.h"

// Plays pure tones through banks and tells from loudness and pitch which members are heard. A
// sound can belong to several banks at once, so the tests also follow its lifetime: it outlives
// one bank while another still holds it, and a freed sound drops out of the banks that held it.
// Members are addressed by index, in the order in which the helper adds them.
class Banks : public cSoundTest
{
protected:
    static cSoundBank* NewBankOf(const std::vector<cSound*>& sounds)
    {
        cSoundBank* bank = NewSoundBank("bank");
        for (cSound* sound : sounds)
            EXPECT_TRUE(AddSoundToBank(bank, sound));
        return bank;
    }
};

TEST_F(Banks, PlayPauseAndStopTogether)
{
    cSound*     low  = NewTone(1.0, 441);
    cSound*     high = NewTone(1.0, 882);
    cSoundBank* bank = NewBankOf({low, high});
    PlayLoop(bank);
    const float both[]     = {0.5f, 0.5f};
    const float lowAlone[] = {0.5f, 0.0f};
    bank->SetMemberGains(both, 2);
    const T_HEARD together = Listen(30, 2);
    bank->SetMemberGains(lowAlone, 2);
    const T_HEARD single = Listen(30, 2);
    // Tones of different pitch add by power, not by amplitude, so two equally loud ones are the
    // square root of 2 louder than one.
    EXPECT_NEAR(together.left, single.left * std::sqrt(2.0), 0.01);
    // Over 30 passes, half a second, one counted wave more or less is 2 Hz, hence the tolerance of
    // 4.
    EXPECT_NEAR(single.pitch, 441, 4);

    bank->Pause();
    EXPECT_NEAR(Listen(10, 2).left, 0.0, 0.001);
    bank->Resume();
    EXPECT_NEAR(Listen(10, 2).left, single.left, 0.01);
    bank->Stop();
    EXPECT_NEAR(Listen(10, 2).left, 0.0, 0.001);
    EXPECT_TRUE(low->IsStopped());
}

TEST_F(Banks, EndWithTheirLongestMember)
{
    cSoundBank* bank = NewBankOf({NewTone(0.1), NewTone(0.3)});
    bank->SetGain(0.3f);
    ASSERT_TRUE(bank->Play());
    // The bank lasts as long as its tone of 0.3 seconds, give or take one control pass, though the
    // other ends after 0.1.
    EXPECT_NEAR(Listen(60).frames, 0.3 * RATE, PASS_FRAMES);
    EXPECT_FALSE(bank->IsPlaying());
}

TEST_F(Banks, NewMemberPlaysOnInPlaceOfTheOld)
{
    cSound* low   = NewTone(1.0, 441);
    cSound* high  = NewTone(1.0, 882);
    cSoundBank* all = NewBankOf({low, high});
    cSoundBank* mix = NewBankOf({low});
    PlayLoop(mix);
    high->SetLooping(true);
    EXPECT_NEAR(Listen(30, 2).pitch, 441, 4);
    mix->ReplaceMember(0, high);
    // Neither an index past the end nor a null sound may change anything: the pitch below must
    // still be that of the second tone.
    mix->ReplaceMember(7, low);
    mix->ReplaceMember(0, nullptr);      // a sound whose file is missing
    EXPECT_NEAR(Listen(30, 2).pitch, 882, 4);
    EXPECT_TRUE(low->IsStopped());

    // Both sounds are still the first bank's: freed once, with it.
    RemoveResource(mix);
    EXPECT_NEAR(Listen(10, 2).left, 0.0, 0.001);
    // The removed bank held the second tone, but the first bank holds both, so neither may be gone
    // yet.
    EXPECT_EQ(CountListEntries(&SoundManager.sounds), 2u);
    RemoveResource(all);
    EXPECT_TRUE(IsListEmpty(&SoundManager.sounds));
}

// As an engine's loops do: one may be recorded at twice the other's speed.
TEST_F(Banks, NewMemberIsInStepWithTheOthers)
{
    cSound*     low  = NewTone(1.0, 441);
    cSound*     high = NewTone(1.0, 882);
    cSound*     gone = NewTone(1.0, 441);
    cSoundBank* all  = NewBankOf({low, high, gone});
    cSoundBank* mix  = NewBankOf({low, gone});
    // This bank is never played. It only gives all three tones the same looping and gain in one
    // call.
    all->SetLooping(true);
    all->SetGain(0.4f);
    // At half speed the 882 Hz tone sounds at 441 Hz, so it adds fully to the low one only if it
    // joins at the matching place in its data; out of step they would partly cancel.
    high->SetPitch(0.5f);
    PlayLoop(mix);
    const double inStep = Listen(10, 2).left;
    // A pass holds 7.35 waves of 441 Hz, so changing the number of passes makes the swaps fall on
    // different phases of the wave.
    for (int passes = 7; passes < 12; ++passes)
    {
        mix->ReplaceMember(1, high);
        EXPECT_NEAR(Listen(passes, 2).left, inStep, 0.02);
        mix->ReplaceMember(1, gone);
        EXPECT_NEAR(Listen(passes, 2).left, inStep, 0.02);
    }
}

TEST_F(Banks, ForgetASoundThatIsFreedAndHaveRoomForFifty)
{
    cSound*     tone  = NewTone(0.01);
    cSoundBank* bank  = NewBankOf({tone, NewTone(0.01)});
    cSoundBank* other = NewBankOf({tone});
    RemoveResource(tone);
    EXPECT_EQ(bank->CountMembers(), 1u);
    EXPECT_EQ(other->CountMembers(), 0u);
    EXPECT_FALSE(other->Play());
    // The remaining tone has moved up to index 0, which leaves index 1 past the end.
    EXPECT_EQ(bank->GetMember(1), nullptr);

    while (bank->CountMembers() < 50)
        ASSERT_TRUE(AddSoundToBank(bank, NewTone(0.01)));
    // The bank is full with 50 members, and one more is refused rather than replacing another.
    EXPECT_FALSE(AddSoundToBank(bank, NewTone(0.01)));
    EXPECT_FALSE(AddSoundToBank(other, nullptr));
}

// A truck's own copy of the game's sounds.
TEST_F(Banks, CopyPlaysOnTheSharedDataWithSettingsOfItsOwn)
{
    cSoundBank* bank = NewBankOf({NewTone(), NewTone()});
    bank->SetLooping(true);
    bank->SetGain(0.5f);
    cSoundBank* copy = static_cast<cSoundBank*>(DuplicateResource(&SoundManager.banks, bank, RES_ACTIVATE | RES_DUPLICATE_0100));
    ASSERT_TRUE(copy);
    // The original goes before the copy is played, so the copy must have members of its own and
    // the sample data must outlive the bank it came from.
    RemoveResource(bank);
    EXPECT_EQ(copy->CountMembers(), 2u);
    EXPECT_TRUE(copy->GetMember(1)->Play());
    const double half = Listen(30, 2).left;
    EXPECT_GT(half, 0.05);
    copy->GetMember(1)->SetGain(1.0f);
    // Twice the loudness shows that the gain of 0.5 was copied. Both measurements together take 64
    // passes, more than the 60 of a tone, so the looping must have been copied as well.
    EXPECT_NEAR(Listen(30, 2).left, 2 * half, 0.01);

    PlayBankSound(copy, 0);
    EXPECT_TRUE(copy->GetMember(0)->IsPlaying());
    // Index 2 is past the last member; the call just has to return.
    PlayBankSound(copy, 2);
}
