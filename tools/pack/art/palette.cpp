#include "tools/pack/art/palette.h"

#include <png.h>

#include <algorithm>
#include <charconv>
#include <limits>
#include <numeric>
#include <optional>
#include <sstream>

#include "runtime/base/text.h"

namespace pack {
namespace {

constexpr char kJoin = '+';

std::optional<Rgba> parse_rgba(const std::string& hex) {
    const std::string digits = hex.size() == 6 ? hex + "ff" : hex;
    uint32_t value = 0;
    const char* last = digits.data() + digits.size();
    if (digits.size() != 8 || std::from_chars(digits.data(), last, value, 16).ptr != last) return {};
    return Rgba{uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

Rgba rgba_at(const Statement& ramp, size_t i) {
    const std::optional<Rgba> rgba = parse_rgba(ramp.word(i));
    if (!rgba) ramp.fail("'" + ramp.word(i) + "' is not RRGGBB or RRGGBBAA");
    return *rgba;
}

// Without a colour map the pixels are RGBA.
skl::Bytes encode_png(const Box& area, const void* pixels, std::span<const Rgba> colour_map) {
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = area.w;
    image.height = area.h;
    image.format = colour_map.empty() ? PNG_FORMAT_RGBA : PNG_FORMAT_RGBA_COLORMAP;
    image.colormap_entries = colour_map.size();
    // Pixel art gains nothing from row filters, which are slow both ways.
    image.flags = PNG_IMAGE_FLAG_FAST;

    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    skl::Bytes file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, pixels, 0, colour_map.data())) {
        throw std::runtime_error(std::string("cannot encode a picture: ") + image.message);
    }
    file.resize(size);
    file.shrink_to_fit();
    return file;
}

}  // namespace

Palette::Palette(const Definitions& ramps) {
    for (const auto& [name, node] : ramps.all()) add_ramp(Statement(*node));
}

void Palette::add_ramp(const Statement& ramp) {
    Colours& steps = ramps_[ramp.word(1)];
    if (parse_rgba(ramp.word(2))) {
        for (size_t i = 2; i < ramp.size(); ++i) steps += add(rgba_at(ramp, i));
    } else {
        for (const char c : ramp.word(2)) {
            if (c <= 0 || c == kJoin || is_drawable(c)) ramp.fail(skl::format("'%c' is taken", c));
            rgba_[c] = rgba_at(ramp, 3 + steps.size());
            steps += c;
        }
    }
    ramp.check_used();
}

Colour Palette::add(Rgba rgba) {
    if (rgba_.size() > std::numeric_limits<Colour>::max()) throw ContentError("there are too many colours");
    rgba_.push_back(rgba);
    return static_cast<Colour>(rgba_.size() - 1);
}

Colour Palette::mixed(Rgba rgba) {
    const auto [entry, added] = mixed_.try_emplace(rgba);
    if (added) entry->second = add(rgba);
    return entry->second;
}

Colour Palette::blend(Colour over, Colour under) {
    constexpr int kOpaque = 255;
    const Rgba top = rgba_[over];
    if (top[3] == kOpaque || under == kClear) return over;
    Rgba mix = rgba_[under];
    for (int i = 0; i < 3; ++i) mix[i] = static_cast<uint8_t>(mix[i] + (top[i] - mix[i]) * top[3] / kOpaque);
    return mixed(mix);
}

Colours Palette::colours(const std::string& word, const Statement& user) const {
    const size_t join = word.find(kJoin);
    if (join == std::string::npos) return term(word, user);
    return term(word.substr(0, join), user) + colours(word.substr(join + 1), user);
}

Colours Palette::term(const std::string& word, const Statement& user) const {
    const size_t dot = word.find('.');
    if (const auto ramp = ramps_.find(word.substr(0, dot)); ramp != ramps_.end()) {
        if (dot == std::string::npos) return ramp->second;
        Colours steps;
        for (const char digit : word.substr(dot + 1)) {
            if (static_cast<size_t>(digit - '0') >= ramp->second.size())
                user.fail("no such step in '" + word + "'");
            steps += ramp->second[digit - '0'];
        }
        if (!steps.empty()) return steps;
    }
    if (looks_like_a_name(word.substr(0, dot))) user.fail("unknown ramp in '" + word + "'");
    const bool valid = std::ranges::all_of(word, [this](char c) { return is_drawable(c); });
    if (word.empty() || !valid) user.fail("unknown colour in '" + word + "'");
    return {word.begin(), word.end()};
}

// Every letter is a colour, so a misspelt name would pass for a fill; but fills keep to a ramp or two.
bool Palette::looks_like_a_name(const std::string& word) const {
    constexpr size_t kShortestName = 4;
    const auto is_letter = [](char c) { return c == '_' || (c >= 'a' && c <= 'z'); };
    if (word.size() < kShortestName || !std::ranges::all_of(word, is_letter)) return false;
    const Colours letters(word.begin(), word.end());
    const auto is_used = [&](const auto& ramp) {
        return ramp.second.find_first_of(letters) != Colours::npos;
    };
    return word.find('_') != std::string::npos || std::ranges::count_if(ramps_, is_used) > 2;
}

Colour Palette::colour(const std::string& word, const Statement& user) const {
    const Colours found = colours(word, user);
    if (found.size() != 1) user.fail("'" + word + "' is not one colour");
    return found[0];
}

Recolouring Palette::unchanged() const {
    Recolouring table(rgba_.size());
    std::iota(table.begin(), table.end(), Colour{0});
    return table;
}

Recolouring Palette::recolouring(const std::string& pairs, const Statement& user) const {
    Recolouring table = unchanged();
    std::istringstream list(pairs);
    for (std::string pair; std::getline(list, pair, ',');) {
        const size_t arrow = pair.find('>');
        if (arrow == std::string::npos) user.fail("'" + pair + "' is not from>to");
        const Colours from = colours(pair.substr(0, arrow), user);
        const Colours to = colours(pair.substr(arrow + 1), user);
        for (size_t i = 0; i < from.size(); ++i) table[from[i]] = to[i * to.size() / from.size()];
    }
    return table;
}

Recolouring Palette::lightening(int steps) const {
    Recolouring table = unchanged();
    for (const auto& [name, ramp] : ramps_) {
        const int last = static_cast<int>(ramp.size()) - 1;
        for (int i = 0; i <= last; ++i) table[ramp[i]] = ramp[std::clamp(i + steps, 0, last)];
    }
    return table;
}

skl::Bytes Palette::png(const Canvas& canvas) const {
    constexpr size_t kLargestMap = 256;
    std::vector<int> places(rgba_.size(), -1);
    std::vector<Rgba> colour_map;
    skl::Bytes indices;
    indices.reserve(canvas.pixels().size());
    for (const Colour colour : canvas.pixels()) {
        if (places[colour] < 0) {
            places[colour] = static_cast<int>(colour_map.size());
            colour_map.push_back(rgba_[colour]);
        }
        indices.push_back(static_cast<uint8_t>(places[colour]));
    }
    if (colour_map.size() <= kLargestMap) return encode_png(canvas.area(), indices.data(), colour_map);

    std::vector<Rgba> pixels(canvas.pixels().size());
    std::ranges::transform(canvas.pixels(), pixels.begin(), [this](Colour colour) { return rgba_[colour]; });
    return encode_png(canvas.area(), pixels.data(), {});
}

}  // namespace pack
