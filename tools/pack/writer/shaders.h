// Writes shaders (SHDR) and the definitions of effects (FEDS).
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

// Transforms the position, and hands `vec4 colour` and `vec2 texcoord` to the pixel stage.
extern const char* const kSpriteVertexShader;

// Both stages are GLSL 330. The tables are worked out from these declarations, each on a line of its own:
//
//     in vec4 COLOR0;                    an input of the vertex stage: a semantic and its index
//     uniform sampler2D sk_BaseTexture;  this one gets texture stage 0, the others follow in their order
//     uniform vec2 offsets[4];           float, int, bool, vec2 to vec4, ivec2 to ivec4 or mat4, or an array
//
// A uniform's name becomes a macro, so nothing else in its stage may have that name. Scripts reach a uniform
// that both stages declare only in the vertex stage.
struct Shader {
    std::string name;
    std::string pixel;
    std::string vertex = kSpriteVertexShader;
    int kind = 2;  // 1 stores matrices row by row
};

// A filter named N is run by the shader named N_shader.
struct Effect {
    std::string name;
    std::string definition;  // JSON
};

// Throws std::runtime_error for a uniform of another form.
void write_shaders(ImageWriter& out, const std::vector<Shader>& shaders);
void write_effects(ImageWriter& out, const std::vector<Effect>& effects);

}  // namespace pack
