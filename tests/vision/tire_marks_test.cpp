// What wheels leave on the road.
#include <atomic>
#include <thread>

#include "effect_context.h"

// Lays strips of tire marks on the road and checks them by counting quads and by reading pixels.
// AddTireMark only queues; UpdateTireMarks, called through DrawnQuads(), moves the queue into the
// road's table, and DrawFrame shows it. A test must therefore call DrawnQuads() between Drive()
// and a look at the road. The counts show two limits: 99 quads queued between updates and 200 in
// the table.
class cMarksTest : public cEffectTest
{
protected:
    cMarksTest()
    {
        // In this kind of list tailPred points to the last node, so the marks' table has to be the
        // road's last own table.
        m_marks = static_cast<t_vt*>(m_road.road->ownTables.tailPred);
        SetShadowMode(m_road.scene, SHADOWS_OFF, 256);
    }

    uint32_t DrawnQuads()
    {
        UpdateTireMarks(m_road.scene);
        // Each quad has four vertices of its own and two triangles.
        EXPECT_EQ(m_marks->vertexCount / 4, m_marks->faceCount / 2);
        return m_marks->faceCount / 2;
    }

    // A strip across an empty part of the road, seen from above.
    void Drive(int steps, float y, uint32_t colour = 0xFF000000)
    {
        // A new cursor for each call makes each strip separate from the one before. Eight steps
        // run from x = 5 to 8.5.
        T_MARK_CURSOR  cursor = {};
        T_MARK_EMITTER wheel = {.cursor = &cursor, .object = m_road.road, .normal = {0, 0, 1}};
        for (int step = 0; step < steps; ++step)
        {
            wheel.edge = {{5.0f + step * 0.5f, y + 0.3f, 0.01f}, {5.0f + step * 0.5f, y - 0.3f, 0.01f}, colour, colour};
            AddTireMark(&wheel);
        }
        EndTireMark(&wheel);
    }

    int BrightnessAt(const fvector& point)
    {
        DrawFrame(m_road.scene, m_road.camera);
        return PixelOf(m_road.camera, point).Sum();
    }

    cRoadScene m_road;
    t_vt*      m_marks;
};

TEST_F(cMarksTest, AStripOfCallsIsAsManyQuads)
{
    ClearSceneTireMarks(m_road.scene);
    EXPECT_EQ(DrawnQuads(), 0u);
    // The first call only starts a strip and EndTireMark adds the closing quad, so n steps give n
    // quads: 1, then 1 + 10 = 11. Of the next 150 only 99 fit the queue.
    Drive(1, 0);
    EXPECT_EQ(DrawnQuads(), 1u) << "fades in and out";
    Drive(10, 0);
    EXPECT_EQ(DrawnQuads(), 11u);
    Drive(150, 0);
    EXPECT_EQ(DrawnQuads(), 11u + 99u) << "no more between two frames";
    for (int strip = 0; strip < 20; ++strip)
    {
        Drive(20, 0);
        DrawnQuads();
    }
    EXPECT_EQ(DrawnQuads(), 200u);
}

TEST_F(cMarksTest, AWheelOffTheRoadBeginsAnew)
{
    ClearTireMarks(m_road.road);
    T_MARK_CURSOR  cursor = {};
    T_MARK_EMITTER wheel = {.cursor = &cursor, .object = m_road.road, .normal = {0, 0, 1}};
    AddTireMark(&wheel);
    // Another object under the wheel ends the strip, so the next call on the road merely starts
    // one, and only the call after that makes a quad.
    wheel.object = m_road.truck;
    AddTireMark(&wheel);
    EXPECT_FALSE(cursor.started);
    wheel.object = m_road.road;
    AddTireMark(&wheel);
    EXPECT_EQ(DrawnQuads(), 0u);
    AddTireMark(&wheel);
    EXPECT_EQ(DrawnQuads(), 1u);
    wheel.object = nullptr;
    EndTireMark(&wheel);
    EXPECT_FALSE(cursor.started);
}

// The oldest quads give way; after a loss of the device the road is clean and takes new ones.
TEST_F(cMarksTest, MarksShowAndGiveWay)
{
    m_road.LookAt({8, -4.9f, 20}, {8, -5, 0});
    const fvector first = {7, -5, 0}, second = {7, -8, 0};
    const int     clean = BrightnessAt(first);
    for (const uint32_t level : {2u, 0u, 2u})
    {
        SetVisionProgramLevel(level);
        ClearTireMarks(m_road.road);
        Drive(8, -5);
        DrawnQuads();
        EXPECT_LT(BrightnessAt(first), clean / 3) << "level " << level;
    }
    // The table holds the 8 quads of the first strip, then 74, 140 and finally 206. The 6 beyond
    // 200 are the oldest and reach from x = 5 to 8, so the road at x = 7 is clean again.
    for (int strip = 0; strip < 3; ++strip)
    {
        EXPECT_LT(BrightnessAt(first), clean / 3);
        Drive(66, -8);
        DrawnQuads();
    }
    EXPECT_EQ(BrightnessAt(first), clean);
    EXPECT_LT(BrightnessAt(second), clean / 3);
    LoseDevice();
    // The marks in the table don't outlast the device; nothing restores them.
    EXPECT_EQ(BrightnessAt(second), clean);
    Drive(8, -5);
    DrawnQuads();
    EXPECT_LT(BrightnessAt(first), clean / 3);
}

TEST_F(cMarksTest, SlightSlipIsFaintAtEveryLevel)
{
    m_road.LookAt({8, -4.9f, 20}, {8, -5, 0});
    const fvector middle = {7, -5, 0};
    for (const uint32_t level : {2u, 1u, 0u})
    {
        SetVisionProgramLevel(level);
        ClearTireMarks(m_road.road);
        DrawnQuads();
        const int clean = BrightnessAt(middle);
        // Black with an alpha of 0x30, 48 of 255, takes about a fifth of the brightness, which
        // lies between the two limits below.
        Drive(8, -5, 0x30000000);
        DrawnQuads();
        const int faint = BrightnessAt(middle);
        EXPECT_LT(faint, clean) << "level " << level;
        EXPECT_GT(faint, clean * 2 / 3) << "level " << level;
    }
}

TEST_F(cMarksTest, WheelsQueueWhileTheRoadIsDrawn)
{
    ClearSceneTireMarks(m_road.scene);
    std::atomic<bool> isOver = false;
    std::thread       vehicles([&]
    {
        for (int i = 0; i < 3000; ++i)
            Drive(5, 0);
        isOver = true;
    });
    while (!isOver)
    {
        DrawnQuads();
        ClearSceneTireMarks(m_road.scene);
    }
    vehicles.join();
    // Counted after the join, when nothing is added any more. The last clear emptied the table, so
    // at most one full queue can follow.
    EXPECT_LE(DrawnQuads(), 99u);
}
