// Sends the pipeline's values to OpenGL. Only for this folder.
#pragma once

#include <epoxy/gl.h>

#include <span>

#include "runtime/platform/gpu/pipeline.h"

namespace skl {

void Gl_Apply(const GpuBlendState& state);
void Gl_Apply(const GpuDepthStencilState& state);
void Gl_Apply(const GpuRasterState& state);

// `anisotropy_limit` is the device's, or 1 when it has no such filter.
void Gl_ConfigureSampler(GLuint sampler, const GpuSamplerState& state, bool has_mips, float anisotropy_limit);

// For the bound array buffer. `previous` inputs were in use before.
void Gl_SetAttributes(std::span<const GpuAttribute> attributes, int stride, size_t previous);

GLenum Gl_ModeOf(Primitive primitive);

}  // namespace skl
