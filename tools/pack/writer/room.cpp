#include "tools/pack/writer/room.h"

#include <algorithm>
#include <stdexcept>

namespace pack {
namespace {

constexpr int kInstanceIdBase = 100000;
constexpr int16_t kRoomFormatWithSequences = 3;
constexpr size_t kUnusedPhysicsBytes = 16;

enum RoomFlag : uint16_t { kViewsEnabled = 1, kClearViewBackgrounds = 2, kKeepDisplayBuffer = 4 };

constexpr int layer_type(const BackgroundLayer&) { return 1; }
constexpr int layer_type(const InstanceLayer&) { return 2; }
constexpr int layer_type(const AssetLayer&) { return 3; }
constexpr int layer_type(const TilemapLayer&) { return 4; }
constexpr int layer_type(const EffectLayer&) { return 6; }

// Gives the records without an id the ids above the highest that any room has, and returns the last.
template <typename Record>
int number_records(std::vector<RoomRecord>& rooms, std::vector<Record> RoomRecord::*records, int last) {
    for (const RoomRecord& room : rooms) {
        for (const Record& record : room.*records) last = std::max(last, record.id);
    }
    for (RoomRecord& room : rooms) {
        for (Record& record : room.*records) {
            if (record.id == 0) record.id = ++last;
        }
    }
    return last;
}

class RoomWriter {
public:
    RoomWriter(ImageWriter& out, const RoomRecord& room) : out_(out), room_(room) {}

    void write_room() {
        check_instance_layers();
        out_.text(room_.name);
        out_.text(room_.caption);
        words(room_.width, room_.height, room_.speed, room_.persistent, room_.background_colour,
              room_.show_background_colour, out_.code_index(room_.creation_code));
        out_.u16((room_.views_enabled ? kViewsEnabled : 0) |
                 (room_.clear_view_backgrounds ? kClearViewBackgrounds : 0) |
                 (room_.clear_display_buffer ? 0 : kKeepDisplayBuffer));
        out_.i16(kRoomFormatWithSequences);
        const size_t backgrounds = out_.placeholder();
        const size_t views = out_.placeholder();
        const size_t instances = out_.placeholder();
        const size_t tiles = out_.placeholder();
        const RoomPhysicsRecord physics = room_.physics.value_or(RoomPhysicsRecord{});
        words(room_.physics.has_value());
        out_.zeros(kUnusedPhysicsBytes);
        words(physics.gravity_x, physics.gravity_y, physics.scale);
        const size_t layers = out_.placeholder();
        const size_t sequences = out_.placeholder();

        list_at(backgrounds, room_.backgrounds);
        list_at(views, room_.views.empty() ? std::vector{ViewRecord{.visible = false}} : room_.views);
        list_at(instances, room_.instances);
        list_at(tiles, room_.tiles);
        list_at(layers, room_.layers);
        out_.fill(sequences);
        out_.u32(room_.sequences.size());
        for (const int sequence : room_.sequences) out_.i32(sequence);
    }

private:
    // Each value as one 32-bit word.
    template <typename... Fields>
    void words(Fields... fields) {
        (out_.write(+fields), ...);
    }

    template <typename Record>
    void list_at(size_t placeholder, const std::vector<Record>& records) {
        out_.fill(placeholder);
        out_.list_of(records, [this](const Record& record) { write(record); });
    }

    void check_instance_layers() const {
        for (const InstanceRecord& instance : room_.instances) {
            const auto holds_it = [&](const LayerRecord& layer) {
                return layer.name == instance.layer && std::holds_alternative<InstanceLayer>(layer.content);
            };
            if (!instance.layer.empty() && std::none_of(room_.layers.begin(), room_.layers.end(), holds_it)) {
                throw std::runtime_error(room_.name + " has no instance layer " + instance.layer);
            }
        }
    }

    void write(const BackgroundSlotRecord& slot) {
        words(slot.visible, slot.foreground, slot.background, slot.x, slot.y, slot.htiled, slot.vtiled,
              slot.hspeed, slot.vspeed, slot.stretch);
    }

    void write(const ViewRecord& view) {
        words(view.visible, view.x, view.y, view.width, view.height, view.port_x, view.port_y,
              view.port_width, view.port_height, view.border_x, view.border_y, view.speed_x, view.speed_y,
              view.target);
    }

