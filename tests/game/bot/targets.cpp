#include "tests/game/bot/targets.h"

namespace game::bot {
namespace {

// Where the line of fire crosses the player's middle, above the feet; about the same for all characters.
constexpr double kGunHeight = 23, kDuckedGunHeight = 8;
constexpr double kJumpHeight = 50;
constexpr double kShotSpeed = 5;     // roughly
constexpr double kFiringRange = 56;  // the flames reach little further
constexpr double kViewMargin = 16;
constexpr double kWallGrace = 4;  // a gun that is set into a wall is hit at its face
constexpr double kCloseQuartersCost = 120;
constexpr double kCornerShare = 0.4;

struct Option {
    Posture posture;
    double cost;
};

// Facing right. A diagonal is held only while walking, and a jump passes the target in a moment.
constexpr Option kOptions[] = {
    {{{1, 0}}, 0},
    {{.aim = {1, 0}, .ducked = true}, 8},
    {{{0, -1}}, 0},
    {{{1, -1}}, 80},
    {{{1, 1}}, 80},
    {{.aim = {1, 0}, .jumping = true}, 160},
    {{.aim = {0, 1}, .jumping = true}, 240},
};

// At the height of a jump that is nearest to the target's.
Spot gun_of(Spot feet, Posture posture, const Target& target) {
    const double standing = feet.y - (posture.ducked ? kDuckedGunHeight : kGunHeight);
    if (!posture.jumping) return {feet.x, standing};
    return {feet.x, Span{standing - kJumpHeight, standing}.nearest(target.box.middle().y)};
}

double best_place(const Ledge& ledge, Posture posture, const Target& target) {
    const Spot middle = target.box.middle();
    const Heading aim = posture.aim;
    if (aim.across == 0) return middle.x;
    if (aim.downwards == 0) return middle.x - aim.across * (kFiringRange + target.box.across.to - middle.x);
    return middle.x - aim.across * std::abs(ledge.nearest(middle.x).y - kGunHeight - middle.y);
}

// A corner may show where the middle is covered.
std::optional<Spot> place_near(double best, Span room, const Ledge& ledge, Posture posture,
                               const Target& target, const std::vector<Piece>& pieces) {
    const double breadth =
        target.box.across.length() + std::abs(posture.aim.across) * target.box.upright.length();
    for (const int side : {0, -1, 1}) {
        const Spot feet = ledge.nearest(room.nearest(best + side * kCornerShare * breadth));
        if (lines_up(feet, posture, target, pieces)) return feet;
    }
    return {};
}

// Armour takes the shots that meet it, and hurts whoever stands in it.
bool meets_armour(Spot gun, Heading aim, double range) {
    for (Self enemy : with(global, obj::o_enemy)) {
        if (enemy[unhit] != kShotsAbsorbed || !in_view(enemy)) continue;
        if (meets_after(gun, aim, box_of(enemy)).value_or(INFINITY) < range) return true;
    }
    return false;
}

}  // namespace

Target see_target(Self instance, Target::Kind kind) {
    return {instance[id].to_int(), kind, box_of(instance), number(instance[x] - instance[xprevious]),
            instance.has(hp) ? number(instance[hp]) : 1};
}

std::vector<Target> see_targets() {
    std::vector<Target> targets;
    for (Self enemy : with(global, obj::o_enemy)) {
        if (enemy[unhit] != 0 || enemy[hp] <= 0 || !in_view(enemy)) continue;
        targets.push_back(see_target(enemy, enemy[boss] ? Target::kBoss : Target::kEnemy));
    }
    const auto add_family = [&](int family, Target::Kind kind) {
        for (Self prop : with(global, family)) {
            if (prop[visible] && in_view(prop, kViewMargin / 2)) targets.push_back(see_target(prop, kind));
        }
    };
    for (const int family : {obj::rising_pillar, obj::tall_barrier}) add_family(family, Target::kBarrier);
    for (const int family : {obj::o_box, obj::wall_box, obj::plated_box})
        add_family(family, Target::kSupplies);
    return targets;
}

bool lines_up(Spot feet, Posture posture, const Target& target, const std::vector<Piece>& pieces) {
    const Spot gun = gun_of(feet, posture, target);
    Box ahead = target.box;
    ahead.across = ahead.across.shifted(target.velocity * std::abs(ahead.middle().y - gun.y) / kShotSpeed);
    const std::optional<double> range = meets_after(gun, posture.aim, ahead);
    return range &&
           std::ranges::none_of(pieces,
                                [&](const Piece& piece) {
                                    return piece.stops_shots &&
                                           meets_after(gun, posture.aim, piece.box).value_or(INFINITY) <
                                               *range - kWallGrace;
                                }) &&
           !meets_armour(gun, posture.aim, *range);
}

std::vector<Stance> stances_on(const Ledge& ledge, const Target& target, const Scene& scene) {
    const Span in_view = scene.view.across.narrowed(kViewMargin);
    if (in_view.gap_to(ledge.span) > 0) return {};
    const Span room =
        Span{in_view.nearest(ledge.span.from), in_view.nearest(ledge.span.to)}.narrowed(kHalfWidth);
    const std::vector<Piece> pieces = scene.chart.pieces_in(scene.view);

    std::vector<Stance> stances;
    for (const int facing : {1, -1}) {
        for (auto [posture, cost] : kOptions) {
            if (facing < 0 && posture.aim.across == 0) continue;
            posture.aim.across *= facing;
            const double best = best_place(ledge, posture, target);
            const std::optional<Spot> place = place_near(best, room, ledge, posture, target, pieces);
            if (!place) continue;
            const Spot feet = *place;
            const bool touching = target.box.widened(2 * kHalfWidth, kGunHeight / 2)
                                      .contains({feet.x, feet.y - kGunHeight / 2});
            const double slack = posture.aim.across == 0 ? target.box.across.length() / 4 : 0;
            cost += std::max(std::abs(feet.x - best) - slack, 0.0) * 2 + (touching ? kCloseQuartersCost : 0);
            stances.push_back({{ledge.id, feet.x}, posture, cost});
        }
    }
    return stances;
}

}  // namespace game::bot
