// The Sarvok platform, through its client library. Its y axis is up.
#include <algorithm>
#include <iterator>

#include "exec/core/log.h"
#include "motion_client/skelda.h"
#include "vehicles/car.h"
#include "vehicles/seat/seat_drivers_internal.h"

namespace {

// The texts count from 1: status 1 gives the first, 11 the last, and anything above that the
// fallback. 0 has no text, so a caller must not pass it.
const char* StatusText(uint16_t status)
{
    static const char* const TEXTS[] = {
        "communication failed.", "get ip value.",   "set ip value.", "set mac value.",      "set netmask value.", "set router value.",
        "create reg key.",       "open reg key.",   "param out of range.", "not supported.", "no connect.",
    };
    return status <= std::size(TEXTS) ? TEXTS[status - 1] : "unknow error.";
}

class cSarvok : public cMotionSeat
{
public:
    ~cSarvok() override
    {
        if (opened)
            SVShutdown();
    }

    bool Init(const char* application, uint32_t, const char*, uint16_t) override
    {
        // A second call leaves the running library alone and only confirms that it is open.
        if (opened)
            return true;
        const uint16_t status = SVInit("Pelomir", application, "0.2.7.7");
        if (status != SV_OK)
            myprintf(0, "Sarvok : %s", StatusText(status));
        return opened = status == SV_OK;
    }

private:
    // The platform takes no corners: what they would do goes into the vertical acceleration.
    float VerticalShake(const T_SEAT_FRAME& frame)
    {
        float corners[SEAT_CORNERS] = {};
        // Taken once a frame, since each call moves the engine's wave on.
        float shake                 = EngineShake(frame);
        for (uint32_t slot = 0; slot < frame.car->chassis.wheelCount; ++slot)
        {
            AddWheelToCorner(corners, frame.car, slot, WheelHeave(frame, slot));
            shake -= corners[slot];
        }
        return shake;
    }

    void SendFrame(const T_SEAT_FRAME& frame) override
    {
        // Leaving before VerticalShake also keeps the waves of engine and kerbs where they are
        // until the world runs again.
        if (!frame.worldRuns)
            return;
        const float   gain    = GetMotionGain();
        const fvector linear  = frame.acceleration * gain;
        const fvector angular = frame.car->body->mLocalDRotVel * gain;

        // The car's forward and side axes, blended with those of a platform at rest.
        const float* axes  = frame.car->body->worldMatrix.m;
        // A master gain above 0 can lift gain over 1. The limit keeps the rest's part, 1 - share,
        // from going below 0.
        const float  share = std::min(gain, 1.0f);
        // Movements change axes as (x, y, z) to (-x, z, y). The shake is multiplied by gain here
        // because its parts come without the master gain. At a share of 0 the two directions are
        // (0, 0, -1) and (1, 0, 0), a level platform; at 0.25 they are a quarter the car's.
        SVAccelerationData(-linear.x, linear.z + VerticalShake(frame) * gain, linear.y,
                           -angular.x, angular.z, angular.y,
                           axes[4] * share, -axes[6] * share, -axes[5] * share - (1 - share),
                           axes[0] * share + (1 - share), -axes[2] * share, -axes[1] * share);
    }
};

}

cMotionSeat* NewSarvokSeat()
{
    return new cSarvok;
}
