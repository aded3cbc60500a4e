// What a parameter track drives in the track that holds it.
#pragma once

#include <cstdint>
#include <string_view>

namespace skl {

// Scripts see these numbers. The data file may hold any other.
enum class ParameterKind : int {
    None = 0,
    Gain = 5,
    Pitch = 6,
    Falloff = 7,
    Rotation = 8,
    BlendAdd = 9,
    BlendMultiply = 10,
    Mask = 12,
    Subject = 13,
    Position = 14,
    Scale = 15,
    Origin = 16,
    ImageSpeed = 17,
    ImageIndex = 18,
    FrameSize = 20,
    CharacterSpacing = 21,
    LineSpacing = 22,
    ParagraphSpacing = 23,
    HeadPosition = 26,  // only among the changes of a layer element
};

// Sets of kinds are words with a bit for each.
constexpr uint32_t ParameterKind_Bit(ParameterKind kind) {
    const auto number = static_cast<uint32_t>(kind);
    return number < 32 ? 1u << number : 0;
}

// Ignores case.
ParameterKind ParameterKind_FromName(std::string_view name);

}  // namespace skl
