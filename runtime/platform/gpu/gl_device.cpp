// The OpenGL 3.3 core back end: the context, and binding what a draw call needs.
#include <SDL.h>

#include <algorithm>
#include <optional>
#include <utility>

#include "runtime/base/colour.h"
#include "runtime/platform/gpu/gl_pipeline.h"
#include "runtime/platform/gpu/gl_resources.h"
#include "runtime/platform/sdl_window.h"

namespace skl {
namespace {

SDL_GLContext create_context(SDL_Window* window) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, 3);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    // Not every driver can report a reset.
    for (const int on_reset : {SDL_GL_CONTEXT_RESET_LOSE_CONTEXT, SDL_GL_CONTEXT_RESET_NO_NOTIFICATION}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, on_reset);
        if (SDL_GLContext context = SDL_GL_CreateContext(window)) return context;
    }
    return nullptr;
}

GLint integer_of(GLenum name) {
    GLint value = 0;
    glGetIntegerv(name, &value);
    return value;
}

std::string text_of(GLenum name) {
    const GLubyte* text = glGetString(name);
    return text ? reinterpret_cast<const char*>(text) : "";
}

GpuCapabilities query_capabilities() {
    GpuCapabilities found{.adapter = text_of(GL_RENDERER), .vendor = text_of(GL_VENDOR)};
    found.hardware = !found.adapter.starts_with("llvmpipe") && !found.adapter.starts_with("softpipe");
    found.max_texture_side = std::min(integer_of(GL_MAX_TEXTURE_SIZE), 16384);
    for (int samples = 2; samples <= std::min(integer_of(GL_MAX_SAMPLES), 16); samples *= 2)
        found.multisample_mask |= samples;
    return found;
}

// The first of the pending errors; all are forgotten.
GLenum take_error() {
    const GLenum first = glGetError();
    for (GLenum error = first; error != GL_NO_ERROR && error != GL_CONTEXT_LOST;) error = glGetError();
    return first;
}

class GlDevice final : public GpuDevice {
public:
    GlDevice(SDL_Window* window, SDL_GLContext context);
    ~GlDevice() override {
        shared_->context_alive = false;
        SDL_GL_DeleteContext(context_);
    }

    const GpuCapabilities& capabilities() const override { return capabilities_; }
    bool supports_target_format(SurfaceFormat format) override;
    std::unique_ptr<GpuTexture> create_texture(const GpuTextureDesc& desc) override;
    std::unique_ptr<GpuBuffer> create_buffer(size_t size) override { return create<GlBuffer>(size); }
    GpuProgramResult create_program(const GpuProgramDesc& desc) override {
        return GlProgram::create(desc, shared_);
    }
    uint32_t last_error() const override { return last_error_; }

    void set_targets(const GpuColourTargets& colour, GpuTexture* depth_source) override;
    void set_viewport(const PixelRect& area) override { change(viewport_, area, shared_->pipeline_stale); }
    void bind_texture(int stage, GpuTexture* texture) override {
        change(shared_->textures.at(stage), static_cast<GlTexture*>(texture), shared_->stage_stale.at(stage));
    }
    void bind_constants(ShaderStage stage, int slot, const GpuBuffer& buffer) override {
        const GLuint name = static_cast<const GlBuffer&>(buffer).name();
        glBindBufferBase(GL_UNIFORM_BUFFER, Gl_ConstantBinding(stage, slot), name);
    }
    void set_blend(const GpuBlendState& state) override { change(blend_, state, shared_->pipeline_stale); }
    void set_depth_stencil(const GpuDepthStencilState& state) override {
        change(depth_stencil_, state, shared_->pipeline_stale);
    }
    void set_raster(const GpuRasterState& state) override { change(raster_, state, shared_->pipeline_stale); }
    void set_sampler(int stage, const GpuSamplerState& state) override {
        change(stages_.at(stage).wanted, state, shared_->stage_stale.at(stage));
    }

