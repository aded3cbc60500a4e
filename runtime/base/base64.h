// Base64 (RFC 4648) with the standard alphabet.
#pragma once

#include <string>
#include <string_view>

#include "runtime/base/bytes.h"

namespace skl {

// Padded with "=" to a multiple of four characters.
std::string Base64_Encode(ByteView bytes);

// Reads up to the first "=" or other character outside the alphabet; padding is optional.
Bytes Base64_Decode(std::string_view text);
size_t Base64_DecodedLength(std::string_view text);

}  // namespace skl
