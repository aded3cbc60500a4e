// The two bullet parents: a bullet ends in a spark when it hits, at a solid wall, and silently outside the
// view.
#include "game/objects/bullets/bullet.h"

namespace game {
namespace {

constexpr int kBulletDepth = 3;

void end_in_spark(Self self) {
    leave_hit_spark(self);
    instance_destroy(self);
}

}  // namespace

void leave_hit_spark(Self self) {
    create(self[x], self[y], obj::o_eft_hit)[image_xscale] = self[image_xscale];
}

void turn_towards(Self self, Num heading, Num most) {
    self[dir] += clamp(angle_difference(heading, self[dir]), -most, most);
}

void define_lasting(const char* object) {
    define_event(object, user_event(kBulletHits), ignore_event);
    for (const char* event : {"Collision_o_wall", "Other_40"}) define_event(object, event, ignore_event);
}

Val hatch(Self self, int enemy) {
    instance_destroy(self);
    return create(self[x], self[y], enemy);
}

SKL_EVENT(o_bullet_p, Create_0) {
    self[depth] = kBulletDepth;
    self[idx] = 0;
    self[ap] = 10;
}

SKL_EVENT(o_bullet_e, Create_0) {
    self[depth] = kBulletDepth;
    self[miss] = 0;
    self[immunity] = 0;
}

SKL_FAMILY(bullet_parents) {
    for (const char* parent : {"o_bullet_p", "o_bullet_e"}) {
        define_event(parent, user_event(kBulletHits), end_in_spark);
        define_event(parent, user_event(kBulletMeetsWall), [](Self self) { event_user(self, kBulletHits); });
        define_event(parent, "Collision_o_wall", [](Self self) {
            if (!self.other()[pass]) event_user(self, kBulletMeetsWall);
        });
        define_event(parent, "Other_40", [](Self self) { instance_destroy(self); });
    }
}

}  // namespace game
