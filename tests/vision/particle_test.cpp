// Particle systems: scripts, bursts, what becomes of them, and their picture.
#include <atomic>
#include <fstream>
#include <thread>

#include "effect_context.h"
#include "exec/Platform/time.h"
#include "vuzivov/matrix.h"
#include "support/folders.h"

// Checks how particle systems emit, age, trail, load and save, and then how they look in a drawn
// scene. cParticleTest runs every test at program levels 0 and 2 on a null display: AddSystem puts
// a system into m_systems, EmitParticules adds a burst to it as one t_Element, and Update advances
// the whole list by fixed periods. At level 0 the updates write position and size into the
// particles; at level 2 velocity is kept per lifetime and size as a starting value, so
// expectations convert by GetParam(). cSmokeTest draws a scene with its own systems and reads
// pixels back.
constexpr float PERIOD = 0.016f;            // seconds

// With programs, or moved by the updates alone.
class cParticleTest : public testing::TestWithParam<uint32_t>
{
protected:
    cParticleTest() : m_engine({.level = GetParam(), .backend = DisplayBackend::Null})
    {
        // In milliseconds, and equal to PERIOD: the expected times below are counted in PERIOD and
        // would drift from the updates if the two differed.
        _ExecBase.controlTaskPeriod = 16;
        InitList(&m_systems, "Test", DestroyParticuleBase, 0);
    }
    // Runs before the members are destroyed, so the systems are freed while the engine still
    // stands.
    ~cParticleTest() override { EmptyList(&m_systems, 0); }

    t_Particule_base* AddSystem(const char* name, uint16_t particles = 1)
    {
        t_Particule_base* system = NewParticuleBase(&m_systems, name);
        system->texture = CreateTextureFromColour(MODE_ARGB_8888, 255, 255, 255, 255);
        system->particles = particles;
        // A particle without random lifetime or speed of its own lasts ten updates, 0.16 seconds.
        system->lifetime = 10 * PERIOD;
        return system;
    }

    void Update(int periods)
    {
        for (int i = 0; i < periods; ++i)
            ControlParticuleSystem(&m_systems);
    }

    static T_PARTICULE& ParticleOf(const t_Particule_base* system, uint32_t number = 0)
    {
        // The head of the list is the oldest burst, since new ones are added at the tail. There
        // must be a live one.
        return FirstOf<t_Element>(system->elements)->particles[number];
    }

    cEngine m_engine;
    t_List  m_systems;
};
INSTANTIATE_TEST_SUITE_P(Level, cParticleTest, testing::Values(0u, 2u));

TEST_P(cParticleTest, BurstsHaveTheirSizeAndTheirLimit)
{
    t_Particule_base* system = AddSystem("Dust", 8);
    const fvector     place = {1, 2, 3};
    // A count of 0 means the system's own number, and a larger count is cut down to it: 20 gives
    // 8.
    EXPECT_EQ(EmitParticules(system, &place, nullptr, 0, 0)->live, 8);
    EXPECT_EQ(EmitParticules(system, &place, nullptr, 3, 0)->live, 3);
    EXPECT_EQ(EmitParticules(system, &place, nullptr, 20, 0)->live, 8);
    // The last argument limits the live bursts, with 0 for no limit. Three are live here, so a
    // limit of 2 refuses another and a limit of 3 still admits one.
    EXPECT_EQ(EmitParticules(system, &place, nullptr, 0, 2), nullptr) << "three are live";
    EXPECT_NE(EmitParticules(system, &place, nullptr, 0, 3), nullptr);
    system->particles = 0;
    EXPECT_EQ(EmitParticules(system, &place, nullptr, 0, 0), nullptr);
    ClearParticuleSystem(&m_systems);
    EXPECT_EQ(system->liveElements, 0u);
}

