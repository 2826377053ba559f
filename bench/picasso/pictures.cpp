// Pictures converted, resized, compressed and loaded. Items are pixels.
#include <benchmark/benchmark.h>
#include <jpeglib.h>
#include <png.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>

#include "exec/exec.h"
#include "host/files/files.h"
#include "picasso/picasso.h"
#include "picasso/raster/raster_internal.h"

namespace
{
// Times conversion, resizing and loading on one computed picture, with libpng and libjpeg decoding
// the same files as a yardstick. FillPhoto computes the picture, and SavedPhoto writes it to a
// temporary file and returns the file's bytes. Load has the engine read that file by its path,
// while the two Library functions decode the bytes from memory.
constexpr uint32_t SIDE = 1024;

// Smooth areas, edges and some noise, as photographs have them.
void FillPhoto(T_RASTER* raster)
{
    AllocRaster(raster, MODE_ARGB_8888, SIDE, SIDE);
    uint32_t noise = 1;
    for (uint32_t i = 0; i < SIDE * SIDE; ++i)
    {
        const float    x = float(i % SIDE), y = float(i / SIDE);
        // Red and green stay within 20 and 220, so the casts never meet a negative value. Blue is
        // the row modulo 200: row 450 gives 50.
        const uint32_t red = uint32_t(120 + 100 * std::sin(x / 60)),
                       green = uint32_t(120 + 100 * std::sin((x + y) / 90)), blue = i / SIDE % 200;
        noise = noise * 1664525 + 1013904223;
        // The top three bits of the noise add 0 to 7 to red, which reaches 227 at most and so
        // can't spill into alpha.
        ColoursOf(raster)[i] = 0xFF000000 | (red + (noise >> 29)) << 16 | green << 8 | blue;
    }
}

void CountPixels(benchmark::State& state)
{
    // Counts the pixels of the source, whatever the size of the result: a resize to 2048 writes
    // four times as many but is counted the same.
    state.SetItemsProcessed(state.iterations() * SIDE * SIDE);
}

void Convert(benchmark::State& state)
{
    T_SCRATCH_RASTER photo, converted;
    FillPhoto(&photo);
    // FillPhoto makes only ARGB_8888. Any other source format is reached by converting the photo
    // itself first, outside the timed loop.
    if (state.range(0) != MODE_ARGB_8888)
        ConvertRaster(&photo, nullptr, uint32_t(state.range(0)));
    for (auto _ : state)
        ConvertRaster(&photo, &converted, uint32_t(state.range(1)));
    state.SetLabel(std::string(format_names[state.range(0)]) + " to " + format_names[state.range(1)]);
    CountPixels(state);
}

void Resize(benchmark::State& state)
{
    T_SCRATCH_RASTER photo, resized;
    FillPhoto(&photo);
    for (auto _ : state)
        ResizeRaster(&photo, &resized, uint32_t(state.range(0)), uint32_t(state.range(0)), uint32_t(state.range(1)));
    CountPixels(state);
}

// --- Files. The libraries alone, on the same bytes, tell what can be reached.

std::string PhotoPath(const char* extension)
{
    // The process id keeps two runs at the same time from writing to each other's file.
    return ToEnginePath((std::filesystem::temp_directory_path() / ("bench-photo-" + std::to_string(getpid()))).c_str()) + extension;
}

std::vector<uint8_t> SavedPhoto(const char* extension, bool (*save)(const char*, T_BITMAP*))
{
    T_BITMAP bitmap = {};
    FillPhoto(&bitmap.raster);
    // A global setting, fixed here so that the size of the JPEG file doesn't depend on what was
    // set before.
    BitmapSettings.jpegQuality = 90;
    save(PhotoPath(extension).c_str(), &bitmap);
    FreeRaster(&bitmap.raster);
    std::vector<uint8_t> bytes;
    ReadWholeFile(PhotoPath(extension).c_str(), &bytes);
    return bytes;
}

void Load(benchmark::State& state, const char* extension, bool (*save)(const char*, T_BITMAP*), T_BITMAP* (*load)(const char*))
{
    // The returned bytes aren't needed here; the call is made for the file it leaves on disk.
    SavedPhoto(extension, save);
    for (auto _ : state)
        FreeBitmap(load(PhotoPath(extension).c_str()));
    RemoveFile(PhotoPath(extension).c_str());
    CountPixels(state);
}

void LoadPng(benchmark::State& state) { Load(state, ".png", SavePNG, LoadPNG); }
void LoadJpeg(benchmark::State& state) { Load(state, ".jpg", SaveJPEG, LoadJPEG); }

void LibraryPng(benchmark::State& state)
{
    const std::vector<uint8_t> file = SavedPhoto(".png", SavePNG);
    std::vector<uint8_t>       pixels(SIDE * SIDE * 4);
    for (auto _ : state)
    {
        png_image image = {};
        image.version = PNG_IMAGE_VERSION;
        png_image_begin_read_from_memory(&image, file.data(), file.size());
        // Set between the two calls because the first fills in the file's own format. RGBA takes 4
        // bytes a pixel, as the buffer allows for, and a row stride of 0 means rows without gaps.
        image.format = PNG_FORMAT_RGBA;
        png_image_finish_read(&image, nullptr, pixels.data(), 0, nullptr);
    }
    CountPixels(state);
}

void LibraryJpeg(benchmark::State& state)
{
    const std::vector<uint8_t> file = SavedPhoto(".jpg", SaveJPEG);
    std::vector<uint8_t>       row(SIDE * 3);
    for (auto _ : state)
    {
        jpeg_error_mgr         errors;
        jpeg_decompress_struct info = {};
        // The error handler has to be in place before the decompressor is created, as creation can
        // already report errors through it.
        info.err = jpeg_std_error(&errors);
        jpeg_create_decompress(&info);
        jpeg_mem_src(&info, file.data(), file.size());
        jpeg_read_header(&info, TRUE);
        jpeg_start_decompress(&info);
        // Each scanline goes into the same row, 3 bytes a pixel, so no whole picture is kept.
        for (JSAMPROW out = row.data(); info.output_scanline < info.output_height;)
            jpeg_read_scanlines(&info, &out, 1);
        jpeg_destroy_decompress(&info);
    }
    CountPixels(state);
}
}

