// Confines drawing to a shape by counting in the stencil buffer, which it leaves as it found it. Clips nest.
#pragma once

#include <functional>

namespace skl {

class Clipper {
public:
    using Drawing = std::function<void()>;

    // The subject shows where the mask has pixels that are not quite transparent. The mask is drawn twice.
    // Within another mask only the subject counts, whole.
    void clip(const Drawing& mask, const Drawing& subject);

private:
    int depth_ = 0;
    bool in_mask_ = false;
};

}  // namespace skl