TEST_P(cParticleTest, ABurstSpreadsOverOnePeriod)
{
    t_Particule_base* system = AddSystem("Dust", 4);
    system->airFriction = 0.5f;
    system->emission = {0, 4, 0};
    const fvector place = {};
    EmitParticules(system, &place, nullptr, 0, 0);
    const float life = system->lifetime / 4;        // fast ones live shorter
    for (uint32_t i = 0; i < 4; ++i)
    {
        const T_PARTICULE& particle = ParticleOf(system, i);
        EXPECT_FLOAT_EQ(particle.life, life);
        // Each particle starts a quarter of a period older than the one before: with a life of
        // 0.04 the four have 0.04, 0.036, 0.032 and 0.028 left.
        EXPECT_NEAR(particle.remainingLife, life - i * PERIOD / 4, 1e-6f);
        // The friction of 0.5 halves the speed from one particle to the next, 4, 2, 1 and 0.5. At
        // level 2 that is multiplied by the life, 0.04.
        EXPECT_NEAR(particle.velocity.y, std::pow(0.5f, i) * 4 * (GetParam() ? life : 1), 1e-4f);
    }
    system->lifetime = PERIOD / 8;
    system->emission = {};
    EmitParticules(system, &place, nullptr, 0, 0);
    const auto& late = *static_cast<const t_Element*>(system->elements.tailPred);
    // The third particle starts 0.008 seconds old but lives only 0.002. Instead of a negative rest
    // it is given 0.01.
    EXPECT_FLOAT_EQ(late.particles[2].remainingLife, 0.01f);
}

TEST_P(cParticleTest, WeightsVaryAndPicturesGoThereAndBack)
{
    t_Particule_base* system = AddSystem("Dust", 2);
    const T_TEX_CUT   cut = {};
    for (int i = 0; i < 4; ++i)
        AddCutPosToTexture(system->texture, &cut);
    system->randomWeight = 5;
    system->animationFrom = 1;
    system->animationTo = 4;
    system->animationMode = 3;

    const fvector    place = {};
    const t_Element* element = EmitParticules(system, &place, nullptr, 0, 0);
    EXPECT_NE(ParticleOf(system, 0).weight, ParticleOf(system, 1).weight);

    std::vector<ptrdiff_t> shown;
    for (int second = 0; second < 6; ++second)
    {
        // Called directly with a whole second, so that each call moves on by one picture and no
        // update is involved.
        element->stepFrame(element, &ParticleOf(system), 1.0f);
        shown.push_back(ParticleOf(system).cut - EntriesOf<T_TEX_CUT>(*element->frames).first);
    }
    // Mode 3 runs to and fro. The picture turns back at 3 and at 1, so animationTo, here 4, is
    // itself not shown.
    EXPECT_EQ(shown, (std::vector<ptrdiff_t>{2, 3, 2, 1, 2, 3}));
}

TEST_P(cParticleTest, SpentBurstsGoBackIntoStore)
{
    t_Particule_base* system = AddSystem("Dust", 5);
    system->randomLifetime = 5 * PERIOD;
    const fvector place = {};
    for (int i = 0; i < 30; ++i)
    {
        EmitParticules(system, &place, nullptr, 0, 0);
        Update(1);
    }
    // One burst is added per update and lives 10 to 15 periods, depending on its random part, so
    // after 30 updates the number has settled between these bounds.
    EXPECT_GE(system->liveElements, 10u);
    EXPECT_LE(system->liveElements, 16u);
    // One update more than the longest life.
    Update(16);
    EXPECT_EQ(system->liveElements, 0u);
    EXPECT_TRUE(IsListEmpty(&system->elements));
}

TEST_P(cParticleTest, TrailsAndDeathBurstsBeginWhereTheParticleIs)
{
    t_Particule_base* trail = AddSystem("Trail");
    t_Particule_base* burst = AddSystem("Burst");
    t_Particule_base* rocket = AddSystem("Rocket");
    // Long enough that no mark and no burst ends before it is counted.
    trail->lifetime = burst->lifetime = 100;
    // The value is the number of updates skipped between two marks: 2 leaves one at every third
    // update.
    rocket->attach[ATTACH_TRAIL] = {.system = trail, .value = 2};
    rocket->attach[ATTACH_DEATH] = {.system = burst};
    rocket->weight = -10;
    const fvector place = {5, 0, 1}, speed = {10, 0, 20};
    EmitParticules(rocket, &place, &speed, 0, 0);
    const auto expectAt = [&](const fvector& position, float time)
    {
        EXPECT_NEAR(position.x, place.x + speed.x * time, 0.01f);
        // The weight of -10 acts as an acceleration, so half of it times the square of the time is
        // added to z. At the end, after 0.16 seconds, z is 1 + 3.2 - 0.128 = 4.072.
        EXPECT_NEAR(position.z, place.z + speed.z * time - 5 * time * time, 0.02f);
    };
    Update(1);
    ASSERT_EQ(trail->liveElements, 1u);
    expectAt(ParticleOf(trail).position, PERIOD);
    Update(10);
    // Eleven updates have run, but the rocket lives for ten; the marks come at updates 1, 4, 7 and
    // 10.
    EXPECT_EQ(trail->liveElements, 4u) << "every third of ten updates";
    ASSERT_EQ(burst->liveElements, 1u);
    expectAt(ParticleOf(burst).position, 10 * PERIOD);
    EXPECT_EQ(rocket->liveElements, 0u);
}

