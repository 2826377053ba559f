// Arrays and texts that copies of an object use together. Each copy that keeps one is a user of it; the last user frees it.
#pragma once

#include <cstddef>
#include <cstdint>

void* NewSharedBlock(size_t bytes);                 // cleared, with one user; null without memory
void  AddSharedBlockUser(const void* block);        // null is accepted, here and below
void  ReleaseSharedBlock(const void* block);

template <class T>
T* NewSharedArray(uint32_t count)
{
    return static_cast<T*>(NewSharedBlock(count * sizeof(T)));
}

template <class T>
T* UseSharedArray(T* array)
{
    AddSharedBlockUser(array);
    return array;
}
