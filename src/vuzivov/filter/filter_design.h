// Digital filters from a short text: "LpBu4/100" is a lowpass Butterworth of order 4 at 100 Hz.
//
//     fid_filter* filter;
//     const char* text = "LpBu4/100";
//     if (char* error = fid_read_spec(1000.0, &text, &filter))
//         ...                                             // tell, then FreeMem(error)
//     fid_step        step;
//     fid_run_object* run = fid_run_new(filter, &step);
//     fid_run_buffer* buffer = fid_run_newbuf(run);
//     output = step(buffer, input);                       // once a sample
//
// A text may join designs and plain coefficients: "x" puts filters in a row, numbers are FIR coefficients, "/" and
// numbers IIR coefficients. A frequency written "=100" is met exactly. Every result is one block: FreeMem releases it.
#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>

constexpr int16_t FID_END = 0;
constexpr int16_t FID_FIR = 'F';
constexpr int16_t FID_IIR = 'I';

// One entry of a filter; its coefficients follow, then the next entry, until one of kind FID_END.
// An IIR entry and the FIR entry behind it are one stage with a common delay line.
struct fid_filter
{
    int16_t kind;
    int16_t constants;      // bit k: coefficient k is the same for every frequency; -1: all are
    int32_t count;

    const double*     Values() const { return reinterpret_cast<const double*>(this + 1); }
    const fid_filter* Next() const { return reinterpret_cast<const fid_filter*>(Values() + count); }
};

struct fid_run_object;
struct fid_run_buffer;
using fid_step = double (*)(fid_run_buffer* buffer, double sample);

// Null and a filter, or the error's text. A design that can't be made (its reason goes to the error hook) gives null and
// no filter. The cursor moves behind the description, which ends at ")" "," ";" "]" "}" or the end of the text.
char*       fid_read_spec(double sampleRate, const char** cursor, fid_filter** filter);
fid_filter* fid_cv_array(const double* array);      // groups of kind, count, coefficients; a kind of 0 ends

// The magnitude at a frequency given as a fraction of the sample rate; the phase as a fraction of a turn.
double fid_response(const fid_filter* filter, double frequency);
double fid_response_pha(const fid_filter* filter, double frequency, double* phase);

fid_run_object* fid_run_new(const fid_filter* filter, fid_step* step);  // needed as long as its buffers run
fid_run_buffer* fid_run_newbuf(const fid_run_object* run);              // several may share one run object
void            fid_run_clear(fid_run_buffer* buffer);                  // forgets all samples

// Receives the text of every error that isn't returned.
extern std::atomic<void (*)(const char* text)> fid_error_hook;
void  fid_error(const char* format, ...) __attribute__((format(printf, 1, 2)));
char* strdupf(const char* format, ...) __attribute__((format(printf, 1, 2)));
