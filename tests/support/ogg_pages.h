// Changing Ogg files on purpose.
#pragma once

#include <span>

#include "runtime/base/bytes.h"

namespace skl::test {

// Gives every page the checksum of what it now holds. Otherwise a reader drops those that were changed.
void mend_checksums(std::span<uint8_t> file);

}  // namespace skl::test
