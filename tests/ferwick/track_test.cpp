// The two pages for driving lines.
#include <gmock/gmock.h>

#include "ferwick/browsing.h"
#include "intuition/gadget/slider.h"
#include "support/made_tracks.h"
#include "tools/walker/track_page.h"
#include "vehicles/track/track_file.h"
#include "vehicles/world_cars.h"

namespace
{
// Works the walker's track pages as a user would, by setting gadgets and choosing items, and then
// reads GameLink.tracks to see what became of it. SelectTrack has to come first, since the page's
// controls act on the entry chosen in the tree. The parameterised suite puts the same checks to
// the editor and to the plug-in, while the tests after it cover saving, reloading, rebuilding and
// bending the line. Trucks race on the same tracks meanwhile, so a bad setting can also show in
// their motion.
constexpr uint32_t MADNESS = 0x7002, APPLY_TO_ALL = 0x600A;
constexpr uint32_t SAVE = 0x4000, OPTIMIZE = 0x4002, RELOAD_VSF = 0x4005, TEST_TURN = 0x4006, RELOAD = 0x4007, SAVE_ALONE = 0x5000;

// Looked up anew at each call, because a rebuild puts another track in its place; a pointer kept
// from before is good only for comparing.
T_TRACK* MainTrack() { return &TracksOf(GameLink.tracks)[0]; }
T_TURN&  FirstTurn() { return TurnsOf(MainTrack())[0]; }
float    ApexSpeed() { return PointsOf(MainTrack())[FirstTurn().apex].speed; }

void SelectTrack(const cBrowsing& browsing, int32_t turn)
{
    const auto isWanted = [&](const T_WALKER_ITEM& item)
    { return item.page == browsing.walker->trackPage && item.number == 0 && item.subNumber == turn; };
    ASSERT_TRUE(browsing.walker->tree.Select(isWanted));
    browsing.Pass(2);
}

// The value is put into the slider before the item is chosen, because the choice is what makes the
// page take it up.
void Slide(const cBrowsing& browsing, uint32_t item, int32_t position)
{
    SliderOf(browsing.walker->trackPage->Gadget(item))->value = position;
    cToolDesk::Choose(browsing.walker->trackPage->Window(), item);
}
}

// --- Every control of both pages

struct T_PAGE_CASE
{
    const char* application;
    uint32_t    save;
    const char* file;       // beside the level's scene
};

class TrackPages : public testing::TestWithParam<T_PAGE_CASE>
{
protected:
    static bool IsRaceSound()
    {
        const auto isFinite = [](const fvector& v) { return std::isfinite(v.x) && std::isfinite(v.y) && std::isfinite(v.z); };
        for (const cCar* car : CarsOf(GameLink.raceWorld))
            if (!isFinite(car->body->mQ) || !isFinite(car->body->mDQ) || !isFinite(car->body->mLocalRotVel))
                return false;
        const auto hasSpeed = [](const T_TRACK_INFO& point) { return std::isfinite(point.speed) && point.speed >= 0; };
        return std::ranges::all_of(PointsOf(MainTrack()), hasSpeed);
    }

    const cTrackPage& Page() const { return static_cast<const cTrackPage&>(*browsing.walker->trackPage); }
    // Read through the row's getter from the chosen entry, not from the gadget, so a check sees
    // what reached the track's data.
    int32_t           Shown(const T_TRACK_CONTROL& row) const { return row.get(*Page().Choice()); }

    void CheckSlider(const T_TRACK_CONTROL& row) const
    {
        // The list is built once, before the first Slide, so its third value is the setting found
        // at the start and the row is left as it was. A setting outside the range is clamped: with
        // a range of 0 to 100, 150 ends as 100.
        for (const int32_t position : {row.max, row.min, std::clamp(Shown(row), row.min, row.max)})
        {
            Slide(browsing, row.item, position);
            EXPECT_EQ(Shown(row), position) << row.text;
            browsing.Drive(20);
            EXPECT_TRUE(IsRaceSound()) << row.text << " " << position;
        }
    }

    void CheckBox(const T_TRACK_CONTROL& row) const
    {
        const bool before = Shown(row) != 0;
        for (const bool on : {!before, before})
        {
            cToolDesk::ClickOn(Page().Gadget(row.item));
            EXPECT_EQ(Shown(row) != 0, on) << row.text;
            browsing.Drive(20);
            EXPECT_TRUE(IsRaceSound()) << row.text << " " << on;
        }
    }

