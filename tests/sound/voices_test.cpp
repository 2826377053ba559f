// Which sounds play when there are more of them than voices.
#include "sound_context.h"

class Voices : public cSoundTest
{
protected:
    static cSound* PlayNewLoop(uint8_t priority)
    {
        cSound* tone = NewTone(0.01);
        tone->SetPriority(priority);
        tone->SetLooping(true);
        return tone->Play() ? tone : nullptr;
    }

    // Leaves no voice free.
    static std::vector<cSound*> PlayAll(uint8_t priority)
    {
        std::vector<cSound*> sounds;
        while (cSound* sound = PlayNewLoop(priority))
        {
            sounds.push_back(sound);
            if (!sounds[0]->IsPlaying())        // it had to go for the last one
            {
                sounds[0]->Play();              // and takes the next one's
                break;
            }
        }
        return sounds;
    }

    static size_t CountPlaying(const std::vector<cSound*>& sounds)
    {
        return size_t(std::count_if(sounds.begin(), sounds.end(), [](const cSound* sound) { return sound->IsPlaying(); }));
    }
};

TEST_F(Voices, GoToTheMoreImportantSound)
{
    const std::vector<cSound*> crowd = PlayAll(100);
    const size_t               all   = CountPlaying(crowd);
    ASSERT_GT(all, 60u);

    EXPECT_FALSE(PlayNewLoop(99));
    EXPECT_FALSE(PlayNewLoop(0));
    EXPECT_EQ(CountPlaying(crowd), all);

    cSound* important = PlayNewLoop(101);
    ASSERT_TRUE(important);
    EXPECT_EQ(CountPlaying(crowd), all - 1);
    EXPECT_TRUE(PlayNewLoop(100)) << "equal priority is enough";
    EXPECT_TRUE(important->IsPlaying());
    EXPECT_EQ(CountPlaying(crowd), all - 2);
}

TEST_F(Voices, HighestPriorityKeepsThem)
{
    std::vector<cSound*> crowd;
    while (cSound* sound = PlayNewLoop(255))
        crowd.push_back(sound);
    ASSERT_GT(crowd.size(), 60u);
    EXPECT_EQ(CountPlaying(crowd), crowd.size());
}

TEST_F(Voices, BankTakesAllThatItNeedsOrNone)
{
    const std::vector<cSound*> crowd = PlayAll(100);
    const size_t               all   = CountPlaying(crowd);
    cSoundBank*                bank  = NewSoundBank("bank");
    for (int i = 0; i < 3; ++i)
        AddSoundToBank(bank, NewTone());

    bank->SetPriority(100);
    EXPECT_FALSE(bank->Play());
    EXPECT_EQ(CountPlaying(crowd), all);

    // A sound that needs just one voice takes it from the bank's own.
    bank->SetPriority(101);
    EXPECT_TRUE(bank->Play());
    EXPECT_EQ(CountPlaying(crowd), all - 3);
    for (cSound* sound : crowd)
        sound->SetPriority(200);
    EXPECT_TRUE(PlayNewLoop(150));
    EXPECT_FALSE(bank->IsPlaying());
}

// What a bank can't use doesn't stay taken.
TEST_F(Voices, BankThatFindsNoRoomKeepsNone)
{
    const std::vector<cSound*> crowd = PlayAll(100);
    for (cSound* sound : crowd)
        sound->SetPriority(200);
    cSound*     member = NewTone();
    cSoundBank* bank   = NewSoundBank("bank");
    AddSoundToBank(bank, member);
    AddSoundToBank(bank, NewTone());
    bank->SetPriority(150);

    // One member plays by itself, and would have to go for the other.
    crowd[0]->Stop();
    member->SetPriority(100);
    ASSERT_TRUE(PlayLoop(member));
    EXPECT_FALSE(bank->Play());
    EXPECT_TRUE(PlayNewLoop(0));
}
