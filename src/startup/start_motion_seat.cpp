// Starts the motion seat that the options name, else the one that is there by itself.
#include <iterator>

#include "exec/core/log.h"
#include "startup/engine.h"
#include "startup/modules.h"
#include "vehicles/seat/motion_seat.h"

static void StartConfiguredSeat(const T_EXEC_INIT& options)
{
    static const char* const NAMES[] = {"None", "GENERIC_UDP", "FORCE_DYNAMICS", "DBOX", "SARVOK", "CUSTOM"};
    if (options.motionSeatType >= std::size(NAMES))
        return;
    myprintf(0, "Motion seat type %s", NAMES[options.motionSeatType]);
    cMotionSeat* seat = CreateMotionSeat(options.motionSeatType, nullptr);
    if (!seat)
        return;
    seat->Init("", options.motionSeatId, options.motionSeatHost, options.motionSeatPort);
    if (seat->IsOpen())
        seat->Stop();
}

// Works without any setting wherever its library is installed.
static void TryDefaultSeat()
{
    cMotionSeat* seat = CreateMotionSeat(SEAT_DBOX, nullptr);
    if (!seat)
        return;
    seat->Init("Quaddle", 0, "", 0);
    if (!seat->IsOpen())
        ReleaseMotionSeat();
}

void StartMotionSeat()
{
    if (StartOptions.motionSeatType > 0)
        StartConfiguredSeat(StartOptions);
    else
        TryDefaultSeat();
}
