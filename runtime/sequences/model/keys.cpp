#include "runtime/sequences/model/keys.h"

#include "runtime/sequences/properties/classes.h"

namespace skl {
namespace {

struct KeyClass {
    TrackType type;
    const NativeClass& script_view;
    CTrackKeyBase* (*create)();
};

template <typename Key>
constexpr KeyClass key_class(const NativeClass& script_view) {
    return {Key::kType, script_view, []() -> CTrackKeyBase* { return GC_New<Key>(); }};
}

constexpr KeyClass kKeyClasses[] = {
    key_class<CGraphicTrackKey>(kGraphicKeyClass),   key_class<CAudioTrackKey>(kAudioKeyClass),
    key_class<CRealTrackKey>(kRealKeyClass),         key_class<CColorTrackKey>(kColourKeyClass),
    key_class<CBoolTrackKey>(kBoolKeyClass),         key_class<CStringTrackKey>(kStringKeyClass),
    key_class<CSequenceTrackKey>(kSequenceKeyClass), key_class<CSpriteFramesTrackKey>(kSpriteFramesKeyClass),
    key_class<CInstanceTrackKey>(kInstanceKeyClass), key_class<CMessageEventKey>(kMessageKeyClass),
    key_class<CMomentEventKey>(kMomentKeyClass),     key_class<CTextTrackKey>(kTextKeyClass),
    key_class<CParticleTrackKey>(kParticleKeyClass),
};

const KeyClass* find_class(TrackType type) {
    for (const KeyClass& candidate : kKeyClasses) {
        if (candidate.type == type) return &candidate;
    }
    return nullptr;
}

}  // namespace

CTrackKeyBase::CTrackKeyBase(TrackType key_type)
    : CSequenceBaseClass(SequenceObjectKind::kKey, find_class(key_type)->script_view), type(key_type) {}

void CParameterTrackKey::SetCurve(CAnimCurve* curve) {
    curveIndex = curve ? curve->index : -1;
    embeddedCurve = curveIndex == -1 ? curve : nullptr;
}

bool TrackType_HasKeys(TrackType type) { return find_class(type) != nullptr; }

CTrackKeyBase* TrackKey_Create(TrackType type) {
    const KeyClass* found = find_class(type);
    return found ? found->create() : nullptr;
}

}  // namespace skl
