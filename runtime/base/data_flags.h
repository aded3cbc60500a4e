// The flag words of the data file's header and options, which both the runtime and the packer know.
#pragma once

#include <cstdint>

namespace skl {

enum HeaderFlag : uint32_t {
    kHeaderFullscreen = 0x1,
    kHeaderVSync = 0x2,
    kHeaderInterpolate = 0x8,
    kHeaderKeepAspectRatio = 0x10,
    kHeaderShowCursor = 0x20,
    kHeaderResizable = 0x40,
    kHeaderLockedCaption = 0x200,
    kHeaderNoExternalCalls = 0x1000,
    kHeaderBorderless = 0x4000,
};

enum OptionFlag : uint32_t {
    kOptionPauseWhenInactive = 1u << 18,
    kOptionNoAudio = 1u << 25,
    kOptionIntegerBoundingBoxes = 1u << 27,
    kOptionSandboxOff = 1u << 28,
};

// Of the header's feature mask.
inline constexpr uint64_t kFeatureGamepads = 0x4;

}  // namespace skl
