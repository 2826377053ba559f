// The drawing-mode word: which device states a change touches, and what it makes of them.
#include "picasso_context.h"

#include <set>

#include "host/display/device_states.h"

namespace
{
// These tests run on the Null backend and look at no pixels: they read the states that the device
// holds after SetDrawingMode, or count the calls it recorded on the way. Setting the default mode
// first gives them a known word to change from, since only differences from the current word are
// sent.
class cDrawingModeTest : public cPicassoTest
{
protected:
    cDrawingModeTest() : cPicassoTest(DisplayBackend::Null) { SetDefaultDrawingMode(); }

    // The render and stage states set on the way to a mode.
    static size_t CountCalls(uint32_t mode)
    {
        // The device holds a pointer to this local vector, so recording must be switched off
        // before the function returns. The mode stays set afterwards, which makes the result
        // depend on the calls before it.
        std::vector<T_DEVICE_CALL> calls;
        Device().Record(&calls);
        SetDrawingMode(mode);
        Device().Record(nullptr);
        return calls.size();
    }

    static uint32_t State(RenderState state) { return Device().States().render[state]; }
    static uint32_t Stage(uint32_t stage, StageState state) { return Device().States().stages[stage][state]; }
};

TEST_F(cDrawingModeTest, OnlyChangedGroupsReachTheDevice)
{
    EXPECT_EQ(CountCalls(0), 0u);
    const size_t groups = CountCalls(DRAW_TRANSLUCENT);
    EXPECT_GT(groups, 0u);
    EXPECT_EQ(State(RenderState::BlendSource), uint32_t{BLEND_SOURCE_ALPHA});
    EXPECT_EQ(State(RenderState::BlendDestination), uint32_t{BLEND_INVERSE_SOURCE_ALPHA});
    EXPECT_EQ(State(RenderState::DepthWrite), 0u);
    // The same word a second time has no differences, so nothing is sent.
    EXPECT_EQ(CountCalls(DRAW_TRANSLUCENT), 0u);

    // The undefined blend combination keeps the factors of before.
    CountCalls(DRAW_TRANSLUCENT | DRAW_ADD);
    EXPECT_EQ(State(RenderState::BlendDestination), uint32_t{BLEND_INVERSE_SOURCE_ALPHA});
}

TEST_F(cDrawingModeTest, TexturedModesCombineTheirStages)
{
    // The texture's colour is multiplied by that of the vertices, while the second factor of its
    // alpha is the constant one.
    SetDrawingMode(DRAW_TEXTURE_ALPHA);
    EXPECT_EQ(Stage(0, StageState::ColourOperation), uint32_t{STAGE_MODULATE});
    EXPECT_EQ(Stage(0, StageState::ColourArgument1), uint32_t{STAGE_TEXTURE});
    EXPECT_EQ(Stage(0, StageState::ColourArgument2), uint32_t{STAGE_DIFFUSE});
    EXPECT_EQ(Stage(0, StageState::AlphaOperation), uint32_t{STAGE_MODULATE});
    EXPECT_EQ(Stage(0, StageState::AlphaArgument2), uint32_t{STAGE_FACTOR});

    // Text takes its colour from the constant factor alone and ignores the colour of the texture.
    SetDrawingMode(DRAW_TEXT);
    EXPECT_EQ(Stage(0, StageState::ColourOperation), uint32_t{STAGE_SELECT_2});
    EXPECT_EQ(Stage(0, StageState::ColourArgument2), uint32_t{STAGE_FACTOR});

    SetDrawingMode(0x1053);
    EXPECT_EQ(Stage(0, StageState::ColourOperation), uint32_t{STAGE_SELECT_2}) << "both texture bits mean no texture";
    SetDefaultDrawingMode();
    SetDrawingMode(0x51);
    // A mode can need more than the first stage; this one also sets up stages 1 and 2.
    EXPECT_EQ(Stage(1, StageState::ColourOperation), uint32_t{STAGE_BUMP_ENVIRONMENT});
    EXPECT_EQ(Stage(2, StageState::ColourOperation), uint32_t{STAGE_BLEND_FACTOR_ALPHA});
}

TEST_F(cDrawingModeTest, SavedModesComeBack)
{
    SetDrawingMode(DRAW_TRANSLUCENT);
    SaveDrawingMode();
    SetDrawingMode(DRAW_TEXT);
    RestoreDrawingMode();
    EXPECT_EQ(GetDrawingMode(), uint32_t{DRAW_TRANSLUCENT});

    // A group that was changed behind the word's back is applied again.
    SetStageCombiner(1, 5, 0);
    // The word is still DRAW_TRANSLUCENT, so without this call setting it again would count as no
    // change and the combiner set above would stay.
    TouchDrawingMode(0x70);
    EXPECT_GT(CountCalls(DRAW_TRANSLUCENT), 0u);
}

TEST_F(cDrawingModeTest, CullingFollowsItsDirection)
{
    SetCullDirection(1);
    SetDrawingMode(DRAW_CULL);
    EXPECT_EQ(State(RenderState::Cull), uint32_t{CULL_CLOCKWISE});
    // Going back to the default makes DRAW_CULL a change again, so the new direction reaches the
    // device.
    SetDefaultDrawingMode();
    SetCullDirection(0);
    SetDrawingMode(DRAW_CULL);
    EXPECT_EQ(State(RenderState::Cull), uint32_t{CULL_COUNTER_CLOCKWISE});
    // The direction is kept apart from the mode word, so the test leaves it as it first set it.
    SetCullDirection(1);
}
}
