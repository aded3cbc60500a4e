#include "tests/game/bot/flight.h"

namespace game::bot {
namespace {

constexpr double kFastestFall = 6;
constexpr double kDropDepth = 4;
// A player stands so far above the ground. Until he has fallen by it, turning back puts him on the corner
// again.
constexpr double kSoleGap = 1;
constexpr double kBodyHeight = 32;
constexpr double kJumpHeight = 56;
constexpr double kTuckedReach = 9, kUprightReach = 1;  // ground so far above the feet still catches them
constexpr double kSideMargin = 8, kHeadroom = 19;      // at which the view's edges hold the feet
constexpr double kSureFooting = 8;
constexpr double kLongestToeHold = kHalfWidth - 0.75;  // the game rounds its probes
constexpr int kLongestFlight = 200;

bool is_over(const Flier& flier, const Piece& piece) {
    return piece.box.across.depth_of(flier.feet.x) > -kHalfWidth;
}

void fly_across(Flier& flier, int way, const std::vector<Piece>& around) {
    double reach = flier.gait.run;
    for (const Piece& piece : around) {
        const Box& box = piece.box;
        if (!piece.solid || box.top() >= flier.feet.y || box.bottom() <= flier.feet.y - kBodyHeight) continue;
        if (way * (box.across.middle() - flier.feet.x) <= 0) continue;
        reach = std::clamp(-box.across.depth_of(flier.feet.x) - kHalfWidth - 0.5, 0.0, reach);
    }
    flier.feet.x += way * reach;
}

void rise(Flier& flier, const std::vector<Piece>& around) {
    double reached = flier.feet.y + flier.fall_speed;
    for (const Piece& piece : around) {
        const double stop = piece.box.bottom() + kBodyHeight + 1;
        if (piece.solid && is_over(flier, piece) && stop <= flier.feet.y) reached = std::max(reached, stop);
    }
    flier.feet.y = reached;
}

// True when it has landed.
bool sink(Flier& flier, const std::vector<Piece>& around) {
    const Span swept{flier.feet.y - (flier.tucked ? kTuckedReach : kUprightReach),
                     flier.feet.y + flier.fall_speed};
    flier.feet.y = swept.to;
    bool landed = false;
    for (const Piece& piece : around) {
        if (piece.box.across.depth_of(flier.feet.x) < -kLongestToeHold) continue;
        const double top = piece.top_at(flier.feet.x);
        if (!swept.contains(top)) continue;
        flier.feet.y = std::min(flier.feet.y, top);
        landed = true;
    }
    return landed;
}

}  // namespace

int Steering::way_from(double at_x) const {
    if (delay > 0) return 0;
    const bool travelling = target.ground.velocity != 0;
    return way_to(at_x, travelling ? target.span.middle() : target.span.narrowed(kSureFooting).nearest(aim));
}

Flier take_off(Move move, const Ledge& from, double at_x, Gait gait) {
    const double top = from.ground.top_at(at_x);
    if (move == Move::kJump) return {{at_x, top}, gait.takeoff, true, gait};
    if (move == Move::kDropThrough) return {{at_x, top + kDropDepth}, 0, false, gait};
    const Span support = from.span.widened(kHalfWidth + 1);
    return {{at_x > support.middle() ? support.to : support.from, top - kSoleGap}, 0, false, gait};
}

std::optional<Landing> foresee(Flier flier, Steering steering, std::vector<Piece> around, const Box& bounds) {
    Ledge& target = steering.target;
    for (int frame = 1; frame < kLongestFlight; ++frame, --steering.delay) {
        const int way = steering.way_from(flier.feet.x);
        for (Piece& piece : around) {
            if (piece.velocity != 0) piece.move();
        }
        target.span = target.span.shifted(target.ground.velocity);
        target.ground.move();

        if (way != 0) fly_across(flier, way, around);
        flier.fall_speed = std::min(flier.fall_speed + flier.gait.pull, kFastestFall);
        if (flier.fall_speed < 0) {
            rise(flier, around);
        } else if (sink(flier, around)) {
            const double margin = target.span.depth_of(flier.feet.x);
            const bool level = std::abs(flier.feet.y - target.ground.top_at(flier.feet.x)) <= kToeHold;
            if (!level || margin < -kLongestToeHold) return {};
            return Landing{flier.feet, margin, frame};
        } else if (flier.feet.y > target.ground.box.bottom() + kTuckedReach) {
            return {};
        }
        flier.feet = {bounds.across.narrowed(kSideMargin).nearest(flier.feet.x),
                      std::max(flier.feet.y, bounds.top() + kHeadroom)};
    }
    return {};
}

Box airspace(const Box& from, const Box& to) {
    const Span upright = from.upright.joined(to.upright);
    return {from.across.joined(to.across).widened(2 * kHalfWidth + 2),
            {upright.from - kJumpHeight - kBodyHeight, upright.to + 1}};
}

}  // namespace game::bot
