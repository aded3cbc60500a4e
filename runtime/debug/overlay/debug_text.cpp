#include "runtime/debug/overlay/debug_text.h"

#include <cmath>
#include <utility>

#include "runtime/base/numeric.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/images/builtin_images.h"
#include "runtime/graphics/textures/platform_texture.h"

namespace skl {
namespace {

constexpr size_t kLongestText = 2047;
constexpr float kTabWidth = 64;
constexpr float kTextDepth = 0.7f;

PlatformTexture* g_font = nullptr;

void draw_quad(PlatformTexture* texture, const RectF& area, const RectF& source, uint32_t colour,
               float depth) {
    const auto corner = [&](float RectF::*x, float RectF::*y) {
        return TexturedVertex{source.*x, source.*y, colour, area.*x, area.*y, depth};
    };
    auto* vertices = VertexBuilder_Alloc<TexturedVertex>(Primitive::TriangleList, texture, 6);
    vertices[0] = vertices[5] = corner(&RectF::left, &RectF::top);
    vertices[1] = corner(&RectF::right, &RectF::top);
    vertices[2] = vertices[3] = corner(&RectF::right, &RectF::bottom);
    vertices[4] = corner(&RectF::left, &RectF::bottom);
}

RectF source_of(DebugGlyph glyph) {
    constexpr float kWidth = kDebugFontWidth, kHeight = kDebugFontHeight;
    return {glyph.x / kWidth, glyph.y / kHeight, (glyph.x + glyph.width) / kWidth,
            (glyph.y + glyph.height) / kHeight};
}

}  // namespace

int Debug_DrawText(float x, float y, uint32_t colour, std::string_view text, Point scale) {
    if (!g_font) g_font = EmbeddedImage_CreateTexture(kDebugFontImage);
    const float top = std::trunc(y);
    float pen = std::trunc(x);
    for (const uint8_t character : text.substr(0, kLongestText)) {
        if (character == '\t') {
            pen = std::ceil(pen / kTabWidth) * kTabWidth;
            continue;
        }
        const DebugGlyph glyph = DebugFont_Glyph(character);
        const RectF area{pen, top, pen + glyph.width * scale.x, top + glyph.height * scale.y};
        if (character > ' ' && character <= kDebugFontLastCharacter)
            draw_quad(g_font, area, source_of(glyph), colour, kTextDepth);
        pen = area.right;
    }
    return to_int(pen - x);
}

int Debug_DrawTextOutlined(float x, float y, uint32_t outline, uint32_t colour, std::string_view text) {
    for (const Point offset : {Point{-1, -1}, Point{1, -1}, Point{-1, 1}, Point{1, 1}})
        Debug_DrawText(x + offset.x, y + offset.y, outline, text);
    return Debug_DrawText(x, y, colour, text) + 2;
}

int Debug_DrawTextCentred(float y, int width, uint32_t colour, std::string_view text) {
    const int left = (width + 1 - Debug_TextWidth(text)) / 2;
    return Debug_DrawText(left, y, colour, text);
}

int Debug_TextWidth(std::string_view text) {
    int width = 0;
    for (const uint8_t character : text.substr(0, kLongestText)) width += DebugFont_Glyph(character).width;
    return width;
}

int Debug_LineHeight() { return DebugFont_Glyph(' ').height; }

void Debug_DrawRect(const RectF& area, uint32_t colour, float depth) {
    draw_quad(nullptr, area, {}, colour, depth);
}

void Debug_FreeFont() {
    if (g_font) GR_D3D_FreeTexture(std::exchange(g_font, nullptr));
}

}  // namespace skl
