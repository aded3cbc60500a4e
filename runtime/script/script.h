// Everything that game code may use of the runtime. docs/architecture.md shows how an object is written.
#pragma once

#include "runtime/script/functions.h"
#include "runtime/script/instances.h"
#include "runtime/script/maths.h"
#include "runtime/script/services.h"
