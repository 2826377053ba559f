// What each editor does beyond writing a row's value.
#include <gmock/gmock.h>

#include "editors/editing.h"
#include "editors/level/wind_waves.h"
#include "editors/vehicle/characteristics.h"
#include "editors/vehicle/pages.h"
#include "picasso/texture/texture.h"
#include "sound/acoustics.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/render/background.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/water/water_record.h"

using testing::HasSubstr;

// Starts a race of its own for each test. The order of the members matters: the installation must
// exist before the editing that uses it, and the car is asked for once the race has been started.
class InARace : public testing::Test
{
protected:
    void OpenPage(int32_t page)
    {
        editing.Open(IN_GAME_VEHICLE_EDITOR, "Vehicle Editor");
        editing.Put(VEHICLE_PAGE, page);
    }

    const cEditedGame       installation;
    cEditing                editing{installation, "-TRACK 1 -MODE 2 -NUMAI 1"};
    cCar*                   car = editing.Car();
};

// --- The level

TEST_F(InARace, APickedMaterialCanBeGivenAnotherSurface)
{
    constexpr uint32_t secondary = 2, saveSurfaces = 7, pick = 8, bounce = 21;
    editing.Open(IN_GAME_SURFACES_EDITOR, "Surface Editor");
    // Ice is put in first, so that the asphalt expected below can only come from the picked
    // material.
    editing.Put(secondary, SURFACE_ICE);
    const T_RPOS view = editing.Race()->user;
    editing.ClickOn(pick);
    // The middle of the view, two thirds down, where the road in front of the car is seen.
    editing.Click(view.x + view.w / 2, view.y + view.h * 2 / 3);
    ASSERT_EQ(editing.Position(secondary), SURFACE_ASPHALT);

    editing.Put(secondary, SURFACE_SNOW);
    editing.Drive(10);
    EXPECT_EQ(car->chassis.surfaceType[0], SURFACE_SNOW);
    editing.Press(saveSurfaces);
    const T_SURFACE_PAIR* pair = GetSurfacePairProps(SURFACE_METAL, SURFACE_SNOW);
    // Copied before the slider moves, because pair points at the live properties and shows the
    // change at once.
    const float           delivered = pair->k_damp;
    // Moved after the save, so this change is lost at the next launch while the snow, set before
    // it, stays.
    editing.Put(bounce, 500);
    EXPECT_EQ(pair->k_damp, 500);

    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    editing.Drive(10);
    EXPECT_EQ(editing.Car()->chassis.surfaceType[0], SURFACE_SNOW);
    EXPECT_EQ(pair->k_damp, delivered) << "what wasn't saved was for that race alone";
}

TEST_F(InARace, FogStaysAsThickWhenItsKindChanges)
{
    constexpr uint32_t kind = 257, density = 258;
    const T_FOG*       fog = _GameBase.level.scene->fog;
    editing.Open(IN_GAME_WORLD_EDITOR, "World Editor");
    editing.Put(density, 3000);
    for (const int32_t entry : {2, 1})
    {
        editing.Put(kind, entry);
        // The entries of the list count from 0 and the kinds from 1, so entry 2 is kind 3.
        EXPECT_EQ(fog->kind, entry + 1u);
        EXPECT_NEAR(GetFogDensity(fog), 0.0081f, 1e-5f);
    }
}

