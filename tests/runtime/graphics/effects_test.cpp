#include "runtime/data/container.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/graphics/transforms.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/event_test.h"
#include "tests/support/graphics_test.h"
#include "tools/pack/writer/shaders.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

const pack::Shader kTintShader{"tint_shader", R"(#version 330 core
uniform sampler2D sk_BaseTexture;
uniform sampler2D grain;
uniform vec2 grainDimensions;
uniform vec4 factor;
in vec2 texcoord;
out vec4 pixel;

void main() {
    pixel = texture(sk_BaseTexture, texcoord) * factor;
    if (grainDimensions.x == 3.0) pixel *= texture(grain, vec2(0));
}
)"};

const pack::Effect kTint{"tint", R"({"name": "tint", "type": "filter", "parameters": [
    {"name": "factor", "type": "float", "elements": 4, "defaults": [1, 0.5]},
    {"name": "on", "type": "bool", "elements": 1, "default": true},
    {"name": "grain", "type": "sampler", "elements": 1, "defaults": [], "options": "filter|repeat"},
    7,
    {"name": "huge", "type": "int", "elements": 65536, "arraysize": 65536, "defaults": []},
    {"name": "negative", "type": "int", "elements": -1, "defaults": []}]})"};

template <typename Base>
struct WithTint : Base {
    WithTint() {
        pack::ImageWriter out;
        pack::write_shaders(out, {kTintShader});
        pack::write_effects(out, {kTint});
        const Bytes file = out.finish();
        Container(file).read("SHDR", Shader_LoadChunk);
        Container(file).read("FEDS", Effects_LoadChunk);
        g_EffectHooks = {};
        g_EffectHooks.in_draw_event = [] { return true; };
        tint = call("fx_create", "tint");
        GR_Surface_SetTarget(0, target);
    }
    ~WithTint() override { g_EffectHooks = {}; }

    void run(const char* method) { Effects_CallFilterMethod(*Effects_GetFilterHost(tint), method); }

    RValue tint;
    const int target = GR_Surface_Create(2, 2);
};

using Effects = WithTint<RecordingTest>;

struct FilterPixels : WithTint<PixelTest> {
    // White, with a red top-left pixel drawn as the layer, which also half covers the bottom-left with blue.
    std::vector<uint32_t> filter_scene() {
        GR_D3D_Clear(kOpaqueWhite);
        run("layer_begin");
        draw_quad({0, 0, 1, 1}, kOpaqueRed);
        draw_quad({0, 1, 1, 2}, 0x80FF0000);
        run("layer_end");
        return GR_Surface_Screenshot_Part(target, {0, 0, 2, 2})->pixels;
    }
};

TEST_F(Effects, ParametersStartFromTheirDefaults) {
    const std::string malformed = "Malformed parameter in filter/effect tint\n";
    EXPECT_EQ(take_console(), malformed + malformed + malformed);
    call("fx_set_parameter", tint, "unknown", 1);
    expect_results({{"fx_get_name", {tint}, "tint"},
                    {"fx_get_single_layer", {tint}, kFalse},
                    {"fx_get_parameter_names", {tint}, array_of("factor", "on", "grain")},
                    {"fx_get_parameter", {tint, "factor"}, array_of(1, 0.5, 0, 0)},
                    {"fx_get_parameter", {tint, "on"}, RValue::int32(1)},
                    {"fx_get_parameter", {tint, "grain"}, RValue::int32(-1)},
                    {"fx_get_parameter", {tint, "unknown"}, kUndefined},
                    {"fx_create", {"no_such_shader"}, -1},
                    {"fx_create", {"effect_without_script"}, -1}});

    const Rooted kept = tint;
    GC_CollectAll();
    const RValue all = call("fx_get_parameters", tint);
    all.object()->SetMember("on", 0);
    call("fx_set_parameters", tint, all);
    EXPECT_EQ(call("fx_get_parameter", tint, "on"), 0);
}

TEST_F(Effects, AGlobalVariableMayDefineAScriptedEffect) {
    int steps = 0;
    define("skl_Script_rain", [&](ZVObjectBase* self, ZVObjectBase*, const Args&) {
        self->SetMember("step", method([&](const Args&) { return ++steps; }));
        return kUndefined;
    });
    GlobalObject().SetMember("weather_info", R"({"name": "rain", "type": "effect"})");
    GlobalObject().SetMember("broken_info", "{");
    expect_errors({{"fx_create", {"broken"}, "JSON parse error"}});
    EffectInstance* rain = Effects_CreateInstance("weather");
    ASSERT_TRUE(rain);
    EXPECT_THAT(take_console(), HasSubstr("Info string found for filter/effect \"weather\":\n"));

    rain->Step();
    rain->Step();
    Effects_EndStep();
    rain->Step();
    EXPECT_EQ(steps, 2);
}

TEST_F(Effects, AScriptedEffectThatIsDroppedIsCleanedUpOnce) {
    int cleanups = 0;
    define("skl_Script_rain", [&](ZVObjectBase* self, ZVObjectBase*, const Args&) {
        self->SetMember("cleanup", method([&](const Args&) { return ++cleanups; }));
        return kUndefined;
    });
    GlobalObject().SetMember("weather_info", R"({"name": "rain", "type": "effect"})");
    Rooted rain(call("fx_create", "weather"));
    for (const int expected : {0, 1, 1}) {
        GC_CollectAll();
        Effects_EndStep();
        EXPECT_EQ(cleanups, expected);
        rain = kUndefined;
    }
}

