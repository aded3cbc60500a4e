// The pieces that a picture breaks into. They are the cells of a grid with torn lines, so they fit each
// other.
#pragma once

#include "game/game.h"

namespace game {

struct Picture {
    int sprite;
    Num frame;
    Point at;
    Num xscale = 1;
};

// From 0 to 1, and always the same for the same number.
double scatter(int number);

class Shards {
public:
    // About so many of them.
    Shards(const Picture& picture, int pieces);

    int count() const { return columns_ * rows_; }
    Num half_width() const { return cell_.x / 2 * abs(picture_.xscale); }
    Num half_height() const { return cell_.y / 2; }

    // The middle of a piece while the picture is whole.
    Point place(int piece) const;

    void draw(int piece, Point middle, Num angle, Num opacity) const;

private:
    std::vector<Point> outline(int piece) const;
    Point corner(int column, int row) const;
    Point centre(int piece) const;

    Picture picture_;
    Point origin_;
    int columns_, rows_;
    Point cell_;
    Point used_from_, used_size_;  // the part of the frame that has any pixels
};

}  // namespace game
