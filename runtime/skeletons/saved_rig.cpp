// What a saved game keeps of a rig. All of it goes by name, so that it fits a later version of the game.
#include "runtime/skeletons/instance_rig.h"
#include "runtime/skeletons/skeleton_rig.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/world/rooms/room.h"

namespace skl {
namespace {

// By which the skins know it; "" for one that a script has made.
std::string key_of(const rig::Attachment& attachment, int slot, const rig::RigData& data) {
    for (const rig::Skin& skin : data.skins) {
        const auto entries = skin.slots.find(slot);
        if (entries == skin.slots.end()) continue;
        for (const auto& [key, each] : entries->second) {
            if (each == &attachment) return key;
        }
    }
    return "";
}

}  // namespace

void SkeletonRig::Save(IBuffer& out) const {
    const SavedFieldWriter fields{out};
    fields(last_frame_, last_direction_, GetSkinName(), static_cast<int>(skeleton_.slots.size()));
    for (int slot = 0; slot < std::ssize(skeleton_.slots); ++slot) {
        const rig::Attachment* shown = skeleton_.slots[slot].attachment;
        fields(data().slots[slot].name, shown != nullptr, shown ? key_of(*shown, slot, data()) : "");
    }
    const std::vector<int> tracks = state_.tracks();
    fields(static_cast<int>(tracks.size()));
    for (const int track : tracks) {
        const rig::TrackEntry& entry = *state_.current(track);
        fields(track, entry.animation->name, entry.loop, entry.time, entry.just_placed);
    }
    fields(static_cast<int>(state_.mixes.size()));
    for (const auto& [pair, seconds] : state_.mixes) fields(pair.first->name, pair.second->name, seconds);
}

void SkeletonRig::Load(IBuffer& in) {
    const SavedFieldReader fields{in};
    float frame = 0;
    int direction = 0;
    std::string skin;
    fields(frame, direction, skin);
    if (rig::find_named(data().skins, skin)) SetSkin(skin);
    for (int count = in.ReadCount(); count > 0; --count) {
        std::string slot, key;
        bool shown = false;
        fields(slot, shown, key);
        if (skeleton_.skin) SetAttachment(slot, shown ? Name(key) : std::nullopt);
    }
    ClearTrack(0);
    for (int count = in.ReadCount(); count > 0; --count) {
        int track = 0;
        std::string animation;
        bool loop = false, just_placed = false;
        double time = 0;
        fields(track, animation, loop, time, just_placed);
        if (!rig::find_named(data().animations, animation) || track < 0) continue;
        SetTrackAnimation(animation, track, loop, nullptr);
        state_.current(track)->set_time(time);
        state_.current(track)->just_placed = just_placed;
    }
    for (int count = in.ReadCount(); count > 0; --count) {
        std::string from, to;
        float seconds = 0;
        fields(from, to, seconds);
        SetMix(from, to, seconds);
    }
    last_frame_ = frame;
    last_direction_ = direction;
    dirty_ = true;
}

void SkeletonRig_SerialiseRoom(IBuffer& out, const CRoom& room) {
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) {
            const auto rig = SkeletonRig::Of(instance);
            out.WriteFlag(rig != nullptr);
            if (rig) rig->Save(out);
        }
    }
}

void SkeletonRig_DeserialiseRoom(IBuffer& in, const CRoom& room) {
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) {
            if (!in.ReadFlag()) continue;
            // The sprite may have been one that a script had added.
            const auto rig = SkeletonRig::Of(instance);
            (rig ? rig : std::make_shared<SkeletonRig>(std::make_shared<rig::RigData>()))->Load(in);
        }
    }
}

}  // namespace skl
