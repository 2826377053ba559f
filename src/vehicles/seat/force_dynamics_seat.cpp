// A platform that works out its own motion: it is sent the body's as it is, without gain, until the motion has faded out. It levels itself
// when it hears nothing.
#include <algorithm>

#include "exec/core/bytes.h"
#include "vehicles/seat/udp_seat_internal.h"

namespace {

constexpr size_t DATAGRAM_SIZE = 68;

// Positions travel as 16.16, which ends 32 km from the origin.
int32_t ToFixed(float metres)
{
    constexpr double one = 65536;
    return std::isnan(metres) ? 0 : int32_t(std::clamp<double>(metres * one, INT32_MIN, INT32_MAX));
}

class cForceDynamics : public cUdpSeat
{
    void SendFrame(const T_SEAT_FRAME& frame) override
    {
        if (GetMotionFade() == 0)       // people may get out
            return;
        const T_RIGID_BODY*   body   = frame.car->body;
        const T_MOTION_ANGLES angles = QuatToMotionAngles(body->mQuat);

        uint8_t     datagram[DATAGRAM_SIZE];
        cByteWriter writer(datagram, sizeof(datagram));
        writer.Write(frame.time);
        WriteVector(&writer, body->mLocalRotVel);
        WriteVector(&writer, {angles.yaw, angles.pitch, angles.roll});
        WriteVector(&writer, frame.acceleration);
        WriteVector(&writer, WithoutSlowDrift(frame.car, body->mDQ));
        for (const float coordinate : {body->mQ.x, body->mQ.y, body->mQ.z})
            writer.Write(ToFixed(coordinate));
        writer.Write(m_value);
        Send(datagram);
    }
};

}

cMotionSeat* NewForceDynamicsSeat()
{
    return new cForceDynamics;
}
