// Reads an animation. Keys that hold several numbers become one timeline for each.
#include "runtime/skeletons/rig/reading.h"

namespace skl::rig {
namespace {

// The fields that one kind of key sets, in the order of their Bezier handles.
template <typename Values>
struct KeyKind {
    std::string_view name;
    std::vector<float Values::*> fields;
    Relation relation = Relation::Absolute;
};

const std::vector<KeyKind<Transform>> kBoneKeys = {
    {"rotate", {&Transform::rotation}, Relation::Angle},
    {"translate", {&Transform::x, &Transform::y}, Relation::Offset},
    {"translatex", {&Transform::x}, Relation::Offset},
    {"translatey", {&Transform::y}, Relation::Offset},
    {"scale", {&Transform::scale_x, &Transform::scale_y}, Relation::Factor},
    {"scalex", {&Transform::scale_x}, Relation::Factor},
    {"scaley", {&Transform::scale_y}, Relation::Factor},
    {"shear", {&Transform::shear_x, &Transform::shear_y}, Relation::Offset},
    {"shearx", {&Transform::shear_x}, Relation::Offset},
    {"sheary", {&Transform::shear_y}, Relation::Offset},
};

const std::vector<KeyKind<Tint>> kTintKeys = {
    {"alpha", {&Tint::alpha}},
    {"rgb", {&Tint::red, &Tint::green, &Tint::blue}},
    {"rgba", {&Tint::red, &Tint::green, &Tint::blue, &Tint::alpha}},
    {"rgb2", {&Tint::red, &Tint::green, &Tint::blue, &Tint::dark_red, &Tint::dark_green, &Tint::dark_blue}},
    {"rgba2",
     {&Tint::red, &Tint::green, &Tint::blue, &Tint::alpha, &Tint::dark_red, &Tint::dark_green,
      &Tint::dark_blue}},
};

using Mixes = ConstraintValues;
const KeyKind<Mixes> kIkKeys{"", {&Mixes::mix_rotate, &Mixes::softness}};
const KeyKind<Mixes> kIkSwitches{
    "", {&Mixes::bend_positive, &Mixes::compress, &Mixes::stretch}, Relation::Switch};
const KeyKind<Mixes> kTransformKeys{"",
                                    {&Mixes::mix_rotate, &Mixes::mix_x, &Mixes::mix_y, &Mixes::mix_scale_x,
                                     &Mixes::mix_scale_y, &Mixes::mix_shear_y}};
const std::vector<KeyKind<Mixes>> kPathKeys = {
    {"position", {&Mixes::position}},
    {"spacing", {&Mixes::spacing}},
    {"mix", {&Mixes::mix_rotate, &Mixes::mix_x, &Mixes::mix_y}},
};

template <typename Values>
const KeyKind<Values>& kind_of(const std::vector<KeyKind<Values>>& kinds, const JsonNode& keys) {
    return kinds[require_named(kinds, keys.key(), "kind of timeline")];
}

Curve::Easing read_easing(const JsonNode& key, size_t channel) {
    const JsonNode curve = key["curve"];
    if (!curve) return {};
    if (curve.is_text()) return {curve.choice({"linear", "stepped"}, Curve::Easing::kLinear)};
    const std::vector<float> numbers = curve.numbers();
    if (numbers.size() < 4 * (channel + 1)) curve.fail("lacks handles");
    const float* handles = &numbers[4 * channel];
    return {Curve::Easing::kBezier, {handles[0], handles[1]}, {handles[2], handles[3]}};
}

// The slots that a key moves stand at their new places, and the others fill the gaps in their own order.
std::vector<int> read_draw_order(const RigData& rig, const JsonNode& moves) {
    std::vector<int> order(rig.slots.size(), kNone);
    std::vector<bool> moved(rig.slots.size());
    for (const JsonNode& move : moves.items()) {
        const int slot = require_named(rig.slots, move["slot"].text(), "slot");
        const auto place = static_cast<size_t>(int64_t{slot} + move["offset"].integer());
        if (place >= order.size() || order[place] != kNone || moved[slot]) moves.fail("is not an order");
        order[place] = slot;
        moved[slot] = true;
    }
    int unmoved = 0;
    for (int& slot : order) {
        if (slot != kNone) continue;
        while (moved[unmoved]) ++unmoved;
        slot = unmoved++;
    }
    return order;
}

std::vector<Point> read_shape(const JsonNode& key, const Attachment& attachment) {
    const std::vector<float> numbers = key["vertices"].numbers();
    if (numbers.empty()) return {};
    std::vector<Point> offsets(attachment.points.size());
    auto position = static_cast<size_t>(key["offset"].integer());
    for (const float number : numbers) {
        if (position / 2 >= offsets.size()) key.fail("deforms more vertices than there are");
        (position % 2 ? offsets[position / 2].y : offsets[position / 2].x) = number;
        ++position;
    }
    return offsets;
}

class AnimationReader {
public:
    AnimationReader(const RigData& rig, Animation& animation) : rig_(rig), animation_(animation) {}

    void read_bone(const JsonNode& node) {
        const int bone = require_named(rig_.bones, node.key(), "bone");
        for (const JsonNode& keys : node.members()) {
            const KeyKind<Transform>& kind = kind_of(kBoneKeys, keys);
            add_timelines(animation_.bones, bone, kind, keys, [&](const JsonNode& key, auto field) {
                const char* name = kind.fields.size() == 1 ? "value" : field == kind.fields[0] ? "x" : "y";
                return key[name].number(kind.relation == Relation::Factor ? 1 : 0);
            });
        }
    }

