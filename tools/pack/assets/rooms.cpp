#include "tools/pack/assets/rooms.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/base/text.h"
#include "tools/pack/assets/groups.h"
#include "tools/pack/assets/terrain.h"

namespace pack {
namespace {

constexpr int kTerrainDepth = 20;
constexpr int kBackdropDepth = 1000;
constexpr int kInstanceDepth = 10;

int integer_option(const Statement& statement, const std::string& key, int fallback) {
    return skl::round_to_int(statement.number(key, fallback));
}

class RoomReader {
public:
    RoomReader(const Content& content, Painter& painter, const SpriteSet& sprites,
               const ObjectRecords& objects, const FunctionNames& functions)
        : content_(content), painter_(painter), sprites_(sprites), objects_(objects), functions_(functions) {}

    DrawnRoom read(const Node& node) {
        const Statement header(node);
        start(header);
        for_each_child(header, [this](const Statement& statement) { read(statement); });
        header.check_used();
        if (terrain_) add_terrain();
        return std::move(room_);
    }

private:
    void start(const Statement& header) {
        RoomRecord& record = room_.record;
        room_.node = header.node;
        record.name = header.word(1);
        const Point size = point_option(header, "size", kViewSize);
        const Point view = point_option(header, "view");
        if (size.x < kViewSize.x || size.y < kViewSize.y) header.fail("the room is smaller than the view");
        record.width = size.x;
        record.height = size.y;
        record.views_enabled = true;
        record.views = {{.x = view.x,
                         .y = view.y,
                         .width = kViewSize.x,
                         .height = kViewSize.y,
                         .port_width = kViewSize.x,
                         .port_height = kViewSize.y}};

        uint32_t colour = 0xFF000000;
        if (header.has("colour")) {
            colour = std::bit_cast<uint32_t>(
                painter_.palette().rgba(painter_.palette().colour(header.option("colour"), header)));
        }
        record.layers.push_back({"colour", 2 * kBackdropDepth, BackgroundLayer{.colour = colour}});
        if (header.has("terrain"))
            terrain_.emplace(content_.terrains.at(header.option("terrain"), header), painter_, size);
    }

    void read(const Statement& statement) {
        if (statement.keyword() == "place") {
            place(statement);
        } else if (statement.keyword() == "backdrop") {
            add_backdrop(statement);
        } else if (statement.keyword() == "scenery") {
            Canvas picture;
            picture.reserve({0, 0, room_.record.width, room_.record.height});
            painter_.paint_children(picture, statement);
            add_painted(statement.word(1), integer_option(statement, "depth", 2 * kTerrainDepth), picture);
        } else if (statement.keyword() == "borrow") {
            if (!is_stage(content_, statement.word(1)))
                statement.fail("no sprite is drawn in stages/" + statement.word(1));
            room_.borrowed_stages.insert(statement.word(1));
        } else if (!terrain_ || !terrain_->read(statement)) {
            statement.fail("unknown statement '" + statement.keyword() + "' in a room" +
                           (terrain_ ? "" : " without terrain"));
        }
    }

    void add_painted(const std::string& name, int depth, const Canvas& picture) {
        if (!room_.tiles) room_.tiles.emplace();
        room_.record.layers.push_back({name, depth, room_.tiles->cut(picture, room_.record)});
        if (!room_.tiles->fit_a_page()) room_.node->fail("the room has too many different tiles");
    }

    void add_backdrop(const Statement& s) {
        const BackgroundLayer background{.sprite = sprites_.index_of(s.word(2), s),
                                         .htiled = s.flag("tile_x"),
                                         .vtiled = s.flag("tile_y"),
                                         .speed = static_cast<float>(s.number("frames_per_second", 0))};
        const Point at = point_option(s, "at");
        const std::vector<double> drift = s.numbers_of("drift", {0, 0});
        room_.record.layers.push_back({s.word(1), integer_option(s, "depth", kBackdropDepth - backdrops_++),
                                       background, static_cast<float>(at.x), static_cast<float>(at.y),
                                       static_cast<float>(drift[0]), static_cast<float>(drift[1])});
    }

