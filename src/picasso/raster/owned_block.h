// Engine memory that goes with its scope. Only Picasso's own sources include this.
#pragma once

#include <memory>

#include "exec/memory/memory.h"

struct T_MEM_DELETER
{
    void operator()(void* block) const { FreeMem(block); }
};

template <class T>
using T_OWNED_BLOCK = std::unique_ptr<T, T_MEM_DELETER>;