TEST_F(InARace, ATextureTakesOnlyPixelsThatFitAndGoesBackOnCancel)
{
    constexpr uint32_t sunItem = 267;
    T_TEXTURE*         sun = _GameBase.level.scene->background->sunTexture;
    const std::string  folder = std::string(Game_GetFolder("Resources\\Textures")) + "Ridge";
    T_TEXTURE*         other = LoadTextureFile(TextOf(sun->file));
    // Turns the bits of the first byte round and keeps the old one. The copy has the same size but
    // can be told from the sun by this byte.
    const uint8_t      first = std::exchange(other->data[0], ~other->data[0]);
    const std::string  path = folder + "\\Other.tex";
    // The texture only borrows the characters, so path must live until the texture has been saved
    // and freed.
    other->name = path.c_str();
    ASSERT_TRUE(SaveTextureFile(other));
    FreeTexture(other);

    editing.Open(IN_GAME_WORLD_EDITOR, "World Editor");
    // Fills in the file selector directly, as if the player had chosen there, and then asks for
    // the preview that a choice would bring.
    const auto choose = [&](const char* file)
    {
        editing.Press(sunItem);
        T_FILE_SELECTOR* selector = FileSelectorOf(IGetActiveWindow());
        strcpy(selector->folder, folder.c_str());
        strcpy(selector->fileName, file);
        GenerateRequesterPreview(IGetActiveWindow());
    };
    choose("Other.tex");
    // The preview already writes into the texture of the running level, so Cancel has to put the
    // old pixels back.
    EXPECT_NE(sun->data[0], first);
    editing.Answer(REQUESTER_ITEM_CANCEL);
    EXPECT_EQ(sun->data[0], first);

    const uint32_t size = sun->dataSize;
    // The game looks only among its own, and there must be one.
    for (const char* file : {"C:\\System\\Resources\\Textures\\Other.tex", "Missing.tex"})
    {
        // The first file exists but lies in another installation's folder, the second doesn't
        // exist. Both must end in the message and leave the level's setting as it was; the second
        // OK closes the message.
        choose(file);
        editing.Answer(REQUESTER_ITEM_OK);
        EXPECT_THAT(editing.BoxText(), HasSubstr("Choose a texture below"));
        EXPECT_STREQ(TextOf(_GameBase.level.world.sunTexture), "");
        editing.Answer(REQUESTER_ITEM_OK);
    }

    choose("RidgeSky.tex");
    editing.Answer(REQUESTER_ITEM_OK);
    // The sun keeps its own size and pixels, although the requester was answered with OK.
    EXPECT_EQ(std::pair(sun->dataSize, sun->data[0]), std::pair(size, first));

    choose("Other.tex");
    editing.Answer(REQUESTER_ITEM_OK);
    editing.Press(269);
    ASSERT_TRUE(Game_LaunchLevel(Game_ChosenRace(), STAGE_RACE, false));
    // Fetched again from the scene, because the launch has loaded the level anew and sun belongs
    // to the one before.
    const T_TEXTURE* loaded = _GameBase.level.scene->background->sunTexture;
    EXPECT_THAT(TextOf(loaded->file), HasSubstr("Other.tex"));
    EXPECT_NE(loaded->card, nullptr);
}

TEST_F(InARace, WindKeepsItsDirectionAndWavesFollowIt)
{
    T_WATER    water = {.waves = NewWaveSpectrum({.amplitude = 7e-7f, .speed = 1, .directionalPower = 2, .wind = {3, 0},
                                                  .tileX = 100, .tileY = 100})};
    // Builds the page anew for each look, so the position read back must come from the spectrum
    // and not from a remembered row. The waves are animated to the same time on each call, so that
    // their heights can be compared.
    const auto move = [&](uint32_t item, int32_t position)
    {
        FindRow(WindWavesPage(&water), item)->MoveTo(position);
        AnimateWaves(water.waves, 1.0);
        EXPECT_EQ(FindRow(WindWavesPage(&water), item)->Position(), position);
        return GetWaveHeightRange(water.waves);
    };
    // The direction is set first and the speed after it, so the speed must keep the direction. 72
    // km/h are 20 m/s, which at 270 degrees point along negative y.
    const float calm = move(81, 270), windy = move(80, 72);
    EXPECT_NEAR(water.waves->settings.wind.y, -20.0f, 1e-3f);
    EXPECT_GT(windy, calm);
    EXPECT_GT(move(96, 20), windy);
    EXPECT_NE(move(99, 5), move(99, 6));
    KillWaveSpectrum(water.waves);

    // The pairs sit on the edges of the scale: 1 km/h is still force 0 and 2 is force 1; 118 is
    // force 11 and 119 is force 12.
    for (const auto& [kmh, force] : {std::pair(0, 0), {1, 0}, {2, 1}, {118, 11}, {119, 12}})
        EXPECT_EQ(BeaufortForce(kmh), force) << kmh;
}

