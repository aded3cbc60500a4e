#include "runtime/draw/text_track.h"

#include <utility>

#include "runtime/base/utf8.h"
#include "runtime/draw/fonts/font.h"
#include "runtime/draw/text.h"
#include "runtime/draw/text_line.h"
#include "runtime/graphics/timing_bars.h"

namespace skl {
namespace {

// Removes the text up to the first of the separators, and the whole run of them, and gives that text.
std::u32string_view take_until(std::u32string_view& text, std::u32string_view separators) {
    const std::u32string_view taken = text.substr(0, text.find_first_of(separators));
    text.remove_prefix(std::min(text.find_first_not_of(separators, taken.size()), text.size()));
    return taken;
}

std::vector<TrackLine> wrap_paragraph(std::u32string_view rest, CFontSK& font, const TrackStyle& style) {
    const float space = font.GlyphAdvance(' ') + style.character_spacing;
    std::vector<TrackLine> lines;
    bool line_is_full = true;
    while (!rest.empty()) {
        const std::u32string_view from_word = rest;
        const std::u32string_view word = take_until(rest, U" ");
        if (word.empty()) continue;
        const float width = font.TextWidthN(from_word, word.size(), style.character_spacing);
        if (line_is_full || lines.back().width + width > style.box_width) {
            lines.push_back({.text = std::u32string(word), .width = width, .word_count = 1});
        } else {
            TrackLine& line = lines.back();
            line.text.append(U" ").append(word);
            line.width += space + width;
            ++line.word_count;
        }
        line_is_full = lines.back().width > style.box_width;
    }
    if (!lines.empty()) {
        TrackLine& last = lines.back();
        last.width = font.TextWidthN(last.text, last.text.size(), style.character_spacing);
    }
    return lines;
}

void align(TrackLayout& layout, const TrackStyle& style) {
    const float room = style.wrap ? static_cast<float>(style.box_width) : layout.width;
    const float spare_height = style.wrap ? style.box_height - layout.height : 0;
    for (TrackLine& line : layout.lines) {
        if (style.valign == kAlignMiddle) line.y += spare_height * 0.5f;
        if (style.valign == kAlignBottom) line.y += spare_height;

        const float spare = room - line.width;
        if (style.halign == kAlignCentre) line.x = spare * 0.5f;
        if (style.halign == kAlignRight) line.x = spare;
        if (style.halign == kAlignJustify && !line.last_in_paragraph && line.word_count > 1) {
            line.space_extra = spare / static_cast<float>(line.word_count - 1);
        }
    }
}

}  // namespace

TrackLayout Text_LayoutTrack(std::string_view text, const TrackStyle& style) {
    const TimingScope bar(kBarText);
    CFontSK& font = Text_SelectActiveFont();
    const float line_step = font.lineHeight + style.line_spacing;
    const std::u32string characters = utf8_decode(text);
    TrackLayout layout;
    float y = 0;
    for (std::u32string_view rest = characters; !rest.empty();) {
        const std::u32string_view paragraph = take_until(rest, U"\r\n");
        std::vector<TrackLine> lines;
        if (style.wrap) {
            lines = wrap_paragraph(paragraph, font, style);
        } else {
            const auto width = static_cast<float>(font.TextWidth(paragraph, style.character_spacing));
            lines.push_back({.text = std::u32string(paragraph), .width = width});
        }

        // Without wrapping, the whole text counts as one paragraph.
        const bool ends_paragraph = style.wrap || rest.empty();
        if (lines.empty()) y += line_step;
        for (TrackLine& line : lines) {
            line.y = std::exchange(y, y + line_step);
            line.last_in_paragraph = ends_paragraph && &line == &lines.back();
            layout.width = std::max(layout.width, line.width);
            layout.lines.push_back(std::move(line));
        }
        if (ends_paragraph) y += style.paragraph_spacing;
    }
    layout.height = y - style.line_spacing - style.paragraph_spacing;
    align(layout, style);
    return layout;
}

void Text_DrawTrackLines(float x, float y, const TrackLayout& layout, float character_spacing) {
    for (const TrackLine& line : layout.lines) {
        Font_DrawTrackLine(Text_SelectActiveFont(), x + line.x, y + line.y, line.text, Draw_GetColour(),
                           Draw_GetAlpha(), character_spacing, line.space_extra);
    }
}

}  // namespace skl
