// Speaker layouts and the constant-power panning table.
#include "runtime/audio/al/panning.h"

#include <cmath>
#include <numbers>

#include "runtime/base/numeric.h"

namespace skl::al {
namespace {

using std::numbers::pi;

constexpr int kQuadrant = 128;  // positions of the table
constexpr int kPositions = 4 * kQuadrant;
constexpr float kHalfPower = 0.707f;

struct PannedSpeaker {
    Speaker speaker;
    double degrees;  // to the right of straight ahead

    double radians() const { return degrees * pi / 180; }
};

struct Layout {
    std::vector<Speaker> channel_order;
    std::vector<PannedSpeaker> panned;  // by ascending angle
};

Layout layout_of(int channels) {
    switch (channels) {
        case 2: return {{FRONT_LEFT, FRONT_RIGHT}, {{FRONT_LEFT, -90}, {FRONT_RIGHT, 90}}};
        case 4:
            return {{FRONT_LEFT, FRONT_RIGHT, BACK_LEFT, BACK_RIGHT},
                    {{BACK_LEFT, -135}, {FRONT_LEFT, -45}, {FRONT_RIGHT, 45}, {BACK_RIGHT, 135}}};
        case 6:
            return {{FRONT_LEFT, FRONT_RIGHT, FRONT_CENTER, LFE, BACK_LEFT, BACK_RIGHT},
                    {{BACK_LEFT, -110},
                     {FRONT_LEFT, -30},
                     {FRONT_CENTER, 0},
                     {FRONT_RIGHT, 30},
                     {BACK_RIGHT, 110}}};
        case 7:
            return {{FRONT_LEFT, FRONT_RIGHT, FRONT_CENTER, LFE, BACK_CENTER, SIDE_LEFT, SIDE_RIGHT},
                    {{SIDE_LEFT, -90},
                     {FRONT_LEFT, -30},
                     {FRONT_CENTER, 0},
                     {FRONT_RIGHT, 30},
                     {SIDE_RIGHT, 90},
                     {BACK_CENTER, 180}}};
        case 8:
            return {
                {FRONT_LEFT, FRONT_RIGHT, FRONT_CENTER, LFE, BACK_LEFT, BACK_RIGHT, SIDE_LEFT, SIDE_RIGHT},
                {{BACK_LEFT, -150},
                 {SIDE_LEFT, -90},
                 {FRONT_LEFT, -30},
                 {FRONT_CENTER, 0},
                 {FRONT_RIGHT, 30},
                 {SIDE_RIGHT, 90},
                 {BACK_RIGHT, 150}}};
        default: return {std::vector(channels, FRONT_CENTER), {{FRONT_CENTER, 0}}};
    }
}

// Positions are spaced evenly along a diamond, not a circle, so that finding one needs no arc tangent.
double angle_of(int position) {
    constexpr double kQuadrantStarts[] = {0, pi / 2, -pi, -pi / 2};
    const double step = position % kQuadrant;
    return kQuadrantStarts[position / kQuadrant] + std::atan(step / (kQuadrant - step));
}

SpeakerGains gains_at(double angle, const std::vector<PannedSpeaker>& panned) {
    SpeakerGains gains{};
    if (panned.size() == 1) {
        gains[panned.front().speaker] = 1;
        return gains;
    }
    if (angle < panned.front().radians()) angle += 2 * pi;
    size_t from = 0;
    while (from + 1 < panned.size() && angle >= panned[from + 1].radians()) ++from;
    const size_t to = (from + 1) % panned.size();
    const double arc = panned[to].radians() - panned[from].radians() + (to == 0 ? 2 * pi : 0);
    const double share = pi / 2 * (angle - panned[from].radians()) / arc;
    gains[panned[from].speaker] = static_cast<float>(std::cos(share));
    gains[panned[to].speaker] = static_cast<float>(std::sin(share));
    return gains;
}

}  // namespace

Panning::Panning(int channels) {
    const Layout layout = layout_of(channels);
    channel_order_ = layout.channel_order;
    for (int position = 0; position < kPositions; ++position)
        table_.push_back(gains_at(angle_of(position), layout.panned));
}

const SpeakerGains& Panning::gains_towards(float ahead, float right) const {
    const float sum = std::fabs(ahead) + std::fabs(right);
    int position = sum > 0 ? to_int(kQuadrant * (std::fabs(right) / sum) + 0.5f) : 0;
    if (ahead < 0) position = 2 * kQuadrant - position;
    if (right < 0) position = kPositions - position;
    return table_[position % kPositions];
}

float Panning::coefficient(int source_channels, int source_channel, int output_channel) const {
    if (source_channels == 1) return 1;
    const float left = source_channel == 0;
    const float right = 1 - left;
    const float side = channel_order_.size() == 8 ? 0.5f : 0;
    switch (speaker_of(output_channel)) {
        case FRONT_LEFT:
        case BACK_LEFT: return left;
        case FRONT_RIGHT:
        case BACK_RIGHT: return right;
        case SIDE_LEFT: return side * left;
        case SIDE_RIGHT: return side * right;
        case FRONT_CENTER:
        case BACK_CENTER: return kHalfPower;
        default: return 0;
    }
}

}  // namespace skl::al
