// JPEG files through libjpeg. Its errors jump back, over plain data only.
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <span>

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

// The library expects this never to return. The jump lands at the setjmp of ReadPicture or
// WritePicture, whichever is running, so each must set it before its first library call.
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
    // Warnings come with level -1, trace messages with 0 or more. These four codes tell of missing
    // or broken picture data and end the work; other messages are dropped without a line in the
    // log.
    if (level < 0 && (code == JWRN_JPEG_EOF || code == JWRN_HIT_MARKER || code == JWRN_HUFF_BAD_CODE || code == JWRN_MUST_RESYNC))
        JPEGErrorExit(info);
}

// A progressive picture is read whole, scan after scan, before its first row comes. Programs write some ten scans; a small file could hold
// so many that reading it took hours.
void RefuseManyScans(j_common_ptr info)
{
    constexpr int MOST_SCANS = 100;
    // The library calls this while it works through the input, so the jump leaves from the middle
    // of a decoding call. Scan 100 is still accepted, scan 101 ends the load.
    if (reinterpret_cast<j_decompress_ptr>(info)->input_scan_number <= MOST_SCANS)
        return;
    myprintf(1, "JPEG: More than %d scans", MOST_SCANS);
    longjmp(reinterpret_cast<T_JPEG_ERRORS*>(info->err)->back, 1);
}

jpeg_error_mgr* InitErrors(T_JPEG_ERRORS* errors)
{
    // This fills the whole manager with defaults, so our own handlers must be set after it.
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
    // Stops before the picture would get narrower than wanted. For a width of 4000 and 600 wanted,
    // 2000 and 1000 are still enough but 500 isn't, so the result is 4 and the picture arrives
    // 1000 wide.
    while (denominator < LARGEST && width / (denominator * 2) >= wanted)
        denominator *= 2;
    return denominator;
}

// Cameras store what the sensor saw, and say here how they were held: 1 is upright. In 2, 3, 7 and 8 each row of the file runs backwards,
// in 3, 4, 6 and 7 the last row comes first, and from 5 on these rows are columns of the picture.
constexpr int      CAMERA_MARKER = JPEG_APP0 + 1;
constexpr uint32_t UPRIGHT = 1, FIRST_WITH_COLUMNS = 5, LAST_ORIENTATION = 8;

uint32_t ReadOrientation(const jpeg_marker_struct* marker)
{
    constexpr char     NAME[] = {'E', 'x', 'i', 'f', 0, 0};
    constexpr uint32_t ORIENTATION = 0x112;
    constexpr size_t   ENTRY_SIZE = 12, VALUE_IN_ENTRY = 8;

    // Other data can come under the same marker number, so the name decides. A marker that ends
    // with the name is passed over too, which is why data below has at least one byte.
    while (marker && (marker->data_length <= sizeof(NAME) || memcmp(marker->data, NAME, sizeof(NAME)) != 0))
        marker = marker->next;
    if (!marker)
        return UPRIGHT;
    const std::span data(marker->data + sizeof(NAME), marker->data_length - sizeof(NAME));
    const auto      number = [&data](size_t at, size_t size)
    {
        const bool isHighFirst = data[0] == 'M';
        uint32_t   value = 0;
        // A number that reaches past the end of the data gives 0, so a wrong offset or count reads
        // nothing outside the marker. The first byte of the data sets the order: 01 12 after an M
        // and 12 01 otherwise both give 0x112.
        for (size_t i = 0; i < size && at + size <= data.size(); ++i)
            value = value << 8 | data[isHighFirst ? at + i : at + size - 1 - i];
        return value;
    };
    // The number at 4 tells where the directory starts. It opens with a count of two bytes, then
    // come the entries: with a start of 8 the count lies at 8 and the first entry at 10.
    const size_t   entries = size_t{number(4, 4)} + 2;
    const uint32_t count = number(entries - 2, 2);
    for (size_t entry = entries; entry < entries + count * ENTRY_SIZE; entry += ENTRY_SIZE)
        if (number(entry, 2) == ORIENTATION)
        {
            const uint32_t value = number(entry + VALUE_IN_ENTRY, 2);
            // A value of 0 passes as well and works as upright, because it matches no case in
            // FindPlaces.
            return value <= LAST_ORIENTATION ? value : UPRIGHT;
        }
    return UPRIGHT;
}

// Where the file's pixels go, as steps in the picture.
struct T_PLACES
{
    ptrdiff_t first, nextInRow, nextRow;
};

