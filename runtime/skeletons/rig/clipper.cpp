#include "runtime/skeletons/rig/clipper.h"

#include <algorithm>

namespace skl::rig {
namespace {

float leftness(Point from, Point to, Point point) { return cross(to - from, point - from); }

// A vertex between its neighbours.
struct Corner {
    Corner(const std::vector<Point>& outline, size_t index)
        : before(outline[(index + outline.size() - 1) % outline.size()]),
          tip(outline[index]),
          after(outline[(index + 1) % outline.size()]) {}

    bool is_reflex() const { return leftness(before, tip, after) < 0; }
    bool covers(Point point) const {
        return point != before && point != tip && point != after && leftness(before, tip, point) >= 0 &&
               leftness(tip, after, point) >= 0 && leftness(after, before, point) >= 0;
    }

    Point before, tip, after;
};

bool is_convex(const std::vector<Point>& outline) {
    for (size_t i = 0; i < outline.size(); ++i) {
        if (Corner(outline, i).is_reflex()) return false;
    }
    return true;
}

// A corner that can be cut off. An outline that crosses itself may have none, and then any will do.
size_t find_ear(const std::vector<Point>& outline) {
    for (size_t i = 0; i < outline.size(); ++i) {
        const Corner corner(outline, i);
        if (!corner.is_reflex() && std::ranges::none_of(outline, [&](Point p) { return corner.covers(p); }))
            return i;
    }
    return 0;
}

float twice_the_area(const std::vector<Point>& outline) {
    float sum = 0;
    for (size_t i = 2; i < outline.size(); ++i) sum += leftness(outline[0], outline[i - 1], outline[i]);
    return sum;
}

}  // namespace

void Clipper::set_outline(std::vector<Point> outline) {
    if (twice_the_area(outline) < 0) std::ranges::reverse(outline);
    pieces_.clear();
    while (outline.size() > 3 && !is_convex(outline)) {
        const size_t ear = find_ear(outline);
        const Corner corner(outline, ear);
        pieces_.push_back({corner.before, corner.tip, corner.after});
        outline.erase(outline.begin() + static_cast<ptrdiff_t>(ear));
    }
    pieces_.push_back(std::move(outline));
    std::erase_if(pieces_, [](const std::vector<Point>& piece) { return !(twice_the_area(piece) > 0); });
}

void Clipper::cut_along(Point from, Point to) {
    std::swap(shape_, uncut_);
    shape_.clear();
    for (size_t i = 0; i < uncut_.size(); ++i) {
        const MeshVertex& a = uncut_[i];
        const MeshVertex& b = uncut_[(i + 1) % uncut_.size()];
        const float side_a = leftness(from, to, a.position), side_b = leftness(from, to, b.position);
        if (side_a >= 0) shape_.push_back(a);
        if ((side_a > 0 && side_b < 0) || (side_a < 0 && side_b > 0)) {
            const float along = side_a / (side_a - side_b);
            shape_.push_back({mixed(a.position, b.position, along), mixed(a.texel, b.texel, along)});
        }
    }
}

std::span<const MeshVertex> Clipper::clip(std::span<const Point> positions, std::span<const Point> texels,
                                          std::span<const uint16_t> triangles) {
    result_.clear();
    for (size_t first = 0; first < triangles.size(); first += 3) {
        for (const std::vector<Point>& piece : pieces_) {
            shape_.clear();
            for (const uint16_t vertex : triangles.subspan(first, 3))
                shape_.push_back({positions[vertex], texels[vertex]});
            for (size_t i = 0; i < piece.size() && !shape_.empty(); ++i)
                cut_along(piece[i], piece[(i + 1) % piece.size()]);
            for (size_t i = 2; i < shape_.size(); ++i)
                result_.insert(result_.end(), {shape_[0], shape_[i - 1], shape_[i]});
        }
    }
    return result_;
}

}  // namespace skl::rig
