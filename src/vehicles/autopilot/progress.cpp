/*
 * Shows a car's way round its main track in a progress bar that lives as long as the object, and
 * reports whether the user has cancelled; callers ask IsDue before ShowCancels, since IsDue checks
 * that there is a bar.
 */
#include "exec/Platform/time.h"
#include "intuition/intuition.h"
#include "vehicles/autopilot/progress_internal.h"
#include "vehicles/car.h"

constexpr uint32_t SHOWING_PERIOD = 50000;      // microseconds

cRunProgress::cRunProgress(const char* title, const cCar* car)
    : m_car(car),
      m_bar(CurrentScreen()->windowHandler ? NewProgressBar(title, static_cast<uint32_t>(car->autopilot.mainTrack->length)) : nullptr),
      m_shownAt(GetTimeMicro() - SHOWING_PERIOD)
{
}

cRunProgress::~cRunProgress()
{
    if (m_bar)
        KillProgressBar(m_bar);
}

bool cRunProgress::IsDue() const
{
    return m_bar && GetTimeMicro() - m_shownAt >= SHOWING_PERIOD;
}

bool cRunProgress::ShowCancels(const char* text)
{
    const cAutoPilot& pilot = m_car->autopilot;
    const bool        cancelled = UpdateProgressBar(m_bar, static_cast<uint32_t>(std::fmax(pilot.point->offsetDistance + pilot.mS, 0.0f)), text);
    // Taken after the drawing, so the time that it took doesn't count towards the next period.
    m_shownAt = GetTimeMicro();
    return cancelled;
}