TEST_P(cParticleTest, AirBrakesThemButNeverTurnsThemBack)
{
    t_Particule_base* trail = AddSystem("Trail");
    t_Particule_base* smoke = AddSystem("Smoke");
    trail->lifetime = 100;
    smoke->lifetime = 5;
    smoke->airFriction = 1;
    smoke->weight = -10;
    // With 0 no update is skipped, so the tail of the trail holds a fresh mark of the smoke's
    // state after each update.
    smoke->attach[ATTACH_TRAIL] = {.system = trail, .value = 0};
    const fvector place = {}, speed = {10, 0, 0};
    EmitParticules(smoke, &place, &speed, 0, 0);
    for (int i = 1; i <= 300; ++i)
    {
        Update(1);
        const T_PARTICULE& mark = static_cast<t_Element*>(trail->elements.tailPred)->particles[0];
        // With a friction of 1 the speed falls as exp(-t), so the way along x nears 10 and does
        // not turn back. The fall nears a steady speed of 10. After 4.8 seconds, x is about 9.9
        // and z about -38.
        const float        time = i * PERIOD, braked = 1 - std::exp(-time);
        ASSERT_NEAR(mark.position.x, speed.x * braked, 0.1f) << time;
        ASSERT_NEAR(mark.position.z, smoke->weight * (time - braked), 0.2f) << time;
        // A mark takes over the velocity of the particle that left it. At level 2 it is stored per
        // lifetime of the mark, and inverseLife turns it back into units per second.
        ASSERT_NEAR(mark.velocity.x * (GetParam() ? mark.inverseLife : 1), speed.x * (1 - braked), 0.1f) << time;
    }
}

// Short-lived ones too.
TEST_P(cParticleTest, TheyEndWithTheirEndSize)
{
    t_Particule_base* smoke = AddSystem("Smoke", 20);
    smoke->lifetime = 1;
    smoke->randomLifetime = 1;
    smoke->startSize = 1;
    smoke->endSize = 3;
    smoke->emission = {0, 0, 2};
    const fvector place = {};
    EmitParticules(smoke, &place, nullptr, 0, 0);
    Update(20);
    for (uint32_t i = 0; i < 20; ++i)
    {
        const T_PARTICULE& particle = ParticleOf(smoke, i);
        // The age is a share of each particle's own life, because the lives are random: 20 updates
        // are 0.32 seconds, which for a life of 1 second gives a size of 1.64.
        const float        age = 20 * PERIOD * particle.inverseLife;
        // At level 0 the updates have already written the grown size. At level 2 size stays at its
        // start, and the growth follows from sizeRate and the age.
        const float        size = GetParam() ? particle.size * (1 + FirstOf(smoke->elements)->sizeRate * age) : particle.size;
        EXPECT_NEAR(size, 1 + 2 * age, 0.01f);
    }
}

TEST_P(cParticleTest, OwnersTakeTheirParticlesAlong)
{
    cSampleScene      scene;
    t_object*         truck = scene.AddBox("Truck", scene.AddMaterial("Red", 0xFFFF0000), {0, 0, 0}, {1, 1, 1});
    t_Particule_base* flame = AddSystem("Flame");
    const fvector     place = {};
    flame->owner = truck;
    EmitParticules(flame, &place, nullptr, 0, 0);
    // Must both clear the pointer to the owner and end the live bursts, though the system itself
    // stays in the list.
    RemoveResource(truck);
    EXPECT_EQ(flame->owner, nullptr);
    EXPECT_EQ(flame->liveElements, 0u);
}

