#include "tools/pack/assets/preview.h"

#include <algorithm>
#include <iostream>

#include "runtime/base/text.h"
#include "tools/pack/assets/room_picture.h"

namespace pack {
namespace {

constexpr int kGap = 6;
constexpr int kStripWidth = 4 * kViewSize.x;
constexpr int kPictureWidth = kStripWidth + kGap;
constexpr int kPictureHeight = 1200;  // a longer sheet continues in another file
constexpr char kPaper = '<';
constexpr char kInk = '9';
constexpr char kMaskColour = 'o';

void fill(Canvas& canvas, const Box& box, Colour colour) {
    canvas.reserve(box);
    box.each([&](int x, int y) { canvas.set(x, y, colour); });
}

// Lays pictures out like words on pages.
class Sheet {
public:
    Sheet(Palette& palette, std::filesystem::path stem) : palette_(palette), stem_(std::move(stem)) {}

    void add(const Canvas& picture) {
        const Box& area = picture.area();
        if (line_.x > 0 && line_.x + area.w > kPictureWidth) line_ = {0, line_.bottom() + kGap, 0, 0};
        if (line_.x == 0 && line_.y > 0 && line_.y + area.h > kPictureHeight) finish();
        overlay(page_, picture, {line_.x - area.x, line_.y - area.y});
        line_.x += area.w + kGap;
        line_.h = std::max(line_.h, area.h);
    }

    void finish() {
        if (page_.area().empty()) return;
        page_.area().each([&](int x, int y) {
            page_.set(x, y, page_.has(x, y) ? palette_.blend(page_.at(x, y), kPaper) : kPaper);
        });
        const std::string file = stem_.string() + (++pages_ > 1 ? "-" + std::to_string(pages_) : "") + ".png";
        write_file(file, skl::as_text(palette_.png(page_)));
        std::cout << file << "\n";
        page_ = {};
        line_ = {};
    }

private:
    Palette& palette_;
    std::filesystem::path stem_;
    Canvas page_;
    Box line_;
    int pages_ = 0;
};

void add_label(Canvas& cell, const std::string& label, const std::string& font, Point above) {
    overlay(cell, lit(lettering(label, font, 10, {above.x, above.y - 3}), {kInk}, {}));
}

// The first frame also shows the name, the corners of the mask and the origin.
void add_sprite(Sheet& sheet, const DrawnSprite& sprite, const std::string& font) {
    const int zoom = std::max(sprite.frame.w, sprite.frame.h) > 200 ? 1 : 3;
    const auto zoomed = [zoom](const Box& b) { return Box{b.x * zoom, b.y * zoom, b.w * zoom, b.h * zoom}; };
    const Box frame = zoomed(sprite.frame);
    const Box mask = zoomed(sprite.mask);
    for (size_t i = 0; i < sprite.frames.size(); ++i) {
        Canvas cell;
        cell.reserve(frame);
        overlay(cell, transformed(sprite.frames[i], {1.0 * zoom, 1.0 * zoom}, 0));
        add_label(cell, i == 0 ? sprite.name : std::to_string(i), font, {frame.x, frame.y});
        if (i == 0) {
            for (const int x : {mask.x, mask.right() - 2}) {
                for (const int y : {mask.y, mask.bottom() - 2}) fill(cell, {x, y, 2, 2}, kMaskColour);
            }
            fill(cell, {-3, 0, 7, 1}, kInk);
        }
        sheet.add(cell);
    }
}

// In strips, or in columns when it is narrow and tall.
void add_whole_room(Sheet& sheet, const Canvas& picture) {
    const Box& area = picture.area();
    const Point piece{std::min(kStripWidth, area.w), std::min(kPictureHeight, area.h)};
    for (int x = 0; x < area.w; x += piece.x) {
        for (int y = 0; y < area.h; y += piece.y)
            sheet.add(picture.cropped(area.intersected({x, y, piece.x, piece.y})));
    }
}

void add_screen(Sheet& sheet, const Canvas& picture, const std::string& font) {
    constexpr int kZoom = 2;
    const Box& view = picture.area();
    Canvas cell = transformed(picture, {kZoom, kZoom}, 0);
    add_label(cell, skl::format("%d,%d", view.x, view.y), font, {view.x * kZoom, view.y * kZoom});
    sheet.add(cell);
}

void write_room(const GameAssets& assets, const DrawnRoom& room, const std::filesystem::path& folder,
                const std::string& font) {
    Palette palette = assets.painter.palette();
    const RoomRecord& record = room.record;
    Sheet whole(palette, folder / record.name);
    add_whole_room(whole, room_picture(assets, room, {0, 0, record.width, record.height}, palette));
    whole.finish();

    if (record.width == kViewSize.x && record.height == kViewSize.y) return;
    Sheet screens(palette, folder / (record.name + "_screens"));
    for (const Box& view : room_screens(assets, room))
        add_screen(screens, room_picture(assets, room, view, palette), font);
    screens.finish();
}

}  // namespace

void write_previews(const GameAssets& assets, const std::filesystem::path& folder) {
    const Node* font_file = assets.content.files.find("display");
    if (!font_file) throw ContentError("the previews need the font file 'display'");
    const std::string font = Statement(*font_file).word(2);

    Palette palette = assets.painter.palette();
    std::map<std::string, Sheet> sheets;
    for (const int index : assets.chosen_sprites) {
        const DrawnSprite& sprite = assets.sprites.at(index);
        const std::string stem = std::filesystem::path(sprite.node->file).stem();
        add_sprite(sheets.try_emplace(stem, palette, folder / stem).first->second, sprite, font);
    }
    for (auto& [stem, sheet] : sheets) sheet.finish();
    for (const DrawnRoom& room : assets.rooms) {
        if (room.node) write_room(assets, room, folder, font);
    }
}

}  // namespace pack
