// The way from a sequence down to one of its keys: tracks, keyframes, keys and nested sequences. A key that
// is reached in two ways has an instance or a sound for each, so these are kept by path.
#pragma once

#include <functional>

#include "runtime/sequences/model/sequence.h"

namespace skl {

using NodePath = std::vector<int64_t>;  // serial numbers

// Scripts and files decide how deeply tracks nest, and the machine's stack must not run out.
inline constexpr size_t kLongestNodePath = 200;

// Extends a path for a scope. It is false where a walk must stop: at an object that it has entered before,
// and when it has gone too deep.
class [[nodiscard]] PathStep {
public:
    PathStep(NodePath& path, const CSequenceBaseClass& object) : path_(path) {
        path.push_back(object.serial);
    }
    ~PathStep() { path_.pop_back(); }
    PathStep(const PathStep&) = delete;
    PathStep& operator=(const PathStep&) = delete;

    explicit operator bool() const {
        return path_.size() <= kLongestNodePath && std::ranges::count(path_, path_.back()) == 1;
    }

private:
    NodePath& path_;
};

// Calls visit(Key&) for the keys of that class, with the path leading to each. It must not run scripts.
template <typename Key, typename Visit>
void Keyframe_ForEachKey(const Keyframe& keyframe, NodePath& path, Visit visit) {
    const PathStep to_keyframe(path, keyframe);
    for (const auto& [channel, any_key] : keyframe.channels) {
        Key* key = any_key->template As<Key>();
        if (!key) continue;
        const PathStep to_key(path, *key);
        visit(*key);
    }
}

// Depth first, through nested sequences and disabled tracks too. It must not run scripts either.
void Sequence_ForEachTrack(const CSequence& sequence,
                           const std::function<void(CSequenceBaseTrack&, NodePath&)>& visit);

template <typename Key>
struct KeyWithPath {
    const Key* key;
    NodePath path;
};

// The keys of all tracks of the class's type.
template <typename Key>
std::vector<KeyWithPath<Key>> Sequence_ListKeys(const CSequence& sequence) {
    std::vector<KeyWithPath<Key>> keys;
    Sequence_ForEachTrack(sequence, [&](CSequenceBaseTrack& track, NodePath& path) {
        const CKeyFrameStore* store = track.type == Key::kType ? track.GetLinkedKeyframeStore() : nullptr;
        if (!store) return;
        for (const Keyframe* keyframe : store->keyframes)
            Keyframe_ForEachKey<Key>(*keyframe, path, [&](const Key& key) { keys.push_back({&key, path}); });
    });
    return keys;
}

// Those that its instance keys name, each once.
std::vector<int> Sequence_GetObjects(const CSequence& sequence);

}  // namespace skl
