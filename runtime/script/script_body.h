// Gives scripts a plain function: its type tells how their arguments are read.
#pragma once

#include <functional>
#include <string>
#include <utility>

#include "runtime/script/functions.h"

namespace game {

// What an argument becomes. A type that needs more than a conversion has a specialisation.
template <typename Parameter>
struct FromScript {
    static Parameter read(const Val& value) { return static_cast<Parameter>(value); }
};
template <>
struct FromScript<int> {
    static int read(const Val& value) { return value.to_int(); }
};
template <auto kValue>
struct FromScript<Default<kValue>> {
    static Default<kValue> read(const Val& value) {
        return is_undefined(value) ? Default<kValue>() : Default<kValue>(Num(value));
    }
};

template <typename Call, typename... Parameters, size_t... kIndices>
Val call_from_script(Call call, const Params& args, std::index_sequence<kIndices...>) {
    const auto run = [&] { return call(FromScript<std::decay_t<Parameters>>::read(args[kIndices])...); };
    if constexpr (std::is_void_v<decltype(run())>) {
        run();
        return undefined;
    } else {
        return run();
    }
}

template <typename Result, typename... Parameters>
MethodBody script_body(Result (*function)(Parameters...)) {
    return [function](Self, Params args, Val& result) {
        result = call_from_script<decltype(function), Parameters...>(
            function, args, std::index_sequence_for<Parameters...>());
    };
}

template <typename Result, typename... Parameters>
MethodBody script_body(Result (*function)(Self, Parameters...)) {
    return [function](Self self, Params args, Val& result) {
        const auto on_self = [&](Parameters... parameters) { return function(self, parameters...); };
        result = call_from_script<decltype(on_self), Parameters...>(on_self, args,
                                                                    std::index_sequence_for<Parameters...>());
    };
}

}  // namespace game
