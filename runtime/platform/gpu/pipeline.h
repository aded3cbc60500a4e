// The fixed parts of the GPU's pipeline as plain values. The numbers of the enumerations are the ones that
// scripts use.
#pragma once

#include <cstddef>
#include <cstdint>

namespace skl {

enum class Primitive : int {
    PointList = 1,
    LineList = 2,
    LineStrip = 3,
    TriangleList = 4,
    TriangleStrip = 5,
    TriangleFan = 6,  // the batcher turns fans into lists; the device never gets one
};

// Lists can be joined and split; strips and fans cannot.
constexpr bool Primitive_IsList(Primitive primitive) {
    return primitive != Primitive::LineStrip && primitive != Primitive::TriangleStrip &&
           primitive != Primitive::TriangleFan;
}

// Without the vertices that complete no primitive. 0 for a number that is no primitive type.
constexpr size_t Primitive_WholeVertices(Primitive primitive, size_t count) {
    switch (primitive) {
        case Primitive::PointList: return count;
        case Primitive::LineList: return count - count % 2;
        case Primitive::TriangleList: return count - count % 3;
        case Primitive::LineStrip: return count < 2 ? 0 : count;
        case Primitive::TriangleStrip:
        case Primitive::TriangleFan: return count < 3 ? 0 : count;
    }
    return 0;
}

enum class BlendFactor : int {
    Zero = 1,
    One = 2,
    SrcColour = 3,
    InvSrcColour = 4,
    SrcAlpha = 5,
    InvSrcAlpha = 6,
    DestAlpha = 7,
    InvDestAlpha = 8,
    DestColour = 9,
    InvDestColour = 10,
    SrcAlphaSaturated = 11,
    Constant = 14,  // the constant is always 0
    InvConstant = 15,
};

enum class Comparison : int { Never = 1, Less, Equal, LessEqual, Greater, NotEqual, GreaterEqual, Always };

enum class StencilOp : int {
    Keep = 1,
    Zero,
    Replace,
    IncrementSaturate,
    DecrementSaturate,
    Invert,
    Increment,
    Decrement,
};

// Front faces are clockwise on the screen.
enum class CullMode : int { None, Front, Back };

// One bit each for red, green, blue and alpha, from the lowest up.
inline constexpr int kAllColourChannels = 15;

struct GpuBlendState {
    bool enabled = false;
    BlendFactor source = BlendFactor::One;
    BlendFactor destination = BlendFactor::Zero;
    BlendFactor source_alpha = BlendFactor::One;
    BlendFactor destination_alpha = BlendFactor::Zero;
    int write_mask = kAllColourChannels;

    bool operator==(const GpuBlendState&) const = default;
};

struct GpuDepthStencilState {
    bool depth_test = false;
    bool depth_write = false;
    Comparison depth_comparison = Comparison::LessEqual;
    bool stencil_test = false;
    Comparison stencil_comparison = Comparison::Always;
    StencilOp stencil_fail = StencilOp::Keep;
    StencilOp stencil_depth_fail = StencilOp::Keep;
    StencilOp stencil_pass = StencilOp::Keep;
    uint8_t stencil_reference = 0;
    uint8_t stencil_read_mask = 0xFF;
    uint8_t stencil_write_mask = 0xFF;

    bool operator==(const GpuDepthStencilState&) const = default;
};

struct GpuRasterState {
    bool wireframe = false;
    CullMode cull = CullMode::None;

    bool operator==(const GpuRasterState&) const = default;
};

struct GpuSamplerState {
    bool linear_magnify = true;
    bool linear_minify = true;
    bool linear_mip = true;
    bool anisotropic = false;  // overrides the three filters
    bool clamp_u = true;
    bool clamp_v = true;
    float min_level = 0;
    float max_level = 16;
    float level_bias = 0;
    int max_anisotropy = 16;

    bool operator==(const GpuSamplerState&) const = default;
};

enum class ElementType : int { Float1 = 1, Float2, Float3, Float4, Colour, UByte4 };

constexpr int ElementType_Size(ElementType type) {
    return type <= ElementType::Float4 ? 4 * static_cast<int>(type) : 4;
}

// Where one input of a program lies in a vertex.
struct GpuAttribute {
    ElementType type;
    int offset;

    bool operator==(const GpuAttribute&) const = default;
};

}  // namespace skl
