// The GPU back end that draws nothing. It serves runs without a display, and tells tests what was drawn.
//
// Textures keep what was written or cleared into them, so that it can be read back.
#pragma once

#include <deque>

#include "runtime/platform/gpu/gpu.h"

namespace skl {

// Textures are only for comparison: they may be gone by now.
struct RecordedState {
    GpuColourTargets targets{};
    PixelRect viewport;
    std::array<const GpuTexture*, kTextureStages> textures{};
    std::array<GpuSamplerState, kTextureStages> samplers{};
    GpuBlendState blend;
    GpuDepthStencilState depth_stencil;
    GpuRasterState raster;
};

struct RecordedDraw : RecordedState {
    const GpuProgram* program = nullptr;
    Primitive primitive = Primitive::TriangleList;
    int vertex_count = 0;
    int stride = 0;
    Bytes data;
    std::array<Bytes, kConstantSlots> vertex_constants;
    std::array<Bytes, kConstantSlots> pixel_constants;

    template <typename Vertex>
    std::vector<Vertex> vertices() const {
        std::vector<Vertex> all(data.size() / sizeof(Vertex));
        if (!all.empty())
            std::memcpy(static_cast<void*>(all.data()), data.data(), all.size() * sizeof(Vertex));
        return all;
    }
};

class RecordingDevice final : public GpuDevice {
public:
    // Only the latest `draws_kept` draws are remembered; with 0 they are only counted.
    explicit RecordingDevice(size_t draws_kept = 0);

    std::vector<RecordedDraw> take_draws();
    const RecordedState& state() const;
    // Memory that a real device would hold.
    size_t texture_bytes() const;

    struct Counts {
        int64_t draws = 0;
        int64_t vertices = 0;
        int64_t clears = 0;
        int64_t presents = 0;
    } counts;
    int swap_interval = 0;  // of the last present

    // How the device behaves; for tests of failures and of timing.
    struct Behaviour {
        bool out_of_memory = false;
        bool lost = false;
        bool has_vertical_blank = true;
        int64_t vertical_blank_wait_us = 0;
        int64_t blank_period_us = 0;  // a synchronised swap waits for the next blank
    } behaviour;

    const GpuCapabilities& capabilities() const override { return capabilities_; }
    bool supports_target_format(SurfaceFormat format) override;
    std::unique_ptr<GpuTexture> create_texture(const GpuTextureDesc& desc) override;
    std::unique_ptr<GpuBuffer> create_buffer(size_t size) override;
    // Accepts any stage that starts with a #version line.
    GpuProgramResult create_program(const GpuProgramDesc& desc) override;
    uint32_t last_error() const override;
    void set_targets(const GpuColourTargets& colour, GpuTexture* depth_source) override;
    void set_viewport(const PixelRect& area) override;
    void bind_texture(int stage, GpuTexture* texture) override;
    void bind_constants(ShaderStage stage, int slot, const GpuBuffer& buffer) override;
    void set_blend(const GpuBlendState& state) override;
    void set_depth_stencil(const GpuDepthStencilState& state) override;
    void set_raster(const GpuRasterState& state) override;
    void set_sampler(int stage, const GpuSamplerState& state) override;
    void clear_colour(uint32_t rgba) override;
    void clear_depth_stencil() override {}
    void draw(const GpuDraw& call) override;
    bool try_copy(GpuTexture&, GpuTexture&) override { return false; }
    void copy_to_window(GpuTexture&, bool) override {}
    bool present(int interval) override;
    bool wait_for_vertical_blank() override;

    struct Bindings;

private:
    GpuCapabilities capabilities_;
    std::shared_ptr<Bindings> bindings_;  // shared with the resources, which unbind themselves
    size_t draws_kept_;
    std::deque<RecordedDraw> draws_;
};

}  // namespace skl
