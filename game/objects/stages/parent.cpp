// The parent of all stage controllers: their defaults, the screen shake and the item carriers. Its camera and
// its panels have files of their own.
#include "game/objects/stages/stage.h"

namespace game {
namespace {

constexpr int kQuakeAlarm = 11;

const Var bo{"bo"};  // the item carriers, in the order in which they come

}  // namespace

SKL_EVENT(o_stage, Create_0) {
    global[play] = 1;
    self[depth] = -100;
    self[lock] = 0;
    self[step] = 0;
    self[quake] = 0;
    self[alpha] = 0;
    self[min_x] = 0;
    self[min_y] = 0;
    self[max_x] = right_end();
    self[max_y] = room_height() - kViewHeight;
    self[cmin_x] = 168;
    self[cmax_x] = 248;
    self[cmin_y] = 128;
    self[cmax_y] = 152;
    self[px] = array(-1, -1);
    self[py] = array(-1, -1);
    self[catching_up] = 0;
    self[bo] = array(obj::o_box_a, obj::o_box_b, obj::o_box_c, obj::o_box_d, obj::o_box_s);
    self[bmin_y] = 104;
    self[bmax_y] = 144;
}

// For so many steps, or without a number until stop_quake().
SKL_IMPLEMENT(o_stage, Create_0, set_quake) {
    const Num steps = args.get_or(0, 0);
    self[quake] = 1;
    self[vx] = cam_x();
    self[vy] = cam_y();
    if (steps > 0) self[alarm][kQuakeAlarm] = steps;
}

SKL_IMPLEMENT(o_stage, Create_0, stop_quake) {
    self[quake] = 0;
    cam_set_pos(self[vx], self[vy]);
}

SKL_IMPLEMENT(o_stage, Create_0, create_box) {
    self[alarm][0] = kCarrierPeriod;
    const Num height = random_range(cam_y() + self[bmin_y], cam_y() + self[bmax_y]);
    create(cam_x(), height, self[bo][global[next_carrier]]);
    global[next_carrier] = (global[next_carrier] + 1) % array_length(self[bo]);
}

SKL_EVENT(o_stage, Alarm_11) { self[stop_quake](); }

SKL_EVENT(o_stage, Draw_64) { draw_black(self[alpha]); }

}  // namespace game
