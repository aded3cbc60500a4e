// An elevator floor. Its stage controller moves it; it only keeps its riders on top.
#include "game/objects/props/prop.h"

namespace game::props {

SKL_EVENT(o_plat05, Create_0) {
    event_inherited(self);
    self[depth] = 8;
}

SKL_EVENT(o_plat05, Step_0) {
    for (Self body : resting_bodies(self)) {
        if (place_meeting(body, body[x], body[y] + 4, self)) body[y] = self[y] - 1;
    }
}

}  // namespace game::props
