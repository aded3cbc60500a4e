#include "tests/game/bot/routes/stage09.h"

namespace game::bot::depot {
namespace {

constexpr double kHeadroom = 31, kRoomToJump = 76;
constexpr int kUnit = 8;  // of a trap's reach

// Of the traps that strike the crossing's own floor, the leftmost.
Val first_trap(const Crossing& crossing) {
    static const Var len{"len"}, by{"by"};
    Val found = noone;
    for (const int family : {obj::flame_jet_down, obj::spiked_piston}) {
        for (Self trap : with(global, family)) {
            const Num drop = crossing.to.y - (trap.has(by) ? trap[by] : trap[y]);
            if (drop < 0 || drop > trap[len] * kUnit + kHeadroom) continue;
            if (trap[x] < crossing.from.x || trap[x] > crossing.to.x) continue;
            if (!found || trap[x] < found[x]) found = trap[id];
        }
    }
    return found;
}

std::vector<Order> orders() {
    std::vector<Order> all;
    for (const Crossing& crossing : kMainWay) {
        all.push_back(go(crossing.from.x, crossing.from.y));
        all.push_back(wait_until(opens(crossing)));
    }
    all.push_back(go(6180, 184));
    return all;
}

const Route kRoute{kStory, 9, {{room::r_stage08, orders()}}};

}  // namespace

Condition opens(const Crossing& crossing) {
    const bool over_a_gap = crossing.from.y != crossing.to.y;
    const double clear = crossing.from.y - (over_a_gap ? kRoomToJump : kHeadroom);
    return [crossing, clear, trap = int(noone), barred = false]() mutable {
        if (trap == noone) trap = first_trap(crossing).to_int();
        const Val watched(trap);
        const bool bars = !watched[miss] && watched[bbox_bottom] > clear;
        return std::exchange(barred, bars) && !bars;
    };
}

}  // namespace game::bot::depot
