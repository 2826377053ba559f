// The progress bar of a long run, which shows how far round the track the car is. Without a screen there is none.
#pragma once

#include <cstdint>

class cCar;
struct t_Window;

class cRunProgress
{
public:
    cRunProgress(const char* title, const cCar* car);
    ~cRunProgress();
    cRunProgress(const cRunProgress&) = delete;
    cRunProgress& operator=(const cRunProgress&) = delete;

    // Drawing takes far longer than a frame of the race, so it is due only a few times a second.
    bool IsDue() const;
    bool ShowCancels(const char* text);     // true once the user has cancelled

private:
    const cCar* m_car;
    t_Window*   m_bar;
    uint32_t    m_shownAt;                  // microseconds
};
