// How a source sounds from where the listener is: distance, cone, doppler shift and panning.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/audio/al/mixer.h"

namespace skl::al {
namespace {

constexpr float kSpeedOfSound = 343.3f;

float dot(Vector a, Vector b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
float length(Vector v) { return std::sqrt(dot(v, v)); }
Vector minus(Vector a, Vector b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Vector cross(Vector a, Vector b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

Vector normalised(Vector v) {
    const float size = length(v);
    return size > 0 ? Vector{v.x / size, v.y / size, v.z / size} : v;
}

// With x to the listener's right, y up and z behind.
struct ListenerView {
    Vector position;
    Vector velocity;
    Vector direction;
    Vector listener_velocity;
};

ListenerView view_of(const ALsource& source, const Listener& listener) {
    if (source.relative) return {source.position, source.velocity, source.direction, {}};
    const Vector ahead = normalised(listener.at);
    const Vector up = normalised(listener.up);
    const Vector right = normalised(cross(ahead, up));
    const auto turned = [&](Vector v) { return Vector{dot(v, right), dot(v, up), -dot(v, ahead)}; };
    return {turned(minus(source.position, listener.position)), turned(source.velocity),
            turned(source.direction), turned(listener.velocity)};
}

float power(float base, float exponent) {
    return static_cast<float>(std::pow(double{base}, double{exponent}));
}

struct Falloff {
    float reference;
    float maximum;
    float factor;

    float divisor(float distance) const { return reference + factor * (distance - reference); }
    float inverse(float distance) const {
        return reference > 0 && divisor(distance) > 0 ? reference / divisor(distance) : 1;
    }
    float linear(float distance) const {
        if (reference == maximum) return 1;
        return 1 - factor * (std::min(distance, maximum) - reference) / (maximum - reference);
    }
    float exponent(float distance) const {
        return distance > 0 && reference > 0 ? power(distance / reference, -factor) : 1;
    }
    // Brings a curve down to silence at the maximum distance.
    float faded(float distance, float curve) const {
        if (!(reference < maximum && reference > 0)) return 1;
        return power((maximum - distance) / (maximum - reference), distance / maximum) * curve;
    }
};

float attenuation(const ALsource& source, float distance) {
    const Falloff falloff{source.reference_distance, source.max_distance, source.rolloff_factor};
    const float clamped = std::min(std::max(distance, falloff.reference), falloff.maximum);
    const bool inverted = falloff.reference > falloff.maximum;
    switch (source.distance_model) {
        case AL_INVERSE_DISTANCE: return falloff.inverse(distance);
        case AL_LINEAR_DISTANCE: return falloff.linear(distance);
        case AL_EXPONENT_DISTANCE: return falloff.exponent(distance);
        case AL_INVERSE_DISTANCE_CLAMPED: return inverted ? 1 : falloff.inverse(clamped);
        case AL_LINEAR_DISTANCE_CLAMPED: return inverted ? 1 : falloff.linear(clamped);
        case AL_EXPONENT_DISTANCE_CLAMPED: return inverted ? 1 : falloff.exponent(clamped);
        case AL_INVERSE_DISTANCE_FADE: return falloff.faded(clamped, falloff.inverse(clamped));
        case AL_EXPONENT_DISTANCE_FADE: return falloff.faded(clamped, falloff.exponent(clamped));
        default: return 1;
    }
}

float cone_gain(const ALsource& source, Vector to_listener, Vector direction) {
    const double cosine = std::clamp(dot(to_listener, normalised(direction)), -1.0f, 1.0f);
    const auto angle = static_cast<float>(std::acos(cosine) * 180 / std::numbers::pi);
    if (angle > source.cone_outer_angle) return source.cone_outer_gain;
    if (!(angle > source.cone_inner_angle)) return 1;
    return 1 + (source.cone_outer_gain - 1) * (angle - source.cone_inner_angle) /
                   (source.cone_outer_angle - source.cone_inner_angle);
}

float doppler_ratio(float factor, Vector to_listener, const ListenerView& view) {
    if (factor == 0) return 1;
    const float limit = kSpeedOfSound / factor;
    const auto closing = [&](Vector velocity) {
        const float speed = dot(to_listener, velocity);
        return kSpeedOfSound - factor * (speed >= limit ? limit - 1 : speed <= -limit ? 1 - limit : speed);
    };
    return closing(view.listener_velocity) / closing(view.velocity);
}

// Positions come from scripts. One NaN in the mix would stay in every effect's memory for good.
float finite_or(float value, float fallback) { return std::isfinite(value) ? value : fallback; }

}  // namespace

SourceParams ZVOpenAL_CalcSourceParams(const ALsource& source, const ALCcontext_struct& context) {
    const ListenerView view = view_of(source, context.listener);
    const Vector to_listener = normalised(minus({}, view.position));
    const float distance = length(view.position);
    const float heard =
        attenuation(source, distance) * source.gain * cone_gain(source, to_listener, view.direction);
    const float level = std::max(std::min(heard, source.max_gain), source.min_gain) * context.listener.gain;

    // The nearer a source is inside its reference distance, the more evenly all speakers get it.
    const float radius = std::max(distance, source.reference_distance);
    const float right = radius > 0 ? view.position.x / radius : 0;
    const float ahead = radius > 0 ? -view.position.z / radius : 0;
    const float directed = std::sqrt(right * right + ahead * ahead);
    const Panning& panning = context.device.panning;
    const SpeakerGains& towards = panning.gains_towards(ahead, right);
    const int channels = context.device.format.channels;
    const float ambient = (1 - directed) / std::sqrt(static_cast<float>(channels));

    SourceParams params;
    for (int channel = 0; channel < channels; ++channel) {
        const Speaker speaker = panning.speaker_of(channel);
        const float share =
            source.non_positional || speaker == LFE ? 1 : directed * towards[speaker] + ambient;
        params.gains[channel] = finite_or(level * share, 0);
    }
    if (!source.non_positional)
        params.doppler_ratio = finite_or(doppler_ratio(source.doppler_factor, to_listener, view), 1);
    return params;
}

}  // namespace skl::al
