// JPEG files through libjpeg. Its errors jump back, over plain data only.
#include <csetjmp>
#include <cstdio>
#include <cstdlib>

#include <jpeglib.h>

#include <jerror.h>

#include "exec/core/log.h"
#include "picasso/images/image_data.h"
#include "picasso/images/image_files.h"
#include "picasso/raster/convert.h"

namespace
{
struct T_JPEG_ERRORS
{
    jpeg_error_mgr manager;         // first: the library hands out its address
    jmp_buf        back;
};

void JPEGErrorExit(j_common_ptr info)
{
    char text[JMSG_LENGTH_MAX];
    info->err->format_message(info, text);
    myprintf(1, "JPEG: %s", text);
    longjmp(reinterpret_cast<T_JPEG_ERRORS*>(info->err)->back, 1);
}

// The library fills what is damaged with grey and goes on. We don't.
void TakeWarning(j_common_ptr info, int level)
{
    const int code = info->err->msg_code;
    if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE || code == JWRN_MUST_RESYNC))
        JPEGErrorExit(info);
}

jpeg_error_mgr* InitErrors(T_JPEG_ERRORS* errors)
{
    jpeg_std_error(&errors->manager);
    errors->manager.error_exit = JPEGErrorExit;
    errors->manager.emit_message = TakeWarning;
    return &errors->manager;
}

// The library decodes at half, a quarter or an eighth of the size much faster.
uint32_t ChooseDenominator(uint32_t width)
{
    constexpr uint32_t LARGEST = 8;
    const uint32_t     wanted = BitmapSettings.fixedWidth;
    uint32_t           denominator = 1;
    if (!(ResourceOpenArgument & BITMAP_FIXED_SIZE) || !wanted)
        return denominator;
    while (denominator < LARGEST && width / (denominator * 2) >= wanted)
        denominator *= 2;
    return denominator;
}

bool ReadPicture(jpeg_decompress_struct* info, T_JPEG_ERRORS* errors, const uint8_t* data, uint32_t size, T_RASTER* raster)
{
    if (setjmp(errors->back))
        return false;
    jpeg_create_decompress(info);
    jpeg_mem_src(info, data, size);
    jpeg_read_header(info, TRUE);
    if (info->num_components != 1 && info->num_components != 3)
        return false;
    info->scale_denom = ChooseDenominator(info->image_width);
    info->out_color_space = JCS_EXT_BGRA;
    jpeg_start_decompress(info);
    if (!AllocPicture(raster, MODE_ARGB_8888, info->output_width, info->output_height))
        return false;
    while (info->output_scanline < info->output_height)
    {
        JSAMPROW row = raster->data + size_t{info->output_scanline} * info->output_width * sizeof(uint32_t);
        jpeg_read_scanlines(info, &row, 1);
    }
    return true;
}

// The library allocates the output, which the caller frees.
bool WritePicture(jpeg_compress_struct* info, T_JPEG_ERRORS* errors, const T_RASTER* raster, unsigned char** output, unsigned long* size)
{
    if (setjmp(errors->back))
        return false;
    jpeg_create_compress(info);
    jpeg_mem_dest(info, output, size);
    info->image_width = raster->width;
    info->image_height = raster->height;
    info->input_components = 3;
    info->in_color_space = JCS_RGB;
    jpeg_set_defaults(info);
    jpeg_set_quality(info, int(BitmapSettings.jpegQuality), TRUE);
    jpeg_start_compress(info, TRUE);
    while (info->next_scanline < info->image_height)
    {
        JSAMPROW row = raster->data + size_t{info->next_scanline} * raster->width * 3;
        jpeg_write_scanlines(info, &row, 1);
    }
    jpeg_finish_compress(info);
    return true;
}
}

T_BITMAP* LoadJPEG(const char* path)
{
    const cImageData file(path);
    if (!file)
        return nullptr;
    T_NEW_BITMAP           bitmap(AllocRecord<T_BITMAP>());
    T_JPEG_ERRORS          errors;
    jpeg_decompress_struct info = {};
    info.err = InitErrors(&errors);
    const bool read = bitmap && ReadPicture(&info, &errors, file.Data(), file.Size(), &bitmap->raster);
    jpeg_destroy_decompress(&info);
    return read ? bitmap.release() : ReportDamagedImage(path);
}

bool SaveJPEG(const char* path, T_BITMAP* bitmap)
{
    T_RASTER* raster = &bitmap->raster;
    ConvertRaster(raster, nullptr, MODE_BGR_888);
    if (!raster->data || raster->mode != MODE_BGR_888)
        return false;
    T_JPEG_ERRORS        errors;
    jpeg_compress_struct info = {};
    info.err = InitErrors(&errors);
    unsigned char* output = nullptr;
    unsigned long  size = 0;
    const bool     written = WritePicture(&info, &errors, raster, &output, &size) && SaveImageData(path, output, size);
    jpeg_destroy_compress(&info);
    free(output);
    return written;
}