    void clear_colour(uint32_t rgba) override;
    void clear_depth_stencil() override;
    void draw(const GpuDraw& call) override;
    bool try_copy(GpuTexture& source, GpuTexture& target) override;
    void copy_to_window(GpuTexture& source, bool linear) override;
    bool present(int swap_interval) override;
    // OpenGL has no wait of its own: the swap that follows is what waits, if the driver can make it.
    bool wait_for_vertical_blank() override { return can_wait_in_swap_; }

private:
    struct Stage {
        GLuint sampler = 0;
        GpuSamplerState wanted;
        std::optional<std::pair<GpuSamplerState, bool>> configured;  // and whether for a texture with mips
    };

    template <typename Value>
    static void change(Value& value, const Value& wanted, bool& stale) {
        stale |= value != wanted;
        value = wanted;
    }

    template <typename Resource, typename Description>
    std::unique_ptr<Resource> create(const Description& description) {
        take_error();
        auto resource = std::make_unique<Resource>(description, shared_);
        last_error_ = take_error();
        if (last_error_ != GL_NO_ERROR) resource.reset();
        return resource;
    }

    bool has_targets() const { return shared_->targets != decltype(shared_->targets){}; }
    void clear_window(GLbitfield buffers);
    void prepare_stages();
    void prepare_targets();
    void attach_targets();
    void prepare_pipeline();
    void prepare_layout(const GpuDraw& call, GLuint buffer);
    void stream(const GpuDraw& call);

    SDL_Window* window_;
    SDL_GLContext context_;
    GlSharedPtr shared_ = std::make_shared<GlShared>();
    GpuCapabilities capabilities_ = query_capabilities();
    float anisotropy_limit_ = 1;
    bool can_wait_in_swap_ = SDL_GL_SetSwapInterval(1) == 0;
    int swap_interval_ = 1;
    GLenum last_error_ = GL_NO_ERROR;

    GLuint framebuffer_ = 0;
    GlTexture* depth_in_use_ = nullptr;
    PixelRect viewport_;
    GpuBlendState blend_;
    GpuDepthStencilState depth_stencil_;
    GpuRasterState raster_;
    std::array<Stage, kTextureStages> stages_;
    const GpuProgram* program_ = nullptr;

    GLuint layout_buffer_ = 0;
    int layout_stride_ = 0;
    std::vector<GpuAttribute> layout_;

    GLuint stream_buffer_ = 0;
};

GlDevice::GlDevice(SDL_Window* window, SDL_GLContext context) : window_(window), context_(context) {
    if (epoxy_has_gl_extension("GL_EXT_texture_filter_anisotropic"))
        glGetFloatv(GL_MAX_TEXTURE_MAX_ANISOTROPY_EXT, &anisotropy_limit_);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glDisable(GL_DITHER);
    glFrontFace(GL_CCW);  // clockwise on the screen, since targets are drawn upside down

    GLuint vertex_array = 0;
    glGenVertexArrays(1, &vertex_array);
    glBindVertexArray(vertex_array);
    glGenBuffers(1, &stream_buffer_);
    for (GLuint* name :
         {&framebuffer_, &shared_->scratch_read_framebuffer, &shared_->scratch_draw_framebuffer})
        glGenFramebuffers(1, name);
    for (int i = 0; i < kTextureStages; ++i) {
        glGenSamplers(1, &stages_[i].sampler);
        glBindSampler(i, stages_[i].sampler);
    }
}

bool GlDevice::supports_target_format(SurfaceFormat format) {
    const auto probe = create_texture({.width = 1, .height = 1, .format = format, .render_target = true});
    return probe && static_cast<GlTexture&>(*probe).is_drawable();
}

std::unique_ptr<GpuTexture> GlDevice::create_texture(const GpuTextureDesc& desc) {
    if (!desc.fits(capabilities_.max_texture_side)) {
        last_error_ = GL_INVALID_VALUE;
        return nullptr;
    }
    GpuTextureDesc usable = desc;
    const bool one_count = std::has_single_bit(static_cast<unsigned>(desc.samples));
    if (!one_count || !(desc.samples & capabilities_.multisample_mask)) usable.samples = 0;
    return create<GlTexture>(usable);
}