TEST(AcousticEditor, FollowsTheListenerButNotInAPause)
{
    constexpr uint32_t      zones = 9;
    const cEditedGame       installation;
    cEditing                editing(installation, WITH_LAKE_AND_TUNNEL);
    editing.Open(IN_GAME_ACOUSTIC_EDITOR, "Acoustic Editor");
    EXPECT_EQ(editing.Position(zones), -1);
    // While the race runs the list follows the listener, so a zone chosen by hand would be lost at
    // the next pass. In a pause it stays, and the view moves to it.
    Game_SetPause(PAUSE_ON);
    editing.Put(zones, 0);
    EXPECT_EQ(editing.Position(zones), 0);
    EXPECT_NE(_GameBase.views.handlers[0]->record, nullptr);

    Game_SetPause(PAUSE_OFF);
    editing.Pass();
    EXPECT_EQ(editing.Position(zones), -1);
    EXPECT_EQ(_GameBase.views.handlers[0]->record, nullptr) << "the player has his view back";
    // Puts the listener's acoustics to those of zone 0 without driving there; the list must find
    // the zone from the preset.
    SetActiveAcoustics(_GameBase.level.reverbZones[0].preset);
    editing.Pass();
    EXPECT_EQ(editing.Position(zones), 0);
}

TEST_F(InARace, AChosenCameraIsMovedWithTheMouse)
{
    constexpr uint32_t list = 9, move = 14, laps = 34, toAll = 48, drop = 64, pause = 80;
    const auto&        cameras = _GameBase.level.cameras;
    editing.Open(IN_GAME_CAMERA_EDITOR, "Camera Editor");
    editing.ClickOn(pause);
    editing.Put(list, 3);
    editing.Pass(2);
    // The view must look through the chosen camera, as the mouse below moves the camera in that
    // view.
    ASSERT_EQ(_GameBase.views.handlers[0]->record, &cameras[3]);

    const fvector before = cameras[3].position;
    editing.ClickOn(move);
    editing.Drag(800, 300, 800, 500);
    // 200 pixels down move the camera by 4 metres, 0.02 for each pixel, and upwards, as the next
    // check shows.
    EXPECT_NEAR(FDist(&before, &cameras[3].position), 4.0f, 0.01f);
    EXPECT_GT(cameras[3].position.z, before.z);
    editing.ClickOn(move);
    // The second click on the same button ends the moving; a capture left behind would keep the
    // mouse from the other windows.
    EXPECT_EQ(CurrentScreen()->windowHandler->capture, nullptr);
    editing.ClickOn(drop);
    EXPECT_LT(cameras[3].position.z, before.z + 1.0f);

    // From here a change goes to all cameras: camera 3 is the chosen one, but camera 0 gets the
    // laps too.
    editing.ClickOn(toAll);
    editing.Put(laps, LAPS_ODD);
    EXPECT_EQ(cameras[0].lapControl, LAPS_ODD);

    // The computer drives on until a restart.
    const uint32_t& view = _GameBase.views.handlers[0]->view;
    // view is a reference, so it shows what the closing and the restart make of it without being
    // read again.
    editing.Close();
    EXPECT_EQ(view, VIEW_WORLD);
    editing.Open(IN_GAME_CAMERA_EDITOR, "Camera Editor");
    Game_RunAction(ACTION_RESTART);
    editing.Pass(2);
    editing.Close();
    EXPECT_EQ(view, VIEW_PLAYER);
}

TEST_F(InARace, SavedCarPlacesAreNotThoseOfARestart)
{
    constexpr uint32_t save = 32, restore = 33;
    const auto         startState = car->startState;
    editing.Open(IN_GAME_CAMERA_EDITOR, "Camera Editor");
    editing.Drive(480);
    editing.Press(save);
    const fvector saved = car->body->mQ;
    editing.Drive(120);
    // Without real distance between the two places, the restore below would prove nothing.
    ASSERT_GT(FDist(&saved, &car->body->mQ), 5.0f);
    editing.Press(restore);
    EXPECT_EQ(FDist(&saved, &car->body->mQ), 0.0f);
    // Restoring a saved place must leave the state alone from which a restart begins.
    EXPECT_EQ(car->startState, startState);
}

