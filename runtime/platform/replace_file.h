// Writing a whole file so that a failure, a crash or a power cut leaves either the old one or the new one.
#pragma once

#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// Writes a temporary file beside the path, flushes it to the disk and renames it. Refuses to replace a
// read-only file, and anything that is no regular file. A symbolic link stays, and its target is replaced.
// False with the reason in errno.
bool File_ReplaceContents(const std::string& name, ByteView bytes);

}  // namespace skl