TEST_F(Effects, APassLeavesNoTraceAndItsSurfaceIsSharedUntilIdle) {
    Graphics_SetDepth(5);
    const Matrices before = Graphics_GetMatrices();
    run("layer_end");
    run("layer_end");
    EXPECT_EQ(take_draws().size(), 4u);
    EXPECT_EQ(Graphics_GetMatrices(), before);
    EXPECT_EQ(g_View.depth, 5);
    EXPECT_EQ(GR_Surface_StackDepth(), 1);
    expect_results({{"gpu_get_blendenable", {}, 1}, {"shader_current", {}, -1}});

    for (const int surfaces : {2, 2, 1}) {
        Effects_EndStep();
        EXPECT_EQ(GR_Surface_Count(), surfaces);
    }
}

TEST_F(FilterPixels, AFilterReplacesAllThatWasDrawn) {
    call("fx_set_parameter", tint, "factor", 0.5, 1, 1, 1);
    EXPECT_THAT(filter_scene(), ElementsAre(IsColour(0xFF000080), IsColour(0xFFFFFF80), IsColour(0xBFFF7F40),
                                            IsColour(0xFFFFFF80)));
}

TEST_F(FilterPixels, ASingleLayerIsFilteredAloneAndMaySampleASprite) {
    g_EffectHooks.sprite_sampler = [](int slot) {
        return std::optional(EffectSampler{GR_Texture_GetSlot(slot)->texture, 3, 1});
    };
    call("fx_set_single_layer", tint, true);
    EXPECT_EQ(call("fx_get_single_layer", tint), kTrue);
    call("fx_set_parameter", tint, "factor", 1, 1, 1, 1);
    call("fx_set_parameter", tint, "grain", GR_Texture_CreateFromBitmap(TBitmap(1, 1, 0xFFFFFF80)));
    EXPECT_THAT(filter_scene(),
                ElementsAre(IsColour(0xFF000080), kOpaqueWhite, IsColour(0xBFFF7F7F), kOpaqueWhite));
}

TEST_F(FilterPixels, ALayerOfItsOwnLooksLikeOneDrawnAtOnce) {
    call("fx_set_parameter", tint, "factor", 1, 1, 1, 1);
    const auto scene = [&](bool alone) {
        call("fx_set_single_layer", tint, alone);
        GR_D3D_Clear(0xFF604020);
        run("layer_begin");
        draw_quad({0, 0, 2, 1}, 0x80FF8000);
        Graphics_SetBlendMode(BlendMode::Add);
        draw_quad({1, 0, 2, 2}, 0xC0204060);
        Graphics_SetBlendMode(BlendMode::Normal);
        draw_quad({0, 0, 2, 2}, 0x40FFFFFF);
        run("layer_end");
        return GR_Surface_Screenshot_Part(target, {0, 0, 2, 2})->pixels;
    };
    const std::vector<uint32_t> plain = scene(false), captured = scene(true);
    for (int i = 0; i < 4; ++i)
        EXPECT_THAT(captured[i] | kAlphaMask, IsColour(plain[i] | kAlphaMask, 2)) << "pixel " << i;
}

class LayerEffects : public EventTest {
public:
    // A white room on the real GPU, with a filter of this colour over all of it.
    void describe_tinted_room(const char* colour) {
        setup.window = WindowKind::Offscreen;
        game.shaders = {kTintShader};
        game.effects = {kTint};
        game.rooms = {{.name = "room",
                       .layers = {{.name = "haze",
                                   .content = pack::EffectLayer{},
                                   .effect = "tint",
                                   .effect_properties = {{pack::EffectPropertyRecord::Kind::Colour, "factor",
                                                          colour}}}},
                       .background_colour = kColourWhite}};
    }
};

TEST_F(LayerEffects, ADrawEventMayRemoveTheFilterOrTheLayerThatItIsOn) {
    const char* removal = nullptr;
    const int object = add_object({});
    on(object, kEventDraw, kDrawNormal, [&](CInstance&) { call(removal, "haze"); });
    game.shaders = {kTintShader};
    game.effects = {kTint};
    game.rooms = {{.name = "room"}};
    boot();
    call("instance_create_layer", 0, 0, call("layer_create", 0, "haze"), object);
    for (const char* function : {"layer_clear_fx", "layer_destroy"}) {
        removal = function;
        const RValue tint = call("fx_create", "tint");
        call("fx_set_single_layer", tint, true);
        call("layer_set_fx", "haze", tint);
        EXPECT_TRUE(step(2)) << function;
    }
    EXPECT_EQ(call("layer_exists", "haze"), 0);
}

TEST_F(LayerEffects, EachViewIsFilteredOnceWhereItIsDrawn) {
    describe_tinted_room("#FF80FFFF");
    game.rooms[0].views_enabled = true;
    for (const int x : {-8, 32, 48}) {
        game.rooms[0].views.push_back(
            {.width = 32, .height = 32, .port_x = x, .port_width = 32, .port_height = 32});
    }
    boot();
    step(2);
    for (const int x : {1, 22, 33, 46, 49, 78})
        EXPECT_THAT(GraphicsTest::pixel(x, 5), IsColour(0xFF80FFFF)) << x;
}

TEST_F(LayerEffects, TheRoomDataPutsAFilterOverWhatLiesBehindItsLayer) {
    describe_tinted_room("#FF0080FF");
    boot();
    step(2);
    EXPECT_THAT(GraphicsTest::pixel(5, 5), IsColour(0xFF0080FF));

    call("layer_enable_fx", "haze", false);
    step();
    EXPECT_EQ(GraphicsTest::pixel(5, 5), kOpaqueWhite);

    call("layer_enable_fx", "haze", true);
    const RValue other = call("fx_create", "tint");
    call("fx_set_parameter", other, "factor", 0, 1, 0, 1);
    call("layer_set_fx", "haze", other);
    step();
    EXPECT_EQ(GraphicsTest::pixel(5, 5), kOpaqueGreen);
}

}  // namespace
}  // namespace skl::test
