#include "runtime/physics/checks.h"

#include "runtime/core/reports/error.h"

namespace skl {
namespace {

bool g_reporting = false;

}  // namespace

bool Physics_Check(bool holds, const char* requirement) {
    if (!holds && g_reporting) Error_Raise("%s ", requirement);
    return holds;
}

void Physics_EnableAssertReporting(bool enabled) { g_reporting = enabled; }

}  // namespace skl
