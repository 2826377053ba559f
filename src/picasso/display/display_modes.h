// The adapter table as the display layer changes it. Only Picasso's own sources include this.
#pragma once

#include "picasso/display/display.h"

void       FreeAdaptors();
T_ADAPTOR* SelectAdaptorMode(uint32_t adaptor, uint32_t device, uint32_t mode);    // clamped to what there is
T_ADAPTOR* GetActiveAdaptor();
uint32_t   GetAdaptorCount();
bool       Is16BitFormat(uint32_t format);
