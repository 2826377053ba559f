// 4x4 products and the projection of many vertices, each beside the same loop written with the processor's own vectors.
#include <benchmark/benchmark.h>

#include <vector>

#include "vuzivov/projection.h"
#include "vuzivov/matrix.h"

#ifdef __SSE2__
#include <emmintrin.h>
#endif

// The item counts below are multiples of this number, so the reported rates are per matrix or per
// vertex, not per batch.
static constexpr size_t COUNT = 1024;

// The angles grow with the index, so the batch holds differing matrices: the tenth index gets the
// angles 1, 2 and 3.
static std::vector<FMATRIX> SomeMatrices()
{
    std::vector<FMATRIX> matrices(COUNT, *GetIdentityMatrix());
    for (size_t i = 0; i < COUNT; ++i)
        FMatMakeXYZRot(&matrices[i], 0.1f * i, 0.2f * i, 0.3f * i);
    return matrices;
}

static void Product(benchmark::State& state)
{
    // Matrix i meets its mirror from the other end, 0 with 1023, and the results go to a vector of
    // their own, so repeated rounds work on unchanged input.
    const std::vector<FMATRIX> a = SomeMatrices();
    std::vector<FMATRIX> out(COUNT);
    for (auto _ : state)
    {
        for (size_t i = 0; i < COUNT; ++i)
            MulFMatrix(&a[i], &a[COUNT - 1 - i], &out[i]);
        // Makes the compiler assume that memory is read here, so that it can't drop stores whose
        // results nobody uses.
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * COUNT);
}
BENCHMARK(Product);

static void Project(benchmark::State& state)
{
    // VRotTransPersN takes only the vertices and their number, so the matrix, the scales and the
    // clip mask are set in globals before the timed loop.
    MakePerspectiveProjection(&total_mat, 1.0f, 1.5f, 1.0f, 1000.0f);
    gtecam_scalex = 960.0f;
    gtecam_scaley = 540.0f;
    ClipPlaneMask = state.range(0) ? CLIP_NEAR : 0;
    std::vector<T_VERTICE> vertices(COUNT);
    for (size_t i = 0; i < COUNT; ++i)
        vertices[i].position = {0.1f * i, 50.0f - 0.1f * i, 10.0f + i};
    for (auto _ : state)
    {
        VRotTransPersN(vertices.data(), COUNT);
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * COUNT);
}
// Runs twice, with a clip mask of 0 and with CLIP_NEAR.
BENCHMARK(Project)->ArgName("clip")->Arg(0)->Arg(1);

#ifdef __SSE2__

static __m128 Splat(float value)
{
    return _mm_set1_ps(value);
}

static void ProductWithIntrinsics(benchmark::State& state)
{
    const std::vector<FMATRIX> a = SomeMatrices();
    std::vector<FMATRIX> out(COUNT);
    for (auto _ : state)
    {
        for (size_t i = 0; i < COUNT; ++i)
        {
            // The operands stand in the reverse order of the arguments in Product: a[i] is the
            // right one here.
            const float* left = a[COUNT - 1 - i].m;
            const float* right = a[i].m;
            const __m128 rows[4] = {_mm_loadu_ps(right), _mm_loadu_ps(right + 4), _mm_loadu_ps(right + 8), _mm_loadu_ps(right + 12)};
            for (int row = 0; row < 16; row += 4)
            {
                // A row of the result is the sum of the right matrix's rows, weighted by the four
                // elements of the left row. With row = 4, left[4] to left[7] are the weights and
                // floats 4 to 7 are written.
                __m128 sum = _mm_mul_ps(Splat(left[row]), rows[0]);
                sum = _mm_add_ps(sum, _mm_mul_ps(Splat(left[row + 1]), rows[1]));
                sum = _mm_add_ps(sum, _mm_mul_ps(Splat(left[row + 2]), rows[2]));
                sum = _mm_add_ps(sum, _mm_mul_ps(Splat(left[row + 3]), rows[3]));
                _mm_storeu_ps(out[i].m + row, sum);
            }
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * COUNT);
}
BENCHMARK(ProductWithIntrinsics);

static void ProjectWithIntrinsics(benchmark::State& state)
{
    FMATRIX matrix;
    MakePerspectiveProjection(&matrix, 1.0f, 1.5f, 1.0f, 1000.0f);
    // Scale and offset together map -1..1 to 0..1920 across and 0..1080 along the other axis; the
    // last two lanes come to nothing.
    const __m128 scale = _mm_setr_ps(960.0f, 540.0f, 0.0f, 0.0f);
    const __m128 offset = _mm_setr_ps(960.0f, 540.0f, 0.0f, 0.0f);
    std::vector<T_VERTICE> vertices(COUNT);
    for (size_t i = 0; i < COUNT; ++i)
        vertices[i].position = {0.1f * i, 50.0f - 0.1f * i, 10.0f + i};
    const __m128 rows[4] = {_mm_loadu_ps(matrix.m), _mm_loadu_ps(matrix.m + 4), _mm_loadu_ps(matrix.m + 8), _mm_loadu_ps(matrix.m + 12)};
    for (auto _ : state)
    {
        for (T_VERTICE& vertex : vertices)
        {
            const fvector& p = vertex.position;
            __m128 view = _mm_add_ps(_mm_mul_ps(Splat(p.x), rows[0]), _mm_mul_ps(Splat(p.y), rows[1]));
            // The position counts as a row vector with a fourth element of 1, so the last row is
            // added without a factor.
            view = _mm_add_ps(_mm_add_ps(view, _mm_mul_ps(Splat(p.z), rows[2])), rows[3]);
            // 0xFF picks lane 3 four times, which puts w in all lanes for the division.
            const __m128 w = _mm_shuffle_ps(view, view, 0xFF);
            const __m128 rhw = _mm_div_ps(Splat(1.0f), w);
            const __m128 screen = _mm_add_ps(_mm_mul_ps(_mm_mul_ps(view, rhw), scale), offset);
            // Writes four floats from view.x on, and the store to screenX below writes two, so
            // both rely on the order of the fields in T_VERTICE.
            _mm_storeu_ps(&vertex.view.x, view);
            vertex.rhw = _mm_cvtss_f32(rhw);
            _mm_storel_pi(reinterpret_cast<__m64*>(&vertex.screenX), screen);
            vertex.projected = 1;
        }
        benchmark::ClobberMemory();
    }
    state.SetItemsProcessed(state.iterations() * COUNT);
}
BENCHMARK(ProjectWithIntrinsics);

#endif
