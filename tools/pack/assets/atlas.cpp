#include "tools/pack/assets/atlas.h"

#include <algorithm>
#include <bit>
#include <numeric>

#include "runtime/base/numeric.h"
#include "tools/pack/parallel.h"

namespace pack {
namespace {

struct Page {
    Box area;
    std::vector<std::pair<const Canvas*, Point>> pictures;
};

// Shelves on new pages, filled with the tallest pictures first. Gives the place of each picture.
std::vector<PageEntry> shelve(const std::vector<Canvas>& pictures, std::vector<Page>& pages) {
    std::vector<size_t> order(pictures.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater{}, [&](size_t i) { return pictures[i].area().h; });

    double pixels = 0;
    int widest = 0;
    for (const Canvas& picture : pictures) {
        const Box padded = picture.area().grown(1);
        pixels += padded.w * padded.h;
        widest = std::max(widest, padded.w);
    }
    const int width = page_width_for(pixels, widest);

    std::vector<PageEntry> places(pictures.size());
    Box shelf{width, Atlas::kPageSide, 0, 0};
    for (const size_t i : order) {
        const Box& area = pictures[i].area();
        if (shelf.x + area.w + 2 > width) shelf = {0, shelf.bottom(), 0, area.h + 2};
        if (shelf.bottom() > Atlas::kPageSide) {
            pages.emplace_back();
            shelf.y = 0;
        }
        pages.back().area = {0, 0, width, shelf.bottom()};
        pages.back().pictures.emplace_back(&pictures[i], Point{shelf.x + 1, shelf.y + 1});
        places[i] = {static_cast<int>(pages.size()) - 1, shelf.x + 1, shelf.y + 1, area.w, area.h};
        shelf.x += area.w + 2;
    }
    return places;
}

TexturePage encode(const Page& page, const Palette& palette) {
    Canvas canvas;
    canvas.reserve(page.area);
    for (const auto& [picture, at] : page.pictures) draw_with_border(canvas, *picture, picture->area(), at);
    return {palette.png(canvas), page.area.w, page.area.h};
}

}  // namespace

int page_width_for(double pixels, int widest) {
    const unsigned side = std::max(skl::ceil_to_int(std::sqrt(pixels)), widest);
    return std::min(static_cast<int>(std::bit_ceil(side)), Atlas::kPageSide);
}

void draw_with_border(Canvas& page, const Canvas& picture, const Box& box, Point at) {
    const Box padded = Box{at.x, at.y, box.w, box.h}.grown(1);
    page.reserve(padded);
    padded.each([&](int x, int y) {
        page.set(x, y,
                 picture.at(box.x + std::clamp(x - at.x, 0, box.w - 1),
                            box.y + std::clamp(y - at.y, 0, box.h - 1)));
    });
}

int Atlas::add(const std::string& section, const Canvas& picture, const Box& frame) {
    const Box bounds = picture.bounds();
    return add(section, picture, frame, bounds.empty() ? Box{frame.x, frame.y, 1, 1} : bounds);
}

int Atlas::add(const std::string& section, const Canvas& picture, const Box& frame, const Box& used) {
    auto& [pictures, known] = sections_[section];
    Canvas cropped = picture.cropped(used);
    const auto [entry, added] = known.try_emplace({used.w, cropped.pixels()}, pictures.size());
    if (added) pictures.push_back(std::move(cropped));
    entries_.push_back({section, entry->second, {frame.x - used.x, frame.y - used.y, frame.w, frame.h}});
    return static_cast<int>(entries_.size()) - 1;
}

Atlas::Packed Atlas::finish(const Palette& palette) const {
    Packed packed;
    std::vector<Page> pages;
    std::map<std::string, std::vector<PageEntry>> places;
    for (const auto& [name, section] : sections_) {
        const int first = static_cast<int>(pages.size());
        places[name] = shelve(section.pictures, pages);
        for (int page = first; page < std::ssize(pages); ++page) packed.pages[name].push_back(page);
    }

    packed.textures.pages.resize(pages.size());
    in_parallel(pages.size(), [&](size_t i) { packed.textures.pages[i] = encode(pages[i], palette); });
    for (const Entry& entry : entries_) {
        PageEntry placed = places[entry.section][entry.picture];
        placed.offset_x = -entry.frame.x;
        placed.offset_y = -entry.frame.y;
        placed.frame_width = entry.frame.w;
        placed.frame_height = entry.frame.h;
        packed.textures.add_entry(placed);
    }
    return packed;
}

}  // namespace pack
