// Whether a death leads back, wherever and however a player dies.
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

struct Trial {
    Place place;
    const Ending* ending;
    Origin origin;
    Effort effort{0, false};
};

struct Outcome {
    bool died, returned;
};

int deaths() { return number(global[death][0]); }

bool can_end(const Place& place, const Ending& ending) {
    if (ending.kind == Ending::kHit) return true;
    if (ending.kind == Ending::kDropThrough) return !place.ledge.ground.firm;
    const Span span = place.ledge.span;
    return (ending.way > 0 ? span.to - place.feet.x : place.feet.x - span.from) < kAtTheEnd;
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
    if (!scout.put_player(trial.place.feet, trial.origin)) return {};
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
bool is_whole_floor(const Chart& chart, double top) {
    constexpr double kGap = 8, kMargin = 16;
    std::vector<Span> spans;
    for (const Ledge& ledge : chart.ledges_in(see_view())) {
        if (std::abs(ledge.box().top() - top) <= kGap) spans.push_back(ledge.span);
    }
    std::ranges::sort(spans, {}, &Span::from);
    double covered_to = see_view().across.from + kMargin;
    for (const Span span : spans) {
        if (span.from <= covered_to + kGap) covered_to = std::max(covered_to, span.to);
    }
    return covered_to > see_view().across.to - kMargin;
}

}  // namespace

Findings find_deadly_places(GameTest& game, const Search& search) {
    Notes notes;
    Scout scout(game, search);
    int count = 0;
    scout.tour([&] {
        if (!scout.is_further()) return;
        std::vector<Trial> trials;
        for (const Place& place : scout.new_places()) {
            for (const Ending& ending : kEndings) {
                for (const Origin origin : {Origin::kLeftBelow, Origin::kRightAbove}) {
                    if (can_end(place, ending) && ++count % search.one_in == 0)
                        trials.push_back({place, &ending, origin});
                }
            }
        }
        const std::vector<Outcome> outcomes = die_in_copies(scout, trials);
        for (size_t i = 0; i < trials.size(); ++i) {
            const auto& [place, ending, origin, effort] = trials[i];
            if (!outcomes[i].died) continue;
            if (ending->kind == Ending::kDropThrough && is_whole_floor(scout.chart(), place.feet.y))
                notes.add(std::string(ending->what) + " is a death without a sign", place.feet);
            if (!outcomes[i].returned && !some_effort_helps(scout, trials[i]))
                notes.add(std::string(ending->what) + " leads to death after death", place.feet);
        }
    });
    return notes.findings();
}

}  // namespace game::bot
