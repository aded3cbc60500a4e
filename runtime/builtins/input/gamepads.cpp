// The built-ins of pads and their mappings. A slot that does not exist is never an error.
#include <functional>

#include "runtime/builtins/builtins.h"
#include "runtime/input/gamepad_devices.h"
#include "runtime/input/gamepad_mapping.h"

namespace skl {
namespace {

constexpr char kNoSuchSlot[] = "device index out of range";

Gamepad* pad_of(const Args& args) { return Gamepad_Get(args.int32(0)); }

// For the built-ins that a game calls in the belief that pads work.
Gamepad* pad_in_use(const Args& args) {
    Gamepad_WarnMissing();
    return pad_of(args);
}

template <auto Query>
void read_input(SKL_NATIVE_PARAMETERS) {
    Gamepad_WarnMissing();
    result = Query(args.int32(0), args.int32(1));
}

template <auto Property>
void read_property(SKL_NATIVE_PARAMETERS) {
    const Gamepad* pad = pad_of(args);
    result = pad ? RValue(std::invoke(Property, *pad)) : RValue(0);
}

void set_fraction(const Args& args, float Gamepad::*setting, const char* name) {
    Gamepad* pad = pad_of(args);
    if (!pad) return;
    const float value = args.float32(1);
    if (!(value >= 0 && value <= 1)) return Error_Raise("%s is outside the accepted range", name);
    pad->*setting = value;
}

}  // namespace

SKL_BUILTIN_GROUP(Gamepad) {
    Code_Function_Register("gamepad_is_connected", read_property<&Gamepad::connected>, 1);
    Code_Function_Register("gamepad_get_button_threshold", read_property<&Gamepad::button_threshold>, 1);
    Code_Function_Register("gamepad_get_axis_deadzone", read_property<&Gamepad::axis_dead_zone>, 1);
    Code_Function_Register("gamepad_button_count", read_property<Gamepad_GetButtonCount>, 1);
    Code_Function_Register("gamepad_axis_count", read_property<Gamepad_GetAxisCount>, 1);
    Code_Function_Register("gamepad_hat_count", read_property<Gamepad_GetHatCount>, 1);
    Code_Function_Register("gamepad_button_check", read_input<Gamepad_Check>, 2);
    Code_Function_Register("gamepad_button_check_pressed", read_input<Gamepad_CheckPressed>, 2);
    Code_Function_Register("gamepad_button_check_released", read_input<Gamepad_CheckReleased>, 2);
    Code_Function_Register("gamepad_button_value", read_input<Gamepad_Button>, 2);
    Code_Function_Register("gamepad_axis_value", read_input<Gamepad_Axis>, 2);
}

SKL_BUILTIN(gamepad_is_supported, 0) { result = Gamepad_IsSupported(); }
SKL_BUILTIN(gamepad_get_device_count, 0) { result = Gamepad_SlotCount(); }

SKL_BUILTIN(gamepad_get_description, 1) {
    const Gamepad* pad = pad_of(args);
    result = pad ? pad->description : "";
}

SKL_BUILTIN(gamepad_hat_value, 2) {
    const Gamepad* pad = pad_in_use(args);
    result = pad ? Gamepad_GetHatValue(*pad, args.int32(1)) : 0;
}

SKL_BUILTIN(gamepad_set_button_threshold, 2) {
    set_fraction(args, &Gamepad::button_threshold, "Button threshold");
}
SKL_BUILTIN(gamepad_set_axis_deadzone, 2) { set_fraction(args, &Gamepad::axis_dead_zone, "Axis dead zone"); }

SKL_BUILTIN(gamepad_set_vibration, 3) {
    if (Gamepad* pad = pad_in_use(args)) Gamepad_SetVibration(*pad, args.float32(1), args.float32(2));
}

SKL_BUILTIN(gamepad_get_guid, 1) {
    const Gamepad* pad = pad_of(args);
    result = !pad ? kNoSuchSlot : pad->guid.empty() ? "none" : pad->guid;
}

SKL_BUILTIN(gamepad_get_mapping, 1) {
    const Gamepad* pad = pad_of(args);
    result = !pad ? kNoSuchSlot : !pad->mapping ? "no mapping" : GamepadMapping_ToString(*pad->mapping);
}

SKL_BUILTIN(gamepad_test_mapping, 2) {
    if (Gamepad* pad = pad_of(args)) pad->mapping = GamepadMapping_Parse(args.string(1));
}

SKL_BUILTIN(gamepad_remove_mapping, 1) {
    if (Gamepad* pad = pad_of(args)) pad->mapping = nullptr;
}

SKL_BUILTIN(gamepad_add_hardware_mapping_from_string, 1) { GamepadMapping_AddFromString(args.string(0)); }
SKL_BUILTIN(gamepad_add_hardware_mapping_from_file, 1) { result = GamepadMapping_LoadFile(args.string(0)); }
SKL_BUILTIN(gamepad_get_hardware_mappings, 0) { result = GamepadMapping_ListAll(); }

// Pads have lights and options only on consoles.
SKL_BUILTIN(gamepad_set_colour, 2) {
    if (pad_in_use(args)) args.int32(1);
}
SKL_BUILTIN_ALIAS(gamepad_set_color, gamepad_set_colour, 2);

SKL_BUILTIN(gamepad_set_option, 3) {
    result = false;
    if (!pad_in_use(args)) return;
    g_ReleaseConsole.Output("Failed to set option '%s' for gamepad %d.\n", args.string(1).c_str(),
                            args.int32(0));
}

SKL_BUILTIN(gamepad_get_option, 2) {
    if (!pad_in_use(args)) return;
    g_ReleaseConsole.Output("Could not get option '%s' for gamepad %d.\n", args.string(1).c_str(),
                            args.int32(0));
}

}  // namespace skl
