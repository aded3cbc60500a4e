// The built-ins and variables of the keyboard, the mouse, virtual keys and input recordings.
#include "runtime/input/keyboard_mouse.h"

#include "runtime/base/utf8.h"
#include "runtime/builtins/builtins.h"
#include "runtime/data/game_data.h"
#include "runtime/input/recorder.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/platform/events.h"
#include "runtime/world/cameras/views.h"

namespace skl {
namespace {

bool check_direct(int key) {
    if (key != vk::anykey) return Keyboard_IsPhysicallyDown(key);
    for (int each = vk::backspace; each < kKeyCount - 1; ++each) {
        if (Keyboard_IsPhysicallyDown(each)) return true;
    }
    return false;
}

// Raises and gives null for a handle that names no slot.
VirtualKey* virtual_key(int handle) {
    if (handle >= 1 && handle <= kVirtualKeySlots) return &VirtualKey_Table()[handle - 1];
    Error_Raise("Illegal virtual key handle");
    return nullptr;
}

void no_effect(SKL_NATIVE_PARAMETERS) {}

RValue get_last_char(ZVObjectBase*, int) {
    IO_ExpectText();
    std::string text;
    if (IO_GetLastChar() != 0) utf8_append(text, IO_GetLastChar());
    return text;
}

void set_last_char(ZVObjectBase*, int, const RValue& value) {
    IO_ExpectText();
    size_t start = 0;
    if (value.is_string()) IO_SetLastChar(utf8_next(value.text(), start));
}

RValue get_typed_text(ZVObjectBase*, int) {
    IO_ExpectText();
    return IO_GetKeyboardString();
}

void set_typed_text(ZVObjectBase*, int, const RValue& value) {
    IO_ExpectText();
    IO_SetKeyboardString(value.is_string() ? value.text() : "");
}

template <auto Get, auto... Device>
RValue get(ZVObjectBase*, int) {
    return Get(Device...);
}

template <auto Set, auto... Device>
void set(ZVObjectBase*, int, const RValue& value) {
    Set(RValue_ToRounded(value), Device...);
}

}  // namespace

SKL_BUILTIN(keyboard_check, 1) { result = Interaction_KeyboardCheck(args.int32(0)); }
SKL_BUILTIN(keyboard_check_pressed, 1) { result = Interaction_KeyboardCheckPressed(args.int32(0)); }
SKL_BUILTIN(keyboard_check_released, 1) { result = Interaction_KeyboardCheckReleased(args.int32(0)); }
SKL_BUILTIN(keyboard_check_direct, 1) { result = check_direct(args.int32(0)); }
SKL_BUILTIN(keyboard_get_numlock, 0) { result = Keyboard_GetNumLock(); }
SKL_BUILTIN(keyboard_set_numlock, 1) { Keyboard_SetNumLock(args.boolean(0)); }
SKL_BUILTIN(keyboard_key_press, 1) { Events_InjectKey(args.int32(0), true); }
SKL_BUILTIN(keyboard_key_release, 1) { Events_InjectKey(args.int32(0), false); }
SKL_BUILTIN(keyboard_set_map, 2) { IO_SetKeyMap(args.int32(0), args.int32(1)); }
SKL_BUILTIN(keyboard_get_map, 1) { result = IO_GetKeyMap(args.int32(0)); }
SKL_BUILTIN(keyboard_unset_map, 0) { IO_ResetKeyMap(); }

SKL_BUILTIN(mouse_check_button, 1) { result = Interaction_MouseCheckButton(args.int32(0), 0); }
SKL_BUILTIN(mouse_check_button_pressed, 1) { result = Interaction_MouseCheckButtonPressed(args.int32(0), 0); }
SKL_BUILTIN(mouse_check_button_released, 1) {
    result = Interaction_MouseCheckButtonReleased(args.int32(0), 0);
}
SKL_BUILTIN(mouse_wheel_up, 0) { result = IO_MouseWheelUp(0); }
SKL_BUILTIN(mouse_wheel_down, 0) { result = IO_MouseWheelDown(0); }

SKL_BUILTIN(device_mouse_check_button, 2) {
    result = Interaction_MouseCheckButton(args.int32(1), args.int32(0));
}
SKL_BUILTIN(device_mouse_check_button_pressed, 2) {
    result = Interaction_MouseCheckButtonPressed(args.int32(1), args.int32(0));
}
SKL_BUILTIN(device_mouse_check_button_released, 2) {
    result = Interaction_MouseCheckButtonReleased(args.int32(1), args.int32(0));
}

// Events that are still waiting are taken in first, so that they are cleared too.
SKL_BUILTIN(keyboard_clear, 1) {
    ProcessMessages();
    IO_ClearKey(args.int32(0));
}

SKL_BUILTIN(mouse_clear, 1) {
    ProcessMessages();
    const int wanted = args.int32(0);
    for (int button = 1; button <= kMouseButtons; ++button) {
        if (wanted == button || wanted == kAnyButton) IO_ClearMouseButton(button, 0);
    }
}

SKL_BUILTIN(io_clear, 0) {
    ProcessMessages();
    IO_Clear();
}

// These matter only on touch screens and in browsers.
SKL_BUILTIN(device_mouse_dbclick_enable, 0) { args.boolean(0); }
SKL_BUILTIN_GROUP(OtherPlatformInput) {
    Code_Function_Register("browser_input_capture", no_effect, 1);
    if (!Data_LayerMode()) return;
    Code_Function_Register("keyboard_virtual_show", no_effect, 4);
    for (const char* name : {"keyboard_virtual_hide", "keyboard_virtual_status", "keyboard_virtual_height"}) {
        Code_Function_Register(name, no_effect, 0);
    }
}

SKL_BUILTIN(virtual_key_add, 5) {
    const VirtualKey* key =
        VirtualKey_Add(args.int32(0), args.int32(1), args.int32(2), args.int32(3), args.int32(4));
    result = key ? key->slot + 1 : -1;
}
SKL_BUILTIN(virtual_key_delete, 1) {
    if (virtual_key(args.int32(0))) VirtualKey_Delete(args.int32(0) - 1);
}
SKL_BUILTIN(virtual_key_show, 1) {
    VirtualKey* key = virtual_key(args.int32(0));
    if (key && (key->flags & VirtualKey::kInUse)) key->flags |= VirtualKey::kVisible;
}
SKL_BUILTIN(virtual_key_hide, 1) {
    if (VirtualKey* key = virtual_key(args.int32(0))) key->flags &= ~VirtualKey::kVisible;
}

SKL_BUILTIN(nqc_record_input_playback, 1) { InputRecorder_StartRecording(args.int32(0)); }
SKL_BUILTIN(nqc_save_input_playback, 1) { InputRecorder_Save(args.string(0)); }
SKL_BUILTIN(nqc_input_playback, 1) {
    if (InputRecorder_Load(args.string(0))) InputRecorder_StartPlayback();
}

SKL_VARIABLES(Input) {
    BuiltinVar_Register("mouse_x", get<IO_GetMouseRoomX, 0>);
    BuiltinVar_Register("mouse_y", get<IO_GetMouseRoomY, 0>);
    BuiltinVar_Register("mouse_button", get<IO_GetMouseButton, 0>, set<IO_SetMouseButton, 0>);
    BuiltinVar_Register("mouse_lastbutton", get<IO_GetMouseLastButton, 0>, set<IO_SetMouseLastButton, 0>);
    BuiltinVar_Register("keyboard_key", get<IO_GetCurrentKey>, set<IO_SetCurrentKey>);
    BuiltinVar_Register("keyboard_lastkey", get<IO_GetLastKey>, set<IO_SetLastKey>);
    BuiltinVar_Register("keyboard_lastchar", get_last_char, set_last_char);
    BuiltinVar_Register("keyboard_string", get_typed_text, set_typed_text);
}

}  // namespace skl
