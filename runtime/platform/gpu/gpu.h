// The GPU as the rest of the runtime sees it. There are two back ends: OpenGL, and one that only records.
//
// Row 0 is the top everywhere: in textures, targets, viewports and read-backs. Clip space has y upwards and z
// from 0 to w. Resources may outlive their device, but can then only be destroyed. Main thread only.
#pragma once

#include <array>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "runtime/base/bytes.h"
#include "runtime/platform/gpu/pipeline.h"

namespace skl {

inline constexpr int kTextureStages = 8;
inline constexpr int kColourTargets = 4;
inline constexpr int kConstantSlots = 12;  // for each of the two shader stages

enum class SurfaceFormat : int {
    Unknown = 0,
    Rgba8Unorm = 6,
    R16Float = 9,
    R32Float = 10,
    Rgba4Unorm = 11,  // blue in the lowest four bits, then green, red and alpha
    R8Unorm = 12,
    Rg8Unorm = 13,
    Rgba16Float = 14,
    Rgba32Float = 15,
};

// 0 for a number that is no format.
constexpr int SurfaceFormat_BytesPerPixel(SurfaceFormat format) {
    switch (format) {
        case SurfaceFormat::R8Unorm: return 1;
        case SurfaceFormat::R16Float:
        case SurfaceFormat::Rgba4Unorm:
        case SurfaceFormat::Rg8Unorm: return 2;
        case SurfaceFormat::Rgba8Unorm:
        case SurfaceFormat::R32Float: return 4;
        case SurfaceFormat::Rgba16Float: return 8;
        case SurfaceFormat::Rgba32Float: return 16;
        default: return 0;
    }
}

struct PixelRect {
    int x = 0, y = 0, width = 0, height = 0;

    bool operator==(const PixelRect&) const = default;
};

struct GpuTextureDesc {
    int width = 0;
    int height = 0;
    SurfaceFormat format = SurfaceFormat::Rgba8Unorm;
    int levels = 1;
    bool render_target = false;
    bool depth_buffer = false;  // with a stencil; render targets only
    int samples = 0;            // render targets only; ignored when the device lacks that count

    bool fits(int max_side) const {
        return width > 0 && height > 0 && width <= max_side && height <= max_side &&
               SurfaceFormat_BytesPerPixel(format) > 0;
    }
};

// A render target starts as zeros. A multisampled one resolves itself whenever it is sampled or read.
class GpuTexture {
public:
    explicit GpuTexture(const GpuTextureDesc& description) : desc(description) {}
    virtual ~GpuTexture() = default;

    // The area must lie inside the level. Rows are `row_pixels` apart, or packed when that is 0.
    virtual void write(int level, const PixelRect& area, const void* pixels, int row_pixels = 0) = 0;
    virtual void read(const PixelRect& area, void* pixels, int row_pixels = 0) = 0;

    const GpuTextureDesc desc;
};

// Vertices that stay on the device, or the constants of a program.
class GpuBuffer {
public:
    virtual ~GpuBuffer() = default;

    // From the buffer's start; what does not fit is left out.
    virtual void write(ByteView data) = 0;
};

enum class ShaderStage { Vertex, Pixel };

struct GpuBinding {
    std::string name;
    int slot;
};

struct GpuStageDesc {
    std::string source;                        // GLSL 330
    std::vector<GpuBinding> constant_buffers;  // std140 blocks
    std::vector<GpuBinding> samplers;          // the slot is the texture stage
};

struct GpuProgramDesc {
    GpuStageDesc vertex;
    GpuStageDesc pixel;
    std::vector<std::string> inputs;  // in the order of a draw's attributes
    bool row_major = false;           // how the matrices in constant buffers are stored
};

class GpuProgram {
public:
    virtual ~GpuProgram() = default;
};

struct GpuProgramResult {
    std::unique_ptr<GpuProgram> program;        // null on failure
    ShaderStage refused = ShaderStage::Vertex;  // stages that do not fit together count against the second
    std::string log;
};

// The count and the stride must be positive.
struct GpuDraw {
    const GpuProgram* program = nullptr;
    std::span<const GpuAttribute> attributes;
    Primitive primitive = Primitive::TriangleList;
    int vertex_count = 0;
    int stride = 0;
    const GpuBuffer* buffer = nullptr;  // holds the vertices; without it, `vertices` does
    const void* vertices = nullptr;
};

struct GpuCapabilities {
    std::string adapter;
    std::string vendor;
    bool hardware = false;
    int max_texture_side = 2048;
    int multisample_mask = 0;  // the usable ones of the sample counts 2, 4, 8 and 16
};

using GpuColourTargets = std::array<GpuTexture*, kColourTargets>;

class GpuDevice {
public:
    virtual ~GpuDevice() = default;

    virtual const GpuCapabilities& capabilities() const = 0;
    virtual bool supports_target_format(SurfaceFormat format) = 0;

    // The first two give null on failure; last_error() then has the device's code for it.
    virtual std::unique_ptr<GpuTexture> create_texture(const GpuTextureDesc& desc) = 0;
    virtual std::unique_ptr<GpuBuffer> create_buffer(size_t size) = 0;
    virtual GpuProgramResult create_program(const GpuProgramDesc& desc) = 0;
    virtual uint32_t last_error() const = 0;

    // Bindings and states hold until they are changed. A resource that is destroyed unbinds itself.
    // Without any colour target, drawing goes to the window's own buffer, which the next copy overwrites.
    virtual void set_targets(const GpuColourTargets& colour, GpuTexture* depth_source) = 0;
    virtual void set_viewport(const PixelRect& area) = 0;  // and the scissor
    virtual void bind_texture(int stage, GpuTexture* texture) = 0;
    virtual void bind_constants(ShaderStage stage, int slot, const GpuBuffer& buffer) = 0;
    virtual void set_blend(const GpuBlendState& state) = 0;
    virtual void set_depth_stencil(const GpuDepthStencilState& state) = 0;
    virtual void set_raster(const GpuRasterState& state) = 0;
    virtual void set_sampler(int stage, const GpuSamplerState& state) = 0;

    // These clear the whole of the targets, whatever the viewport and the write masks.
    virtual void clear_colour(uint32_t rgba) = 0;  // red in the lowest byte
    virtual void clear_depth_stencil() = 0;        // to 1 and 0

    virtual void draw(const GpuDraw& call) = 0;

    // Replaces all of one render target by another, if the device can do that faster than by drawing it.
    virtual bool try_copy(GpuTexture& source, GpuTexture& target) = 0;

    // Stretches a render target over the window's buffer.
    virtual void copy_to_window(GpuTexture& source, bool linear) = 0;
    // False when the device is lost.
    virtual bool present(int swap_interval) = 0;
    // False when the device cannot keep in step with the display.
    virtual bool wait_for_vertical_blank() = 0;
};

// OpenGL 3.3 core on the main window, which must be a real one. Gives null, and the reason, on failure.
std::unique_ptr<GpuDevice> Gpu_CreateOpenGL(std::string& error);

// A RecordingDevice that only counts. It never fails.
std::unique_ptr<GpuDevice> Gpu_CreateHeadless(std::string& error);

}  // namespace skl
