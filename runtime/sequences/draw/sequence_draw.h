// Draws a sequence element by walking its tracks together with their evaluation nodes.
#pragma once

namespace skl {

struct SequenceElement;

// Runs the Draw events of its instances, which may destroy it.
void Layer_DrawSequence(SequenceElement& element);

}  // namespace skl
