// A platform that works out its own motion: it is sent the body's as it is, without gain or fade, and also in a pause.
#include "exec/core/bytes.h"
#include "vehicles/seat/udp_seat_internal.h"
#include "vehicles/units.h"

namespace {

constexpr size_t DATAGRAM_SIZE = 68;
constexpr double FIXED_ONE     = 65536;     // positions travel as 16.16

class cForceDynamics : public cUdpSeat
{
    bool Fades() const override { return false; }

    void SendFrame(const T_SEAT_FRAME& frame) override
    {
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
            writer.Write(WholePart(coordinate * FIXED_ONE));
        writer.Write(m_value);
        Send(datagram);
    }
};

}

cMotionSeat* NewForceDynamicsSeat()
{
    return new cForceDynamics;
}
