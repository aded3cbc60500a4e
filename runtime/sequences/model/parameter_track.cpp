#include "runtime/sequences/model/parameter_track.h"

#include <cmath>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/search.h"

namespace skl {
namespace {

// Where each row's byte lies in a packed colour.
constexpr int kColourRowShifts[] = {24, 0, 8, 16};

// A row beyond the curve's channels follows the last of them.
void append_curve(std::vector<Point>& samples, const CAnimCurve* curve, int row, float start, Point scale) {
    if (!curve) return g_DebugConsole.Output("Could not find anim curve.\n");
    if (curve->channels.empty()) return;
    CAnimCurveChannel& channel = *curve->channels[std::min<size_t>(row, curve->channels.size() - 1)];
    for (const auto [x, y] : channel.GetSamples()) samples.push_back({scale.x * x + start, scale.y * y});
}

}  // namespace

CSequenceParameterTrack::Row CSequenceParameterTrack::BuildRow(int row, float length) const {
    const float open_end = length + 1;
    const int count = keyframeStore->GetKeyframeCount();
    Row samples;
    for (int index = 0; index < count; ++index) {
        const Keyframe& keyframe = *keyframeStore->keyframes[index];
        const auto [key, constant, curve_scale] = GetRowKey(keyframe, row);
        if (!key) continue;
        const float end = keyframeStore->GetKeyframeEnd(index, open_end);
        float span = keyframe.stretch ? end - keyframe.frame : keyframe.length;
        if (!key->HasCurve()) {
            samples.push_back({keyframe.frame, constant});
            if (span > 1) samples.push_back({end, constant});
            continue;
        }
        const bool is_last = index == count - 1;
        if (keyframe.stretch && is_last && open_end <= 0) continue;
        if (!is_last && span <= 0) span = keyframe.length;
        append_curve(samples, key->GetCurve(), row, keyframe.frame, {std::trunc(span), curve_scale});
    }
    return samples;
}

std::optional<float> CSequenceParameterTrack::EvaluateRow(int row, float head, float length) {
    if (!enabled || keyframeStore->keyframes.empty()) return std::nullopt;
    if (!rows_[row] || rows_[row]->empty() || (BeginCheck() && keyframeStore->IsChangedSince(changeStamp))) {
        for (int i = 0; i < kMostRows; ++i) {
            if (i == row || rows_[i]) rows_[i] = BuildRow(i, length);
        }
        changeStamp = std::max(changeStamp, keyframeStore->changeStamp);
    }

    const Row& samples = *rows_[row];
    if (samples.empty()) return std::nullopt;
    if (head < samples.front().x) return samples.front().y;
    if (head > samples.back().x) return samples.back().y;
    const size_t left = last_index_where(samples.size(), [&](int i) { return !(head < samples[i].x); });
    if (interpolation == Interpolation::Step || left + 1 == samples.size()) return samples[left].y;
    const Point a = samples[left], b = samples[left + 1];
    const float t = b.x - a.x > 0 ? (head - a.x) / (b.x - a.x) : 0;
    return (1 - t) * a.y + t * b.y;
}

std::optional<float> CSequenceParameterTrack::IntegrateRow(int row, float from, float to) const {
    if (!enabled || !rows_[row] || rows_[row]->empty()) return std::nullopt;
    const Row& samples = *rows_[row];
    const auto overlap = [&](float low, float high) {
        return std::max(0.0f, std::min(to, high) - std::max(from, low));
    };
    float area = overlap(from, samples.front().x) * samples.front().y;
    for (size_t i = 0; i + 1 < samples.size(); ++i) {
        const Point a = samples[i], b = samples[i + 1];
        const float width = overlap(a.x, b.x);
        if (width == 0) continue;
        const float slope = interpolation == Interpolation::Step ? 0 : (b.y - a.y) / (b.x - a.x);
        area += slope * 0.5f * width * width + (a.y + slope * std::max(0.0f, from - a.x)) * width;
    }
    return std::max(0.0f, area + overlap(samples.back().x, to) * samples.back().y);
}

CSequenceRealTrack::CSequenceRealTrack() : CSequenceParameterTrack(TrackType::Real, kRealTrackClass) {}

// One key with a curve can serve all rows.
CSequenceParameterTrack::RowKey CSequenceRealTrack::GetRowKey(const Keyframe& keyframe, int row) const {
    if (const auto* own = keyframe.KeyOfChannel<CRealTrackKey>(row)) return {own, own->value};
    const auto* first = keyframe.FirstKey<CRealTrackKey>();
    return {first && first->HasCurve() ? first : nullptr};
}

CSequenceColorTrack::CSequenceColorTrack() : CSequenceParameterTrack(TrackType::Colour, kColourTrackClass) {}

CSequenceParameterTrack::RowKey CSequenceColorTrack::GetRowKey(const Keyframe& keyframe, int row) const {
    const auto* key = keyframe.KeyOfChannel<CColorTrackKey>(row);
    if (!key) key = keyframe.FirstKey<CColorTrackKey>();
    if (!key) return {};
    return {key, static_cast<float>(key->colour >> kColourRowShifts[row] & 0xFF) / 255, 1 / 255.0f};
}

std::optional<uint32_t> CSequenceColorTrack::Evaluate(float head, float length) {
    uint32_t colour = 0;
    for (int row = 0; row < kMostRows; ++row) {
        const std::optional<float> part = EvaluateRow(row, head, length);
        if (!part) return std::nullopt;
        colour |= std::min<uint32_t>(to_int(*part * 255), 255) << kColourRowShifts[row];
    }
    return colour;
}

}  // namespace skl
