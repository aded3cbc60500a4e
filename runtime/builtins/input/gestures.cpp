// The settings of the gesture recogniser, each as gesture_<name> and gesture_get_<name>.
#include "runtime/base/numeric.h"
#include "runtime/builtins/builtins.h"
#include "runtime/data/game_data.h"
#include "runtime/input/gestures/recogniser.h"

namespace skl {
namespace {

constexpr double kMicroseconds = 1e6;

// The only settings that are 64 bits wide are times, which scripts give in seconds.
void assign(int64_t& time, const Args& args) { time = to_int<int64_t>(args.real(0) * kMicroseconds); }
void assign(float& number, const Args& args) { number = args.float32(0); }
void assign(bool& flag, const Args& args) { flag = args.boolean(0); }

double shown(int64_t time) { return static_cast<double>(time) / kMicroseconds; }
double shown(float number) { return number; }
double shown(bool flag) { return flag; }

template <auto Setting>
void register_setting(const std::string& name) {
    const NativeFunction setter = [](SKL_NATIVE_PARAMETERS) { assign(Gesture_Settings().*Setting, args); };
    const NativeFunction getter = [](SKL_NATIVE_PARAMETERS) { result = shown(Gesture_Settings().*Setting); };
    Code_Function_Register("gesture_" + name, setter, 1);
    Code_Function_Register("gesture_get_" + name, getter, 0);
}

}  // namespace

SKL_BUILTIN_GROUP(Gesture) {
    if (!Data_LayerMode()) return;
    register_setting<&GestureSettings::drag_time>("drag_time");
    register_setting<&GestureSettings::drag_distance>("drag_distance");
    register_setting<&GestureSettings::flick_speed>("flick_speed");
    register_setting<&GestureSettings::double_tap_time>("double_tap_time");
    register_setting<&GestureSettings::double_tap_distance>("double_tap_distance");
    register_setting<&GestureSettings::pinch_distance>("pinch_distance");
    register_setting<&GestureSettings::pinch_angle_towards>("pinch_angle_towards");
    register_setting<&GestureSettings::pinch_angle_away>("pinch_angle_away");
    register_setting<&GestureSettings::rotate_time>("rotate_time");
    register_setting<&GestureSettings::rotate_angle>("rotate_angle");
    register_setting<&GestureSettings::tap_counting>("tap_count");
}

}  // namespace skl