TEST_P(cParticleTest, ScriptsDescribeSystems)
{
    const std::string path = std::string(INSTALLATION_FOLDER) + "/../particle_test.ini";
    // The stream is a temporary that closes at the end of this statement, so the script is
    // complete on disk before it is loaded. It names systems before they are defined, one that
    // does not exist, a slot beyond those in use and a loop of trails.
    std::ofstream(path) << "[Particules]\n"
                           "WEIGHT 9\n"
                           "NAME Dust\nTEXTURE Missing\nCOLOURS 0x80FF0000 0x00FF0000 0 0 0 0 0xFFFFFFFF\nEMITZ 1.5\nREMITX 0.25\nNBPARTICULES 12\n"
                           "NUM_STATES 1\nBLEND 1\nATTACH 0 Dust 2\nATTACH 1 Sparks 0\nATTACH 7 Sparks 0\nCHUCK_TIME 250\n"
                           "NAME Sparks\nATTACH 0 Embers 0\nATTACH 1 Sparks 0\nNAME Embers\nATTACH 0 Sparks 0\nATTACH 1 Nobody 0\nLIFETIME 2\n";
    LoadParticules(nullptr, ToEnginePath(path.c_str()).c_str(), &m_systems);
    std::remove(path.c_str());
    cExecScope::boxes.clear();

    ASSERT_EQ(CountListEntries(&m_systems), 3u);
    const auto* dust = FirstOf<t_Particule_base>(m_systems);
    // The list keeps the order of the NAME lines, although Dust refers to Sparks before Sparks has
    // appeared.
    const auto *sparks = NextOf(dust), *embers = NextOf(sparks);
    EXPECT_STREQ(dust->name.text, "Dust");
    EXPECT_EQ(sparks->attach[ATTACH_DEATH].system, nullptr) << "its own burst would never end";
    EXPECT_EQ(dust->weight, 0) << "a line before the first name";
    EXPECT_EQ(dust->colourWords[0], 0x80FF0000u);
    EXPECT_EQ(dust->colours[0].r, 255);
    EXPECT_EQ(dust->emission.z, 1.5f);
    EXPECT_EQ(dust->emissionSpread.x, 0.25f);
    EXPECT_EQ(dust->particles, 12);
    EXPECT_EQ(dust->chuckTime, 250);
    EXPECT_EQ(dust->drawingMode, 104465u);
    // Sparks has neither a NUM_STATES nor a BLEND line, so this is the mode a system has when the
    // script says nothing.
    EXPECT_EQ(sparks->drawingMode, 88081u);
    EXPECT_EQ(embers->lifetime, 2);

    // No trail leads back to itself, however long the way.
    EXPECT_EQ(dust->attach[ATTACH_TRAIL].system, nullptr);
    EXPECT_EQ(dust->attach[ATTACH_DEATH].system, sparks);
    // Sparks trails Embers and Embers trails Sparks. The first link stands and only the second,
    // which would close the loop, is dropped.
    EXPECT_EQ(sparks->attach[ATTACH_TRAIL].system, embers);
    EXPECT_EQ(embers->attach[ATTACH_TRAIL].system, nullptr);
    // A name that no system bears leaves the slot empty.
    EXPECT_EQ(embers->attach[ATTACH_DEATH].system, nullptr);
}

