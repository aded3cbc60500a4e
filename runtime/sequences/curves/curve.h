// Animation curves: named sets of channels, each of which maps a position from 0 to 1 to a value.
#pragma once

#include <string>
#include <vector>

#include "runtime/base/vector.h"
#include "runtime/sequences/base_class.h"

namespace skl {

// Any other number is linear.
enum class CurveType : int { Linear, CatmullRom, Bezier };

// After writing a field of any of these three, call its MarkChanged.
class CCurvePoint final : public CSequenceBaseClass {
public:
    CCurvePoint();

    float posx = 0, value = 0;
    // The handles of the segments that arrive and that leave, relative to the point.
    float bezierInX = 0, bezierInY = 0;
    float bezierOutX = 0, bezierOutY = 0;

    // In the order in which they are stored.
    static constexpr float CCurvePoint::*kFields[] = {&CCurvePoint::posx,       &CCurvePoint::value,
                                                      &CCurvePoint::bezierInX,  &CCurvePoint::bezierInY,
                                                      &CCurvePoint::bezierOutX, &CCurvePoint::bezierOutY};
};

class CAnimCurveChannel final : public CSequenceBaseClass {
public:
    CAnimCurveChannel();

    // The line through the points as a polygon. It is built again when a point has changed.
    const std::vector<Point>& GetSamples();
    // After a change of the type, the iterations or the list of points.
    void DropSamples();

    void Trace(Tracer& tracer) const override { tracer.mark_all(points); }

    std::string name;
    CurveType type = CurveType::Linear;
    int iterations = 16;  // samples between two points; a Bezier channel has twice as many
    std::vector<CCurvePoint*> points;

private:
    void RefreshStamp() override;
    bool HasChangedPoint() const;
    void Rebuild();

    std::vector<Point> samples_;
};

class CAnimCurve final : public CSequenceBaseClass {
public:
    CAnimCurve();

    void Trace(Tracer& tracer) const override { tracer.mark_all(channels); }
    void PreRelease() override;

    int index = -1;  // -1 for one that is embedded in a key, or destroyed
    std::string name;
    std::vector<CAnimCurveChannel*> channels;
    bool fromDataFile = false;

private:
    void RefreshStamp() override;
};

// The position is limited to 0..1. A channel with one sample gives its value, and one with none gives 0.
float AnimCurveChannel_Evaluate(CAnimCurveChannel& channel, float x);

// The table. A destroyed curve lives on for those that still refer to it.
CAnimCurve* AnimCurve_Create();
void AnimCurve_Destroy(CAnimCurve& curve);
void AnimCurve_FreeAll();
CAnimCurve* AnimCurve_Get(int index);
inline bool AnimCurve_Exists(int index) { return AnimCurve_Get(index) != nullptr; }
const char* AnimCurve_GetName(int index);         // null for none
int AnimCurve_FindByName(std::string_view name);  // -1 for none

}  // namespace skl
