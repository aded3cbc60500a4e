// OpenGL textures and buffers.
#include "runtime/platform/gpu/gl_resources.h"

#include <algorithm>
#include <utility>

#include "runtime/base/colour.h"

namespace skl {
namespace {

constexpr GLenum kScratchUnit = GL_TEXTURE0 + kTextureStages;

void blit_in_place(const PixelRect& area) {
    const int right = area.x + area.width, bottom = area.y + area.height;
    glBlitFramebuffer(area.x, area.y, right, bottom, area.x, area.y, right, bottom, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
}

}  // namespace

void GlShared::lift_masks() {
    glDisable(GL_SCISSOR_TEST);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDepthMask(GL_TRUE);
    glStencilMask(0xFF);
    pipeline_stale = true;
}

void GlShared::begin_transfer() {
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, scratch_draw_framebuffer);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
    targets_stale = true;
    lift_masks();
}

GlFormat Gl_FormatOf(SurfaceFormat format) {
    switch (format) {
        case SurfaceFormat::R16Float: return {GL_R16F, GL_RED, GL_HALF_FLOAT};
        case SurfaceFormat::R32Float: return {GL_R32F, GL_RED, GL_FLOAT};
        case SurfaceFormat::Rgba4Unorm: return {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV};
        case SurfaceFormat::R8Unorm: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE};
        case SurfaceFormat::Rg8Unorm: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE};
        case SurfaceFormat::Rgba16Float: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT};
        case SurfaceFormat::Rgba32Float: return {GL_RGBA32F, GL_RGBA, GL_FLOAT};
        default: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE};
    }
}

GlTexture::GlTexture(const GpuTextureDesc& description, GlSharedPtr shared)
    : GpuTexture(description), shared_(std::move(shared)) {
    const GlFormat format = Gl_FormatOf(desc.format);
    glGenTextures(1, &texture_);
    bind_to_scratch_unit();
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAX_LEVEL, desc.levels - 1);
    for (int level = 0; level < desc.levels; ++level) {
        glTexImage2D(GL_TEXTURE_2D, level, format.internal, std::max(desc.width >> level, 1),
                     std::max(desc.height >> level, 1), 0, format.channels, format.type, nullptr);
    }
    if (!desc.render_target) return;

    if (desc.samples > 0) multisampled_colour_ = create_renderbuffer(format.internal);
    owe_clear(0);
    owe_depth_clear();
}

GlTexture::~GlTexture() {
    if (!shared_->context_alive) return;
    forget_owed_colour();
    GlTexture* const none = nullptr;
    std::replace(shared_->targets.begin(), shared_->targets.end(), this, none);
    std::replace(shared_->textures.begin(), shared_->textures.end(), this, none);
    if (shared_->depth_source == this) shared_->depth_source = nullptr;
    shared_->targets_stale |= desc.render_target;
    glDeleteTextures(1, &texture_);
    glDeleteRenderbuffers(1, &multisampled_colour_);
    glDeleteRenderbuffers(1, &depth_stencil_);
}

GLuint GlTexture::create_renderbuffer(GLenum format) const {
    GLuint buffer = 0;
    glGenRenderbuffers(1, &buffer);
    glBindRenderbuffer(GL_RENDERBUFFER, buffer);
    glRenderbufferStorageMultisample(GL_RENDERBUFFER, desc.samples, format, desc.width, desc.height);
    return buffer;
}

void GlTexture::bind_to_scratch_unit() const {
    glActiveTexture(kScratchUnit);
    glBindTexture(GL_TEXTURE_2D, texture_);
}

void GlTexture::bind_for_drawing() {
    shared_->begin_transfer();
    attach_colour(0);
}

void GlTexture::bind_for_reading() {
    resolve();
    glBindFramebuffer(GL_READ_FRAMEBUFFER, shared_->scratch_read_framebuffer);
    glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0);
}

bool GlTexture::is_drawable() {
    bind_for_drawing();
    return glCheckFramebufferStatus(GL_DRAW_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
}

void GlTexture::attach_colour(int slot) const {
    const GLenum point = GL_COLOR_ATTACHMENT0 + slot;
    if (multisampled_colour_)
        glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, point, GL_RENDERBUFFER, multisampled_colour_);
    else
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, point, GL_TEXTURE_2D, texture_, 0);
}

