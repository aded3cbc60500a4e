// Built-ins as functions of game code. The type gives the parameters and the result:
//
//     inline Service<Num(Num layer)> layer_get_x{"layer_get_x"};
//
// A first parameter of type Self is the instance that the built-in runs on.
#pragma once

#include <array>
#include <span>

#include "runtime/script/variables.h"

namespace game {

// Calls through the table of built-ins, so that game code gets exactly the checks and errors that scripts
// get.
class BuiltinByName {
public:
    constexpr explicit BuiltinByName(const char* name) : name_(name) {}

protected:
    Val call(Self self, std::span<const skl::RValue> arguments, const Here& here) const;

private:
    const char* name_;
    mutable int id_ = -1;  // its row when it was last called
};

template <typename Signature>
class Service;

template <typename Result, typename... Parameters>
class Service<Result(Self, Parameters...)> : BuiltinByName {
public:
    using BuiltinByName::BuiltinByName;

    Result operator()(Self self, Parameters... parameters, Here here = Here::current()) const {
        const std::array<skl::RValue, sizeof...(Parameters)> values{Val(parameters).raw()...};
        return static_cast<Result>(call(self, values, here));
    }
};

template <typename Result, typename... Parameters>
class Service<Result(Parameters...)> : Service<Result(Self, Parameters...)> {
public:
    using Service<Result(Self, Parameters...)>::Service;

    Result operator()(Parameters... parameters, Here here = Here::current()) const {
        return Service<Result(Self, Parameters...)>::operator()(global, parameters..., here);
    }
};

// By its id (builtin_variable_names.h), of no instance.
Val builtin_variable(int id, int index = skl::kNoIndex);

}  // namespace game
