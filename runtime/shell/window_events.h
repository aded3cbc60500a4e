// Hands the main window's events to the modules they concern.
#pragma once

#include "runtime/platform/events.h"

namespace skl {

EventListener& MainWindow_Listener();

}  // namespace skl