    void write(const InstanceRecord& instance) {
        words(instance.x, instance.y, instance.object, instance.id, out_.code_index(instance.creation_code),
              instance.xscale, instance.yscale, instance.image_speed, instance.image_index, instance.colour,
              instance.angle);
        words(out_.code_index(instance.pre_create_code));
    }

    void write(const TileRecord& tile) {
        words(tile.x, tile.y, tile.image, tile.left, tile.top, tile.width, tile.height, tile.depth, tile.id,
              tile.xscale, tile.yscale, tile.colour);
    }

    void write_placement(const PlacedAssetRecord& asset) {
        out_.text(asset.name);
        words(asset.asset, asset.x, asset.y, asset.xscale, asset.yscale, asset.colour);
    }

    void write(const PlacedAssetRecord& asset) {
        write_placement(asset);
        words(asset.speed, asset.speed_type, asset.frame, asset.angle);
    }

    void write(const LayerRecord& layer) {
        out_.text(layer.name);
        const int type = std::visit([](const auto& content) { return layer_type(content); }, layer.content);
        words(layer.id, type, layer.depth, layer.x, layer.y, layer.hspeed, layer.vspeed, layer.visible,
              layer.effect_enabled);
        if (layer.effect.empty()) {
            out_.u32(0);
        } else {
            out_.text(layer.effect);
        }
        out_.u32(static_cast<uint32_t>(layer.effect_properties.size()));
        for (const EffectPropertyRecord& property : layer.effect_properties) {
            out_.i32(static_cast<int>(property.kind));
            out_.text(property.name);
            out_.text(property.value);
        }
        std::visit([&](const auto& content) { write_content(layer.name, content); }, layer.content);
    }

    void write_content(const std::string& name, const InstanceLayer&) {
        std::vector<int> ids;
        for (const InstanceRecord& instance : room_.instances) {
            if (!name.empty() && instance.layer == name) ids.push_back(instance.id);
        }
        out_.u32(static_cast<uint32_t>(ids.size()));
        for (const int id : ids) out_.i32(id);
    }

    void write_content(const std::string&, const BackgroundLayer& layer) {
        words(layer.visible, layer.foreground, layer.sprite, layer.htiled, layer.vtiled, layer.stretch,
              layer.colour, layer.frame, layer.speed, layer.speed_type);
    }

    void write_content(const std::string&, const AssetLayer& layer) {
        const size_t tiles = out_.placeholder();
        const size_t sprites = out_.placeholder();
        const size_t sequences = out_.placeholder();
        const size_t particle_systems = out_.placeholder();
        list_at(tiles, layer.tiles);
        list_at(sprites, layer.sprites);
        list_at(sequences, layer.sequences);
        out_.fill(particle_systems);
        out_.list_of(layer.particle_systems, [this](const PlacedAssetRecord& system) {
            write_placement(system);
            words(system.angle);
        });
    }

    void write_content(const std::string& name, const TilemapLayer& layer) {
        if (int64_t{layer.width} * layer.height != std::ssize(layer.cells)) {
            throw std::runtime_error("the cells of " + name + " in " + room_.name + " do not fit its size");
        }
        words(layer.tileset, layer.width, layer.height);
        for (const uint32_t cell : layer.cells) out_.u32(cell);
    }

    void write_content(const std::string&, const EffectLayer&) {}

    ImageWriter& out_;
    const RoomRecord& room_;
};

}  // namespace

int last_instance_id(std::span<const RoomRecord> rooms) {
    std::vector<RoomRecord> numbered(rooms.begin(), rooms.end());
    return number_records(numbered, &RoomRecord::instances, kInstanceIdBase);
}

void write_rooms(ImageWriter& out, std::span<const RoomRecord> rooms) {
    std::vector<RoomRecord> numbered(rooms.begin(), rooms.end());
    number_records(numbered, &RoomRecord::instances, kInstanceIdBase);
    number_records(numbered, &RoomRecord::layers, 0);
    out.chunk("ROOM", [&] {
        out.list_of(numbered, [&](const RoomRecord& room) {
            if (!room.name.empty()) RoomWriter(out, room).write_room();
        });
    });
}

}  // namespace pack
