// Whole image files in memory, for their readers and writers.
#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "picasso/images/bitmap.h"
#include "picasso/raster/owned_block.h"

struct T_BITMAP_DELETER
{
    void operator()(T_BITMAP* bitmap) const { FreeBitmap(bitmap); }
};
using T_NEW_BITMAP = std::unique_ptr<T_BITMAP, T_BITMAP_DELETER>;

// What a file says of its size is no reason for a fault: a picture that is too large for the memory is refused quietly.
bool         AllocPicture(T_RASTER* raster, uint32_t mode, uint32_t width, uint32_t height);
T_NEW_BITMAP NewBitmap(uint32_t mode, uint32_t width, uint32_t height);     // null when it has no pixels

class cImageData
{
public:
    explicit cImageData(const char* path);

    explicit operator bool() const { return m_data != nullptr; }
    const uint8_t* Data() const { return m_data.get(); }
    uint32_t       Size() const { return m_size; }

private:
    T_OWNED_BLOCK<uint8_t> m_data;
    uint32_t               m_size;
};

T_BITMAP* ReportDamagedImage(const char* path);         // null, for the reader's caller
bool      SaveImageData(const char* path, const void* data, size_t size);