    // Must stay ahead of browsing: members are built in this order and destroyed in reverse, and
    // browsing is built from it.
    const cToolInstallation installation{"ferwick"};
    const cBrowsing         browsing{installation, GetParam().application};
};

TEST_P(TrackPages, EachRowShowsWhatItHasSetAndTheRaceBearsBothEnds)
{
    for (const int32_t turn : {0, -1})
    {
        SelectTrack(browsing, turn);
        for (const T_TRACK_CONTROL& row : Page().Rows())
        {
            const bool isFixed = turn < 0 && strcmp(row.text, "Use boost") == 0;        // a track always allows it
            if (row.type == GADGET_TYPE_SLIDER)
                CheckSlider(row);
            else if (row.type == GADGET_TYPE_CHECK_BOX && !isFixed && !(Page().Gadget(row.item)->flags & GADGET_FLAGS_DISABLED))
                CheckBox(row);
        }
    }
}

TEST_P(TrackPages, WhatIsSavedReadsBackEqual)
{
    SelectTrack(browsing, 0);
    // A quarter of the range, rounded down to whole steps by the integer divisions: with 10 to 110
    // in steps of 10, 100 / 4 / 10 * 10 is 20 and the position 30.
    for (const T_TRACK_CONTROL& row : Page().Rows())
        if (row.type == GADGET_TYPE_SLIDER)
            Slide(browsing, row.item, row.min + (row.max - row.min) / 4 / row.step * row.step);
    const T_SPEED_CONFIG saved = FirstTurn().config;
    cToolDesk::ClickOn(Page().Gadget(GetParam().save));
    // Emptied, so that the values compared below can only have come from the file.
    FirstTurn().config = {};

    const std::string file = ToEnginePath(installation.Resource(std::string("Scenes/Ridge/") + GetParam().file).c_str());
    ASSERT_TRUE(LoadTrackInfo(GameLink.tracks, file.c_str())) << file;
    const T_SPEED_CONFIG& read = FirstTurn().config;
    EXPECT_EQ(std::tie(read.flags, read.type, read.minSpeed, read.maxSpeed, read.curveFactor, read.madness, read.brakingPower),
              std::tie(saved.flags, saved.type, saved.minSpeed, saved.maxSpeed, saved.curveFactor, saved.madness, saved.brakingPower));
}

TEST_P(TrackPages, TheirTextsHaveRoomInANewFont)
{
    // Compared again at the end: a page that lays itself out for another font must not leave extra
    // gadgets in the window.
    const uint32_t count = CountListEntries(&Page().Window()->gadgets->gadgets);
    for (const float scale : {2.0f, 1.0f})
    {
        SetFontScale(_IntBase.prefs.globalScale = scale);
        SendFontChangedMessage(_IntBase.displayHandlers);
        browsing.Pass(2);
        for (const T_TRACK_CONTROL& row : Page().Rows())
        {
            const int32_t text = row.type == GADGET_TYPE_SLIDER ? 0 : GetFontStringWidth(_IntBase.prefs.gadgetFont, row.text);
            EXPECT_GE(Page().Gadget(row.item)->rect.w, text) << row.text;
        }
    }
    EXPECT_EQ(CountListEntries(&Page().Window()->gadgets->gadgets), count);
}

