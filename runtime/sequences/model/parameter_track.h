// The tracks whose keys are values to interpolate. Each channel's keys and curves are copied into a row of
// samples, which is built again when the keyframe store's stamp says so. Writing to a key moves no stamp.
#pragma once

#include <array>

#include "runtime/sequences/model/track.h"

namespace skl {

enum class Interpolation : int { Step, Linear };

class CSequenceParameterTrack : public CSequenceBaseTrack {
public:
    static constexpr int kMostRows = 4;

    // Nothing when the track is disabled or no key adds to the row. `length` is that of the sequence.
    std::optional<float> EvaluateRow(int row, float head, float length);

    // The area under a row that has been evaluated, and at least 0.
    std::optional<float> IntegrateRow(int row, float from, float to) const;

    Interpolation interpolation = Interpolation::Step;

protected:
    using CSequenceBaseTrack::CSequenceBaseTrack;

    struct RowKey {
        const CParameterTrackKey* key = nullptr;
        float constant = 0;
        float curve_scale = 1;
    };
    virtual RowKey GetRowKey(const Keyframe& keyframe, int row) const = 0;

private:
    using Row = std::vector<Point>;

    Row BuildRow(int row, float length) const;

    std::array<std::optional<Row>, kMostRows> rows_;
};

class CSequenceRealTrack final : public CSequenceParameterTrack {
public:
    CSequenceRealTrack();

private:
    RowKey GetRowKey(const Keyframe& keyframe, int row) const override;
};

// Its rows are alpha, red, green and blue, from 0 to 1. Its curves run from 0 to 255.
class CSequenceColorTrack final : public CSequenceParameterTrack {
public:
    CSequenceColorTrack();

    // Packed. A part outside the range, also below it, is 255.
    std::optional<uint32_t> Evaluate(float head, float length);

private:
    RowKey GetRowKey(const Keyframe& keyframe, int row) const override;
};

}  // namespace skl
