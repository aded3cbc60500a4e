// The built-ins that perform events, and those for what times them: alarms and the game speed.
#include "runtime/builtins/builtins.h"
#include "runtime/storage/async.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

enum SpeedUnit { kFramesPerSecond = 0, kMicrosecondsPerFrame = 1 };

// Either way. An unlimited speed is 0 in both units.
double in_other_unit(double speed) { return speed == 0 ? 0 : 1e6 / speed; }

}  // namespace

SKL_BUILTIN(event_inherited, 0) { PerformInheritedEvent(self, other); }
SKL_BUILTIN(event_user, 1) { PerformUserEvent(self, other, args.int32(0)); }
SKL_BUILTIN(event_perform, 2) { PerformEventSafe(self, other, args.int32(0), args.int32(1)); }
SKL_BUILTIN(event_perform_object, 3) {
    PerformEvent(self, other, args.int32(0), args.int32(1), args.int32(2));
}
SKL_BUILTIN(event_perform_async, 2) { Async_PostEvent(args.int32(1), args.int32(0)); }

SKL_BUILTIN(alarm_set, 2) {
    if (CInstance* instance = Instance_RequireSelf(self)) instance->SetAlarm(args.int32(0), args.int32(1));
}

SKL_BUILTIN(alarm_get, 1) {
    if (const CInstance* instance = Instance_RequireSelf(self)) result = instance->GetAlarm(args.int32(0));
}

SKL_BUILTIN(game_set_speed, 2) {
    const double speed = args.real(0);
    const int unit = args.int32(1);
    if (speed < 0) return Error_Raise("game_set_speed() - game time can't run backwards");
    if (speed == 0 || unit == kFramesPerSecond) return GameSpeed_SetFPS(speed);
    if (unit == kMicrosecondsPerFrame) GameSpeed_SetFPS(in_other_unit(speed));
}

SKL_BUILTIN(game_get_speed, 2) {
    result =
        args.int32(0) == kFramesPerSecond ? g_GameSpeed.target_fps : in_other_unit(g_GameSpeed.target_fps);
}

}  // namespace skl
