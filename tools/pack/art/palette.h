// The colours of the game. A ramp is a named run of colours from dark to light; those of the common ramps
// also have a character each.
#pragma once

#include <array>

#include "runtime/base/bytes.h"
#include "tools/pack/art/canvas.h"
#include "tools/pack/source/content.h"

namespace pack {

using Rgba = std::array<uint8_t, 4>;

// What each colour is replaced by.
using Recolouring = std::vector<Colour>;

class Palette {
public:
    explicit Palette(const Definitions& ramps);

    // The colours that a word stands for: a ramp ("steel"), steps of it ("steel.02"), colour characters, or
    // several of these joined by '+'.
    Colours colours(const std::string& word, const Statement& user) const;
    Colour colour(const std::string& word, const Statement& user) const;

    // From "from>to,from>to", each side a word of colours.
    Recolouring recolouring(const std::string& pairs, const Statement& user) const;
    // Moves every colour up or down its ramp.
    Recolouring lightening(int steps) const;

    bool is_drawable(char c) const { return c == kClear || c == kErase || is_colour(c); }
    Rgba rgba(Colour colour) const { return rgba_.at(colour); }

    // These add colours that no ramp has: the given one, and what shows when `over` is drawn on `under`.
    Colour mixed(Rgba rgba);
    Colour blend(Colour over, Colour under);

    // One byte a pixel, unless the picture has too many colours for that.
    skl::Bytes png(const Canvas& canvas) const;

private:
    static constexpr size_t kCharacters = 128;

    void add_ramp(const Statement& ramp);
    Colour add(Rgba rgba);
    Colours term(const std::string& word, const Statement& user) const;
    bool looks_like_a_name(const std::string& word) const;
    bool is_colour(char c) const { return c > 0 && rgba_[c][3] != 0; }
    Recolouring unchanged() const;

    std::vector<Rgba> rgba_{kCharacters};
    std::map<std::string, Colours> ramps_;
    std::map<Rgba, Colour> mixed_;
};

}  // namespace pack
