#include "runtime/core/core.h"

#include "runtime/core/array.h"
#include "runtime/core/date.h"
#include "runtime/core/error.h"
#include "runtime/core/heap.h"
#include "runtime/core/operators.h"
#include "runtime/core/random.h"
#include "runtime/core/variables.h"

namespace skl {

void Core_Reset() {
    Heap::get().reset();
    Error_State() = {};
    g_MathEpsilon = kDefaultMathEpsilon;
    g_ArrayOwnerToken = 0;
    g_DateTimeZone = TimeZone::Local;
    Random_Reset();
    g_InstanceWriteGuard = nullptr;
}

}  // namespace skl
