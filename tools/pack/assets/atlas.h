// Packs pictures onto texture pages.
#pragma once

#include "tools/pack/art/palette.h"
#include "tools/pack/writer/textures.h"

namespace pack {

class Atlas {
public:
    static constexpr int kPageSide = 2048;
    static constexpr int kLongestSide = kPageSide - 2;

    // The index of the page entry for the part `frame` of the picture. Equal pictures share their pixels.
    int add(const Canvas& picture, const Box& frame);

    // Without cutting off its clear margins.
    int add_whole(const Canvas& picture) { return add(picture, picture.area(), picture.area()); }

    Textures finish(const Palette& palette) const;

private:
    struct Entry {
        size_t picture;
        Box frame;  // relative to the picture's corner
    };

    int add(const Canvas& picture, const Box& frame, const Box& used);

    std::vector<Canvas> pictures_;
    std::map<std::pair<int, Colours>, size_t> known_;  // by width and pixels
    std::vector<Entry> entries_;
};

// Draws the box of the picture with its corner at `at`, and repeats its outermost pixels around it, so that
// sampling at the very edge never meets a neighbour.
void draw_with_border(Canvas& page, const Canvas& picture, const Box& box, Point at);

}  // namespace pack