// Neither of our levels has them.
TEST_P(TrackPages, ServeOpenAndAlternateTracks)
{
    cMadeTracks made;
    made.AddPath("Main", cLine().Straight(30).Bend(12, 90).Straight(12).Bend(12, -90).Straight(30));
    made.AddPath("Bypass", cLine({0, 30, 0}).Bend(10, 60).Bend(10, -120).Bend(10, 60));
    ASSERT_TRUE(made.Build());
    ASSERT_FALSE(IsClosed(made.Track()));
    // The level's own tracks are kept aside, and the checks from here on are EXPECTs, so that a
    // failure still reaches the lines that put them back before made is destroyed.
    auto* const levels = std::exchange(GameLink.tracks, &made.table);
    browsing.walker->tree.AskForRebuild();
    browsing.Pass(2);

    std::set<std::pair<int32_t, int32_t>> seen;
    const auto isNew = [&](const T_WALKER_ITEM& item)
    {
        // The insertion comes last because it changes seen: an entry is recorded only once it has
        // passed the other conditions. A second offer of it gives false, which ends the loop below
        // when nothing new is left.
        const bool isOfTruck = item.object || (item.above && item.above->object);       // they stay on the level's own
        return item.page == browsing.walker->trackPage && !isOfTruck && seen.emplace(item.number, item.subNumber).second;
    };
    while (browsing.walker->tree.Select(isNew))
    {
        browsing.Pass(2);
        EXPECT_FALSE(browsing.Description().empty());
        const T_TRACK_CHOICE choice = *Page().Choice();
        for (uint32_t handle = 0; choice.turn && handle < TURN_HANDLES; ++handle)
            MoveHandle(choice.track, choice.turn, T_TURN_HANDLE(handle), 0.2f);
        CalcTrackSpeeds(choice.track);
        cToolDesk::Picture(Formatted("%s %d %d", GetParam().file, seen.rbegin()->first, seen.rbegin()->second));
    }
    EXPECT_GE(seen.size(), 4u);
    for (const T_TRACK& track : TracksOf(&made.table))
        for (const T_TRACK_INFO& point : PointsOf(&track))
            EXPECT_TRUE(point.idealOffset >= -point.leftLimit && point.idealOffset <= point.rightLimit && point.speed > 0) << point.index;
    GameLink.tracks = levels;
    browsing.walker->tree.AskForRebuild();
    browsing.Pass(2);
}

// The names are spelled out because a test's name may not hold the space and hyphen of the
// application's; they go by the order of the values.
INSTANTIATE_TEST_SUITE_P(, TrackPages, testing::Values(T_PAGE_CASE{"Ferwick", SAVE, "Ridge_00.tti"},
                                                       T_PAGE_CASE{"Ferwick plug-in", SAVE_ALONE, "Ridge0.tri"}),
                         [](const auto& info) { return std::string(info.index == 0 ? "Editor" : "PlugIn"); });

// --- What only one of them does

TEST(TrackEditor, MadnessChangesSpeedsAndReloadBringsBackWhatWasSaved)
{
    const cToolInstallation installation("ferwick");
    const cBrowsing         browsing(installation);
    SelectTrack(browsing, 0);
    const float usual = ApexSpeed();
    // The slider counts thousandths, so 20 is the 0.02 looked for in the saved text below.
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

    SendFontChangedMessage(_IntBase.displayHandlers);
    EXPECT_TRUE(browsing.walker->trackPage->Gadget(APPLY_TO_ALL)->flags & GADGET_FLAGS_DISABLED);
    SelectTrack(browsing, -1);
    // With the whole track chosen, a slide leaves the first turn's own setting alone; only after
    // the button is pressed does 400 reach it as 0.4.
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
    // The truck is expected 300 before the turn, but not before the track's start: a turn at 450
    // gives 150, one at 200 gives 0.
    EXPECT_NEAR(Game_LocalPlayer()->car->autopilot.point->distance, std::max(turnAt - 300, 0.0f), 30);

    const float madness = FirstTurn().config.madness;
    // The first choice sets the search going and the second ends it, which must give back the very
    // madness that was there before.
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
        // A move of 5 may be cut short: the apex is expected at 0.8 of the limit on that side, so
        // a right limit of 6 gives 4.8 and a left limit of 4 gives -3.2.
        MoveHandle(MainTrack(), &FirstTurn(), HANDLE_APEX, amount);
        const T_TRACK_INFO& apex = PointsOf(MainTrack())[FirstTurn().apex];
        EXPECT_NEAR(apex.idealOffset, 0.8f * (amount > 0 ? apex.rightLimit : -apex.leftLimit), 0.2);
    }
    for (T_TURN* turn : {&FirstTurn(), &TurnsOf(MainTrack()).back()})
        for (uint32_t handle = 0; handle < TURN_HANDLES; ++handle)
            MoveHandle(MainTrack(), turn, T_TURN_HANDLE(handle), 0.3f);
    // The handles move the line; the speeds that go with it are worked out here, before they are
    // checked.
    CalcTrackSpeeds(MainTrack());
    for (const T_TRACK_INFO& point : PointsOf(MainTrack()))
        ASSERT_TRUE(point.idealOffset >= -point.leftLimit && point.idealOffset <= point.rightLimit && point.speed > 0) << point.index;
    cToolDesk::Picture("plug-in bent");

    cToolDesk::ClickOn(browsing.walker->trackPage->Window(), 0x5000);
    EXPECT_TRUE(std::filesystem::exists(installation.Resource("Scenes/Ridge/Ridge0.tri")));
}
