// A sequence or a curve is given as itself, by its exact name or by its index.
#pragma once

#include "runtime/core/calls/args.h"
#include "runtime/sequences/model/sequence.h"

namespace skl {

// Null for one that is not in its table.
template <typename Asset>
Asset* table_argument(const Args& args, int i, Asset* (*get)(int), int (*find)(std::string_view)) {
    if (!args[i].is_object()) return get(args[i].is_string() ? find(args[i].text()) : args.int32(i));
    const Asset* asset = args[i].as<Asset>();
    return asset ? get(asset->index) : nullptr;
}

inline CSequence* Sequence_FromArgument(const Args& args, int i) {
    return table_argument(args, i, Sequence_Get, Sequence_FindIndexByName);
}

inline CAnimCurve* AnimCurve_FromArgument(const Args& args, int i) {
    return table_argument(args, i, AnimCurve_Get, AnimCurve_FindByName);
}

}  // namespace skl
