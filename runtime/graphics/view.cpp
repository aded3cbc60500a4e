#include "runtime/graphics/view.h"

#include <algorithm>
#include <cmath>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/device_state.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/transforms.h"

namespace skl {
namespace {

constexpr float kUnturnedBelow = 0.001f;  // degrees
constexpr float kCullMargin = 0.999f;

void draw_clip_space_quad(uint32_t colour) {
    auto* corner = VertexBuilder_Alloc<ColourVertex>(Primitive::TriangleStrip, nullptr, 4);
    for (const float x : {-1.0f, 1.0f}) {
        for (const float y : {-1.0f, 1.0f}) *corner++ = {x, y, 1, colour};
    }
    VertexBuilder_Flush();
}

// The built-in shaders write only the first target, so several take turns in its place.
void cover_targets(const std::vector<PlatformTexture*>& targets, uint32_t colour) {
    if (targets.size() < 2 || !GR_D3D_PushTargets()) return draw_clip_space_quad(colour);
    for (int slot = 1; slot < kColourTargets; ++slot) GR_D3D_SetRenderTarget(slot, nullptr);
    for (PlatformTexture* target : targets) {
        GR_D3D_SetRenderTarget(0, target);
        draw_clip_space_quad(colour);
    }
    GR_D3D_PopTargets();
}

void clear_by_drawing(const std::vector<PlatformTexture*>& targets, uint32_t colour, int flags) {
    using enum RenderState;
    const SavedMatrices matrices;
    Graphics_SetIdentityMatrices();
    CShader* const shader = Shader_Current();
    Shader_Select(nullptr);

    DeviceState_Save();
    for (const RenderState off : {RenderState::CullMode, AlphaTestEnable, BlendEnable, FogEnable})
        DeviceState_SetRenderState(off, 0);
    DeviceState_SetRenderState(ColourWriteEnable, flags & kClearColour ? kAllColourChannels : 0);
    DeviceState_SetRenderState(ZTestEnable, flags & kClearDepthStencil);
    DeviceState_SetRenderState(ZWriteEnable, true);
    DeviceState_SetRenderState(ZFunc, static_cast<int>(Comparison::Always));
    cover_targets(targets, colour);
    DeviceState_Restore();

    Shader_Select(shader);
}

}  // namespace

void Graphics_SetDepth(float depth) { g_View.depth = std::clamp(depth, -kMaxDrawDepth, kMaxDrawDepth); }

void Graphics_SetScreenSize(int width, int height) {
    const PixelSize size{std::min(width, Graphics_GetWindowWidth()),
                         std::min(height, Graphics_GetWindowHeight())};
    if (size == g_View.screen) return;
    g_View.screen = size;
    Graphics_ShowPixels(size);
}

void Graphics_ShowPixels(PixelSize size) {
    Graphics_SetViewport({0, 0, size.width, size.height});
    Graphics_SetViewArea({0, 0, static_cast<float>(size.width), static_cast<float>(size.height)});
}

void Graphics_SetViewport(const PixelRect& area) {
    if (!Graphics_Device()) return;
    VertexBuilder_Flush();
    g_View.viewport = area;
    GR_D3D_SetViewport(area);
}

void GR_D3D_SetViewport(const PixelRect& area) {
    g_View.device_viewport = area;
    if (GpuDevice* device = Graphics_Device()) device->set_viewport(area);
}

Matrix Graphics_OrthoProjection(float width, float height) {
    return Matrix_BuildOrtho(width, -height, 0, 2 * kMaxDrawDepth);
}

void Graphics_SetView2D(const ViewArea& area) {
    const float x = area.x + area.width * 0.5f, y = area.y + area.height * 0.5f;
    const float turn = -area.angle * kRadiansPerDegreeF;
    const Matrix view =
        Matrix_BuildLookAt({x, y, -kMaxDrawDepth}, {x, y, 0}, {std::sin(turn), std::cos(turn), 0});
    const Matrix projection = Graphics_OrthoProjection(area.width, area.height);
    Graphics_SetMatrices(nullptr, &view, &projection);
}

void Graphics_UpdateViewBounds(const ViewArea& area) {
    const auto [x, y, width, height, angle] = area;
    if (std::abs(angle) < kUnturnedBelow) {
        g_View.bounds = {x - kCullMargin, y - kCullMargin, x + width + kCullMargin, y + height + kCullMargin};
        return;
    }
    const float cosine = std::abs(std::cos(angle * kRadiansPerDegreeF));
    const float sine = std::abs(std::sin(angle * kRadiansPerDegreeF));
    const float across = cosine * width + sine * height, down = sine * width + cosine * height;
    g_View.bounds = {(width - across) * 0.5f + x, (height - down) * 0.5f + y, (across + width) * 0.5f + x,
                     (down + height) * 0.5f + y};
}

void Graphics_SetViewArea(const ViewArea& area) {
    g_View.area = area;
    Graphics_UpdateViewBounds(area);
    Graphics_SetView2D(area);
}

void GR_D3D_Clear(uint32_t colour, int flags) {
    GpuDevice* device = Graphics_Device();
    if (!device || flags == 0) return;
    VertexBuilder_Flush();
    GR_D3D_ApplyRenderTargets();  // a flushed target returns to the device here

    std::vector<PlatformTexture*> targets;
    for (int slot = 0; slot < kColourTargets; ++slot) {
        PlatformTexture* target = GR_D3D_GetRenderTarget(slot);
        if (target && target->on_device()) targets.push_back(target);
    }
    const PixelSize size =
        targets.empty() ? g_Display.back_buffer : PixelSize{targets[0]->width, targets[0]->height};
    if (g_View.device_viewport != PixelRect{0, 0, size.width, size.height})
        return clear_by_drawing(targets, colour, flags);
    if (flags & kClearColour) device->clear_colour(colour);
    if (flags & kClearDepthStencil) device->clear_depth_stencil();
}

}  // namespace skl
