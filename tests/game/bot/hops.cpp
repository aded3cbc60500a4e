#include "tests/game/bot/hops.h"

#include "game/game.h"
#include "tests/game/bot/senses.h"
#include "tests/game/game_test.h"

namespace game::bot {
namespace {

constexpr double kHighestHop = 62, kDeepestHop = 640;
constexpr double kLevelReach = 84;
constexpr double kWidestCrack = 8;              // that can be walked over
constexpr double kRunUps[] = {-8, 14, 30, 46};  // before the near end of the other ledge
constexpr int kDelays[] = {0, 12, 22};
constexpr double kPlacingError = 1.2;  // a walker stops no nearer to where it wants to be
constexpr double kShuttleCost = 200, kUnsteadyCost = 40, kDoomedCost = 600;
constexpr Box kEverywhere{{-1e6, 1e6}, {-1e6, 1e6}};

// Generously.
double reach_when_falling(double depth) { return kLevelReach + std::max(depth, 0.0) / 2; }

double toll(const Piece& ground) {
    return (ground.sweep ? kShuttleCost : 0) + (ground.unsteady ? kUnsteadyCost : 0) +
           (ground.doomed ? kDoomedCost : 0);
}

std::optional<Hop> find_walk(const Ledge& from, const Ledge& to) {
    if (from.ground.unsteady || from.ground.sweep || to.ground.sweep) return {};
    if (from.span.gap_to(to.span) > kWidestCrack) return {};
    const Spot exit = from.nearest(to.span.nearest(from.span.middle()));
    if (std::abs(to.nearest(exit.x).y - exit.y) > 1.5) return {};
    const Spot entry = to.nearest(to.span.narrowed(2).nearest(exit.x));
    return Hop{Move::kWalk, to.id, exit.x, entry, 0, std::abs(entry.x - exit.x) + toll(to.ground)};
}

// Nobody gets round the end of a floor that reaches the room's side, unless the view goes on beyond it.
bool is_open_to_players(double at_x) {
    const auto holds = [&](Span span) { return span.narrowed(kHalfWidth).contains(at_x); };
    return holds({0, number(room_width())}) || holds(see_bounds().across);
}

struct Attempts {
    const Ledge &from, &to;
    std::vector<Piece> around;
    Gait gait;

    std::optional<Landing> fly(Move move, double takeoff, int delay) const {
        if (move == Move::kDropThrough && is_firm(from.nearest(takeoff), around)) return {};
        return foresee(take_off(move, from, takeoff, gait), {to, takeoff, delay}, around, kEverywhere);
    }

    std::optional<Hop> attempt(Move move, double takeoff) const {
        if (!is_open_to_players(takeoff)) return {};
        const bool has_corner = move == Move::kStepOff || (move == Move::kJump && to.ground.solid);
        for (const int delay : std::span(kDelays).first(has_corner ? std::size(kDelays) : 1)) {
            const std::optional<Landing> landing = fly(move, takeoff - kPlacingError, delay);
            if (!landing || !fly(move, takeoff + kPlacingError, delay)) continue;
            // A shuttle is at its turning point for only an instant, and a fall begins where it will.
            const bool inexact = from.ground.sweep || to.ground.sweep || move == Move::kStepOff;
            if (inexact && landing->margin < 0) continue;
            const double cost = kLeastLeapCost + landing->frames * gait.run + toll(to.ground);
            return Hop{move, to.id, takeoff, landing->spot, delay, cost};
        }
        return {};
    }

    // `way` is 1 to come at the ledge's left end, and -1 at its right.
    std::optional<Hop> towards_end(int way) const {
        const double end = way > 0 ? to.span.from : to.span.to;
        const double edge = way > 0 ? from.span.to : from.span.from;
        if (to.nearest(end).y > from.nearest(end).y + kToeHold) {
            if (!from.ground.sweep && !from.ground.unsteady) {
                if (const auto hop = attempt(Move::kStepOff, edge)) return hop;
            }
            const double above = from.span.narrowed(2).nearest(end - way * kRunUps[0]);
            // A hatch in firm ground lets nobody through at its rim.
            const bool rim = is_firm(from.nearest(above), around);
            if (const auto hop = attempt(Move::kDropThrough, rim ? from.span.middle() : above)) return hop;
        }
        double tried = NAN;
        for (const double run_up : kRunUps) {
            const double takeoff = from.span.nearest(end - way * run_up);
            if (takeoff == std::exchange(tried, takeoff)) continue;
            if (const auto hop = attempt(Move::kJump, takeoff)) return hop;
        }
        const Span piece = from.ground.box.across;
        const bool open_edge = edge == (way > 0 ? piece.to : piece.from) && !from.ground.sweep;
        return open_edge && way * (end - edge) > 0 ? attempt(Move::kJump, edge + way * kToeHold)
                                                   : std::nullopt;
    }
};

}  // namespace

Box range_of_hops(const Ledge& from) {
    const Box box = from.box();
    return airspace(box,
                    {box.across.widened(reach_when_falling(kDeepestHop)), box.upright.shifted(kDeepestHop)});
}

std::vector<Hop> find_hops(const Ledge& from, const Ledge& to, const std::vector<Piece>& pieces, Gait gait) {
    const double depth = to.nearest(from.span.middle()).y - from.nearest(to.span.middle()).y;
    if (depth < -kHighestHop || depth > kDeepestHop) return {};
    if (from.span.gap_to(to.span) > reach_when_falling(depth)) return {};
    if (const std::optional<Hop> walk = find_walk(from, to)) return {*walk};

    Attempts attempts{from, to, {}, gait};
    const Box space = airspace(from.box(), to.box());
    for (const Piece& piece : pieces) {
        // Any other shuttle will be out of the way at some time.
        const bool passing = piece.sweep && piece.instance != to.ground.instance;
        if (!passing && !piece.barrier && piece.box.overlaps(space)) attempts.around.push_back(piece);
    }
    std::vector<Hop> hops;
    for (const int way : {1, -1}) {
        if (const std::optional<Hop> hop = attempts.towards_end(way)) hops.push_back(*hop);
    }
    return hops;
}

bool is_firm(Spot feet, const std::vector<Piece>& pieces) {
    return std::ranges::any_of(pieces, [&](const Piece& piece) {
        return piece.firm && piece.box.widened(kHalfWidth + 1, kToeHold).contains(feet);
    });
}

}  // namespace game::bot
