// The built-ins and variables that stand for the language itself: literals, scopes, arguments and constants.
#include <limits>
#include <utility>

#include "runtime/builtins/builtins.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"

namespace skl {
namespace {

constexpr int kNumberedArguments = 16;

RValue* provided_argument(int index) {
    const std::span<RValue> arguments = Script_CurrentArguments();
    if (static_cast<size_t>(index) < arguments.size()) return &arguments[index];
    Error_Raise("illegal access of argument, argument is not provided to script");
    return nullptr;
}

RValue get_argument(ZVObjectBase*, int index) {
    const RValue* argument = provided_argument(index);
    return argument ? *argument : RValue::undefined();
}

void set_argument(ZVObjectBase*, int index, const RValue& value) {
    if (RValue* argument = provided_argument(index >= 0 && index < kNumberedArguments ? index : 0))
        *argument = value;
}

template <int Number>
RValue get_numbered(ZVObjectBase*, int index) {
    const RValue& argument = Args(Script_CurrentArguments()).or_undefined(Number);
    return index == kNoIndex || argument.is_undefined() ? argument : RValue_ArrayElement(argument, index);
}

template <int Number>
void set_numbered(ZVObjectBase*, int index, const RValue& value) {
    if (RValue* argument = provided_argument(Number)) RValue_WriteIndexed(*argument, value, index);
}

template <int... Numbers>
void register_numbered(std::integer_sequence<int, Numbers...>) {
    (BuiltinVar_Register(format("argument%d", Numbers), get_numbered<Numbers>, set_numbered<Numbers>), ...);
}

void new_array(SKL_NATIVE_PARAMETERS) { result = RValue_MakeArray({args.all().begin(), args.all().end()}); }
void new_object(SKL_NATIVE_PARAMETERS) { result = Struct_Construct(args[0], self, args.from(1)); }
void global_scope(SKL_NATIVE_PARAMETERS) { result = &GlobalObject(); }
void other_scope(SKL_NATIVE_PARAMETERS) { result = other; }

}  // namespace

SKL_BUILTIN_GROUP(Language) {
    Code_Function_Register("@@NewSKLArray@@", new_array, kAnyCount);
    Code_Function_Register("@@NewSKLObject@@", new_object, kAnyCount);
    Code_Function_Register("@@Global@@", global_scope, 0);
    Code_Function_Register("@@Other@@", other_scope, 0);
}

SKL_VARIABLES(Language) {
    BuiltinVar_Register("argument", get_argument, set_argument);
    register_numbered(std::make_integer_sequence<int, kNumberedArguments>());
    BuiltinVar_Register("argument_count",
                        [](ZVObjectBase*, int) -> RValue { return Script_CurrentArguments().size(); });

    using Limits = std::numeric_limits<double>;
    BuiltinVar_Register("undefined", [](ZVObjectBase*, int) { return RValue::undefined(); });
    BuiltinVar_Register("NaN", [](ZVObjectBase*, int) -> RValue { return Limits::quiet_NaN(); });
    BuiltinVar_Register("infinity", [](ZVObjectBase*, int) -> RValue { return Limits::infinity(); });
    BuiltinVar_Register("pointer_null", [](ZVObjectBase*, int) { return RValue::pointer(nullptr); });
    BuiltinVar_Register("pointer_invalid",
                        [](ZVObjectBase*, int) { return RValue::pointer(reinterpret_cast<void*>(-1)); });
}

}  // namespace skl
