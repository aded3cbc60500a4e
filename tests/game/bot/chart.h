// The bot's map of a room: its ledges and the hops between them, kept up to date as the ground changes.
#pragma once

#include <map>

#include "tests/game/bot/hops.h"

namespace game::bot {

struct Footing {
    int ledge;
    double x;
};

struct Path {
    std::vector<Hop> hops;
    double cost;
};

class Chart {
public:
    explicit Chart(Gait gait) : gait_(gait) { survey(); }

    // Once in every frame.
    void update();
    // Rises whenever a path may have become another.
    int edition() const { return edition_; }

    // These give the ground as it is in this frame.
    std::optional<Ledge> ledge(int ledge_id) const;
    std::vector<Ledge> ledges_in(const Box& area) const;
    std::vector<Piece> pieces_in(const Box& area) const;

    // As charted.
    const Ledge* ledge_nearest(Spot spot) const;

    // The cheapest, and within the bounds if there is a choice.
    std::optional<Path> find_path(Footing from, Footing to, const Box& bounds);

private:
    void survey();
    void redraw();
    const std::vector<Hop>& hops_from(int ledge_id);
    Ledge at_present(Ledge charted) const;

    Gait gait_;
    std::vector<Piece> pieces_, charted_;  // in the order of their instances
    std::map<int, Ledge> ledges_;
    std::map<int, std::vector<Hop>> hops_;  // of the ledges that were asked about
    int instances_ = 0;
    int frame_ = 0;
    int edition_ = 0;
};

}  // namespace game::bot
