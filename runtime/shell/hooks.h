// A module never includes one above it: where it must call upwards it has a hook, and all are set here.
#pragma once

namespace skl {

void Shell_ConnectModules();

}  // namespace skl
