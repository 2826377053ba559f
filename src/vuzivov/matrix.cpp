/*
 * Builds, combines and inverts matrices that hold their axes in rows 0 to 2 and the translation in
 * row 3. The rotation makers go through SetRotation, which keeps the translation, while the scale
 * and projection makers replace the whole matrix. Where there is a source and a destination, the
 * values are computed before they are written, so both may be the same matrix. The stacks belong
 * to their thread, whereas total_mat, proj_mat and CurrentCameraMatrix are shared by all threads.
 */
#include "vuzivov/matrix.h"

#include <algorithm>
#include <utility>

#include "vuzivov/exact_math.h"

static constexpr FMATRIX IDENTITY = {{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};

FMATRIX total_mat = IDENTITY;
FMATRIX proj_mat = IDENTITY;
FMATRIX CurrentCameraMatrix = IDENTITY;

constinit thread_local T_MATRIX_STACK ViewMatrixStack{};
constinit thread_local T_MATRIX_STACK WorldMatrixStack{};

const FMATRIX* GetIdentityMatrix()
{
    return &IDENTITY;
}

void IdentityFMatrix(FMATRIX* matrix)
{
    *matrix = IDENTITY;
}

// Rows 0 to 2 with a fourth column of 0, 0, 0, 1; the translation stays.
static void SetRotation(FMATRIX* matrix, const fvector& x, const fvector& y, const fvector& z)
{
    const fvector position = PositionOf(*matrix);
    *matrix = {{x.x, x.y, x.z, 0, y.x, y.y, y.z, 0, z.x, z.y, z.z, 0, position.x, position.y, position.z, 1}};
}

void ResetFMatrixRot(FMATRIX* matrix)
{
    SetRotation(matrix, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
}

void ScaleFMatrix(FMATRIX* matrix, float sx, float sy, float sz)
{
    *matrix = {{sx, 0, 0, 0, 0, sy, 0, 0, 0, 0, sz, 0, 0, 0, 0, 1}};
}

// A quarter turn has s = 1 and c = 0, so row 1 becomes (0, 0, 1): y goes to z. Likewise the y
// rotation takes z to x, and the z rotation x to y.
void FMatMakeXRot(FMATRIX* matrix, float angle)
{
    const auto [s, c] = ExactSinCos(angle);
    SetRotation(matrix, {1, 0, 0}, {0, c, s}, {0, -s, c});
}

void FMatMakeYRot(FMATRIX* matrix, float angle)
{
    const auto [s, c] = ExactSinCos(angle);
    SetRotation(matrix, {c, 0, -s}, {0, 1, 0}, {s, 0, c});
}

void FMatMakeZRot(FMATRIX* matrix, float angle)
{
    const auto [s, c] = ExactSinCos(angle);
    SetRotation(matrix, {c, s, 0}, {-s, c, 0}, {0, 0, 1});
}

using T_MAKE_ROTATION = void (*)(FMATRIX* matrix, float angle);

// Turns points by the rotation first, then by what the matrix holds.
static void TurnFirst(FMATRIX* matrix, T_MAKE_ROTATION make, float angle)
{
    FMATRIX rotation;
    make(&rotation, angle);
    // The matrix can be input and output at once because MulFMatrixRot gathers its rows before it
    // writes.
    MulFMatrixRot(matrix, &rotation, matrix);
}

// TurnFirst puts each rotation ahead of the earlier ones, so the calls stand in the reverse of the
// order in which points are turned. The first maker discards the old rotation.
void FMatMakeXYZRot(FMATRIX* matrix, float ax, float ay, float az)
{
    FMatMakeXRot(matrix, ax);
    TurnFirst(matrix, FMatMakeYRot, ay);
    TurnFirst(matrix, FMatMakeZRot, az);
}

void FMatMakeZYXRot(FMATRIX* matrix, float ax, float ay, float az)
{
    FMatMakeZRot(matrix, az);
    TurnFirst(matrix, FMatMakeYRot, ay);
    TurnFirst(matrix, FMatMakeXRot, ax);
}

void MakeOrthoProjection(FMATRIX* matrix, float width, float height, float nearZ, float farZ)
{
    // Depth runs from 0 at nearZ to 1 at farZ, which must differ. For 1 and 101 the factor is
    // 0.01, and z = 51 becomes 0.51 - 0.01 = 0.5.
    const float depth = 1.0f / (farZ - nearZ);
    *matrix = {{2.0f / width, 0, 0, 0, 0, 2.0f / height, 0, 0, 0, 0, depth, 0, 0, 0, -nearZ * depth, 1}};
}

void MakePerspectiveProjection(FMATRIX* matrix, float verticalFieldOfView, float aspect, float nearZ, float farZ)
{
    // An angle of 0 would make the tangent 0 and the scale infinite.
    constexpr float narrowest = 1e-4f;
    const float scale = 1.0f / ExactTan(std::max(verticalFieldOfView, narrowest) * 0.5f);
    // Element 11 copies the viewer's z into w, and dividing by w brings nearZ to 0 and farZ to 1.
    // For 1 and 101 the factor is 1.01: z = 101 gives 102.01 - 1.01 = 101, and divided by w = 101
    // that is 1.
    const float depth = farZ / (farZ - nearZ);
    *matrix = {{scale / aspect, 0, 0, 0, 0, scale, 0, 0, 0, 0, depth, 1, 0, 0, -nearZ * depth, 0}};
}

// Writes the axes and element 15, nothing else.
static void SetAxes(FMATRIX* matrix, const fvector& x, const fvector& y, const fvector& z)
{
    AxisOf(*matrix, 0) = x;
    AxisOf(*matrix, 1) = y;
    AxisOf(*matrix, 2) = z;
    matrix->m[15] = 1.0f;
}

void AimFTarget(FMATRIX* matrix, const fvector* target)
{
    constexpr float nearlyVertical = 0.99999f;
    fvector forward = *target - PositionOf(*matrix);
    FVectorNormal(&forward, &forward);

    // The y axis leans towards negative z as far as forward allows. With forward within about a
    // quarter of a degree of the z axis the cross product below would almost vanish, so a y
    // direction stands in. Straight along positive z this gives the unturned axes.
    fvector up = {0, 0, -1};
    if (forward.z > nearlyVertical)
        up = {0, 1, 0};
    else if (forward.z < -nearlyVertical)
        up = {0, -1, 0};

    fvector side = FCrossProduct(up, forward);
    FVectorNormal(&side, &side);
    SetAxes(matrix, side, FCrossProduct(forward, side), forward);
}

void LookAtFrame(FMATRIX* frame, const fvector* eye, const fvector* target)
{
    fvector back = *eye - *target;
    FVectorNormal(&back, &back);

    // Straight above or below the target any side will do.
    fvector side = {back.y, -back.x, 0};
    if (FVectorNormal(&side, &side) == 0.0f)
        side = {1, 0, 0};

    const fvector up = FCrossProduct(side, back);
    AxisOf(*frame, 0) = FCrossProduct(back, up);
    AxisOf(*frame, 1) = back;
    AxisOf(*frame, 2) = up;
    PositionOf(*frame) = *eye;
}

void MulFMatrixRot(const FMATRIX* a, const FMATRIX* b, FMATRIX* out)
{
    // Each row of the result needs all three axes of a, so out, which may be a, has to wait until
    // the last row is done.
    fvector rows[3];
    for (int row = 0; row < 3; ++row)
        ApplyFMatrixRotFV(a, &AxisOf(*b, row), &rows[row]);
    for (int row = 0; row < 3; ++row)
        AxisOf(*out, row) = rows[row];
}

void TransposeFMatrix(const FMATRIX* source, FMATRIX* destination)
{
    const float* m = source->m;
    *destination = FMATRIX{{m[0], m[4], m[8], m[12], m[1], m[5], m[9], m[13],
                            m[2], m[6], m[10], m[14], m[3], m[7], m[11], m[15]}};
}

void TransposeFMatrixRot(const FMATRIX* source, FMATRIX* destination)
{
    const float* m = source->m;
    SetRotation(destination, {m[0], m[4], m[8]}, {m[1], m[5], m[9]}, {m[2], m[6], m[10]});
}

void InverseRigidFMatrix(const FMATRIX* source, FMATRIX* destination)
{
    // A point is moved by -position and then turned by the transposed axes, which comes to one dot
    // product per axis. This holds only for perpendicular axes of length 1; scaled ones need
    // InverseFMatrix. The products come first because transposing in place changes the axes. With
    // axes a quarter turn about z, position (5, 0, 0) gives (0, 5, 0).
    const fvector position = PositionOf(*source);
    const fvector back = {-FDotProduct(position, AxisOf(*source, 0)), -FDotProduct(position, AxisOf(*source, 1)),
                          -FDotProduct(position, AxisOf(*source, 2))};
    TransposeFMatrixRot(source, destination);
    PositionOf(*destination) = back;
}

// By the 2x2 determinants of the upper and of the lower two rows.
float InverseFMatrix(const FMATRIX* source, FMATRIX* destination)
{
    const float* m = source->m;
    // The determinant of columns a and b in two neighbouring rows, the first of which starts at
    // element row: s0 to s5 cover rows 0 and 1, c0 to c5 cover rows 2 and 3.
    const auto   minor = [m](int row, int a, int b) { return m[row + a] * m[row + 4 + b] - m[row + b] * m[row + 4 + a]; };
    const float  s0 = minor(0, 0, 1), s1 = minor(0, 0, 2), s2 = minor(0, 0, 3), s3 = minor(0, 1, 2),
                 s4 = minor(0, 1, 3), s5 = minor(0, 2, 3);
    const float  c0 = minor(8, 0, 1), c1 = minor(8, 0, 2), c2 = minor(8, 0, 3), c3 = minor(8, 1, 2),
                 c4 = minor(8, 1, 3), c5 = minor(8, 2, 3);
    const float  determinant = s0 * c5 - s1 * c4 + s2 * c3 + s3 * c2 - s4 * c1 + s5 * c0;
    if (determinant == 0.0f)
        return 0.0f;

    const float k = 1.0f / determinant;
    *destination = {{(m[5] * c5 - m[6] * c4 + m[7] * c3) * k,      (-m[1] * c5 + m[2] * c4 - m[3] * c3) * k,
                     (m[13] * s5 - m[14] * s4 + m[15] * s3) * k,   (-m[9] * s5 + m[10] * s4 - m[11] * s3) * k,
                     (-m[4] * c5 + m[6] * c2 - m[7] * c1) * k,     (m[0] * c5 - m[2] * c2 + m[3] * c1) * k,
                     (-m[12] * s5 + m[14] * s2 - m[15] * s1) * k,  (m[8] * s5 - m[10] * s2 + m[11] * s1) * k,
                     (m[4] * c4 - m[5] * c2 + m[7] * c0) * k,      (-m[0] * c4 + m[1] * c2 - m[3] * c0) * k,
                     (m[12] * s4 - m[13] * s2 + m[15] * s0) * k,   (-m[8] * s4 + m[9] * s2 - m[11] * s0) * k,
                     (-m[4] * c3 + m[5] * c1 - m[6] * c0) * k,     (m[0] * c3 - m[1] * c1 + m[2] * c0) * k,
                     (-m[12] * s3 + m[13] * s1 - m[14] * s0) * k,  (m[8] * s3 - m[9] * s1 + m[10] * s0) * k}};
    return determinant;
}

void MakeOrthogonalFMatrix(const FMATRIX* source, FMATRIX* destination)
{
    // x keeps its direction, z is made perpendicular to x and the old y, and y follows from both.
    // The source's own z axis is ignored, so a mirrored matrix comes out unmirrored. x and y must
    // not be parallel.
    fvector x = AxisOf(*source, 0);
    FVectorNormal(&x, &x);
    fvector z = FCrossProduct(x, AxisOf(*source, 1));
    FVectorNormal(&z, &z);
    SetAxes(destination, x, FCrossProduct(z, x), z);
}

void CopyFMatrixPos(const FMATRIX* source, FMATRIX* destination)
{
    PositionOf(*destination) = PositionOf(*source);
}

void SubFMatrixTranslation(const FMATRIX* a, const FMATRIX* b, fvector* out)
{
    *out = PositionOf(*a) - PositionOf(*b);
}

// A hierarchy deeper than the stack is drawn wrongly below that depth, but it harms nothing else.
void PushFMatrix(T_MATRIX_STACK* stack, const FMATRIX* matrix)
{
    if (stack->depth < MATRIX_STACK_SIZE)
        stack->entries[stack->depth] = *matrix;
    // Pushes that were not stored count too, so that later pops still find their own entries.
    // After one push too many the first pop leaves its matrix alone, and the second gets the last
    // stored entry.
    ++stack->depth;
}

void PopFMatrix(T_MATRIX_STACK* stack, FMATRIX* matrix)
{
    if (stack->depth == 0)
        return;
    --stack->depth;
    if (stack->depth < MATRIX_STACK_SIZE)
        *matrix = stack->entries[stack->depth];
}

void MakeRot2D(FMATRIX2* matrix, float angle)
{
    const auto [s, c] = ExactSinCos(angle);
    *matrix = {c, s, -s, c};
}

void ApplyRot2D(const FMATRIX2* matrix, const fvector2* v, fvector2* out)
{
    *out = {v->x * matrix->a + v->y * matrix->c, v->x * matrix->b + v->y * matrix->d};
}

float InverseRot2D(const FMATRIX2* matrix, FMATRIX2* out)
{
    // Scaled matrices work too: (2, 0, 0, 4) has the determinant 8 and becomes (0.5, 0, 0, 0.25).
    const float determinant = matrix->a * matrix->d - matrix->c * matrix->b;
    if (determinant != 0.0f)
        *out = {matrix->d / determinant, -matrix->b / determinant, -matrix->c / determinant, matrix->a / determinant};
    return determinant;
}
