#include "runtime/graphics/vertex_format.h"

#include <unordered_map>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/batcher.h"

namespace skl {
namespace {

struct FormatTable {
    std::unordered_map<int, VertexFormat> formats;
    int next_number = 0;
    std::optional<VertexFormat> building;
} g_formats;

// From VertexUsage::Position on.
constexpr std::string_view kSemantics[] = {
    "POSITION", "COLOR",    "NORMAL",     "TEXCOORD",  "BLENDWEIGHT", "BLENDINDICES", "PSIZE",
    "TANGENT",  "BINORMAL", "TESSFACTOR", "POSITIONT", "FOG",         "DEPTH",        "SAMPLE",
};

VertexFormat layout_of(std::initializer_list<std::pair<ElementType, VertexUsage>> elements) {
    VertexFormat format;
    for (const auto& [type, usage] : elements) format.AddElement(type, usage);
    format.id = format.size;
    return format;
}

const VertexFormat* builtin_layout(int format) {
    constexpr std::pair position{ElementType::Float3, VertexUsage::Position};
    constexpr std::pair normal{ElementType::Float3, VertexUsage::Normal};
    constexpr std::pair colour{ElementType::Colour, VertexUsage::Colour};
    constexpr std::pair texture{ElementType::Float2, VertexUsage::TexCoord};
    static const VertexFormat layouts[] = {layout_of({texture, colour, position}),
                                           layout_of({position, colour}),
                                           layout_of({position, normal, colour, texture})};
    for (const VertexFormat& layout : layouts) {
        if (layout.id == format) return &layout;
    }
    return nullptr;
}

static_assert(sizeof(ColourVertex) == ColourVertex::kFormat);
static_assert(sizeof(TexturedVertex) == TexturedVertex::kFormat);
static_assert(sizeof(LitVertex) == LitVertex::kFormat);

}  // namespace

VertexUsage VertexUsage_FromSemantic(std::string_view name) {
    for (size_t i = 0; i < std::size(kSemantics); ++i) {
        if (equals_ignoring_case(name, kSemantics[i])) return static_cast<VertexUsage>(i + 1);
    }
    return VertexUsage::TexCoord;
}

void VertexFormat::AddElement(ElementType type, VertexUsage usage) {
    const uint32_t bit = 1u << elements.size();
    elements.push_back({size, type, usage, bit});
    size += ElementType_Size(type);
    full_mask |= bit;
    usage_flags |= usage_flag(usage);
}

const VertexElement* VertexFormat::Find(VertexUsage usage, int index) const {
    for (const VertexElement& element : elements) {
        if (element.usage == usage && index-- == 0) return &element;
    }
    return nullptr;
}

bool VertexFormat::HasPositionAndColour() const {
    return usage_flags & usage_flag(VertexUsage::Position) && usage_flags & usage_flag(VertexUsage::Colour);
}

const VertexFormat* VertexFormat_Get(int id) {
    const auto found = g_formats.formats.find(id);
    return found == g_formats.formats.end() ? nullptr : &found->second;
}

const VertexFormat* VertexFormat_Describe(int format) {
    return format & kUserVertexFormatBit ? VertexFormat_Get(format) : builtin_layout(format);
}

int VertexFormat_Stride(int format) {
    if (!(format & kUserVertexFormatBit)) return format;
    if (const VertexFormat* found = VertexFormat_Get(format)) return found->size;
    g_DebugConsole.Output("Invalid vertex format: 0x%x\n", format);
    return 1;
}

void VertexFormat_Begin() {
    if (g_formats.building)
        return Error_Raise("vertex_format_begin(): Can't start a new format, still creating another one.");
    g_formats.building.emplace();
}

void VertexFormat_Add(ElementType type, VertexUsage usage, const char* function) {
    if (!g_formats.building) return Error_Raise("%s(): haven't started a new format.", function);
    if (g_formats.building->elements.size() == VertexFormat::kMaxElements)
        return Error_Raise("%s(): Too many elements", function);
    const bool for_skinning = usage == VertexUsage::BlendWeight || usage == VertexUsage::BlendIndices;
    g_formats.building->AddElement(type, for_skinning ? VertexUsage::TexCoord : usage);
}

int VertexFormat_End() {
    if (!g_formats.building) {
        Error_Raise("vertex_format_end(): Can't end format, you haven't started one yet.");
        return -1;
    }
    const int id = g_formats.building->id = kUserVertexFormatBit | g_formats.next_number++;
    g_formats.formats[id] = std::move(*g_formats.building);
    g_formats.building.reset();
    return id;
}

void VertexFormat_Delete(int id) {
    VertexBuilder_Flush();
    g_formats.formats.erase(id);
}

void VertexFormat_FreeAll() {
    VertexBuilder_Flush();
    g_formats.formats.clear();
}

void VertexFormat_Reset() {
    VertexFormat_FreeAll();
    g_formats = {};
}

}  // namespace skl
