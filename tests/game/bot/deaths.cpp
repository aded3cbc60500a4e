// Whether a death leads back, wherever and however a player dies.
#include <random>

#include "game/objects/players/player.h"
#include "tests/game/bot/copies.h"
#include "tests/game/bot/scout.h"

namespace game::bot {
namespace {

struct Ending {
    enum Kind { kHit, kWalkOff, kLeapOff, kDropThrough };

    Kind kind;
    int way;
    const char* what;
};

constexpr Ending kEndings[] = {
    {Ending::kHit, 1, "killed while facing right"}, {Ending::kHit, -1, "killed while facing left"},
    {Ending::kWalkOff, 1, "walking off right"},     {Ending::kWalkOff, -1, "walking off left"},
    {Ending::kLeapOff, 1, "leaping off right"},     {Ending::kLeapOff, -1, "leaping off left"},
    {Ending::kDropThrough, 0, "down and jump"},
};

// What somebody might hold who is reborn: nothing, a direction, or a direction with jumps.
struct Effort {
    int way;
    bool jumps;
};
constexpr Effort kEfforts[] = {{0, false}, {1, false}, {-1, false}, {1, true}, {-1, true}};

constexpr int kLongestEnding = 150, kLongestDeath = 400, kLongestReturn = 600;  // frames
constexpr int kMostFalls = 2, kSureStanding = 40;
constexpr double kAtTheEnd = 8;

// What decides how a death ends that leads over no ground. Those that differ by less count as one.
using Fate = std::array<int, 6>;

struct Trial {
    Place place;
    const Ending* ending;
    Spot view;
    std::optional<Fate> fate{};
    Effort effort{0, false};
};

struct Outcome {
    bool died, returned;
};

int deaths() { return number(global[death][0]); }

// Whoever is killed far from the edges of firm ground is reborn where he lies.
bool lies_safe(const Place& place, Spot view) {
    constexpr double kThrow = 64, kSafeAboveBottom = 32;
    return !place.ledge.ground.prop && place.ledge.span.depth_of(place.feet.x) > kThrow &&
           place.feet.y < view.y + kViewHeight - kSafeAboveBottom;
}

bool can_end(const Place& place, const Ending& ending, Spot view) {
    if (ending.kind == Ending::kHit) return !lies_safe(place, view);
    if (ending.kind == Ending::kDropThrough) return !place.ledge.ground.firm;
    const Span span = place.ledge.span;
    return (ending.way > 0 ? span.to - place.feet.x : place.feet.x - span.from) < kAtTheEnd;
}

// Where somebody who dies near there in this view is reborn over no ground that he could reach alive, if
// anywhere.
std::optional<Spot> see_bad_rebirth(const Chart& chart, Spot feet, Spot view) {
    constexpr double kReach = 56;
    const Spot now{number(cam_x()), number(cam_y())};
    cam_set_pos(view.x, view.y);
    std::optional<Spot> bad;
    for (const double dead_x : {feet.x, feet.x - kReach, feet.x + kReach}) {
        const Val born = first(obj::o_stage)[get_born_pos](dead_x, feet.y);
        const Spot place{number(born[0]), number(born[1])};
        const Span drop{place.y, view.y + kViewHeight + kBelowView};
        const bool lands =
            std::ranges::any_of(chart.ledges_in({Span{place.x, place.x}.widened(kHalfWidth), drop}),
                                [&](const Ledge& ledge) { return drop.contains(ledge.nearest(place.x).y); });
        if (!lands && !bad) bad = place;
    }
    cam_set_pos(now.x, now.y);
    return bad;
}

Fate fate_of(Spot rebirth, Spot view, const Ending& ending) {
    constexpr int kCoarse = 64;
    return {current_room(),           stage_step(),          int(rebirth.x) / kCoarse,
            int(rebirth.y) / kCoarse, int(view.y) / kCoarse, int(&ending - kEndings)};
}

void kill(Scout& scout, int way) {
    const Self figure(scout.player().instance);
    figure[image_xscale] = way;
    hit_points(figure)[set](1);
    take_hit(figure);
}

// False if he lands somewhere.
bool move_to_death(Scout& scout, const Ending& ending) {
    constexpr int kDucking = 8, kDropping = 12, kJumping = 30;
    const int before = deaths();
    bool airborne = false;
    for (int frame = 0; frame < kLongestEnding; ++frame) {
        Keys keys;
        const Hands hands = scout.hands_on(keys);
        hands.steer({ending.way, ending.kind == Ending::kDropThrough && frame < kDropping});
        if (ending.kind == Ending::kDropThrough && frame >= kDucking && frame < kDropping) hands.hold(kJump);
        if (ending.kind == Ending::kLeapOff && frame < kJumping) hands.hold(kJump);
        scout.play(keys);
        if (deaths() > before) return true;
        if (!scout.in_play() || (airborne && scout.player().grounded)) return false;
        airborne |= !scout.player().grounded;
    }
    return false;
}

// Whether he is soon on his feet for good.
bool returns(Scout& scout, const Effort& effort) {
    const int before = deaths();
    for (int frame = 0, standing = 0; frame < kLongestReturn && standing < kSureStanding; ++frame) {
        Keys keys;
        const Hands hands = scout.hands_on(keys);
        hands.steer({effort.way, 0});
        if (effort.jumps) hands.tap(kJump);
        scout.play(keys);
        if (!scout.in_play()) return true;  // something else has begun
        if (deaths() > before + kMostFalls) return false;
        standing = scout.player().alive() && scout.player().grounded ? standing + 1 : 0;
        if (standing == kSureStanding) return true;
    }
    return false;
}

Outcome die(Scout& scout, const Trial& trial) {
    if (!scout.put_player(trial.place.feet, trial.view)) return {};
    if (trial.ending->kind == Ending::kHit) {
        kill(scout, trial.ending->way);
    } else if (!move_to_death(scout, *trial.ending)) {
        return {};
    }
    for (int frame = 0; frame < kLongestDeath; ++frame) {
        scout.play({});
        if (!scout.in_play()) return {true, true};
        if (scout.player().alive()) break;
    }
    return {true, returns(scout, trial.effort)};
}

std::vector<Outcome> die_in_copies(Scout& scout, const std::vector<Trial>& trials) {
    return in_copies(trials.size(), [&](int i) { return die(scout, trials[i]); });
}

bool some_effort_helps(Scout& scout, Trial trial) {
    std::vector<Trial> trials;
    for (const Effort& effort : kEfforts) {
        trial.effort = effort;
        trials.push_back(trial);
    }
    return std::ranges::any_of(die_in_copies(scout, trials), &Outcome::returned);
}

// From edge to edge of the view, so that nothing shows a pit.
bool is_whole_floor(const Chart& chart, double top, Spot corner) {
    constexpr double kGap = 8, kMargin = 16;
    const Box view{{corner.x, corner.x + kViewWidth}, {corner.y, corner.y + kViewHeight}};
    if (top > view.bottom()) return false;
    std::vector<Span> spans;
    for (const Ledge& ledge : chart.ledges_in(view)) {
        if (std::abs(ledge.box().top() - top) <= kGap) spans.push_back(ledge.span);
    }
    std::ranges::sort(spans, {}, &Span::from);
    double covered_to = view.across.from + kMargin;
    for (const Span span : spans) {
        if (span.from <= covered_to + kGap) covered_to = std::max(covered_to, span.to);
    }
    return covered_to > view.across.to - kMargin;
}

}  // namespace

Findings find_deadly_places(GameTest& game, const Search& search) {
    Notes notes;
    Scout scout(game, search);
    std::mt19937 random(search.choices.stage);
    std::set<Fate> known;
    scout.tour([&] {
        if (!scout.is_further()) return;
        std::vector<Trial> trials;
        std::set<Fate> in_hand = known;
        for (const Place& place : scout.new_places_around()) {
            for (const Spot view : scout.views_of(place.feet)) {
                const std::optional<Spot> bad = see_bad_rebirth(scout.chart(), place.feet, view);
                for (const Ending& ending : kEndings) {
                    if (!can_end(place, ending, view)) continue;
                    Trial trial{place, &ending, view};
                    if (bad) trial.fate = fate_of(*bad, view, ending);
                    if ((bad && in_hand.insert(*trial.fate).second) || random() % search.one_in == 0)
                        trials.push_back(trial);
                }
            }
        }
        const std::vector<Outcome> outcomes = die_in_copies(scout, trials);
        for (size_t i = 0; i < trials.size(); ++i) {
            const auto& [place, ending, view, fate, effort] = trials[i];
            if (!outcomes[i].died) continue;
            if (fate) known.insert(*fate);
            if (ending->kind == Ending::kDropThrough && is_whole_floor(scout.chart(), place.feet.y, view))
                notes.add(std::string(ending->what) + " is a death without a sign", place.feet);
            if (!outcomes[i].returned && !some_effort_helps(scout, trials[i]))
                notes.add(std::string(ending->what) + " leads to death after death", place.feet);
        }
    });
    return notes.findings();
}

}  // namespace game::bot
