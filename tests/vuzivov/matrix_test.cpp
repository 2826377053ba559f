/*
 * Checks matrices, screen projection and quaternions through what they do to known points, axes
 * and identities. The matrix tests build their inputs with Rotation and read results back through
 * Apply, so a combined matrix is measured against single steps taken one after another. The
 * projection tests share global camera state, which their fixture sets anew before each test. The
 * quaternion tests go through matrices or dot products, since a quaternion and its negative mean
 * the same rotation.
 */
#include <cstring>

#include "compare.h"

#include "vuzivov/projection.h"
#include "vuzivov/quaternion.h"

constexpr float QUARTER = 1.57079633f;

// The copy v serves as both source and target, so this relies on ApplyFMatrixFV working in place.
static fvector Apply(const FMATRIX& matrix, fvector v)
{
    ApplyFMatrixFV(&matrix, &v, &v);
    return v;
}

// The position is written before make runs, so the result carries it only as long as make leaves
// the translation alone.
static FMATRIX Rotation(void (*make)(FMATRIX*, float), float angle, fvector position = {})
{
    FMATRIX matrix = *GetIdentityMatrix();
    PositionOf(matrix) = position;
    make(&matrix, angle);
    return matrix;
}

// Against the right-hand rule for row vectors, not against each other.
TEST(Matrix, RotationsTurnAxesIntoAxes)
{
    EXPECT_TRUE(IsNear(Apply(Rotation(FMatMakeXRot, QUARTER), {0, 1, 0}), {0, 0, 1}));
    EXPECT_TRUE(IsNear(Apply(Rotation(FMatMakeYRot, QUARTER), {0, 0, 1}), {1, 0, 0}));
    EXPECT_TRUE(IsNear(Apply(Rotation(FMatMakeZRot, QUARTER), {1, 0, 0}), {0, 1, 0}));
}

TEST(Matrix, NamedOrderOfThreeRotations)
{
    const fvector point = {1, 2, 3};
    FMATRIX matrix = *GetIdentityMatrix();
    FMatMakeXYZRot(&matrix, 0.3f, 0.5f, 0.7f);
    // The axis named last acts first: the point is turned about Z, then Y, then X. The angles stay
    // tied to their axes in both orders, 0.3 to X and 0.7 to Z.
    EXPECT_TRUE(IsNear(Apply(matrix, point), Apply(Rotation(FMatMakeXRot, 0.3f),
                                                   Apply(Rotation(FMatMakeYRot, 0.5f), Apply(Rotation(FMatMakeZRot, 0.7f), point)))));
    FMatMakeZYXRot(&matrix, 0.3f, 0.5f, 0.7f);
    EXPECT_TRUE(IsNear(Apply(matrix, point), Apply(Rotation(FMatMakeZRot, 0.7f),
                                                   Apply(Rotation(FMatMakeYRot, 0.5f), Apply(Rotation(FMatMakeXRot, 0.3f), point)))));
}

TEST(Matrix, ProductMovesBySecondThenFirst)
{
    const FMATRIX a = Rotation(FMatMakeZRot, 0.4f, {5, 0, 1});
    const FMATRIX b = Rotation(FMatMakeXRot, 0.9f, {0, 2, 0});
    FMATRIX product;
    MulFMatrix(&a, &b, &product);
    EXPECT_TRUE(IsNear(Apply(product, {1, 2, 3}), Apply(a, Apply(b, {1, 2, 3}))));

    // The result may replace either factor.
    FMATRIX overA = a, overB = b;
    MulFMatrix(&overA, &b, &overA);
    MulFMatrix(&a, &overB, &overB);
    // The bytes are compared, not nearness: working in place must give the very same floats, so no
    // element of a factor may be overwritten while it is still needed.
    EXPECT_EQ(memcmp(&overA, &product, sizeof product), 0);
    EXPECT_EQ(memcmp(&overB, &product, sizeof product), 0);
}

TEST(Matrix, RigidInverseUndoesAndTransposeWorksInPlace)
{
    FMATRIX matrix = Rotation(FMatMakeYRot, 1.1f, {3, -4, 5});
    FMATRIX inverse, product;
    InverseRigidFMatrix(&matrix, &inverse);
    MulFMatrix(&inverse, &matrix, &product);
    EXPECT_TRUE(IsNear(product, *GetIdentityMatrix()));

    FMATRIX numbered;
    for (int i = 0; i < 16; ++i)
        numbered.m[i] = static_cast<float>(i);
    TransposeFMatrix(&numbered, &numbered);
    // Element i sits at row i / 4, column i % 4. Index 1 (row 0, column 1) therefore receives 4
    // from row 1, column 0, and index 14 receives 11.
    EXPECT_EQ(numbered.m[1], 4.0f);
    EXPECT_EQ(numbered.m[14], 11.0f);
}

