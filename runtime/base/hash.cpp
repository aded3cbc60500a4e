#include "runtime/base/hash.h"

#include <array>
#include <bit>
#include <cstring>

namespace skl {
namespace {

constexpr std::array<uint32_t, 256> kCrcTable = [] {
    std::array<uint32_t, 256> table{};
    for (uint32_t byte = 0; byte < table.size(); ++byte) {
        uint32_t crc = byte;
        for (int bit = 0; bit < 8; ++bit) crc = (crc >> 1) ^ (crc & 1 ? 0xEDB88320u : 0);
        table[byte] = crc;
    }
    return table;
}();

uint32_t scrambled_block(const uint8_t* bytes, size_t count) {
    uint32_t block = 0;
    std::memcpy(&block, bytes, count);
    return std::rotl(block * 0xCC9E2D51u, 15) * 0x1B873593u;
}

}  // namespace

uint32_t Support_MurmurHash3(const void* bytes, size_t length, uint32_t seed) {
    const auto* cursor = static_cast<const uint8_t*>(bytes);
    uint32_t hash = seed;
    size_t left = length;
    for (; left >= 4; left -= 4, cursor += 4) {
        hash = std::rotl(hash ^ scrambled_block(cursor, 4), 13) * 5 + 0xE6546B64u;
    }
    if (left > 0) hash ^= scrambled_block(cursor, left);
    hash ^= static_cast<uint32_t>(length);
    hash = (hash ^ (hash >> 16)) * 0x85EBCA6Bu;
    hash = (hash ^ (hash >> 13)) * 0xC2B2AE35u;
    return hash ^ (hash >> 16);
}

uint32_t CRC32_Compute(const void* bytes, size_t length, uint32_t crc) {
    const auto* data = static_cast<const uint8_t*>(bytes);
    for (size_t i = 0; i < length; ++i) crc = (crc >> 8) ^ kCrcTable[(crc ^ data[i]) & 0xFF];
    return crc;
}

}  // namespace skl
