#include "game/objects/stages/egg_cycle.h"

namespace game {
namespace {

const Var eggs{"eggs"};            // row after row
const Var egg_order{"egg_order"};  // [row] its columns, in the order in which they open
const Var eo{"eo"};                // the place in those orders of the next pair
const Var egg_tm{"egg_tm"};        // steps between two pairs
const Var open{"open"};            // method(number) of an egg

struct Row {
    int egg_y, upright, surface_y;
};

constexpr Row kRows[] = {{170, 1, 183}, {42, -1, 44}};
constexpr int kRowCount = std::size(kRows), kColumns = 12;
constexpr int kFirstColumn = 16, kSpacing = 32;

Val left_to_right() {
    std::vector<skl::RValue> columns;
    for (int column = 0; column < kColumns; ++column) columns.push_back(Val(column).raw());
    return make_array(std::move(columns));
}

}  // namespace

void lay_eggs(Self self, int arena_left) {
    self[eggs] = array();
    for (int column = 0; column < kColumns; ++column) {
        for (int row = 0; row < kRowCount; ++row) {
            const Val egg =
                create(arena_left + kFirstColumn + kSpacing * column, kRows[row].egg_y, obj::brood_egg);
            egg[init](kRows[row].upright, kRows[row].surface_y);
            self[eggs][column + kColumns * row] = egg;
        }
    }
    self[egg_order] = array(left_to_right(), left_to_right());
    self[eo] = 0;
    self[egg_tm] = 360;
}

void shuffle_eggs(Self self) {
    for (int place = kColumns - 1; place > 0; --place) {
        for (int row = 0; row < kRowCount; ++row) {
            const Num drawn = irandom(place);
            const Num column = self[egg_order][row][drawn];
            self[egg_order][row][drawn] = Num(self[egg_order][row][place]);
            self[egg_order][row][place] = column;
        }
    }
}

void open_next_eggs(Self self) {
    self[alarm][1] = self[egg_tm];
    for (int row = 0; row < kRowCount; ++row) {
        const Num number = self[egg_order][row][self[eo]] + kColumns * row;
        for (Self egg : with(self, self[eggs][number])) egg[open](number);
    }
    self[eo] = (self[eo] + 1) % kColumns;
    if (self[eo] == 0) self[random_order]();
}

}  // namespace game
