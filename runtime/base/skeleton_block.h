// The two texts of a skeleton sprite are scrambled in the data file. The runtime and the packer both know
// how.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace skl {

enum class Scrambling { Apply = 1, Undo = -1 };

inline std::string SkeletonBlock_Scramble(std::string_view text, Scrambling direction) {
    constexpr uint8_t kSeed = 90;  // twice an odd number, which keeps the key from ever becoming 0
    std::string result(text);
    uint8_t key = kSeed;
    for (char& byte : result) {
        byte = static_cast<char>(byte + static_cast<int>(direction) * key);
        key = static_cast<uint8_t>(key * (key + 1));
    }
    return result;
}

}  // namespace skl
