// What nearly every file of built-ins includes.
#pragma once

#include "runtime/core/calls/builtin.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"
