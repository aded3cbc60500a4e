// What scripts see of each class. The files of this folder define them.
#pragma once

#include "runtime/core/values/object.h"

namespace skl {

extern const NativeClass kCurveClass, kCurveChannelClass, kCurvePointClass;

extern const NativeClass kSequenceClass, kSequenceInstanceClass, kEvalNodeClass;
extern const NativeClass kTrackClass, kRealTrackClass, kColourTrackClass, kClipMaskTrackClass;
extern const NativeClass kKeyframeStoreClass, kKeyframeClass;
extern const NativeClass kGraphicKeyClass, kAudioKeyClass, kRealKeyClass, kColourKeyClass, kBoolKeyClass,
    kStringKeyClass, kSequenceKeyClass, kSpriteFramesKeyClass, kInstanceKeyClass, kMessageKeyClass,
    kMomentKeyClass, kTextKeyClass, kParticleKeyClass;

}  // namespace skl
