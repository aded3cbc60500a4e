// The grid from which the players take their guns: a row for each class, a column for each of its guns.
// Whoever shows it keeps the cursors' cells in `sel`, numbered row by row.
#pragma once

#include "game/objects/screens/screen.h"

namespace game {

inline constexpr int kGridRows = 4;
inline constexpr int kGridColumns = 9;

struct GridCell {
    Num row, column;
};

void init_weapon_grid(Self self);
GridCell cursor_cell(Self self, int player);

enum class GridEvent { kNothing, kMoved, kTaken, kRefused };

// Acts on the player's directions and jump, silently. A gun that is taken goes into global.gun. Two players
// never share a cell or a gun.
GridEvent step_weapon_grid(Self self, int player);

// `corner` is that of the first cell; the rows' labels stand to the left of it.
void draw_weapon_grid(Self self, Point corner);
void draw_grid_cursors(Self self, Point corner);

// The cursors show while this is true.
inline bool grid_blink() { return less_time(40, 30); }

}  // namespace game
