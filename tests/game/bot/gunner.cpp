#include "tests/game/bot/gunner.h"

namespace game::bot {
namespace {

constexpr int kFramesBetweenChoices = 10;
constexpr int kPatienceWithAGun = 150;  // frames of firing
constexpr int kPatienceWithATarget = 600, kPatienceWithSupplies = 240;
constexpr int kShunFrames = 600, kOutOfReachFrames = 30;
constexpr double kFailureCost = 150;
constexpr double kLoyalty = 32;  // against changing its mind
constexpr double kNearStance = 16;
constexpr double kFooting = 8;  // from the view's bottom to the lowest ledge to fight on

}  // namespace

void Gunner::watch(const std::vector<Target>& targets) {
    ++frame_;
    if (!instance_exists(guns_failed_against_)) failed_guns_.reset();
    if (!target_) return;
    const auto seen = std::ranges::find(targets, target_->instance, &Target::instance);
    if (seen == targets.end()) return target_.reset();
    if (seen->hit_points < target_->hit_points) frames_in_vain_ = shots_in_vain_[seen->instance] = 0;
    target_ = *seen;
}

bool Gunner::is_shunned(const Target& target) const {
    const auto found = shunned_until_.find(target.instance);
    return found != shunned_until_.end() && found->second > frame_;
}

std::optional<Stance> Gunner::best_stance(const Target& target, double furthest, const Body& body,
                                          const Walker& walker, const Scene& scene) const {
    const Footing here{walker.ledge()->id, body.feet.x};
    std::optional<Stance> best;
    for (const Ledge& ledge : scene.chart.ledges_in(scene.view.widened(0, -kFooting))) {
        const bool risky = ledge.ground.unsteady || ledge.ground.doomed || ledge.ground.velocity != 0;
        if (ledge.id == here.ledge ? ledge.ground.unsteady : risky || furthest == 0) continue;
        for (Stance stance : stances_on(ledge, target, scene)) {
            for (const Failure& failure : failures_) {
                if (failure.ledge == ledge.id && failure.posture == stance.posture)
                    stance.cost += kFailureCost;
            }
            if (stance_ && stance_->footing.ledge == ledge.id && stance_->posture == stance.posture) {
                stance.cost -= kLoyalty;
            }
            if (best && stance.cost + std::abs(stance.footing.x - here.x) >= best->cost) continue;
            const std::optional<Path> path = scene.chart.find_path(here, stance.footing, scene.bounds);
            if (!path || (furthest > 0 && path->cost > furthest)) continue;
            stance.cost += path->cost;
            if (!best || stance.cost < best->cost) best = stance;
        }
    }
    return best;
}

std::optional<Stance> Gunner::choose(const std::vector<Target>& targets, double furthest, const Body& body,
                                     const Walker& walker, const Scene& scene) {
    const int before = target_ ? target_->instance : noone;
    const bool still_wanted = std::ranges::count(targets, before, &Target::instance) > 0;
    if (still_wanted) {
        const bool supplies = target_->kind == Target::kSupplies;
        if (++frames_in_vain_ > (supplies ? kPatienceWithSupplies : kPatienceWithATarget)) {
            shunned_until_[before] = frame_ + kShunFrames * (supplies ? 10 : 1);
            frames_in_vain_ = 0;
        }
    }
    const bool can_choose = body.grounded && walker.ledge();
    if (still_wanted && (!can_choose || frame_ < chosen_at_ + kFramesBetweenChoices)) return stance_;
    if (!can_choose) return {};

    std::vector<Target> ranked = targets;
    std::ranges::stable_sort(ranked, {}, [&](const Target& target) {
        const double loyalty = target.instance == before ? 2 * kLoyalty : 0;
        return std::pair(target.kind != Target::kBoss, distance(body.feet, target.box.middle()) - loyalty);
    });
    for (const Target& target : ranked) {
        if (is_shunned(target)) continue;
        const std::optional<Stance> stance = best_stance(target, furthest, body, walker, scene);
        if (!stance) {
            shunned_until_[target.instance] = frame_ + kOutOfReachFrames;
            continue;
        }
        if (target.instance != before) frames_in_vain_ = 0;
        if (target.instance != failures_against_) failures_.clear();
        failures_against_ = target.instance;
        chosen_at_ = frame_;
        target_ = target;
        return stance_ = stance;
    }
    if (still_wanted) target_.reset();
    return {};
}

std::optional<Posture> Gunner::engage(const Body& body, const Walker& walker, const Scene& scene) {
    const Posture posture = stance_->posture;
    const std::optional<Ledge>& ledge = walker.ledge();
    // There is no catching up with what is faster than a player: it is shot as it passes.
    const bool swift = std::abs(target_->velocity) > body.gait.run;
    if (!ledge || (!swift && std::abs(body.feet.x - stance_->footing.x) > kNearStance)) return {};
    const Spot feet = ledge->nearest(body.feet.x);
    if (!lines_up(feet, posture, *target_, scene.chart.pieces_in(scene.view))) return {};
    const bool walks = posture.aim.downwards != 0 || posture.aim.across != body.facing;
    if (walks && !ledge->span.contains(feet.x + 2 * posture.aim.across)) return {};

    if (int& in_vain = shots_in_vain_[target_->instance]; ++in_vain > kPatienceWithAGun) {
        in_vain = 0;
        gun_failed_ = true;
        guns_failed_against_ = target_->instance;
        failures_.push_back({stance_->footing.ledge, posture});
    }
    return posture;
}

void Gunner::pick_gun(const Body& body, std::optional<int> favourite, const Hands& hands) {
    const Self player = Val(body.instance);
    const int in_use = class_in_use(player).to_int();
    if (std::exchange(gun_failed_, false)) failed_guns_.set(in_use);

    std::array<int, kGunClasses> worth{};
    for (int gun_class = 0; gun_class < kGunClasses; ++gun_class) {
        const int level = std::max(level_of(player, gun_class).to_int(), 0);
        if (failed_guns_[gun_class] || (level == 0 && gun_class != kClassA)) continue;
        worth[gun_class] = 1 + level + (gun_class == favourite ? kGunClasses : 0);
    }
    const int best = std::ranges::max(worth);
    if (best == 0) failed_guns_.reset();
    if (worth[in_use] < best) hands.tap(kRightGun);
}

std::optional<Heading> passing_aim(const Body& body, int way, const std::vector<Target>& targets,
                                   const Scene& scene) {
    if (targets.empty()) return {};
    const std::vector<Piece> pieces = scene.chart.pieces_in(scene.view);
    const int facing = way != 0 ? way : body.facing;
    for (const Heading aim : {Heading{facing, 0}, {way, -1}, {way, 1}}) {
        // On the ground, down alone is a duck.
        const bool ducks = body.grounded && aim == Heading{0, 1};
        const Posture posture = ducks ? Posture{.aim = {facing, 0}, .ducked = true} : Posture{aim};
        const auto is_hit = [&](const Target& target) {
            return lines_up(body.feet, posture, target, pieces);
        };
        if (std::ranges::any_of(targets, is_hit)) return aim;
    }
    return {};
}

}  // namespace game::bot
