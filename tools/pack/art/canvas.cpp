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

Box Box::intersected(const Box& other) const {
    const int left = std::max(x, other.x);
    const int top = std::max(y, other.y);
    const Box both{left, top, std::min(right(), other.right()) - left,
                   std::min(bottom(), other.bottom()) - top};
    return both.empty() ? Box{} : both;
}

void Canvas::reserve(const Box& box) {
    const Box needed = area_.united(box);
    if (needed != area_) *this = cropped(needed);
}

Box Canvas::bounds() const {
    Box box;
    for (int y = area_.y; y < area_.bottom(); ++y) {
        const std::u16string_view row(&pixels_[position(area_.x, y)], area_.w);
        const size_t first = row.find_first_not_of(kClear);
        if (first == row.npos) continue;
        const size_t length = row.find_last_not_of(kClear) + 1 - first;
        box = box.united({area_.x + static_cast<int>(first), y, static_cast<int>(length), 1});
    }
    return box;
}

Canvas Canvas::cropped(const Box& box) const {
    constexpr int kLongestSide = 16384;
    if (box.w > kLongestSide || box.h > kLongestSide) throw std::length_error("the picture is too large");
    Canvas part;
    if (box.empty()) return part;
    part.area_ = box;
    part.pixels_.assign(static_cast<size_t>(box.w) * box.h, kClear);
    const Box kept = box.intersected(area_);
    for (int y = kept.y; y < kept.bottom(); ++y)
        std::copy_n(&pixels_[position(kept.x, y)], kept.w, &part.pixels_[part.position(kept.x, y)]);
    return part;
}

Colour Canvas::repeated(int x, int y) const {
    if (area_.empty()) return kClear;
    return at(area_.x + wrapped(x - area_.x, area_.w), area_.y + wrapped(y - area_.y, area_.h));
}

}  // namespace pack
