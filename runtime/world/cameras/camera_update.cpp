// What moves a camera each frame: its scripts, or the instance that it follows.
#include <algorithm>
#include <cmath>

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/convert.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/instances/attached_scripts.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

struct Axis {
    float start, size;  // of the view
    float border, speed;
    std::optional<int> room_size;
};

float follow_along(const Axis& axis, float target) {
    float start = axis.start;
    if (2 * axis.border >= axis.size) {
        start = target - axis.size * 0.5f;
    } else if (axis.start > target - axis.border) {
        start = target - axis.border;
    } else if (target + axis.border > axis.start + axis.size) {
        start = target + axis.border - axis.size;
    }
    // A view that is larger than the room ends at its far edge.
    start = std::max(0.0f, start);
    if (axis.room_size) start = std::min(start, static_cast<float>(*axis.room_size) - axis.size);
    return axis.speed >= 0 ? std::clamp(start, axis.start - axis.speed, axis.start + axis.speed) : start;
}

void set_script(RValue& slot, const RValue& script, const char* function) {
    if (Script_CheckReference(script, function)) slot = script;
}

}  // namespace

bool Camera_Follow(ViewArea& area, const FollowRule& rule) {
    const CInstance* target = rule.target < 0 ? nullptr : Instance_Find(rule.target);
    if (!target) return false;
    Axis horizontal{area.x, area.width, rule.border_x, rule.speed_x, {}};
    Axis vertical{area.y, area.height, rule.border_y, rule.speed_y, {}};
    if (const CRoom* room = g_World.room) {
        horizontal.room_size = room->width;
        vertical.room_size = room->height;
    }
    area.x = follow_along(horizontal, std::floor(target->i_x));
    area.y = follow_along(vertical, std::floor(target->i_y));
    return true;
}

void Camera_Update(CCamera& camera) {
    const int id = camera.id;
    if (!Camera_RunScript(camera, camera.update_script) && Camera_Follow(camera, camera)) camera.dirty = true;
    if (CCamera* survivor = Camera_Get(id)) Camera_RebuildIfDirty(*survivor);
}

void Camera_SetBeginScript(CCamera& camera, const RValue& script) {
    set_script(camera.begin_script, script, "camera_set_begin_script");
}

void Camera_SetEndScript(CCamera& camera, const RValue& script) {
    set_script(camera.end_script, script, "camera_set_end_script");
}

void Camera_SetUpdateScript(CCamera& camera, const RValue& script) {
    set_script(camera.update_script, script, "camera_set_update_script");
}

bool Camera_RunScript(const CCamera& camera, RValue script) {
    if (!script.is_object() && RValue_ToInt32(script) == -1) return false;
    const ScopedValue event_object(g_World.event.object, camera.id);
    CInstance* self = Camera_Manager().script_instance;
    RValue result;
    if (script.is_object()) {
        Method_TryCallOnSelf(self ? self : &GlobalObject(), result, script);
    } else if (self) {
        Script_RunOn(*self, RValue_ToInt32(script));
    }
    return true;
}

}  // namespace skl
