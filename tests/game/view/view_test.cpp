// Cameras, and what a view shows through them.
#include <gmock/gmock.h>

#include <set>

#include "game/level/title_loop.h"
#include "game/view/hud.h"
#include "picasso/display/display.h"
#include "support/game_scope.h"
#include "vehicles/world_cars.h"

namespace
{
// Scan codes stand for the place of a key, whatever letter the keyboard's layout puts there.
constexpr uint8_t SCAN_C = 46, SCAN_Q = 16, SCAN_W = 17;

class View : public testing::Test
{
protected:
    // Drives on after the press and again after the release, so that the game sees both before the
    // next tap.
    void Tap(uint8_t key)
    {
        for (const bool down : {true, false})
        {
            game.Hold(key, down);
            game.Drive(2);
        }
    }

    // In the followed car's axes.
    FMATRIX Camera() const
    {
        // The car's inverse takes its own place and heading out of the camera's matrix, so the
        // expected values hold anywhere on the track. In the result axis 2 is the gaze, with ahead
        // at -y, and axis 1 points down, at -z for an upright picture.
        FMATRIX intoCar, camera;
        InverseRigidFMatrix(&view->car->model->relativeMatrix, &intoCar);
        MulFMatrix(&intoCar, &view->context.camera.matrix, &camera);
        return camera;
    }

    // The model's centre is carried into the world, and a sphere of radius 1 around it has to lie
    // wholly inside the frustum: one that is cut by the picture's edge doesn't count as seen.
    bool SeesItsCar() const
    {
        const fvector middle = MovePoint(view->car->model->relativeMatrix, view->car->model->centre.position);
        return SphereInFrustum(&view->context.camera, &middle, 1) == VISIBILITY_INSIDE;
    }

