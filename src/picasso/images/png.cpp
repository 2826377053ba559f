// PNG files through libpng. Its errors jump back, over plain data only.
#include <png.h>

#include <csetjmp>
#include <cstring>

#include "exec/core/log.h"
#include "picasso/images/image_data.h"
#include "picasso/images/image_files.h"
#include "picasso/raster/convert.h"
#include "picasso/raster/raster_internal.h"

namespace
{
constexpr uint32_t LARGEST_SIDE = UINT16_MAX;

// libpng doesn't allow an error handler to return. The jump lands in ReadPicture or WritePicture,
// which return false, and their callers then free the library's records.
void LogError(png_structp png, png_const_charp message)
{
    myprintf(1, "PNG: %s", message);
    longjmp(png_jmpbuf(png), 1);
}

void IgnoreWarning(png_structp, png_const_charp) {}

// --- Reading

struct T_INPUT
{
    const uint8_t* next;
    size_t         left;        // bytes
};

void ReadInput(png_structp png, png_bytep out, size_t size)
{
    auto* input = static_cast<T_INPUT*>(png_get_io_ptr(png));
    // png_error doesn't come back, so the copy below runs only when enough bytes are left.
    if (size > input->left)
        png_error(png, "the file ends too early");
    memcpy(out, input->next, size);
    input->next += size;
    input->left -= size;
}

// Whatever the file holds arrives as bytes blue, green, red and alpha.
void AskForColours(png_structp png)
{
    // Palettes, grey of few bits and transparent colours are expanded, 16 bits scaled to 8, and
    // 0xFF added where there is no alpha. ReadPicture relies on exactly four bytes a pixel for its
    // row addresses.
    png_set_expand(png);
    png_set_scale_16(png);
    png_set_gray_to_rgb(png);
    png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
    png_set_bgr(png);
}

bool ReadPicture(png_structp png, png_infop info, T_INPUT* input, T_RASTER* raster)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_read_fn(png, input, ReadInput);
    png_read_info(png, info);
    const uint32_t width = png_get_image_width(png, info), height = png_get_image_height(png, info);
    if (width > LARGEST_SIDE || height > LARGEST_SIDE)
        return false;
    AskForColours(png);
    // 7 for an interlaced picture, else 1. This and the colour requests must come before
    // png_read_update_info, which puts them into effect.
    const int passes = png_set_interlace_handling(png);
    png_read_update_info(png, info);
    if (!AllocPicture(raster, MODE_ARGB_8888, width, height))
        return false;
    for (int pass = 0; pass < passes; ++pass)
    {
        // Each pass goes over all rows and adds its pixels to what the earlier passes left there,
        // so the rows must stay in the raster between passes.
        for (uint32_t row = 0; row < height; ++row)
            png_read_row(png, raster->data + size_t{row} * width * sizeof(uint32_t), nullptr);
    }
    // Reads on to the closing chunk, so a file cut off after its last row fails as well.
    png_read_end(png, nullptr);
    return true;
}

// --- Writing

void WriteOutput(png_structp png, png_bytep bytes, size_t size)
{
    auto* output = static_cast<std::vector<uint8_t>*>(png_get_io_ptr(png));
    output->insert(output->end(), bytes, bytes + size);
}

bool WritePicture(png_structp png, png_infop info, std::vector<uint8_t>* output, const T_RASTER* raster)
{
    if (setjmp(png_jmpbuf(png)))
        return false;
    png_set_write_fn(png, output, WriteOutput, nullptr);
    // A side of 0 is an error to libpng and ends in the jump above.
    png_set_IHDR(png, info, raster->width, raster->height, 8, PNG_COLOR_TYPE_RGB_ALPHA, PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT,
                 PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    // The raster has blue first, the file red first; the library swaps them as it writes the rows.
    png_set_bgr(png);
    for (uint32_t row = 0; row < raster->height; ++row)
        png_write_row(png, raster->data + size_t{row} * raster->width * sizeof(uint32_t));
    png_write_end(png, nullptr);
    return true;
}
}

T_BITMAP* LoadPNG(const char* path)
{
    const cImageData file(path);
    if (!file)
        return nullptr;
    T_NEW_BITMAP bitmap(AllocRecord<T_BITMAP>());
    png_structp  png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, LogError, IgnoreWarning);
    png_infop    info = png ? png_create_info_struct(png) : nullptr;
    T_INPUT      input = {file.Data(), file.Size()};
    const bool   read = bitmap && info && ReadPicture(png, info, &input, &bitmap->raster);
    // Success and failure both pass here. It accepts null records, so a failed creation needs no
    // path of its own.
    png_destroy_read_struct(&png, &info, nullptr);
    return read ? bitmap.release() : ReportDamagedImage(path);
}

bool SavePNG(const char* path, T_BITMAP* bitmap)
{
    // Declared out here because raster may point to it until the writing is done. The converted
    // picture goes into it, not back into the bitmap.
    T_SCRATCH_RASTER colours;
    const T_RASTER*  raster = &bitmap->raster;
    if (raster->mode != MODE_ARGB_8888)
    {
        ConvertRaster(&bitmap->raster, &colours, MODE_ARGB_8888);
        raster = &colours;
    }
    // It lives here and not in WritePicture, since a jump must not skip the destructor of a
    // vector.
    std::vector<uint8_t> output;
    png_structp          png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, LogError, IgnoreWarning);
    png_infop            info = png ? png_create_info_struct(png) : nullptr;
    // A conversion that gave no pixels is caught by the test of data. The file is touched only
    // once the whole picture is encoded.
    const bool           written = raster->data && info && WritePicture(png, info, &output, raster);
    png_destroy_write_struct(&png, &info);
    return written && SaveImageData(path, output.data(), output.size());
}
