#include "runtime/graphics/images/colour_quantiser.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "runtime/base/colour.h"

namespace skl {
namespace {

constexpr int kEntries = std::tuple_size_v<Palette>;
constexpr int kReserved = 3;  // black, white and the first sample, which never move
constexpr int kCycles = 100;
constexpr int kPixelsPerSample = 30;
constexpr int kRadiusScale = 64;
constexpr int kFirstRadius = 32 * kRadiusScale;
constexpr int kRadiusDecay = 30;
constexpr int kRateScale = 1024;
constexpr int kRateDecay = 39;
constexpr double kFrequencyGain = 1.0 / 1024;

using Channels = std::array<double, 3>;

Channels channels_of(uint32_t pixel) {
    return {1.0 * Colour_GetRed(pixel), 1.0 * Colour_GetGreen(pixel), 1.0 * Colour_GetBlue(pixel)};
}

double distance(const Channels& a, const Channels& b) {
    return std::fabs(a[0] - b[0]) + std::fabs(a[1] - b[1]) + std::fabs(a[2] - b[2]);
}

// A prime that does not divide the count, so that the samples spread over the whole image.
size_t sampling_step(size_t count) {
    for (const size_t prime : {499, 491, 487}) {
        if (count % prime != 0) return prime;
    }
    return 503;
}

class Network {
public:
    explicit Network(uint32_t first_sample) {
        entries_[1].colour = channels_of(kColourWhite);
        entries_[2].colour = channels_of(first_sample);
        for (int i = kReserved; i < kEntries; ++i)
            entries_[i].colour.fill((i - kReserved) * 255.0 / (kEntries - kReserved));
    }

    // Pulls the winning entry, and less so its neighbours, towards the colour.
    void learn(const Channels& colour, double rate, int radius) {
        const auto is_colour = [&](const Entry& entry) { return entry.colour == colour; };
        if (std::any_of(entries_.begin(), entries_.begin() + kReserved, is_colour)) return;
        const int winner = contest(colour);
        pull(winner, colour, rate);
        for (int k = 0; k + 1 < radius; ++k) {
            const double share = rate * (radius * radius - k * k) / (radius * radius);
            pull(winner + k + 1, colour, share);
            pull(winner - k - 1, colour, share);
        }
    }

    uint32_t colour(int index) const {
        const auto channel = [&](int i) {
            return std::clamp(to_int(entries_[index].colour[i] + 0.5), 0, 255);
        };
        return Colour_FromRGB(channel(0), channel(1), channel(2));
    }

private:
    struct Entry {
        Channels colour{};
        double frequency = 1.0 / kEntries;
        double bias = 0;  // favours the entries that are seldom the nearest
    };

    int contest(const Channels& colour) {
        int nearest = kReserved, winner = kReserved;
        double least = INFINITY, least_biased = INFINITY;
        for (int i = kReserved; i < kEntries; ++i) {
            Entry& entry = entries_[i];
            const double away = distance(entry.colour, colour);
            if (away < least) std::tie(least, nearest) = std::pair(away, i);
            if (away - entry.bias < least_biased)
                std::tie(least_biased, winner) = std::pair(away - entry.bias, i);
            entry.frequency -= kFrequencyGain * entry.frequency;
            entry.bias += entry.frequency;
        }
        entries_[nearest].frequency += kFrequencyGain;
        entries_[nearest].bias -= 1;
        return winner;
    }

    void pull(int index, const Channels& colour, double share) {
        if (index < kReserved || index >= kEntries) return;
        Channels& entry = entries_[index].colour;
        for (size_t i = 0; i < entry.size(); ++i) entry[i] -= (entry[i] - colour[i]) * share;
    }

    std::array<Entry, kEntries> entries_;
};

}  // namespace

ColourQuantiser::ColourQuantiser(std::span<const uint32_t> pixels) {
    const size_t samples = pixels.size() / kPixelsPerSample;
    const size_t cycle_length = std::max<size_t>(samples / kCycles, 1);
    const size_t step = sampling_step(pixels.size());
    Network network(pixels.empty() ? kColourBlack : pixels.front());
    int rate = kRateScale;
    int radius = kFirstRadius;
    for (size_t i = 0; i < samples; ++i) {
        network.learn(channels_of(pixels[i * step % pixels.size()]), 1.0 * rate / kRateScale,
                      radius / kRadiusScale);
        if ((i + 1) % cycle_length != 0) continue;
        rate -= rate / kRateDecay;
        radius -= radius / kRadiusDecay;
    }

    for (int i = 0; i < kEntries; ++i) palette_[i] = network.colour(i);
    std::stable_sort(palette_.begin(), palette_.end(),
                     [](uint32_t a, uint32_t b) { return Colour_GetGreen(a) < Colour_GetGreen(b); });
}

// Searches outward from the pixel's green, until the difference in green alone is too large.
uint8_t ColourQuantiser::index_of(uint32_t pixel) const {
    const int green = Colour_GetGreen(pixel);
    const auto start =
        std::partition_point(palette_.begin(), palette_.end(),
                             [=](uint32_t colour) { return Colour_GetGreen(colour) < green; }) -
        palette_.begin();
    const Channels wanted = channels_of(pixel);
    double least = INFINITY;
    uint8_t nearest = 0;
    for (const int direction : {1, -1}) {
        for (auto i = direction > 0 ? start : start - 1; i >= 0 && i < kEntries; i += direction) {
            if (std::abs(Colour_GetGreen(palette_[i]) - green) >= least) break;
            const double away = distance(channels_of(palette_[i]), wanted);
            if (away < least) std::tie(least, nearest) = std::pair(away, static_cast<uint8_t>(i));
        }
    }
    return nearest;
}

}  // namespace skl
