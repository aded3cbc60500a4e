#include "runtime/graphics/transforms.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/graphics_test.h"

namespace skl::test {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

using Batcher = RecordingTest;
using RenderStates = RecordingTest;

void quad(PlatformTexture* texture = nullptr) { draw_quad({0, 0, 8, 8}, kOpaqueWhite, texture); }

void numbered(Primitive primitive, int count) {
    auto* vertices = VertexBuilder_Alloc<ColourVertex>(primitive, nullptr, count);
    for (int i = 0; i < count; ++i) vertices[i] = {0, 0, 0, static_cast<uint32_t>(i)};
}

TEST_F(Batcher, TenThousandQuadsOfOneTextureAreOneDrawCall) {
    for (uint32_t i = 0; i < 10000; ++i) draw_quad({0, 0, 8, 8}, i, Graphics_WhitePixel());
    const auto draws = take_draws();
    ASSERT_EQ(draws.size(), 1u);
    const auto vertices = draws[0].vertices<TexturedVertex>();
    ASSERT_EQ(vertices.size(), 60000u);
    for (uint32_t i = 0; i < vertices.size(); ++i) ASSERT_EQ(vertices[i].colour, i / 6);
}

TEST_F(Batcher, AScriptMayFlushIt) {
    quad();
    const int64_t before = device().counts.draws;
    EXPECT_EQ(call("draw_flush"), 0);
    EXPECT_EQ(device().counts.draws, before + 1);
}

TEST_F(Batcher, AnotherTextureOrMatrixOrAStripStartsAnotherCall) {
    quad();
    quad(Graphics_WhitePixel());
    Graphics_SetMatrix(MatrixType::World, Matrix_BuildRotationZ(90));
    quad(Graphics_WhitePixel());
    numbered(Primitive::TriangleStrip, 4);
    numbered(Primitive::TriangleStrip, 4);
    const auto draws = take_draws();
    ASSERT_EQ(draws.size(), 5u);
    EXPECT_NE(draws[0].textures[0], draws[1].textures[0]);
    EXPECT_EQ(ByteReader(draws[1].vertex_constants[0]).read<Matrix>(), kIdentityMatrix);
    EXPECT_EQ(ByteReader(draws[2].vertex_constants[0]).read<Matrix>(), Matrix_BuildRotationZ(90));
}

TEST_F(Batcher, FansBecomeListsAndVerticesCanBeGivenBack) {
    numbered(Primitive::TriangleFan, 2);
    numbered(Primitive::TriangleFan, 6);
    VertexBuilder_UnallocVerts(2);
    std::vector<uint32_t> order;
    for (const ColourVertex& vertex : take_vertices<ColourVertex>()) order.push_back(vertex.colour);
    EXPECT_THAT(order, ElementsAre(0, 1, 2, 0, 2, 3));
}

TEST_F(Batcher, AnUnknownFormatIsReportedAndNotDrawn) {
    VertexBuilder_AllocVerts(Primitive::PointList, nullptr, kUserVertexFormatBit | 7, 3);
    EXPECT_TRUE(take_draws().empty());
    EXPECT_EQ(take_console(),
              "Invalid vertex format: 0x1000007\nInvalid vertex format: 0x1000007\n"
              "Draw failed due to invalid input layout\n");
}

TEST_F(Batcher, TheRecorderKeepsOnlyItsLatestDraws) {
    RecordingDevice recorder(2);
    const uint8_t bytes[4] = {};
    for (int count = 1; count <= 4; ++count)
        recorder.draw({.attributes = {}, .vertex_count = count, .stride = 1, .vertices = bytes});
    const auto kept = recorder.take_draws();
    ASSERT_EQ(kept.size(), 2u);
    EXPECT_EQ(kept[0].vertex_count, 3);
    EXPECT_EQ(recorder.counts.draws, 4);
}

TEST_F(RenderStates, QueuedVerticesKeepTheirStatesAndAnUndoneChangeIsFree) {
    quad();
    call("gpu_set_blendenable", false);
    call("gpu_set_blendenable", true);
    quad();
    call("gpu_set_blendmode", 1);
    call("gpu_set_tex_repeat_ext", 4, true);
    quad();
    const auto draws = take_draws();
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].vertex_count, 12);
    EXPECT_EQ(draws[0].blend.destination, BlendFactor::InvSrcAlpha);
    EXPECT_EQ(draws[1].blend.destination, BlendFactor::One);
    EXPECT_TRUE(draws[0].samplers[4].clamp_v);
    EXPECT_FALSE(draws[1].samplers[4].clamp_v);
    EXPECT_TRUE(draws[1].samplers[3].clamp_v);
}

