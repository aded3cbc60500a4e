#include "tests/game/bot/menus.h"

#include "game/objects/screens/title.h"

namespace game::bot {
namespace {

constexpr int kColumnsBetweenPlayers = 3;

void work_title(const Choices& choices, const Hands& hands) {
    const Self title = first(obj::o_title);
    if (title[step] == kMainMenu && title[sel] != choices.players - 1) return hands.tap(kDown);
    if (title[step] == kModeMenu && title[sel] != choices.mode) return hands.tap(kDown);
    if (title[step] == kModeMenu && global[stage] != choices.stage - 1) return hands.tap(kRight);
    if (title[step] != kStartAccepted) hands.tap_start();
}

// These two are true when the player has what it wants.
bool pick_character(const Choices& choices, const Hands& hands) {
    const int wanted = (choices.character + hands.player) % array_length(global[roleobj]);
    if (first(obj::o_rolesel)[sel][hands.player] == wanted) return true;
    hands.tap(kRight);
    return false;
}

bool pick_guns(const Choices& choices, const Hands& hands) {
    const Num first_players = choices.gun ? choices.gun->column : choices.first_column + global[stage];
    const Num wanted = (first_players + kColumnsBetweenPlayers * hands.player) % kGridColumns;
    const GridCell cursor = cursor_cell(first(obj::o_select), hands.player);
    for (int row = 0; row < kGridRows; ++row) {
        if (global[gun][hands.player][row] == wanted) continue;
        hands.tap(cursor.column != wanted ? kRight : cursor.row != row ? kDown : kJump);
        return false;
    }
    return true;
}

// Start begins the fight at once, so that it is not pressed again, which would pause.
bool shows_challenge_grid() {
    return global[mode] == kBossRush && !global[play] && first(obj::o_stage)[step] == 0;
}

}  // namespace

std::optional<Keys> work_menus(const Choices& choices, const Keys& keys_before) {
    if (instance_exists(obj::o_stage) && !shows_challenge_grid()) return {};
    Keys keys;
    const Hands leader{keys, keys_before, 0};
    const auto pick_and_start = [&](bool (*pick)(const Choices&, const Hands&)) {
        bool ready = true;
        for (int player = 0; player < choices.players; ++player)
            ready &= pick(choices, {keys, keys_before, player});
        if (ready) leader.tap_start();
    };
    if (instance_exists(obj::o_title)) {
        work_title(choices, leader);
    } else if (instance_exists(obj::o_rolesel)) {
        pick_and_start(pick_character);
    } else if (instance_exists(obj::o_select) && !global[rand]) {
        pick_and_start(pick_guns);
    } else if (instance_exists(obj::o_stage) || instance_exists(obj::o_end)) {
        leader.tap_start();
    }
    return keys;
}

}  // namespace game::bot
