#include "tools/pack/writer/shaders.h"

#include <algorithm>
#include <optional>
#include <sstream>

#include "runtime/base/shader_blob.h"
#include "runtime/base/text.h"

namespace pack {

const char* const kSpriteVertexShader = R"(#version 330 core
uniform mat4 sk_Matrices[5];
in vec3 POSITION0;
in vec4 COLOR0;
in vec2 TEXCOORD0;
out vec4 colour;
out vec2 texcoord;

void main() {
    gl_Position = sk_Matrices[4] * vec4(POSITION0, 1);
    colour = COLOR0;
    texcoord = TEXCOORD0;
}
)";

namespace {

using namespace skl::shader_blob;

constexpr int kForeignSources = 6;

struct ValueType {
    std::string_view name;
    uint32_t code, columns, rows;
};

constexpr ValueType kValueTypes[] = {
    {"float", kFloatType, 1, 1}, {"vec2", kFloatType, 2, 1}, {"vec3", kFloatType, 3, 1},
    {"vec4", kFloatType, 4, 1},  {"int", kIntType, 1, 1},    {"ivec2", kIntType, 2, 1},
    {"ivec3", kIntType, 3, 1},   {"ivec4", kIntType, 4, 1},  {"bool", kIntType, 1, 1},
    {"mat4", kFloatType, 4, 4},
};

struct Declaration {
    std::string type, name;
    uint32_t elements = 0;
};

// "qualifier type name;" or "qualifier type name[elements];"
std::optional<Declaration> parse_declaration(const std::string& line, std::string_view qualifier) {
    std::istringstream words(line);
    std::string first, declarator;
    Declaration found;
    if (!(words >> first) || first != qualifier) return {};
    std::getline(words >> found.type >> std::ws, declarator, ';');
    if (words.eof() || declarator.find_first_of(",= ") != declarator.npos)
        throw std::runtime_error("declare one name on each line: " + line);
    const size_t bracket = declarator.find('[');
    found.name = declarator.substr(0, bracket);
    if (bracket == declarator.npos) return found;
    if (!(std::istringstream(declarator.substr(bracket + 1)) >> found.elements))
        throw std::runtime_error("an array's length must be a number: " + line);
    return found;
}

uint32_t round_up(uint32_t value, uint32_t multiple) { return (value + multiple - 1) / multiple * multiple; }

// Builds the blob of one stage, whose loose uniforms it gathers in one std140 block.
class StageBuilder {
public:
    // `samplers` holds the names of the shader's texture stages, and is shared by its two builders.
    StageBuilder(std::string stage, std::vector<std::string>& samplers)
        : stage_(std::move(stage)), sampler_names_(samplers) {
        blob_.zeros(sizeof(Header));
    }

    skl::Bytes build(const std::string& text) {
        const std::string source = take_declarations(text);
        std::vector<BufferRecord> buffers;
        if (!uniforms_.empty())
            buffers.push_back({name(block_name()), 0, {}, round_up(end_, kRegisterBytes)});

        Header header{};
        table(buffers, header.buffers, header.buffer_count);
        table(uniforms_, header.uniforms, header.uniform_count);
        table(samplers_, header.samplers, header.sampler_count);
        table(inputs_, header.inputs, header.input_count);
        header.source_size = source.size();
        header.source = name(source);
        skl::Bytes bytes = blob_.take();
        std::memcpy(bytes.data(), &header, sizeof header);
        return bytes;
    }

private:
    std::string block_name() const { return "sk_" + stage_ + "_constants"; }
    std::string instance_name() const { return "sk_" + stage_; }

    uint32_t name(std::string_view text) {
        const uint32_t offset = blob_.size();
        blob_.c_string(text);
        return offset;
    }

    template <typename Record>
    void table(const std::vector<Record>& records, uint32_t& offset, uint32_t& count) {
        blob_.align(4);
        offset = blob_.size();
        count = records.size();
        for (const Record& record : records) blob_.write(record);
    }

