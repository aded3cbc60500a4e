#include "tools/pack/assets/preview.h"

#include <algorithm>
#include <iostream>

#include "runtime/base/numeric.h"

namespace pack {
namespace {

constexpr int kPictureWidth = 1664;
constexpr int kPictureHeight = 1200;  // a longer sheet continues in another file
constexpr char kPaper = '<';
constexpr char kInk = '9';
constexpr char kMaskColour = 'o';
constexpr int kGap = 6;

void fill(Canvas& canvas, const Box& box, Colour colour) {
    canvas.reserve(box);
    box.each([&](int x, int y) { canvas.set(x, y, colour); });
}

// Lays pictures out like words on pages.
class Sheet {
public:
    Sheet(const Palette& palette, std::filesystem::path stem) : palette_(palette), stem_(std::move(stem)) {}

    void add(const Canvas& picture) {
        const Box& area = picture.area();
        if (line_.x > 0 && line_.x + area.w > kPictureWidth) line_ = {0, line_.bottom() + kGap, 0, 0};
        if (line_.x == 0 && line_.y > 0 && line_.y + area.h > kPictureHeight) finish();
        overlay(page_, picture, {line_.x - area.x, line_.y - area.y});
        line_.x += area.w + kGap;
        line_.h = std::max(line_.h, area.h);
    }

    void finish() {
        Canvas paper;
        fill(paper, page_.area(), kPaper);
        overlay(paper, page_);
        const std::string file = stem_.string() + (++pages_ > 1 ? "-" + std::to_string(pages_) : "") + ".png";
        write_file(file, skl::as_text(palette_.png(paper)));
        std::cout << file << "\n";
        page_ = {};
        line_ = {};
    }

private:
    const Palette& palette_;
    std::filesystem::path stem_;
    Canvas page_;
    Box line_;
    int pages_ = 0;
};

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
        const std::string label = i == 0 ? sprite.name : std::to_string(i);
        overlay(cell, lit(lettering(label, font, 10, {frame.x, frame.y - 3}), {kInk}, {}));
        if (i == 0) {
            for (const int x : {mask.x, mask.right() - 2}) {
                for (const int y : {mask.y, mask.bottom() - 2}) fill(cell, {x, y, 2, 2}, kMaskColour);
            }
            fill(cell, {-3, 0, 7, 1}, kInk);
        }
        sheet.add(cell);
    }
}

// Backdrops are shown where they lie before any scrolling.
void draw_backdrop(Canvas& canvas, const LayerRecord& layer, const BackgroundLayer& background,
                   const DrawnSprite& sprite) {
    const Box& frame = sprite.frame;
    canvas.area().each([&](int x, int y) {
        const Point inside{x - skl::to_int(layer.x), y - skl::to_int(layer.y)};
        const Colour colour =
            sprite.frames[0].at(frame.x + (background.htiled ? wrapped(inside.x, frame.w) : inside.x),
                                frame.y + (background.vtiled ? wrapped(inside.y, frame.h) : inside.y));
        if (colour != kClear) canvas.set(x, y, colour);
    });
}

Canvas room_picture(const GameAssets& assets, const DrawnRoom& room) {
    const Box area{0, 0, room.record.width, room.record.height};
    Canvas canvas;
    canvas.reserve(area);
    std::multimap<int, std::function<void()>, std::greater<>> by_depth;
    for (const PaintedLayer& layer : room.painted)
        by_depth.emplace(layer.depth, [&] { overlay(canvas, layer.picture); });
    for (const LayerRecord& layer : room.record.layers) {
        const auto* background = std::get_if<BackgroundLayer>(&layer.content);
        if (!background || background->sprite < 0) continue;
        by_depth.emplace(layer.depth, [&, background] {
            draw_backdrop(canvas, layer, *background, assets.sprites.all().at(background->sprite));
        });
    }
    for (const auto& [depth, draw] : by_depth) draw();
    for (const InstanceRecord& instance : room.record.instances) {
        const ObjectRecord& object = *assets.objects[instance.object];
        if (object.sprite < 0 || !object.visible) continue;
        const Canvas& frame = assets.sprites.all().at(object.sprite).frames[instance.image_index];
        overlay(canvas, transformed(frame, {instance.xscale, instance.yscale}, 0), {instance.x, instance.y});
    }
    return canvas.cropped(area);
}

}  // namespace

void write_previews(const GameAssets& assets, const std::filesystem::path& folder,
                    const std::string& filter) {
    const Palette& palette = assets.painter.palette();
    const auto wanted = [&](const Node& node, const std::string& name) {
        return (node.file + " " + name).find(filter) != std::string::npos;
    };
    const Node* font = assets.content.files.find("display");
    if (!font) throw ContentError("the previews need the font file 'display'");

    std::map<std::string, Sheet> sheets;
    for (const auto& [name, node] : assets.content.sprites.all()) {
        if (!wanted(*node, name)) continue;
        const std::string stem = std::filesystem::path(node->file).stem();
        Sheet& sheet = sheets.try_emplace(stem, palette, folder / stem).first->second;
        add_sprite(sheet, assets.sprites.all().at(assets.sprites.find(name)), Statement(*font).word(2));
    }
    for (const DrawnRoom& room : assets.rooms) {
        if (!room.node || !wanted(*room.node, room.record.name)) continue;
        const Canvas picture = room_picture(assets, room);
        const Box& area = picture.area();
        Sheet& sheet = sheets.try_emplace(room.record.name, palette, folder / room.record.name).first->second;
        for (int x = 0; x < area.w; x += kPictureWidth)
            sheet.add(picture.cropped({x, 0, std::min(kPictureWidth, area.w - x), area.h}));
    }
    for (auto& [stem, sheet] : sheets) sheet.finish();
}

}  // namespace pack
