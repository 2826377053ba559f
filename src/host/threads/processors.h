// Processor masks, shared by the sources of this area.
#pragma once

#include <sched.h>

#include <cstdint>

const cpu_set_t& StartProcessors();     // what the process was allowed before anything was pinned
uint64_t         MaskFromSet(const cpu_set_t& set);
cpu_set_t        SetFromMask(uint64_t mask);
