// Places in a boss fight where nothing hits a player who does nothing.
#include "game/objects/players/player.h"
#include "runtime/core/library/random.h"
#include "tests/game/bot/copies.h"
#include "tests/game/bot/figures.h"
#include "tests/game/bot/scout.h"

namespace game::bot {
namespace {

constexpr int kUnderWay = 2 * kFramesPerSecond;  // the bosses have come by then
constexpr int kTooLong = 30 * kFramesPerSecond, kWatch = 45 * kFramesPerSecond;
constexpr int kFullHitPoints = 3;

// A fight changes as its bosses lose hit points, and as they become fewer.
struct Phase {
    int room, column, row;
    int third;
    int bosses;

    auto operator<=>(const Phase&) const = default;
};

class Fights {
public:
    // In every frame. True once in each phase.
    bool begins_phase() {
        double hit_points = 0;
        int bosses = 0;
        for (Self enemy : with(global, obj::o_enemy)) {
            if (!enemy[boss] || enemy[hp] <= 0 || !enemy[visible] || !in_view(enemy)) continue;
            hit_points += number(enemy[hp]);
            ++bosses;
        }
        frames_ = bosses > 0 ? frames_ + 1 : 0;
        if (frames_ < kUnderWay) return false;
        const Spot corner{see_view().across.from, see_view().top()};
        Phase phase{current_room(), int(corner.x) / kViewWidth, int(corner.y) / kViewHeight, 0, 0};
        double& full = full_hit_points_[phase];
        full = std::max(full, hit_points);
        phase.third = int(std::ceil(3 * hit_points / full));
        phase.bosses = bosses;
        return seen_.insert(phase).second;
    }

private:
    int frames_ = 0;
    std::map<Phase, double> full_hit_points_;  // of a whole fight
    std::set<Phase> seen_;
};

bool is_fought() {
    for (Self enemy : with(global, obj::o_enemy)) {
        if (enemy[boss] && enemy[hp] > 0 && enemy[visible] && in_view(enemy)) return true;
    }
    return false;
}

// He stands there without a key. While no boss is in view, the time does not count.
bool stays_unhurt(Scout& scout, int frames) {
    const Val deaths = global[death][0];
    for (int frame = 0, since = 0; frame < frames; ++frame) {
        for (Self figure : with(global, obj::o_player)) {
            if (is_alive(figure)) hit_points(figure)[set](kFullHitPoints);
        }
        scout.wait();
        if (!scout.in_play()) return false;
        if (scout.player().hit_points < kFullHitPoints || global[death][0] > deaths || !is_fought())
            since = frame;
        if (frame - since >= kTooLong) return true;
        if (frames - since < kTooLong) return false;
    }
    return false;
}

}  // namespace

Findings find_shelters(GameTest& game, const Search& search) {
    Notes notes;
    Scout scout(game, search);
    Fights fights;
    scout.tour([&] {
        if (!fights.begins_phase()) return;
        const std::vector<Place> places = scout.places();
        const auto quiet = in_copies(places.size(), [&](int i) {
            return scout.put_player(places[i].feet, scout.views_of(places[i].feet)[0]) &&
                   stays_unhurt(scout, kWatch);
        });
        std::vector<Spot> suspects;
        for (size_t i = 0; i < places.size(); ++i) {
            if (quiet[i]) suspects.push_back(places[i].feet);
        }
        // Come to by keys, and in another course of the fight.
        const auto safe = in_copies(suspects.size(), [&](int i) {
            if (!scout.walk_to(suspects[i])) return false;
            skl::Random_SetSeed(i + 1);
            return stays_unhurt(scout, 2 * kWatch);
        });
        for (size_t i = 0; i < suspects.size(); ++i) {
            if (safe[i]) notes.add("nothing hits a player who does nothing", suspects[i]);
        }
    });
    return notes.findings();
}

}  // namespace game::bot
