#include "runtime/script/functions.h"

#include <deque>
#include <map>
#include <stdexcept>

#include "runtime/base/scope.h"
#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/variables.h"
#include "runtime/world/objects/perform.h"

namespace game {
namespace {

using skl::RValue;

struct Event {
    struct Method {
        const Var* variable;
        const skl::CCode* code;
    };

    void bind_methods(skl::ZVObjectBase* self) const {
        for (const auto& [name, method] : methods) {
            skl::Variable_WriteSlot(*self, method.variable->slot(),
                                    skl::Method_Create(method.code->script_id(), self));
        }
    }

    EventBody body;
    std::map<std::string_view, Method> methods;  // by name, so that the order does not depend on the linker
};

const Event* g_running_event = nullptr;

// Never destroyed: the code table refers to the functions for as long as the process lives.
const skl::CCode& add_function(std::string name, skl::CCode::Entry entry, Here here) {
    static auto& functions = *new std::deque<skl::CCode>;
    return functions.emplace_back(std::move(name), std::move(entry), here);
}

const skl::CCode& add_script(const std::string& name, MethodBody body, Here here) {
    const auto entry = [body = std::move(body)](SKL_NATIVE_PARAMETERS) {
        Val value;
        body({self, other}, Params(args.all()), value);
        result = value.raw();
    };
    return add_function(std::string(skl::kScriptPrefix) + name, entry, here);
}

void add_plain_function(std::string name, EventBody body, Here here) {
    add_function(
        std::move(name),
        [body = std::move(body)](SKL_NATIVE_PARAMETERS) {
            body({self, other});
        },
        here);
}

std::string event_name(std::string_view object, std::string_view event) {
    return "skl_Object_" + std::string(object) + "_" + std::string(event);
}

Event& event_named(const std::string& name, Here here) {
    static std::map<std::string, Event> events;
    const auto [entry, added] = events.try_emplace(name);
    Event& event = entry->second;
    const auto run = [&event](SKL_NATIVE_PARAMETERS) {
        const skl::ScopedValue running(g_running_event, &event);
        event.bind_methods(self);
        if (event.body) event.body({self, other});
    };
    if (added) add_function(name, run, here);
    return event;
}

RValue script_value(std::string_view script, skl::ZVObjectBase* self) {
    const int id = skl::Script_IdOfName(script);
    if (id < 0) skl::Error_Raise("there is no script named %s", std::string(script).c_str());
    return skl::Method_Create(id, self);
}

}  // namespace

void define_event(std::string_view object, std::string_view event, EventBody body, Here here) {
    const std::string name = event_name(object, event);
    EventBody& defined = event_named(name, here).body;
    if (defined) throw std::logic_error("the function " + name + " is defined twice");
    defined = std::move(body);
}

void define_method(std::string_view object, std::string_view event, const Var& variable, MethodBody body,
                   Here here) {
    const std::string owner = event_name(object, event);
    const skl::CCode& code = add_script(variable.name() + ("_" + owner), std::move(body), here);
    event_named(owner, here).methods[variable.name()] = {&variable, &code};
}

void define_method(std::string_view object, std::string_view event, const Var& variable, EventBody body,
                   Here here) {
    define_method(
        object, event, variable, [body = std::move(body)](Self self, Params, Val&) { body(self); }, here);
}

void define_script(std::string_view name, MethodBody body, Here here) {
    add_script(std::string(name), std::move(body), here);
}

void define_global_script(std::string_view asset, EventBody body, Here here) {
    add_plain_function("skl_GlobalScript_" + std::string(asset), std::move(body), here);
}

void define_creation_code(std::string_view room, int number, EventBody body, Here here) {
    add_plain_function(skl::format("skl_RoomCC_%s_%d_Create", std::string(room).c_str(), number),
                       std::move(body), here);
}

Val method(Self self, std::string_view script) { return Val(script_value(script, self.object())); }
Val unbound_method(std::string_view script) { return Val(script_value(script, nullptr)); }

Val invoke(Self self, const Val& callee, std::initializer_list<RValue> arguments, Here here) {
    skl::CallStackFrame::Reach(here);
    return Val(skl::VM_InvokeMethodValue(self.object(), self.other_object(), callee.raw(), arguments));
}

Val construct(std::string_view script, std::initializer_list<RValue> arguments, Here here) {
    skl::CallStackFrame::Reach(here);
    return Val(skl::Struct_Construct(script_value(script, nullptr), &skl::GlobalObject(), arguments));
}

void script_error(const std::string& message, Here here) {
    skl::CallStackFrame::Reach(here);
    skl::Error_Raise("%s", message.c_str());
}

void event_inherited(Self self, Here here) {
    skl::CallStackFrame::Reach(here);
    skl::PerformInheritedEvent(self.object(), self.other_object());
    if (g_running_event) g_running_event->bind_methods(self.object());
}

void event_user(Self self, Num number, Here here) {
    skl::CallStackFrame::Reach(here);
    skl::PerformUserEvent(self.object(), self.other_object(), number.to_int());
}

}  // namespace game