// Takes the dot product of each pair of axes: 1 with itself, 0 with another. A mirrored frame
// passes as well, because handedness isn't examined.
static void ExpectOrthonormal(const FMATRIX& matrix)
{
    for (int i = 0; i < 3; ++i)
        for (int j = 0; j < 3; ++j)
            EXPECT_NEAR(FDotProduct(AxisOf(matrix, i), AxisOf(matrix, j)), i == j ? 1.0f : 0.0f, 1e-5f) << i << j;
}

TEST(Matrix, InverseUndoesScalingAndProjectionButNotFlattening)
{
    FMATRIX matrix = Rotation(FMatMakeXRot, 0.7f, {3, -2, 5}), scale, projection, inverse, product;
    ScaleFMatrix(&scale, 2.0f, 0.5f, 0.1f);
    // The second factor acts first, so points are scaled, then turned and moved, and projected
    // last. Matrix is factor and result at once.
    MulFMatrix(&matrix, &scale, &matrix);
    MakePerspectiveProjection(&projection, 1.0f, 1.3f, 0.5f, 50.0f);
    MulFMatrix(&projection, &matrix, &matrix);

    EXPECT_NE(InverseFMatrix(&matrix, &inverse), 0.0f);
    MulFMatrix(&matrix, &inverse, &product);
    EXPECT_TRUE(IsNear(product, *GetIdentityMatrix(), 1e-4f));

    // A factor of 0 flattens y, so the determinant is exactly 0 and the return value reports that
    // no inverse exists.
    ScaleFMatrix(&scale, 1.0f, 0.0f, 1.0f);
    EXPECT_EQ(InverseFMatrix(&scale, &inverse), 0.0f);
}

TEST(Matrix, AimingWorksStraightUpAndDownToo)
{
    // The two directions along z are parallel to the up axis, where a cross product with it has no
    // length and gives no side axis.
    for (const fvector direction : {fvector{1, 0, 0}, {0, 0, 1}, {0, 0, -1}, {1, -2, 0.5f}})
    {
        FMATRIX matrix = *GetIdentityMatrix();
        PositionOf(matrix) = {1, 2, 3};
        const fvector target = PositionOf(matrix) + direction * 7.0f;
        AimFTarget(&matrix, &target);
        ExpectOrthonormal(matrix);
        // Axis 2 is the one aimed at the target. As direction isn't of unit length, its norm
        // scales the limit, which leaves a cosine above 0.99, or about 8 degrees.
        EXPECT_GT(FDotProduct(AxisOf(matrix, 2), direction), 0.99f * FVectorNorm(&direction));

        FMATRIX frame = *GetIdentityMatrix();
        // This frame stands at the target and looks along its axis 1, which must agree with axis 2
        // of the aimed matrix.
        LookAtFrame(&frame, &target, &PositionOf(matrix));
        ExpectOrthonormal(frame);
        EXPECT_TRUE(IsNear(AxisOf(frame, 1), AxisOf(matrix, 2)));
        EXPECT_TRUE(IsNear(PositionOf(frame), target));
    }
}

TEST(Matrix, StackReturnsInReverseOrderAndSurvivesTooDeepHierarchies)
{
    T_MATRIX_STACK stack{};
    FMATRIX matrix = *GetIdentityMatrix();
    constexpr int tooDeep = MATRIX_STACK_SIZE + 8;
    for (int i = 0; i < tooDeep; ++i)
    {
        matrix.m[12] = static_cast<float>(i);
        PushFMatrix(&stack, &matrix);
    }
    for (int i = tooDeep - 1; i >= 0; --i)
    {
        PopFMatrix(&stack, &matrix);
        // The first eight pops belong to pushes that had no room, and what they return is left
        // open. They must still be counted, or the later pops would return the wrong matrices.
        if (i < MATRIX_STACK_SIZE)
        {
            EXPECT_EQ(matrix.m[12], static_cast<float>(i));
        }
    }
    EXPECT_EQ(stack.depth, 0);
}

TEST(Matrix, SingularRotationIsNotInverted)
{
    const FMATRIX2 singular = {1, 2, 2, 4};
    FMATRIX2 out = {9, 9, 9, 9};
    // The determinant is 1 * 4 - 2 * 2 = 0. The output must then keep its old contents, here the
    // 9.
    EXPECT_EQ(InverseRot2D(&singular, &out), 0.0f);
    EXPECT_EQ(out.a, 9.0f);
}

// --- Projection

class Projection : public testing::Test
{
protected:
    // The constructor runs for each test, so a test may change ClipPlaneMask without affecting the
    // next one. The projection functions read these globals, so they have to be set before a
    // vertex is handed over.
    Projection()
    {
        FMATRIX view = *GetIdentityMatrix();
        MakePerspectiveProjection(&proj_mat, QUARTER, 2.0f, 1.0f, 100.0f);
        MulFMatrix(&proj_mat, &view, &total_mat);
        gtecam_scalex = 400.0f;
        gtecam_scaley = 200.0f;
        SetGeomOffset(400, 200);
        ClipPlaneMask = CLIP_NEAR;
    }
};

