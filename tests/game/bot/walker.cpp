#include "tests/game/bot/walker.h"

namespace game::bot {
namespace {

constexpr double kFootSlack = 6;      // on a slope the feet are above its middle line
constexpr double kEdgeMargin = 10;    // from the bounds
constexpr double kHeadroom = 24;      // from the top of the bounds to a landing
constexpr double kWaitingRoom = 156;  // between a bound that holds the view and where the bot waits
constexpr double kAtTakeoff = 1.1;
constexpr double kComfortableMargin = 4;
constexpr double kLeapingRange = 128;
constexpr double kLongFall = 96;
constexpr double kTieBreak = 0.1;
constexpr int kNoLedge = -1;

std::optional<Landing> foresee_in(const Scene& scene, const Flier& flier, const Steering& steering) {
    const Box start = Box::at(flier.feet);
    return foresee(flier, steering, scene.chart.pieces_in(airspace(start, steering.target.box())),
                   scene.bounds);
}

bool may_land(Spot spot, const Box& bounds) {
    return bounds.across.narrowed(kEdgeMargin).contains(spot.x) &&
           Span{bounds.top() + kHeadroom, bounds.bottom()}.contains(spot.y);
}

// Of the ledges under the feet, the nearest. The one that is being walked onto wins a tie; otherwise the last
// one counts for as long as a toe is on it, since a takeoff may lie there.
std::optional<Ledge> ledge_under(Spot feet, const Chart& chart, int wanted, int last) {
    std::optional<Ledge> best;
    double least = INFINITY;
    const Box around = Box::at(feet).widened(kHalfWidth + 2, kFootSlack);
    for (const Ledge& ledge : chart.ledges_in(around)) {
        const Spot nearest = ledge.nearest(feet.x);
        if (std::abs(nearest.y - feet.y) > kFootSlack) continue;
        const double loyalty = ledge.id != last ? 0 : wanted != kNoLedge ? kTieBreak : kHalfWidth;
        const double favour = ledge.id == wanted ? 2 * kTieBreak : loyalty;
        const double away = std::abs(nearest.x - feet.x) - favour;
        if (away >= least) continue;
        least = away;
        best = ledge;
    }
    return best;
}

double takeoff_on(const Ledge& ledge, double wanted) {
    return ledge.span.widened(ledge.ground.velocity != 0 ? 0 : kToeHold).nearest(wanted);
}

}  // namespace

void Walker::find_feet(const Body& body, const Scene& scene) {
    if (!body.alive() || body.grounded) steering_.reset();
    if (!body.alive()) return ledge_.reset();
    if (body.grounded) {
        const bool walking_on = path_ && !path_->hops.empty() && path_->hops[0].move == Move::kWalk;
        const int wanted = walking_on ? path_->hops[0].to : kNoLedge;
        ledge_ = ledge_under(body.feet, scene.chart, wanted, ledge_ ? ledge_->id : kNoLedge);
        return;
    }
    ledge_ = steering_ ? scene.chart.ledge(steering_->target.id) : std::nullopt;
    if (!ledge_) return steer_for_safety(body, scene);
    if (ledge_->ground.prop) steering_->target = *ledge_;
}

// After a rebirth, or when the ground has gone.
void Walker::steer_for_safety(const Body& body, const Scene& scene) {
    steering_.reset();
    double least = INFINITY;
    const Box below{Span{body.feet.x, body.feet.x}.widened(kLeapingRange),
                    {scene.view.top(), scene.bounds.bottom()}};
    for (const Ledge& ledge : scene.chart.ledges_in(below)) {
        const Spot nearest = ledge.nearest(body.feet.x);
        const double cost = std::abs(nearest.x - body.feet.x) + (ledge.ground.doomed ? kLeapingRange : 0) +
                            std::max(nearest.y - scene.view.bottom(), 0.0);
        const Steering steering{ledge, body.feet.x};
        if (cost >= least || nearest.y > scene.bounds.bottom()) continue;
        if (!foresee_in(scene, {body.feet, body.fall_speed, body.tucked, body.gait}, steering)) continue;
        least = cost;
        steering_ = steering;
        ledge_ = ledge;
    }
}

void Walker::plan(Footing goal, const Body& body, const Scene& scene) {
    const std::array situation{ledge_->id, goal.ledge, scene.chart.edition()};
    if (situation == planned_for_ && (scene.scrolling || scene.bounds == planned_within_)) return;
    planned_for_ = situation;
    planned_within_ = scene.bounds;
    path_ = scene.chart.find_path({ledge_->id, body.feet.x}, goal, scene.bounds);
}

Stride Walker::stand(const Body& body) const {
    if (body.grounded) return {.left_to_go = left_to_go_};
    return {Stride::kFlying, steering_ ? steering_->way_from(body.feet.x) : 0, left_to_go_};
}

Stride Walker::towards(Footing goal, const Body& body, const Scene& scene) {
    if (!body.grounded) return stand(body);
    if (ledge_) plan(goal, body, scene);
    if (!ledge_ || !path_) return {.state = Stride::kLost, .left_to_go = INFINITY};

    const std::vector<Hop>& hops = path_->hops;
    const auto takeoff_after = [&](size_t i) { return i + 1 < hops.size() ? hops[i + 1].takeoff : goal.x; };
    double beyond_first_hop = 0;
    for (size_t i = 0; i < hops.size(); ++i) {
        beyond_first_hop += (i > 0 ? hops[i].cost : 0) + std::abs(takeoff_after(i) - hops[i].landing.x);
    }

    Stride stride;
    if (hops.empty()) {
        const double place = ledge_->span.nearest(goal.x);
        stride = walk(place, goal.x, body, scene);
        stride.left_to_go = std::abs(place - body.feet.x);
        return stride;
    }
    if (hops[0].move == Move::kWalk) {
        const auto leap = std::ranges::find_if(hops, [](const Hop& hop) { return hop.move != Move::kWalk; });
        stride = walk(hops[0].landing.x, leap == hops.end() ? goal.x : leap->takeoff, body, scene);
    } else {
        stride = approach(hops[0], takeoff_after(0), body, scene);
    }
    stride.left_to_go = std::abs(hops[0].takeoff - body.feet.x) + hops[0].cost + beyond_first_hop;
    return stride;
}

// `stretch_end` is where the walking will end. If that is out of bounds, it keeps its distance from them.
Stride Walker::walk(double to_x, double stretch_end, const Body& body, const Scene& scene) const {
    const int way = way_to(body.feet.x, to_x, kAtTakeoff);
    if (way == 0) return {};
    const auto room_ahead = [&](Span span) {
        return way > 0 ? span.to - body.feet.x : body.feet.x - span.from;
    };
    const double room = room_ahead(scene.bounds.across);
    const bool view_at_bound = room_ahead(scene.view.across) >= room;
    const bool ends_beyond = way * (stretch_end - body.feet.x) > room - kEdgeMargin + kAtTakeoff;
    const double least_room = view_at_bound && !ledge_->ground.unsteady ? kWaitingRoom : kEdgeMargin;
    if (ends_beyond && room <= least_room) return {.state = Stride::kHeldByTheView};
    return {Stride::kWalking, way};
}

// Leaps as soon as that is seen to end comfortably, and from the hop's own takeoff as soon as it can be done.
Stride Walker::approach(const Hop& hop, double aim, const Body& body, const Scene& scene) const {
    const Ledge target = *scene.chart.ledge(hop.to);
    const double takeoff = takeoff_on(*ledge_, hop.takeoff);
    const int outwards = takeoff > ledge_->span.middle() ? 1 : -1;
    const bool stepping_off = hop.move == Move::kStepOff;
    Stride stride = walk(takeoff, takeoff, body, scene);
    const bool in_place =
        stride.state == Stride::kStanding || (stepping_off && outwards * (body.feet.x - takeoff) > 0);
    if (!may_land(hop.landing, scene.bounds)) return in_place ? Stride{Stride::kHeldByTheView} : stride;

    stride.in_step = ledge_->ground.prop || target.ground.prop || hop.landing.y - body.feet.y > kLongFall;
    if (in_place) stride.state = Stride::kAwaitingLeap;
    const bool hurried = ledge_->ground.unsteady;
    if (!in_place && (stepping_off || (target.ground.unsteady && !hurried))) return stride;
    if (target.span.depth_of(body.feet.x) < -kLeapingRange && !in_place) return stride;
    if (hop.move == Move::kDropThrough && is_firm(body.feet, scene.chart.pieces_in(scene.view)))
        return stride;

    const bool moving = target.ground.velocity != 0 || ledge_->ground.velocity != 0;
    const double least_margin = !in_place ? kComfortableMargin : moving ? -kToeHold : -kHalfWidth;
    const Flier flier = take_off(hop.move, *ledge_, body.feet.x, body.gait);
    for (const Steering& steering : {Steering{target, aim, hop.delay}, {target, body.feet.x, hop.delay}}) {
        const std::optional<Landing> landing = foresee_in(scene, flier, steering);
        if (!landing || landing->margin < least_margin) continue;
        const int way = stepping_off              ? outwards
                        : hop.move == Move::kJump ? steering.way_from(body.feet.x)
                                                  : 0;
        return {Stride::kLeaping, way, 0, hop.move, steering, stride.in_step};
    }
    return stride;
}

std::optional<Stride> Walker::jump_to(Footing goal, const Body& body, const Scene& scene) const {
    std::optional<Ledge> target = scene.chart.ledge(goal.ledge);
    if (!body.grounded || !ledge_ || !target) return {};
    const Span around_goal = Span{goal.x, goal.x}.widened(kComfortableMargin);
    target->span = {target->span.nearest(around_goal.from), target->span.nearest(around_goal.to)};
    const Steering steering{*target, goal.x};
    if (!foresee_in(scene, take_off(Move::kJump, *ledge_, body.feet.x, body.gait), steering)) return {};
    return Stride{Stride::kLeaping, steering.way_from(body.feet.x), left_to_go_, Move::kJump, steering};
}

void Walker::take(const Stride& stride, const Body& body, const Hands& hands) {
    hands.steer({stride.way, 0});
    left_to_go_ = stride.left_to_go;
    if (stride.state == Stride::kFlying && steering_) --steering_->delay;
    if (stride.state != Stride::kLeaping) return;

    steering_ = stride.steering;
    left_to_go_ -= kLeastLeapCost;
    if (stride.move == Move::kDropThrough) hands.hold(kDown);
    if (stride.move == Move::kJump || (stride.move == Move::kDropThrough && body.ducked)) hands.tap(kJump);
}

}  // namespace game::bot
