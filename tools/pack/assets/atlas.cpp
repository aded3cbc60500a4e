#include "tools/pack/assets/atlas.h"

#include <algorithm>
#include <numeric>

namespace pack {

void draw_with_border(Canvas& page, const Canvas& picture, const Box& box, Point at) {
    const Box padded = Box{at.x, at.y, box.w, box.h}.grown(1);
    page.reserve(padded);
    padded.each([&](int x, int y) {
        page.set(x, y,
                 picture.at(box.x + std::clamp(x - at.x, 0, box.w - 1),
                            box.y + std::clamp(y - at.y, 0, box.h - 1)));
    });
}

int Atlas::add(const Canvas& picture, const Box& frame) {
    const Box bounds = picture.bounds();
    return add(picture, frame, bounds.empty() ? Box{frame.x, frame.y, 1, 1} : bounds);
}

int Atlas::add(const Canvas& picture, const Box& frame, const Box& used) {
    Canvas cropped = picture.cropped(used);
    const auto [entry, added] = known_.try_emplace({used.w, cropped.pixels()}, pictures_.size());
    if (added) pictures_.push_back(std::move(cropped));
    entries_.push_back({entry->second, {frame.x - used.x, frame.y - used.y, frame.w, frame.h}});
    return static_cast<int>(entries_.size()) - 1;
}

// Shelves, filled with the tallest pictures first.
Textures Atlas::finish(const Palette& palette) const {
    std::vector<size_t> order(pictures_.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater{}, [this](size_t i) { return pictures_[i].area().h; });

    std::vector<Canvas> pages;
    std::vector<PageEntry> places(pictures_.size());
    Box shelf{kPageSide, kPageSide, 0, 0};
    for (const size_t i : order) {
        const Box& area = pictures_[i].area();
        if (shelf.x + area.w + 2 > kPageSide) shelf = {0, shelf.bottom(), 0, area.h + 2};
        if (shelf.bottom() > kPageSide) {
            pages.emplace_back();
            shelf.y = 0;
        }
        pages.back().reserve({0, 0, kPageSide, shelf.bottom()});
        draw_with_border(pages.back(), pictures_[i], area, {shelf.x + 1, shelf.y + 1});
        places[i] = {static_cast<int>(pages.size()) - 1, shelf.x + 1, shelf.y + 1, area.w, area.h};
        shelf.x += area.w + 2;
    }

    Textures textures;
    for (const Canvas& page : pages) textures.add_page({palette.png(page), page.area().w, page.area().h});
    for (const Entry& entry : entries_) {
        PageEntry placed = places[entry.picture];
        placed.offset_x = -entry.frame.x;
        placed.offset_y = -entry.frame.y;
        placed.frame_width = entry.frame.w;
        placed.frame_height = entry.frame.h;
        textures.add_entry(placed);
    }
    return textures;
}

}  // namespace pack
