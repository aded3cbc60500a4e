// Rooms as the chunk ROOM stores them: views, placed instances and layers.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

// Colours hold the blend colour in their low 24 bits and the opacity in their top byte.
inline constexpr uint32_t kOpaqueWhite = 0xFFFFFFFF;

struct ViewRecord {
    bool visible = true;
    int x = 0, y = 0, width = 640, height = 480;
    int port_x = 0, port_y = 0, port_width = 640, port_height = 480;
    int border_x = 32, border_y = 32;
    int speed_x = -1, speed_y = -1;
    int target = -1;
};

struct BackgroundSlotRecord {
    bool visible = true;
    bool foreground = false;
    int background = -1;
    int x = 0, y = 0;
    bool htiled = true, vtiled = true;
    int hspeed = 0, vspeed = 0;
    bool stretch = false;
};

struct InstanceRecord {
    int object = -1;
    int x = 0, y = 0;
    std::string layer = {};  // an instance layer of the room; without one it goes by its object's depth
    int id = 0;              // 0: numbered by the writer
    std::string creation_code = {};  // function names
    std::string pre_create_code = {};
    float xscale = 1, yscale = 1;
    float image_speed = 1;
    int image_index = 0;
    uint32_t colour = kOpaqueWhite;
    float angle = 0;
};

// A rectangle cut from a sprite (on an asset layer) or from a background (in the room's own list).
struct TileRecord {
    int image = -1;
    int x = 0, y = 0;
    int left = 0, top = 0, width = 0, height = 0;
    int depth = 0;
    int id = 0;
    float xscale = 1, yscale = 1;
    uint32_t colour = kOpaqueWhite;
};

// A sprite, a sequence or a particle system on an asset layer. Particle systems have no speed and no frame.
struct PlacedAssetRecord {
    std::string name = {};
    int asset = -1;
    int x = 0, y = 0;
    float xscale = 1, yscale = 1;
    uint32_t colour = kOpaqueWhite;
    float speed = 1;
    int speed_type = 0;
    float frame = 0;
    float angle = 0;
};

// Holds the room's instances that name this layer, in the room's order.
struct InstanceLayer {};

struct BackgroundLayer {
    int sprite = -1;  // -1 fills the view with the colour
    bool htiled = false, vtiled = false;
    bool stretch = false;
    uint32_t colour = kOpaqueWhite;
    float frame = 0;
    float speed = 0;
    int speed_type = 0;  // 0 frames per second, 1 frames per step
    bool visible = true;
    bool foreground = false;
};

struct AssetLayer {
    std::vector<TileRecord> tiles = {};
    std::vector<PlacedAssetRecord> sprites = {};
    std::vector<PlacedAssetRecord> sequences = {};
    std::vector<PlacedAssetRecord> particle_systems = {};
};

struct TilemapLayer {
    int tileset = -1;
    int width = 0, height = 0;
    std::vector<uint32_t> cells = {};  // row by row
};

// Has no elements: its effect applies to all that lies behind it.
struct EffectLayer {};

struct EffectPropertyRecord {
    enum class Kind { Number, Colour, Text };
    Kind kind = Kind::Number;
    std::string name = {};
    std::string value = {};
};

struct LayerRecord {
    std::string name = {};
    int depth = 0;
    std::variant<InstanceLayer, BackgroundLayer, AssetLayer, TilemapLayer, EffectLayer> content = {};
    float x = 0, y = 0;
    float hspeed = 0, vspeed = 0;
    bool visible = true;
    int id = 0;  // 0: numbered by the writer
    bool effect_enabled = true;
    std::string effect = {};
    std::vector<EffectPropertyRecord> effect_properties = {};
};

struct RoomPhysicsRecord {
    float gravity_x = 0, gravity_y = 10;
    float scale = 0.1f;
};

struct RoomRecord {
    std::string name = {};  // empty: no room at this index
    int width = 640, height = 480;
    std::vector<InstanceRecord> instances = {};  // in the order of their creation
    std::vector<LayerRecord> layers = {};
    bool views_enabled = false;
    std::vector<ViewRecord> views = {};  // only listed views get a camera; none stands for one hidden view
    std::string creation_code = {};      // a function name
    bool persistent = false;
    std::string caption = {};
    int speed = 60;
    uint32_t background_colour = 0;
    bool show_background_colour = true;
    bool clear_view_backgrounds = false;
    bool clear_display_buffer = true;
    std::vector<BackgroundSlotRecord> backgrounds = {};
    std::vector<TileRecord> tiles = {};
    std::optional<RoomPhysicsRecord> physics = {};
    std::vector<int> sequences = {};  // played at (0, 0), on a layer of their own at depth 0
};

// The highest instance id that write_rooms gives out or finds; the file's header needs it.
int last_instance_id(std::span<const RoomRecord> rooms);

// Throws for an instance on a layer that its room lacks, and for a tilemap whose cells do not fit its size.
void write_rooms(ImageWriter& out, std::span<const RoomRecord> rooms);

}  // namespace pack
