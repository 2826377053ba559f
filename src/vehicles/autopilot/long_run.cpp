/*
 * Ties a progress bar and two settings of GameLink to the life of one object. The constructor
 * takes both settings over and switches them off, and the destructor puts them back. In between, a
 * caller draws with ShowCancels only when IsDue holds, since IsDue is what checks that there is a
 * bar.
 */
#include <utility>

#include "exec/Platform/main_thread.h"
#include "exec/Platform/time.h"
#include "intuition/dialog/progress_bar.h"
#include "intuition/intuition_base.h"
#include "intuition/session/close_request.h"
#include "vehicles/autopilot/long_run_internal.h"
#include "vehicles/car.h"

constexpr uint32_t SHOWING_PERIOD = 50000;      // microseconds

cLongRun::cLongRun(const char* title, const cCar* car)
    : m_car(car),
      m_bar(CurrentScreen()->windowHandler ? NewProgressBar(title, static_cast<uint32_t>(car->autopilot.mainTrack->length)) : nullptr),
      m_shownAt(GetTimeMicro() - SHOWING_PERIOD),
      m_checkpointRacing(std::exchange(GameLink.checkpointRacing, false)),
      m_onLap(std::exchange(GameLink.onLap, nullptr))
{
}

cLongRun::~cLongRun()
{
    GameLink.checkpointRacing = m_checkpointRacing;
    GameLink.onLap = m_onLap;
    if (m_bar)
        KillProgressBar(m_bar);
}

bool cLongRun::IsDue() const
{
    return m_bar && GetTimeMicro() - m_shownAt >= SHOWING_PERIOD;
}

bool cLongRun::ShowCancels(const char* text)
{
    const cAutoPilot& pilot = m_car->autopilot;
    // A sum below zero, such as 0 + -2, shows as 0, since a negative float must not be converted
    // to unsigned.
    const bool        cancelled = UpdateProgressBar(m_bar,
                                                    static_cast<uint32_t>(std::fmax(pilot.point->offsetDistance + pilot.mS, 0.0f)), text);
    m_shownAt = GetTimeMicro();
    return cancelled || !MainLoop.running || IsCloseWaiting();
}
