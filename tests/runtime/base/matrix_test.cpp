#include "runtime/base/matrix.h"

#include <gmock/gmock.h>

namespace skl {
namespace {

template <typename Numbers>
auto IsNear(const Numbers& expected) {
    return testing::Pointwise(testing::FloatNear(1e-4f), expected);
}

TEST(Matrix, BuildRotatesThenScalesAlongTheWorldThenMoves) {
    const Matrix m = Matrix_Build({10, 20, 30}, {0, 0, 90}, {2, 3, 4});
    EXPECT_THAT(Matrix_Transform(m, {1, 0, 1, 1}), IsNear(Vector4{10, 17, 34, 1}));
    EXPECT_THAT(Matrix_Build({}, {0, 0, 30}, {1, 1, 1}), IsNear(Matrix_BuildRotationZ(30)));
}

TEST(Matrix, InverseUndoesAMatrixAndASingularOneIsLeftAlone) {
    const Matrix m = Matrix_Multiply(Matrix_Build({1, 2, 3}, {10, 20, 30}, {1, 2, 3}),
                                     Matrix_BuildPerspective(4, 3, 1, 10));
    Matrix inverse = m;
    ASSERT_TRUE(Matrix_Invert(inverse));
    EXPECT_THAT(Matrix_Multiply(m, inverse), IsNear(kIdentityMatrix));

    const Matrix flat = Matrix_Build({1, 2, 3}, {}, {1, 0, 1});
    inverse = flat;
    EXPECT_FALSE(Matrix_Invert(inverse));
    EXPECT_EQ(inverse, flat);
}

TEST(Matrix, ProjectionsMapTheDepthRangeToZeroAndOne) {
    for (const Matrix& m : {Matrix_BuildOrtho(4, 4, 2, 10), Matrix_BuildPerspective(4, 4, 2, 10),
                            Matrix_BuildPerspectiveFov(90 * kRadiansPerDegreeF, 1, 2, 10)}) {
        const Vector4 near = Matrix_Transform(m, {2, -2, 2, 1}), far = Matrix_Transform(m, {0, 0, 10, 1});
        EXPECT_THAT(near, IsNear(Vector4{near[3], -near[3], 0, near[3]}));
        EXPECT_NEAR(far[2] / far[3], 1, 1e-6);
    }
    EXPECT_EQ(Matrix_BuildOrtho(0, 4, 2, 10), kIdentityMatrix);
}

TEST(Matrix, FrustumPlanesMeasureDistancesInTheWorld) {
    const Matrix view = Matrix_BuildLookAt({50, 20, -10}, {50, 20, 0}, {0, 1, 0});
    std::vector<float> distances;
    for (const Plane& plane : Matrix_ExtractPlanes(Matrix_Multiply(view, Matrix_BuildOrtho(100, 40, 1, 30))))
        distances.push_back(plane.distance(-5, 10, 0));
    EXPECT_THAT(distances, IsNear(std::vector<float>{-5, 105, 30, 10, 9, 20}));
}

}  // namespace
}  // namespace skl
