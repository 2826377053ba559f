/*
 * Checks Bezier curves, the handles that edit them, and the two-dimensional Fourier transform. The
 * curve tests compare points worked out by hand; the transform is checked by a round trip and by a
 * wave of known frequency.
 */
#include <vector>

#include "compare.h"

#include "vuzivov/bezier.h"
#include "vuzivov/fft.h"

TEST(Bezier, CurveRunsOneUnitAlongTheDirections)
{
    const fvector points[] = {{0, 0, 0}, {10, 0, 0}, {20, 10, 0}};
    const fvector directions[] = {{0, 2, 0}, {0, 2, 0}, {3, 0, 0}};
    fvector out[101];
    // A marker behind the last point written: two segments of 50 steps fill entries 0 to 99.
    out[100] = {7, 7, 7};
    CreateBezierCurve(points, directions, 3, 50, out);
    // The direction (0, 2, 0) counts only by its way, so the curve starts one unit from the point,
    // not two.
    EXPECT_TRUE(IsNear(out[0], {0, 1, 0}));
    EXPECT_TRUE(IsNear(out[50], {10, 1, 0}));
    EXPECT_TRUE(IsNear(out[99], {21, 10, 0}, 0.5f));
    EXPECT_TRUE(IsNear(out[100], {7, 7, 7})) << "one step short of the last point";

    // No corner where two segments meet.
    const fvector before = out[50] - out[49], after = out[51] - out[50];
    // Allows a turn of about 8 degrees between neighbouring steps.
    EXPECT_GT(FDotProduct(before, after), 0.99f * FVectorNorm(&before) * FVectorNorm(&after));
}

TEST(Bezier, HandlesFollowTheirCentreAndEachOther)
{
    const fvector pairs[] = {{-1, 0, 0}, {0, 0, 0}, {9, 0, 0}, {10, 0, 0}};
    PolyBezierCurve poly;
    CurveRender     render;
    InitBCRender(pairs, 4, 10, &poly, &render);
    // Three controls for each centre: last[0] is the centre at x = 10, last[1] its handle at 9,
    // last[2] the mirrored one at 11.
    T_VERTICE* last = render.controls + 3;

    const fvector up = {0, 0, 2};
    MoveUserPoint(&render, &last[0], &up);
    EXPECT_TRUE(IsNear(last[1].position, {9, 0, 2}));
    EXPECT_TRUE(IsNear(last[2].position, {11, 0, 2}));
    MoveUserPoint(&render, &last[1], &up);
    // The handle rises to z = 4 and the centre stands at 2, so the opposite one goes to 2 * 2 - 4
    // = 0.
    EXPECT_TRUE(IsNear(last[2].position, {11, 0, 0}));

    render.mode = CURVE_FREE;
    MoveUserPoint(&render, &last[1], &up);
    EXPECT_TRUE(IsNear(last[2].position, {11, 0, 0}));

    // Carries the moved controls over to the curve, whose end is then the moved centre.
    ReinitBCRender(&poly, &render);
    fvector end;
    GetBezierPoint(0, &poly, 1.0f, &end);
    EXPECT_TRUE(IsNear(end, {10, 0, 2}));
    KillCurveRender(&render);
    KillPolyBezierCurve(&poly);
}

TEST(Fft, BackwardUndoesForwardButForTheScale)
{
    constexpr uint32_t columns = 8, rows = 4;
    std::vector<T_COMPLEX> data(columns * rows);
    for (size_t i = 0; i < data.size(); ++i)
        data[i] = {static_cast<float>(i % 7), static_cast<float>(i % 3)};
    std::vector<T_COMPLEX> transformed = data;

    T_FFT_PLAN plan;
    ClearFFTPlan(&plan);
    for (const int32_t sign : {-1, 1})
    {
        // The sizes are given as powers of two: 2^3 columns and 2^2 rows. Neither way scales, so
        // values come back 32 times as large.
        CreateFFTPlan(&plan, 3, 2, sign);
        RunFFTPlan(&plan, transformed.data());
    }
    DestroyFFTPlan(&plan);
    // Destroying a plan a second time must do no harm.
    DestroyFFTPlan(&plan);
    for (size_t i = 0; i < data.size(); ++i)
    {
        EXPECT_NEAR(transformed[i].real, data[i].real * columns * rows, 1e-3f);
        EXPECT_NEAR(transformed[i].imaginary, data[i].imaginary * columns * rows, 1e-3f);
    }
}

// A wave along a row has its peak in that row's spectrum: columns and rows are not mixed up.
TEST(Fft, ForwardFindsAWaveWhereItIs)
{
    constexpr uint32_t columns = 16, rows = 4, waves = 3;
    std::vector<T_COMPLEX> data(columns * rows);
    for (uint32_t i = 0; i < data.size(); ++i)
    {
        const float angle = 6.2831853f * waves * (i % columns) / columns;
        data[i] = {std::cos(angle), std::sin(angle)};
    }
    T_FFT_PLAN plan{};
    CreateFFTPlan(&plan, 4, 2, -1);
    RunFFTPlan(&plan, data.data());
    DestroyFFTPlan(&plan);
    // Each row holds the same three turns, so everything gathers in row 0, column 3, with the sum
    // of all 64 samples.
    for (uint32_t i = 0; i < data.size(); ++i)
        EXPECT_NEAR(std::hypot(data[i].real, data[i].imaginary), i == waves ? columns * rows : 0.0f, 1e-3f) << i;
}
