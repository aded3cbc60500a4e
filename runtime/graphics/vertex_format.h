// How the bytes of a vertex are laid out: the three built-in layouts, and the formats that scripts define.
#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "runtime/platform/gpu/pipeline.h"

namespace skl {

// A format is named by an int: the size of a built-in vertex, or a script's id, which has this bit.
inline constexpr int kUserVertexFormatBit = 0x1000000;

// Colours have red in the lowest byte and alpha in the highest.
struct ColourVertex {
    static constexpr int kFormat = 16;
    float x, y, z;
    uint32_t colour;
};

struct TexturedVertex {
    static constexpr int kFormat = 24;
    float u, v;
    uint32_t colour;
    float x, y, z;
};

struct LitVertex {
    static constexpr int kFormat = 36;
    float x, y, z;
    float nx, ny, nz;
    uint32_t colour;
    float u, v;
};

enum class VertexUsage : int {
    Position = 1,
    Colour,
    Normal,
    TexCoord,
    BlendWeight,
    BlendIndices,
    PointSize,
    Tangent,
    Binormal,
    TessFactor,
    PositionT,
    Fog,
    Depth,
    Sample,
};

constexpr uint32_t usage_flag(VertexUsage usage) { return 1u << static_cast<int>(usage); }

// Of a shader's input, such as "COLOR"; an unknown name counts as texture coordinates.
VertexUsage VertexUsage_FromSemantic(std::string_view name);

struct VertexElement {
    int offset;
    ElementType type;
    VertexUsage usage;
    uint32_t bit;
};

struct VertexFormat {
    static constexpr size_t kMaxElements = 32;

    void AddElement(ElementType type, VertexUsage usage);
    // The element that is the `index`-th of its usage, or null.
    const VertexElement* Find(VertexUsage usage, int index) const;
    bool HasPositionAndColour() const;

    int id = 0;
    std::vector<VertexElement> elements;
    uint32_t full_mask = 0;  // the bits of all elements
    int size = 0;
    uint32_t usage_flags = 0;
};

// A script's format, or null.
const VertexFormat* VertexFormat_Get(int id);
// The same, but also the built-in layouts.
const VertexFormat* VertexFormat_Describe(int format);
// Of either kind. An unknown id is reported and counts as 1.
int VertexFormat_Stride(int format);

// One format is built at a time. Misuse raises a script error, which names `function`.
void VertexFormat_Begin();
void VertexFormat_Add(ElementType type, VertexUsage usage, const char* function);
int VertexFormat_End();

void VertexFormat_Delete(int id);
void VertexFormat_FreeAll();
// Also starts the ids again.
void VertexFormat_Reset();

}  // namespace skl
