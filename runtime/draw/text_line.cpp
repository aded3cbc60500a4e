#include "runtime/draw/text_line.h"

#include "runtime/core/library/maths.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/graphics/render_states.h"
#include "runtime/graphics/shader.h"
#include "runtime/sprites/sprite_table.h"

namespace skl {
namespace {

constexpr char kSdfShaderName[] = "__zv_sdf_shader";

// Draws with the distance-field shader and linear filtering, unless the game has set a shader of its own.
class [[nodiscard]] SdfScope {
public:
    explicit SdfScope(const CFontSK& font) {
        if (!font.sdfEnabled || Shader_Requested()) return;
        CShader* shader = Shader_GetByIndex(Shader_FindByName(kSdfShaderName));
        if (!shader || shader->error) return;
        Shader_Select(shader);
        stage_ = shader->base_texture_stage;
        swap_filters();
    }
    ~SdfScope() {
        if (!stage_) return;
        Shader_Select(nullptr);
        swap_filters();
    }
    SdfScope(const SdfScope&) = delete;
    SdfScope& operator=(const SdfScope&) = delete;

private:
    void swap_filters() {
        for (auto& [state, value] : filters_) {
            g_RenderStates.SetSamplerState(
                *stage_, state, std::exchange(value, g_RenderStates.GetSamplerState(*stage_, state)));
        }
    }

    std::optional<int> stage_;
    std::pair<SamplerState, int> filters_[2] = {{SamplerState::MagFilter, kFilterLinear},
                                                {SamplerState::MinFilter, kFilterLinear}};
};

// All that the five kinds of line differ in.
struct LineStyle {
    QuadTransform at;  // the angle in degrees
    QuadColours colours;
    float alpha;
    bool transformed = false;
    bool gradient = false;
    float origin_shift = 0;  // moves the text of a sprite font by so many times the sprite's origin
    float character_spacing = 0;
    float space_extra = 0;
};

class LinePainter {
public:
    LinePainter(CFontSK& font, const LineStyle& style)
        : font_(font),
          style_(style),
          xscale_(style.at.xscale * font.scaleX),
          yscale_(style.at.yscale * font.scaleY),
          radians_(Math_DegToRadFloat(style.at.angle)),
          sine_(std::sin(radians_)),
          cosine_(std::cos(radians_)),
          pen_(moved({style.at.x, style.at.y}, 0, -static_cast<float>(font.ascenderOffset) * yscale_)) {}

    void draw(std::u32string_view text) {
        if (text.empty()) return;
        if (style_.gradient) line_width_ = static_cast<float>(font_.TextWidth(text));
        if (font_.spriteIndex != CFontSK::kNoSprite) {
            if (const CSprite* sprite = Sprite_Get(font_.spriteIndex)) draw_frames(*sprite, text);
        } else if (const TextureSlot* slot = GR_Texture_Resolve(font_.GetTexture().slot)) {
            const SdfScope sdf(font_);
            draw_glyphs(*slot, text);
        }
    }

private:
    // Along the line and down from it.
    Point moved(Point from, float along, float down) const {
        return {from.x + (along * cosine_ + down * sine_), from.y + (down * cosine_ - along * sine_)};
    }

    void advance(const FontGlyph* glyph, float extra) {
        const float shift = glyph ? glyph->shift : 0;
        pen_ = moved(pen_, shift * xscale_ + style_.character_spacing + extra, 0);
        width_done_ += shift * font_.scaleX;
    }

    QuadColours gradient_of(const FontGlyph& glyph) const {
        const auto [top_left, top_right, bottom_right, bottom_left] = style_.colours;
        const float left = line_width_ != 0 ? width_done_ / line_width_ : 0;
        const float right = line_width_ != 0 ? (width_done_ + glyph.shift * font_.scaleX) / line_width_ : 0;
        return {Colour_Merge(top_left, top_right, left), Colour_Merge(top_left, top_right, right),
                Colour_Merge(bottom_left, bottom_right, right),
                Colour_Merge(bottom_left, bottom_right, left)};
    }

    void draw_frames(const CSprite& sprite, std::u32string_view text) {
        pen_ = moved(pen_, style_.origin_shift * sprite.xoffset * xscale_,
                     style_.origin_shift * sprite.yoffset * yscale_);
        for (const char32_t character : text) {
            const FontGlyph* glyph = font_.FindGlyph(character);
            if (glyph && character != ' ') draw_frame(sprite, *glyph);
            if (glyph) advance(glyph, 0);
        }
    }

    void draw_frame(const CSprite& sprite, const FontGlyph& glyph) const {
        const Point at = moved(pen_, glyph.offset * xscale_, 0);
        if (style_.gradient) {
            const QuadRegion whole{0, 0, static_cast<float>(sprite.width), static_cast<float>(sprite.height)};
            sprite.DrawGeneral(glyph.w, whole, at.x, at.y, xscale_, yscale_, style_.at.angle,
                               gradient_of(glyph), style_.alpha);
        } else {
            sprite.Draw({static_cast<float>(glyph.w), at.x, at.y, xscale_, yscale_, style_.at.angle,
                         style_.colours[0], style_.alpha});
        }
    }

