// What the searches share: the tour of a stage, the places to try, and a player who is put there.
#pragma once

#include <set>

#include "tests/game/bot/chart.h"
#include "tests/game/bot/run.h"
#include "tests/game/bot/search.h"

namespace game::bot {

inline constexpr int kBelowView = 20;  // so far below the view a player still lives

struct Place {
    Ledge ledge;
    Spot feet;
};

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

    // On the ledges in view, or in all that a player can have come back to.
    std::vector<Place> places() const { return places_in(inner_view()); }
    // Those that were not given before with the stage as it is now.
    std::vector<Place> new_places() { return new_places_in(inner_view()); }
    std::vector<Place> new_places_around();

    // Corners of the view, from one end to the other of what the stage allows while a player stands there.
    // The view need not lie around him: bounds or a partner can hold it.
    std::vector<Spot> views_of(Spot feet) const;

    // These change the game, so they belong into a copy of it.
    void play(const Keys& keys);  // with the players protected, as on the tour
    void follow_route();
    void wait();  // unprotected, and without a key
    Hands hands_on(Keys& keys) const { return {keys, keys_, 0}; }
    // The partner waits as far away as the view allows. False if he does not come to stand there.
    bool put_player(Spot feet, Spot view);
    bool walk_to(Spot place);

private:
    static Box inner_view();
    std::vector<Place> places_in(const Box& area) const;
    std::vector<Place> new_places_in(const Box& area);
    Spot partners_place(Spot feet) const;
    std::vector<double> places_on(const Ledge& ledge) const;

    GameTest& game_;
    Search search_;
    Run run_;
    std::optional<Chart> chart_;
    Keys keys_;
    std::array<int, 2> room_and_step_{};
    Spot last_stop_{};
    std::set<std::array<int, 9>> given_;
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
