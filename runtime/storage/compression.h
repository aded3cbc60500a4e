// Whole blocks in zlib format.
#pragma once

#include <optional>
#include <string>

#include "runtime/base/bytes.h"

namespace skl {

std::optional<Bytes> Zlib_Deflate(ByteView bytes);

struct Inflated {
    std::optional<Bytes> bytes;  // nothing for damaged or cut-off data, and for more than a buffer can hold
    std::string error;           // then a console line that says why
};
Inflated Zlib_Inflate(ByteView compressed);

}  // namespace skl
