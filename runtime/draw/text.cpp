#include "runtime/draw/text.h"

#include "runtime/core/library/maths.h"
#include "runtime/draw/font_table.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/draw/line_breaking.h"
#include "runtime/draw/text_line.h"
#include "runtime/graphics/timing_bars.h"

namespace skl {
namespace {

struct TextState {
    int font = kDefaultFont;
    int halign = kAlignLeft;
    int valign = kAlignTop;
};
TextState g_text;

// Never destroyed: at exit its texture may be gone already.
std::unique_ptr<CFontSK>& default_font() {
    static auto* const font = new std::unique_ptr<CFontSK>;
    return *font;
}

// Both kinds of alignment count in halves of the text's extent.
int known_alignment(int alignment) { return alignment == 1 || alignment == 2 ? alignment : 0; }
float whole_pixel_offset(int alignment, int64_t extent) { return static_cast<float>(alignment * extent / 2); }
float exact_offset(int alignment, float extent) { return extent * (alignment * 0.5f); }

// A text cut into lines for the active font.
struct TextBlock {
    TextBlock(std::string_view text, int wanted_separation, int width)
        : font(Text_SelectActiveFont()),
          lines(Text_SplitLines(text, width, font)),
          separation(wanted_separation < 0 ? font.LineHeight() : wanted_separation) {}

    // `draw(x, y, line)`. The first line is at y.
    template <typename Draw>
    void draw_upright(float x, float y, Draw draw) const {
        for (const std::u32string& line : lines) {
            draw(
                g_text.halign == kAlignLeft ? x : x - whole_pixel_offset(g_text.halign, font.TextWidth(line)),
                y, line);
            y += static_cast<float>(separation);
        }
    }

    // `draw(at, line)`.
    template <typename Draw>
    void draw_transformed(QuadTransform at, Draw draw) const {
        const float sine = std::sin(Math_DegToRadFloat(at.angle));
        const float cosine = std::cos(Math_DegToRadFloat(at.angle));
        const Point step{sine * at.yscale * separation, cosine * at.yscale * separation};
        at.x -= exact_offset(g_text.valign, lines.size() * step.x);
        at.y -= exact_offset(g_text.valign, lines.size() * step.y);
        for (const std::u32string& line : lines) {
            const float back = exact_offset(g_text.halign, font.TextWidth(line) * at.xscale);
            draw(QuadTransform{at.x - back * cosine, at.y + back * sine, at.xscale, at.yscale, at.angle},
                 line);
            at.x += step.x;
            at.y += step.y;
        }
    }

    CFontSK& font;
    const TStringList lines;
    const int64_t separation;
};

}  // namespace

void Text_SetFont(int font) { g_text.font = Font_Exists(font) ? font : kDefaultFont; }
void Text_SetHAlign(int alignment) { g_text.halign = known_alignment(alignment); }
void Text_SetVAlign(int alignment) { g_text.valign = known_alignment(alignment); }
int Text_GetFont() { return g_text.font; }
int Text_GetHAlign() { return g_text.halign; }
int Text_GetVAlign() { return g_text.valign; }

CFontSK& Text_SelectActiveFont() {
    if (CFontSK* font = Font_Get(g_text.font)) return *font;
    if (!default_font()) default_font() = CFontSK::Default();
    return *default_font();
}

void Text_Draw(float x, float y, std::string_view text, int separation, int width) {
    const TimingScope bar(kBarText);
    const TextBlock block(text, separation == 0 ? kFontLineHeight : separation, width);
    y -= whole_pixel_offset(g_text.valign, block.font.LineHeight());
    y -= whole_pixel_offset(g_text.valign, (std::ssize(block.lines) - 1) * block.separation);
    block.draw_upright(x, y, [&](float left, float top, std::u32string_view line) {
        Font_DrawLine(block.font, left, top, line, Draw_GetColour(), Draw_GetAlpha());
    });
}

void Text_DrawColour(float x, float y, std::string_view text, int separation, int width,
                     const QuadColours& colours, float alpha) {
    const TextBlock block(text, separation, width);
    y -= whole_pixel_offset(g_text.valign, std::ssize(block.lines) * block.separation);
    block.draw_upright(x, y, [&](float left, float top, std::u32string_view line) {
        Font_DrawLineColour(block.font, left, top, line, colours, alpha);
    });
}

void Text_DrawTransformed(float x, float y, std::string_view text, int separation, int width, float xscale,
                          float yscale, float angle) {
    const TimingScope bar(kBarText);
    const TextBlock block(text, separation, width);
    block.draw_transformed(
        {x, y, xscale, yscale, angle}, [&](const QuadTransform& at, std::u32string_view line) {
            Font_DrawLineTransformed(block.font, at, line, Draw_GetColour(), Draw_GetAlpha());
        });
}

void Text_DrawTransformedColour(float x, float y, std::string_view text, int separation, int width,
                                float xscale, float yscale, float angle, const QuadColours& colours,
                                float alpha) {
    const TextBlock block(text, separation, width);
    block.draw_transformed({x, y, xscale, yscale, angle},
                           [&](const QuadTransform& at, std::u32string_view line) {
                               Font_DrawLineTransformedColour(block.font, at, line, colours, alpha);
                           });
}

int Text_Width(std::string_view text, int width) {
    const TextBlock block(text, kFontLineHeight, width);
    int widest = 0;
    for (const std::u32string& line : block.lines) widest = std::max(widest, block.font.TextWidth(line));
    return widest;
}

int Text_Height(std::string_view text, int separation, int width) {
    const TextBlock block(text, separation, width);
    if (block.lines.empty()) return 0;
    return to_int(
        static_cast<double>(block.font.LineHeight() + block.separation * (std::ssize(block.lines) - 1)));
}

void Text_ResetState() {
    g_text = {};
    g_DrawState.colour = g_DrawState.default_colour;
    g_DrawState.alpha = Graphics_AlphaToByte(1);
}

void Text_Shutdown() {
    default_font().reset();
    Text_ResetState();
}

}  // namespace skl
