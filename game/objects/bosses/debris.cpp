#include "game/objects/bosses/debris.h"

namespace game {
namespace {

constexpr double kBounce = 0.3;
constexpr int kLongestFall = 90;

}  // namespace

Num Ground::below(Num place) const {
    const Num column = floor((place - left_edge_) / kColumn);
    return heights_[clamp(column, 0, static_cast<int>(heights_.size()) - 1).to_int()];
}

Num Ground::lowest(Num from, Num to) const {
    Num deepest = below(to);
    for (Num place = from; place < to; place += kColumn) deepest = max(deepest, below(place));
    return deepest;
}

Throw::Throw(Point blast, const Shards& shards, int piece, int number) : from_(shards.place(piece)) {
    away_ = (from_.x - blast.x) * 0.022 + (scatter(number) - 0.5) * 1.8;
    upwards_ = 1 + 2.4 * scatter(number + 1) - (from_.y - blast.y) * 0.012;
    quarter_turns_ = round((scatter(number + 3) - 0.5) * 10);
    const bool is_long = shards.half_width() > 1.5 * shards.half_height();
    if (is_long) quarter_turns_ = 2 * round(quarter_turns_ / 2);
    const bool upright = quarter_turns_ % 2 == 0;
    half_width_ = upright ? shards.half_width() : shards.half_height();
    half_height_ = (upright ? shards.half_height() : shards.half_width()) * 0.8 - 2 * scatter(number + 2);
}

Flight Throw::after(Num time, const Ground& ground) const {
    const Landing landing = land(ground);
    const Num depth = max(landing.height - from_.y, 0);
    const Num hit = std::sqrt((upwards_ * upwards_ + 2 * kGravity * depth).value());
    const Num fallen = (upwards_ + hit) / kGravity, hop = 2 * kBounce * hit / kGravity;
    const Num rest = fallen + hop;

    const Num hopping = clamp(time - fallen, 0, hop);
    Point at{across(min(min(time, fallen), landing.drift)), height(min(time, fallen))};
    at.y -= hopping * (kBounce * hit - kGravity * hopping / 2);
    const Num hop_ends = across(min(fallen, landing.drift)) + away_ * hop / 2;
    if (rest_height(ground, hop_ends) == landing.height) at.x += away_ * hopping / 2;
    return {at, 90 * quarter_turns_ * min(time, rest) / rest, time >= rest};
}

// It must not overhang an edge.
Num Throw::rest_height(const Ground& ground, Num place) const {
    return ground.lowest(place - half_width_, place + half_width_) - half_height_;
}

// On its way down. Where it is too low for the ground ahead, that is a bank, and stops it.
Throw::Landing Throw::land(const Ground& ground) const {
    constexpr int kStep = 2;
    const Num top = max(upwards_ / kGravity, 0);
    Num drift = kLongestFall;
    for (Num time = top; time < kLongestFall; time += kStep) {
        Num rests = rest_height(ground, across(min(time, drift)));
        if (height(time) < rests) continue;
        if (time == top || height(time - kStep) < rests) return {rests, drift};
        drift = time - kStep;
        rests = rest_height(ground, across(drift));
        if (height(time) >= rests) return {rests, drift};
    }
    return {kNoFloor, drift};
}

}  // namespace game
