// What 10,000 sprites a frame cost through the batcher, against the same quads sent straight to OpenGL in one
// call. Needs no display.
#include <epoxy/gl.h>

#include <algorithm>
#include <cstdio>

#include "runtime/graphics/batcher.h"
#include "runtime/graphics/device.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/textures/quads.h"
#include "runtime/graphics/view.h"
#include "runtime/platform/clock.h"

namespace skl {
namespace {

constexpr int kWidth = 1248, kHeight = 720;
constexpr int kSprites = 10000, kSpriteSide = 16;
constexpr int kRounds = 10, kFramesPerRound = 10;
constexpr uint32_t kTexel = 0x80C08040;

QuadPoint place_of(int sprite) {
    return {static_cast<float>(sprite * 37 % (kWidth - kSpriteSide)),
            static_cast<float>(sprite * 101 % (kHeight - kSpriteSide))};
}

template <typename Frame>
void measure(std::vector<int64_t>& times, Frame frame) {
    for (int i = 0; i < kFramesPerRound; ++i) {
        const int64_t start = Timing_GetMicroseconds();
        frame();
        glFinish();
        times.push_back(Timing_GetMicroseconds() - start);
    }
}

GLuint plain_program() {
    const std::pair<GLenum, const char*> stages[] = {
        {GL_VERTEX_SHADER, R"(#version 330 core
            layout(location = 0) in vec3 at; layout(location = 1) in vec4 tint; layout(location = 2) in vec2 uv;
            out vec2 texcoord; out vec4 colour;
            void main() { gl_Position = vec4(at.xy / vec2(624, 360) - 1, 0, 1); texcoord = uv; colour = tint; })"},
        {GL_FRAGMENT_SHADER, R"(#version 330 core
            uniform sampler2D image; in vec2 texcoord; in vec4 colour; out vec4 pixel;
            void main() { pixel = texture(image, texcoord) * colour; })"},
    };
    const GLuint program = glCreateProgram();
    for (const auto& [type, source] : stages) {
        const GLuint shader = glCreateShader(type);
        glShaderSource(shader, 1, &source, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
    }
    glLinkProgram(program);
    return program;
}

std::vector<TexturedVertex> plain_vertices() {
    std::vector<TexturedVertex> vertices;
    for (int sprite = 0; sprite < kSprites; ++sprite) {
        const auto [x, y] = place_of(sprite);
        for (const int corner : {0, 1, 3, 3, 2, 0}) {
            const float u = corner & 1, v = corner >> 1;
            vertices.push_back({u, v, 0xFFFFFFFF, x + u * kSpriteSide, y + v * kSpriteSide, 0});
        }
    }
    return vertices;
}

// Takes over the target, texture, blending and vertex layout that the batcher left bound.
void measure_plain(std::vector<int64_t>& times) {
    static const GLuint program = plain_program();
    static const std::vector<TexturedVertex> vertices = plain_vertices();
    GLint program_before = 0;
    glGetIntegerv(GL_CURRENT_PROGRAM, &program_before);
    glUseProgram(program);
    measure(times, [] {
        glClear(GL_COLOR_BUFFER_BIT);
        glBufferSubData(GL_ARRAY_BUFFER, 0, vertices.size() * sizeof vertices[0], vertices.data());
        glDrawArrays(GL_TRIANGLES, 0, vertices.size());
    });
    glUseProgram(program_before);
}

void measure_batcher(std::vector<int64_t>& times, TexturePageEntry& sprite_frame) {
    measure(times, [&] {
        Start_Frame();
        GR_D3D_Clear(0, kClearColour);
        for (int sprite = 0; sprite < kSprites; ++sprite) {
            const auto [x, y] = place_of(sprite);
            GR_TPE_DrawExt(&sprite_frame, {0, 0}, {x, y}, kColourWhite, 1);
        }
        End_Frame(false);
    });
}

double median_ms(std::vector<int64_t> times) {
    std::sort(times.begin(), times.end());
    return times[times.size() / 2] / 1000.0;
}

}  // namespace
}  // namespace skl

int main() {
    using namespace skl;
    Window_Create({.kind = WindowKind::Offscreen, .size = {kWidth, kHeight}});
    if (!GR_D3D_Init(Gpu_CreateOpenGL, kWidth, kHeight, 0)) return 1;
    const int texture = GR_Texture_CreateFromBitmap(TBitmap(kSpriteSide, kSpriteSide, kTexel));
    TexturePageEntry frame = TexturePage_WholeTexture(texture, kSpriteSide, kSpriteSide);

    // In turns, so that a busy machine slows both alike.
    std::vector<int64_t> batched, plain;
    for (int round = 0; round < kRounds; ++round) {
        measure_batcher(batched, frame);
        measure_plain(plain);
    }
    std::printf("%d sprites a frame\nbatcher: %.2f ms, %d draw call\nplain OpenGL: %.2f ms\nratio: %.3f\n", kSprites,
                median_ms(batched), static_cast<int>(g_GraphicsCounters.draws), median_ms(plain),
                median_ms(batched) / median_ms(plain));
    Graphics_Shutdown();
    GR_Texture_FreeAll();
    Window_Destroy();
}
