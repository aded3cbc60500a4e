// Extensions: packages of native functions and options that the data file declares.
#pragma once

#include <string_view>

#include "runtime/core/calls/call.h"
#include "runtime/data/reader.h"

namespace skl {

void Extension_Load(const Chunk& chunk);
void Extension_FreeAll();

// These run every package's start and end function, and are false when one raised an error that was quiet.
bool Extension_Initialize();
bool Extension_Finalize();

// A package's index, or -1.
int Extension_Find(std::string_view name);

// Undefined for a package or an option that does not exist.
RValue Extension_GetVersion(int package);
RValue Extension_GetOptionCount(int package);
RValue Extension_GetOptionNames(int package);
RValue Extension_GetOptions(int package);
RValue Extension_GetOptionValue(int package, std::string_view option);

// The functions of all packages, for the core's table of function ids.
int Extension_FindFunction(std::string_view name);  // -1 for none
bool Extension_FunctionExists(int index);
RValue Extension_CallFunction(int index, ZVObjectBase* self, ZVObjectBase* other, Values arguments);

}  // namespace skl
