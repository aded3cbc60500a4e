// What all skeletons of one rig share: the setup pose, the skins and the animations. Lists keep the order of
// the file, in which a bone's parent comes before it. The reader has checked every index.
#pragma once

#include <map>
#include <memory>
#include <set>
#include <variant>

#include "runtime/skeletons/rig/animation.h"

namespace skl::rig {

// Scripts see the numbers of these two.
enum class TransformMode { Normal, OnlyTranslation, NoRotationOrReflection, NoScale, NoScaleOrReflection };
enum class SlotBlend { Normal, Additive, Multiply, Screen };

struct BoneData {
    std::string name;
    int parent = kNone;
    float length = 0;
    TransformMode mode = TransformMode::Normal;  // what it inherits from its parent
    Transform setup{};
};

struct SlotData {
    std::string name;
    int bone = 0;
    std::string attachment{};  // empty for none
    SlotBlend blend = SlotBlend::Normal;
    bool has_dark = false;
    Tint setup{};
};

// Turns one bone, or bends two, so that the tip reaches for the target.
struct IkRule {
    bool uniform = false;  // stretching thickens the bone too
};

// Makes bones copy the target's transform.
struct TransformRule {
    Transform offset{};     // all of it is added, scales too
    bool local = false;     // between local values, not those in the rig
    bool relative = false;  // the target's are added to the bone's own
};

// Lines bones up along the path that the target slot shows.
struct PathRule {
    enum class Position { Fixed, Percent };
    enum class Spacing { Length, Fixed, Percent, Proportional };
    enum class Turning { Tangent, Chain, ChainScale };

    Position position = Position::Percent;
    Spacing spacing = Spacing::Length;
    Turning turning = Turning::Tangent;
    float rotation = 0;
};

struct ConstraintData {
    std::string name;
    int order = 0;
    bool needs_skin = false;  // it acts only under a skin that names it
    std::vector<int> bones{};
    int target = 0;
    std::variant<IkRule, TransformRule, PathRule> rule{};
    ConstraintValues setup{};
};

// Says which attachment a name stands for in a slot.
struct Skin {
    const Attachment* find(int slot, std::string_view key) const {
        const auto of_slot = slots.find(slot);
        if (of_slot == slots.end()) return nullptr;
        const auto found = of_slot->second.find(key);
        return found == of_slot->second.end() ? nullptr : found->second;
    }

    // Where both have an entry, the other's wins.
    void merge(const Skin& other) {
        for (const auto& [slot, entries] : other.slots) {
            for (const auto& [key, attachment] : entries) slots[slot][key] = attachment;
        }
        constraints.insert(other.constraints.begin(), other.constraints.end());
    }

    std::string name;
    std::map<int, std::map<std::string, const Attachment*, std::less<>>> slots{};
    std::set<int> constraints{};
};

template <typename Item>
const Item* find_named(const std::vector<Item>& items, std::string_view name) {
    const auto found = std::ranges::find(items, name, &Item::name);
    return found == items.end() ? nullptr : &*found;
}

template <typename Item>
int index_named(const std::vector<Item>& items, std::string_view name) {
    const Item* found = find_named(items, name);
    return found ? static_cast<int>(found - items.data()) : kNone;
}

struct RigData {
    std::vector<BoneData> bones;
    std::vector<SlotData> slots;
    std::vector<ConstraintData> constraints;  // in the order in which they act
    std::vector<Skin> skins;
    const Skin* default_skin = nullptr;  // fills the gaps of every other
    std::vector<Event> events;
    std::vector<Animation> animations;
    std::vector<std::unique_ptr<Attachment>> attachments;

    int revision = 0;  // whoever changes a bone's setup counts it up
};

// Throws ReadError. Any thread may call it.
std::shared_ptr<RigData> Rig_Read(std::string_view json, const Atlas& atlas);

}  // namespace skl::rig
