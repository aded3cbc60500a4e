#include "runtime/core/core.h"

#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/heap.h"
#include "runtime/core/library/date.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/operators.h"
#include "runtime/core/values/variables.h"

namespace skl {

void Core_Reset() {
    Deletable_FreeKept();
    Heap::get().reset();
    Error_State() = {};
    g_MathEpsilon = kDefaultMathEpsilon;
    g_ArrayOwnerToken = 0;
    g_DateTimeZone = TimeZone::Local;
    Random_Reset();
    g_InstanceWriteGuard = nullptr;
}

}  // namespace skl
