#include "tests/game/bot/pilot.h"

namespace game::bot {
namespace {

constexpr double kAnyDistance = INFINITY, kOwnLedge = 0;
constexpr double kLongestDetour = 360;
constexpr int kPatienceWithAPickup = 480;
constexpr double kBarrierRange = 88;
constexpr double kPickupMargin = 12;  // inside the view
constexpr double kLongestSally = 48;  // from a post

template <typename Test>
std::vector<Target> those(std::vector<Target> targets, Test test) {
    std::erase_if(targets, std::not_fn(test));
    return targets;
}

std::vector<Target> instances_in_view(int object) {
    std::vector<Target> targets;
    for (Self instance : with(global, object)) {
        if (in_view(instance)) targets.push_back(see_target(instance, Target::kBarrier));
    }
    return targets;
}

bool is_preferred(const Target& target, const Order& order) {
    return Val(target.instance)[object_index] == order.preferred;
}

std::vector<Target> watched_for(const Order& order, const std::vector<Target>& targets) {
    if (order.quarry != noone) return instances_in_view(order.quarry);
    const auto matches = [&](const Target& target) { return is_preferred(target, order); };
    if (std::ranges::none_of(targets, matches)) return targets;
    return those(targets,
                 [&](const Target& target) { return target.kind == Target::kSupplies || matches(target); });
}

bool is_steady(const Ledge& ledge) { return !ledge.ground.unsteady && ledge.ground.velocity == 0; }

// Short, over steady ground, and with a way back.
bool is_safe_detour(Footing from, Footing to, const Scene& scene) {
    const auto is_safe = [&](const std::optional<Path>& path) {
        return path && path->cost <= kLongestDetour && std::ranges::all_of(path->hops, [&](const Hop& hop) {
                   return is_steady(*scene.chart.ledge(hop.to));
               });
    };
    return is_safe(scene.chart.find_path(from, to, scene.bounds)) &&
           is_safe(scene.chart.find_path(to, from, scene.bounds));
}

Intent follow_route(const Body& body, Walker& walker, const Situation& now) {
    const Order& order = now.guide.order();
    std::optional<Footing> post = now.guide.post(body);
    const std::optional<Ledge> ledge = post ? now.scene.chart.ledge(post->ledge) : std::nullopt;
    if (!ledge) return {walker.stand(body)};
    if (ledge->ground.velocity != 0 && walker.ledge() && walker.ledge()->id == ledge->id) {
        post->x = ledge->span.middle();
    }
    if (order.verb == Order::kJumpTo) {
        if (const std::optional<Stride> jump = walker.jump_to(*post, body, now.scene)) return {*jump};
    }
    return {.stride = walker.towards(*post, body, now.scene), .on_route = true};
}

}  // namespace

std::optional<Intent> Pilot::attack(const std::vector<Target>& targets, double furthest, const Body& body,
                                    Walker& walker, const Scene& scene) {
    if (targets.empty()) return {};
    const std::optional<Stance> stance = gunner_.choose(targets, furthest, body, walker, scene);
    if (!stance) return {};
    Intent intent{.stride = walker.stand(body), .fighting = true};
    intent.posture = gunner_.engage(body, walker, scene);
    if (!intent.posture) {
        intent.stride = walker.towards(stance->footing, body, scene);
    } else if (intent.posture->jumping && intent.posture->aim.across != -body.facing) {
        intent.stride =
            walker.jump_to({stance->footing.ledge, body.feet.x}, body, scene).value_or(intent.stride);
    }
    return intent;
}

std::optional<Intent> Pilot::fetch(const std::vector<Target>& boxes, const Body& body, Walker& walker,
                                   const Scene& scene) {
    for (Self pickup : with(global, obj::o_item)) {
        const Spot place{number(pickup[x]), number(pickup[y])};
        int& frames = frames_fetching_[pickup[id].to_int()];
        if (frames > kPatienceWithAPickup || !in_view(pickup, kPickupMargin)) continue;
        ++frames;
        if (!body.grounded || pickup[yspd] != 0) return Intent{walker.stand(body)};
        const Footing there{scene.chart.ledge_nearest(place)->id, place.x};
        if (is_safe_detour({walker.ledge()->id, body.feet.x}, there, scene)) {
            return Intent{walker.towards(there, body, scene)};
        }
        if (std::abs(place.x - body.feet.x) < kHalfWidth || frames > kPatienceWithAPickup / 2) {
            frames += kPatienceWithAPickup;
        }
    }
    return attack(boxes, kLongestDetour / 2, body, walker, scene);
}

// Its boss has taken cover: whoever runs after the small fry is out of place when it comes back.
std::optional<Intent> Pilot::lie_in_wait(const std::vector<Target>& targets, const Body& body, Walker& walker,
                                         const Scene& scene) {
    const std::optional<Ledge> ledge = scene.chart.ledge(post_->footing.ledge);
    if (!ledge || !is_steady(*ledge)) return {};
    const Spot place = ledge->nearest(post_->footing.x);
    const auto is_close = [&](const Target& target) {
        return distance(place, target.box.middle()) <= kLongestSally;
    };
    if (const auto intent = attack(those(targets, is_close), kLongestSally, body, walker, scene))
        return intent;
    return Intent{.stride = walker.towards(post_->footing, body, scene)};
}

Intent Pilot::decide(const Body& body, Walker& walker, const Situation& now) {
    const Order& order = now.guide.order();
    const Scene& scene = now.scene;
    std::vector<Target> watched = watched_for(order, now.targets);
    gunner_.watch(watched);
    if (!body.alive() || !walker.ledge()) return follow_route(body, walker, now);

    const auto is_main = [&](const Target& target) {
        return order.preferred == noone ? target.kind == Target::kBoss : is_preferred(target, order);
    };
    const bool is_open = std::ranges::any_of(watched, is_main);
    if (post_ && (!instance_exists(post_->boss) || Val(post_->boss)[hp] <= 0)) post_.reset();
    if (post_) post_->takes_cover |= Val(post_->boss)[unhit] != 0;

    const bool fight = now.held || order.verb == Order::kFight || now.guide.riding();
    const bool at_leisure = !scene.scrolling && is_steady(*walker.ledge()) && !now.guide.riding() &&
                            order.fires && (fight || order.verb == Order::kGo);
    if (at_leisure && order.quarry == noone) {
        const bool hurries = post_ && post_->takes_cover && is_open;
        const auto is_box = [&](const Target& target) {
            return target.kind == Target::kSupplies &&
                   (!is_open || (!hurries && Val(target.instance)[unhit] == 0));
        };
        if (const auto intent = fetch(those(now.targets, is_box), body, walker, scene)) return *intent;
    }
    const Box nearby = Box::at(body.feet).widened(kBarrierRange, kBarrierRange / 2);
    const auto is_wanted = [&](const Target& target) {
        if (target.kind == Target::kBarrier) return fight || target.box.overlaps(nearby);
        return fight && target.kind != Target::kSupplies;
    };
    const std::vector<Target> wanted = those(watched, is_wanted);
    if (fight && post_ && post_->takes_cover && !is_open) {
        if (const auto intent = lie_in_wait(wanted, body, walker, scene)) return *intent;
    }
    const double furthest = now.guide.riding() ? kOwnLedge : kAnyDistance;
    const std::optional<Intent> intent = attack(wanted, furthest, body, walker, scene);
    if (!intent) return follow_route(body, walker, now);
    const bool is_firm = intent->posture && !intent->posture->jumping &&
                         (intent->posture->aim.across == 0 || intent->posture->aim.downwards == 0);
    if (is_firm && is_main(*gunner_.target())) {
        const int boss = gunner_.target()->instance;
        const bool takes_cover = post_ && post_->boss == boss && post_->takes_cover;
        post_ = {boss, {walker.ledge()->id, body.feet.x}, takes_cover};
    }
    return *intent;
}

void Pilot::act(const Intent& intent, const Body& body, Walker& walker, const Situation& now,
                std::optional<int> favourite_class, const Hands& hands) {
    walker.take(intent.stride, body, hands);
    if (!now.guide.order().fires) return;
    hands.hold(kShot);
    gunner_.pick_gun(body, favourite_class, hands);
    if (intent.fighting && body.hit_points == 1) hands.tap(kBomb);

    if (intent.stride.leaves_by_a_key()) return;
    if (intent.posture && body.grounded) {
        const Heading aim = intent.posture->aim;
        const bool turns = aim.across == -body.facing;
        hands.steer({turns || aim.downwards != 0 ? aim.across : 0,
                     intent.posture->ducked && !turns ? 1 : aim.downwards});
    } else if (intent.posture) {
        hands.steer({0, intent.posture->aim.downwards});
    } else if (const std::optional<Heading> aim =
                   passing_aim(body, intent.stride.way, now.targets, now.scene)) {
        hands.steer({0, aim->downwards});
    }
}

std::string Pilot::describe(const Intent& intent) const {
    constexpr const char* kStates[] = {"standing",
                                       "walking",
                                       "waiting for a leap to become possible",
                                       "leaping",
                                       "in the air",
                                       "held by the view's bounds",
                                       "finding no path from here"};
    std::string text = kStates[intent.stride.state];
    if (!intent.fighting || !gunner_.target()) return text;
    const Target& target = *gunner_.target();
    if (!instance_exists(target.instance)) return text;  // killed in this frame
    return text + ", against " + object_name(Val(target.instance)) + " at " + to_text(target.box.middle());
}

}  // namespace game::bot
