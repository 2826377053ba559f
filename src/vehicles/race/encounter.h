// What a truck that another machine drives may do to those that are driven here. Its places are that machine's word, and no push stops
// it. So it changes another's speed by no more than it has brought, and a little for as long as the two lean on each other. What would
// go beyond is cut off, and from then on it passes through all others for a while: each time for longer.
#pragma once

#include <cstdint>
#include <vector>

#include "dynamics/timing.h"
#include "vuzivov/vector.h"

class cCar;
struct T_CONTACT;

float FastestPace(const cCar* car);                     // m/s: downhill, with jets, and when it catches up
void  LetPassThrough(cCar* car, int32_t substeps);      // at least

// With one truck, from the first contact until they have been apart for a while.
struct T_ENCOUNTER
{
    const cCar* other;          // only compared: it may be gone
    float       brought;        // m/s; the most at which the two have approached
    fvector     given;          // m/s by which the pushes have changed the other's velocity
    int32_t     first, last;    // substeps with a contact
};

// Of a truck from the network; those of any other stay empty.
class cEncounters
{
public:
    void Step(cCar* car);       // in each substep, before its contacts

    // Takes from a contact with another truck what goes beyond: from its speed, which does damage, and from the push.
    void Limit(cCar* car, const cCar* other, const T_CONTACT& contact, fvector* velocity, fvector* force);

    bool HasJustMet(float seconds) const;       // less than so long ago

private:
    void  MeasureSpeed(cCar* car);
    float SecondsOf(const T_ENCOUNTER& encounter) const { return static_cast<float>(m_now - encounter.first) * SUBSTEP_TIME; }

    std::vector<T_ENCOUNTER> m_open;
    int32_t m_now      = 0;     // substeps since the run's start
    int32_t m_timesCut = 0;
    fvector m_velocity = {};    // m/s, at which it has really come
    fvector m_place    = {};    // in the last substep
    float   m_leapt    = 0;     // metres more than it can have driven until then
};
