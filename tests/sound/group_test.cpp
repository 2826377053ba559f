// Groups: sounds that go where a body goes.
#include "sound_context.h"

// Attaches looping tones to the slots of a group and moves the group through its update callback,
// which runs with the control passes. A sound's place in a slot is relative to the body, and its
// place in the world is worked out anew as the body moves. Other tests follow when a group counts
// as active, what happens to a sound that is replaced or freed, and from whose ears a group is
// heard.
class Groups : public cSoundTest
{
protected:
    T_SOUND_GROUP* group = NewSoundGroup("Car", 3);

    static cSound* NewLoop()
    {
        cSound* tone = NewTone();
        tone->SetLooping(true);
        return tone;
    }
};

TEST_F(Groups, SoundKeepsItsPlaceOnTheBody)
{
    cSound* horn = NewLoop();
    SetGroupSlot(group, horn, 1, false, false);
    // Set after the sound has joined the slot, this position counts from the body: with the body
    // at x = 5 the horn stands at 5, 0, 2.
    horn->SetPositionXYZ(0.0f, 0.0f, 2.0f);
    PlayGroupSlot(group, 1);
    EXPECT_TRUE(group->active);

    group->update = [](T_SOUND_GROUP* moved) { moved->matrix.m[12] = 5.0f; };
    const T_HEARD right = Listen(10, 4);
    EXPECT_GT(right.right, 2 * right.left);
    EXPECT_FLOAT_EQ(horn->GetPosition().x, 5.0f);
    EXPECT_FLOAT_EQ(horn->GetPosition().z, 2.0f);

    // The body turns, and the horn with it.
    group->update = [](T_SOUND_GROUP* moved) { FMatMakeYRot(&moved->matrix, std::numbers::pi_v<float>); };
    Listen(1);
    // Half a turn about y takes the horn from z = 2 to z = -2, within a single pass.
    EXPECT_NEAR(horn->GetPosition().z, -2.0f, 1e-5f);
}

TEST_F(Groups, AreActiveUntilTheLastSoundIsStopped)
{
    for (uint32_t slot = 0; slot < 2; ++slot)
    {
        SetGroupSlot(group, NewLoop(), slot, true, false);
        PlayGroupSlot(group, slot);
    }
    StopGroupSlot(group, 0);
    EXPECT_TRUE(group->active);
    StopGroupSlot(group, 1);
    EXPECT_FALSE(group->active);

    // An index past the end means the default slot.
    PlayGroupSlot(group, 3);
    EXPECT_TRUE(group->slots[0].sound->IsPlaying());
    RemoveResource(group);
    EXPECT_NEAR(Listen(10, 2).Sum(), 0.0, 0.001);
}

TEST_F(Groups, EmptySlotPlaysNothing)
{
    PlayGroupSlot(group, 2);
    StopGroupSlot(group, 2);
    // Playing a slot without a sound must not mark the group as active, for no sound would ever
    // end that.
    EXPECT_FALSE(group->active);
}

TEST_F(Groups, ReplacedLoopStopsAndForgetsTheGroup)
{
    cSound* gravel = NewLoop();
    cSound* bump   = NewTone(0.5);
    cSound* road   = NewLoop();
    SetGroupSlot(group, gravel, 0, false, false);
    PlayGroupSlot(group, 0);
    SetGroupSlot(group, bump, 0, false, false);
    // A loop would never end by itself, so replacing it has to stop it.
    EXPECT_FALSE(gravel->IsPlaying());

    // One that plays once ends by itself.
    PlayGroupSlot(group, 0);
    SetGroupSlot(group, road, 0, false, false);
    EXPECT_TRUE(bump->IsPlaying());

    // The replaced sound no longer belongs to the slot, so moving it must not write its new place
    // into the slot's matrix.
    gravel->SetPositionXYZ(9.0f, 9.0f, 9.0f);
    EXPECT_FLOAT_EQ(group->slots[0].matrix.m[12], 0.0f);
    RemoveResource(road);
    EXPECT_EQ(group->slots[0].sound, nullptr);
    // The slot was emptied when its sound was freed; playing it now must do nothing.
    PlayGroupSlot(group, 0);
}

// On a shared screen each player hears his own truck, which drives elsewhere.
TEST_F(Groups, BodyWithAListenerOfItsOwnIsHeardAsByHim)
{
    T_SOUND_LISTENER* driver = NewSoundListener("Cam");
    SetGroupSlot(group, NewLoop(), 0, false, false);
    // Body and driver both move 0.5 a pass, so the body stays 3 to the right and 3 ahead of the
    // driver.
    group->update = [](T_SOUND_GROUP* moved) { moved->matrix.m[12] += 0.5f; };
    driver->update = [](T_SOUND_LISTENER* moved) { moved->matrix.m[12] += 0.5f; };
    PositionOf(driver->matrix) = {500.0f, 0.0f, -3.0f};
    PositionOf(group->matrix) = {503.0f, 0.0f, 0.0f};
    PlayGroupSlot(group, 0);
    // The current listener is still the one at the origin, some 500 away.
    EXPECT_LT(Listen(10, 4).right, 0.02);

    group->listener = driver;
    const T_HEARD asByDriver = Listen(30, 4);
    SetCurrentListener(driver);
    const T_HEARD byDriver = Listen(30, 4);
    EXPECT_NEAR(asByDriver.left, byDriver.left, 0.002);
    EXPECT_NEAR(asByDriver.right, byDriver.right, 0.002);
    EXPECT_GT(asByDriver.right, 2 * asByDriver.left);
    // Neither moves relative to the other, so the pitch stays. Against a listener at rest, 30 a
    // second would lower it to about 406 Hz.
    EXPECT_NEAR(asByDriver.pitch, 441, 4);

    RemoveResource(driver);
    // With the driver gone the group is heard from far away again.
    EXPECT_LT(Listen(10, 4).right, 0.02);
}
