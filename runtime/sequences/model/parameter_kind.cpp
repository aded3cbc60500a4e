#include "runtime/sequences/model/parameter_kind.h"

#include <utility>

#include "runtime/base/text.h"

namespace skl {

ParameterKind ParameterKind_FromName(std::string_view name) {
    using enum ParameterKind;
    static constexpr std::pair<std::string_view, ParameterKind> kNames[] = {
        {"position", Position},
        {"scale", Scale},
        {"gain", Gain},
        {"pitch", Pitch},
        {"falloff", Falloff},
        {"rotation", Rotation},
        {"image_angle", Rotation},
        {"blend_add", BlendAdd},
        {"blend_multiply", BlendMultiply},
        {"image_blend", BlendMultiply},
        {"mask", Mask},
        {"subject", Subject},
        {"origin", Origin},
        {"image_speed", ImageSpeed},
        {"image_index", ImageIndex},
        {"frameSize", FrameSize},
        {"frame_size", FrameSize},
        {"characterSpacing", CharacterSpacing},
        {"character_spacing", CharacterSpacing},
        {"lineSpacing", LineSpacing},
        {"line_spacing", LineSpacing},
        {"paragraphSpacing", ParagraphSpacing},
        {"paragraph_spacing", ParagraphSpacing}};
    for (const auto& [known, kind] : kNames) {
        if (equals_ignoring_case(name, known)) return kind;
    }
    return None;
}

}  // namespace skl
