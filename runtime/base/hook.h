// How a module calls one above it, which it may not include. Only shell/hooks.cpp fills hooks in.
#pragma once

#include <concepts>
#include <utility>

namespace skl {

template <typename Signature>
class Hook;

// A function or a lambda without captures. An empty hook does nothing and gives Result().
template <typename Result, typename... Parameters>
class Hook<Result(Parameters...)> {
public:
    using Function = Result (*)(Parameters...);

    constexpr Hook(Function function = nullptr) : function_(function) {}
    constexpr Hook(std::convertible_to<Function> auto lambda) : function_(lambda) {}

    explicit operator bool() const { return function_ != nullptr; }
    Result operator()(Parameters... arguments) const {
        return function_ ? function_(std::forward<Parameters>(arguments)...) : Result();
    }

private:
    Function function_;
};

}  // namespace skl
