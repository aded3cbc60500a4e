// Packs pictures onto texture pages. Each section has pages of its own, which the game can load apart.
#pragma once

#include "tools/pack/art/palette.h"
#include "tools/pack/writer/textures.h"

namespace pack {

class Atlas {
public:
    static constexpr int kPageSide = 2048;
    static constexpr int kLongestSide = kPageSide - 2;

    // The index of the page entry for the part `frame` of the picture. Equal pictures of a section share
    // their pixels.
    int add(const std::string& section, const Canvas& picture, const Box& frame);

    // Without cutting off its clear margins.
    int add_whole(const std::string& section, const Canvas& picture) {
        return add(section, picture, picture.area(), picture.area());
    }

    struct Packed {
        Textures textures;
        std::map<std::string, std::vector<int>> pages;  // by section
    };
    Packed finish(const Palette& palette) const;

private:
    struct Section {
        std::vector<Canvas> pictures;
        std::map<std::pair<int, Colours>, size_t> known;  // by width and pixels
    };
    struct Entry {
        std::string section;
        size_t picture;
        Box frame;  // relative to the picture's corner
    };

    int add(const std::string& section, const Canvas& picture, const Box& frame, const Box& used);

    std::map<std::string, Section> sections_;
    std::vector<Entry> entries_;
};

// The width of a roughly square page for so many pixels: a power of two, which keeps texture coordinates
// exact.
int page_width_for(double pixels, int widest);

// Draws the box of the picture with its corner at `at`, and repeats its outermost pixels around it, so that
// sampling at the very edge never meets a neighbour.
void draw_with_border(Canvas& page, const Canvas& picture, const Box& box, Point at);

}  // namespace pack
