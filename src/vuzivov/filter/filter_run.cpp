// Filters at work: a signal passes through them sample by sample.
#include <algorithm>
#include <cstring>
#include <span>
#include <vector>

#include "exec/memory/memory.h"
#include "vuzivov/filter/filter_design.h"

// A stage computes w = x - a1 * h1 - a2 * h2 ..., gives b0 * w + b1 * h1 + b2 * h2 ... to the next stage and keeps w as
// the newest of its past values h.

static constexpr uint32_t RUN_HANDLE = 0x64966325;

struct T_STAGE_SIZE
{
    int32_t feedback;               // a1 to an
    int32_t history;                // past values, at least 1; b0 and as many more
};

// Behind it in the same block stand the coefficients of each stage, first a, then b, then the stages' sizes.
struct fid_run_object
{
    uint32_t handle;                // RUN_HANDLE
    int32_t  stageCount;
    int32_t  coefficientCount;
    int32_t  historyLength;         // past values of all stages
    double   gain;                  // of the whole filter

    double*        Coefficients() { return reinterpret_cast<double*>(this + 1); }
    const double*  Coefficients() const { return reinterpret_cast<const double*>(this + 1); }
    T_STAGE_SIZE*       Sizes() { return reinterpret_cast<T_STAGE_SIZE*>(Coefficients() + coefficientCount); }
    const T_STAGE_SIZE* Sizes() const { return reinterpret_cast<const T_STAGE_SIZE*>(Coefficients() + coefficientCount); }
};

// Behind it stand the past values, stage by stage, the newest first.
struct fid_run_buffer
{
    const fid_run_object* run;

    double* History() { return reinterpret_cast<double*>(this + 1); }
};

namespace
{

struct T_STAGE
{
    std::vector<double> feedback;           // a1, a2 ...
    std::vector<double> forward = {1.0};    // b0, b1 ...

    size_t HistoryLength() const { return std::max(feedback.size(), forward.size() - 1); }
};

struct T_STAGES
{
    double gain = 1.0;
    std::vector<T_STAGE> stages;
};

}

// Most filters consist of stages with two past values.
static double StepShortStages(fid_run_buffer* buffer, double sample)
{
    const fid_run_object* run = buffer->run;
    const double* c = run->Coefficients();
    double* history = buffer->History();
    double  value = sample * run->gain;
    for (int32_t i = 0; i < run->stageCount; ++i, c += 5, history += 2)
    {
        const double newest = history[0];
        const double older = history[1];
        const double w = value - c[0] * newest - c[1] * older;
        value = c[2] * w + c[3] * newest + c[4] * older;
        history[0] = w;
        history[1] = newest;
    }
    return value;
}

static double StepStages(fid_run_buffer* buffer, double sample)
{
    const fid_run_object* run = buffer->run;
    const double* feedback = run->Coefficients();
    double* history = buffer->History();
    double  value = sample * run->gain;
    for (const T_STAGE_SIZE& size : std::span(run->Sizes(), run->stageCount))
    {
        const double* forward = feedback + size.feedback;
        double w = value;
        for (int32_t k = 0; k < size.feedback; ++k)
            w -= feedback[k] * history[k];
        value = forward[0] * w;
        for (int32_t k = 0; k < size.history; ++k)
            value += forward[k + 1] * history[k];

        memmove(history + 1, history, (size.history - 1) * sizeof(double));
        history[0] = w;
        history += size.history;
        feedback = forward + size.history + 1;
    }
    return value;
}

// --- Compiling

// Joins each IIR entry with the FIR entry behind it and gathers all plain gains.
static T_STAGES GatherStages(const fid_filter* filter)
{
    T_STAGES result;
    bool     isOpen = false;        // the last stage still lacks its FIR part
    for (const fid_filter* entry = filter; entry->kind != FID_END; entry = entry->Next())
    {
        const std::span values(entry->Values(), entry->count);
        if (entry->kind == FID_FIR && values.size() == 1)
        {
            result.gain *= values[0];
            continue;
        }
        if (entry->kind == FID_IIR)
        {
            result.gain /= values[0];
            T_STAGE& stage = result.stages.emplace_back();
            for (const double coefficient : values.subspan(1))
                stage.feedback.push_back(coefficient / values[0]);
            isOpen = true;
            continue;
        }
        if (!isOpen)
            result.stages.emplace_back();
        result.stages.back().forward.assign(values.begin(), values.end());
        isOpen = false;
    }
    return result;
}

static bool AreShort(const std::vector<T_STAGE>& stages)
{
    return std::all_of(stages.begin(), stages.end(), [](const T_STAGE& stage) { return stage.HistoryLength() <= 2; });
}

static bool IsRunnable(const fid_filter* filter)
{
    for (const fid_filter* entry = filter; entry->kind != FID_END; entry = entry->Next())
        if ((entry->kind != FID_IIR && entry->kind != FID_FIR) || entry->count < 1)
            return false;
    return true;
}

fid_run_object* fid_run_new(const fid_filter* filter, fid_step* step)
{
    if (!IsRunnable(filter))
    {
        fid_error("Internal error: fid_run_new can only handle IIR + FIR types");
        return nullptr;
    }

    const T_STAGES gathered = GatherStages(filter);
    const bool     areShort = AreShort(gathered.stages);
    std::vector<double>       coefficients;
    std::vector<T_STAGE_SIZE> sizes;
    int32_t                   historyLength = 0;
    for (T_STAGE stage : gathered.stages)
    {
        const size_t history = areShort ? 2 : std::max<size_t>(stage.HistoryLength(), 1);
        if (areShort)
            stage.feedback.resize(history);
        stage.forward.resize(history + 1);
        coefficients.insert(coefficients.end(), stage.feedback.begin(), stage.feedback.end());
        coefficients.insert(coefficients.end(), stage.forward.begin(), stage.forward.end());
        sizes.push_back({static_cast<int32_t>(stage.feedback.size()), static_cast<int32_t>(history)});
        historyLength += static_cast<int32_t>(history);
    }

    const size_t size = sizeof(fid_run_object) + coefficients.size() * sizeof(double) + sizes.size() * sizeof(T_STAGE_SIZE);
    auto* run = static_cast<fid_run_object*>(AllocMem(size));
    if (!run)
    {
        fid_error("Out of memory");
        return nullptr;
    }
    *run = {RUN_HANDLE, static_cast<int32_t>(sizes.size()), static_cast<int32_t>(coefficients.size()), historyLength, gathered.gain};
    std::copy(coefficients.begin(), coefficients.end(), run->Coefficients());
    std::copy(sizes.begin(), sizes.end(), run->Sizes());
    *step = areShort ? StepShortStages : StepStages;
    return run;
}

fid_run_buffer* fid_run_newbuf(const fid_run_object* run)
{
    if (run->handle != RUN_HANDLE)
    {
        fid_error("Bad handle passed to fid_run_newbuf()");
        return nullptr;
    }
    auto* buffer = static_cast<fid_run_buffer*>(AllocMemC(sizeof(fid_run_buffer) + run->historyLength * sizeof(double)));
    if (buffer)
        buffer->run = run;
    else
        fid_error("Out of memory");
    return buffer;
}

void fid_run_clear(fid_run_buffer* buffer)
{
    std::fill_n(buffer->History(), buffer->run->historyLength, 0.0);
}
