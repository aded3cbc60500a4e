// A picture in palette colours on an unbounded plane. The point (0, 0) is the picture's origin, so parts
// are put together relative to it and a sprite's size follows from what was drawn.
#pragma once

#include <string>

namespace pack {

struct Point {
    int x = 0, y = 0;
};

struct Box {
    int x = 0, y = 0, w = 0, h = 0;

    int right() const { return x + w; }  // exclusive, like bottom()
    int bottom() const { return y + h; }
    bool empty() const { return w <= 0 || h <= 0; }
    bool contains(int px, int py) const { return px >= x && py >= y && px < right() && py < bottom(); }
    Box grown(int by) const { return {x - by, y - by, w + 2 * by, h + 2 * by}; }
    Box united(const Box& other) const;
    Box intersected(const Box& other) const;
    bool operator==(const Box&) const = default;

    template <typename Visit>
    void each(Visit visit) const {
        for (int py = y; py < bottom(); ++py) {
            for (int px = x; px < right(); ++px) visit(px, py);
        }
    }
};

// A character of the palette, or a number above those for a step of a ramp that has only a name.
using Colour = char16_t;
using Colours = std::u16string;

inline constexpr char kClear = '.';
inline constexpr char kErase = '_';  // drawing it makes a pixel clear again

// The remainder from 0 up to the divisor, also of negative coordinates.
inline int wrapped(int value, int divisor) { return (value % divisor + divisor) % divisor; }

class Canvas {
public:
    Colour at(int x, int y) const { return area_.contains(x, y) ? pixels_[position(x, y)] : kClear; }
    bool has(int x, int y) const { return at(x, y) != kClear; }
    void set(int x, int y, Colour colour) {
        if (!area_.contains(x, y)) {
            if (colour == kClear) return;
            reserve({x, y, 1, 1});
        }
        pixels_[position(x, y)] = colour;
    }

    // Makes room in advance. A picture's area also is its period when it is repeated.
    void reserve(const Box& box);
    const Box& area() const { return area_; }

    // The smallest box around the pixels that are not clear.
    Box bounds() const;
    Canvas cropped(const Box& box) const;
    Colour repeated(int x, int y) const;

    // Row by row over the area.
    const Colours& pixels() const { return pixels_; }

private:
    size_t position(int x, int y) const { return static_cast<size_t>(y - area_.y) * area_.w + (x - area_.x); }

    Box area_;
    Colours pixels_;
};

}  // namespace pack
