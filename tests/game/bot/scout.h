// What the searches share: the tour of a stage, the places to try, and a player who is put there.
#pragma once

#include <set>

#include "tests/game/bot/chart.h"
#include "tests/game/bot/run.h"
#include "tests/game/bot/search.h"

namespace game::bot {

struct Place {
    Ledge ledge;
    Spot feet;
};

// From where a player came to a place, which is why the view lies as it does.
enum class Origin { kLeftBelow, kRightAbove };

class Scout {
public:
    Scout(GameTest& game, const Search& search);

    // Plays the stage by its route, and calls the visitor in every frame in which the first player stands.
    // Only falls kill.
    void tour(const std::function<void()>& visit);
    // The stage, or the first player, has got further since this was last asked.
    bool is_further();

    // A player can act.
    bool in_play() const;
    Body player() const { return see_players().at(0); }
    Chart& chart() { return *chart_; }

    // On the ledges in view.
    std::vector<Place> places() const;
    // Those that were not given before with the stage as it is now.
    std::vector<Place> new_places();

    // These change the game, so they belong into a copy of it.
    void play(const Keys& keys);  // with the players protected, as on the tour
    void follow_route();
    void wait();  // unprotected, and without a key
    Hands hands_on(Keys& keys) const { return {keys, keys_, 0}; }
    // False if he does not come to stand there.
    bool put_player(Spot feet, Origin origin);
    bool walk_to(Spot place);

private:
    Spot view_around(Spot feet, Origin origin) const;
    Spot partners_place(Spot feet) const;
    std::vector<double> places_on(const Ledge& ledge) const;

    GameTest& game_;
    Search search_;
    Run run_;
    std::optional<Chart> chart_;
    Keys keys_;
    std::array<int, 2> room_and_step_{};
    Spot last_stop_{};
    std::set<std::array<int, 7>> given_;
};

// Gathers findings that differ only in the x.
class Notes {
public:
    void add(const std::string& what, Spot at);
    Findings findings() const;

private:
    std::map<std::string, std::vector<Span>> stretches_;
};

int stage_step();

}  // namespace game::bot