TEST_F(RenderStates, NumbersThatTheDeviceLacksAreMapped) {
    call("gpu_set_blendmode_ext_sepalpha", 12, 15, 3, 10);
    call("gpu_set_zfunc", 99);
    call("gpu_set_cullmode", -1);
    quad();
    const RecordedDraw draw = take_draws().at(0);
    EXPECT_EQ(draw.blend, (GpuBlendState{true, BlendFactor::Zero, BlendFactor::InvConstant,
                                         BlendFactor::SrcAlpha, BlendFactor::InvDestAlpha}));
    EXPECT_EQ(draw.depth_stencil.depth_comparison, Comparison::Always);
    EXPECT_EQ(draw.raster.cull, CullMode::None);
}

TEST_F(RenderStates, TheStackSurvivesBothOfItsEnds) {
    call("gpu_set_alphatestref", 77);
    call("gpu_pop_state");
    EXPECT_EQ(take_console(), "Attempting to drop below bottom of GPU state stack\n");
    expect_results(
        {{"gpu_get_alphatestref", {}, 0}, {"gpu_get_blendmode", {}, 0}, {"gpu_get_blendenable", {}, 1}});

    for (int i = 1; i <= 32; ++i) {
        call("gpu_set_alphatestref", i);
        call("gpu_push_state");
    }
    EXPECT_EQ(take_console(), "GPU state stack has run out of space\n");
    {
        const SavedRenderStates saved;
        call("gpu_set_alphatestref", 99);
    }
    EXPECT_EQ(call("gpu_get_alphatestref"), 32);
    for (int i = 31; i >= 1; --i) {
        call("gpu_pop_state");
        EXPECT_EQ(call("gpu_get_alphatestref"), i);
    }
}

TEST_F(RenderStates, SettersAndGettersAgree) {
    expect_results({
        {"gpu_set_blendmode_ext", {array_of(2, 1, 99)}, -1},
        {"gpu_get_blendmode", {}, -1},
        {"gpu_get_blendmode_ext_sepalpha", {}, array_of(2, 1, 2, 1)},
        {"gpu_set_blendmode", {7}, -1},
        {"gpu_get_blendmode", {}, 0},
        {"gpu_set_fog", {array_of(1, 255, 10, 100.5)}, -1},
        {"gpu_set_fog", {0, 1, 2, 3}, -1},
        {"gpu_get_fog", {}, array_of(0, 0xFF0000FF, 10, 100.5)},
        {"gpu_set_colorwriteenable", {1, 0, 1, 0}, -1},
        {"gpu_get_colourwriteenable", {}, array_of(1, 0, 1, 0)},
        {"gpu_set_tex_mip_bias", {-0.5}, -1},
        {"gpu_get_tex_mip_bias_ext", {7}, -0.5},
        {"gpu_get_tex_mip_bias_ext", {8}, -1},
        {"gpu_set_texfilter_ext", {2, true}, -1},
        {"gpu_get_tex_filter_ext", {2}, 1},
        {"gpu_get_tex_filter_ext", {8}, 0},
        {"gpu_get_texfilter", {}, 0},
        {"gpu_set_tex_max_aniso", {17}, -1},
        {"gpu_get_tex_max_aniso", {}, 16},
    });
    EXPECT_EQ(take_console(), "gpu_set_tex_max_aniso() - value must be between 1 and 16");
    expect_errors({
        {"gpu_set_ztestenable",
         {},
         "gpu_set_ztestenable() - wrong number of parameters (takes a single true\false parameter)"},
        {"gpu_set_fog", {array_of(1, 2)}, "gpu_set_fog() - invalid array (must be 4 values)"},
        {"gpu_get_zfunc", {1}, "gpu_get_zfunc() - shouldn't take any arguments"},
        {"gpu_get_tex_min_mip", {1}, "gpu_get_texminmip() - shouldn't take any parameters"},
        {"gpu_set_tex_repeat_ext",
         {1},
         "gpu_set_texrepeat_ext() - incorrect number of parameters, should be (stage,repeat)"},
        {"gpu_set_state", {1234}, "gpu_set_state() - ds_map index is invalid"},
    });
}

