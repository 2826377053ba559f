// The driving helps. Within the force step they change the wheels' brakes and the differentials' shares; at level 0 they do
// nothing, and level 2 acts sooner than level 1.
#pragma once

#include <cstdint>

class cChassis;

void ApplyABS(cChassis* chassis, uint32_t level);       // eases the brake of a wheel that locks
void ApplyASR(cChassis* chassis, uint32_t level);       // takes the drive from one that spins
void ApplyESP(cChassis* chassis, uint32_t level);       // drives and brakes one side against a slide
void ApplyAutoTurn(cChassis* chassis);                  // swings a slow car round to its track's direction
