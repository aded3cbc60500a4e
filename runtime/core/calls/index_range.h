// The part of an array or a text that a built-in's optional offset and length select.
#pragma once

#include <algorithm>
#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/core/calls/args.h"

namespace skl {

struct IndexRange {
    int start = 0;
    int count = 0;
    int step = 1;

    // A negative offset counts from the end, and a negative length walks backward. Never leaves [0, size).
    static IndexRange of(int size, double offset, double length) {
        const int start = std::clamp(to_int(offset < 0 ? offset + size : offset), 0, size);
        if (length < 0) {
            const int last = std::min(start, size - 1);
            return {last, std::min(to_int(-length), last + 1), -1};
        }
        return {start, std::min(to_int(length), size - start), 1};
    }

    // The offset is the argument `first`, and the length follows it. Reading them may run a script that
    // changes the container, so its size is taken last.
    template <typename Container>
    static IndexRange of(const Container& container, const Args& args, int first) {
        const double offset = args.real_or(first, 0);
        const double length = args.real_or(first + 1, INT32_MAX);
        return of(static_cast<int>(std::size(container)), offset, length);
    }

    // The index visited after this many steps.
    int operator[](int steps) const { return start + steps * step; }
    int lowest() const { return step > 0 ? start : start - count + 1; }
};

}  // namespace skl
