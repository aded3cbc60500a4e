#include "runtime/skeletons/rig/blending.h"

#include "runtime/base/numeric.h"

namespace skl::rig {
namespace {

float& posed(Skeleton& skeleton, const Timeline<Transform>& line) {
    return skeleton.bones[line.target].local.*line.field;
}
float& posed(Skeleton& skeleton, const Timeline<Tint>& line) {
    return skeleton.slots[line.target].tint.*line.field;
}
float& posed(Skeleton& skeleton, const Timeline<ConstraintValues>& line) {
    return skeleton.constraints[line.target].*line.field;
}

float setup(const RigData& rig, const Timeline<Transform>& line) {
    return rig.bones[line.target].setup.*line.field;
}
float setup(const RigData& rig, const Timeline<Tint>& line) {
    return rig.slots[line.target].setup.*line.field;
}
float setup(const RigData& rig, const Timeline<ConstraintValues>& line) {
    return rig.constraints[line.target].setup.*line.field;
}

template <typename Values>
void reset(Skeleton& skeleton, const std::vector<Timeline<Values>>& lines) {
    for (const Timeline<Values>& line : lines) posed(skeleton, line) = setup(skeleton.data(), line);
}

template <typename Values>
void blend(Skeleton& skeleton, const Timeline<Values>& line, float keyed, float amount) {
    if (line.relation == Relation::Factor) keyed *= setup(skeleton.data(), line);
    if (line.relation == Relation::Offset || line.relation == Relation::Angle)
        keyed += setup(skeleton.data(), line);
    // A Bezier curve may overshoot.
    if constexpr (std::is_same_v<Values, Tint>) keyed = std::clamp(keyed, 0.0f, 1.0f);

    float& value = posed(skeleton, line);
    if (amount >= 1)
        value = keyed;
    else if (line.relation == Relation::Switch)
        value = amount >= 0.5f ? keyed : value;
    else
        value = line.relation == Relation::Angle ? mixed_angle(value, keyed, amount)
                                                 : mixed(value, keyed, amount);
}

void blend(Skeleton& skeleton, const DeformTimeline& line, float position, float amount) {
    Slot& slot = skeleton.slots[line.target];
    if (!slot.attachment || (slot.attachment != line.field && slot.attachment->deforms_like != line.field))
        return;
    const int last = static_cast<int>(line.shapes.size()) - 1;
    const int first = std::clamp(to_int(position), 0, last);
    const std::vector<Point>& from = line.shapes[first];
    const std::vector<Point>& to = line.shapes[std::min(first + 1, last)];
    slot.deform.resize(slot.attachment->points.size());
    for (size_t i = 0; i < slot.deform.size(); ++i) {
        const Point keyed = mixed(from.empty() ? Point{} : from[i], to.empty() ? Point{} : to[i],
                                  position - static_cast<float>(first));
        slot.deform[i] = mixed(slot.deform[i], keyed, amount);
    }
}

template <typename Line>
bool keys_the_same(const std::vector<Line>& lines, const Line& line, float time) {
    auto other = std::ranges::lower_bound(lines, line.target, {}, &Line::target);
    for (; other != lines.end() && other->target == line.target; ++other) {
        if (other->field == line.field && other->curve.at(time)) return true;
    }
    return false;
}

// How far to move the value towards an entry's key, so that the entry has its proper weight once the later
// ones have moved it in turn. Thus a value that two animations key does not sag between them.
template <typename Line>
float amount_for(const Line& line, std::vector<Line> Animation::*lines, float own_share,
                 std::span<const TrackEntry> later) {
    float weight = 1;     // of the entries up to the one looked at
    float unclaimed = 1;  // by later entries that key the same
    for (auto entry = later.rbegin(); entry != later.rend(); ++entry) {
        const float share = weight * entry->faded_in();
        if (keys_the_same(entry->animation->*lines, line, entry->animation_time())) unclaimed -= share;
        weight -= share;
    }
    return unclaimed > 0 ? own_share * weight / unclaimed : 0;
}

template <typename Line>
void apply(Skeleton& skeleton, std::span<const TrackEntry> track, std::vector<Line> Animation::*lines) {
    for (size_t i = 0; i < track.size(); ++i) {
        const float time = track[i].animation_time();
        const float share = i == 0 ? 1 : track[i].faded_in();
        const std::span later = track.subspan(i + 1);
        for (const Line& line : track[i].animation->*lines) {
            if (const std::optional<float> keyed = line.curve.at(time))
                blend(skeleton, line, *keyed, later.empty() ? share : amount_for(line, lines, share, later));
        }
    }
}

}  // namespace

void Blend_Reset(Skeleton& skeleton, const Animation& animation) {
    reset(skeleton, animation.bones);
    reset(skeleton, animation.tints);
    reset(skeleton, animation.constraints);
    for (const DeformTimeline& line : animation.deforms) skeleton.slots[line.target].deform.clear();
    for (const auto& [slot, keys] : animation.attachments)
        skeleton.slots[slot].show(skeleton.find_attachment(slot, skeleton.data().slots[slot].attachment));
    if (!animation.draw_orders.empty()) skeleton.reset_draw_order();
}

void Blend_ApplySwitches(Skeleton& skeleton, const TrackEntry& entry) {
    const float time = entry.animation_time();
    for (const auto& [slot, keys] : entry.animation->attachments) {
        if (const auto* key = key_at(keys, time))
            skeleton.slots[slot].show(skeleton.find_attachment(slot, key->name));
    }
    if (const DrawOrderKey* key = key_at(entry.animation->draw_orders, time))
        skeleton.draw_order = key->slots;
}

void Blend_ApplyNumbers(Skeleton& skeleton, std::span<const TrackEntry> track) {
    apply(skeleton, track, &Animation::bones);
    apply(skeleton, track, &Animation::tints);
    apply(skeleton, track, &Animation::constraints);
    apply(skeleton, track, &Animation::deforms);
}

}  // namespace skl::rig