void GlDevice::set_targets(const GpuColourTargets& colour, GpuTexture* depth_source) {
    for (int slot = 0; slot < kColourTargets; ++slot)
        change(shared_->targets[slot], static_cast<GlTexture*>(colour[slot]), shared_->targets_stale);
    shared_->pipeline_stale |= shared_->targets_stale;  // the scissor depends on the target's size
    change(shared_->depth_source, static_cast<GlTexture*>(depth_source), shared_->targets_stale);
}

void GlDevice::attach_targets() {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, framebuffer_);
    const auto detach = [](GLenum point) {
        glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, point, GL_RENDERBUFFER, 0);
    };
    std::array<GLenum, kColourTargets> outputs;
    for (int slot = 0; slot < kColourTargets; ++slot) {
        const GlTexture* target = shared_->targets[slot];
        target ? target->attach_colour(slot) : detach(GL_COLOR_ATTACHMENT0 + slot);
        outputs[slot] = target ? GL_COLOR_ATTACHMENT0 + slot : GL_NONE;
    }
    depth_in_use_ ? depth_in_use_->attach_depth() : detach(GL_DEPTH_STENCIL_ATTACHMENT);
    GLsizei used = kColourTargets;
    while (outputs[used - 1] == GL_NONE) --used;
    glDrawBuffers(used, outputs.data());
}

void GlDevice::prepare_targets() {
    std::array<std::optional<uint32_t>, kColourTargets> clears;
    for (int slot = 0; slot < kColourTargets; ++slot) {
        if (GlTexture* target = shared_->targets[slot]) clears[slot] = target->prepare_for_drawing();
    }
    const bool tested = depth_stencil_.depth_test || depth_stencil_.stencil_test;
    change(depth_in_use_, tested ? shared_->depth_source : nullptr, shared_->targets_stale);
    if (depth_in_use_) depth_in_use_->prepare_depth();
    if (std::exchange(shared_->targets_stale, false))
        has_targets() ? attach_targets() : glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    for (int slot = 0; slot < kColourTargets; ++slot) {
        if (!clears[slot]) continue;
        shared_->lift_masks();
        glClearBufferfv(GL_COLOR, slot, Colour_ToChannels(*clears[slot]).data());
    }
}

void GlDevice::prepare_stages() {
    for (int i = 0; i < kTextureStages; ++i) {
        GlTexture* texture = shared_->textures[i];
        if (texture) texture->resolve();
        if (!std::exchange(shared_->stage_stale[i], false)) continue;
        glActiveTexture(GL_TEXTURE0 + i);
        glBindTexture(GL_TEXTURE_2D, texture ? texture->name() : 0);
        Stage& stage = stages_[i];
        const std::pair wanted{stage.wanted, texture && texture->desc.levels > 1};
        if (std::exchange(stage.configured, wanted) != wanted)
            Gl_ConfigureSampler(stage.sampler, wanted.first, wanted.second, anisotropy_limit_);
    }
}

void GlDevice::prepare_pipeline() {
    if (!std::exchange(shared_->pipeline_stale, false)) return;
    const int width = std::max(viewport_.width, 0), height = std::max(viewport_.height, 0);
    glViewport(viewport_.x, viewport_.y, width, height);
    glScissor(viewport_.x, viewport_.y, width, height);
    const GlTexture* target = shared_->targets[0];
    const bool whole = target && viewport_ == PixelRect{0, 0, target->desc.width, target->desc.height};
    whole ? glDisable(GL_SCISSOR_TEST) : glEnable(GL_SCISSOR_TEST);
    Gl_Apply(blend_);
    Gl_Apply(depth_stencil_);
    Gl_Apply(raster_);
}

void GlDevice::prepare_layout(const GpuDraw& call, GLuint buffer) {
    const bool same =
        buffer == layout_buffer_ && call.stride == layout_stride_ &&
        std::equal(layout_.begin(), layout_.end(), call.attributes.begin(), call.attributes.end());
    if (!std::exchange(shared_->layout_stale, false) && same) return;
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    Gl_SetAttributes(call.attributes, call.stride, layout_.size());
    layout_buffer_ = buffer;
    layout_stride_ = call.stride;
    layout_.assign(call.attributes.begin(), call.attributes.end());
}

