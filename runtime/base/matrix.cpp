#include "runtime/base/matrix.h"

#include <cmath>

namespace skl {
namespace {

Matrix from_rows(const Vector4& a, const Vector4& b, const Vector4& c, const Vector4& d) {
    return {a[0], a[1], a[2], a[3], b[0], b[1], b[2], b[3], c[0], c[1], c[2], c[3], d[0], d[1], d[2], d[3]};
}

Matrix perspective(float x_scale, float y_scale, float znear, float zfar) {
    return from_rows({x_scale, 0, 0, 0}, {0, y_scale, 0, 0}, {0, 0, zfar / (zfar - znear), 1},
                     {0, 0, -znear * zfar / (zfar - znear), 0});
}

float cofactor(const Matrix& m, int row, int column) {
    const auto at = [&](int r, int c) { return m[(r + (r >= row)) * 4 + c + (c >= column)]; };
    const float minor = at(0, 0) * (at(1, 1) * at(2, 2) - at(1, 2) * at(2, 1)) -
                        at(0, 1) * (at(1, 0) * at(2, 2) - at(1, 2) * at(2, 0)) +
                        at(0, 2) * (at(1, 0) * at(2, 1) - at(1, 1) * at(2, 0));
    return (row + column) % 2 ? -minor : minor;
}

// The plane w_weight * w + weight * (clip coordinate `column`) >= 0.
Plane clip_plane(const Matrix& m, float w_weight, int column, float weight) {
    const auto term = [&](int row) { return w_weight * m[row * 4 + 3] + weight * m[row * 4 + column]; };
    const Vector3 normal{term(0), term(1), term(2)};
    const float length = Vector_Length(normal);
    if (length == 0) return {};  // a degenerate plane rejects nothing
    return {normal.x / length, normal.y / length, normal.z / length, term(3) / length};
}

}  // namespace

Vector4 Matrix_Transform(const Matrix& m, const Vector4& p) {
    Vector4 out;
    for (int i = 0; i < 4; ++i) out[i] = p[0] * m[i] + p[1] * m[4 + i] + p[2] * m[8 + i] + p[3] * m[12 + i];
    return out;
}

Matrix Matrix_Multiply(const Matrix& a, const Matrix& b) {
    const auto row = [&](int at) { return Matrix_Transform(b, {a[at], a[at + 1], a[at + 2], a[at + 3]}); };
    return from_rows(row(0), row(4), row(8), row(12));
}

bool Matrix_Invert(Matrix& m) {
    Matrix adjugate;
    for (int i = 0; i < 16; ++i) adjugate[i] = cofactor(m, i % 4, i / 4);
    const float determinant =
        m[0] * adjugate[0] + m[1] * adjugate[4] + m[2] * adjugate[8] + m[3] * adjugate[12];
    if (determinant == 0) return false;
    const float scale = 1 / determinant;
    for (int i = 0; i < 16; ++i) m[i] = adjugate[i] * scale;
    return true;
}

Matrix Matrix_BuildOrtho(float width, float height, float znear, float zfar) {
    if (width == 0 || height == 0 || znear == zfar) return kIdentityMatrix;
    return from_rows({2 / width, 0, 0, 0}, {0, 2 / height, 0, 0}, {0, 0, 1 / (zfar - znear), 0},
                     {0, 0, znear / (znear - zfar), 1});
}

Matrix Matrix_BuildPerspective(float width, float height, float znear, float zfar) {
    if (width == 0 || height == 0 || znear == zfar) return kIdentityMatrix;
    return perspective(2 * znear / width, 2 * znear / height, znear, zfar);
}

Matrix Matrix_BuildPerspectiveFov(float fov_radians, float aspect, float znear, float zfar) {
    if (fov_radians == 0 || aspect == 0 || znear == zfar) return kIdentityMatrix;
    const float y_scale = 1 / std::tan(fov_radians / 2);
    return perspective(y_scale / aspect, y_scale, znear, zfar);
}

Matrix Matrix_BuildLookAt(Vector3 from, Vector3 to, Vector3 up) {
    const Vector3 z = Vector_Normalise(to - from);
    const Vector3 x = Vector_Normalise(Vector_Cross(Vector_Normalise(up), z));
    const Vector3 y = Vector_Normalise(Vector_Cross(z, x));
    return from_rows({x.x, y.x, z.x, 0}, {x.y, y.y, z.y, 0}, {x.z, y.z, z.z, 0},
                     {-Vector_Dot(x, from), -Vector_Dot(y, from), -Vector_Dot(z, from), 1});
}

Matrix Matrix_BuildRotationZ(float degrees) {
    const float sine = std::sin(degrees * kRadiansPerDegreeF);
    const float cosine = std::cos(degrees * kRadiansPerDegreeF);
    return from_rows({cosine, -sine, 0, 0}, {sine, cosine, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1});
}

Matrix Matrix_Build(Vector3 position, Vector3 degrees, Vector3 scale) {
    const float a = -degrees.x * kRadiansPerDegreeF, sa = std::sin(a), ca = std::cos(a);
    const float b = -degrees.y * kRadiansPerDegreeF, sb = std::sin(b), cb = std::cos(b);
    const float c = -degrees.z * kRadiansPerDegreeF, sc = std::sin(c), cc = std::cos(c);
    const auto scaled = [&](float x, float y, float z) {
        return Vector4{x * scale.x, y * scale.y, z * scale.z, 0};
    };
    return from_rows(scaled(cc * cb - sa * sc * sb, sc * cb + sa * cc * sb, -sb * ca),
                     scaled(-sc * ca, cc * ca, sa),
                     scaled(sa * sc * cb + cc * sb, sc * sb - sa * cc * cb, cb * ca),
                     {position.x, position.y, position.z, 1});
}

Frustum Matrix_ExtractPlanes(const Matrix& m) {
    return {clip_plane(m, 1, 0, 1), clip_plane(m, 1, 0, -1), clip_plane(m, 1, 1, -1),
            clip_plane(m, 1, 1, 1), clip_plane(m, 0, 2, 1),  clip_plane(m, 1, 2, -1)};
}

}  // namespace skl
