// The atlas of a rig: the images of its parts, trimmed and perhaps turned, packed onto pages.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/base/vector.h"

namespace skl::rig {

struct AtlasPage {
    std::string name;  // of its image file
    int width = 0, height = 0;
    bool premultiplied = false;
};

struct AtlasRegion {
    // A pixel position in the untrimmed image, from its top left, as one on the page.
    Point on_page(Point pixel) const;

    std::string name{};
    int page = 0;
    int x = 0, y = 0;
    int width = 0, height = 0;  // after trimming, before turning
    int trimmed_left = 0, trimmed_bottom = 0;
    int full_width = 0, full_height = 0;
    int degrees = 0;  // counter-clockwise, in quarter turns
};

struct Atlas {
    std::vector<AtlasPage> pages;
    std::vector<AtlasRegion> regions;
};

// Throws ReadError. Any thread may call it.
Atlas Atlas_Read(std::string_view text);

}  // namespace skl::rig