TEST_F(RenderStates, EachStateIsSetAndReadByItsOwnCalls) {
    const auto set = [](const std::string& name, const auto&... values) {
        call("gpu_set_" + name, values...);
    };
    const auto get = [](const std::string& name, const auto&... stage) {
        return call("gpu_get_" + name, stage...);
    };
    expect_results({
        {"gpu_set_blendmode_ext_sepalpha", {1, 2, 3, 4}, -1},
        {"gpu_set_zfunc", {5}, -1},
        {"gpu_set_cullmode", {2}, -1},
        {"gpu_set_alphatestref", {7}, -1},
        {"gpu_get_blendmode_src", {}, 1},
        {"gpu_get_blendmode_dest", {}, 2},
        {"gpu_get_blendmode_srcalpha", {}, 3},
        {"gpu_get_blendmode_destalpha", {}, 4},
        {"gpu_get_blendmode_ext", {}, array_of(1, 2)},
        {"gpu_get_zfunc", {}, 5},
        {"gpu_get_cullmode", {}, 2},
        {"gpu_get_alphatestref", {}, 7},
        {"gpu_set_colourwriteenable", {0, 1, 0, 0}, -1},
        {"gpu_get_colorwriteenable", {}, array_of(0, 1, 0, 0)},
        {"draw_set_lighting", {true}, kUndefined},
        {"draw_get_lighting", {}, 1},
        {"draw_light_define_ambient", {0x102030}, kUndefined},
        {"draw_light_get_ambient", {}, 0xFF102030},
    });

    const char* const switches[] = {"blendenable", "ztestenable", "zwriteenable", "alphatestenable"};
    for (const char* chosen : switches) {
        for (const char* each : switches) set(each, each == chosen);
        for (const char* each : switches) EXPECT_EQ(get(each), each == chosen) << chosen << ' ' << each;
    }

    const std::string numbers[] = {"tex_mip_filter", "tex_mip_bias",  "tex_min_mip",
                                   "tex_max_mip",    "tex_max_aniso", "tex_mip_enable"};
    for (size_t i = 0; i < std::size(numbers); ++i) {
        set(numbers[i], i + 1);
        set(numbers[i] + "_ext", 3, i + 10);
    }
    for (size_t i = 0; i < std::size(numbers); ++i) {
        EXPECT_EQ(array_of(get(numbers[i]), get(numbers[i] + "_ext", 2), get(numbers[i] + "_ext", 3)),
                  array_of(i + 1, i + 1, i + 10))
            << numbers[i];
    }

    const std::string spellings[][3] = {{"tex_filter", "texfilter", "tex_repeat"},
                                        {"tex_repeat", "texrepeat", "tex_filter"}};
    for (const auto& [name, second, other] : spellings) {
        SCOPED_TRACE(name);
        set(name, true);
        set(other, false);
        EXPECT_EQ(array_of(get(second), get(other)), array_of(1, 0));
        set(second + "_ext", 3, false);
        EXPECT_EQ(array_of(get(name + "_ext", 3), get(second + "_ext", 2)), array_of(0, 1));
        set(name + "_ext", 3, true);
        set(second, false);
        EXPECT_EQ(array_of(get(name), get(second + "_ext", 3)), array_of(0, 0));
    }
}

