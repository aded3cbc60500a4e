#include "bench/raw_quads.h"

#include <SDL.h>
#include <epoxy/gl.h>

#include "bench/swarm.h"

namespace bench {
namespace {

using Vertex = skl::TexturedVertex;

constexpr int kWidth = kViewWidth * kZoom, kHeight = kViewHeight * kZoom;

void use_plain_program() {
    const std::pair<GLenum, const char*> stages[] = {
        {GL_VERTEX_SHADER, R"(#version 330 core
            layout(location = 0) in vec3 at; layout(location = 1) in vec4 tint; layout(location = 2) in vec2 uv;
            uniform mat4 view; out vec2 texcoord; out vec4 colour;
            void main() { gl_Position = view * vec4(at, 1); texcoord = uv; colour = tint; })"},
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
    glUseProgram(program);
    const float view[4][4] = {{2.f / kViewWidth}, {0, 2.f / kViewHeight}, {0, 0, 1}, {-1, -1, 0, 1}};
    glUniformMatrix4fv(glGetUniformLocation(program, "view"), 1, GL_FALSE, view[0]);
}

GLuint make_texture(int width, int height) {
    const std::vector<uint32_t> pixels(width * height, kTexel);
    GLuint texture = 0;
    glGenTextures(1, &texture);
    glBindTexture(GL_TEXTURE_2D, texture);
    glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA8, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture;
}

// Gives the surface to draw into. All of it goes with the context.
GLuint prepare_plain_drawing() {
    GLuint surface = 0, layout = 0, buffer = 0;
    glGenFramebuffers(1, &surface);
    glBindFramebuffer(GL_FRAMEBUFFER, surface);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, make_texture(kWidth, kHeight),
                           0);
    make_texture(kSide, kSide);
    use_plain_program();
    glGenVertexArrays(1, &layout);
    glBindVertexArray(layout);
    glGenBuffers(1, &buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer);
    const auto attribute = [](GLuint index, GLint size, GLenum type, size_t offset) {
        glVertexAttribPointer(index, size, type, type != GL_FLOAT, sizeof(Vertex),
                              reinterpret_cast<void*>(offset));
        glEnableVertexAttribArray(index);
    };
    attribute(0, 3, GL_FLOAT, offsetof(Vertex, x));
    attribute(1, 4, GL_UNSIGNED_BYTE, offsetof(Vertex, colour));
    attribute(2, 2, GL_FLOAT, offsetof(Vertex, u));
    glEnable(GL_BLEND);
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    glViewport(0, 0, kWidth, kHeight);
    return surface;
}

}  // namespace

void RawQuads::add(float left, float top, float side, uint32_t colour) {
    for (const int corner : {0, 1, 3, 3, 2, 0}) {
        const float u = corner & 1, v = corner >> 1;
        vertices_.push_back({u, v, colour, left + u * side, top + v * side, 0});
    }
}

void RawQuads::measure(benchmark::State& state) const {
    SDL_Window* window = SDL_GL_GetCurrentWindow();
    SDL_GLContext engine_context = SDL_GL_GetCurrentContext();
    SDL_GLContext context = SDL_GL_CreateContext(window);
    SDL_GL_SetSwapInterval(0);

    const GLuint surface = prepare_plain_drawing();
    const auto frame = [&] {
        glBindFramebuffer(GL_FRAMEBUFFER, surface);
        glClear(GL_COLOR_BUFFER_BIT);
        glBufferData(GL_ARRAY_BUFFER, vertices_.size() * sizeof(Vertex), vertices_.data(), GL_STREAM_DRAW);
        glDrawArrays(GL_TRIANGLES, 0, vertices_.size());
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, 0);
        glBlitFramebuffer(0, 0, kWidth, kHeight, 0, kHeight, kWidth, 0, GL_COLOR_BUFFER_BIT, GL_NEAREST);
        SDL_GL_SwapWindow(window);
        glFinish();
    };
    frame();
    for (auto _ : state) frame();

    SDL_GL_MakeCurrent(window, engine_context);
    SDL_GL_DeleteContext(context);
}

}  // namespace bench
