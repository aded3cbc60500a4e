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
} state;

}  // namespace

const Matrices& Graphics_GetMatrices() { return state.matrices; }
const Matrix& Graphics_GetMatrix(MatrixType type) { return state[type]; }

void Graphics_SetMatrix(MatrixType type, const Matrix& matrix) {
    const auto if_it_is = [&](MatrixType wanted) { return type == wanted ? &matrix : nullptr; };
    Graphics_SetMatrices(if_it_is(MatrixType::World), if_it_is(MatrixType::View),
                         if_it_is(MatrixType::Projection));
}

void Graphics_SetMatrices(const Matrix* world, const Matrix* view, const Matrix* projection) {
    using enum MatrixType;
    if (!Graphics_Device()) return;
    VertexBuilder_Flush();
    if (world) state[World] = *world;
    if (view) state[View] = *view;
    if (projection) state[Projection] = *projection;
    if (view || projection) Graphics_MarkViewChanged();
    state[WorldView] = Matrix_Multiply(state[World], state[View]);
    state[WorldViewProjection] = Matrix_Multiply(state[WorldView], state[Projection]);

    if (const CShader* shader = Shader_Current())
        Shader_SetUniformMatrices(shader->builtin.matrices, state.matrices);
    DeviceState_MarkDirty(kDirtyMatrices);
}

const Frustum& Graphics_GetFrustumPlanes() {
    if (state.frustum_stale) {
        state.frustum =
            Matrix_ExtractPlanes(Matrix_Multiply(state[MatrixType::View], state[MatrixType::Projection]));
        state.frustum_stale = false;
    }
    return state.frustum;
}

void Graphics_MarkViewChanged() { state.frustum_stale = true; }

SavedMatrices::~SavedMatrices() {
    const auto saved = [&](MatrixType type) { return &saved_[static_cast<int>(type)]; };
    Graphics_SetMatrices(saved(MatrixType::World), saved(MatrixType::View), saved(MatrixType::Projection));
}

MatrixStack& Graphics_MatrixStack() { return state.stack; }

void Transforms_Reset() { state = {}; }

}  // namespace skl
