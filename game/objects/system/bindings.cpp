// The half of o_input that knows the names of keys and buttons, and keeps the bindings and the options in the
// configuration file.
#include "game/objects/system/input.h"

namespace game {
namespace {

const Var cfg{"cfg"};                  // the file's name
const Var kstr{"kstr"}, pstr{"pstr"};  // what each binding is called in the file
const Var dkey{"dkey"}, dpad{"dpad"};  // the defaults

constexpr const char* kBindingNames[kKeysPerPlayer] = {"UP",    "DOWN", "LEFT", "RIGHT", "SHOT", "JUMP",
                                                       "SLIDE", "LOCK", "LGUN", "RGUN",  "BOMB"};
constexpr int kNumpad0 = 96;

// clang-format off
constexpr int kDefaultKeys[2 * kKeysPerPlayer] = {
    'W', 'S', 'A', 'D', 'J', 'K', 'L', ' ', 'U', 'I', 'O',
    38, 40, 37, 39, 97, 98, 99, 96, 100, 101, 102};  // the arrows and the number pad
constexpr int kDefaultButtons[2 * kButtonsPerPlayer] = {
    gp_x, gp_a, gp_lb, gp_rb, gp_lt, gp_rt, gp_y,
    gp_x, gp_a, gp_lb, gp_rb, gp_lt, gp_rt, gp_y};

struct Control {
    int code;
    const char* label;
};

constexpr Control kNamedKeys[] = {
    {27, "ESCAPE"}, {38, "↑"}, {40, "↓"}, {37, "←"}, {39, "→"}, {32, "SPACE"}, {8, "BACKSPACE"}, {16, "SHIFT"},
    {45, "INSERT"}, {36, "HOME"}, {46, "DELETE"}, {33, "PAGE UP"}, {34, "PAGE DOWN"}, {35, "END"},
    {192, "`"}, {189, "-"}, {187, "="}, {219, "["}, {220, "\\"}, {221, "]"},
    {186, ";"}, {222, "'"}, {188, ","}, {190, "."}, {191, "/"},
    {162, "LEFT CTRL"}, {163, "RIGHT CTRL"}, {164, "LEFT ALT"}, {165, "RIGHT ALT"},
    {106, "NUMPAD *"}, {107, "NUMPAD +"}, {109, "NUMPAD -"}, {110, "NUMPAD ."}, {111, "NUMPAD /"}};
constexpr Control kButtons[] = {
    {gp_a, "A"}, {gp_b, "B"}, {gp_x, "X"}, {gp_y, "Y"}, {gp_lb, "LB"}, {gp_rb, "RB"}, {gp_lt, "LT"},
    {gp_rt, "RT"}, {gp_select, "SELECT"}, {gp_ls, "LS"}, {gp_rs, "RS"}};
// clang-format on

std::string label_in(std::span<const Control> controls, int code) {
    const auto found = std::ranges::find(controls, code, &Control::code);
    return found == controls.end() ? "" : found->label;
}

std::string key_label(int code) {
    if ((code >= '0' && code <= '9') || (code >= 'A' && code <= 'Z')) return {static_cast<char>(code)};
    if (code >= kNumpad0 && code <= kNumpad0 + 9) return "NUMPAD " + string(code - kNumpad0);
    return label_in(kNamedKeys, code);
}

std::string button_label(int code) { return label_in(kButtons, code); }

// The bindings of one kind of device.
struct Section {
    const char* title;
    const Var &names, &defaults, &codes;
    int first_code, last_code;
};
constexpr Section kKeys{"KEYS", kstr, dkey, key, 1, 255};
constexpr Section kPads{"PADS", pstr, dpad, pad, gp_a, gp_axis_v};

struct Option {
    const char* entry;
    const Var& variable;
};
constexpr Option kRandomGuns{"RANDOM", rand}, kDeadBullets{"DEADBLT", last_bullets},
    kOneBlood{"ONEBLOOD", one_hit};

// The second player's names end in 2.
Val binding_names(int first_binding) {
    std::vector<std::string> names;
    for (const std::string suffix : {"", "2"}) {
        for (int i = first_binding; i < kKeysPerPlayer; ++i) names.push_back(kBindingNames[i] + suffix);
    }
    return array_from(names);
}

// Whoever edits the file may also bind what has no name. A garbled entry reads as 0, which as a key would
// mean "no key is down".
void read_section(Self self, const Section& section) {
    for (int i = 0; i < array_length(self[section.names]); ++i) {
        const Num fallback = self[section.defaults][i];
        const int code = ini_read_real(section.title, self[section.names][i], fallback).to_int();
        const bool exists = code >= section.first_code && code <= section.last_code;
        self[section.codes][i] = int64(exists ? Num(code) : fallback);
    }
}

void save_section(Self self, const Section& section) {
    ini_open(self[cfg]);
    for (int i = 0; i < array_length(self[section.names]); ++i) {
        ini_write_real(section.title, self[section.names][i], self[section.codes][i]);
    }
    ini_close();
}

void reset_section(Self self, const Section& section) {
    for (int i = 0; i < array_length(self[section.names]); ++i) {
        self[section.codes][i] = self[section.defaults][i];
    }
    save_section(self, section);
}

void save_option(Self self, const Option& option) {
    ini_open(self[cfg]);
    ini_write_real("OPTIONS", option.entry, global[option.variable]);
    ini_close();
}

}  // namespace

SKL_METHOD(o_input, Create_0, load_cfg) {
    ini_open(self[cfg]);
    read_section(self, kKeys);
    read_section(self, kPads);
    for (const Option& option : {kRandomGuns, kDeadBullets, kOneBlood}) {
        global[option.variable] = int64(ini_read_real("OPTIONS", option.entry, 0).to_int() > 0);
    }
    ini_close();
}

SKL_IMPLEMENT(o_input, Create_0, save_key) { save_section(self, kKeys); }
SKL_IMPLEMENT(o_input, Create_0, reset_key) { reset_section(self, kKeys); }
SKL_IMPLEMENT(o_input, Create_0, save_pad) { save_section(self, kPads); }
SKL_IMPLEMENT(o_input, Create_0, reset_pad) { reset_section(self, kPads); }
SKL_IMPLEMENT(o_input, Create_0, save_rand) { save_option(self, kRandomGuns); }
SKL_IMPLEMENT(o_input, Create_0, save_dblt) { save_option(self, kDeadBullets); }
SKL_IMPLEMENT(o_input, Create_0, save_oneb) { save_option(self, kOneBlood); }

SKL_IMPLEMENT(o_input, Create_0, key2str) { result = key_label(args[0].to_int()); }
SKL_IMPLEMENT(o_input, Create_0, pad2str) { result = button_label(args[0].to_int()); }
SKL_IMPLEMENT(o_input, Create_0, valid_key) { result = !key_label(args[0].to_int()).empty(); }

void init_bindings(Self self) {
    self[kstr] = binding_names(0);
    self[sstr] =
        array("上", "下", "左", "右", "射击", "跳跃", "滑铲", "锁定", "切换左枪", "切换右枪", "保险");
    self[dkey] = array_from(kDefaultKeys);
    self[pstr] = binding_names(kDirections);
    self[dpad] = array_from(kDefaultButtons);
    self[cfg] = "Marrowfang.cfg";
    for (int i = 0; const Control& button : kButtons) self[pad_list][i++] = button.code;
    self[load_cfg]();
}

}  // namespace game