TEST_F(Projection, PointsBeforeTheEyeReachTheScreen)
{
    T_VERTICE vertex{.position = {10, 5, 10}};
    VRotTransPers(&vertex);
    // x / z is 1, halved by the aspect of 2, and y / z is 0.5. That gives 400 + 400 * 0.5 = 600
    // and 200 + 200 * 0.5 = 300, while rhw is 1 / 10.
    EXPECT_NEAR(vertex.screenX, 600.0f, 0.01f);
    EXPECT_NEAR(vertex.screenY, 300.0f, 0.01f);
    EXPECT_NEAR(vertex.rhw, 0.1f, 1e-6f);
    EXPECT_EQ(vertex.projected, 1);
}

TEST_F(Projection, PointsBehindTheEyeKeepTheirScreenPosition)
{
    T_VERTICE vertex{.position = {3, 4, -2}, .screenX = 77};
    VRotTransPers(&vertex);
    // The preset 77 shows that the screen position isn't written, and an rhw of 0 marks the
    // vertex. The view position is still computed and equals the input under the identity view.
    EXPECT_EQ(vertex.screenX, 77.0f);
    EXPECT_EQ(vertex.rhw, 0.0f);
    EXPECT_TRUE(IsNear(vertex.view, {3, 4, -2}));
}

TEST_F(Projection, ManyAreProjectedAsOne)
{
    T_VERTICE single[5]{}, many[5]{};
    for (int i = 0; i < 5; ++i)
        single[i].position = many[i].position = {static_cast<float>(i), 2.0f - i, 3.0f + i};
    for (const uint32_t mask : {CLIP_NEAR, 0u})
    {
        ClipPlaneMask = mask;
        VRotTransPersN(many, 5);
        for (int i = 0; i < 5; ++i)
        {
            VRotTransPers(&single[i]);
            // Whole records are compared, which works because both arrays start zeroed and go
            // through the same two masks in the same order.
            EXPECT_EQ(memcmp(&single[i], &many[i], sizeof single[i]), 0) << i;
        }
    }
}

// --- Quaternions

TEST(Quaternion, MatrixTurnsTheOtherWayThanTheRotationOfTheSameAngle)
{
    const fvector x = {1, 0, 0};
    FQUATERNION q;
    FQuaternionFromAxisAngle(&x, &q, 0.6f);
    FMATRIX matrix;
    FQuaternionToFMatrix(&q, &matrix);
    EXPECT_TRUE(IsNear(matrix, Rotation(FMatMakeXRot, -0.6f)));
}

TEST(Quaternion, ComesBackFromItsMatrixForEveryLargestComponent)
{
    // The components are ordered w, x, y, z, and the four cases make w, x, y and z the largest in
    // turn, as the name of the test says.
    for (const FQUATERNION q : {FQUATERNION{0.9f, 0.1f, -0.3f, 0.2f}, {0, 1, 0, 0}, {0.1f, 0.2f, 0.9f, -0.3f}, {0, 0.3f, 0.2f, 0.9f}})
    {
        FQUATERNION unit, back;
        NormaliseFQuaternion(&q, &unit);
        FMATRIX matrix;
        FQuaternionToFMatrix(&unit, &matrix);
        FMatrixToFQuaternion(&matrix, &back);
        EXPECT_NEAR(std::fabs(DotFQuaternion(&unit, &back)), 1.0f, 1e-5f);
    }
}

TEST(Quaternion, WithoutLengthStaysZero)
{
    FQUATERNION q = {0, 0, 0, 1e-12f};
    // A tiny length counts as none: the return value is 0 and the component is cleared instead of
    // being blown up to 1.
    EXPECT_EQ(NormaliseFQuaternion(&q, &q), 0.0f);
    EXPECT_EQ(q.z, 0.0f);
}

TEST(Quaternion, SlerpTakesTheShorterWayAtEvenSpeed)
{
    const fvector z = {0, 0, 1};
    FQUATERNION start, end, expected, out;
    FQuaternionFromAxisAngle(&z, &start, 0.0f);
    FQuaternionFromAxisAngle(&z, &end, 1.2f);
    FQuaternionFromAxisAngle(&z, &expected, 0.3f);
    // The negated end is the same rotation, but its dot product with start is negative. Without a
    // change of sign the path would go the long way round. A quarter of 1.2 is the expected 0.3.
    const FQUATERNION sameEnd = {-end.w, -end.x, -end.y, -end.z};
    for (const FQUATERNION& target : {end, sameEnd})
    {
        SlerpFQuaternion(&start, &target, 0.25f, &out);
        EXPECT_NEAR(std::fabs(DotFQuaternion(&out, &expected)), 1.0f, 1e-6f);
    }
}
