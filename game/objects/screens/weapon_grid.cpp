#include "game/objects/screens/weapon_grid.h"

namespace game {
namespace {

const Var line{"line"};  // cells in a row

constexpr int kColumnPitch = 32;
constexpr int kRowPitch = 18;

void shift_cursor(Self self, int player, Num across, Num downwards) {
    const auto [row, column] = cursor_cell(self, player);
    self[sel][player] = wrapped(row, downwards, kGridRows) * self[line] + wrapped(column, across, self[line]);
}

GridEvent move_cursor(Self self, int player, Num across, Num downwards) {
    shift_cursor(self, player, across, downwards);
    if (global[two] && self[sel][0] == self[sel][1]) shift_cursor(self, player, across, downwards);
    return GridEvent::kMoved;
}

bool holds(int player, GridCell cell) { return global[gun][player][cell.row] == cell.column; }

GridEvent take_gun(int player, GridCell cell) {
    if (holds(player, cell) || (global[two] && holds(1 - player, cell))) return GridEvent::kRefused;
    global[gun][player][cell.row] = cell.column;
    return GridEvent::kTaken;
}

void draw_in_cell(Self self, Point corner, GridCell cell, Num sprite, Num frame) {
    draw_sprite(self, sprite, frame, corner.x + kColumnPitch * cell.column, corner.y + kRowPitch * cell.row);
}

}  // namespace

void init_weapon_grid(Self self) {
    self[sel] = array(0, 1);
    self[line] = kGridColumns;
}

GridCell cursor_cell(Self self, int player) {
    return {floor(self[sel][player] / self[line]), self[sel][player] % self[line]};
}

GridEvent step_weapon_grid(Self self, int player) {
    if (const Num across = pressed_across(player); across != 0) return move_cursor(self, player, across, 0);
    if (const Num downwards = pressed_down(player); downwards != 0) {
        return move_cursor(self, player, 0, downwards);
    }
    if (first(obj::o_input)[jump](player)) return take_gun(player, cursor_cell(self, player));
    return GridEvent::kNothing;
}

void draw_weapon_grid(Self self, Point corner) {
    for (int row = 0; row < kGridRows; ++row) {
        draw_sprite(self, spr::class_mark, row, corner.x - 16, corner.y + 4 + kRowPitch * row);
        for (int column = 0; column < kGridColumns; ++column) {
            const GridCell cell{row, column};
            draw_in_cell(self, corner, cell, spr::slot, holds(0, cell) ? 1 : holds(1, cell) ? 2 : 0);
            draw_in_cell(self, corner, cell, global[gun_icon][row], column);
        }
    }
}

void draw_grid_cursors(Self self, Point corner) {
    if (!grid_blink()) return;
    for (int player = 0; player <= global[two]; ++player) {
        draw_in_cell(self, corner, cursor_cell(self, player), spr::grid_cursor, player);
    }
}

}  // namespace game