TEST_F(RenderStates, ScriptsBuildMultiplyAndSetMatrices) {
    const RValue moved = call("matrix_build", 10, 20, 30, 0, 0, 0, 1, 1, 1);
    const RValue scaled = call("matrix_build", 0, 0, 0, 0, 0, 0, 2, 3, 4);
    expect_results({
        {"matrix_multiply", {moved, scaled}, array_of(2, 0, 0, 0, 0, 3, 0, 0, 0, 0, 4, 0, 20, 60, 120, 1)},
        {"matrix_build_projection_ortho",
         {4, 8, 1, 5},
         array_of(0.5, 0, 0, 0, 0, 0.25, 0, 0, 0, 0, 0.25, 0, 0, 0, -0.25, 1)},
        {"matrix_build_projection_perspective",
         {4, 8, 1, 5},
         array_of(0.5, 0, 0, 0, 0, 0.25, 0, 0, 0, 0, 1.25, 1, 0, 0, -1.25, 0)},
        {"matrix_build_lookat",
         {10, 20, 30, 11, 20, 30, 0, 0, 1},
         array_of(0, 0, 1, 0, 1, 0, 0, 0, 0, 1, 0, 0, -20, -30, -10, 1)},
    });
    const RValue view = call("matrix_build_projection_perspective_fov", 90, 2, 1, 5);
    for (const auto& [element, expected] : {std::pair{0, 0.5}, {5, 1}, {10, 1.25}, {11, 1}, {14, -1.25}})
        EXPECT_NEAR(view.array()->items[element].real(), expected, 1e-6) << element;

    for (int type = 0; type < 3; ++type)
        call("matrix_set", type, call("matrix_build", type, 0, 0, 0, 0, 0, 1, 1, 1));
    for (int type = 0; type < 3; ++type) EXPECT_EQ(call("matrix_get", type).array()->items[12], type);
}

TEST_F(RenderStates, AStateMapCarriesEveryState) {
    call("gpu_set_fog", 1, 255, 0.25, 9);
    const RValue map = call("gpu_get_state");
    EXPECT_EQ(call("ds_map_size", map), 98);
    call("ds_map_set", map, "mipbias3", 0.5);
    call("ds_map_set", map, "mipbias99999999999", 2);
    call("gpu_set_fog", 1, 0, 1, 2);
    call("gpu_set_state", map);
    expect_results({{"gpu_get_fog", {}, array_of(1, 0xFF0000FF, 0.25, 9)},
                    {"gpu_get_tex_mip_bias_ext", {3}, 0.5},
                    {"gpu_get_tex_mip_bias", {}, 0}});
}

TEST_F(RenderStates, TheMatrixStackMultipliesAndAFailedPushChangesNothing) {
    const RValue moved = call("matrix_build", 10, 0, 0, 0, 0, 0, 1, 1, 1);
    const RValue scaled = call("matrix_build", 0, 0, 0, 0, 0, 0, 2, 2, 2);
    expect_errors({{"matrix_stack_push", {array_of(1)}, "matrix_stack_push() - matrix not valid"},
                   {"matrix_transform_vertex", {array_of(1), 1, 2, 3}, "Illegal matrix"},
                   {"matrix_get", {3}, "Illegal matrix type"}});
    EXPECT_EQ(call("matrix_stack_is_empty"), 1);

    call("matrix_stack_push", moved);
    call("matrix_stack_push", scaled);
    EXPECT_EQ(call("matrix_transform_vertex", call("matrix_stack_top"), 1, 2, 3), array_of(12, 4, 6));
    EXPECT_EQ(call("matrix_transform_vertex", call("matrix_stack_top"), 1, 2, 3, 0), array_of(2, 4, 6, 0));
    for (int i = 2; i < 50; ++i) call("matrix_stack_push");
    EXPECT_THAT(error_of([] { call("matrix_stack_push"); }), HasSubstr("stack is full"));

    call("matrix_stack_clear");
    call("matrix_stack_set", moved);
    call("matrix_stack_pop");
    EXPECT_EQ(call("matrix_stack_top"), call("matrix_build_identity"));
}

TEST_F(RenderStates, LightsReadBack) {
    call("draw_light_define_direction", 0, 0, 0, 2, 0xFFFFFF);
    call("draw_light_define_point", 7, 1, 2, 3, 4, 0x102030);
    call("draw_light_enable", 7, true);
    expect_results({{"draw_light_get", {0}, array_of(0, 0, -0.0, -0.0, -1, 1, 0xFFFFFFFF)},
                    {"draw_light_get", {7}, array_of(1, 1, 1, 2, 3, 4, 0xFF102030)},
                    {"draw_light_get_ambient", {}, 0xFFFFFFFF}});
    expect_errors(
        {{"draw_light_enable", {8, 1}, "Light index out of range - must be between 0 and 7 (inclusive)"}});
}

}  // namespace
}  // namespace skl::test