// Few draws test the depth, so it is made on demand.
void GlTexture::attach_depth() {
    if (desc.depth_buffer && !depth_stencil_) depth_stencil_ = create_renderbuffer(GL_DEPTH24_STENCIL8);
    glFramebufferRenderbuffer(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_RENDERBUFFER,
                              depth_stencil_);
}

// This texture is about to change, so a copy of it cannot wait any longer.
void GlTexture::release_copy_target() {
    std::optional<GlShared::Copy>& copy = shared_->owed_copy;
    if (!copy || copy->source != this) return;
    copy->shown ? copy.reset() : copy->target->settle_colour();
}

void GlTexture::forget_owed_colour() {
    release_copy_target();
    if (is_copy_target()) shared_->owed_copy.reset();
    owed_clear_.reset();
}

void GlTexture::owe_clear(uint32_t rgba) {
    forget_owed_colour();
    owed_clear_ = rgba;
}

void GlTexture::owe_copy_of(GlTexture& source) {
    forget_owed_colour();
    if (shared_->owed_copy) shared_->owed_copy->target->settle_colour();
    shared_->owed_copy = {&source, this};
}

void GlTexture::settle_colour() {
    if (is_copy_target()) {
        std::exchange(shared_->owed_copy, std::nullopt)->source->bind_for_reading();
        bind_for_drawing();
        blit_in_place({0, 0, desc.width, desc.height});
    } else if (owed_clear_) {
        bind_for_drawing();
        glClearBufferfv(GL_COLOR, 0, Colour_ToChannels(*owed_clear_).data());
        owed_clear_.reset();
        unresolved_ = multisampled_colour_ != 0;
    }
}

std::optional<uint32_t> GlTexture::prepare_for_drawing() {
    release_copy_target();
    if (is_copy_target()) settle_colour();
    unresolved_ = multisampled_colour_ != 0;
    return std::exchange(owed_clear_, std::nullopt);
}

void GlTexture::prepare_depth() {
    if (!std::exchange(owes_depth_clear_, false)) return;
    bind_for_drawing();
    attach_depth();
    glClear(GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
}

void GlTexture::resolve() {
    settle_colour();
    if (!std::exchange(unresolved_, false)) return;
    shared_->begin_transfer();
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture_, 0);
    glBindFramebuffer(GL_READ_FRAMEBUFFER, shared_->scratch_read_framebuffer);
    glFramebufferRenderbuffer(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER,
                              multisampled_colour_);
    blit_in_place({0, 0, desc.width, desc.height});
}

// Otherwise the next resolve would undo a write.
void GlTexture::spread_to_samples(const PixelRect& area) {
    bind_for_reading();
    bind_for_drawing();
    blit_in_place(area);
}

void GlTexture::write(int level, const PixelRect& area, const void* pixels, int row_pixels) {
    const GlFormat format = Gl_FormatOf(desc.format);
    release_copy_target();
    resolve();
    bind_to_scratch_unit();
    glPixelStorei(GL_UNPACK_ROW_LENGTH, row_pixels);
    glTexSubImage2D(GL_TEXTURE_2D, level, area.x, area.y, area.width, area.height, format.channels,
                    format.type, pixels);
    if (multisampled_colour_) spread_to_samples(area);
}

void GlTexture::read(const PixelRect& area, void* pixels, int row_pixels) {
    const GlFormat format = Gl_FormatOf(desc.format);
    bind_for_reading();
    glPixelStorei(GL_PACK_ROW_LENGTH, row_pixels);
    glFinish();  // Mesa's software renderer now and then reads what was there before the last draws
    glReadPixels(area.x, area.y, area.width, area.height, format.channels, format.type, pixels);
}

GlBuffer::GlBuffer(size_t size, GlSharedPtr shared) : shared_(std::move(shared)), size_(size) {
    glGenBuffers(1, &buffer_);
    glBindBuffer(GL_COPY_WRITE_BUFFER, buffer_);
    glBufferData(GL_COPY_WRITE_BUFFER, size, nullptr, GL_DYNAMIC_DRAW);
}

GlBuffer::~GlBuffer() {
    if (!shared_->context_alive) return;
    glDeleteBuffers(1, &buffer_);
    shared_->layout_stale = true;
}

void GlBuffer::write(ByteView data) {
    glBindBuffer(GL_COPY_WRITE_BUFFER, buffer_);
    glBufferSubData(GL_COPY_WRITE_BUFFER, 0, std::min(data.size(), size_), data.data());
}

}  // namespace skl