// Each batch orphans the storage of the last, so that writing never waits for a draw that still reads it.
void GlDevice::stream(const GpuDraw& call) {
    glBindBuffer(GL_ARRAY_BUFFER, stream_buffer_);
    glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(call.vertex_count) * call.stride, call.vertices,
                 GL_STREAM_DRAW);
}

void GlDevice::draw(const GpuDraw& call) {
    if (!call.buffer) stream(call);
    prepare_stages();  // first, since resolving a texture disturbs the rest
    prepare_targets();
    prepare_pipeline();
    prepare_layout(call, call.buffer ? static_cast<const GlBuffer*>(call.buffer)->name() : stream_buffer_);
    change(program_, call.program, shared_->program_stale);
    if (std::exchange(shared_->program_stale, false))
        glUseProgram(static_cast<const GlProgram*>(program_)->name());

    // A software renderer's threads wait until this one has sorted all it was given. Handing a long list over
    // in slices lets the two work side by side.
    constexpr GLsizei kSliceVertices = 6 * 2048;
    const bool sliced = !capabilities_.hardware && call.primitive == Primitive::TriangleList;
    const auto count = static_cast<GLsizei>(call.vertex_count);
    GLint first = 0;
    for (; sliced && count - first > kSliceVertices; first += kSliceVertices) {
        glDrawArrays(GL_TRIANGLES, first, kSliceVertices);
        glFlush();
    }
    glDrawArrays(Gl_ModeOf(call.primitive), first, count - first);
}

void GlDevice::clear_window(GLbitfield buffers) {
    prepare_targets();
    shared_->lift_masks();
    glClear(buffers);
}

void GlDevice::clear_colour(uint32_t rgba) {
    for (GlTexture* target : shared_->targets) {
        if (target) target->owe_clear(rgba);
    }
    if (has_targets()) return;
    const std::array<float, 4> channels = Colour_ToChannels(rgba);
    glClearColor(channels[0], channels[1], channels[2], channels[3]);
    clear_window(GL_COLOR_BUFFER_BIT);
}

void GlDevice::clear_depth_stencil() {
    if (shared_->depth_source) shared_->depth_source->owe_depth_clear();
    if (!has_targets()) clear_window(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

bool GlDevice::try_copy(GpuTexture& source, GpuTexture& target) {
    const GpuTextureDesc &from = source.desc, &to = target.desc;
    if (from.width != to.width || from.height != to.height || from.format != to.format || to.samples > 0)
        return false;
    static_cast<GlTexture&>(target).owe_copy_of(static_cast<GlTexture&>(source));
    return true;
}

void GlDevice::copy_to_window(GpuTexture& source, bool linear) {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window_, &width, &height);
    GlTexture* pixels = &static_cast<GlTexture&>(source);
    if (auto& copy = shared_->owed_copy; copy && copy->target == pixels) {
        pixels = copy->source;
        copy->shown = true;
    }
    pixels->bind_for_reading();
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
    shared_->targets_stale = true;
    shared_->lift_masks();
    // The one flip: the window's row 0 is at the bottom.
    glBlitFramebuffer(0, 0, source.desc.width, source.desc.height, 0, height, width, 0, GL_COLOR_BUFFER_BIT,
                      linear ? GL_LINEAR : GL_NEAREST);
}

bool GlDevice::present(int swap_interval) {
    if (std::exchange(swap_interval_, swap_interval) != swap_interval) SDL_GL_SetSwapInterval(swap_interval);
    SDL_GL_SwapWindow(window_);
    return take_error() != GL_CONTEXT_LOST;
}

}  // namespace

std::unique_ptr<GpuDevice> Gpu_CreateOpenGL(std::string& error) {
    SDL_Window* window = Window_GetSDL();
    if (SDL_GLContext context = window ? create_context(window) : nullptr)
        return std::make_unique<GlDevice>(window, context);
    error = window ? SDL_GetError() : "there is no window";
    return nullptr;
}

}  // namespace skl