// What the editor saves is what it finds the next time, with systems that got other names meanwhile.
TEST_P(cParticleTest, SavedSystemsReadBack)
{
    // The level is part of the name, so the two runs of this test do not share a file.
    const std::string path = std::string(INSTALLATION_FOLDER) + "/../particle_save_test" + std::to_string(GetParam()) + ".ini";
    const std::string enginePath = ToEnginePath(path.c_str());
    t_Particule_base *smoke = AddSystem("Thick smoke", 12), *embers = AddSystem("Embers", 300);
    smoke->colourWords[2] = 0x80FF7F01;
    // The top bit is set here and in the colour above, so numbers beyond the signed range have to
    // survive the way through text.
    smoke->flags = 0xF0000001;
    // These fractions are exact in binary, which is why they can be compared byte by byte below;
    // the lifetime, 0.16, is not, and is compared with a tolerance.
    smoke->emission = {-1.5f, 0.125f, 3.0f};
    smoke->heatBlur = 0.25f;
    smoke->attach[ATTACH_DEATH] = {.system = embers, .value = 4};
    SetParticuleBlendMode(smoke, 1);
    ASSERT_TRUE(SaveParticules(enginePath.c_str(), &m_systems));

    t_List read;
    InitList(&read, "Read", DestroyParticuleBase, 0);
    LoadParticules(nullptr, enginePath.c_str(), &read);
    std::remove(path.c_str());
    ASSERT_EQ(CountListEntries(&read), 2u);
    const auto* copy = FirstOf<t_Particule_base>(read);
    EXPECT_STREQ(copy->name.text, "Thick smoke");
    EXPECT_EQ(memcmp(copy->colourWords, smoke->colourWords, sizeof(copy->colourWords)), 0);
    EXPECT_EQ(std::make_tuple(copy->flags, copy->particles, copy->drawingMode, copy->heatBlur),
              std::make_tuple(smoke->flags, smoke->particles, smoke->drawingMode, smoke->heatBlur));
    EXPECT_FLOAT_EQ(copy->lifetime, smoke->lifetime);
    EXPECT_EQ(memcmp(&copy->emission, &smoke->emission, sizeof(fvector)), 0);
    EXPECT_EQ(copy->attach[ATTACH_TRAIL].system, nullptr);
    // The link must lead to the second system of the list just read, not to the one in m_systems
    // it was saved from.
    EXPECT_EQ(copy->attach[ATTACH_DEATH].system, NextOf(copy));
    EXPECT_EQ(copy->attach[ATTACH_DEATH].value, 4);
    EmptyList(&read, 0);
}

TEST_P(cParticleTest, VehiclesEmitWhileTheyAreDrawn)
{
    cSampleScene      scene;
    t_Particule_base* system = AddSystem("Smoke", 6);
    // Dying smoke emits embers, so the updates create bursts too while the other thread does.
    system->attach[ATTACH_DEATH].system = AddSystem("Embers", 2);
    std::atomic<bool> isOver = false;
    std::thread       vehicles([&]
    {
        const fvector place = {};
        // The limit of 50 keeps the number of live bursts bounded however far this thread runs
        // ahead of the updates.
        for (int i = 0; i < 2000; ++i)
            EmitParticules(system, &place, nullptr, 0, 50);
        isOver = true;
    });
    while (!isOver)
    {
        Update(1);
        SetActive3DContext(scene.camera);
        DisplayParticuleSystem(&m_systems, scene.scene);
    }
    // The thread uses locals of this test, so it has to end before they do; after it, nothing
    // emits smoke any more and the count can fall to zero.
    vehicles.join();
    // Three times the lifetime of ten periods, so the last smoke is spent.
    Update(30);
    EXPECT_EQ(system->liveElements, 0u);
}

// --- A scene's own

class cSmokeTest : public cEffectTest
{
protected:
    int Brightness(const fvector& point)
    {
        // Each call draws a new frame, so the pixel belongs to the present state of the systems.
        DrawFrame(m_scene.scene, m_scene.camera);
        return PixelOf(m_scene.camera, point).Sum();
    }

    cSmokeScene m_scene;
};

TEST_F(cSmokeTest, SmokeRisesAndIsGoneAfterALoss)
{
    const fvector above = {0.7f, 0, 4}, beside = {-3, 0, 4};
    EXPECT_EQ(Brightness(above), 0);
    m_scene.Wait(4);
    EXPECT_GT(Brightness(above), 150);
    EXPECT_EQ(Brightness(beside), 0);
    LoseDevice();
    EXPECT_GT(Brightness(above), 150);
    // The particles emitted at the former level must remain visible when the updates have to move
    // them without programs.
    SetVisionProgramLevel(0);
    EXPECT_GT(Brightness(above), 150);
    ClearParticuleSystem(m_scene.scene->particles);
    // The point is dark again once the particles are gone, so the brightness before came from
    // them.
    EXPECT_EQ(Brightness(above), 0);
}

