// The title's screens for binding keys and pad buttons: a column of actions for each player, and commands
// below. Every change is saved at once.
#include "game/objects/screens/title.h"

namespace game {
namespace {

const Var tempcode{"tempcode"};  // the bindings on show, laid out as in o_input

struct Command {
    const char* label;
    const char* hint;
    void (*run)(Self self);
};

struct Screen {
    const char* heading;
    int top;
    int actions;  // rows above the commands; they are the last so many of a player's keys
    std::span<const Command> commands;
    const char* action_hint;
    int hint_y;
    int panel;                            // the frame of its picture
    const Var &codes, &code_name, &save;  // of o_input
};

constexpr int kFirstColumnX = 80;
constexpr int kColumnPitch = 160;
constexpr int kBindingIndent = 56;

void fetch_bindings(Self self, const Var& codes) {
    const Val in_force = first(obj::o_input)[codes];
    for (int i = 0; i < array_length(in_force); ++i) self[tempcode][i] = in_force[i];
}

void reset_keys(Self self) {
    first(obj::o_input)[reset_key]();
    fetch_bindings(self, key);
}

void swap_players_keys(Self self) {
    const Self controls = first(obj::o_input);
    for (int i = 0; i < 2 * kKeysPerPlayer; ++i) {
        controls[key][i] = self[tempcode][wrapped(i, kKeysPerPlayer, 2 * kKeysPerPlayer)];
    }
    controls[save_key]();
    fetch_bindings(self, key);
}

void reset_buttons(Self self) {
    first(obj::o_input)[reset_pad]();
    fetch_bindings(self, pad);
}

constexpr Command kKeyCommands[] = {{"键位重置", "还原默认键位", reset_keys},
                                    {"键位互换", "双方玩家键位互换", swap_players_keys},
                                    {"返回", "", [](Self self) { open_menu(self, kSettings, kKeysRow); }}};
constexpr Command kPadCommands[] = {{"键位重置", "还原默认键位", reset_buttons},
                                    {"返回", "", [](Self self) { open_menu(self, kSettings, kPadRow); }}};

constexpr Screen kKeys{.heading = "键盘设置",
                       .top = 8,
                       .actions = kKeysPerPlayer,
                       .commands = kKeyCommands,
                       .action_hint = "按回车键设置键位",
                       .hint_y = 220,
                       .panel = 0,
                       .codes = key,
                       .code_name = key2str,
                       .save = save_key};
constexpr Screen kPads{.heading = "手柄设置",
                       .top = 40,
                       .actions = kButtonsPerPlayer,
                       .commands = kPadCommands,
                       .action_hint = "按开始键设置键位",
                       .hint_y = 196,
                       .panel = 1,
                       .codes = pad,
                       .code_name = pad2str,
                       .save = save_pad};

// Null while the cursor is on an action.
const Command* selected_command(Self self, const Screen& screen) {
    const int row = self[sel].to_int() - screen.actions;
    return row < 0 ? nullptr : &screen.commands[row];
}

void confirm_row(Self self, const Screen& screen) {
    if (const Command* command = selected_command(self, screen)) {
        command->run(self);
    } else {
        self[input] = !self[input];
    }
}

void move_cursor(Self self, const Screen& screen, Num downwards, bool sideways) {
    if (downwards != 0) {
        self[sel] = wrapped(self[sel], downwards, screen.actions + screen.commands.size());
    } else if (sideways && !selected_command(self, screen)) {
        self[sel2] = 1 - self[sel2];
    }
}

// Binds the selected action. One of the entries from..to-1 that has the code already gets the action's old
// one. False when the code is the action's own.
bool bind(Self self, const Screen& screen, Num code, int from, int to) {
    const Num edited = self[sel] + screen.actions * self[sel2];
    if (self[tempcode][edited] == code) return false;
    for (int i = from; i < to; ++i) {
        if (self[tempcode][i] != code) continue;
        self[tempcode][i] = self[tempcode][edited];
        break;
    }
    self[tempcode][edited] = code;

    const Self controls = first(obj::o_input);
    for (int i = from; i < to; ++i) controls[screen.codes][i] = self[tempcode][i];
    controls[screen.save]();
    self[input] = false;
    return true;
}

// Each player has a pad, so only that player's buttons can clash.
void capture_button(Self self, Num device) {
    const Val buttons = first(obj::o_input)[pad_list];
    const int from = kButtonsPerPlayer * self[sel2].to_int();
    for (int i = 0; i < array_length(buttons); ++i) {
        if (!gamepad_button_check_pressed(device, buttons[i])) continue;
        if (bind(self, kPads, buttons[i], from, from + kButtonsPerPlayer)) return;
    }
}

void draw_column(Self self, const Screen& screen, int player) {
    const Self controls = first(obj::o_input);
    const int column_x = kFirstColumnX + kColumnPitch * player;
    show_zh_text(column_x, screen.top + 16, "玩家" + string(player + 1));
    for (int row = 0; row < screen.actions; ++row) {
        const int row_y = screen.top + 32 + kMenuPitch * row;
        const bool selected = self[sel] == row && self[sel2] == player;
        const Val label = controls[sstr][kKeysPerPlayer - screen.actions + row];
        const Val binding = controls[screen.code_name](self[tempcode][row + screen.actions * player]);
        show_zh_text(column_x, row_y, label, fa_left, row_colour(selected));
        show_en_text(column_x + kBindingIndent, row_y + 3, binding, fa_left,
                     selected && self[input] ? c_yellow : row_colour(selected));
    }
}

void draw_screen(Self self, const Screen& screen) {
    draw_black(0.8);
    draw_sprite(self, spr::binding_panel, screen.panel, 0, 0);
    show_zh_text(kCentreX, screen.top, screen.heading, fa_center, c_orange);
    for (int player = 0; player < 2; ++player) draw_column(self, screen, player);

    const Command* selected = selected_command(self, screen);
    for (int row = screen.actions; const Command& command : screen.commands) {
        show_zh_text(kCentreX, screen.top + 40 + kMenuPitch * row++, command.label, fa_center,
                     row_colour(&command == selected));
    }
    const char* action_hint = self[input] ? "按任意键确定键位" : screen.action_hint;
    show_zh_text(kCentreX, screen.hint_y, selected ? selected->hint : action_hint, fa_center, c_red);
}

}  // namespace

void open_key_screen(Self self) {
    open_menu(self, kKeyScreen);
    fetch_bindings(self, key);
}

void step_key_screen(Self self) {
    const Self controls = first(obj::o_input);
    if (start_pressed()) {
        confirm_row(self, kKeys);
    } else if (!self[input]) {
        move_cursor(self, kKeys, pressed_down(0), controls[right1](0) || controls[left1](0));
    } else if (keyboard_check_pressed(keyboard_key()) &&  // one that was held already does not count
               controls[valid_key](keyboard_key())) {
        bind(self, kKeys, keyboard_key(), 0, 2 * kKeysPerPlayer);
    }
}

void draw_key_screen(Self self) { draw_screen(self, kKeys); }

void open_pad_screen(Self self) {
    open_menu(self, kPadScreen);
    fetch_bindings(self, pad);
}

// The first player's pad alone works this screen, for both columns.
void step_pad_screen(Self self) {
    const Num device = first(obj::o_input)[cpad][0];
    if (device < 0) {
        self[input] = false;
        return open_menu(self, kNoPadNotice, kPadRow);
    }
    const bool was_binding{self[input]};
    const auto pressed = [device](PadControl button) { return gamepad_button_check_pressed(device, button); };
    if (pressed(gp_start)) confirm_row(self, kPads);
    if (!self[input]) {
        move_cursor(self, kPads, pressed(gp_down) - pressed(gp_up), pressed(gp_left) || pressed(gp_right));
    } else if (was_binding) {
        capture_button(self, device);
    }
}

void draw_pad_screen(Self self) { draw_screen(self, kPads); }

}  // namespace game
