// OpenGL programs: adapting GLSL to the runtime's conventions, compiling it and assigning its slots.
#include <algorithm>

#include "runtime/platform/gpu/gl_resources.h"

namespace skl {
namespace {

// The runtime's clip space has z from 0 to w. Turning y over puts the picture's top in row 0 of a target, so
// nothing else needs flipping until the copy to the window.
constexpr const char* kRenameMain = "#define main sk_main\n";
constexpr const char* kVertexEpilogue = R"(
#undef main
void main() {
    sk_main();
    gl_Position.y = -gl_Position.y;
    gl_Position.z = 2.0 * gl_Position.z - gl_Position.w;
}
)";
constexpr const char* kRowMajor = "layout(row_major) uniform;\n";

// Inserts text behind the directives that have to come first, and keeps the line numbers of messages.
std::string with_prologue(std::string source, const std::string& prologue) {
    size_t directive = source.rfind("\n#extension");
    if (directive == std::string::npos) directive = source.find("#version");
    const size_t line_end = source.find('\n', directive + 1);
    if (directive == std::string::npos || line_end == std::string::npos) return source;
    const auto next_line = std::count(source.begin(), source.begin() + line_end, '\n') + 2;
    return source.insert(line_end + 1, prologue + "#line " + std::to_string(next_line) + "\n");
}

template <typename GetLog>
std::string log_of(GLuint object, GetLog get_log) {
    char text[2048] = "";
    get_log(object, sizeof text, nullptr, text);
    return text;
}

}  // namespace

GpuProgramResult GlProgram::create(const GpuProgramDesc& desc, GlSharedPtr shared) {
    auto program = std::make_unique<GlProgram>(std::move(shared));
    const std::string common = desc.row_major ? kRowMajor : "";
    const std::string vertex = with_prologue(desc.vertex.source, common + kRenameMain) + kVertexEpilogue;
    std::string log;
    if (!program->compile(GL_VERTEX_SHADER, vertex, log)) return {nullptr, ShaderStage::Vertex, log};
    if (!program->compile(GL_FRAGMENT_SHADER, with_prologue(desc.pixel.source, common), log) ||
        !program->link(desc, log))
        return {nullptr, ShaderStage::Pixel, log};
    program->assign_slots(desc.vertex, ShaderStage::Vertex);
    program->assign_slots(desc.pixel, ShaderStage::Pixel);
    return {std::move(program), {}, {}};
}

GlProgram::~GlProgram() {
    if (!shared_->context_alive) return;
    glDeleteProgram(program_);
    shared_->program_stale = true;
}

bool GlProgram::compile(GLenum type, const std::string& source, std::string& log) {
    const GLuint shader = glCreateShader(type);
    const char* text = source.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint compiled = GL_FALSE;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &compiled);
    if (!compiled) log = log_of(shader, glGetShaderInfoLog);
    glAttachShader(program_, shader);
    glDeleteShader(shader);  // it lives as long as the program
    return compiled;
}

bool GlProgram::link(const GpuProgramDesc& desc, std::string& log) {
    for (GLuint i = 0; i < desc.inputs.size(); ++i) glBindAttribLocation(program_, i, desc.inputs[i].c_str());
    glLinkProgram(program_);
    GLint linked = GL_FALSE;
    glGetProgramiv(program_, GL_LINK_STATUS, &linked);
    if (!linked) log = log_of(program_, glGetProgramInfoLog);
    return linked;
}

void GlProgram::assign_slots(const GpuStageDesc& desc, ShaderStage stage) {
    glUseProgram(program_);
    shared_->program_stale = true;
    for (const GpuBinding& buffer : desc.constant_buffers) {
        const GLuint block = glGetUniformBlockIndex(program_, buffer.name.c_str());
        if (block != GL_INVALID_INDEX)
            glUniformBlockBinding(program_, block, Gl_ConstantBinding(stage, buffer.slot));
    }
    for (const GpuBinding& sampler : desc.samplers)
        glUniform1i(glGetUniformLocation(program_, sampler.name.c_str()), sampler.slot);
}

}  // namespace skl
