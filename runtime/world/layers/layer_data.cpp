// Builds the layers of a room template from its record in the data file.
#include "runtime/core/values/convert.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room_data.h"

namespace skl {
namespace {

enum class LayerType : uint32_t { Background = 1, Instances = 2, Assets = 3, Tilemap = 4, Effect = 6 };
enum class PropertyKind : uint32_t { Number = 0, Colour = 1, Text = 2 };

struct EffectProperty {
    PropertyKind kind;
    std::string_view name;
    std::string_view value;
};

std::vector<EffectProperty> read_effect_properties(DataReader& record) {
    std::vector<EffectProperty> properties(record.count(3 * sizeof(uint32_t)));
    for (EffectProperty& property : properties) {
        property = {record.read<PropertyKind>(), record.text(), record.text()};
    }
    return properties;
}

void append_value(LayerEffectParam& parameter, PropertyKind kind, std::string_view text) {
    if (kind == PropertyKind::Text) {
        std::get<std::vector<std::string>>(parameter.values).emplace_back(text);
        return;
    }
    auto& numbers = std::get<std::vector<float>>(parameter.values);
    if (kind != PropertyKind::Colour) {
        numbers.push_back(static_cast<float>(Text_ParseNumber(text).value_or(0)));
        return;
    }
    const std::string digits(text.starts_with('#') ? text.substr(1) : "0");
    const uint32_t colour = low_int32(Text_ParseNumber("0x" + digits).value_or(0));
    for (const int shift : {0, 8, 16, 24})
        numbers.push_back(static_cast<float>(colour >> shift & 0xFF) / 255);
}

// Neighbouring properties of one name form one parameter, of the kind of the first.
std::vector<LayerEffectParam> group_properties(const std::vector<EffectProperty>& properties) {
    std::vector<LayerEffectParam> parameters;
    PropertyKind kind{};
    for (const EffectProperty& property : properties) {
        const auto mentions = [&](const char* text) {
            return property.value.find(text) != std::string::npos;
        };
        if (mentions(".png") || mentions(".jpg")) continue;
        if (parameters.empty() || parameters.back().name != property.name) {
            kind = property.kind;
            parameters.push_back({std::string(property.name), {}});
            if (kind == PropertyKind::Text) parameters.back().values = std::vector<std::string>{};
        }
        append_value(parameters.back(), kind, property.value);
    }
    return parameters;
}

class ElementReader {
public:
    ElementReader(CRoom& room, RoomLayer& layer) : room_(room), layer_(layer) {}

    void read_background(DataReader& record) {
        auto& background = add<BackgroundElement>(layer_.name);
        background.visible = record.bool32();
        background.foreground = record.bool32();
        background.sprite = record.i32();
        background.htiled = record.bool32();
        background.vtiled = record.bool32();
        background.stretch = record.bool32();
        Room_ReadColour(record, background);
        background.imageIndex = record.f32();
        background.imageSpeed = record.f32();
        background.speedType = record.i32();
    }

    void read_instances(DataReader& record) {
        for (uint32_t count = record.count(sizeof(int32_t)); count > 0; --count) {
            auto element = std::make_unique<InstanceElement>();
            element->instance_id = record.i32();
            Layer_AddElement(room_, layer_, std::move(element), false);
        }
    }

    void read_assets(DataReader& record) {
        for (const DataReader& tile : Room_ReadList(record)) add_tile(Room_ReadTile(tile));
        for (DataReader& sprite : Room_ReadList(record)) read_sprite(sprite);
        for (DataReader& sequence : Room_ReadList(record)) read_sequence(sequence);
        for (DataReader& system : Room_ReadList(record)) read_particle_system(system);
    }

    void read_tilemap(DataReader& record) {
        const int tileset = record.i32();
        if (tileset < 0) return;
        auto& tilemap = add<TilemapElement>(layer_.name);
        tilemap.tileset = tileset;
        tilemap.width = record.i32();
        tilemap.height = record.i32();
        if (tilemap.width < 0 || tilemap.height < 0) throw ReadError("a tilemap has a negative size");
        tilemap.cells =
            TileCells(record.bytes(sizeof(uint32_t) * tilemap.width * static_cast<size_t>(tilemap.height)));
    }

private:
    template <typename Element>
    Element& add(std::string_view name) {
        auto element = std::make_unique<Element>();
        Element& added = *element;
        added.name = name;
        Layer_AddElement(room_, layer_, std::move(element), false);
        return added;
    }

    // The words that all named assets begin with.
    template <typename Element>
    Element& read_placed(DataReader& record, int Element::*asset) {
        auto& element = add<Element>(record.text());
        element.*asset = record.i32();
        element.x = Room_ReadWhole(record);
        element.y = Room_ReadWhole(record);
        element.xscale = record.f32();
        element.yscale = record.f32();
        Room_ReadColour(record, element);
        return element;
    }

    void add_tile(const RoomTile& source) {
        auto& tile = add<TileElement>("");
        tile.sprite = source.background;
        tile.x = source.x;
        tile.y = source.y;
        tile.left = source.left;
        tile.top = source.top;
        tile.width = source.width;
        tile.height = source.height;
        tile.xscale = source.xscale;
        tile.yscale = source.yscale;
        tile.blend = source.blend;
        tile.alpha = source.alpha;
    }

    void read_sprite(DataReader& record) {
        SpriteElement& sprite = read_placed(record, &SpriteElement::sprite);
        sprite.imageSpeed = record.f32();
        sprite.speedType = record.i32();
        sprite.imageIndex = sprite.sequencePos = record.f32();
        sprite.angle = record.f32();
    }

    void read_sequence(DataReader& record) {
        SequenceElement& sequence = read_placed(record, &SequenceElement::sequence);
        sequence.speedScale = record.f32();
        sequence.speedType = record.i32();
        sequence.headPos = record.f32();
        sequence.angle = record.f32();
    }

    void read_particle_system(DataReader& record) {
        ParticleSystemElement& system = read_placed(record, &ParticleSystemElement::asset);
        system.angle = record.f32();
    }

    CRoom& room_;
    RoomLayer& layer_;
};

void read_layer(CRoom& room, DataReader record) {
    LayerSettings settings;
    settings.name = record.text();
    settings.id = record.i32();
    const auto type = record.read<LayerType>();
    settings.depth = record.i32();
    for (float* field : {&settings.x, &settings.y, &settings.hspeed, &settings.vspeed}) *field = record.f32();
    settings.visible = record.bool32();
    settings.effectEnabled = settings.effectRequested = record.bool32();
    const std::string_view effect = record.text();
    const std::vector<EffectProperty> properties = read_effect_properties(record);
    if (!effect.empty()) {
        settings.effectInfo = std::make_shared<LayerEffectInfo>(
            LayerEffectInfo{std::string(effect), group_properties(properties), type != LayerType::Effect});
    }

    ElementReader elements(room, Layer_Insert(room, settings));
    if (type == LayerType::Background) elements.read_background(record);
    if (type == LayerType::Instances) elements.read_instances(record);
    if (type == LayerType::Assets) elements.read_assets(record);
    if (type == LayerType::Tilemap) elements.read_tilemap(record);
}

}  // namespace

void Layer_BuildFromRoomData(CRoom& room, const std::vector<DataReader>& layers) {
    for (const DataReader& record : layers) read_layer(room, record);
}

}  // namespace skl
