#include "tools/pack/writer/objects.h"

#include <stdexcept>

namespace pack {
namespace {

constexpr int kEventTypes = 15;
constexpr size_t kActionCodeOffset = 32;

void write_physics(ImageWriter& out, const ObjectPhysicsRecord& physics) {
    out.bool32(physics.enabled);
    out.bool32(physics.sensor);
    out.i32(physics.shape);
    out.f32(physics.density);
    out.f32(physics.restitution);
    out.i32(physics.group);
    out.f32(physics.linear_damping);
    out.f32(physics.angular_damping);
    out.u32(static_cast<uint32_t>(physics.points.size()));
    out.f32(physics.friction);
    out.bool32(physics.awake);
    out.bool32(physics.kinematic);
    for (const auto& [x, y] : physics.points) {
        out.f32(x);
        out.f32(y);
    }
}

void write_events(ImageWriter& out, const ObjectRecord& object) {
    std::vector<std::vector<const EventRecord*>> by_type(kEventTypes);
    for (const EventRecord& event : object.events) {
        if (event.type < 0 || event.type >= kEventTypes)
            throw std::invalid_argument(object.name + " has an event of an unknown type");
        by_type[event.type].push_back(&event);
    }
    out.list_of(by_type, [&](const std::vector<const EventRecord*>& events) {
        out.list_of(events, [&](const EventRecord* event) {
            out.i32(event->subtype);
            write_action_list(out, event->function);
        });
    });
}

void write_object(ImageWriter& out, const ObjectRecord& object) {
    out.text(object.name);
    out.i32(object.sprite);
    out.bool32(object.visible);
    out.bool32(object.managed);
    out.bool32(object.solid);
    out.i32(object.depth);
    out.bool32(object.persistent);
    out.i32(object.parent);
    out.i32(object.mask);
    write_physics(out, object.physics);
    write_events(out, object);
}

}  // namespace

void write_action_list(ImageWriter& out, const std::string& function) {
    out.list(1, [&](size_t) {
        out.zeros(kActionCodeOffset);
        out.i32(out.code_index(function));
    });
}

void write_objects(ImageWriter& out, const std::vector<std::optional<ObjectRecord>>& objects) {
    out.chunk("OBJT", [&] {
        out.list_of(objects, [&](const std::optional<ObjectRecord>& object) {
            if (object) write_object(out, *object);
        });
    });
}

}  // namespace pack
