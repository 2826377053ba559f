// A truck frozen in one known motion, for a seat to report.
#pragma once

#include <gmock/gmock.h>

#include <bit>

#include "support/proving_ground.h"

// One 32-bit word of a message: an exact integer, or a float up to its rounding.
struct T_WORD
{
    T_WORD(int value) : integer(value) {}
    T_WORD(double value) : number(value) {}
    T_WORD(const char (&letters)[5]) : integer(std::bit_cast<int32_t>(std::array{letters[0], letters[1], letters[2], letters[3]})) {}

    std::optional<int32_t> integer;
    double                 number = 0;
};

template <class T>
T WordAt(std::span<const uint8_t> bytes, size_t offset)
{
    cByteReader reader(bytes.data(), bytes.size());
    reader.Seek(offset);
    return reader.Read<T>();
}

inline void ExpectWords(std::span<const uint8_t> bytes, const std::vector<T_WORD>& words, size_t start = 0)
{
    ASSERT_EQ(bytes.size(), start + 4 * words.size());
    for (size_t offset = start; const T_WORD& word : words)
    {
        if (word.integer)
            EXPECT_EQ(WordAt<int32_t>(bytes, offset), *word.integer) << "at " << offset;
        else
            EXPECT_NEAR(WordAt<float>(bytes, offset), word.number, 1e-5 * std::max(1.0, std::abs(word.number))) << "at " << offset;
        offset += 4;
    }
}

class SeatScene : public testing::Test
{
protected:
    // Turned by 0.1 rad about its y axis, so that its left side is down. Its front left wheel hangs, the others stand at a quarter,
    // a half and the whole of their travel. The filters pass the accelerations as they are.
    SeatScene()
    {
        T_RIGID_BODY* body = truck->body;
        body->mQuat        = {std::cos(0.05f), 0, std::sin(0.05f), 0};
        body->mQ           = {1.5f, -2.25f, 3};
        body->mDQ          = {4, -20, 0};
        body->mLocalRotVel = {0.1f, 0.2f, 0};
        UpdateBodyDerived(body);
        body->localVelocity         = {1, -20, 0.5f};
        body->mLocalDRotVel         = {0.4f, 0.5f, 0.6f};
        body->meanLocalAcceleration = {1, -2, 3};
        for (uint32_t slot = 0; const float compression : {-2000.0f, 0.05f, 0.1f, 0.3f})
        {
            truck->chassis.suspensions[slot].SetTravel(0, 0.2f);
            truck->chassis.suspensions[slot].compression = compression;
            truck->chassis.wheels[slot].tire.mT          = 300.0f + float(slot);
            truck->chassis.wheels[slot].SetSpin(40.0f + float(slot));
            ++slot;
        }
        truck->motor.mRpm    = 1800;
        truck->motor.mTorque = 900;
        truck->motor.idleRpm = 600;
        truck->motor.maxRpm  = 2500;

        truck->feedback.motion.accelerationBoost = 1.5f;
        for (const uint32_t filter : {MOTION_LATERAL, MOTION_LONGITUDINAL, MOTION_VERTICAL})
            truck->feedback.motion.filters[filter].order = 0;
    }
    ~SeatScene() override { ReleaseMotionSeat(); }

    void Begin()
    {
        MotionSeat->ApplySettings(truck, &settings);
        MotionSeat->Start();
        MotionSeat->FadeIn();
        Ramps(60);
    }

    static void Ramps(int frames)
    {
        while (frames-- > 0)
            MotionSeat->StepRamps();
    }

    void Frame()
    {
        for (DynamicsWorld->substep = 0; DynamicsWorld->substep < SUBSTEPS; ++DynamicsWorld->substep)
            UpdateMotionFeed(truck);
    }

    cProvingGround    ground;
    cCar*             truck = ground.AddTruck();
    T_MOTION_SETTINGS settings;
};
