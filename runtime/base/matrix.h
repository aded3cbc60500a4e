// 4 x 4 matrices in single precision: row by row, for row vectors, so a point p becomes p x M and the
// translation is the fourth row. Views are left-handed, and clip space has z from 0 to w.
#pragma once

#include <array>

#include "runtime/base/vector.h"

namespace skl {

using Matrix = std::array<float, 16>;

inline constexpr Matrix kIdentityMatrix{1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
inline constexpr float kRadiansPerDegreeF = 0.017453292f;

using Vector4 = std::array<float, 4>;

// a x b: a point is moved by `a` first.
Matrix Matrix_Multiply(const Matrix& a, const Matrix& b);
Vector4 Matrix_Transform(const Matrix& m, const Vector4& point);

// In place. False, with the matrix unchanged, when the determinant is 0.
bool Matrix_Invert(Matrix& m);

// The projections are the identity for a size, angle, aspect or depth range of 0.
Matrix Matrix_BuildOrtho(float width, float height, float znear, float zfar);
Matrix Matrix_BuildPerspective(float width, float height, float znear, float zfar);
Matrix Matrix_BuildPerspectiveFov(float fov_radians, float aspect, float znear, float zfar);

Matrix Matrix_BuildLookAt(Vector3 from, Vector3 to, Vector3 up);
Matrix Matrix_BuildRotationZ(float degrees);

// Rotates, then scales along the world's axes, then moves.
Matrix Matrix_Build(Vector3 position, Vector3 degrees, Vector3 scale);

struct Plane {
    float a = 0, b = 0, c = 0, d = 0;

    // Not negative on the inner side.
    float distance(float x, float y, float z) const { return a * x + b * y + c * z + d; }
};

// Left, right, top, bottom, near and far.
using Frustum = std::array<Plane, 6>;
Frustum Matrix_ExtractPlanes(const Matrix& view_projection);

}  // namespace skl