TEST_F(InARace, APausedRaceIsSteppedAndRestarted)
{
    constexpr uint32_t step = 2, restart = 3;
    cCar*              player = Game_LocalPlayer()->car;
    const fvector      start = player->body->mQ;
    // The key stays down, so the car is still moving when the race is paused and a single step can
    // be measured.
    editing.Hold(SCAN_UP);
    editing.Drive(600);
    const cEditor* window = editing.Open(IN_GAME_DYNAMICS_DEBUG, "Dynamics");
    // Opening an editor that is already open gives its window again and not a second one.
    EXPECT_EQ(editing.Open(IN_GAME_DYNAMICS_DEBUG, "Dynamics"), window);
    editing.Key(KEY_ESCAPE);
    editing.Pass();
    ASSERT_TRUE(Game_IsPaused());

    const fvector before = player->body->mQ;
    editing.ClickOn(step);
    // One step is a sixtieth of a second: at 30 m/s the car moves half a metre.
    EXPECT_NEAR(FDist(&before, &player->body->mQ), player->ForwardSpeed() / 60.0f, 0.01f);

    // Among others nobody ends the race by himself.
    const uint32_t races = _GameBase.race.racesRun;
    GameLink.flags |= GAME_NETWORK;
    editing.ClickOn(restart);
    for (const T_IN_GAME_ITEM item : {IN_GAME_DEMO, IN_GAME_CAMERA_EDITOR})
        editing.Send(editing.Race(), item, ACT_LMOUSE_UP);
    // Restart, demo and camera editor are all refused in a network race, so the count of races,
    // the stage and the demo stay as they were.
    EXPECT_EQ(std::tuple(_GameBase.race.racesRun, GameLink.stage, _GameBase.level.settings.demoRunning),
              std::tuple(races, STAGE_RACE, false));
    // The flag is global; left set, it would also block the restart that follows.
    GameLink.flags &= ~GAME_NETWORK;

    editing.ClickOn(restart);
    EXPECT_TRUE(Game_IsPaused());
    // The car is looked up again, since player is from before the restart. It stands at the start
    // within half a metre, as it may settle on its wheels.
    EXPECT_LT(FDist(&start, &Game_LocalPlayer()->car->body->mQ), 0.5f);
}

// --- Vehicles

TEST_F(InARace, SlidersReachWhatFollowsFromTheirValue)
{
    const cChassis& chassis = car->chassis;
    const float     inertia = car->body->inertia.z / car->body->mass;
    const struct
    {
        int32_t      page;
        uint32_t     item;
        int32_t      position;
        // Points into the car and is read after the slider has moved, whereas expected is worked
        // out from the untouched car when the table is built. Rows that share a value therefore
        // depend on their order.
        const float* value;
        float        expected;
    } cases[] = {
        {ON_MOTOR, 17, 4000, &car->motor.middleTorque, 4000 / (1 + car->motor.boostFactor)},
        {ON_JET, 17, 1000, &car->jet.middleTorque, 1000},
        {ON_TRANSMISSION, 253, 70, &car->drivetrain.transmission.centre.bias, 0.2f},
        {ON_TRANSMISSION, 266, 36, &car->drivetrain.gearbox.autoClutchMaxSpeed, 10},
        {ON_CHASSIS, 300, 8000, &car->body->inertia.z, 8000 * inertia},
        {ON_CHASSIS, 306, 50, &car->body->centreOfMass.z, 0.5f},
        {ON_CHASSIS, 307, 60, &chassis.aero.balance, chassis.aero.balance + 0.6f - chassis.comFraction},
        {ON_STEERING, 208, 20, &chassis.suspensions[0].mCamber, -0.02f},
        {ON_STEERING, 209, 30, &chassis.suspensions[3].mCamber, 0.03f},
        {ON_STEERING, 230, 10, &chassis.suspensions[1].mToe, -0.01f},
        {ON_STEERING, 218, -100, &chassis.steeringGain[3], -0.1f},
        {ON_AERODYNAMICS, 322, 100, &chassis.aero.balance, 0.7f},
        {ON_SUSPENSIONS, 204, 300, &chassis.suspensions[3].lowTravel, chassis.suspensions[0].highTravel - 0.3f},
        {ON_SUSPENSIONS, 216, 200, &chassis.suspensions[3].damper.progression, 2},
        {ON_TYRES, 451, 300, &chassis.wheels[3].tire.pressure, 300000},
        {ON_AUTOPILOT, 804, 300, &car->autopilot.wearWeight, 3},
    };
    // Set before the pages are opened, so that their rows don't depend on the kind of suspension
    // the car came with.
    for (cSuspension& suspension : car->chassis.suspensions)
        suspension.kind = SUSPENSION_INDEPENDENT;
    OpenPage(ON_MOTOR);
    for (const auto& [page, item, position, value, expected] : cases)
    {
        // Item numbers are unique within a page alone: 17 is a torque for the motor and for the
        // jet. The page must be chosen before the slider is moved.
        editing.Put(VEHICLE_PAGE, page);
        editing.Put(item, position);
        // The tolerance grows with the value: 30 for a pressure of 300000, two millionths for a
        // camber of 0.02.
        EXPECT_NEAR(*value, expected, std::fabs(expected) * 1e-4f) << item;
    }
}

