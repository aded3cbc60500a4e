#include "runtime/graphics/effects/filter_host.h"

#include "runtime/base/scope.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/effects/temp_surfaces.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/graphics/textures/bindings.h"
#include "runtime/graphics/transforms.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr NativeClass kFilterHostClass{"FilterHost", "FilterHostPrototype", {}};

template <void (FilterHost::*kMethod)()>
RValue method() {
    return JS_NewNativeFunction([](RValue&, ZVObjectBase* self, ZVObjectBase*, const Args&) {
        if (auto* host = dynamic_cast<FilterHost*>(self)) (host->*kMethod)();
    });
}

std::optional<SavedView> active_camera() { return g_SurfaceViewHooks.save_active_camera(); }

ViewArea camera_area() { return active_camera().value_or(SavedView{}).area; }

// The states for copying pixels, until the end of the scope.
class [[nodiscard]] FilterPass {
public:
    FilterPass() {
        using enum RenderState;
        for (const RenderState off : {ZTestEnable, ZWriteEnable, BlendEnable, RenderState::CullMode})
            g_RenderStates.SetRenderState(off, 0);
        g_RenderStates.SetRenderState(ColourWriteEnable, kAllColourChannels);
    }
    ~FilterPass() {
        // One that did not compile has been reported already.
        Shader_Select(shader_ && shader_->error ? nullptr : shader_);
    }

private:
    CShader* shader_ = Shader_Current();
    SavedMatrices matrices_;
    SavedRenderStates states_;
    ScopedValue<float> depth_{g_View.depth, 0};
};

PixelRect whole_of(int surface) {
    return {0, 0, GR_Surface_GetWidth(surface), GR_Surface_GetHeight(surface)};
}

PixelRect common_part(const PixelRect& a, const PixelRect& b) {
    const int x = std::max(a.x, b.x), y = std::max(a.y, b.y);
    return {x, y, std::min(a.x + a.width, b.x + b.width) - x, std::min(a.y + a.height, b.y + b.height) - y};
}

// Draws a part of the surface to where the viewport would have it if it showed all of the surface.
void show_part(int surface, const PixelRect& part) {
    const float x = 2.0f / GR_Surface_GetWidth(surface), y = -2.0f / GR_Surface_GetHeight(surface);
    Graphics_SetIdentityMatrices();
    GR_Surface_DrawPart(surface, part.x, part.y, part.width, part.height, part.x * x - 1, part.y * y + 1, x,
                        y, kColourWhite, 1);
    VertexBuilder_Flush();
}

void set_size_uniforms(int dimensions, int texel_size, float width, float height) {
    Shader_SetUniformFloats(dimensions, std::array{width, height});
    Shader_SetUniformFloats(texel_size, std::array{width > 0 ? 1 / width : 0, height > 0 ? 1 / height : 0});
}

template <typename Number, typename Convert>
void set_numbers(int uniform, const RValue& value, Convert convert) {
    std::vector<Number> numbers;
    // Copies: converting one may change the array.
    for (const RValue& item : value.is_array() ? value.array()->items : std::vector{value})
        numbers.push_back(static_cast<Number>(convert(item)));
    Shader_SetUniformArray(uniform, numbers);
}

void bind_sampler(const EffectParameter& parameter, int stage, PlatformTexture* texture) {
    if (texture) GR_D3D_SetTexture(stage, texture);
    for (const SamplerState address : {SamplerState::AddressU, SamplerState::AddressV})
        g_RenderStates.SetSamplerState(stage, address, parameter.repeat ? kAddressWrap : kAddressClamp);
    for (const SamplerState filter : {SamplerState::MagFilter, SamplerState::MinFilter})
        g_RenderStates.SetSamplerState(stage, filter, parameter.filter ? kFilterLinear : kFilterPoint);
}

}  // namespace

FilterHost::FilterHost(CShader& shader, const EffectDefinition& definition)
    : ZVObjectBase(kFilterHostKind), shader_(shader), definition_(definition) {
    SetupPrototype(kFilterHostClass);
    SetMember("cleanup", method<&FilterHost::Cleanup>());
    SetMember(kDisposeMember, method<&FilterHost::Cleanup>());
    SetMember("step", method<&FilterHost::Step>());
    SetMember("layer_begin", method<&FilterHost::LayerBegin>());
    SetMember("layer_end", method<&FilterHost::LayerEnd>());
    SetMember("room_start", method<&FilterHost::RoomStart>());
    SetMember("room_end", method<&FilterHost::RoomEnd>());

    for (const EffectParameter& parameter : definition.parameters) {
        const std::string& name = parameter.name;
        if (parameter.type == EffectParameterType::Sampler) {
            slots_.push_back({Shader_GetSamplerIndex(shader, name),
                              Shader_GetUniform(shader, name + "Dimensions"),
                              Shader_GetUniform(shader, name + "TexelSize")});
        } else {
            slots_.push_back({Shader_GetUniform(shader, name)});
        }
    }
}

