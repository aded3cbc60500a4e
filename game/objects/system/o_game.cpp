// Keeps the state of a run in the globals, and runs the pause: the stage is switched off, and the menu is
// drawn over a picture of its last frame.
#include "game/objects/system/system.h"

namespace game {
namespace {

const Var pause{"pause"};
const Var pause_bg{"pause_bg"};  // the picture; valid only during the pause
const Var pause_menu{"pause_menu"};

enum PauseRow { kResume, kQuit };

constexpr int kStartingHitPoints = 3;

void begin_pause(Self self) {
    self[sel] = kResume;
    self[pause_bg] = sprite_create_from_surface(application_surface(), 0, 0, kSurfaceWidth, kSurfaceHeight,
                                                false, false, 0, 0);
    instance_deactivate_object(obj::o_pausable);
    audio_pause_all();
    play_sound(snd::pause, kTopPriority);
}

void end_pause(Self self) {
    sprite_delete(self[pause_bg]);
    instance_activate_all();
    audio_resume_all();
    if (self[sel] == kQuit) quit_to_title();
}

}  // namespace

SKL_EVENT(o_game, Create_0) {
    self[persistent] = true;
    self[depth] = -1000;
    self[pause_bg] = -1;
    self[pause] = false;
    self[sel] = kResume;
    self[pause_menu] = array("继续游戏", "返回标题画面");
    global[name] = array("Vosk", "Tarrow", "Quessa", "Mirell");
    global[roleobj] = array(obj::o_vosk, obj::o_tarrow, obj::o_quessa, obj::o_mirell);
    global[gun_icon] = array(spr::gun_icon_a, spr::gun_icon_b, spr::gun_icon_c, spr::gun_icon_d);
    for (int player = 0; player < 2; ++player) {
        global[bomb][player] = playerCounter(0);
        global[hp][player] = playerCounter(0);
    }
    self[reset]();
}

SKL_IMPLEMENT(o_game, Create_0, reset) {
    global[mode] = kStory;
    global[time] = 0;
    global[play] = 0;
    global[stage] = 0;
    global[two] = 0;
    global[aim_lock] = array(0, 0);
    global[gun] = array(array(-1, -1, -1, -1), array(-1, -1, -1, -1));
    global[gun_level] = array(array(0, 0, 0, 0), array(0, 0, 0, 0));
    global[use] = array(0, 0);
    for (int player = 0; player < 2; ++player) {
        global[bomb][player][set](0);
        global[hp][player][set](kStartingHitPoints);
    }
    global[next_carrier] = 0;
    global[faint_until] = 0;
    global[rushtime] = 0;
    global[role] = array(0, 1);
    global[death] = array(0, 0);
    global[starttime] = 0;
    global[usetime] = 0;
}

SKL_EVENT(o_game, Step_1) {
    if (!start_pressed() || !global[play]) return;
    self[pause] = !self[pause];
    if (self[pause]) {
        begin_pause(self);
    } else {
        end_pause(self);
    }
}

SKL_EVENT(o_game, Step_0) {
    const Self controls = first(obj::o_input);
    if (!self[pause]) {
        global[time] += 1;
    } else if (controls[down1](0) || controls[up1](0)) {
        self[sel] = 1 - self[sel];
    }
}

SKL_EVENT(o_game, Alarm_0) {
    self[reset]();
    room_goto(room::r_title);
}

SKL_EVENT(o_game, Draw_64) {
    if (!self[pause]) return;
    draw_sprite_ext(self, self[pause_bg], 0, 0, 0, 1.0 / kSurfaceScale, 1.0 / kSurfaceScale, 0, c_white, 1);
    draw_black(0.7);
    show_en_text(kCentreX, 48, "PAUSE", fa_center, c_white, 2, 2);
    draw_menu(self, 112, self[pause_menu]);
    draw_home_page(200);
}

}  // namespace game
