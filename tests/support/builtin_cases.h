// Tables of calls to built-ins and what they must give.
#pragma once

#include "tests/support/core_test.h"

namespace skl::test {

inline const RValue kTrue = RValue::boolean(true);
inline const RValue kFalse = RValue::boolean(false);
inline const RValue kUndefined = RValue::undefined();

struct BuiltinCase {
    const char* name;
    std::vector<RValue> arguments;
    RValue expected;
};

inline std::string describe(const BuiltinCase& call) {
    return call.name + RValue_ToText(RValue_MakeArray(call.arguments));
}

inline void expect_results(std::initializer_list<BuiltinCase> cases) {
    for (const BuiltinCase& call : cases) {
        SCOPED_TRACE(describe(call));
        EXPECT_EQ(call_on(&GlobalObject(), call.name, call.arguments), call.expected);
    }
}

// What is expected is the message.
inline void expect_errors(std::initializer_list<BuiltinCase> cases) {
    for (const BuiltinCase& call : cases) {
        SCOPED_TRACE(describe(call));
        EXPECT_EQ(error_of([&] { call_on(&GlobalObject(), call.name, call.arguments); }),
                  call.expected.text());
    }
}

// What is expected is the first argument afterwards.
inline void expect_changes(std::initializer_list<BuiltinCase> cases) {
    for (const BuiltinCase& call : cases) {
        SCOPED_TRACE(describe(call));
        call_on(&GlobalObject(), call.name, call.arguments);
        EXPECT_EQ(call.arguments[0], call.expected);
    }
}

}  // namespace skl::test
