// The view, projection and world matrices that everything is drawn with, and the stack that scripts may keep
// matrices on.
#pragma once

#include "runtime/base/matrix.h"

namespace skl {

// The last two are derived from the others.
enum class MatrixType : int { View, Projection, World, WorldView, WorldViewProjection };
using Matrices = std::array<Matrix, 5>;

const Matrices& Graphics_GetMatrices();
const Matrix& Graphics_GetMatrix(MatrixType type);

// These draw the batch first, and do nothing without a device. Null leaves a matrix as it is.
void Graphics_SetMatrix(MatrixType type, const Matrix& matrix);
void Graphics_SetMatrices(const Matrix* world, const Matrix* view, const Matrix* projection);

// Of view x projection, without the world matrix.
const Frustum& Graphics_GetFrustumPlanes();
void Graphics_MarkViewChanged();

// Puts the matrices back at the end of the scope.
class [[nodiscard]] SavedMatrices {
public:
    SavedMatrices() = default;
    ~SavedMatrices();
    SavedMatrices(const SavedMatrices&) = delete;
    SavedMatrices& operator=(const SavedMatrices&) = delete;

private:
    Matrices saved_ = Graphics_GetMatrices();
};

// Vertices are then given in clip space.
inline void Graphics_SetIdentityMatrices() {
    Graphics_SetMatrices(&kIdentityMatrix, &kIdentityMatrix, &kIdentityMatrix);
}

// Only storage: nothing is drawn with it.
class MatrixStack {
public:
    bool empty() const { return top_ == 0; }
    bool full() const { return top_ == kMaxDepth; }
    Matrix& top() { return entries_[top_]; }

    // The stack must not be full.
    void push(const Matrix& new_top) { entries_[++top_] = new_top; }
    void pop() { empty() ? clear() : void(--top_); }
    void clear() { entries_[top_ = 0] = kIdentityMatrix; }

private:
    static constexpr int kMaxDepth = 50;
    std::array<Matrix, kMaxDepth + 1> entries_{kIdentityMatrix};
    int top_ = 0;
};
MatrixStack& Graphics_MatrixStack();

void Transforms_Reset();

}  // namespace skl
