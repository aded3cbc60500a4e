// How the pieces of a boss fly, and where they come to rest.
#pragma once

#include "game/objects/bosses/shards.h"

namespace game {

inline constexpr double kGravity = 0.14;
inline constexpr int kNoFloor = 10000;

class Ground {
public:
    static constexpr int kColumn = 16;

    // The heights of so many columns, from the left edge on.
    Ground(Num left_edge, std::vector<Num> heights) : left_edge_(left_edge), heights_(std::move(heights)) {}

    Num below(Num place) const;
    Num lowest(Num from, Num to) const;

private:
    Num left_edge_;
    std::vector<Num> heights_;
};

struct Flight {
    Point at;
    Num angle;
    bool rests;
};

// The way of one piece: it rises from the blast, falls, bounces once and comes to rest on a side.
class Throw {
public:
    Throw(Point blast, const Shards& shards, int piece, int number);

    Flight after(Num time, const Ground& ground) const;

private:
    struct Landing {
        Num height;
        Num drift;  // for how long it flies sideways
    };

    Num across(Num time) const { return from_.x + away_ * time; }
    Num height(Num time) const { return from_.y - upwards_ * time + kGravity * time * time / 2; }
    Num rest_height(const Ground& ground, Num place) const;
    Landing land(const Ground& ground) const;

    Point from_;
    Num away_, upwards_, quarter_turns_;
    Num half_width_, half_height_;
};

}  // namespace game
