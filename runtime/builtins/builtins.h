// What nearly every file of built-ins includes.
#pragma once

#include "runtime/core/array.h"
#include "runtime/core/builtin.h"
#include "runtime/core/console.h"
#include "runtime/core/convert.h"
#include "runtime/core/error.h"
#include "runtime/core/variables.h"
