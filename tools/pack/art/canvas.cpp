#include "tools/pack/art/canvas.h"

#include <algorithm>
#include <stdexcept>

namespace pack {

Box Box::united(const Box& other) const {
    if (empty()) return other;
    if (other.empty()) return *this;
    const int left = std::min(x, other.x);
    const int top = std::min(y, other.y);
    return {left, top, std::max(right(), other.right()) - left, std::max(bottom(), other.bottom()) - top};
}

void Canvas::set(int x, int y, char colour) {
    if (!area_.contains(x, y)) {
        if (colour == kClear) return;
        reserve({x, y, 1, 1});
    }
    pixels_[position(x, y)] = colour;
}

void Canvas::reserve(const Box& box) {
    const Box needed = area_.united(box);
    if (needed != area_) *this = cropped(needed);
}

Box Canvas::bounds() const {
    Box box;
    area_.each([&](int x, int y) {
        if (has(x, y) && !box.contains(x, y)) box = box.united({x, y, 1, 1});
    });
    return box;
}

Canvas Canvas::cropped(const Box& box) const {
    constexpr int kLongestSide = 16384;
    if (box.w > kLongestSide || box.h > kLongestSide) throw std::length_error("the picture is too large");
    Canvas part;
    if (box.empty()) return part;
    part.area_ = box;
    part.pixels_.reserve(static_cast<size_t>(box.w) * box.h);
    box.each([&](int x, int y) { part.pixels_ += at(x, y); });
    return part;
}

char Canvas::repeated(int x, int y) const {
    if (area_.empty()) return kClear;
    return at(area_.x + wrapped(x - area_.x, area_.w), area_.y + wrapped(y - area_.y, area_.h));
}

}  // namespace pack
