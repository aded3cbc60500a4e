#include "tools/pack/assets/room_picture.h"

#include <algorithm>

#include "game/objects/stages/parallax.h"
#include "runtime/base/numeric.h"

namespace pack {
namespace {

// Null for an instance without a sprite.
const DrawnSprite* sprite_of(const GameAssets& assets, const InstanceRecord& instance) {
    const int sprite = assets.objects[instance.object]->sprite;
    return sprite < 0 ? nullptr : &assets.sprites.at(sprite);
}

class Camera {
public:
    Camera(const GameAssets& assets, const DrawnRoom& room, const Box& view, Palette& palette)
        : assets_(assets), room_(room), view_(view), palette_(palette) {
        picture_.reserve(view);
    }

    Canvas shoot() {
        std::vector<const LayerRecord*> layers;
        for (const LayerRecord& layer : room_.record.layers) layers.push_back(&layer);
        std::ranges::stable_sort(layers, std::greater{}, &LayerRecord::depth);
        for (const LayerRecord* layer : layers) {
            if (const auto* background = std::get_if<BackgroundLayer>(&layer->content)) {
                draw_backdrop(*layer, *background);
            } else if (const auto* tiles = std::get_if<TilemapLayer>(&layer->content)) {
                view_.each([&](int x, int y) { paint(x, y, room_.tiles->at(*tiles, x, y)); });
            } else {
                draw_instances(*layer);
            }
        }
        return std::move(picture_);
    }

private:
    void paint(int x, int y, Colour colour) {
        if (colour != kClear && view_.contains(x, y))
            picture_.set(x, y, palette_.blend(colour, picture_.at(x, y)));
    }

    Point corner_of(const LayerRecord& layer) const {
        const auto is_parallax = [this](const InstanceRecord& instance) {
            return assets_.objects[instance.object]->name == "o_parallax";
        };
        Vector corner{layer.x, layer.y};
        for (const game::Distance& distance : game::kDistances) {
            if (layer.name != distance.layer || std::ranges::none_of(room_.record.instances, is_parallax))
                continue;
            corner.x += view_.x * (1 - distance.across);
            corner.y += view_.y * (1 - distance.upright);
        }
        return {skl::round_to_int(corner.x), skl::round_to_int(corner.y)};
    }

    void draw_backdrop(const LayerRecord& layer, const BackgroundLayer& background) {
        if (background.sprite < 0) {
            const Colour colour = palette_.mixed(std::bit_cast<Rgba>(background.colour));
            return view_.each([&](int x, int y) { paint(x, y, colour); });
        }
        const DrawnSprite& sprite = assets_.sprites.at(background.sprite);
        const Box& frame = sprite.frame;
        const Point corner = corner_of(layer);
        view_.each([&](int x, int y) {
            const Point inside{x - corner.x, y - corner.y};
            paint(x, y,
                  sprite.frames[0].at(frame.x + (background.htiled ? wrapped(inside.x, frame.w) : inside.x),
                                      frame.y + (background.vtiled ? wrapped(inside.y, frame.h) : inside.y)));
        });
    }

    void draw_instances(const LayerRecord& layer) {
        for (const InstanceRecord& instance : room_.record.instances) {
            if (instance.layer != layer.name || !assets_.objects[instance.object]->visible) continue;
            const DrawnSprite* sprite = sprite_of(assets_, instance);
            if (!sprite) continue;
            const Canvas frame =
                transformed(sprite->frames[instance.image_index], {instance.xscale, instance.yscale}, 0);
            frame.area().each([&](int x, int y) { paint(instance.x + x, instance.y + y, frame.at(x, y)); });
        }
    }

    const GameAssets& assets_;
    const DrawnRoom& room_;
    const Box view_;
    Palette& palette_;
    Canvas picture_;
};

// The heights at which something stands, or can be stood on, between two columns; the lowest first.
std::set<int, std::greater<>> levels(const GameAssets& assets, const RoomRecord& room, int left, int right) {
    std::set<int, std::greater<>> found;
    for (const InstanceRecord& instance : room.instances) {
        const DrawnSprite* sprite = sprite_of(assets, instance);
        if (!sprite) continue;
        const auto [from, to] =
            std::minmax({sprite->mask.x * instance.xscale, sprite->mask.right() * instance.xscale});
        if (instance.x + to > left && instance.x + from < right) found.insert(instance.y);
    }
    return found;
}

}  // namespace

Canvas room_picture(const GameAssets& assets, const DrawnRoom& room, const Box& view, Palette& palette) {
    return Camera(assets, room, view, palette).shoot();
}

std::vector<Box> room_screens(const GameAssets& assets, const DrawnRoom& room) {
    constexpr int kFloorOnScreen = 208;
    const RoomRecord& record = room.record;
    const bool one_storey = record.height < kViewSize.y * 3 / 2;
    std::vector<Box> screens;
    for (int column = 0; column < record.width; column += kViewSize.x) {
        Box screen{std::min(column, record.width - kViewSize.x), record.views[0].y, kViewSize.x, kViewSize.y};
        if (one_storey) {
            screens.push_back(screen);
            continue;
        }
        screen.y = record.height;
        for (const int level : levels(assets, record, screen.x, screen.right())) {
            if (level >= screen.y || screen.y == 0) continue;
            screen.y = std::clamp(level - kFloorOnScreen, 0, record.height - kViewSize.y);
            screens.push_back(screen);
        }
    }
    return screens;
}

}  // namespace pack