TEST_F(InARace, LoadBringsTheSetUpBackOnlyAfterAYes)
{
    OpenPage(ON_SUSPENSIONS);
    const int32_t springs = editing.Position(207);
    editing.Put(207, 333);
    // Abort comes first, because after OK the 333 would be gone and there would be nothing left to
    // keep.
    for (const auto& [answer, expected] : {std::pair<uint32_t, int32_t>(REQUESTER_ITEM_ABORT, 333), {REQUESTER_ITEM_OK, springs}})
    {
        editing.Press(VEHICLE_LOAD);
        editing.Answer(answer);
        EXPECT_EQ(editing.Position(207), expected);
    }
}

TEST_F(InARace, AQuestionClosesWithItsEditor)
{
    OpenPage(ON_SUSPENSIONS);
    editing.Press(VEHICLE_LOAD);
    ASSERT_NE(RequesterOf(IGetActiveWindow()), nullptr);
    // A copy, because the window and its name go with the editor. That it can be found before the
    // closing makes the last check meaningful.
    const std::string question = IGetActiveWindow()->name;
    ASSERT_NE(IFindWindow(question.c_str()), nullptr);
    editing.Close();
    EXPECT_EQ(IFindWindow(question.c_str()), nullptr);
}

TEST_F(InARace, TheMotorIsForcedUntilThePageIsLeft)
{
    OpenPage(ON_SOUND);
    editing.Put(740, 7777);
    editing.Drive(10);
    // Ten passes of driving would change the speed of a free motor; on this page it is held at the
    // slider's value.
    EXPECT_EQ(car->motor.mRpm, 7777);
    editing.Put(750, 200);
    const T_ENGINE_SAMPLE* bands = car->sound.settings.samples;
    // 200 is the overlap to each side of a border, so neighbouring bands share 400 rpm. The first
    // band still begins at 0 and the last still ends at 20000.
    EXPECT_EQ(std::tuple(bands[0].lowRpm, bands[0].highRpm - bands[1].lowRpm, bands[3].highRpm), std::tuple(0, 400, 20000));

    editing.Put(VEHICLE_PAGE, ON_RADIO);
    editing.Drive(10);
    EXPECT_LE(car->motor.mRpm, car->motor.maxRpm + car->motor.overRev);
}

TEST_F(InARace, AFilterToolDesignsItsChannelAndGoesWithItsCar)
{
    constexpr uint32_t lateral = 2576, enable = 2592, band = 300, type = 301, gain = 302, order = 303, value = 304, freq0 = 305, freq1 = 306,
                       graph = 400;
    const T_FILTER&    filter = car->feedback.motion.filters[MOTION_LATERAL];
    OpenPage(ON_FEEDBACK);
    cEditor* vehicleEditor = editing.editor;
    editing.Press(lateral);
    // The second press must find the tool already open, so the vehicle editor has one child window
    // and not two.
    editing.Press(lateral);
    ASSERT_EQ(vehicleEditor->Window()->childCount, 1);
    // From here the helpers work on the filter tool. vehicleEditor keeps the parent, which is put
    // back before the channel is switched.
    editing.editor = editing.Find("Lateral Acc");
    editing.Picture("FilterTool");

    // Reads the graph from the present rows at one fixed point, so that two designs can be
    // compared by one number.
    const auto response = [&] { return FindRow(editing.Rows(), graph)->curves->At(0, 40); };
    const auto before = response();
    editing.Put(freq0, 100000);
    EXPECT_LT(response(), before / 2);
    editing.Put(freq0, 500000);
    EXPECT_EQ(editing.editor->Control(freq1), nullptr);
    const auto bessel = response();
    editing.Put(type, FILTER_CHEBYSHEV);
    editing.Put(value, 100000);
    EXPECT_GT(response(), bessel);
    editing.Put(band, FILTER_BANDPASS);
    // A band needs two frequencies, so the second control appears; they lie 5% below and above
    // 95000.
    EXPECT_EQ(std::pair(editing.Position(freq0), editing.Position(freq1)), std::pair(90250, 99750));
    editing.Put(order, 0);
    // Without an order there is no filter to design, so its frequencies go from the window while
    // the gain stays.
    EXPECT_EQ(editing.editor->Control(freq0), nullptr);
    editing.Put(gain, 250000);

    editing.editor = vehicleEditor;
    for (const int32_t isOn : {0, 1})
    {
        editing.Put(enable, isOn);
        // Off makes the gain 0, but the tool's 250000 isn't forgotten: switched on again, the
        // channel gets 2.5.
        EXPECT_EQ(filter.gain, isOn ? 2.5f : 0.0f);
    }
    // The tool belongs to the car's channel, so choosing another car must close it.
    editing.Put(VEHICLE_OBJECT, 1);
    EXPECT_EQ(editing.Find("Lateral Acc"), nullptr);
}

