#include "tools/pack/art/palette.h"

#include <png.h>

#include <algorithm>
#include <charconv>
#include <numeric>
#include <sstream>

#include "runtime/base/text.h"

namespace pack {
namespace {

Rgba parse_rgba(const std::string& hex, const Statement& user) {
    const std::string digits = hex.size() == 6 ? hex + "ff" : hex;
    uint32_t value = 0;
    const char* last = digits.data() + digits.size();
    if (digits.size() != 8 || std::from_chars(digits.data(), last, value, 16).ptr != last) {
        user.fail("'" + hex + "' is not RRGGBB or RRGGBBAA");
    }
    return {uint8_t(value >> 24), uint8_t(value >> 16), uint8_t(value >> 8), uint8_t(value)};
}

Recolouring unchanged() {
    Recolouring table;
    std::iota(table.begin(), table.end(), 0u);
    return table;
}

}  // namespace

Palette::Palette(const Definitions& ramps) {
    for (const auto& [name, node] : ramps.all()) {
        const Statement ramp(*node);
        const std::string& characters = ramps_[name] = ramp.word(2);
        for (size_t i = 0; i < characters.size(); ++i) {
            const char c = characters[i];
            if (c <= 0 || c == kClear || c == kErase || is_colour(c))
                ramp.fail(skl::format("'%c' is taken", c));
            rgba_[c] = parse_rgba(ramp.word(3 + i), ramp);
        }
    }
}

std::string Palette::colours(const std::string& word, const Statement& user) const {
    const size_t dot = word.find('.');
    if (const auto ramp = ramps_.find(word.substr(0, dot)); ramp != ramps_.end()) {
        if (dot == std::string::npos) return ramp->second;
        std::string steps;
        for (const char digit : word.substr(dot + 1)) {
            if (static_cast<size_t>(digit - '0') >= ramp->second.size())
                user.fail("no such step in '" + word + "'");
            steps += ramp->second[digit - '0'];
        }
        if (!steps.empty()) return steps;
    }
    const bool valid = std::ranges::all_of(word, [this](char c) { return is_drawable(c); });
    if (word.empty() || !valid) user.fail("unknown colour in '" + word + "'");
    return word;
}

char Palette::colour(const std::string& word, const Statement& user) const {
    const std::string found = colours(word, user);
    if (found.size() != 1) user.fail("'" + word + "' is not one colour");
    return found[0];
}

Recolouring Palette::recolouring(const std::string& pairs, const Statement& user) const {
    Recolouring table = unchanged();
    std::istringstream list(pairs);
    for (std::string pair; std::getline(list, pair, ',');) {
        const size_t arrow = pair.find('>');
        if (arrow == std::string::npos) user.fail("'" + pair + "' is not from>to");
        const std::string from = colours(pair.substr(0, arrow), user);
        const std::string to = colours(pair.substr(arrow + 1), user);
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
    png_image image{};
    image.version = PNG_IMAGE_VERSION;
    image.width = canvas.area().w;
    image.height = canvas.area().h;
    image.format = PNG_FORMAT_RGBA_COLORMAP;
    image.colormap_entries = rgba_.size();

    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    skl::Bytes file(size);
    if (!png_image_write_to_memory(&image, file.data(), &size, 0, canvas.pixels().data(), 0, rgba_.data())) {
        throw std::runtime_error(std::string("cannot encode a picture: ") + image.message);
    }
    file.resize(size);
    return file;
}

}  // namespace pack