    void read_slot(const JsonNode& node) {
        const int slot = require_named(rig_.slots, node.key(), "slot");
        for (const JsonNode& keys : node.members()) {
            if (keys.key() == std::string_view("attachment")) {
                auto& changes = animation_.attachments.emplace_back(AttachmentTimeline{slot}).keys;
                for (const auto& [time, key] : timed(keys)) changes.push_back({time, key["name"].text()});
                continue;
            }
            const KeyKind<Tint>& kind = kind_of(kTintKeys, keys);
            add_timelines(animation_.tints, slot, kind, keys, [&](const JsonNode& key, auto field) {
                if (kind.fields.size() == 1) return key["value"].number();
                const JsonNode dark = key["dark"];
                return read_tint(key[dark ? "light" : "color"], &dark).*field;
            });
        }
    }

    void read_constraint(const JsonNode& node, size_t kind) {
        const int constraint = require_constraint(rig_, kind, node.key());
        const auto add = [&](const KeyKind<Mixes>& what, const JsonNode& keys) {
            add_timelines(animation_.constraints, constraint, what, keys,
                          [&](const JsonNode& key, auto field) {
                              return what.fields.size() == 1 ? key["value"].number()
                                                             : read_constraint_values(key, kind).*field;
                          });
        };
        if (kind == kIk) {
            add(kIkKeys, node);
            add(kIkSwitches, node);
        } else if (kind == kTransform) {
            add(kTransformKeys, node);
        } else {
            for (const JsonNode& keys : node.members()) add(kind_of(kPathKeys, keys), keys);
        }
    }

    // Later exporters put the keys one level deeper.
    void read_deforms(const JsonNode& node, bool nested) {
        const Skin& skin = rig_.skins[require_named(rig_.skins, node.key(), "skin")];
        for (const JsonNode& entries : node.members()) {
            const int slot = require_named(rig_.slots, entries.key(), "slot");
            for (const JsonNode& entry : entries.members()) {
                const Attachment* attachment = skin.find(slot, entry.key());
                if (!attachment) entry.fail("is no attachment to deform");
                add_deform(slot, *attachment, nested ? entry["deform"] : entry);
            }
        }
    }

    void read_draw_orders(const JsonNode& keys) {
        for (const auto& [time, key] : timed(keys))
            animation_.draw_orders.push_back({time, read_draw_order(rig_, key["offsets"])});
    }

    void read_events(const JsonNode& keys) {
        for (const auto& [time, key] : timed(keys)) {
            const Event& defaults = rig_.events[require_named(rig_.events, key["name"].text(), "event")];
            animation_.events.emplace_back(read_event(key, defaults)).time = time;
        }
    }

private:
    // Also makes the animation last until the last of them.
    std::vector<std::pair<float, JsonNode>> timed(const JsonNode& keys) {
        std::vector<std::pair<float, JsonNode>> all;
        for (const JsonNode& key : keys.items()) {
            const float time = key["time"].number();
            if (time < (all.empty() ? 0 : all.back().first)) keys.fail("has keys out of order");
            animation_.duration = std::max(animation_.duration, time);
            all.emplace_back(time, key);
        }
        return all;
    }

    template <typename Values, typename ReadValue>
    void add_timelines(std::vector<Timeline<Values>>& timelines, int target, const KeyKind<Values>& kind,
                       const JsonNode& keys, ReadValue value_of) {
        for (size_t channel = 0; channel < kind.fields.size(); ++channel) {
            Timeline<Values> timeline{target, kind.fields[channel], kind.relation};
            Curve::Easing easing{Curve::Easing::kStepped};
            for (const auto& [time, key] : timed(keys)) {
                timeline.curve.add_key(time, value_of(key, timeline.field), easing);
                if (kind.relation != Relation::Switch) easing = read_easing(key, channel);
            }
            timelines.push_back(std::move(timeline));
        }
    }

    void add_deform(int slot, const Attachment& attachment, const JsonNode& keys) {
        DeformTimeline timeline{slot, &attachment};
        Curve::Easing easing;
        for (const auto& [time, key] : timed(keys)) {
            const auto position = static_cast<float>(timeline.shapes.size());
            timeline.curve.add_key(time, position, easing);
            timeline.shapes.push_back(read_shape(key, attachment));
            // The handles' values are fractions of the way to the next shape.
            easing = read_easing(key, 0);
            easing.leaving.y += position;
            easing.arriving.y += position;
        }
        animation_.deforms.push_back(std::move(timeline));
    }

    const RigData& rig_;
    Animation& animation_;
};

template <typename Item>
void sort_by_target(std::vector<Item>& timelines) {
    std::ranges::stable_sort(timelines, {}, &Item::target);
}

}  // namespace

Animation read_animation(const RigData& rig, const JsonNode& node) {
    Animation animation{node.key()};
    AnimationReader reader(rig, animation);
    for (const JsonNode& bone : node["bones"].members()) reader.read_bone(bone);
    for (const JsonNode& slot : node["slots"].members()) reader.read_slot(slot);
    for (size_t kind = 0; kind < std::size(kConstraintKinds); ++kind) {
        for (const JsonNode& constraint : node[kConstraintKinds[kind]].members())
            reader.read_constraint(constraint, kind);
    }
    for (const JsonNode& skin : node["deform"].members()) reader.read_deforms(skin, false);
    for (const JsonNode& skin : node["attachments"].members()) reader.read_deforms(skin, true);
    reader.read_draw_orders(node["drawOrder"]);
    reader.read_events(node["events"]);

    sort_by_target(animation.bones);
    sort_by_target(animation.tints);
    sort_by_target(animation.constraints);
    sort_by_target(animation.deforms);
    return animation;
}

}  // namespace skl::rig
