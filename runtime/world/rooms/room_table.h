// The game's rooms: the templates with their names, the order in which they are played, and the live copies.
#pragma once

#include "runtime/world/named_table.h"
#include "runtime/world/rooms/room.h"

namespace skl {

// A persistent instance on its way to the next room.
struct CarriedInstance {
    CInstance* instance;
    std::optional<std::string> layer_name;
};

struct RoomTable {
    void Trace(Tracer& tracer) const;

    NamedTable<CRoom> templates;
    std::vector<int> order;
    // By room index: the current room, and the persistent rooms that were left.
    std::vector<std::unique_ptr<CRoom>> live;
    std::vector<CarriedInstance> carried;
    int last_instance_id = 100000;
    int last_tile_id = 10000000;
};
RoomTable& Room_Table();

// Frees the rooms and their cameras without performing events, and puts back the first state of layers and
// views.
void Room_FreeAll();
// Before the data file's chunks are read: the same, and makes the default camera.
void Room_Init();
void Room_Load(const Chunk& chunk);
// Takes the room order and the last issued ids from the header that was read.
void Room_LoadOrder();
void Room_SetLastInstanceId(int id);
void Room_SetLastTileId(int id);
int Room_NextInstanceId();

int Room_GetCount();  // with the empty slots
int Room_CountUsed();
CRoom* Room_Get(int index);  // the template, or null
inline bool Room_Exists(int index) { return Room_Get(index) != nullptr; }
const char* Room_GetName(int index);  // "<undefined>" for none
int Room_FindByName(std::string_view name);

// -1 when the order is too short. Callers rule out the last room for "next" and the first for "previous".
int Room_GetFirst();
int Room_GetLast();
int Room_GetNext(int room);
int Room_GetPrevious(int room);

int Room_Add();
int Room_Duplicate(int index);  // -1 when there is no such room
bool Room_Assign(int index, int source);

}  // namespace skl
