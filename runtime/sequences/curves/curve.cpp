#include "runtime/sequences/curves/curve.h"

#include <algorithm>

#include "runtime/sequences/curves/sampling.h"
#include "runtime/sequences/properties/classes.h"
#include "runtime/sequences/rooted_table.h"
#include "runtime/sequences/search.h"

namespace skl {
namespace {

RootedTable<CAnimCurve> g_curves;

}  // namespace

CCurvePoint::CCurvePoint() : CSequenceBaseClass(SequenceObjectKind::kCurvePoint, kCurvePointClass) {}

CAnimCurveChannel::CAnimCurveChannel()
    : CSequenceBaseClass(SequenceObjectKind::kCurveChannel, kCurveChannelClass) {}

const std::vector<Point>& CAnimCurveChannel::GetSamples() {
    if (samples_.empty() || (BeginCheck() && HasChangedPoint())) {
        Rebuild();
        MarkChanged();
    }
    return samples_;
}

void CAnimCurveChannel::DropSamples() {
    samples_.clear();
    MarkChanged();
}

void CAnimCurveChannel::RefreshStamp() {
    if (HasChangedPoint()) Rebuild();
}

bool CAnimCurveChannel::HasChangedPoint() const {
    return std::ranges::any_of(points,
                               [&](CCurvePoint* point) { return point->IsChangedSince(changeStamp); });
}

void CAnimCurveChannel::Rebuild() {
    samples_ = AnimCurveChannel_BuildSamples(*this);
    for (CCurvePoint* point : points) RaiseStampFrom(*point);
}

CAnimCurve::CAnimCurve() : CSequenceBaseClass(SequenceObjectKind::kCurve, kCurveClass) {}

void CAnimCurve::PreRelease() { AnimCurve_Destroy(*this); }

void CAnimCurve::RefreshStamp() {
    for (CAnimCurveChannel* channel : channels) RaiseStampFrom(*channel);
}

float AnimCurveChannel_Evaluate(CAnimCurveChannel& channel, float x) {
    const std::vector<Point>& samples = channel.GetSamples();
    if (samples.size() < 2) return samples.empty() ? 0 : samples[0].y;
    x = std::min(1.0f, std::max(0.0f, x));
    const int left = last_index_where(samples.size() - 1, [&](int i) { return samples[i].x <= x; });
    const Point a = samples[left], b = samples[left + 1];
    return a.x == b.x ? a.y : (x - a.x) / (b.x - a.x) * (b.y - a.y) + a.y;
}

CAnimCurve* AnimCurve_Create() { return g_curves.create(); }
void AnimCurve_Destroy(CAnimCurve& curve) { g_curves.remove(curve); }
void AnimCurve_FreeAll() { g_curves.clear(); }
CAnimCurve* AnimCurve_Get(int index) { return g_curves.get(index); }
const char* AnimCurve_GetName(int index) { return g_curves.name_of(index); }
int AnimCurve_FindByName(std::string_view name) { return g_curves.find(name); }

}  // namespace skl