    // Gives the source with the block in place of the uniforms. Lines keep their numbers.
    std::string take_declarations(const std::string& text) {
        std::string source;
        std::optional<size_t> block_at;
        std::istringstream lines(std::string(skl::trimmed(text)));
        for (std::string line; std::getline(lines, line); source += line + '\n') {
            const std::optional<Declaration> input =
                stage_ == "vertex" ? parse_declaration(line, "in") : std::nullopt;
            const std::optional<Declaration> uniform = parse_declaration(line, "uniform");
            if (input) {
                add_input(input->name);
            } else if (uniform && uniform->type == "sampler2D") {
                add_sampler(uniform->name);
            } else if (uniform) {
                add_uniform(*uniform);
                block_at = block_at.value_or(source.size());
                line.clear();
            }
        }
        if (!block_at) return source;
        const auto line = std::count(source.begin(), source.begin() + *block_at, '\n') + 1;
        return source.insert(*block_at, "layout(std140) uniform " + block_name() + " {\n" + members_ + "} " +
                                            instance_name() + ";\n" + macros_ + "#line " +
                                            std::to_string(line) + '\n');
    }

    void add_input(const std::string& input) {
        const size_t digits = input.find_last_not_of("0123456789") + 1;
        if (digits == input.size()) throw std::runtime_error("the input " + input + " lacks its index");
        inputs_.push_back(
            {name(input.substr(0, digits)), static_cast<uint32_t>(std::stoi(input.substr(digits))), {}});
    }

    void add_sampler(const std::string& sampler) {
        const uint32_t stage =
            std::find(sampler_names_.begin(), sampler_names_.end(), sampler) - sampler_names_.begin();
        if (stage == sampler_names_.size()) sampler_names_.push_back(sampler);
        samplers_.push_back({name(sampler), stage, 0});
    }

    void add_uniform(const Declaration& uniform) {
        const auto* type = std::find_if(std::begin(kValueTypes), std::end(kValueTypes),
                                        [&](const ValueType& known) { return known.name == uniform.type; });
        if (type == std::end(kValueTypes)) throw std::runtime_error("no uniform may be a " + uniform.type);

        // The record's size leaves out the padding that std140 puts behind an array's last element.
        const uint32_t one = 4 * type->columns * type->rows, step = round_up(one, kRegisterBytes);
        const uint32_t offset = round_up(end_, uniform.elements || type->columns > 2 ? kRegisterBytes : one);
        const uint32_t size = uniform.elements ? step * (uniform.elements - 1) + one : one;
        end_ = offset + (uniform.elements ? step * uniform.elements : one);
        uniforms_.push_back(
            {name(uniform.name), 0, offset, size, type->code, type->columns, type->rows, uniform.elements});

        const std::string length = uniform.elements ? '[' + std::to_string(uniform.elements) + ']' : "";
        members_ += "    " + uniform.type + ' ' + uniform.name + length + ";\n";
        macros_ += "#define " + uniform.name + ' ' + instance_name() + '.' + uniform.name + '\n';
    }

    std::string stage_;
    std::vector<std::string>& sampler_names_;
    skl::ByteWriter blob_;
    std::vector<UniformRecord> uniforms_;
    std::vector<SamplerRecord> samplers_;
    std::vector<InputRecord> inputs_;
    uint32_t end_ = 0;
    std::string members_, macros_;
};

void write_shader(ImageWriter& out, const Shader& shader) {
    out.text(shader.name);
    out.i32(shader.kind);
    out.zeros(kForeignSources * sizeof(uint32_t));
    const size_t vertex = out.placeholder();
    const size_t pixel = out.placeholder();
    out.u32(0);  // no attribute names: the vertex stage lists its inputs

    std::vector<std::string> samplers{"sk_BaseTexture"};
    const auto write_stage = [&](size_t offset, const char* stage, const std::string& text) {
        out.align(4);
        out.fill(offset);
        out.bytes(StageBuilder(stage, samplers).build(text));
    };
    write_stage(vertex, "vertex", shader.vertex);
    write_stage(pixel, "pixel", shader.pixel);
}

}  // namespace

void write_shaders(ImageWriter& out, const std::vector<Shader>& shaders) {
    out.chunk("SHDR",
              [&] { out.list_of(shaders, [&](const Shader& shader) { write_shader(out, shader); }); });
}

void write_effects(ImageWriter& out, const std::vector<Effect>& effects) {
    out.chunk("FEDS", [&] {
        out.u32(1);  // the version
        out.list_of(effects, [&](const Effect& effect) {
            out.text(effect.name);
            out.text(effect.definition);
        });
    });
}

}  // namespace pack
