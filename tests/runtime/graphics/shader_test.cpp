#include "runtime/graphics/shader.h"

#include "runtime/base/shader_blob.h"
#include "runtime/data/container.h"
#include "runtime/graphics/device_contents.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/graphics/transforms.h"
#include "runtime/storage/buffer/buffer.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/graphics_test.h"
#include "tools/pack/writer/shaders.h"

namespace skl::test {
namespace {

using testing::HasSubstr;

using Shaders = RecordingTest;
using ShaderPixels = PixelTest;

const pack::Shader kHitFlash{"sh_hit_flash", R"(#version 330 core
uniform sampler2D sk_BaseTexture;
in vec4 colour;
in vec2 texcoord;
out vec4 pixel;

void main() {
    vec4 base = texture(sk_BaseTexture, texcoord) * colour;
    pixel = vec4(mix(base.rgb, vec3(1, 0, 0), 0.75), base.a);
}
)"};

// Every way of packing uniforms, one behind the other.
const pack::Shader kMixer{"mixer", R"(#version 330 core
uniform float gain;
uniform vec3 tint;
uniform float steps[3];
uniform int pick;
uniform vec2 _pairs[2];
uniform mat4 swizzle;
uniform sampler2D sk_BaseTexture;
uniform sampler2D overlay;
out vec4 pixel;

void main() {
    vec3 sum = tint * gain + vec3(steps[pick], _pairs[1].y, 0) + texture(overlay, vec2(0)).rgb;
    pixel = swizzle * vec4(sum, 1);
}
)"};

Bytes file_of(const std::vector<pack::Shader>& shaders) {
    pack::ImageWriter out;
    pack::write_shaders(out, shaders);
    return out.finish();
}

void load(const Bytes& file) { Container(file).read("SHDR", Shader_LoadChunk); }

RValue uniform(const char* name) { return call("shader_get_uniform", 0, name); }

// Where the first entry holds the offset of its vertex stage; that of the pixel stage follows.
size_t stage_offsets_in(const Bytes& file) {
    return Container(file).find("SHDR")->body.list()[0].position() + 32;
}

TEST_F(ShaderPixels, TheHitFlashTurnsASpriteRedAndKeepsItsAlpha) {
    load(file_of({kHitFlash}));
    TBitmap image(2, 1, kOpaqueGreen);
    image.at(1, 0) = 0;
    PlatformTexture* texture = GR_Texture_GetSlot(GR_Texture_CreateFromBitmap(image))->texture;
    call("shader_set", 0);
    Graphics_SetMatrix(MatrixType::World, Matrix_Build({0, 8, 0}, {}, {1, 1, 1}));
    draw_quad({0, 0, 8, 4}, kOpaqueWhite, texture);
    call("shader_reset");
    draw_quad({0, 4, 8, 8}, kOpaqueWhite, texture);
    EXPECT_THAT(pixel(1, 9), IsColour(0xFF0040BF));
    EXPECT_EQ(pixel(6, 9), kOpaqueBlack);
    EXPECT_EQ(pixel(1, 13), kOpaqueGreen);
}

TEST_F(ShaderPixels, UniformsAndStagesReachBothKindsOfShaderAndOutliveTheDevice) {
    const int overlay = GR_Texture_CreateFromBitmap(TBitmap(1, 1, 0xFF330000));
    for (const int kind : {1, 2}) {
        pack::Shader shader = kMixer;
        shader.kind = kind;
        load(file_of({shader}));
        call("shader_set", 0);
        const bool in_bulk = kind == 2;
        if (in_bulk) {
            const RValue buffer = call("buffer_create", 8, 0, 1);
            call("buffer_poke", buffer, 4, static_cast<int>(BufferType::F32), 0.5);
            call("shader_set_uniform_f_buffer", uniform("gain"), buffer, 4, 1);
            call("buffer_delete", buffer);
        } else {
            call("shader_set_uniform_f", uniform("gain"), 0.5);
        }
        call("shader_set_uniform_f", uniform("tint"), 0.4, 0.4, 0, 9, 9);
        call("shader_set_uniform_f_array", uniform("steps"), array_of(0.1, 0.1, 0.8));
        if (in_bulk) {
            call("shader_set_uniform_i_array", uniform("pick"), array_of(2));
        } else {
            call("shader_set_uniform_i", uniform("pick"), 2);
        }
        call("shader_set_uniform_f_array", uniform("pairs"), array_of(0, 0, 0, 0.4));
        const RValue red_to_green_to_blue_to_red = array_of(0, 1, 0, 0, 0, 0, 1, 0, 1, 0, 0, 0, 0, 0, 0, 1);
        if (in_bulk) {
            call("matrix_set", 2, red_to_green_to_blue_to_red);
            call("shader_set_uniform_matrix", uniform("swizzle"));
            call("matrix_set", 2, call("matrix_build_identity"));
        } else {
            call("shader_set_uniform_matrix_array", uniform("swizzle"), red_to_green_to_blue_to_red);
        }
        End_Frame(false);
        GR_D3D_RecreateDevice();
        Start_Frame();
        call("texture_set_stage", call("shader_get_sampler_index", 0, "overlay"), overlay);
        draw_quad({0, 0, 8, 8}, kOpaqueWhite);
        EXPECT_THAT(pixel(1, 1), IsColour(0xFF99FF33)) << kind;
    }
}

TEST_F(ShaderPixels, AStageThatDoesNotCompileIsReportedWhenItIsSet) {
    load(file_of(
        {{"bad_vertex", kHitFlash.pixel, "DXBC\x01\x02"},
         {"bad_pixel", "#version 330\nnonsense"},
         {"unlinked", "#version 330\nin float colour;\nout vec4 p;\nvoid main() { p = vec4(colour); }"}}));
    expect_results({{"shader_get_name", {2}, "unlinked"},
                    {"shaders_are_supported", {}, 1},
                    {"shader_is_compiled", {0}, 0},
                    {"shader_get_uniform", {1, "sk_Matrices"}, -1}});
    expect_errors({{"shader_set", {0}, "Vertex shader not compatible with this device"},
                   {"shader_set", {1}, "Pixel shader not compatible with this device"},
                   {"shader_set", {2}, "Pixel shader not compatible with this device"},
                   {"shader_set", {3}, "Illegal shader handle"}});
    EXPECT_THAT([] { Shader_Set(1); },
                testing::ThrowsMessage<ZVSKLException>(
                    HasSubstr("FATAL ERROR in Fragment Shader compilation\n\nShaderName: bad_pixel")));
}

TEST_F(Shaders, ArraysStepByRegistersAndRefuseTheWrongAmount) {
    load(file_of({kMixer}));
    call("shader_set", 0);
    call("shader_set_uniform_f_array", uniform("steps"), array_of(1, 2, 3));
    call("shader_set_uniform_f_array", uniform("pairs"), array_of(4, 5, 6));
    draw_quad({}, 0);
    call("shader_set_uniform_f_array", uniform("steps"), array_of(9, 9, 9, 9));
    call("shader_set_uniform_f", uniform("pairs"), 9);
    EXPECT_EQ(take_console(),
              "Trying to set too much data for shader uniform steps...\n"
              "Trying to set too little data for shader uniform _pairs...\n");
    draw_quad({}, 0);

    const auto draws = take_draws();
    ASSERT_EQ(draws.size(), 2u);
    for (const auto& [offset, expected] : {std::pair{32, 1}, {48, 2}, {64, 3}, {96, 4}, {100, 5}, {112, 6}})
        EXPECT_EQ(ByteReader(draws[1].pixel_constants[0], offset).f32(), expected) << offset;
}

TEST_F(Shaders, AFormatThatLacksAnInputIsReportedOnceAndNotDrawn) {
    load(file_of({kHitFlash}));
    call("shader_set", 0);
    for (int i = 0; i < 2; ++i) {
        *VertexBuilder_Alloc<ColourVertex>(Primitive::PointList, nullptr, 1) = {};
        EXPECT_TRUE(take_draws().empty());
    }
    EXPECT_EQ(take_console(),
              "Could not generate input layout (is there a mismatch between your shader and vertex format?)\n"
              "Draw failed due to invalid input layout\nDraw failed due to invalid input layout\n");
}

TEST_F(Shaders, AnEntryWithoutBothProgramsCarriesAnError) {
    Bytes file = file_of({kHitFlash});
    const size_t offsets = stage_offsets_in(file);
    const char message[] = "line 3: oops";
    std::memcpy(&file[ByteReader(file, offsets).u32()], message, sizeof message);
    std::fill_n(&file[offsets + 4], 4, 0);
    load(file);
    expect_errors({{"shader_set", {0}, message}});

    std::fill_n(&file[offsets], 4, 0);
    load(file);
    EXPECT_THAT(take_console(), HasSubstr("incompatible type for this target?) \"sh_hit_flash\":\n"));
    expect_errors({{"shader_set", {0}, "Invalid shader"}});
}

TEST_F(Shaders, AUniformOutsideItsBufferFailsTheLoad) {
    Bytes file = file_of({kMixer});
    const size_t blob = ByteReader(file, stage_offsets_in(file) + 4).u32();
    const size_t table = blob + ByteReader(file, blob).read<shader_blob::Header>().uniforms;
    std::fill_n(&file[table + offsetof(shader_blob::UniformRecord, offset)], 4, 0xFF);
    EXPECT_THAT([&] { load(file); }, testing::ThrowsMessage<ReadError>(HasSubstr("gain lies outside")));
}

TEST_F(Shaders, NoDamagedByteCrashesTheLoadOrADraw) {
    const Bytes sound = file_of({kMixer});
    const std::vector<float> plenty(100);
    int refused = 0;
    for (size_t at = 0; at < sound.size(); ++at) {
        Bytes file = sound;
        file[at] ^= 0xFF;
        try {
            load(file);
        } catch (const ReadError&) {
            ++refused;
        }
        const QuietErrors quiet;
        Shader_Set(0);
        for (int index = 0; index < 8; ++index) Shader_SetUniformArray(index, plenty);
        draw_quad({}, 0);
    }
    EXPECT_GT(refused, 100);
}

}  // namespace
}  // namespace skl::test
