// Seats that move the player with the vehicle. At most one exists at a time.
#pragma once

#include <cstdint>

class cMotionSeat
{
public:
    virtual ~cMotionSeat() = default;
    virtual bool Init(const char* application, uint32_t value, const char* address, uint16_t port) = 0;
    virtual bool IsOpen() = 0;
    virtual void Start() = 0;
};

// Types: 1 UDP, 2 Force Dynamics, 3 D-BOX, 4 platform; 5 makes the given seat the current one. Null for any other.
cMotionSeat* CreateMotionSeat(uint32_t type, cMotionSeat* custom);
void         ReleaseMotionSeat();
