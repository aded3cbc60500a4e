// The plain geometry that the bot reckons in.
#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

namespace game::bot {

struct Spot {
    double x = 0, y = 0;

    bool operator==(const Spot&) const = default;
};

struct Span {
    double from = 0, to = 0;

    bool operator==(const Span&) const = default;

    double length() const { return to - from; }
    double middle() const { return (from + to) / 2; }
    double nearest(double value) const { return std::clamp(value, from, to); }
    // How far inside the value lies; negative outside.
    double depth_of(double value) const { return std::min(value - from, to - value); }
    bool contains(double value) const { return depth_of(value) >= 0; }
    // Negative where they overlap.
    double gap_to(Span other) const { return std::max(other.from - to, from - other.to); }

    Span shifted(double by) const { return {from + by, to + by}; }
    Span widened(double by) const { return {from - by, to + by}; }
    // To no less than its middle.
    Span narrowed(double by) const { return widened(-std::min(by, length() / 2)).ordered(); }
    Span joined(Span other) const { return {std::min(from, other.from), std::max(to, other.to)}; }
    Span ordered() const { return {std::min(from, to), std::max(from, to)}; }
};

struct Box {
    Span across, upright;

    static Box at(Spot spot) { return {{spot.x, spot.x}, {spot.y, spot.y}}; }
    bool operator==(const Box&) const = default;

    double top() const { return upright.from; }
    double bottom() const { return upright.to; }
    Spot middle() const { return {across.middle(), upright.middle()}; }
    bool contains(Spot spot) const { return across.contains(spot.x) && upright.contains(spot.y); }
    bool overlaps(const Box& other) const {
        return across.gap_to(other.across) < 0 && upright.gap_to(other.upright) < 0;
    }
    Box widened(double sideways, double vertically) const {
        return {across.widened(sideways), upright.widened(vertically)};
    }
};

// Each is -1, 0 or 1, as on the controls.
struct Heading {
    int across = 0, downwards = 0;

    bool operator==(const Heading&) const = default;
};

// The direction key that leads from one x to another; 0 when it is near enough.
inline int way_to(double from, double to, double near_enough = 1) {
    return std::abs(to - from) <= near_enough ? 0 : to > from ? 1 : -1;
}

inline double distance(Spot a, Spot b) { return std::hypot(a.x - b.x, a.y - b.y); }

// After how many pixels a line meets the box, if it does.
inline std::optional<double> meets_after(Spot from, Heading heading, const Box& box) {
    Span inside{0, INFINITY};
    const auto clip = [&](double origin, int way, Span span) {
        if (way == 0) return span.contains(origin);
        const Span crossing = Span{(span.from - origin) * way, (span.to - origin) * way}.ordered();
        inside = {std::max(inside.from, crossing.from), std::min(inside.to, crossing.to)};
        return inside.from <= inside.to;
    };
    if (!clip(from.x, heading.across, box.across) || !clip(from.y, heading.downwards, box.upright)) return {};
    return inside.from;
}

}  // namespace game::bot
