// What the tests of a whole car share.
#pragma once

#include <gmock/gmock.h>

#include "support/proving_ground.h"
#include "vehicles/units.h"

inline float SlipDegrees(const cCar* truck)
{
    return std::fabs(truck->chassis.mBeta) / RAD_PER_DEGREE;
}

// At rest there, rolled about its length by so many degrees; its left side goes down first.
inline void Put(cCar* truck, const fvector& position, float roll = 0)
{
    FMATRIX place = *GetIdentityMatrix();
    FMatMakeYRot(&place, roll * RAD_PER_DEGREE);
    PositionOf(place) = position;
    UpdateBody(truck->body, &place);
    truck->Reset();
}

inline bool IsFinite(const cCar* truck)
{
    const T_RIGID_BODY& body = *truck->body;
    float sum = body.mQuat.w + truck->motor.mTorque + truck->motor.temperature + truck->jet.temperature + truck->chassis.mBeta;
    for (const fvector& vector : {body.mQ, body.mDQ, body.mDDQ, body.mLocalRotVel, truck->chassis.sway.quick})
        sum += vector.x + vector.y + vector.z;
    for (const cWheel& wheel : truck->chassis.wheels)
        sum += wheel.Spin() + wheel.mRa + wheel.tire.mSr + wheel.tire.mRl + wheel.tire.mT + wheel.tire.mTd + wheel.body->mQ.z;
    return std::isfinite(sum);
}

// The lines of the log while it lives.
class cLogLines
{
public:
    cLogLines()
    {
        text.clear();
        SetPrintfPipe([](const char* line) { text += line; });
    }
    ~cLogLines() { SetPrintfPipe(nullptr); }

    inline static std::string text;
};
