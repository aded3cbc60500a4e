// The numbers of the vector block that its reader and the packer's writer share.
#pragma once

#include <cstddef>
#include <cstdint>

namespace skl::vector_format {

inline constexpr uint32_t kHasVersion = 0x80000000;  // in the first word
inline constexpr uint32_t kOldestVersion = 4;
inline constexpr uint32_t kFirstWithFillFringes = 5;
inline constexpr uint32_t kFirstWithLineFringes = 6;
inline constexpr uint32_t kFirstWithPageImages = 8;

// Each byte of a mask is a run: this bit, and its length less 1.
inline constexpr uint8_t kSolidRun = 0x80;
inline constexpr size_t kLongestRun = 128;

}  // namespace skl::vector_format
