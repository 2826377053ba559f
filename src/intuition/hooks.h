// What the interface needs of the modules above it. They set these; each may be null.
#pragma once

#include <cstdint>

struct T_RESOURCE;

struct T_INTUITION_HOOKS
{
    void    (*acquireInputDevices)();   // the window has gained or lost the focus
    void    (*controllerKeys)();        // first in every keyboard pass: the game posts its controllers' buttons as keys
    void    (*playSound)(T_RESOURCE* soundBank, uint32_t number);
    int32_t (*mixingRate)();            // of the sound device, Hz
};
extern T_INTUITION_HOOKS IntuitionHooks;
