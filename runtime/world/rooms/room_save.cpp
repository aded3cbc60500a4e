// The records of cameras and rooms in a saved game. Each record's fields are listed once, for both
// directions.
#include "runtime/base/numeric.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/buffer/saved_fields.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

constexpr std::string_view kNoText = "\x04";

// These two add the kinds of field that only rooms and cameras have.
struct FieldWriter : SavedFieldWriter {
    explicit FieldWriter(IBuffer& out) : SavedFieldWriter{out} {}
    void operator()(const auto&... fields) const { (write(fields), ...); }

    using SavedFieldWriter::write;
    void write(const std::string& text) const { buffer.WriteString(text.empty() ? kNoText : text); }
    // A script or an effect: methods and structs cannot be saved.
    void write(const RValue& value) const { write(value.is_number() ? RValue_ToInt32(value) : -1); }
    void write(const Matrix& matrix) const {
        for (const float value : matrix) write(value);
    }

    void whole(float value) const { write(to_int(value)); }
    void cells(const TilemapElement& tilemap) const {
        for (size_t i = 0; i < tilemap.cells.size(); ++i) write(tilemap.cells[i]);
    }
};

struct FieldReader : SavedFieldReader {
    explicit FieldReader(IBuffer& in) : SavedFieldReader{in} {}
    void operator()(auto&... fields) const { (read(fields), ...); }

    using SavedFieldReader::read;
    void read(std::string& text) const {
        text = buffer.ReadString();
        if (text == kNoText) text.clear();
    }
    void read(RValue& value) const { value = buffer.ReadInt32(); }
    void read(Matrix& matrix) const {
        for (float& value : matrix) read(value);
    }

    void whole(float& value) const { value = static_cast<float>(buffer.ReadInt32()); }
    void cells(TilemapElement& tilemap) const {
        const int64_t count = int64_t{tilemap.width} * tilemap.height;
        const int64_t available = (buffer.GetUsedSize() - buffer.position()) / int64_t{sizeof(uint32_t)};
        if (tilemap.width < 0 || tilemap.height < 0 || count > available) {
            throw ReadError("a tilemap's size does not fit its cells");
        }
        tilemap.cells.Own().resize(count);
        for (uint32_t& cell : tilemap.cells.Own()) read(cell);
    }
};

// The record, const when it is being written.
template <typename Qualified, typename Record>
concept Is = std::same_as<std::remove_const_t<Qualified>, Record>;

void transfer(auto& io, Is<CCamera> auto& c) {
    io(c.id, c.projection, c.view, c.view_projection, c.inverse_projection, c.inverse_view,
       c.inverse_view_projection, c.x, c.y, c.width, c.height, c.speed_x, c.speed_y, c.border_x, c.border_y,
       c.angle, c.target, c.begin_script, c.end_script, c.update_script, c.is_2d, c.dirty);
}

void transfer(auto& io, Is<RoomBackground> auto& b) {
    io(b.visible, b.foreground, b.index, b.x, b.y, b.htiled, b.vtiled, b.hspeed, b.vspeed, b.xscale, b.yscale,
       b.blend, b.alpha);
}

void transfer(auto& io, Is<RoomView> auto& v) {
    io(v.visible);
    for (auto* field : {&v.x, &v.y, &v.width, &v.height}) io.whole(*field);
    io(v.port_x, v.port_y, v.port_width, v.port_height, v.angle, v.border_x, v.border_y, v.speed_x, v.speed_y,
       v.target, v.surface_id, v.camera_id);
}

void transfer(auto& io, Is<RoomTile> auto& t) {
    io(t.x, t.y, t.background, t.left, t.top, t.width, t.height, t.depth, t.id, t.xscale, t.yscale, t.blend,
       t.alpha, t.visible);
}

// Up to its tiles.
void transfer(auto& io, Is<CRoom> auto& room) {
    std::string creation_code_text;  // code is native, so there is none
    io(room.caption, room.width, room.height, room.speed, room.persistent, room.background_colour,
       room.show_background_colour, creation_code_text);
    for (auto& background : room.backgrounds) transfer(io, background);
    io(room.views_enabled);
    for (auto& view : room.views) transfer(io, view);
}

