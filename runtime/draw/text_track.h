// Text laid out in a box, with spacing and justification, as the text tracks of sequences show it.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace skl {

inline constexpr int kAlignJustify = 3;

struct TrackStyle {
    int box_width = 0, box_height = 0;
    int halign = 0, valign = 0;
    bool wrap = false;  // without it the box is ignored
    float character_spacing = 0, line_spacing = 0, paragraph_spacing = 0;
};

struct TrackLine {
    std::u32string text;
    float x = 0, y = 0;
    float space_extra = 0;  // behind every space, to justify the line
    float width = 0;
    bool last_in_paragraph = false;
    int word_count = 0;
};

struct TrackLayout {
    std::vector<TrackLine> lines;
    float width = 0, height = 0;
};

// Both use the current font. A run of line ends is one paragraph break.
TrackLayout Text_LayoutTrack(std::string_view text, const TrackStyle& style);
void Text_DrawTrackLines(float x, float y, const TrackLayout& layout, float character_spacing);

}  // namespace skl
