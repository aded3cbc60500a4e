#include "runtime/platform/gpu/recording_device.h"

#include <algorithm>

#include "runtime/platform/clock.h"

namespace skl {

struct RecordingDevice::Bindings {
    using Constants = std::array<const Bytes*, kConstantSlots>;

    RecordedState state;
    Constants vertex_constants{};
    Constants pixel_constants{};
    size_t texture_bytes = 0;
};

namespace {

using SharedBindings = std::shared_ptr<RecordingDevice::Bindings>;

constexpr uint32_t kOutOfMemory = 0x505;

template <typename Slots>
void unbind(Slots& slots, const void* resource) {
    for (auto& slot : slots) {
        if (slot == resource) slot = nullptr;
    }
}

class RecordedTexture final : public GpuTexture {
public:
    RecordedTexture(const GpuTextureDesc& description, SharedBindings bindings)
        : GpuTexture(description), bindings_(std::move(bindings)) {}
    ~RecordedTexture() override {
        unbind(bindings_->state.targets, this);
        unbind(bindings_->state.textures, this);
        bindings_->texture_bytes -= held_bytes();
    }

    void write(int level, const PixelRect& area, const void* pixels, int row_pixels) override {
        if (level > 0) return;
        const auto* source = static_cast<const uint8_t*>(pixels);
        for_rows(area, row_pixels,
                 [&](uint8_t* row, size_t at, size_t n) { std::memcpy(row, source + at, n); });
    }

    void read(const PixelRect& area, void* pixels, int row_pixels) override {
        auto* out = static_cast<uint8_t*>(pixels);
        for_rows(area, row_pixels, [&](uint8_t* row, size_t at, size_t n) { std::memcpy(out + at, row, n); });
    }

    // Targets are cleared every frame and hardly ever read, so the pixels are only made on demand.
    void clear(uint32_t rgba) {
        pixels_.clear();
        fill_ = desc.format == SurfaceFormat::Rgba8Unorm ? rgba : 0;
    }

private:
    size_t held_bytes() const { return pixels_.capacity() * sizeof fill_; }

    template <typename Copy>
    void for_rows(const PixelRect& area, int row_pixels, Copy copy) {
        const size_t pixel = SurfaceFormat_BytesPerPixel(desc.format);
        const size_t pitch = pixel * desc.width;
        if (pixels_.empty()) {
            bindings_->texture_bytes -= held_bytes();
            pixels_.assign(pitch * desc.height / sizeof fill_ + 1, fill_);
            bindings_->texture_bytes += held_bytes();
        }
        uint8_t* first = reinterpret_cast<uint8_t*>(pixels_.data()) + area.y * pitch + area.x * pixel;
        const size_t other_pitch = pixel * (row_pixels ? row_pixels : area.width);
        for (int y = 0; y < area.height; ++y) copy(first + y * pitch, y * other_pitch, pixel * area.width);
    }

    SharedBindings bindings_;
    std::vector<uint32_t> pixels_;
    uint32_t fill_ = 0;
};

class RecordedBuffer final : public GpuBuffer {
public:
    RecordedBuffer(size_t size, SharedBindings bindings) : bytes(size), bindings_(std::move(bindings)) {}
    ~RecordedBuffer() override {
        unbind(bindings_->vertex_constants, &bytes);
        unbind(bindings_->pixel_constants, &bytes);
    }

    void write(ByteView data) override {
        std::copy_n(data.begin(), std::min(data.size(), bytes.size()), bytes.begin());
    }

