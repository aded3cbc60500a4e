// The resources of the OpenGL back end, and the state they share with their device. Only for this folder.
//
// The device notes what is to be bound and binds it just before it draws. Resources are therefore free to use
// the scratch bindings, provided that they say what they disturbed.
//
// Clears and whole copies of a target are put off until its pixels are needed. Most never are: a frame that
// is only the application surface goes straight to the window, and a 2D game does not use its depth buffers.
// On a software renderer each pass that is saved is worth a millisecond.
#pragma once

#include <epoxy/gl.h>

#include <optional>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

class GlTexture;

struct GlShared {
    // Binds the scratch framebuffer for a clear or a blit that no mask or scissor limits.
    void begin_transfer();
    void lift_masks();

    bool context_alive = true;
    GLuint scratch_read_framebuffer = 0;
    GLuint scratch_draw_framebuffer = 0;

    std::array<GlTexture*, kColourTargets> targets{};
    GlTexture* depth_source = nullptr;
    std::array<GlTexture*, kTextureStages> textures{};

    struct Copy {
        GlTexture* source;
        GlTexture* target;
        bool shown = false;  // the window has it, so the target may be left without
    };
    std::optional<Copy> owed_copy;

    bool targets_stale = true;
    bool pipeline_stale = true;
    bool program_stale = true;
    bool layout_stale = true;
    std::array<bool, kTextureStages> stage_stale{};
};

using GlSharedPtr = std::shared_ptr<GlShared>;

struct GlFormat {
    GLenum internal;
    GLenum channels;
    GLenum type;
};
GlFormat Gl_FormatOf(SurfaceFormat format);

class GlTexture final : public GpuTexture {
public:
    // `samples` must be a count that the device supports, or 0.
    GlTexture(const GpuTextureDesc& description, GlSharedPtr shared);
    ~GlTexture() override;

    void write(int level, const PixelRect& area, const void* pixels, int row_pixels) override;
    void read(const PixelRect& area, void* pixels, int row_pixels) override;

    GLuint name() const { return texture_; }
    // Whether a framebuffer with this target is complete.
    bool is_drawable();

    // To the bound draw framebuffer.
    void attach_colour(int slot) const;
    void attach_depth();

    void owe_clear(uint32_t rgba);
    void owe_depth_clear() { owes_depth_clear_ = true; }
    void owe_copy_of(GlTexture& source);

    // Call these before drawing into it, and before using its depth and stencil. The first leaves an owed
    // clear to the caller, since in the drawing's own framebuffer it needs no pass of its own.
    [[nodiscard]] std::optional<uint32_t> prepare_for_drawing();
    void prepare_depth();

    // Brings the texture up to date.
    void resolve();
    // Makes the resolved pixels the source of reads and blits.
    void bind_for_reading();

private:
    bool is_copy_target() const { return shared_->owed_copy && shared_->owed_copy->target == this; }
    void release_copy_target();
    void forget_owed_colour();
    void settle_colour();
    void bind_for_drawing();
    void bind_to_scratch_unit() const;
    GLuint create_renderbuffer(GLenum format) const;
    void spread_to_samples(const PixelRect& area);

    GlSharedPtr shared_;
    GLuint texture_ = 0;
    GLuint multisampled_colour_ = 0;
    GLuint depth_stencil_ = 0;
    bool unresolved_ = false;
    std::optional<uint32_t> owed_clear_;
    bool owes_depth_clear_ = false;
};

class GlBuffer final : public GpuBuffer {
public:
    GlBuffer(size_t size, GlSharedPtr shared);
    ~GlBuffer() override;

    void write(ByteView data) override;
    GLuint name() const { return buffer_; }

private:
    GlSharedPtr shared_;
    size_t size_;
    GLuint buffer_ = 0;
};

class GlProgram final : public GpuProgram {
public:
    static GpuProgramResult create(const GpuProgramDesc& desc, GlSharedPtr shared);

    explicit GlProgram(GlSharedPtr shared) : shared_(std::move(shared)) {}
    ~GlProgram() override;

    GLuint name() const { return program_; }

private:
    bool compile(GLenum type, const std::string& source, std::string& log);
    bool link(const GpuProgramDesc& desc, std::string& log);
    void assign_slots(const GpuStageDesc& desc, ShaderStage stage);

    GlSharedPtr shared_;
    GLuint program_ = glCreateProgram();
};

// Each stage has its own range of OpenGL's binding points.
constexpr GLuint Gl_ConstantBinding(ShaderStage stage, int slot) {
    return stage == ShaderStage::Vertex ? slot : kConstantSlots + slot;
}

}  // namespace skl