TEST_F(InARace, TheEditorTurnsToAnotherCarWhenItsOwnIsGone)
{
    OpenPage(ON_FEEDBACK);
    cCar* opponent = car;
    // The test needs a car other than the player's, since that one has to be left to turn to. If
    // the editor began with the player's, the second one is chosen.
    if (car == Game_LocalPlayer()->car)
    {
        editing.Put(VEHICLE_OBJECT, 1);
        opponent = *++CarsOf(GameLink.raceWorld).begin();
    }
    editing.Press(2576);
    // Takes the car out of the race behind the editor's back; the next press must notice it before
    // it touches the car's rows.
    opponent->InsertVehicleInWorld(GameLink.storeWorld, GameLink.raceWorld);
    editing.Press(900);
    EXPECT_EQ(editing.Find("Lateral Acc"), nullptr);
    EXPECT_THAT(editing.Rows()[0].choices, testing::ElementsAre(TextOf(Game_LocalPlayer()->car->name)));
}

TEST_F(InARace, CurvesAndTextsSayWhatTheSettingsMean)
{
    // Gives the highest point of a curve as a share of the graph's height, so curves with
    // different scales can be checked against numbers.
    const auto peak = [](const T_CURVES& curves, uint32_t curve)
    {
        int16_t most = 0;
        for (uint32_t i = 0; i < curves.length; ++i)
            most = std::max(most, curves.At(curve, i));
        return static_cast<float>(most) / T_CURVES::TOP;
    };
    // The graph leaves room above the curve: the peak stands at 1 / 1.2, about 83% of the height.
    EXPECT_NEAR(peak(EngineCurves(car->motor), 0), 1 / 1.2f, 0.01f);
    EXPECT_NEAR(peak(EngineCurves(car->motor), 1), 1 / 1.2f, 0.01f);
    EXPECT_EQ(peak(EngineCurves(car->jet), 1), 0.0f) << "it has no torque";
    EXPECT_THAT(EnginePeakText(car->motor), HasSubstr("at " + std::to_string(car->motor.middleRpm) + " rpm"));

    // The friction is taken at a quarter of the car's weight, the load of one wheel at rest, so
    // that it can be compared with the curves' peaks.
    const float friction = car->chassis.wheels[0].tire.Coefficients(car->body->mass * RaceGravity() / 4, 10).friction;
    // The top of these graphs stands for 2.5, so a friction of 1 would peak at 0.4 of the height.
    for (const auto& [kind, curve] : {std::pair(GRAPH_SIDE_FORCE, 0), {GRAPH_BY_LOAD, 3}, {GRAPH_BY_SLIP_RATIO, 4}, {GRAPH_TRACTION, 0}})
        EXPECT_NEAR(peak(TyreCurves(*car, kind), curve) * 2.5f, friction, 0.02f) << kind;

    // The car is given a speed, since the text is worked out for a moving car; the check for nan
    // catches a division that went wrong.
    car->body->localVelocity.y = -20.0f;
    // 0.8 puts most of the weight in front and must read as understeer, 0.2 puts it behind and
    // must read as oversteer.
    for (const auto& [front, verdict] : {std::pair(0.8f, "UnderSteer"), {0.2f, "OverSteer"}})
    {
        car->chassis.comFraction = front;
        EXPECT_THAT(SteeringCharacteristicsText(*car), testing::AllOf(HasSubstr(verdict), testing::Not(HasSubstr("nan"))));
    }
}
