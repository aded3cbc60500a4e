#include "runtime/graphics/input_layout.h"

#include "runtime/core/reports/console.h"

namespace skl {

const InputLayout* InputLayouts::GetForFormat(const VertexFormat& format) {
    const auto [entry, is_new] = by_format_.try_emplace(format.id);
    if (is_new) entry->second = Match(format);
    return entry->second.empty() ? nullptr : &entry->second;
}

InputLayout InputLayouts::Match(const VertexFormat& format) const {
    // The one element that a built-in layout has of a usage feeds all the inputs of that usage.
    const bool by_index = format.id & kUserVertexFormatBit;
    InputLayout layout;
    for (const ShaderInput& input : inputs_) {
        if (const VertexElement* element = format.Find(input.usage, by_index ? input.index : 0))
            layout.push_back({element->type, element->offset});
    }
    if (layout.empty() || layout.size() == inputs_.size()) return layout;
    g_DebugConsole.Output(
        "Could not generate input layout (is there a mismatch between your shader and vertex format?)\n");
    return {};
}

}  // namespace skl
