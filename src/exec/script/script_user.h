// What the caller of a script's reader finds again in its callback.
#pragma once

#include "exec/script/script.h"

// The first user word of the reading, as the pointer that it was.
template <class T>
T* UserOf(T_FIELD_CURSOR cursor)
{
    return reinterpret_cast<T*>(static_cast<const T_SCRIPT_FIELD*>(cursor)->user1);
}
