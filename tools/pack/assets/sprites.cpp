#include "tools/pack/assets/sprites.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "tools/pack/assets/groups.h"

namespace pack {
namespace {

Box box_option(const Statement& statement, const std::string& key, const Box& fallback) {
    if (!statement.has(key)) return fallback;
    const std::vector<double> v = statement.numbers(statement.option(key), 4);
    return {skl::to_int(v[0]), skl::to_int(v[1]), skl::to_int(v[2]), skl::to_int(v[3])};
}

void draw_frames(const Content& content, Painter& painter, const Statement& block,
                 std::vector<Canvas>& frames, const Statement* borrower = nullptr) {
    for_each_child(block, [&](const Statement& statement) {
        if (statement.keyword() == "frame") {
            Canvas& frame = frames.emplace_back();
            if (statement.size() > 1) painter.put(frame, statement);
            painter.paint_children(frame, statement);
        } else if (statement.keyword() == "like") {
            const Node& model = content.sprites.at(statement.word(1), statement);
            if (borrower) borrower->fail("'" + borrower->word(1) + "' is itself like another sprite");
            Scope parameters;
            for (const auto& [key, value] : statement.options()) parameters[key] = statement.option(key);
            draw_frames(content, painter, Statement(model, parameters), frames, &statement);
        } else {
            statement.fail("a sprite consists of 'frame' and 'like'");
        }
    });
}

DrawnSprite draw_sprite(const Content& content, Painter& painter, const Node& node) {
    const Statement statement(node);
    DrawnSprite sprite{statement.word(1), &node, {}, {}, {}};
    draw_frames(content, painter, statement, sprite.frames);
    if (sprite.frames.empty()) sprite.frames.emplace_back();

    Box drawn;
    for (const Canvas& frame : sprite.frames) drawn = drawn.united(frame.bounds());
    sprite.mask = box_option(statement, "mask", box_option(statement, "canvas", drawn));
    sprite.frame = box_option(statement, "canvas", drawn.united(sprite.mask));
    if (sprite.mask.empty()) statement.fail("the mask is empty");
    if (sprite.frame.united(drawn) != sprite.frame) statement.fail("a frame reaches outside the canvas");
    if (sprite.frame.united(sprite.mask) != sprite.frame)
        statement.fail("the mask reaches outside the canvas");
    if (std::max(drawn.w, drawn.h) > Atlas::kLongestSide)
        statement.fail("the sprite is larger than a texture page");

    if (statement.flag("precise")) sprite.collision = DrawnSprite::kPrecise;
    if (statement.flag("precise_by_frame")) sprite.collision = DrawnSprite::kPreciseByFrame;
    sprite.speed = static_cast<float>(statement.number("speed", 60));
    statement.check_used();
    return sprite;
}

skl::Bytes mask_of(const DrawnSprite& sprite, std::span<const Canvas> frames) {
    return make_mask(sprite.frame.w, sprite.frame.h, [&](int x, int y) {
        x += sprite.frame.x;
        y += sprite.frame.y;
        return sprite.mask.contains(x, y) &&
               std::ranges::any_of(frames, [&](const Canvas& f) { return f.has(x, y); });
    });
}

Sprite record_of(const DrawnSprite& sprite, Atlas& atlas) {
    const Box& frame = sprite.frame;
    const Box& mask = sprite.mask;
    Sprite record{
        .name = sprite.name,
        .width = frame.w,
        .height = frame.h,
        .origin_x = -frame.x,
        .origin_y = -frame.y,
        .box = Sprite::Box{mask.x - frame.x, mask.y - frame.y, mask.right() - frame.x - 1,
                           mask.bottom() - frame.y - 1},
        .box_mode = Sprite::kManual,
        .collision = sprite.collision == DrawnSprite::kRectangle ? Sprite::kRectangle : Sprite::kPrecise,
        .frames = {},
        .speed = sprite.speed,
        .speed_per_game_frame = false};
    const std::string section = section_of(sprite);
    for (const Canvas& picture : sprite.frames) {
        record.frames.push_back(atlas.add(section, picture, frame));
        if (sprite.collision == DrawnSprite::kPreciseByFrame)
            record.masks.push_back(mask_of(sprite, {&picture, 1}));
    }
    if (sprite.collision == DrawnSprite::kPrecise) record.masks.push_back(mask_of(sprite, sprite.frames));
    return record;
}

}  // namespace

SpriteSet::SpriteSet(const Content& content, Painter& painter) : content_(content), painter_(painter) {
    int next_index = content.sprite_table.size();
    for (const auto& [name, node] : content.sprites.all()) {
        const int listed = content.sprite_table.find(name);
        const int index = indices_[name] = listed >= 0 ? listed : next_index++;
        sprites_[index].node = node;
    }
}

int SpriteSet::find(const std::string& name) const {
    const auto found = indices_.find(name);
    return found == indices_.end() ? -1 : found->second;
}

int SpriteSet::index_of(const std::string& name, const Statement& user) const {
    if (find(name) < 0) user.fail("unknown sprite '" + name + "'");
    return find(name);
}

const DrawnSprite& SpriteSet::at(int index) const {
    const Entry& entry = sprites_.at(index);
    const std::lock_guard lock(entry.drawing);
    if (!entry.drawn) entry.drawn = draw_sprite(content_, painter_, *entry.node);
    return *entry.drawn;
}

std::vector<Sprite> SpriteSet::records(Atlas& atlas) const {
    std::vector<Sprite> records;
    for (const auto& [index, entry] : sprites_) {
        records.resize(index);
        records.push_back(record_of(at(index), atlas));
    }
    return records;
}

}  // namespace pack
