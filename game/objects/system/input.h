// The bindings that o_input keeps, for the screens that edit them.
#pragma once

#include "game/game.h"

namespace game {

// A player's keys are up, down, left and right, then the actions that have buttons too: shot, jump, slide,
// lock, left gun, right gun and bomb.
inline constexpr int kDirections = 4;
inline constexpr int kButtonsPerPlayer = 7;
inline constexpr int kKeysPerPlayer = kDirections + kButtonsPerPlayer;

// clang-format off
enum PadControl {
    gp_a = 32769, gp_b, gp_x, gp_y, gp_lb, gp_rb, gp_lt, gp_rt, gp_select, gp_start, gp_ls, gp_rs,
    gp_up, gp_down, gp_left, gp_right, gp_axis_h, gp_axis_v
};
// clang-format on

inline const Var key{"key"}, pad{"pad"};  // the codes in force, the first player's first
inline const Var sstr{"sstr"};            // the label of each of a player's keys
inline const Var pad_list{"pad_list"};    // the buttons that can be bound
inline const Var cpad{"cpad"};            // [player] the pad's slot, or -1

// Methods. A code without a name cannot be bound.
inline const Var key2str{"key2str"}, pad2str{"pad2str"}, valid_key{"valid_key"};
inline const Var save_key{"save_key"}, reset_key{"reset_key"}, save_pad{"save_pad"}, reset_pad{"reset_pad"};
inline const Var save_rand{"save_rand"}, save_dblt{"save_dblt"}, save_oneb{"save_oneb"};

// For o_input's Create: sets up the bindings and the options from the configuration file.
void init_bindings(Self self);

}  // namespace game
