/*
 * Drives the sound tool through its window and then checks the engine's own state: the sound list,
 * the voices, the active acoustics and the saved file. A test starts the tool with or without a
 * file, picks a line of its tree or a menu item, and sends gadget events by item code. The
 * handlers work on whatever line was chosen last, so ChooseBranch comes before the click it is
 * meant for.
 */
#include "media_desk.h"
#include "tools/sound/sound_interface.h"

namespace
{
constexpr uint32_t LEFT = 24, RIGHT = 25, PITCH = 26, MODE = 31, LOOP = 32, STOP = 36, OUTPUT_FILTER = 68;
constexpr uint32_t REVERB = 769, OPEN = 1024, SAVE = 1025, NEW_BANK = 1280, ADD_SAMPLE = 1284;

class Aubrel : public cMediaTest
{
protected:
    // Looked up by name at each call, so a sample that has been freed shows up as null and not as
    // a stale pointer.
    static cSoundSample* Horn() { return static_cast<cSoundSample*>(FindNode(SoundManager.sounds.head, "AnvilHorn")); }

    // The value has to be in the gadget before the event goes out, because this Send passes on
    // only the item and the action.
    void Slide(t_Window* window, uint32_t item, int32_t value) const
    {
        SliderOf(FindGadgetByItemCode(window, item))->value = value;
        desk.Send(window, item, ACT_LMOUSE_DOWN);
    }

    const std::string horn = Path("HVN/Resources/Samples/Anvil/AnvilHorn.wav");
};
}

TEST_F(Aubrel, PlaysAndChangesASample)
{
    t_Window* tool = desk.Start("Aubrel", horn);
    ASSERT_TRUE(Horn());
    desk.ClickOn(tool, LOOP);
    EXPECT_TRUE(Horn()->IsPlaying() && Horn()->IsLooping());
    desk.Pass();
    EXPECT_TRUE(FindGadget(tool, "Play "));

    ChooseBranch(tool, "Voices/0");
    EXPECT_TRUE(FindGadget(tool, "On "));
    EXPECT_TRUE(FindGadgetByItemCode(tool, PITCH)->flags & GADGET_FLAGS_DISABLED);
    ChooseBranch(tool, "Samples/AnvilHorn");
    EXPECT_FALSE(FindGadgetByItemCode(tool, PITCH)->flags & GADGET_FLAGS_DISABLED);

    Slide(tool, PITCH, 0x2000);
    EXPECT_FLOAT_EQ(Horn()->GetValue(SOUND_PITCH), 2);
    Slide(tool, LEFT, 400);
    Slide(tool, LEFT, 2000);        // snaps to the middle
    EXPECT_EQ(ReadSample(Horn()).left, 0);
    desk.Picture("aubrel");

    // In the world it has no sides: either slider is its volume.
    Horn()->SetMode(SOUND_IN_WORLD);
    // The two sliders get different values. The later 8000 from the right one must replace
    // FULL_VOLUME both in the sample and in the left slider.
    Slide(tool, LEFT, FULL_VOLUME);
    Slide(tool, RIGHT, 8000);
    EXPECT_EQ(ReadSample(Horn()).left, 8000);
    EXPECT_EQ(SliderOf(FindGadgetByItemCode(tool, LEFT))->value, 8000);

    // Stopping leaves the sample loaded. Closing the tool that opened it takes it out of the sound
    // list.
    desk.ClickOn(tool, STOP);
    EXPECT_FALSE(Horn()->IsPlaying());
    desk.Close(tool);
    EXPECT_FALSE(Horn());
}

TEST_F(Aubrel, SavesASampleThatOpensAgain)
{
    t_Window* tool = desk.Start("Aubrel", horn);
    desk.WillChooseFile(Path("louder.wav"));
    desk.Choose(tool, SAVE);
    const cSoundSample* saved = OpenSample(Path("louder.wav"));
    ASSERT_TRUE(saved);
    const T_SOUND_FORMAT &format = saved->GetFormat(), &own = Horn()->GetFormat();
    EXPECT_EQ(std::pair(format.size, format.rate), std::pair(own.size, own.rate));
    // Saving must not alter the sound: the bytes are compared as well as size and rate.
    EXPECT_EQ(memcmp(saved->GetData(), Horn()->GetData(), own.size), 0);
}

TEST_F(Aubrel, OutlivesASoundThatItsOwnerFrees)
{
    cSoundSample* others = OpenSample(horn);
    t_Window*     tool   = desk.Start("Aubrel");
    ChooseBranch(tool, "Samples/AnvilHorn");
    // The test gives up its own hold here. Choosing the line made the tool a second owner, so the
    // sample must survive and still play.
    RemoveResource(others);
    desk.ClickOn(tool, LOOP);
    EXPECT_TRUE(Horn() && Horn()->IsPlaying());

    // Moving to another line ends the tool's hold, and with no owner left the sample goes. Its
    // line stays in the tree, so it can be chosen once more, but LOOP must then start nothing on
    // voice 0.
    ChooseBranch(tool, "Voices/31");
    EXPECT_FALSE(Horn());
    ChooseBranch(tool, "Samples/AnvilHorn");
    desk.ClickOn(tool, LOOP);
    EXPECT_FALSE(SoundOnVoice(0));
}

TEST_F(Aubrel, FillsANewBank)
{
    t_Window* tool = desk.Start("Aubrel");
    desk.Choose(tool, NEW_BANK);
    desk.Type("Horns");
    desk.Picture("aubrel bank");
    desk.ClickOn(desk.Find("New bank"), 5);
    // Queued before the choice that asks. TearDown wants no answers left over, so this also proves
    // that OPEN asked while the bank was new, and the cancel must keep the bank for the sample
    // added next.
    desk.WillAnswer(REQUESTER_ITEM_CANCEL);
    desk.Choose(tool, OPEN);
    desk.WillChooseFile(horn);
    desk.Choose(tool, ADD_SAMPLE);
    EXPECT_THAT(Branches(TreeOf(FindGadgetByItemCode(tool, 1))->root), testing::Contains("Sample Banks/Horns/AnvilHorn"));
    desk.ClickOn(tool, LOOP);
    EXPECT_EQ(SoundOnVoice(0), Horn());
    desk.Pass();
    EXPECT_TRUE(FindGadget(tool, "Play "));
}

TEST_F(Aubrel, KeepsItsReverbForTheNextStart)
{
    const T_SOUND_ACOUSTICS* before = SoundManager.activeAcoustics;
    t_Window*                tool   = desk.Start("Aubrel");
    desk.Choose(tool, REVERB);
    // Opening the reverb window alone must not change what is active. Only the settings made below
    // may do so.
    EXPECT_EQ(SoundManager.activeAcoustics, before);
    t_Window* window = desk.Find("Reverb");
    UpdateDropBox(FindGadgetByItemCode(window, MODE), REVERB_MODE_ECHO);
    desk.Send(window, MODE, ACT_LMOUSE_UP);
    Slide(window, OUTPUT_FILTER, -8192);
    desk.Picture("aubrel reverb");
    desk.Close(tool);
    EXPECT_EQ(SoundManager.activeAcoustics, before);

    // The reverb window has to come back by itself, with its acoustics active again. The old
    // window pointer went with the closed tool, so it is looked up anew.
    desk.Start("Aubrel");
    ASSERT_TRUE(window = desk.Find("Reverb"));
    EXPECT_NE(SoundManager.activeAcoustics, before);
    // The slider's -8192 is shown as -50, so 16384 steps stand for 100.
    EXPECT_TRUE(FindGadget(window, "Feedback :") && FindGadget(window, "-50"));
}
