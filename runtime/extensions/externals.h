// Functions in native libraries. Each takes and gives doubles and C strings.
#pragma once

#include <string>
#include <vector>

#include "runtime/core/calls/call.h"

struct SKLRunnerServices;

namespace skl {

inline constexpr size_t kMostExternalArguments = 16;
// A function with more arguments takes only reals.
inline constexpr size_t kMostMixedArguments = 4;

struct ExternalSignature {
    // As scripts number them. Any other type is passed as a real.
    static constexpr int kReal = 0, kString = 1;

    std::vector<int> argument_types;
    bool result_is_string = false;

    bool IsCallable() const;
};

// Loads the library from beside the data file, or else from the system, but never from the save area. Gives
// an id, or -1 after a console line.
int External_Define(const std::string& library, const std::string& function,
                    const ExternalSignature& signature);

// Raises for an id that names no function and for a wrong number of arguments. A pointer passes as a string.
RValue External_Call(int id, Values arguments);

// Forgets the library's functions; their ids are not given out again.
void External_Free(const std::string& library);
void External_FreeAll();

// Calls "library:function", which takes and gives nothing; the empty text is no call.
void Extension_CallPreGraphics(std::string_view call);

const SKLRunnerServices& Extension_RunnerServices();

}  // namespace skl