    // Members are set up in this order: the game needs the installation, and view and player are
    // read from the globals once the game has started.
    cGameInstallation installation;
    cGameScope        game{installation, "-TRACK 1 -CAR 1 -MODE 2 -NUMAI 2 -LAPS 3 -NOCHECKPOINT"};
    T_XGAME_HANDLER*  view = _GameBase.views.handlers[0];
    T_PLAYER*         player = Game_LocalPlayer();
};

TEST_F(View, TheCameraKeyGoesRoundThePlayersCamerasAndHisChoiceOutlastsARestart)
{
    // The view starts on the head camera, which is the last of the round, so the first tap leads
    // to the first row. The fifth row repeats the first to show that four taps close the round.
    EXPECT_EQ(view->kind, CAMERA_HEAD);
    const struct { const char* name; T_CAMERA_KIND kind; uint16_t set; } round[] = {
        {"G07FollowNear", CAMERA_CHASE, 7}, {"G09FollowFar", CAMERA_CHASE, 9}, {"G01Inside", CAMERA_INSIDE, 1}, {"G02Pilot", CAMERA_HEAD, 2},
        {"G07FollowNear", CAMERA_CHASE, 7}};
    for (const auto& [name, kind, set] : round)
    {
        Tap(SCAN_C);
        EXPECT_STREQ(TextOf(player->camera), name);
        EXPECT_EQ(view->kind, kind);
        EXPECT_EQ(view->cameraSet, set);
        // A component below -0.99 allows about 8 degrees between the axis and its ideal direction.
        EXPECT_LT(AxisOf(Camera(), 2).y, -0.99f) << name << " looks ahead";
        EXPECT_LT(AxisOf(Camera(), 1).z, -0.99f) << name << " is upright";
        // The driver's head is hidden just for the camera that sits in it; from the other ones it
        // has to be visible again.
        EXPECT_EQ(view->context.hidden == player->car->display.head, kind == CAMERA_HEAD) << name;
    }
    Game_RestartLevel();
    game.Pass();
    // The race began with the head camera, so this name can only come from the choice made before
    // the restart.
    EXPECT_STREQ(view->camera->name, "G07FollowNear");
    EXPECT_TRUE(SeesItsCar());
}

TEST_F(View, ACameraOfATruckHidesThePartThatItNames)
{
    // Finds the dashboard by name in the tree of the given model, so the same call works on the
    // shared model and on a truck's copy of it.
    const auto dialsOf = [](const t_object* model)
    {
        return static_cast<t_object*>(FindResourceInTree(model->subResources.head, "DB_Dashboard"));
    };
    auto* camera = const_cast<T_3D_CONTEXT*>(view->camera);
    camera->hidden = dialsOf(&player->car->displayScene->root);     // of the model that each truck is a copy of
    // If both were the same object, the check below would pass even without a search for the
    // copy's own part.
    ASSERT_NE(camera->hidden, dialsOf(player->car->model));
    game.Pass();
    // The camera names a part of the shared model, but the view has to hide the matching part of
    // the car that it follows.
    EXPECT_EQ(view->context.hidden, dialsOf(player->car->model));
    // The camera itself was changed, not a copy of it, so it is left naming no part.
    camera->hidden = nullptr;
}

TEST_F(View, ItLooksAsideAndBackWhileTheKeyIsHeld)
{
    // Gazes are in the car's axes: Q looks about 70 degrees aside, W straight back. Key 0 holds
    // nothing down, so the last row checks that the gaze returns ahead.
    const struct { uint8_t key; fvector gaze; } looks[] = {{SCAN_Q, {0.94f, -0.34f, 0}}, {SCAN_W, {0, 1, 0}}, {0, {0, -1, 0}}};
    for (const auto& [key, gaze] : looks)
    {
        game.Hold(key);
        // The turn takes several frames; after 30 the gaze has to be within about 11 degrees of
        // the wanted one, whose cosine is 0.98.
        game.Pass(30);
        EXPECT_GT(FDotProduct(AxisOf(Camera(), 2), gaze), 0.98f) << int{key};
        game.Hold(key, false);
    }

    // Let go in a pause that ends with a restart.
    game.Hold(SCAN_W);
    game.Drive(2);
    Game_SetPause(PAUSE_ON);
    // The release falls into the pause, where the driving view might miss it; after the restart
    // the gaze must not stay turned back.
    game.Hold(SCAN_W, false);
    Game_RestartLevel();
    game.Pass(2);
    EXPECT_LT(AxisOf(Camera(), 2).y, -0.98f);
}

TEST_F(View, AnEyeGlidesEquallyFastAtAnyFrameRate)
{
    Tap(SCAN_C);
    // Where the eye rests behind the car. Each round sets it off by 1 from here and looks at how
    // much of that is left.
    const fvector wanted = view->eye;
    // The share is the part of the way made in one frame. After 33 ms 0.78 of the distance is
    // left. Six times that frame would come to 1.32 of the way, so the eye has to stop at 1
    // instead of shooting past its place.
    for (const auto& [microseconds, share] : {std::pair{33'334u, 0.22f}, {200'000u, 1.0f}})
    {
        MainLoop.displayFrameTime = microseconds;
        view->eye = wanted + fvector{0, 1, 0};
        // Called directly and not through a pass, so that the frame time set above is the one it
        // works with.
        Game_SetupPilotView(view);
        EXPECT_NEAR(view->eye.y, wanted.y + 1 - share, 0.001f);
    }
}

TEST_F(View, ATruckOnItsRoofIsFollowedFromAboveTheGround)
{
    Tap(SCAN_C);
    FMATRIX&    place = player->car->model->relativeMatrix;
    const float above = PositionOf(view->context.camera.matrix).z - PositionOf(place).z;
    // Turning round two of the three axes is a half turn about the remaining one, the car's
    // length. Negating one or three would mirror the truck instead of rolling it.
    for (const int axis : {0, 2})
        AxisOf(place, axis) = -AxisOf(place, axis);
    // A frame of a whole second lets the eye finish its way in one call; 0.2 seconds are enough
    // for that in the test above.
    MainLoop.displayFrameTime = 1'000'000;
    Game_SetupPilotView(view);
    // The height over the car is compared with the one before the roll: an eye that kept its place
    // in the car's axes would now be below it.
    EXPECT_NEAR(PositionOf(view->context.camera.matrix).z - PositionOf(place).z, above, 0.1f);
}

TEST_F(View, AReplaysViewsGoRoundInBothDirections)
{
    Game_FollowObject(view, player->car);
    // The mode is asked first, since in automatic mode the view may have a record or a camera as
    // well.
    const auto station = [this]
    {
        return view->cameraMode == CAMERA_AUTO ? "auto" : view->record ? "world" : std::string(view->camera->name);
    };
    std::vector<std::string> seen;
    // Six steps go once through the ring of six stations and end on "auto", where they began; six
    // steps back meet the same stations in reverse.
    for (const int32_t step : {1, 1, 1, 1, 1, 1, -1, -1, -1, -1, -1, -1})
    {
        Game_CycleView(view, step);
        // The station is read after a frame, when the view has settled on its camera.
        game.Pass();
        seen.push_back(station());
    }
    EXPECT_EQ(seen, (std::vector<std::string>{"world", "Pilot", "R01Wheel", "R02Roof", "R03Rear", "auto", "R03Rear", "R02Roof", "R01Wheel",
                                              "Pilot", "world", "auto"}));
}

TEST_F(View, ItFollowsEachCarInTurnAndBearsLosingIt)
{
    std::set<cCar*> seen;
    // One player and two computer drivers make three cars, so three steps see each of them once
    // and end on the player's own.
    for (int i = 0; i < 3; ++i)
    {
        Game_FollowNextCar(view);
        seen.insert(view->car);
    }
    EXPECT_EQ(seen.size(), 3u);
    EXPECT_EQ(view->car, player->car);

    // A view without car and camera has to get through a change of view and a frame. Going to the
    // previous car from none then starts with the first of the race.
    view->car = nullptr;
    view->camera = nullptr;
    Game_CycleView(view, 1);
    game.Pass();
    Game_FollowPreviousCar(view);
    EXPECT_EQ(view->car, FirstCarOf(GameLink.raceWorld));
}

TEST_F(View, TheLevelsCamerasKeepACarInTheirPictureForAWholeLap)
{
    // Takes a car other than the player's, which gets no keys here and wouldn't complete a lap:
    // the first one, or the second if the first is his.
    Game_FollowObject(view, FirstCarOf(GameLink.raceWorld) == player->car ? *++CarsOf(GameLink.raceWorld).begin()
                                                                          : FirstCarOf(GameLink.raceWorld));
    // From the automatic mode, one step forward leads to the level's own cameras.
    Game_CycleView(view, 1);
    std::set<const T_LEVEL_CAMERA*> used;
    // The clock bounds the loop, should the car get stuck. The picture is checked after each 40
    // ticks, and the first miss ends the test.
    while (view->car->race.mOnLap < 2 && _GameBase.race.clock < 200'000)
    {
        game.Drive(40);
        used.insert(view->record);
        ASSERT_TRUE(SeesItsCar()) << view->camera->name;
    }
    // A set counts each record once, however often the car comes past it.
    EXPECT_EQ(used.size(), _GameBase.level.cameras.count);

    // With every record forbidden, the view has to fall back on a camera that needs none.
    for (T_LEVEL_CAMERA& record : _GameBase.level.cameras)
        record.lapControl = LAPS_NEVER;
    game.Drive(10);
    EXPECT_EQ(view->kind, CAMERA_ALONG_TRACK);
    EXPECT_TRUE(SeesItsCar());
}

TEST_F(View, ItsPanelsStandOnTheMiddleOfThreeMonitorsAndFillAWideOne)
{
    constexpr int16_t MARGIN = 80;
    // At 2400 x 800 the picture is three monitors of 800 side by side, so the panels belong
    // between 800 and 1600. 2560 x 1080 is one wide monitor and is used from edge to edge.
    const struct { int16_t width, height, left, right; } displays[] = {{2400, 800, 800, 1600}, {2560, 1080, 0, 2560}};
    for (const auto& [width, height, left, right] : displays)
    {
        SetScreenRect(static_cast<uint32_t>(width), static_cast<uint32_t>(height));
        view->window->user = {0, 0, width, height};
        // Built after the screen and the window have got their sizes, because its panels are laid
        // out from them.
        const cHud   hud(view);
        const T_RPOS place = hud.Rect(HUD_PLACE), time = hud.Rect(HUD_TIME);
        // The place has to begin within 80 pixels of the left border, and the time to end within
        // 80 of the right one.
        EXPECT_TRUE(place.x >= left && place.x < left + MARGIN) << width << ": " << place.x;
        EXPECT_TRUE(time.x + time.w <= right && time.x + time.w > right - MARGIN) << width << ": " << time.x + time.w;
    }
}

TEST(LevelCamera, ItsRuleNamesTheLapsOnWhichItFilms)
{
    // Laps count from 0, and the string lists those on which the camera may film. The used flag
    // matters to LAPS_ONCE, which allows all laps before its use and none after; LAPS_ALWAYS
    // ignores it.
    const struct { T_LAP_CONTROL rule; bool used; const char* laps; } cases[] = {
        {LAPS_ALWAYS, true, "0123"}, {LAPS_FIRST, false, "01"}, {LAPS_ODD, false, "13"},  {LAPS_EVEN, false, "02"},
        {LAPS_ONCE, false, "0123"},  {LAPS_ONCE, true, ""},     {LAPS_NEVER, false, ""}, {LAPS_AFTER_START, false, "123"}};
    for (const auto& each : cases)
    {
        // One constant record serves all four laps: asking whether a camera is allowed doesn't
        // mark it as used.
        const T_LEVEL_CAMERA record = {.lapControl = each.rule, .used = each.used};
        std::string          laps;
        for (uint32_t lap = 0; lap < 4; ++lap)
            laps += Game_CameraAllowed(&record, lap) ? std::to_string(lap) : "";
        EXPECT_EQ(laps, each.laps);
    }
}

// However few frames are drawn, the player's engine must not howl.
TEST_F(View, TheListenerMovesWithTheCarBetweenFrames)
{
    game.Hold(SCAN_UP);
    game.Drive(600);
    ASSERT_GT(player->car->ForwardSpeed(), 10);
    // Just the control handlers run here, no frame is drawn. From the third tick on the listener's
    // velocity has to be within 2 of the car's.
    for (int tick = 0; tick < 6; ++tick)
    {
        RefreshHandlers(_IntBase.controlHandlers.head);
        const fvector difference = view->listener->velocity - player->car->body->mDQ;
        EXPECT_TRUE(tick < 2 || FVectorNorm(&difference) < 2) << tick;
    }

    // Nor when the camera goes its own way: back from the cab to the truck's tail, to a view from behind, aside, farther away.
    for (const uint8_t key : {SCAN_W, SCAN_C, SCAN_Q, SCAN_C})
    {
        for (int tick = 0; tick < 12; ++tick)
        {
            // Six frames with the key down and six with it up, so both the jump away and the one
            // back are covered.
            game.Hold(key, tick < 6);
            game.Pass();
            const fvector difference = view->listener->velocity - player->car->body->mDQ;
            EXPECT_LT(FVectorNorm(&difference), 2) << int{key} << " " << tick;
        }
    }
}

TEST_F(View, SmokeMovesWhileTheRaceRunsStandsInItsPauseAndIsGoneInTheNext)
{
    _ExecBase.capture = 1;      // a period for each frame
    _ExecBase.controlTaskPeriod = FRAME_PERIOD;
    auto* smoke = FirstOf(*_GameBase.level.scene->particles);
    // The smoke is emitted within the pause and has to be alive still after 100 frames, since its
    // time stands.
    Game_SetPause(PAUSE_ON);
    EmitParticules(smoke, &player->car->body->mQ, nullptr, 0, 0);
    game.Pass(100);
    EXPECT_EQ(smoke->liveElements, 1u);
    // In a network game a pause doesn't stop the world, so the same smoke runs out although the
    // pause is still on.
    GameLink.flags |= GAME_NETWORK;         // the others drive on
    game.Pass(100);
    EXPECT_EQ(smoke->liveElements, 0u);
    GameLink.flags &= ~GAME_NETWORK;

    EmitParticules(smoke, &player->car->body->mQ, nullptr, 0, 0);
    Game_SetPause(PAUSE_OFF);
    game.Pass(100);
    EXPECT_EQ(smoke->liveElements, 0u);

    EmitParticules(smoke, &player->car->body->mQ, nullptr, 0, 0);
    Game_RestartLevel();
    // No frame has passed since the restart, so it must have removed the smoke itself.
    EXPECT_EQ(smoke->liveElements, 0u);
}

// The control task waits for the word to be 0 again.
TEST_F(View, ARecordedGameTakesAStepForEachFrameAndKeepsAReplaysPictures)
{
    // A picture is already there, so numbering has to go on from 42 and leave 41 untouched.
    const std::filesystem::path film = installation.User("Default", "AppData/HVN/Video");
    std::filesystem::create_directories(film);
    installation.Write(film / "Frame000041.jpg", "of an earlier run");
    // Sets the word as a finished control pass would and demands that one frame clears it. This is
    // asked in each state below, filmed or not, since the control task would otherwise wait for
    // good.
    const auto frame = [this]
    {
        _ExecBase.controlPassDone = 1;
        game.Pass();
        EXPECT_EQ(_ExecBase.controlPassDone, 0u);
    };
    _ExecBase.capture = 1;
    game.Drive(100);
    frame();
    // The next two frames are the ones that give pictures, 42 and 43. The race before, the attract
    // mode, the pause at the end and the closed level add none.
    Game_PlayWorldReplay();
    frame();
    frame();
    Game_BeginAttract();            // what is shown over the home page isn't filmed
    frame();
    GameLink.flags &= ~GAME_ATTRACT;
    // Longer than the 100 ticks driven above, so the replay reaches its end and pauses instead of
    // starting over.
    game.Drive(400);
    EXPECT_TRUE(Game_IsPaused()) << "a replay is filmed once";
    frame();
    Game_CloseLevel(true);
    frame();

    std::vector<std::string> pictures;
    for (const auto& file : std::filesystem::directory_iterator(film))
        pictures.push_back(file.path().filename());
    EXPECT_THAT(pictures, testing::UnorderedElementsAre("Frame000041.jpg", "Frame000042.jpg", "Frame000043.jpg"));
    EXPECT_EQ(installation.Read(film / "Frame000041.jpg"), "of an earlier run");
}

TEST(FramedView, ShowsTheSceneOverItsWindowsBackground)
{
    const cGameInstallation installation;
    cGameScope              game(installation, "-NUMAI 0 -CAM 3", DisplayBackend::Card, "640x480x32");
    _GameBase.system.isFramed = true;
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_FREE_RUN, false));
    game.Pass(2);
    // Starts at 0, so a pixel that was not read can't pass for sky.
    uint32_t sky = 0;
    ASSERT_TRUE(ReadRegion(&sky, 320, 60, 1, 1, BUFFER_BACK));
    EXPECT_GT(sky & 0xFF, 128u) << "its blue";

