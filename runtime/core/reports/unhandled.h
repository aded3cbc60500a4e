// The boundary beyond which a script error is not passed on, but ends the game.
#pragma once

#include "runtime/core/reports/error.h"

namespace skl {

template <typename Action>
decltype(auto) Error_ReportingUnhandled(Action action) {
    try {
        return action();
    } catch (const ZVSKLException& error) {
        Error_ReportUnhandled(error);
    }
}

}  // namespace skl
