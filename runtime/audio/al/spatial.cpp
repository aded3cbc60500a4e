// How a source sounds from where the listener is: distance, cone, doppler shift and panning.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "runtime/audio/al/mixer.h"

namespace skl::al {
namespace {

constexpr float kSpeedOfSound = 343.3f;

// A vector of length 0 stays as it is.
Vector3 normalised(Vector3 v) {
    const float size = Vector_Length(v);
    return size > 0 ? v / size : v;
}

// With x to the listener's right, y up and z behind.
struct ListenerView {
    Vector3 position;
    Vector3 velocity;
    Vector3 direction;
    Vector3 listener_velocity;
};

ListenerView view_of(const ALsource& source, const Listener& listener) {
    if (source.relative) return {source.position, source.velocity, source.direction, {}};
    const Vector3 ahead = normalised(listener.at);
    const Vector3 up = normalised(listener.up);
    const Vector3 right = normalised(Vector_Cross(ahead, up));
    const auto turned = [&](Vector3 v) {
        return Vector3{Vector_Dot(v, right), Vector_Dot(v, up), -Vector_Dot(v, ahead)};
    };
    return {turned(source.position - listener.position), turned(source.velocity), turned(source.direction),
            turned(listener.velocity)};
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

float cone_gain(const ALsource& source, Vector3 to_listener, Vector3 direction) {
    const double cosine = std::clamp(Vector_Dot(to_listener, normalised(direction)), -1.0f, 1.0f);
    const auto angle = static_cast<float>(std::acos(cosine) * 180 / std::numbers::pi);
    if (angle > source.cone_outer_angle) return source.cone_outer_gain;
    if (!(angle > source.cone_inner_angle)) return 1;
    return 1 + (source.cone_outer_gain - 1) * (angle - source.cone_inner_angle) /
                   (source.cone_outer_angle - source.cone_inner_angle);
}

float doppler_ratio(float factor, Vector3 to_listener, const ListenerView& view) {
    if (factor == 0) return 1;
    const float limit = kSpeedOfSound / factor;
    const auto closing = [&](Vector3 velocity) {
        const float speed = Vector_Dot(to_listener, velocity);
        return kSpeedOfSound - factor * (speed >= limit ? limit - 1 : speed <= -limit ? 1 - limit : speed);
    };
    return closing(view.listener_velocity) / closing(view.velocity);
}

// Positions come from scripts. One NaN in the mix would stay in every effect's memory for good.
float finite_or(float value, float fallback) { return std::isfinite(value) ? value : fallback; }

}  // namespace

SourceParams ZVOpenAL_CalcSourceParams(const ALsource& source, const ALCcontext_struct& context) {
    const ListenerView view = view_of(source, context.listener);
    const Vector3 to_listener = normalised(Vector3{} - view.position);
    const float distance = Vector_Length(view.position);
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
