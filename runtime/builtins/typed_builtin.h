// Registers a plain function as a built-in, when all there is to do is to read its parameters in order:
//
//     SKL_BUILTIN_GROUP(Shapes) { Builtin_Bind<Draw_Point>("draw_point"); }
//
// A parameter's type chooses the reader. A function without a result leaves the built-in's undefined.
#pragma once

#include <string>
#include <tuple>
#include <utility>

#include "runtime/core/calls/builtin.h"

namespace skl {

template <typename Type>
auto Builtin_ReadArgument(const Args& args, int i) {
    if constexpr (std::is_same_v<Type, bool>) {
        return args.boolean(i);
    } else if constexpr (std::is_same_v<Type, float>) {
        return args.float32(i);
    } else if constexpr (std::is_same_v<Type, double>) {
        return args.real(i);
    } else if constexpr (std::is_integral_v<Type> || std::is_enum_v<Type>) {
        static_assert(sizeof(Type) == sizeof(int32_t));
        return static_cast<Type>(args.int32(i));
    } else {
        return args.string(i);
    }
}

template <auto kFunction>
struct TypedBuiltin;

template <typename Result, typename... Parameters, Result (*kFunction)(Parameters...)>
struct TypedBuiltin<kFunction> {
    static constexpr int kCount = sizeof...(Parameters);

    // Braces fix the order of reading, so that the first bad argument is the one reported.
    template <size_t... kIndices>
    static auto read([[maybe_unused]] const Args& args, std::index_sequence<kIndices...>) {
        return std::tuple{Builtin_ReadArgument<std::decay_t<Parameters>>(args, kIndices)...};
    }

    static void call(SKL_NATIVE_PARAMETERS) {
        const auto arguments = read(args, std::index_sequence_for<Parameters...>());
        if constexpr (std::is_void_v<Result>) {
            std::apply(kFunction, arguments);
        } else {
            result = std::apply(kFunction, arguments);
        }
    }
};

// A name with "colour" in it is also registered with "color".
inline void Builtin_RegisterSpellings(std::string name, NativeFunction handler, int argument_count) {
    constexpr std::string_view kBritish = "colour";
    Code_Function_Register(name, handler, argument_count);
    if (const size_t word = name.find(kBritish); word != name.npos) {
        Code_Function_Register(name.replace(word, kBritish.size(), "color"), handler, argument_count);
    }
}

template <auto kFunction>
void Builtin_Bind(const char* name) {
    Builtin_RegisterSpellings(name, TypedBuiltin<kFunction>::call, TypedBuiltin<kFunction>::kCount);
}

}  // namespace skl
