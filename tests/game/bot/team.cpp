#include "tests/game/bot/team.h"

namespace game::bot {
namespace {

constexpr double kLongestLead = 40;
static_assert(kLongestLead < kLeastLeapCost, "whoever has leapt must count as ahead");

constexpr int kSettlingFrames = 8;  // after which bounds count as standing still
constexpr int kPatience = 90 * 60;
constexpr double kLeastProgress = 16;

bool must_wait(const Intent& own, const Intent& partner) {
    if (!partner.on_route) return partner.stride.state != Stride::kStanding || partner.fighting;
    const double lead = partner.stride.left_to_go - own.stride.left_to_go;
    const bool leaps_alone = own.stride.state == Stride::kLeaping && own.stride.in_step &&
                             partner.stride.state != Stride::kLeaping;
    return lead > (leaps_alone ? -kLongestLead : kLongestLead);
}

}  // namespace

Keys Team::choose_keys(const Keys& keys_before) {
    ++frame_;
    bodies_ = see_players();
    if (bodies_.empty() || !global[play]) return {};

    const Scene scene = look_around(bodies_[0]);
    for (const Body& body : bodies_) walkers_[body.player].find_feet(body, scene);
    guide_.update(bodies_, walkers_, scene);

    Situation now{scene, guide_, see_targets(), false};
    now.held = is_held(scene, now.targets);
    for (const Body& body : bodies_) {
        const Intent& intent = intents_[body.player] =
            pilots_[body.player].decide(body, walkers_[body.player], now);
        met_the_bounds_ |= intent.on_route && intent.stride.state == Stride::kHeldByTheView;
    }
    if (bodies_.size() == 2) keep_together(scene);
    note_progress(now.targets);

    Keys keys;
    for (const Body& body : bodies_) {
        const int player = body.player;
        pilots_[player].act(intents_[player], body, walkers_[player], now, favourite_class_,
                            {keys, keys_before, player});
    }
    return keys;
}

Scene Team::look_around(const Body& body) {
    if (!chart_) chart_.emplace(body.gait);
    chart_->update();
    if (const Box bounds = see_bounds(); bounds != std::exchange(bounds_, bounds)) {
        bounds_moved_at_ = progress_at_ = frame_;
        met_the_bounds_ = false;
    }
    return {*chart_, see_view(), bounds_, frame_ < bounds_moved_at_ + kSettlingFrames};
}

// The route leads out of bounds that stand still, or the view is pinned with a boss in it.
bool Team::is_held(const Scene& scene, const std::vector<Target>& targets) const {
    if (scene.scrolling) return false;
    const bool pinned =
        scene.view.widened(kHalfWidth, kHalfWidth).contains({bounds_.across.from, bounds_.top()}) &&
        scene.view.widened(kHalfWidth, kHalfWidth).contains({bounds_.across.to, bounds_.bottom()});
    return met_the_bounds_ || (pinned && std::ranges::count(targets, Target::kBoss, &Target::kind) > 0);
}

// The view follows neither player away from the other, so whoever is ahead waits where that is safe.
void Team::keep_together(const Scene& scene) {
    const std::array<Intent, 2> wished = intents_;
    for (const Body& body : bodies_) {
        const std::optional<Ledge>& ledge = walkers_[body.player].ledge();
        if (!body.grounded || !ledge || ledge->ground.unsteady || !wished[body.player].on_route) continue;
        const int partner = 1 - body.player;
        const bool waits =
            bodies_[partner].alive() ? must_wait(wished[body.player], wished[partner]) : !scene.scrolling;
        if (waits) intents_[body.player].stride = {.left_to_go = wished[body.player].stride.left_to_go};
    }
}

void Team::note_progress(const std::vector<Target>& targets) {
    double to_go = 0, boss_hit_points = 0;
    for (const Body& body : bodies_) {
        const Intent& intent = intents_[body.player];
        to_go += intent.on_route && body.grounded ? intent.stride.left_to_go : INFINITY;
    }
    for (const Target& target : targets) {
        if (target.kind == Target::kBoss) boss_hit_points += target.hit_points;
    }
    const bool next_order = guide_.orders_done() != std::exchange(orders_done_, guide_.orders_done());
    const bool nearer = next_order || to_go < least_to_go_ - kLeastProgress;
    if (nearer) least_to_go_ = to_go;
    // All of it vanishes whenever a boss takes cover.
    const bool boss_hurt = boss_hit_points > 0 && boss_hit_points < boss_hit_points_;
    boss_hit_points_ = boss_hit_points;
    if (nearer || boss_hurt) progress_at_ = frame_;
}

bool Team::stuck() const { return frame_ > progress_at_ + kPatience; }

std::string Team::describe() const {
    std::string text = guide_.describe() + "; the view is at " + to_text({number(cam_x()), number(cam_y())}) +
                       ", bounded by " + to_text({bounds_.across.from, bounds_.top()}) + " and " +
                       to_text({bounds_.across.to, bounds_.bottom()});
    for (const Body& body : bodies_) {
        text += "\n  player " + std::to_string(body.player + 1) + " at " + to_text(body.feet) + ": " +
                (body.alive() ? pilots_[body.player].describe(intents_[body.player]) : "dead");
    }
    return text;
}

}  // namespace game::bot