void FilterHost::Step() {
    const int64_t now = Timing_GetMicroseconds();
    if (!start_time_) start_time_ = now;
    elapsed_ = now - *start_time_;
}

void FilterHost::RoomEnd() { GR_Surface_Free(std::exchange(captured_, kNoSurface)); }

void FilterHost::LayerBegin() {
    if (!g_EffectHooks.in_draw_event() || !Effects_AffectsSingleLayer(*this)) return;
    const int target = GR_Surface_GetTarget();
    const PixelSize size = target == kNoSurface
                               ? g_Display.back_buffer
                               : PixelSize{GR_Surface_GetWidth(target), GR_Surface_GetHeight(target)};
    std::optional<SavedView> camera = active_camera();
    const int surface = TempSurface_Acquire(size.width, size.height);
    if (PlatformTexture* texture = GR_Surface_GetPlatformTexture(surface)) texture->collects_coverage = true;
    if (!GR_Surface_SetTarget(0, surface)) return TempSurface_Release(surface);
    captured_ = surface;
    GR_D3D_Clear(0);

    if (camera) {
        // The surface's own camera takes over the view; the layer's must not become the active one.
        camera->camera_id = SavedView::kDestroyedCamera;
        g_SurfaceViewHooks.restore_camera(*camera);
    }
    outer_states_ = g_RenderStates.GetStates();
}

void FilterHost::LayerEnd() {
    const int target = GR_Surface_GetTarget();
    if (!g_EffectHooks.in_draw_event() || target == kNoSurface) return;
    captured_ == kNoSurface ? FilterTarget(target) : CompositeCaptured();
}

void FilterHost::FilterTarget(int target) {
    // The rest of the target belongs to other views, and has been filtered with them.
    const PixelRect port = g_View.viewport, whole = whole_of(target);
    const PixelRect part = common_part(port, whole);
    if (part.width <= 0 || part.height <= 0) return;
    const int copy = TempSurface_Acquire(whole.width, whole.height);
    const ScopeExit release([&] { TempSurface_Release(copy); });
    const ViewArea camera = camera_area();
    const FilterPass pass;
    if (!GR_Surface_SetTarget(0, copy)) return;
    UseShader(target, camera, false);
    show_part(target, part);
    GR_Surface_ResetTarget();

    Shader_Select(nullptr);
    Graphics_SetViewport(whole);
    show_part(copy, part);
    Graphics_SetViewport(port);
}

void FilterHost::CompositeCaptured() {
    const int layer = std::exchange(captured_, kNoSurface);
    const ScopeExit release([&] { TempSurface_Release(layer); });
    g_RenderStates.SetStates(outer_states_);
    GR_Surface_ResetTarget();

    const FilterPass pass;
    UseShader(layer, camera_area(), true);
    g_RenderStates.SetRenderState(RenderState::BlendEnable, true);
    g_RenderStates.SetRenderState(RenderState::SeparateAlphaEnable, false);
    g_RenderStates.SetRenderState(RenderState::SrcBlend, BlendFactor::One);
    g_RenderStates.SetRenderState(RenderState::DestBlend, BlendFactor::InvSrcAlpha);
    show_part(layer, whole_of(layer));
}

void FilterHost::UseShader(int source, const ViewArea& camera, bool premultiply) {
    Shader_SetPending(&shader_);
    Shader_ApplyPending();

    const auto uniform = [&](const char* name) { return Shader_GetUniform(shader_, name); };
    for (const char* time : {"sk_vTime", "sk_pTime"})
        Shader_SetUniformFloats(uniform(time), std::array{static_cast<float>(elapsed_ / 1e6)});
    set_size_uniforms(uniform("sk_pSurfaceDimensions"), uniform("sk_pSurfaceTexelSize"),
                      GR_Surface_GetWidth(source), GR_Surface_GetHeight(source));
    Shader_SetUniformFloats(uniform("sk_pCamOffset"), std::array{camera.x, camera.y});
    Shader_SetUniformFloats(uniform("sk_pPreMultiplyAlpha"), std::array{premultiply ? 1.0f : 0.0f});

    for (size_t i = 0; i < slots_.size(); ++i) {
        const EffectParameter& parameter = definition_.parameters[i];
        if (HasMember(parameter.name)) SetParameter(parameter, slots_[i], GetMember(parameter.name));
    }
}

void FilterHost::SetParameter(const EffectParameter& parameter, const ParameterSlots& slots,
                              const RValue& value) {
    using enum EffectParameterType;
    if (parameter.type == Float) return set_numbers<float>(slots.value, value, RValue_ToReal);
    if (parameter.type == Int || parameter.type == Bool)
        return set_numbers<int32_t>(slots.value, value, RValue_ToInt32);
    if (parameter.type != Sampler || value.is_array()) return;
    if (const std::optional<EffectSampler> sprite = g_EffectHooks.sprite_sampler(RValue_ToInt32(value))) {
        bind_sampler(parameter, slots.value, sprite->texture);
        set_size_uniforms(slots.dimensions, slots.texel_size, sprite->width, sprite->height);
    }
}

}  // namespace skl
