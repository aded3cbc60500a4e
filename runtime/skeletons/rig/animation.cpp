#include "runtime/skeletons/rig/animation.h"

#include "runtime/base/numeric.h"

namespace skl::rig {

void Curve::add_key(float time, float value, const Easing& easing) {
    if (!keys_.empty() && easing.kind == Easing::kStepped) keys_.back().bend = kStepped;
    if (!keys_.empty() && easing.kind == Easing::kBezier) {
        Key& from = keys_.back();
        // With its handles between the keys, the curve has one value for each time.
        const float leaving = std::clamp(easing.leaving.x, from.time, time);
        const float arriving = std::clamp(easing.arriving.x, from.time, time);
        from.bend = static_cast<int>(bends_.size());
        auto& samples = bends_.emplace_back();
        for (int step = 1; step < kBezierSteps; ++step) {
            const float when = mixed(from.time, time, static_cast<float>(step) / kBezierSteps);
            const float along =
                bisect(0, 1, [&](float t) { return bezier(from.time, leaving, arriving, time, t) < when; });
            samples[step] = bezier(from.value, easing.leaving.y, easing.arriving.y, value, along);
        }
        samples.front() = from.value;
        samples.back() = value;
    }
    keys_.push_back({time, value});
}

std::optional<float> Curve::at(float time) const {
    const Key* key = key_at(keys_, time);
    if (!key) return std::nullopt;
    if (key == &keys_.back() || key->bend == kStepped) return key->value;

    const Key& next = key[1];
    const float progress = (time - key->time) / (next.time - key->time);
    if (key->bend == kLinear) return mixed(key->value, next.value, progress);
    const float position = progress * kBezierSteps;
    const int step = std::min(to_int(position), kBezierSteps - 1);
    const auto& samples = bends_[key->bend];
    return mixed(samples[step], samples[step + 1], position - static_cast<float>(step));
}

}  // namespace skl::rig
