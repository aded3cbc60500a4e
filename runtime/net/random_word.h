// For masks, keys and first sequence numbers. Not the scripts' generator, which is predictable and whose
// draws are counted.
#pragma once

#include <cstdint>
#include <random>

namespace skl {

inline uint32_t Network_RandomWord() {
    static std::random_device device;
    return device();
}

}  // namespace skl
