// Fills the object table from the chunk OBJT, and empties it.
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/data/reader.h"
#include "runtime/platform/clock.h"
#include "runtime/world/instances/targets.h"
#include "runtime/world/objects/object_lists.h"

namespace skl {
namespace {

constexpr int kFirstVersionWithPhysics = 6;
constexpr int kFirstVersionWithFriction = 9;

int read_sprite(DataReader& record) {
    constexpr uint32_t kMarker = 0x80000000;
    constexpr uint32_t kSetInNegativeIndices = 0x70000000;
    const uint32_t word = record.u32();
    if (word & kSetInNegativeIndices) return static_cast<int>(word);
    if (word & kMarker) g_Objects.sprite_marker = true;
    return static_cast<int>(word & ~kMarker);
}

ObjectPhysics read_physics(DataReader& record, int version) {
    ObjectPhysics physics;
    if (version < kFirstVersionWithPhysics) return physics;
    physics.enabled = record.bool32();
    physics.sensor = record.bool32();
    physics.shape = record.i32();
    physics.density = record.f32();
    physics.restitution = record.f32();
    physics.group = record.i32();
    physics.linear_damping = record.f32();
    physics.angular_damping = record.f32();
    physics.points.resize(record.count(sizeof(Point)));

    const bool complete = version >= kFirstVersionWithFriction;
    physics.friction = complete ? record.f32() : 0.2f;
    physics.awake = !complete || record.bool32();
    physics.kinematic = complete && record.bool32();
    for (Point& point : physics.points) point = record.read<Point>();
    return physics;
}

void read_events(CObjectDef& object, DataReader& record) {
    int type = 0;
    for (std::optional<DataReader>& events : record.sparse_list()) {
        for (DataReader& entry : events ? events->list() : std::vector<DataReader>()) {
            const int subtype = entry.i32();
            CEvent event;
            event.Read(entry);
            object.InsertEvent(Event_Key(type, subtype), event.code);
        }
        ++type;
    }
}

void read_object(CObjectDef& object, DataReader& record) {
    const auto read_flag = [&](uint32_t flag) { object.flags |= record.bool32() ? flag : 0; };
    object.flags = 0;
    object.name = record.text();
    object.sprite = read_sprite(record);
    read_flag(ObjectFlag::kVisible);
    read_flag(ObjectFlag::kManaged);
    read_flag(ObjectFlag::kSolid);
    object.depth = record.i32();
    read_flag(ObjectFlag::kPersistent);
    object.parent_index = record.i32();
    object.mask = record.i32();
    object.physics = read_physics(record, g_GameData.header.format_version);
    read_events(object, record);
}

// A parent that is missing now must not turn into an object that is added later.
void check_parents() {
    for (const auto& object : g_Objects.slots) {
        if (!object) continue;
        if (!Object_Exists(object->parent_index)) object->parent_index = -1;
        int generations = 0;
        for (const CObjectDef* up = object.get(); up; up = Object_Get(up->parent_index)) {
            if (++generations > Object_Count())
                throw ReadError("the parents of the object " + object->name + " form a cycle");
        }
    }
}

}  // namespace

void Object_FreeAll() {
    ObjectLists_Free();
    g_Objects = {};
}

void Object_LoadChunk(const Chunk& chunk) {
    Object_FreeAll();
    std::vector<std::optional<DataReader>> records = DataReader(chunk.body).sparse_list();
    if (records.size() >= kFirstInstanceId) throw ReadError("too many objects");
    for (std::optional<DataReader>& record : records) {
        auto object = record ? std::make_unique<CObjectDef>(Object_Count()) : nullptr;
        if (object) read_object(*object, *record);
        g_Objects.slots.push_back(std::move(object));
    }
    check_parents();

    const int64_t start = Timing_GetMicroseconds();
    Object_LinkHierarchy();
    g_ReleaseConsole.Output("Collision Event time(microsecs)=%ld\n",
                            static_cast<long>(Timing_GetMicroseconds() - start));
    g_Objects.internal_index = Object_Add();
}

}  // namespace skl