    // Pages hide the pointer from whoever goes through them by keys, but the race is one window among others.
    const auto& flags = CurrentScreen()->mouseDisplay->flags;
    game.Key(KEY_ESCAPE);
    game.Pass();
    EXPECT_TRUE(flags & MOUSE_HIDDEN);
    game.Key(KEY_ESCAPE);
    EXPECT_FALSE(Game_IsPaused());
    EXPECT_FALSE(flags & MOUSE_HIDDEN);
}

TEST_F(View, HasThePointerForItsContextMenuOnly)
{
    const auto& flags = CurrentScreen()->mouseDisplay->flags;
    // The release of the right button opens the menu. Escape then closes it and must go no
    // further, or it would pause the race too.
    game.Mouse(ACT_RMOUSE_UP, 300, 300);
    game.Pass();
    EXPECT_FALSE(flags & MOUSE_HIDDEN);
    game.Key(KEY_ESCAPE);
    game.Pass();
    EXPECT_TRUE(flags & MOUSE_HIDDEN);
    EXPECT_FALSE(Game_IsPaused());
}

TEST_F(View, GetsAFrameOnlyWithTheNextStartOfTheGame)
{
    // Choosing the option in a running game must not give even a newly launched level a title bar.
    _GameBase.players.options |= OPTION_FRAMED_WINDOWS;
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_FREE_RUN, false));
    EXPECT_FALSE(_GameBase.level.windows[0]->flags & WF_TITLE);
}