BENCHMARK(Convert)
    ->Args({MODE_ARGB_8888, MODE_RGB_565})
    ->Args({MODE_RGB_565, MODE_ARGB_8888})
    ->Args({MODE_ARGB_8888, MODE_I_8})
    ->Args({MODE_BGR_888, MODE_ARGB_4444})
    ->Args({MODE_ARGB_8888, MODE_P_8})
    ->Args({MODE_ARGB_8888, MODE_AXYZ_8888})
    ->Args({MODE_ARGB_8888, MODE_DXT1})
    ->Args({MODE_ARGB_8888, MODE_DXT3})
    ->Args({MODE_ARGB_8888, MODE_DXT5})
    ->Args({MODE_DXT5, MODE_ARGB_8888})
    ->Unit(benchmark::kMillisecond);
// 512 is exactly half the side and 2048 exactly double, while 700 makes the ratio about 1.46, so
// source and target pixels don't line up.
BENCHMARK(Resize)
    ->ArgNames({"side", "filter"})
    ->Args({512, RESIZE_AVERAGE})
    ->Args({700, RESIZE_AVERAGE})
    ->Args({512, RESIZE_POINT})
    ->Args({2048, RESIZE_POINT})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(LoadPng)->Unit(benchmark::kMillisecond);
BENCHMARK(LibraryPng)->Unit(benchmark::kMillisecond);
BENCHMARK(LoadJpeg)->Unit(benchmark::kMillisecond);
BENCHMARK(LibraryJpeg)->Unit(benchmark::kMillisecond);
