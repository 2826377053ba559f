// The two pages for driving lines.
#include <gmock/gmock.h>

#include "ferwick/browsing.h"
#include "intuition/gadget/slider.h"
#include "tools/walker/turn_curves.h"
#include "vehicles/world_cars.h"

namespace
{
constexpr uint32_t MADNESS = 0x7002, APPLY_TO_ALL = 0x600A, SAVE = 0x4000, RELOAD = 0x4007, RELOAD_VSF = 0x4005, OPTIMIZE = 0x4002, TEST_TURN = 0x4006;

T_TRACK* MainTrack() { return &TracksOf(GameLink.tracks)[0]; }
T_TURN&  FirstTurn() { return TurnsOf(MainTrack())[0]; }
float    ApexSpeed() { return PointsOf(MainTrack())[FirstTurn().apex].speed; }

void SelectTrack(const cBrowsing& browsing, int32_t turn)
{
    ASSERT_TRUE(browsing.walker->tree.Select([&](const T_WALKER_ITEM& item)
                                             { return item.page == browsing.walker->trackPage && item.number == 0 && item.subNumber == turn; }));
    browsing.Pass(2);
}

void Slide(const cBrowsing& browsing, uint32_t item, int32_t position)
{
    SliderOf(browsing.walker->trackPage->Gadget(item))->value = position;
    cToolDesk::Choose(browsing.walker->trackPage->Window(), item);
}
}

TEST(TrackEditor, MadnessChangesSpeedsAndReloadBringsBackWhatWasSaved)
{
    const cToolInstallation installation("ferwick");
    const cBrowsing         browsing(installation);
    SelectTrack(browsing, 0);
    const float usual = ApexSpeed();
    Slide(browsing, MADNESS, 20);
    const float timid = ApexSpeed();
    EXPECT_LT(timid, usual);
    cToolDesk::Picture("editor turn");

    browsing.Choose(SAVE);
    Slide(browsing, MADNESS, 900);
    EXPECT_GT(ApexSpeed(), timid);
    browsing.Choose(RELOAD);
    EXPECT_FLOAT_EQ(ApexSpeed(), timid);
    EXPECT_THAT(installation.Read(installation.Resource("Scenes/Ridge/Ridge_00.txt")), testing::HasSubstr("MADNESS=0.02"));

    SelectTrack(browsing, -1);
    Slide(browsing, MADNESS, 300);
    EXPECT_FLOAT_EQ(FirstTurn().config.madness, 0.02f);
    cToolDesk::ClickOn(browsing.walker->trackPage->Window(), APPLY_TO_ALL);
    Slide(browsing, MADNESS, 400);
    EXPECT_FLOAT_EQ(FirstTurn().config.madness, 0.4f);
}

TEST(TrackEditor, RebuildsTheTracksUnderTheRaceAndTestsATurn)
{
    const cToolInstallation installation("ferwick");
    const cBrowsing         browsing(installation);
    SelectTrack(browsing, 0);
    const T_TRACK* old = MainTrack();
    const float    length = old->length, speed = ApexSpeed();
    GameLink.raceOptions |= RACE_DAMAGE;
    browsing.Drive(300);
    browsing.Choose(RELOAD_VSF);
    EXPECT_NE(MainTrack(), old) << cToolDesk::BoxText();
    EXPECT_NEAR(MainTrack()->length, length, 0.1);
    EXPECT_NEAR(ApexSpeed(), speed, 0.1);
    browsing.Drive(300);
    for (const cCar* car : CarsOf(GameLink.raceWorld))
        EXPECT_EQ(car->autopilot.mainTrack, MainTrack());

    SelectTrack(browsing, 2);
    browsing.Choose(TEST_TURN);
    const float turnAt = PointsOf(MainTrack())[TurnsOf(MainTrack())[2].first].distance;
    EXPECT_NEAR(Game_LocalPlayer()->car->autopilot.point->distance, std::max(turnAt - 300, 0.0f), 30);

    const float madness = FirstTurn().config.madness;
    browsing.Choose(OPTIMIZE);
    EXPECT_TRUE(browsing.DriveUntil([&] { return FirstTurn().config.madness != madness; }, 200));
    browsing.Choose(OPTIMIZE);
    EXPECT_EQ(FirstTurn().config.madness, madness);
}

TEST(TrackInfoPage, HandlesBendTheLineAndKeepItOnTheRoad)
{
    const cToolInstallation installation("ferwick");
    const cBrowsing         browsing(installation, "Ferwick plug-in");
    SelectTrack(browsing, 0);
    cToolDesk::Picture("plug-in turn");
    for (const float amount : {5.0f, -5.0f})
    {
        MoveHandle(MainTrack(), &FirstTurn(), HANDLE_APEX, amount);
        const T_TRACK_INFO& apex = PointsOf(MainTrack())[FirstTurn().apex];
        EXPECT_NEAR(apex.idealOffset, 0.8f * (amount > 0 ? apex.rightLimit : -apex.leftLimit), 0.2);
    }
    for (T_TURN* turn : {&FirstTurn(), &TurnsOf(MainTrack()).back()})
        for (uint32_t handle = 0; handle < TURN_HANDLES; ++handle)
            MoveHandle(MainTrack(), turn, T_TURN_HANDLE(handle), 0.3f);
    CalcTrackSpeeds(MainTrack());
    for (const T_TRACK_INFO& point : PointsOf(MainTrack()))
        ASSERT_TRUE(point.idealOffset >= -point.leftLimit && point.idealOffset <= point.rightLimit && point.speed > 0) << point.index;
    cToolDesk::Picture("plug-in bent");

    cToolDesk::ClickOn(browsing.walker->trackPage->Window(), 0x5000);
    EXPECT_TRUE(std::filesystem::exists(installation.Resource("Scenes/Ridge/Ridge0.tri")));
}
