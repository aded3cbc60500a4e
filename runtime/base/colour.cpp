#include "runtime/base/colour.h"

namespace skl {
namespace {

uint32_t from_fractions(float red, float green, float blue) {
    const auto channel = [](float fraction) { return std::clamp(to_int(fraction * 255 + 0.5f), 0, 255); };
    return Colour_FromRGB(channel(red), channel(green), channel(blue));
}

}  // namespace

ColourHSV ColourHSV_Clamp(float hue, float saturation, float value) {
    const auto limited = [](float part) { return std::clamp(part, 0.0f, 255.0f); };
    return {limited(hue), limited(saturation), limited(value)};
}

ColourHSV Colour_ToHSV(uint32_t colour) {
    const float red = Colour_GetRed(colour) / 255.0f;
    const float green = Colour_GetGreen(colour) / 255.0f;
    const float blue = Colour_GetBlue(colour) / 255.0f;
    const float brightest = std::max({red, green, blue});
    const float range = brightest - std::min({red, green, blue});
    if (range == 0) return ColourHSV_Clamp(0, 0, brightest * 255);

    float degrees = red == brightest     ? (green - blue) * 60 / range
                    : green == brightest ? (blue - red) * 60 / range + 120
                                         : (red - green) * 60 / range + 240;
    if (degrees < 0) degrees += 360;
    return ColourHSV_Clamp(degrees * 255 / 360, range / brightest * 255, brightest * 255);
}

uint32_t Colour_FromHSV(ColourHSV hsv) {
    const float degrees = hsv.hue * 360 / 255;
    const float saturation = hsv.saturation / 255;
    const float value = hsv.value / 255;

    const float position = degrees == 360 ? 0 : degrees / 60;
    const int sector = to_int(position);
    const float fraction = position - sector;
    const float least = (1 - saturation) * value;
    const float falling = (1 - fraction * saturation) * value;
    const float rising = (1 - (1 - fraction) * saturation) * value;
    switch (sector) {
        case 0: return from_fractions(value, rising, least);
        case 1: return from_fractions(falling, value, least);
        case 2: return from_fractions(least, value, rising);
        case 3: return from_fractions(least, falling, value);
        case 4: return from_fractions(rising, least, value);
        default: return from_fractions(value, least, falling);
    }
}

uint32_t Colour_Merge(uint32_t from, uint32_t to, float amount) {
    const auto mixed = [=](int (*channel)(uint32_t)) {
        return round_to_int(channel(from) * (1 - amount) + channel(to) * amount);
    };
    return Colour_FromRGB(mixed(Colour_GetRed), mixed(Colour_GetGreen), mixed(Colour_GetBlue));
}

}  // namespace skl
