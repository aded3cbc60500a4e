// Defining the game's functions: events, methods, scripts and creation code. Each enters the code table under
// the name by which the data file, the call stack and error reports know it.
#pragma once

#include <functional>

#include "runtime/core/calls/call_stack.h"
#include "runtime/script/variables.h"

namespace game {

// The arguments of a method or a script. One that was not passed is undefined.
class Params {
public:
    explicit Params(std::span<const skl::RValue> values) : values_(values) {}

    int count() const { return static_cast<int>(values_.size()); }
    Val operator[](int i) const { return i < count() ? Val(values_[i]) : Val(); }
    Val get_or(int i, const Val& fallback) const { return or_default((*this)[i], fallback); }

private:
    std::span<const skl::RValue> values_;
};

// A number that C++ and scripts may leave out. Scripts may also pass undefined.
//
//     using Margin = Default<0>;
//     bool in_view(Self self, Margin margin = {});
template <auto kValue>
class Default : public Num {
public:
    constexpr Default() : Num(kValue) {}
    template <std::convertible_to<Num> T>
    constexpr Default(T&& number) : Num(std::forward<T>(number)) {}
};

using EventBody = std::function<void(Self self)>;
using MethodBody = std::function<void(Self self, Params args, Val& result)>;

// The macros below call these, and so does a table that defines a family of objects in a loop. An event is
// named as in its function's name: "Create_0", "Step_2", "Other_14", "Collision_o_bullet_p".
void define_event(std::string_view object, std::string_view event, EventBody body,
                  Here here = Here::current());

// The event binds the method to its instance and stores it in the variable: when it starts, and again after
// event_inherited, so that it replaces a parent's method. An event that only declares methods needs no body.
void define_method(std::string_view object, std::string_view event, const Var& variable, MethodBody body,
                   Here here = Here::current());
void define_method(std::string_view object, std::string_view event, const Var& variable, EventBody body,
                   Here here = Here::current());

void define_script(std::string_view name, MethodBody body, Here here = Here::current());
void define_global_script(std::string_view asset, EventBody body, Here here = Here::current());
void define_creation_code(std::string_view room, int number, EventBody body, Here here = Here::current());

// A script as a value, bound to `self` or to nothing.
Val method(Self self, std::string_view script);
Val unbound_method(std::string_view script);

// Calls a method value; an unbound one runs on `self`.
Val invoke(Self self, const Val& callee, std::initializer_list<skl::RValue> arguments = {},
           Here here = Here::current());

// `new script(arguments)`.
Val construct(std::string_view script, std::initializer_list<skl::RValue> arguments = {},
              Here here = Here::current());

// Raises a script error, which ends the game with a report.
void script_error(const std::string& message, Here here = Here::current());

void event_inherited(Self self, Here here = Here::current());
void event_user(Self self, Num number, Here here = Here::current());

}  // namespace game

#define SKL_JOIN_(a, b) a##b
#define SKL_JOIN(a, b) SKL_JOIN_(a, b)

// Runs a statement before main.
#define SKL_AT_START(...) \
    [[maybe_unused]] static const bool SKL_JOIN(defined_, __COUNTER__) = (__VA_ARGS__, true)

#define SKL_METHOD_PARAMETERS                                                 \
    [[maybe_unused]] ::game::Self self, [[maybe_unused]] ::game::Params args, \
        [[maybe_unused]] ::game::Val &result

// SKL_EVENT(o_enemy, Step_0) { anim_update(self); }
#define SKL_EVENT(object, event)                                                        \
    static void skl_Object_##object##_##event(::game::Self self);                       \
    SKL_AT_START(::game::define_event(#object, #event, skl_Object_##object##_##event)); \
    static void skl_Object_##object##_##event([[maybe_unused]] ::game::Self self)

// An event whose body is a function that several objects share.
#define SKL_SHARED_EVENT(object, event, body) SKL_AT_START(::game::define_event(#object, #event, body))

// A method with a name of its own, which this declares as a variable. The body has `self`, `args` and
// `result`.
#define SKL_METHOD(object, event, name)   \
    static const ::game::Var name{#name}; \
    SKL_IMPLEMENT(object, event, name)

// The same for a name that is declared already, such as `init`.
#define SKL_IMPLEMENT(object, event, name)                                                              \
    static void skl_Script_##name##_##object##_##event(SKL_METHOD_PARAMETERS);                          \
    SKL_AT_START(::game::define_method(#object, #event, name, skl_Script_##name##_##object##_##event)); \
    static void skl_Script_##name##_##object##_##event(SKL_METHOD_PARAMETERS)

// A declared method whose body is a shared function, of Self alone or of SKL_METHOD_PARAMETERS.
#define SKL_SHARED_METHOD(object, event, name, body) \
    SKL_AT_START(::game::define_method(#object, #event, name, body))

// A body that defines functions from a table. It runs before main.
#define SKL_FAMILY(name)           \
    static void define_##name();   \
    SKL_AT_START(define_##name()); \
    static void define_##name()

// A function that scripts can hold as a value.
#define SKL_SCRIPT(name)                                           \
    static void skl_Script_##name(SKL_METHOD_PARAMETERS);          \
    SKL_AT_START(::game::define_script(#name, skl_Script_##name)); \
    static void skl_Script_##name(SKL_METHOD_PARAMETERS)

// Puts a library function that game code calls directly on the script call stack.
#define SKL_FRAME(name) const ::skl::CallStackFrame script_frame("skl_Script_" #name)
