#include "runtime/graphics/transforms.h"

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/shader.h"

namespace skl {
namespace {

struct TransformState {
    Matrix& operator[](MatrixType type) { return matrices[static_cast<int>(type)]; }

    Matrices matrices{};
    Frustum frustum{};
    bool frustum_stale = true;
    MatrixStack stack;
} g_transforms;

}  // namespace

const Matrices& Graphics_GetMatrices() { return g_transforms.matrices; }
const Matrix& Graphics_GetMatrix(MatrixType type) { return g_transforms[type]; }

void Graphics_SetMatrix(MatrixType type, const Matrix& matrix) {
    const auto if_it_is = [&](MatrixType wanted) { return type == wanted ? &matrix : nullptr; };
    Graphics_SetMatrices(if_it_is(MatrixType::World), if_it_is(MatrixType::View),
                         if_it_is(MatrixType::Projection));
}

void Graphics_SetMatrices(const Matrix* world, const Matrix* view, const Matrix* projection) {
    using enum MatrixType;
    if (!Graphics_Device()) return;
    VertexBuilder_Flush();
    if (world) g_transforms[World] = *world;
    if (view) g_transforms[View] = *view;
    if (projection) g_transforms[Projection] = *projection;
    if (view || projection) Graphics_MarkViewChanged();
    g_transforms[WorldView] = Matrix_Multiply(g_transforms[World], g_transforms[View]);
    g_transforms[WorldViewProjection] = Matrix_Multiply(g_transforms[WorldView], g_transforms[Projection]);

    if (const CShader* shader = Shader_Current())
        Shader_SetUniformMatrices(shader->builtin.matrices, g_transforms.matrices);
    DeviceState_MarkDirty(kDirtyMatrices);
}

const Frustum& Graphics_GetFrustumPlanes() {
    if (g_transforms.frustum_stale) {
        g_transforms.frustum = Matrix_ExtractPlanes(
            Matrix_Multiply(g_transforms[MatrixType::View], g_transforms[MatrixType::Projection]));
        g_transforms.frustum_stale = false;
    }
    return g_transforms.frustum;
}

void Graphics_MarkViewChanged() { g_transforms.frustum_stale = true; }

SavedMatrices::~SavedMatrices() {
    const auto saved = [&](MatrixType type) { return &saved_[static_cast<int>(type)]; };
    Graphics_SetMatrices(saved(MatrixType::World), saved(MatrixType::View), saved(MatrixType::Projection));
}

MatrixStack& Graphics_MatrixStack() { return g_transforms.stack; }

void Transforms_Reset() { g_transforms = {}; }

}  // namespace skl