TEST_F(cSmokeTest, AShadowBoxDarkensIt)
{
    const fvector above = {0.7f, 0, 4};
    // Both colours of the checker are the same, so the picture is an even grey and it does not
    // matter where the point falls on it.
    T_TEXTURE*    picture = MakeCheckerTexture("Dim", 8, 1, 0xFF404040, 0xFF404040);
    // The box reaches 9 units from its centre at the observed point, so the smoke seen there lies
    // well inside it.
    FreezeObject(m_scene.AddBox("ShadowBox", m_scene.AddMaterial("Dim", 0xFFFFFFFF, {{SLOT_DIFFUSE, picture}}), {0, 0, 4}, {9, 9, 9}));
    m_scene.Wait(4);
    // Measured before the shadow mode is switched on, as the value to compare with.
    const int bright = Brightness(above);
    SetShadowMode(m_scene.scene, SHADOWS_BOXES, 64);
    EXPECT_NEAR(Brightness(above), bright / 2, 20);
}

TEST_F(cSmokeTest, SystemsStandWhereTheyAreAndMoveWithTheirOwners)
{
    t_object* post = m_scene.AddBox("Post", m_scene.AddMaterial("Post", 0xFF000000), {3, 0, -2}, {0.1f, 0.1f, 0.1f});
    const fvector up = {0, 0, 6}, plain = {-2, 0, 4};
    for (t_Particule_base* system : {m_scene.smoke, m_scene.fire})
    {
        // Without speed or spread the particles stay where they are emitted, so a single pixel can
        // tell their place.
        system->emission = system->emissionSpread = {};
        system->startSize = 0;          // grows from nothing
        system->endSize = 3;
        system->lifetime = 1;
        system->particles = 4;
        std::fill_n(system->colourWords, PARTICULE_COLOURS, COLOUR_WHITE);
    }
    m_scene.smoke->owner = post;
    EmitParticules(m_scene.smoke, &up, nullptr, 0, 0);
    EmitParticules(m_scene.fire, &plain, nullptr, 0, 0);
    for (int i = 0; i < 40; ++i)
        ControlParticuleSystem(m_scene.scene->particles);
    // The place is relative to the owner: (0, 0, 6) at a post that stands at (3, 0, -2) is (3, 0,
    // 4).
    EXPECT_GT(Brightness({3, 0, 4}), 100);
    // This system has no owner, and the matrix of the one drawn before it must not carry over.
    EXPECT_GT(Brightness(plain), 100) << "after a system with an owner";
    HideObject(post);
    // A hidden owner hides its particles as well.
    EXPECT_EQ(Brightness({3, 0, 4}), 0);
}

// However many views are drawn, particles age by the clock.
TEST_F(cSmokeTest, ParticlesDontHurryForMoreViews)
{
    const fvector place = {};
    // The particle must outlast the test. Near 1000 a float still resolves less than 0.0001,
    // enough for the tolerance of 0.001 below.
    m_scene.smoke->lifetime = 1000;
    m_scene.smoke->emission = {};
    // Read before the particle exists, so the time passed is never less than its age by the clock.
    const uint32_t start = GetTimeMicro();
    DrawFrame(m_scene.scene, m_scene.camera);
    const t_Element* element = EmitParticules(m_scene.smoke, &place, nullptr, 1, 0);
    m_scene.scene->animations->setFlags |= ANIM_SET_RUNNING;
    for (int view = 0; view < 100; ++view)
        DrawFrame(m_scene.scene, m_scene.camera);
    const float passed = (GetTimeMicro() - start) * 1e-6f, age = 1000 - element->particles[0].remainingLife;
    // If each of the hundred views added a period, the age would be 1.6 seconds. Two periods are
    // allowed for rounding to whole steps.
    EXPECT_LE(age, passed + 2 * PERIOD);
    _ExecBase.capture = 1;
    DrawFrame(m_scene.scene, m_scene.camera);
    // While capturing, a frame adds exactly one period, whatever the clock says.
    EXPECT_NEAR(1000 - element->particles[0].remainingLife, age + PERIOD, 0.001f);
    _ExecBase.capture = 0;
}
