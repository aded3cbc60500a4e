// What nearly every file of built-ins includes.
#pragma once

#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"

namespace skl {

// How built-ins without a better result tell whether they have succeeded.
inline int Builtin_Status(bool succeeded) { return succeeded ? 0 : -1; }

}  // namespace skl