    Bytes bytes;

private:
    SharedBindings bindings_;
};

const Bytes& bytes_of(const GpuBuffer& buffer) { return static_cast<const RecordedBuffer&>(buffer).bytes; }

}  // namespace

RecordingDevice::RecordingDevice(size_t draws_kept)
    : capabilities_{.adapter = "Recording device",
                    .vendor = "Skelvane",
                    .max_texture_side = 16384,
                    .multisample_mask = 2 | 4},
      bindings_(std::make_shared<Bindings>()),
      draws_kept_(draws_kept) {}

std::vector<RecordedDraw> RecordingDevice::take_draws() {
    std::vector<RecordedDraw> taken(std::move_iterator(draws_.begin()), std::move_iterator(draws_.end()));
    draws_.clear();
    return taken;
}

const RecordedState& RecordingDevice::state() const { return bindings_->state; }
size_t RecordingDevice::texture_bytes() const { return bindings_->texture_bytes; }

bool RecordingDevice::supports_target_format(SurfaceFormat format) {
    return SurfaceFormat_BytesPerPixel(format) > 0;
}

std::unique_ptr<GpuTexture> RecordingDevice::create_texture(const GpuTextureDesc& desc) {
    if (behaviour.out_of_memory || !desc.fits(capabilities_.max_texture_side)) return nullptr;
    return std::make_unique<RecordedTexture>(desc, bindings_);
}

std::unique_ptr<GpuBuffer> RecordingDevice::create_buffer(size_t size) {
    if (behaviour.out_of_memory) return nullptr;
    return std::make_unique<RecordedBuffer>(size, bindings_);
}

GpuProgramResult RecordingDevice::create_program(const GpuProgramDesc& desc) {
    if (!desc.vertex.source.starts_with("#version")) return {nullptr, ShaderStage::Vertex, "no #version"};
    if (!desc.pixel.source.starts_with("#version")) return {nullptr, ShaderStage::Pixel, "no #version"};
    return {std::make_unique<GpuProgram>(), {}, {}};
}

uint32_t RecordingDevice::last_error() const { return behaviour.out_of_memory ? kOutOfMemory : 0; }

void RecordingDevice::set_targets(const GpuColourTargets& colour, GpuTexture*) {
    bindings_->state.targets = colour;
}

void RecordingDevice::set_viewport(const PixelRect& area) { bindings_->state.viewport = area; }

void RecordingDevice::bind_texture(int stage, GpuTexture* texture) {
    bindings_->state.textures.at(stage) = texture;
}

void RecordingDevice::bind_constants(ShaderStage stage, int slot, const GpuBuffer& buffer) {
    auto& slots = stage == ShaderStage::Vertex ? bindings_->vertex_constants : bindings_->pixel_constants;
    slots.at(slot) = &bytes_of(buffer);
}

void RecordingDevice::set_blend(const GpuBlendState& state) { bindings_->state.blend = state; }

void RecordingDevice::set_depth_stencil(const GpuDepthStencilState& state) {
    bindings_->state.depth_stencil = state;
}

void RecordingDevice::set_raster(const GpuRasterState& state) { bindings_->state.raster = state; }

void RecordingDevice::set_sampler(int stage, const GpuSamplerState& state) {
    bindings_->state.samplers.at(stage) = state;
}

void RecordingDevice::clear_colour(uint32_t rgba) {
    ++counts.clears;
    for (GpuTexture* target : bindings_->state.targets) {
        if (target) static_cast<RecordedTexture*>(target)->clear(rgba);
    }
}

void RecordingDevice::draw(const GpuDraw& call) {
    ++counts.draws;
    counts.vertices += call.vertex_count;
    if (draws_kept_ == 0) return;
    if (draws_.size() == draws_kept_) draws_.pop_front();

    RecordedDraw& record = draws_.emplace_back();
    static_cast<RecordedState&>(record) = bindings_->state;
    record.program = call.program;
    record.primitive = call.primitive;
    record.vertex_count = call.vertex_count;
    record.stride = call.stride;
    const auto* first =
        call.buffer ? bytes_of(*call.buffer).data() : static_cast<const uint8_t*>(call.vertices);
    record.data.assign(first, first + static_cast<size_t>(call.vertex_count) * call.stride);
    for (int slot = 0; slot < kConstantSlots; ++slot) {
        if (const Bytes* bound = bindings_->vertex_constants[slot]) record.vertex_constants[slot] = *bound;
        if (const Bytes* bound = bindings_->pixel_constants[slot]) record.pixel_constants[slot] = *bound;
    }
}

bool RecordingDevice::present(int interval) {
    ++counts.presents;
    swap_interval = interval;
    if (const int64_t period = behaviour.blank_period_us; interval > 0 && period > 0)
        Timing_Sleep(period - Timing_GetMicroseconds() % period, false);
    return !behaviour.lost;
}

bool RecordingDevice::wait_for_vertical_blank() {
    Timing_Sleep(behaviour.vertical_blank_wait_us, false);
    return behaviour.has_vertical_blank;
}

std::unique_ptr<GpuDevice> Gpu_CreateHeadless(std::string&) { return std::make_unique<RecordingDevice>(); }

}  // namespace skl