// Width and height are those of the file, not of the turned picture. For orientation 6 and a file
// 3 wide and 2 high, the picture is 2 wide: first is 1, nextInRow 2 and nextRow -1. The first row
// of the file goes to 1, 3 and 5, the right column from the top down, and the second to 0, 2 and
// 4.
T_PLACES FindPlaces(uint32_t orientation, ptrdiff_t width, ptrdiff_t height)
{
    const bool isColumns = orientation >= FIRST_WITH_COLUMNS;
    T_PLACES   places = {0, isColumns ? height : 1, isColumns ? 1 : width};
    const auto reverse = [&places](ptrdiff_t* step, ptrdiff_t count)
    {
        places.first += *step * (count - 1);
        *step = -*step;
    };
    if (orientation == 2 || orientation == 3 || orientation == 7 || orientation == 8)
        reverse(&places.nextInRow, width);
    if (orientation == 3 || orientation == 4 || orientation == 6 || orientation == 7)
        reverse(&places.nextRow, height);
    return places;
}

bool ReadPicture(jpeg_decompress_struct* info, T_JPEG_ERRORS* errors, const uint8_t* data, uint32_t size, T_RASTER* raster)
{
    jpeg_progress_mgr progress = {.progress_monitor = RefuseManyScans};
    if (setjmp(errors->back))
        return false;
    jpeg_create_decompress(info);
    // jpeg_create_decompress clears the record except for its error manager, so this can't be set
    // earlier.
    info->progress = &progress;
    jpeg_mem_src(info, data, size);
    // Must come before the header is read, or the library drops the marker and ReadOrientation
    // finds nothing.
    jpeg_save_markers(info, CAMERA_MARKER, UINT16_MAX);
    jpeg_read_header(info, TRUE);
    if (info->num_components != 1 && info->num_components != 3)
    {
        myprintf(1, "JPEG: Only grey and RGB are read, not the CMYK of printers");
        return false;
    }
    const uint32_t orientation = ReadOrientation(info->marker_list);
    const bool     isColumns = orientation >= FIRST_WITH_COLUMNS;
    // Measured is the side that becomes the picture's width. A file of 4000 x 3000 whose rows are
    // columns is judged by its 3000.
    info->scale_denom = ChooseDenominator(isColumns ? info->image_height : info->image_width);
    info->out_color_space = JCS_EXT_BGRA;
    // Gives the scaled size before decoding starts, so a picture that is too large is refused
    // early.
    jpeg_calc_output_dimensions(info);
    const uint32_t width = info->output_width, height = info->output_height;
    if (!AllocPicture(raster, MODE_ARGB_8888, isColumns ? height : width, isColumns ? width : height))
        return false;
    jpeg_start_decompress(info);

    const T_PLACES   places = FindPlaces(orientation, width, height);
    // The row belongs to the library's pool for this image. It goes with jpeg_destroy_decompress,
    // even after a jump out of the loop.
    const JSAMPARRAY row = info->mem->alloc_sarray(reinterpret_cast<j_common_ptr>(info), JPOOL_IMAGE, width * sizeof(uint32_t), 1);
    while (info->output_scanline < height)
    {
        // Taken before the read, because jpeg_read_scanlines moves output_scanline on.
        ptrdiff_t place = places.first + places.nextRow * info->output_scanline;
        jpeg_read_scanlines(info, row, 1);
        for (const uint32_t pixel : std::span(reinterpret_cast<const uint32_t*>(*row), width))
        {
            reinterpret_cast<uint32_t*>(raster->data)[place] = pixel;
            place += places.nextInRow;
        }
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
    // The defaults depend on in_color_space, so that must be set first; the quality then replaces
    // a default and must follow.
    jpeg_set_defaults(info);
    jpeg_set_quality(info, int(BitmapSettings.jpegQuality), TRUE);
    jpeg_start_compress(info, TRUE);
    while (info->next_scanline < info->image_height)
    {
        JSAMPROW row = raster->data + size_t{info->next_scanline} * raster->width * 3;
        jpeg_write_scanlines(info, &row, 1);
    }
    // Writes out what is still buffered and only then stores the final address and size of the
    // output for the caller.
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
    // Zeroed, so that jpeg_destroy_decompress finds nothing to free when there was no bitmap and
    // ReadPicture never ran.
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
    // No result of the conversion is looked at, so the raster itself must show that it worked.
    // WritePicture counts on three bytes a pixel.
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
