// The room's ground, as pieces and as the ledges on top of them.
#pragma once

#include "tests/game/bot/senses.h"

namespace game::bot {

struct Piece {
    int instance = 0;
    Box box{};
    int rise = 0;  // a slope rises to the right (1) or to the left (-1)
    bool solid = false, stops_shots = false;
    bool firm = false;     // nobody drops through it
    bool barrier = false;  // it will be shot down
    bool prop = false;     // it may move
    bool unsteady = false;
    bool doomed = false;  // it sinks out of the room
    double velocity = 0;
    std::optional<Span> sweep{};   // all that a shuttle passes over
    std::optional<double> home{};  // the top to which it returns

    bool operator==(const Piece&) const = default;

    double top_at(double at_x) const;
    // Goes on for a frame.
    void move();
    // What paths are planned on: a shuttle is everywhere that it goes, and a piece that returns is at home.
    Piece as_charted() const;
};

// Where a player can stand on one piece.
struct Ledge {
    int id = 0;
    Piece ground{};
    Span span{};

    Spot nearest(double at_x) const { return {span.nearest(at_x), ground.top_at(span.nearest(at_x))}; }
    Box box() const { return {span, ground.box.upright}; }
};

std::vector<Piece> survey_ground();
// Brings a prop up to date. False when it is gone.
bool follow_prop(Piece& piece);

// The piece's top, but for where the others stand on it.
std::vector<Ledge> ledges_on(const Piece& piece, const std::vector<Piece>& all);

}  // namespace game::bot
