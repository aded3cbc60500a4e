// Turns the keyboard and the pads into each player's actions, once at the start of every step.
#include "game/objects/system/input.h"

namespace game {
namespace {

const Var action{"action"};        // [slot + kSlots * player]
const Var act_start{"act_start"};  // shared by the players
const Var stick{"stick"};          // [player][direction] the stick was there when last read

// Each slot's getter. A direction has two slots, held and pressed; of the others only the shot is held.
constexpr const Var* kGetters[] = {&up,   &up1,  &down,  &down1, &left, &left1, &right, &right1,
                                   &shot, &jump, &slide, &lock,  &lgun, &rgun,  &bomb};
constexpr int kSlots = std::size(kGetters);
constexpr int kShotSlot = 2 * kDirections;

constexpr int kEnter = 13;
constexpr double kStickThreshold = 0.5;
constexpr int kNoPad = -1;

struct PadDirection {
    int axis, sign, button;
};
constexpr PadDirection kPadDirections[kDirections] = {
    {gp_axis_v, -1, gp_up}, {gp_axis_v, 1, gp_down}, {gp_axis_h, -1, gp_left}, {gp_axis_h, 1, gp_right}};

void report(Self self, int player, int slot, bool on) {
    if (on) self[action][slot + kSlots * player] = 1;
}

void report_direction(Self self, int player, int way, bool held, bool pressed) {
    report(self, player, 2 * way, held);
    report(self, player, 2 * way + 1, pressed);
}

void read_pad(Self self, int player, Num device) {
    for (int way = 0; way < kDirections; ++way) {
        const auto [axis, sign, button] = kPadDirections[way];
        const bool tilted = sign * gamepad_axis_value(device, axis) >= kStickThreshold;
        report_direction(self, player, way, tilted, tilted && !self[stick][player][way]);
        self[stick][player][way] = Num(tilted);
        report_direction(self, player, way, gamepad_button_check(device, button),
                         gamepad_button_check_pressed(device, button));
    }
    for (int i = 0; i < kButtonsPerPlayer; ++i) {
        const auto check = i == 0 ? gamepad_button_check : gamepad_button_check_pressed;
        report(self, player, kShotSlot + i, check(device, self[pad][i + kButtonsPerPlayer * player]));
    }
    if (gamepad_button_check_pressed(device, gp_start)) self[act_start] = 1;
}

void read_keyboard(Self self, int player) {
    const auto code = [&](int binding) -> Num { return self[key][binding + kKeysPerPlayer * player]; };
    for (int way = 0; way < kDirections; ++way) {
        report_direction(self, player, way, keyboard_check(code(way)), keyboard_check_pressed(code(way)));
    }
    for (int i = 0; i < kButtonsPerPlayer; ++i) {
        const auto check = i == 0 ? keyboard_check : keyboard_check_pressed;
        report(self, player, kShotSlot + i, check(code(kDirections + i)));
    }
}

// Pads with a standard layout have the first slots.
int unassigned_pad(Self self) {
    for (int slot = 0; slot < gamepad_get_device_count(); ++slot) {
        if (gamepad_is_connected(slot) && self[cpad][0] != slot && self[cpad][1] != slot) return slot;
    }
    return kNoPad;
}

void clear_actions(Self self) {
    for (int slot = 0; slot < 2 * kSlots; ++slot) self[action][slot] = 0;
    self[act_start] = 0;
}

}  // namespace

SKL_EVENT(o_input, Create_0) {
    self[persistent] = true;
    self[stick] = array(array(0, 0, 0, 0), array(0, 0, 0, 0));
    self[cpad] = array(kNoPad, kNoPad);
    clear_actions(self);
    init_bindings(self);
}

SKL_FAMILY(action_getters) {
    for (int slot = 0; slot < kSlots; ++slot) {
        define_method("o_input", "Create_0", *kGetters[slot], [slot](Self self, Params args, Val& result) {
            result = self[action][slot + kSlots * Num(args[0])];
        });
    }
}

SKL_IMPLEMENT(o_input, Create_0, start) { result = self[act_start]; }

// Who has a pad keeps it for as long as it is connected. Only a lone player takes the one of the absent
// second.
SKL_METHOD(o_input, Create_0, check_conn_pad) {
    for (int player = 0; player < 2; ++player) {
        if (!gamepad_is_connected(self[cpad][player])) self[cpad][player] = kNoPad;
    }
    for (int player = 0; player < 2; ++player) {
        if (self[cpad][player] == kNoPad) self[cpad][player] = unassigned_pad(self);
    }
    if (self[cpad][0] == kNoPad && !global[two]) self[cpad] = array(self[cpad][1], kNoPad);
}

SKL_EVENT(o_input, Step_1) {
    clear_actions(self);
    self[check_conn_pad]();
    for (int player = 0; player < 2; ++player) {
        if (self[cpad][player] >= 0) read_pad(self, player, self[cpad][player]);
        read_keyboard(self, player);
    }
    if (keyboard_check_pressed(kEnter)) self[act_start] = 1;
}

}  // namespace game
