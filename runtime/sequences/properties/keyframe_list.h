// A keyframe store as the list property of a sequence, of a track, or of itself.
#pragma once

#include "runtime/sequences/model/keyframes.h"

namespace skl::accessors {

// -1 without a store.
RValue get_keyframes(const CKeyFrameStore* store, int index);

// Takes them as they come: the order is up to the script.
void set_keyframes(CKeyFrameStore& store, const RValue& value, int index);

}  // namespace skl::accessors
