// The non-cryptographic hashes. Their values reach files and iteration orders, so they are fixed.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace skl {

// MurmurHash3, the 32-bit x86 variant.
uint32_t Support_MurmurHash3(const void* bytes, size_t length, uint32_t seed);
inline uint32_t Hash_CString(std::string_view text) {
    return Support_MurmurHash3(text.data(), text.size(), 0);
}

// Reflected CRC-32 (polynomial 0xEDB88320) from 0xFFFFFFFF, without the usual final inversion. `crc` is that
// of the bytes before these.
inline constexpr uint32_t kCrcOfNothing = 0xFFFFFFFFu;
uint32_t CRC32_Compute(const void* bytes, size_t length, uint32_t crc = kCrcOfNothing);
inline uint32_t CRC32_ComputeString(std::string_view text) { return CRC32_Compute(text.data(), text.size()); }

}  // namespace skl
