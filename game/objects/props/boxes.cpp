// Item boxes break at one shot and leave a pickup. The carriers o_box and o_box3_a fly across or along the
// view; o_box2 and o_box4 sit in a wall and can be hit only while they are open.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

const Var item{"item"};  // the pickup that it holds

constexpr int kBreak = 0;  // user event

constexpr int kAcrossSpeed = 2;
constexpr int kBob = 20;
constexpr double kAlongSpeed = 1.4;
constexpr int kSway = 32;

constexpr int kAsleep = 0, kClosed = 1;  // the first two values of a wall box's step
constexpr int kClosedSteps = 70, kOpenSteps = 80, kShutterSteps = 10;

// The shutter shows its frames one by one, stays open and shows them again backwards.
struct WallBox {
    const char* object;
    int sprite;
    int shutter_frames;
    int open_frames, steps_per_open_frame;

    int open_phase() const { return kClosed + shutter_frames + 1; }
    int last_phase() const { return open_phase() + shutter_frames; }
};

constexpr WallBox kWallBoxes[] = {{"o_box2", spr::box2, 1, 3, 5}, {"o_box4", spr::box4, 2, 2, 8}};

void take_shot(Self self) {
    if (!in_view(self) || self.other()[ap] == 0) return;
    event_user(self, kBreak);
    spend_shot(self);
}

void break_open(Self self, Num blast_y) {
    create(self[x], blast_y, obj::o_eft_explosion);
    play_sound(snd::box_break, kNormalPriority);
    create(self[x], self[y], self[item]);
    instance_destroy(self);
}

void create_wall_box(Self self) {
    self[depth] = 8;
    self[step] = kAsleep;
    self[image_speed] = 0;
    self[unhit] = kShotsPass;
}

void wake_when_wholly_in_view(Self self) {
    if (self[step] != kAsleep) return;
    if (self[bbox_left] < cam_x() || self[bbox_right] > cam_x() + kViewWidth) return;
    if (self[bbox_top] < cam_y() || self[bbox_bottom] > cam_y() + kViewHeight) return;
    self[step] = kClosed;
    self[alarm][0] = kClosedSteps;
}

void next_phase(Self self, const WallBox& box) {
    if (self[step] == kAsleep) return;
    const int phase = self[step].to_int() % box.last_phase() + 1;
    const bool open = phase == box.open_phase();
    self[step] = phase;
    self[unhit] = open ? kShotsHurt : kShotsPass;
    self[alarm][0] = open ? kOpenSteps : phase == kClosed ? kClosedSteps : kShutterSteps;
}

Num frame_of(const WallBox& box, int phase) {
    if (phase <= kClosed) return 0;
    const int first_open_frame = box.shutter_frames + 1;
    if (phase != box.open_phase()) return first_open_frame - std::abs(phase - box.open_phase());
    return first_open_frame + num_time(box.open_frames * box.steps_per_open_frame, box.steps_per_open_frame);
}

}  // namespace

SKL_EVENT(o_box, Create_0) {
    self[depth] = 3;
    self[wake_side] = kInView;
    self[wake_at] = -1;
    self[visible] = false;
    self[sprite_index] = spr::box;
    self[swing_time] = 0;
    self[unhit] = kShotsHurt;
}

SKL_EVENT(o_box, Step_0) {
    if (!self[visible]) {
        if (!is_come(self)) return;
        self[visible] = true;
        view_dir(self);
        return;
    }
    self[x] += self[image_xscale] * kAcrossSpeed;
    self[swing_time] += 1;
    self[y] = swing(self, self[ystart] - kBob, self[ystart] + kBob, 0, 0.16);
    if (abs(self[x] - (cam_x() + kViewWidth / 2)) > kViewWidth) instance_destroy(self);
}

SKL_EVENT(o_box3_a, Step_0) {
    const Num middle = cam_y() + kViewHeight / 2;
    if (!self[visible]) {
        if (!is_come(self)) return;
        self[visible] = true;
        self[ydir] = self[y] < middle ? 1 : -1;
        return;
    }
    self[y] += self[ydir] * kAlongSpeed;
    self[swing_time] += 1;
    self[x] = swing(self, self[xstart] - kSway, self[xstart] + kSway, 0, 0.2);
    const Num past_middle = self[ydir] * (self[y] - middle);
    if (past_middle > kViewHeight / 2 + kTile || past_middle < -kViewHeight) instance_destroy(self);
}

SKL_EVENT(o_box, Collision_o_bullet_p) {
    if (self[visible]) take_shot(self);
}

SKL_USER_EVENT(o_box, kBreak) { break_open(self, self[y] - 6); }

SKL_FAMILY(wall_boxes) {
    for (const WallBox& box : kWallBoxes) {
        define_event(box.object, "Create_0", create_wall_box);
        define_event(box.object, "Step_0", wake_when_wholly_in_view);
        define_event(box.object, "Alarm_0", [&box](Self self) { next_phase(self, box); });
        define_event(box.object, "Collision_o_bullet_p", [](Self self) {
            if (self[unhit] == kShotsHurt) take_shot(self);
        });
        define_event(box.object, user_event(kBreak), [](Self self) { break_open(self, self[y]); });
        define_event(box.object, "Draw_0", [&box](Self self) {
            draw_sprite(self, box.sprite, frame_of(box, self[step].to_int()), self[x], self[y]);
        });
    }
}

// The letter of a box is that of its pickup.
SKL_FAMILY(lettered_boxes) {
    constexpr std::pair<const char*, int> kContents[] = {{"_a", obj::o_item_a}, {"_b", obj::o_item_b},
                                                         {"_c", obj::o_item_c}, {"_d", obj::o_item_d},
                                                         {"_r", obj::o_item_r}, {"_s", obj::o_item_s}};
    for (const char* family : {"o_box", "o_box2", "o_box3", "o_box4"}) {
        for (const auto& [letter, content] : kContents) {
            const std::string object = std::string(family) + letter;
            if (object == "o_box3_a") continue;  // it is an o_box_a
            define_event(object, "Create_0", [pickup = content](Self self) {
                event_inherited(self);
                self[item] = pickup;
            });
        }
    }
}

}  // namespace game::props
