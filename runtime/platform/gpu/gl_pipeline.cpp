#include "runtime/platform/gpu/gl_pipeline.h"

#include <algorithm>

namespace skl {
namespace {

void set_enabled(GLenum capability, bool enabled) { enabled ? glEnable(capability) : glDisable(capability); }

GLenum to_gl(BlendFactor factor) {
    switch (factor) {
        case BlendFactor::One: return GL_ONE;
        case BlendFactor::SrcColour: return GL_SRC_COLOR;
        case BlendFactor::InvSrcColour: return GL_ONE_MINUS_SRC_COLOR;
        case BlendFactor::SrcAlpha: return GL_SRC_ALPHA;
        case BlendFactor::InvSrcAlpha: return GL_ONE_MINUS_SRC_ALPHA;
        case BlendFactor::DestAlpha: return GL_DST_ALPHA;
        case BlendFactor::InvDestAlpha: return GL_ONE_MINUS_DST_ALPHA;
        case BlendFactor::DestColour: return GL_DST_COLOR;
        case BlendFactor::InvDestColour: return GL_ONE_MINUS_DST_COLOR;
        case BlendFactor::SrcAlphaSaturated: return GL_SRC_ALPHA_SATURATE;
        case BlendFactor::Constant: return GL_CONSTANT_COLOR;
        case BlendFactor::InvConstant: return GL_ONE_MINUS_CONSTANT_COLOR;
        default: return GL_ZERO;
    }
}

// OpenGL numbers the comparisons in the same order.
GLenum to_gl(Comparison comparison) { return GL_NEVER + static_cast<int>(comparison) - 1; }

GLenum to_gl(StencilOp operation) {
    constexpr GLenum kOperations[] = {GL_KEEP, GL_ZERO,   GL_REPLACE,   GL_INCR,
                                      GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return kOperations[static_cast<int>(operation) - 1];
}

// A mip filter on a texture without mips changes no pixel, but slows software renderers down.
GLenum minification_filter(const GpuSamplerState& state, bool has_mips) {
    const bool linear = state.linear_minify || state.anisotropic;
    if (!has_mips) return linear ? GL_LINEAR : GL_NEAREST;
    if (state.linear_mip || state.anisotropic)
        return linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
    return linear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
}

}  // namespace

void Gl_Apply(const GpuBlendState& state) {
    set_enabled(GL_BLEND, state.enabled);
    glBlendFuncSeparate(to_gl(state.source), to_gl(state.destination), to_gl(state.source_alpha),
                        to_gl(state.destination_alpha));
    const auto writes = [&](int channel) -> GLboolean { return state.write_mask >> channel & 1; };
    glColorMask(writes(0), writes(1), writes(2), writes(3));
}

void Gl_Apply(const GpuDepthStencilState& state) {
    set_enabled(GL_DEPTH_TEST, state.depth_test);
    glDepthMask(state.depth_write);
    glDepthFunc(to_gl(state.depth_comparison));
    set_enabled(GL_STENCIL_TEST, state.stencil_test);
    glStencilFunc(to_gl(state.stencil_comparison), state.stencil_reference, state.stencil_read_mask);
    glStencilOp(to_gl(state.stencil_fail), to_gl(state.stencil_depth_fail), to_gl(state.stencil_pass));
    glStencilMask(state.stencil_write_mask);
}

void Gl_Apply(const GpuRasterState& state) {
    glPolygonMode(GL_FRONT_AND_BACK, state.wireframe ? GL_LINE : GL_FILL);
    set_enabled(GL_CULL_FACE, state.cull != CullMode::None);
    glCullFace(state.cull == CullMode::Front ? GL_FRONT : GL_BACK);
}

void Gl_ConfigureSampler(GLuint sampler, const GpuSamplerState& state, bool has_mips,
                         float anisotropy_limit) {
    const bool linear_magnify = state.linear_magnify || state.anisotropic;
    glSamplerParameteri(sampler, GL_TEXTURE_MAG_FILTER, linear_magnify ? GL_LINEAR : GL_NEAREST);
    glSamplerParameteri(sampler, GL_TEXTURE_MIN_FILTER, minification_filter(state, has_mips));
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_S, state.clamp_u ? GL_CLAMP_TO_EDGE : GL_REPEAT);
    glSamplerParameteri(sampler, GL_TEXTURE_WRAP_T, state.clamp_v ? GL_CLAMP_TO_EDGE : GL_REPEAT);
    glSamplerParameterf(sampler, GL_TEXTURE_MIN_LOD, state.min_level);
    glSamplerParameterf(sampler, GL_TEXTURE_MAX_LOD, state.max_level);
    glSamplerParameterf(sampler, GL_TEXTURE_LOD_BIAS, state.level_bias);
    if (anisotropy_limit <= 1) return;
    const float anisotropy = state.anisotropic && has_mips ? state.max_anisotropy : 1;
    glSamplerParameterf(sampler, GL_TEXTURE_MAX_ANISOTROPY_EXT,
                        std::clamp(anisotropy, 1.0f, anisotropy_limit));
}

void Gl_SetAttributes(std::span<const GpuAttribute> attributes, int stride, size_t previous) {
    for (GLuint i = 0; i < attributes.size(); ++i) {
        const ElementType type = attributes[i].type;
        const auto* offset = reinterpret_cast<const void*>(static_cast<uintptr_t>(attributes[i].offset));
        glEnableVertexAttribArray(i);
        if (type == ElementType::UByte4)
            glVertexAttribIPointer(i, 4, GL_UNSIGNED_BYTE, stride, offset);
        else if (type == ElementType::Colour)
            glVertexAttribPointer(i, 4, GL_UNSIGNED_BYTE, GL_TRUE, stride, offset);
        else
            glVertexAttribPointer(i, ElementType_Size(type) / sizeof(float), GL_FLOAT, GL_FALSE, stride,
                                  offset);
    }
    for (GLuint i = attributes.size(); i < previous; ++i) glDisableVertexAttribArray(i);
}

GLenum Gl_ModeOf(Primitive primitive) {
    switch (primitive) {
        case Primitive::LineList: return GL_LINES;
        case Primitive::LineStrip: return GL_LINE_STRIP;
        case Primitive::TriangleList: return GL_TRIANGLES;
        case Primitive::TriangleStrip: return GL_TRIANGLE_STRIP;
        default: return GL_POINTS;
    }
}

}  // namespace skl
