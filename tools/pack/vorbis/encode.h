// Encodes samples as an Ogg Vorbis file.
#pragma once

#include <span>

#include "runtime/base/bytes.h"

namespace pack {

// Samples lie in -1..1 and the quality in -0.1..1. The same input always gives the same bytes. Throws
// std::runtime_error for a format that cannot be encoded.
skl::Bytes encode_vorbis(std::span<const float> interleaved, int channels, int rate, float quality);

}  // namespace pack
