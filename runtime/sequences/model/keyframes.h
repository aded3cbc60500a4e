// Keyframes, and the stores in which tracks and sequences keep them. Positions and lengths are in frames.
#pragma once

#include <algorithm>
#include <map>

#include "runtime/sequences/model/keys.h"

namespace skl {

class Keyframe final : public CSequenceBaseClass {
public:
    Keyframe();

    // Under its channel, in place of the key that was there.
    void SetKey(CTrackKeyBase& key) { channels[key.channel] = &key; }

    // Null when there is none, or when it is of another class.
    template <typename Key>
    Key* KeyOfChannel(int channel) const {
        const auto found = channels.find(channel);
        return found == channels.end() ? nullptr : found->second->As<Key>();
    }
    template <typename Key>
    Key* FirstKey() const {
        for (const auto& [channel, key] : channels) {
            if (Key* found = key->template As<Key>()) return found;
        }
        return nullptr;
    }

    void Trace(Tracer& tracer) const override;

    float frame = 0;
    float length = 0;
    bool stretch = false;   // it lasts until the next keyframe, whatever its length
    bool disabled = false;  // only stored
    std::map<int, CTrackKeyBase*> channels;

private:
    void RefreshStamp() override;
};

class CKeyFrameStore final : public CSequenceBaseClass {
public:
    CKeyFrameStore();

    // At its place in the order. False when there is one at that frame already.
    bool AddKeyframe(Keyframe& keyframe);
    int GetKeyframeCount() const { return static_cast<int>(keyframes.size()); }

    // The first position that the keyframe does not cover; a last one that is stretched ends at `open_end`.
    float GetKeyframeEnd(int index, float open_end) const;

    // The index of the one that covers the position, or -1. The very end of the sequence belongs to a last
    // keyframe that ends there.
    int FindKeyframeAt(float position, float sequence_length) const;

    void Trace(Tracer& tracer) const override { tracer.mark_all(keyframes); }

    std::vector<Keyframe*> keyframes;  // by rising frame, unless a script has disordered them

private:
    void RefreshStamp() override;
};

// The keyframe of a track that covers some position, with its first key. False when it lacks either.
template <typename Key>
struct ActiveKey {
    explicit operator bool() const { return key != nullptr; }
    const Key* operator->() const { return key; }

    // In frames since its start. A position outside counts as the nearer end.
    float TimeAt(float position) const { return std::min(std::max(position, start), end) - start; }

    const Keyframe* keyframe = nullptr;
    const Key* key = nullptr;
    float start = 0, end = 0;
};

template <typename Key>
ActiveKey<Key> KeyframeStore_FindKey(const CKeyFrameStore* store, float position, float sequence_length) {
    const int index = store ? store->FindKeyframeAt(position, sequence_length) : -1;
    if (index < 0) return {};
    const Keyframe* keyframe = store->keyframes[index];
    return {keyframe, keyframe->FirstKey<Key>(), keyframe->frame,
            store->GetKeyframeEnd(index, sequence_length)};
}

}  // namespace skl