void transfer_layer(auto& io, auto& l, auto& dynamic) {
    io(l.id, l.name, l.depth, l.x, l.y, l.hspeed, l.vspeed, l.visible, dynamic, l.beginScript, l.endScript,
       l.effect, l.shader);
}

void transfer(auto& io, Is<BackgroundElement> auto& b) {
    io(b.visible, b.foreground, b.sprite, b.htiled, b.vtiled, b.xscale, b.yscale, b.stretch, b.blend, b.alpha,
       b.imageIndex, b.imageSpeed, b.speedType);
}

void transfer(auto& io, Is<TilemapElement> auto& t) {
    io(t.tileset, t.name, t.x, t.y, t.width, t.height, t.frame);
    io.cells(t);
    io(t.mask);
}

void transfer(auto& io, Is<SpriteElement> auto& s) {
    io(s.sprite, s.imageSpeed, s.speedType, s.xscale, s.yscale, s.angle, s.blend, s.alpha, s.x, s.y);
}

void transfer(auto& io, Is<TileElement> auto& t) {
    io(t.visible, t.sprite, t.x, t.y, t.width, t.height, t.xscale, t.yscale, t.angle, t.blend, t.alpha,
       t.left, t.top);
}

template <typename Element>
std::vector<const Element*> elements_of(const RoomLayer& layer) {
    std::vector<const Element*> elements;
    for (const LayerElement& element : layer.elements) {
        if (element.kind == Element::kKind) elements.push_back(element.As<Element>());
    }
    return elements;
}

template <typename Element>
void write_elements(IBuffer& out, const RoomLayer& layer) {
    const std::vector<const Element*> elements = elements_of<Element>(layer);
    FieldWriter io(out);
    io(static_cast<int>(elements.size()));
    for (const Element* element : elements) transfer(io, *element);
}

// Appended, so that they are drawn in the order in which they were saved.
//
// The records have no ids, but scripts keep those of the elements that the room was made with. These come
// last, in the reverse of the template's order. Were some of them destroyed, nobody knows which are left.
template <typename Element>
void read_elements(IBuffer& in, CRoom& room, RoomLayer& layer, const RoomLayer* original) {
    FieldReader io(in);
    const int total = in.ReadCount();
    std::vector<const Element*> own;
    if (original) own = elements_of<Element>(*original);
    if (total < std::ssize(own)) own.clear();
    for (int left = total; left > 0; --left) {
        auto element = std::make_unique<Element>();
        transfer(io, *element);
        const Element* twin = left <= std::ssize(own) ? own[left - 1] : nullptr;
        // Only the record of a tilemap has its name.
        if (twin && Element::kKind == ElementKind::Tilemap && element->name != twin->name) twin = nullptr;
        if (twin) element->name = twin->name;
        const bool free = twin && !room.layers.element_by_id.contains(twin->id);
        element->id = free ? twin->id : Layer_IssueElementId(room);
        Layer_InsertElement(room, layer, std::move(element), true);
    }
}

void write_layer(IBuffer& out, const RoomLayer& layer) {
    FieldWriter io(out);
    transfer_layer(io, layer, layer.dynamic);
    write_elements<BackgroundElement>(out, layer);
    write_elements<TilemapElement>(out, layer);
    write_elements<SpriteElement>(out, layer);
    write_elements<TileElement>(out, layer);
}

void Layer_Deserialise(CRoom& room, IBuffer& in, const CRoom* original) {
    FieldReader io(in);
    LayerSettings settings;
    bool dynamic = false;
    transfer_layer(io, settings, dynamic);
    if (settings.id < 0 || Layer_FindById(room, settings.id)) throw ReadError("a layer's id is not valid");
    settings.effect = RValue::int32(RValue_ToInt32(settings.effect));
    RoomLayer& layer = Layer_Insert(room, settings);
    layer.dynamic = dynamic;
    const RoomLayer* twin = original ? Layer_FindById(*original, layer.id) : nullptr;
    read_elements<BackgroundElement>(in, room, layer, twin);
    read_elements<TilemapElement>(in, room, layer, twin);
    read_elements<SpriteElement>(in, room, layer, twin);
    read_elements<TileElement>(in, room, layer, twin);
}

