// Saving and loading buffers between frames, one file or a named group of files at a time. The work is done
// by the next Async_ProcessRequests, which then performs the Save-Load event.
#pragma once

#include <string>

#include "runtime/core/values/value.h"

namespace skl {

void Buffer_AsyncGroupBegin(const std::string& name);
// Gives the request's id, or -1 after an error.
int Buffer_AsyncGroupEnd();

// True for a text option and for "showdialog". Only "temprloc" has an effect here: it grants a folder for
// writing. The others are for the save dialogs of consoles, and are accepted so that scripts stay portable.
bool Buffer_AsyncGroupOption(const std::string& name, const RValue& value);

// These give the request's id, or -1 inside a group. A save takes its copy of the bytes at once.
int Buffer_SaveAsync(int buffer, std::string file, int offset, int size);
int Buffer_LoadAsync(int buffer, std::string file, int offset, int size);

// Drops an open group.
void Buffer_ResetAsyncGroups();

}  // namespace skl
