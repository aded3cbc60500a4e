// The one palette of the game. A colour is a character; a ramp is a named run of colours from dark to light.
#pragma once

#include <array>

#include "runtime/base/bytes.h"
#include "tools/pack/art/canvas.h"
#include "tools/pack/source/content.h"

namespace pack {

using Rgba = std::array<uint8_t, 4>;

// What each colour is replaced by.
using Recolouring = std::array<char, 128>;

class Palette {
public:
    explicit Palette(const Definitions& ramps);

    // The colours that a word stands for: a ramp ("steel"), one step of it ("steel.2") or colour characters.
    std::string colours(const std::string& word, const Statement& user) const;
    char colour(const std::string& word, const Statement& user) const;

    // From "from>to,from>to", each side a word of colours.
    Recolouring recolouring(const std::string& pairs, const Statement& user) const;
    // Moves every colour up or down its ramp.
    Recolouring lightening(int steps) const;

    bool is_drawable(char c) const { return c == kClear || c == kErase || is_colour(c); }
    Rgba rgba(char colour) const { return rgba_.at(colour); }
    skl::Bytes png(const Canvas& canvas) const;

private:
    bool is_colour(char c) const { return c > 0 && rgba_[c][3] != 0; }

    std::array<Rgba, 128> rgba_{};
    std::map<std::string, std::string> ramps_;
};

}  // namespace pack
