// The segments of a mined bridge: each blows up as soon as a player reaches it. o_plat00b just crumbles.
#include "game/objects/props/prop.h"

namespace game::props {
namespace {

constexpr int kGiveWay = 0;  // user event
constexpr int kHalfLength = 24;

void create_segment(Self self) {
    event_inherited(self);
    self[depth] = 9;
    self[image_speed] = 0.5;
    self[fixed] = 0;
}

Val give_way(Self self) {
    const Val blast = create(self[x] + kHalfLength, self[y], obj::o_eft_bridge_blast);
    instance_destroy(self);
    return blast;
}

}  // namespace

SKL_SHARED_EVENT(o_plat00, Create_0, create_segment);
SKL_SHARED_EVENT(o_plat00a, Create_0, create_segment);

SKL_EVENT(o_plat00, Step_0) {
    if (player_reached(self, self[x])) event_user(self, kGiveWay);
}

SKL_SHARED_USER_EVENT(o_plat00, kGiveWay, give_way);
SKL_SHARED_USER_EVENT(o_plat00a, kGiveWay, give_way);

SKL_USER_EVENT(o_plat00b, kGiveWay) {
    give_way(self)[visible] = false;
    play_sound(snd::crumble, kNormalPriority);
}

}  // namespace game::props