TEST_F(View, NothingOfTheHeadUpDisplayLeavesItsViewOrCoversSomethingElse)
{
    // Panels that may be on the screen at the same time; each is compared with each other one.
    const uint32_t together[] = {HUD_PLACE, HUD_LAP, HUD_TIME, HUD_TIME_ROW, HUD_LIGHTS, HUD_MESSAGE, HUD_FINISH,
                                 HUD_DAMAGE, HUD_GHOST, HUD_CAPTION};
    // A full 4:3 screen, a 16:9 one, a lower half and a lower right quarter. The last two begin
    // away from the corner of the screen, so panels laid out without their view's offset would
    // fall outside.
    for (const T_RPOS& area : {T_RPOS{0, 0, 1024, 768}, {0, 0, 1024, 576}, {0, 384, 1024, 384}, {512, 384, 512, 384}})
    {
        view->window->user = area;
        const cHud hud(view);
        for (const uint32_t first : together)
        {
            const T_RPOS a = hud.Rect(first);
            EXPECT_TRUE(a.x >= area.x && a.y >= area.y && a.x + a.w <= area.x + area.w && a.y + a.h <= area.y + area.h) << first;
            for (const uint32_t second : together)
            {
                const T_RPOS b = hud.Rect(second);
                // Edges that merely touch don't count as overlap. A panel compared with itself has
                // to overlap, which also rules out one without width or height.
                const bool   overlap = a.x < b.x + b.w && b.x < a.x + a.w && a.y < b.y + b.h && b.y < a.y + a.h;
                EXPECT_EQ(overlap, first == second) << first << " and " << second << " in " << area.w << " x " << area.h;
            }
        }
    }
}
}
