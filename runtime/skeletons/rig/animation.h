// Animations: keys for the numbers, attachments, draw order and events of a rig. Times are in seconds, and
// keys are in their order.
#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "runtime/skeletons/rig/attachment.h"

namespace skl::rig {

// One number through time.
class Curve {
public:
    // The way from a key to the next. The handles of a Bezier curve are points of time and value.
    struct Easing {
        enum { kLinear, kStepped, kBezier } kind = kLinear;
        Point leaving{}, arriving{};
    };

    // `easing` leads to this key from the one before.
    void add_key(float time, float value, const Easing& easing);

    // Nothing before the first key.
    std::optional<float> at(float time) const;

private:
    static constexpr int kLinear = -1, kStepped = -2;
    static constexpr int kBezierSteps = 32;

    struct Key {
        float time;
        float value;
        int bend = kLinear;  // or an index into bends_
    };

    std::vector<Key> keys_;
    std::vector<std::array<float, kBezierSteps + 1>> bends_;  // sampled at even times
};

// The last of the keys that is not later than `time`, or null.
template <typename Key>
const Key* key_at(const std::vector<Key>& keys, float time) {
    const auto later = std::ranges::upper_bound(keys, time, {}, &Key::time);
    return later == keys.begin() ? nullptr : &later[-1];
}

// How a key's value stands to that of the setup pose. A switch is not blended.
enum class Relation { Absolute, Offset, Angle, Factor, Switch };

// What can be animated of a constraint. Each kind uses some.
struct ConstraintValues {
    float mix_rotate = 1, mix_x = 1, mix_y = 1, mix_scale_x = 1, mix_scale_y = 1, mix_shear_y = 1;
    float softness = 0, bend_positive = 1, compress = 0, stretch = 0;
    float position = 0, spacing = 0;
};

// Animates one field of a bone, a slot or a constraint.
template <typename Values>
struct Timeline {
    int target;
    float Values::*field;
    Relation relation;
    Curve curve{};
};

struct DeformTimeline {
    int target;                                // a slot
    const Attachment* field;                   // while it shows this
    Curve curve{};                             // of positions in `shapes`
    std::vector<std::vector<Point>> shapes{};  // an offset for each point, or none
};

struct AttachmentTimeline {
    struct Key {
        float time;
        std::string name;  // empty for none
    };

    int slot;
    std::vector<Key> keys{};
};

struct DrawOrderKey {
    float time;
    std::vector<int> slots;
};

struct Event {
    std::string name{};
    int integer = 0;
    float real = 0;
    std::string text{};
    float time = 0;
};

struct Animation {
    bool has_timelines() const {
        return !(bones.empty() && tints.empty() && constraints.empty() && deforms.empty() &&
                 attachments.empty() && draw_orders.empty() && events.empty());
    }

    std::string name{};
    float duration = 0;

    // These four are sorted by target.
    std::vector<Timeline<Transform>> bones{};
    std::vector<Timeline<Tint>> tints{};
    std::vector<Timeline<ConstraintValues>> constraints{};
    std::vector<DeformTimeline> deforms{};

    std::vector<AttachmentTimeline> attachments{};
    std::vector<DrawOrderKey> draw_orders{};
    std::vector<Event> events{};
};

}  // namespace skl::rig
