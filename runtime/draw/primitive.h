// The primitive builder: scripts begin a primitive, add its vertices one by one and end it.
#pragma once

#include <cstddef>
#include <cstdint>

namespace skl {

struct PlatformTexture;

// Further vertices are dropped.
inline constexpr size_t kMostPrimitiveVertices = 1001;

// `type` is a primitive type of the batcher. `texture` is a slot id, the address of a page entry or -1;
// anything else raises.
void Draw_PrimitiveBegin(int type, int64_t texture = -1);

void Draw_Vertex(float x, float y);
void Draw_VertexColour(float x, float y, uint32_t colour, float alpha);

// With a page entry, 0 to 1 spans the entry's image.
void Draw_VertexTexture(float x, float y, float u, float v);
void Draw_VertexTextureColour(float x, float y, float u, float v, uint32_t colour, float alpha);

// The vertices stay until the next begin, so ending twice draws them twice.
void Draw_PrimitiveEnd();

// That of the last begin, or null.
PlatformTexture* Draw_PrimitiveTexture();

// Forgets the primitive.
void Draw_PrimitiveReset();

}  // namespace skl