    void draw_glyphs(const TextureSlot& slot, std::u32string_view text) {
        const bool kerns_across_gaps = style_.transformed || style_.gradient;
        const FontGlyph* previous = nullptr;
        for (const char32_t character : text) {
            const FontGlyph* glyph = font_.FindGlyph(character);
            if (glyph && previous)
                pen_ = moved(pen_, CFontSK::FindKerning(previous->character, *glyph) * xscale_, 0);
            if (glyph && glyph->has_image()) draw_glyph(slot, *glyph);
            advance(glyph, character == ' ' ? style_.space_extra : 0);
            if (glyph || !kerns_across_gaps) previous = glyph;
        }
    }

    // The quad has a border of one texel, so that filtering fades the glyph's edge instead of cutting it.
    void draw_glyph(const TextureSlot& slot, const FontGlyph& glyph) const {
        const float spread = font_.sdfEnabled ? static_cast<float>(font_.sdfSpread) : 0;
        const Point corner = style_.transformed
                                 ? moved(pen_, (glyph.offset - spread - 1) * xscale_, -(spread + 1) * yscale_)
                                 : moved(pen_, (glyph.offset - spread) * xscale_ - 1, -(spread + 1));
        const QuadRegion region{glyph.x - 1.0f, glyph.y - 1.0f, glyph.w + 2.0f, glyph.h + 2.0f};
        if (!style_.gradient) return write_quad(slot, region, corner);

        const QuadTransform at{corner.x, corner.y, xscale_, yscale_, radians_};
        if (font_.pageEntry) {
            // Glyphs count from the stored image, and know nothing of the frame that it was cropped from.
            TexturePageEntry sheet = *font_.pageEntry;
            sheet.target_x = sheet.target_y = 0;
            sheet.target_width = sheet.source_width;
            sheet.target_height = sheet.source_height;
            GR_TPE_DrawGeneral(&sheet, region, at, gradient_of(glyph), style_.alpha);
        } else {
            GR_Texture_DrawGeneral(font_.GetTexture().slot, region, at, gradient_of(glyph), style_.alpha);
        }
    }

    void write_quad(const TextureSlot& slot, const QuadRegion& region, Point corner) const {
        const float inset = font_.texelInset;
        const float left = region.left + (font_.pageEntry ? font_.pageEntry->source_x : 0);
        const float top = region.top + (font_.pageEntry ? font_.pageEntry->source_y : 0);
        const RectF uv{(left - inset) * slot.inverse_width, (top - inset) * slot.inverse_height,
                       (left + region.width + inset) * slot.inverse_width,
                       (top + region.height + inset) * slot.inverse_height};

        const float right = region.width * xscale_ + inset;
        const float bottom = region.height * yscale_ + inset;
        const QuadCorners corners{moved(corner, -inset, -inset), moved(corner, right, -inset),
                                  moved(corner, right, bottom), moved(corner, -inset, bottom)};
        GR_Texture_WriteQuad(slot.texture, corners, uv, Draw_QuadColours(style_.colours[0], style_.alpha));
    }

    CFontSK& font_;
    const LineStyle& style_;
    const float xscale_, yscale_;
    const float radians_, sine_, cosine_;
    Point pen_;
    float line_width_ = 0, width_done_ = 0;  // for the gradient
};

void draw_line(CFontSK& font, std::u32string_view text, const LineStyle& style) {
    LinePainter(font, style).draw(text);
}

}  // namespace

void Font_DrawLine(CFontSK& font, float x, float y, std::u32string_view text, uint32_t colour, float alpha) {
    draw_line(font, text, {.at = {x, y}, .colours = {colour}, .alpha = alpha});
}

void Font_DrawLineColour(CFontSK& font, float x, float y, std::u32string_view text,
                         const QuadColours& colours, float alpha) {
    draw_line(font, text,
              {.at = {x, y}, .colours = colours, .alpha = alpha, .gradient = true, .origin_shift = -1});
}

void Font_DrawLineTransformed(CFontSK& font, const QuadTransform& at, std::u32string_view text,
                              uint32_t colour, float alpha) {
    draw_line(font, text, {.at = at, .colours = {colour}, .alpha = alpha, .transformed = true});
}

void Font_DrawLineTransformedColour(CFontSK& font, const QuadTransform& at, std::u32string_view text,
                                    const QuadColours& colours, float alpha) {
    draw_line(font, text,
              {.at = at,
               .colours = colours,
               .alpha = alpha,
               .transformed = true,
               .gradient = true,
               .origin_shift = -1});
}

void Font_DrawTrackLine(CFontSK& font, float x, float y, std::u32string_view text, uint32_t colour,
                        float alpha, float character_spacing, float space_extra) {
    const float below_baseline = (static_cast<float>(font.lineHeight) - font.ascender) * font.scaleY;
    draw_line(font, text,
              {.at = {x, y + below_baseline},
               .colours = {colour},
               .alpha = alpha,
               .origin_shift = 1,
               .character_spacing = character_spacing,
               .space_extra = space_extra});
}

}  // namespace skl