// Its Destroy or Clean Up event may be what saved the game. It is dead then, unless only its room was
// closing.
void finish_dying(CInstance& instance) {
    if (instance.HasFlag(InstanceFlag::kRoomClosed))
        instance.ClearFlag(InstanceFlag::kRoomClosed | InstanceFlag::kDestroyPerformed);
    if (instance.HasFlag(InstanceFlag::kDestroyPerformed)) instance.SetFlag(InstanceFlag::kDestroyed);
}

// A game is saved in the middle of a stage, so a removal or a change of lists may still be due.
void resume_pending_changes(CInstance& instance) {
    if (instance.HasFlag(InstanceFlag::kDestroyed))
        ++g_World.dead_count;
    else if (instance.HasFlag(InstanceFlag::kDeferredDestroy))
        ++g_World.deferred_destroy_count;
    if (instance.HasFlag(InstanceFlag::kDeactivated) != instance.HasFlag(InstanceFlag::kInInactiveList))
        g_World.activation_changes.add(instance);
}

void read_instances(IBuffer& in, CRoom& room, InstanceList& list, bool running) {
    for (int count = in.ReadCount(); count > 0; --count) {
        CInstance& instance = *GC_New<CInstance>(0.0f, 0.0f, 0, -1, false);
        list.push_back(instance.m_roomLink);
        // Those of the inactive list join their objects' lists when they change over.
        instance.LoadFromBuffer(in, running && &list == &room.active);
        instance.SetFlag(InstanceFlag::kInInactiveList, &list == &room.inactive);
        if (!running) continue;
        if (Instance_FindById(instance.i_id)) throw ReadError("two instances have the same id");
        Instance_RegisterId(&instance);
        Layer_AddInstance(room, instance);
        finish_dying(instance);
        resume_pending_changes(instance);
    }
}

}  // namespace

void Camera_SerialiseAll(IBuffer& out) {
    FieldWriter io(out);
    io(static_cast<int>(Camera_Manager().slots.size()));
    for (const auto& camera : Camera_Manager().slots) {
        io(camera != nullptr);
        if (camera) transfer(io, *camera);
    }
}

void Camera_DeserialiseAll(IBuffer& in) {
    FieldReader io(in);
    std::vector<CCamera> loaded;
    const int capacity = in.ReadCount();
    for (int slot = 0; slot < capacity; ++slot) {
        if (!in.ReadFlag()) continue;
        transfer(io, loaded.emplace_back());
        if (loaded.back().id < 0 || loaded.back().id >= capacity)
            throw ReadError("a camera's id is not valid");
    }
    for (int id = 0; id < std::ssize(Camera_Manager().slots); ++id) Camera_Destroy(id);
    for (const CCamera& camera : loaded) Camera_Insert(std::make_unique<CCamera>(camera), camera.id);
}

void CRoom::Serialise(IBuffer& out) const {
    if (physics_enabled || physics_world) {
        Error_Raise("ERROR: game_save unavailable for rooms using physics");
        return;
    }
    FieldWriter io(out);
    transfer(io, *this);
    io(static_cast<int>(tiles.size()));
    for (const RoomTile& tile : tiles) transfer(io, tile);
    io(layers.list.size());
    for (const RoomLayer& layer : layers.list) write_layer(out, layer);
    for (const InstanceList* list : {&active, &inactive}) {
        io(list->size());
        for (CInstance* instance : *list) instance->SaveToBuffer(out);
    }
}

void CRoom::Deserialise(IBuffer& in, bool running, const CRoom* original) {
    FieldReader io(in);
    transfer(io, *this);
    for (int count = in.ReadCount(); count > 0; --count) transfer(io, tiles.emplace_back());
    for (int count = in.ReadCount(); count > 0; --count) Layer_Deserialise(*this, in, original);
    read_instances(in, *this, active, running);
    read_instances(in, *this, inactive, running);
}

}  // namespace skl
