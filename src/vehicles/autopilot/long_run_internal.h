// One of the tuner's long runs, for as long as it lasts. Its progress bar shows how far round the track the car is; without a
// screen there is none. Its laps are no player's records, and no time runs out between checkpoints.
#pragma once

#include <cstdint>

class cCar;
struct t_Window;

class cLongRun
{
public:
    cLongRun(const char* title, const cCar* car);
    ~cLongRun();
    cLongRun(const cLongRun&) = delete;
    cLongRun& operator=(const cLongRun&) = delete;

    // Drawing takes far longer than a frame of the race, so it is due only a few times a second.
    bool IsDue() const;
    bool ShowCancels(const char* text);     // true once the user has cancelled, or closes the program

private:
    const cCar* m_car;
    t_Window*   m_bar;
    uint32_t    m_shownAt;                  // microseconds
    bool        m_checkpointRacing;         // these two: the game's, set aside
    void      (*m_onLap)(cCar* car);
};