    void place(const Statement& s) {
        const Point at = point_at(s, 2);
        const std::vector<double> scale = s.numbers_of("scale", {1, 1});
        InstanceRecord instance{.object = content_.object_table.index_of(s.word(1), *s.node),
                                .x = at.x,
                                .y = at.y,
                                .layer = instance_layer(integer_option(s, "depth", kInstanceDepth)),
                                .xscale = static_cast<float>(s.flag("flipx") ? -scale[0] : scale[0]),
                                .yscale = static_cast<float>(s.flag("flipy") ? -scale[1] : scale[1]),
                                .image_index = integer_option(s, "frame", 0)};
        const DrawnSprite* sprite = sprite_of(instance.object);
        if (s.has("frame") &&
            (!sprite || static_cast<size_t>(instance.image_index) >= sprite->frames.size())) {
            s.fail("the frame is out of range");
        }
        if (s.has("code")) {
            const int number = integer_option(s, "code", 0);
            instance.creation_code =
                skl::format("skl_RoomCC_%s_%d_Create", room_.record.name.c_str(), number);
            if (!functions_.contains(instance.creation_code))
                s.fail(skl::format("this room has no creation code %d", number));
            if (!bound_codes_.insert(number).second)
                s.fail(skl::format("creation code %d is bound twice", number));
        }
        room_.record.instances.push_back(std::move(instance));
    }

    // The ground is created first, so that Create events find it.
    void add_terrain() {
        add_painted("terrain", kTerrainDepth, terrain_->picture());
        std::vector<InstanceRecord> ground;
        for (const Terrain::Piece& piece : terrain_->pieces()) {
            const int object = content_.object_table.index_of(piece.object, *piece.node);
            const DrawnSprite* sprite = sprite_of(object);
            if (!sprite) piece.node->fail("'" + piece.object + "' has no sprite to stretch");
            ground.push_back(
                {.object = object,
                 .x = piece.mirrored ? piece.box.right() : piece.box.x,
                 .y = piece.box.y,
                 .layer = instance_layer(kTerrainDepth - 1),
                 .xscale = static_cast<float>(piece.mirrored ? -piece.box.w : piece.box.w) / sprite->mask.w,
                 .yscale = static_cast<float>(piece.box.h) / sprite->mask.h});
        }
        room_.record.instances.insert(room_.record.instances.begin(), ground.begin(), ground.end());
    }

    std::string instance_layer(int depth) {
        std::vector<LayerRecord>& layers = room_.record.layers;
        const std::string name = skl::format("instances_%d", depth);
        if (std::ranges::find(layers, name, &LayerRecord::name) == layers.end())
            layers.push_back({name, depth});
        return name;
    }

    const DrawnSprite* sprite_of(int object) const {
        const int sprite = objects_[object]->sprite;
        return sprite < 0 ? nullptr : &sprites_.at(sprite);
    }

    const Content& content_;
    Painter& painter_;
    const SpriteSet& sprites_;
    const ObjectRecords& objects_;
    const FunctionNames& functions_;

    DrawnRoom room_;
    std::optional<Terrain> terrain_;
    std::set<int> bound_codes_;
    int backdrops_ = 0;
};

}  // namespace

DrawnRoom draw_room(const Node& node, const Content& content, Painter& painter, const SpriteSet& sprites,
                    const ObjectRecords& objects, const FunctionNames& functions) {
    return RoomReader(content, painter, sprites, objects, functions).read(node);
}

void add_room(GameFile& file, const DrawnRoom& room, Atlas& atlas) {
    if (room.node) file.header.room_order.push_back(static_cast<int>(file.rooms.size()));
    RoomRecord& record = file.rooms.emplace_back(room.record);
    // Among equal depths, tile layers come last.
    std::ranges::stable_sort(record.layers, {}, [](const LayerRecord& layer) {
        return std::pair(layer.depth, std::holds_alternative<TilemapLayer>(layer.content));
    });
    if (!room.tiles) return;
    for (LayerRecord& layer : record.layers) {
        if (auto* map = std::get_if<TilemapLayer>(&layer.content))
            map->tileset = static_cast<int>(file.tilesets.size());
    }
    const int entry = atlas.add_whole(section_of(room), room.tiles->sheet());
    file.tilesets.push_back(room.tiles->record("t" + record.name.substr(1), entry));
}

}  // namespace pack
