// The text is a run of names, each followed by lines of "key: values". A name after a blank line begins a
// page, and any other a region of that page.
#include "runtime/skeletons/rig/atlas.h"

#include <charconv>

#include "runtime/base/bytes.h"
#include "runtime/base/split.h"
#include "runtime/base/text.h"

namespace skl::rig {
namespace {

void read_numbers(std::string_view values, std::initializer_list<int*> fields) {
    for (int* field : fields) {
        const std::string_view word = trimmed(take_field(values, ","));
        const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), *field);
        if (error != std::errc() || end != word.data() + word.size())
            throw ReadError("the atlas has \"" + std::string(word) + "\" in place of a whole number");
    }
}

void read_property(AtlasPage& page, std::string_view key, std::string_view values) {
    if (key == "size") read_numbers(values, {&page.width, &page.height});
    if (key == "pma") page.premultiplied = values == "true";
}

void read_property(AtlasRegion& region, std::string_view key, std::string_view values) {
    if (key == "bounds") {
        read_numbers(values, {&region.x, &region.y, &region.width, &region.height});
    } else if (key == "xy") {
        read_numbers(values, {&region.x, &region.y});
    } else if (key == "size") {
        read_numbers(values, {&region.width, &region.height});
    } else if (key == "offsets") {
        read_numbers(values,
                     {&region.trimmed_left, &region.trimmed_bottom, &region.full_width, &region.full_height});
    } else if (key == "offset") {
        read_numbers(values, {&region.trimmed_left, &region.trimmed_bottom});
    } else if (key == "orig") {
        read_numbers(values, {&region.full_width, &region.full_height});
    } else if (key == "rotate" && values != "false") {
        read_numbers(values == "true" ? "90" : values, {&region.degrees});
    }
}

void complete(AtlasRegion& region) {
    if (region.full_width == 0 && region.full_height == 0) {
        region.full_width = region.width;
        region.full_height = region.height;
    }
    if (std::min({region.width, region.height, region.full_width, region.full_height}) < 0)
        throw ReadError("the atlas region " + region.name + " has a negative size");
    if (region.degrees < 0 || region.degrees >= 360 || region.degrees % 90 != 0)
        throw ReadError("the atlas region " + region.name + " is not turned by quarter turns");
}

}  // namespace

Point AtlasRegion::on_page(Point pixel) const {
    const Point size{static_cast<float>(width), static_cast<float>(height)};
    const float trimmed_top = static_cast<float>(full_height) - size.y - static_cast<float>(trimmed_bottom);
    const Point inside = pixel - Point{static_cast<float>(trimmed_left), trimmed_top};
    const Point corner{static_cast<float>(x), static_cast<float>(y)};
    switch (degrees) {
        case 90: return corner + Point{inside.y, size.x - inside.x};
        case 180: return corner + size - inside;
        case 270: return corner + Point{size.y - inside.y, inside.x};
        default: return corner + inside;
    }
}

Atlas Atlas_Read(std::string_view text) {
    enum { kBetweenPages, kInPage, kInRegion } place = kBetweenPages;
    Atlas atlas;
    while (!text.empty()) {
        std::string_view line = trimmed(take_field(text, "\n"));
        if (line.empty()) {
            place = kBetweenPages;
        } else if (line.find(':') != line.npos) {
            const std::string_view key = trimmed(take_field(line, ":"));
            if (place == kInPage) read_property(atlas.pages.back(), key, trimmed(line));
            if (place == kInRegion) read_property(atlas.regions.back(), key, trimmed(line));
        } else if (place == kBetweenPages) {
            atlas.pages.push_back({std::string(line)});
            place = kInPage;
        } else {
            atlas.regions.push_back({std::string(line), static_cast<int>(atlas.pages.size()) - 1});
            place = kInRegion;
        }
    }
    for (AtlasRegion& region : atlas.regions) complete(region);
    return atlas;
}

}  // namespace skl::rig
