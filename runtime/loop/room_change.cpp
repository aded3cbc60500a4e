#include "runtime/loop/room_change.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/calls/call.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/debug_message.h"
#include "runtime/data/game_data.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/input/virtual_keys.h"
#include "runtime/particles/effects.h"
#include "runtime/particles/system_layers.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/collision/collision_tree.h"
#include "runtime/world/hooks.h"
#include "runtime/world/layers/layer_effects.h"
#include "runtime/world/layers/layer_instances.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

// Applies what the events so far have deferred.
void settle(CRoom& room, bool room_ending) {
    Run_FlushPendingChanges();
    room.RemoveDeadInstances(room_ending);
}

void mark_cameras(const CRoom& room) {
    for (const RoomView& view : room.views) {
        if (CCamera* camera = Camera_Get(view.camera_id)) camera->persistent_room = room.persistent;
    }
}

void perform_end_events(CRoom& room, bool game_ending) {
    // The pending request would hold these events back.
    const ScopedValue no_request(g_World.room_request, kNoRoomChange);
    Effects_BroadcastLayerEvent("room_end");
    PerformEventAll(kEventOther, kOtherRoomEnd);
    settle(room, true);
    if (!game_ending) return;
    PerformEventAll(kEventOther, kOtherGameEnd);
    room.CleanUpPersistentInstances();
    settle(room, true);
}

// Their Clean Up functions may start others. These end in the same way, unless it goes on for ever.
void end_sequences(CRoom& room) {
    constexpr int kMostRounds = 10;
    for (int round = 0; round < kMostRounds && !room.sequence_elements.empty(); ++round) {
        Room_ForEachSequenceElement(
            room, [&](SequenceElement& element) { Layer_DeactivateElement(room, element); });
    }
}

std::vector<CarriedInstance> pick_carried_instances(const CRoom& room) {
    std::vector<CarriedInstance> carried;
    for (CInstance* instance : room.active) {
        if (!instance->IsAlive() || !instance->HasFlag(InstanceFlag::kPersistent)) continue;
        instance->StorePhysicsBody();
        const RoomLayer* layer = Layer_FindById(room, instance->i_layer);
        carried.push_back({instance, layer && !layer->dynamic ? std::optional(layer->name) : std::nullopt});
    }
    return carried;
}

// The instances stay in the room's lists and keep their places on its layers, but the world forgets them.
void put_away(CRoom& room) {
    std::vector<std::pair<CInstance*, int>> layer_ids;
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) layer_ids.emplace_back(instance, instance->i_layer);
    }
    Layer_RoomEnd(room);
    Instance_ResetCollisionTree();
    for (const auto& [instance, layer_id] : layer_ids) {
        Instance_UnregisterId(instance);
        instance->PutAway();
        instance->i_layer = layer_id;
    }
}

void take_out_again(CRoom& room) {
    for (CInstance* instance : room.active) Object_AddInstance(instance->m_pObject, instance);
    g_WorldHooks.physics.resume_world(room);
    for (const InstanceList* list : {&room.active, &room.inactive}) {
        for (CInstance* instance : *list) {
            if (!instance->m_pPhysicsObject) instance->CreatePhysicsBody(&room);
            Instance_RegisterId(instance);
        }
    }
    Instance_RebuildCollisionTree(true);
}

// Makes the room current, and tells whether it was made afresh from its template.
bool enter(int index) {
    std::vector<std::unique_ptr<CRoom>>& live = Room_Table().live;
    if (index >= std::ssize(live)) live.resize(index + size_t{1});
    const bool fresh = !live[index];
    if (fresh) live[index] = std::make_unique<CRoom>();
    g_World.room_index = index;
    g_World.room = live[index].get();
    if (!fresh) {
        take_out_again(*g_World.room);
    } else if (const CRoom* source = Room_Get(index)) {
        g_World.room->CopyFrom(*source, true);
    }
    return fresh;
}

// The layer of the name that it lay on, made if need be; -1 leaves the choice to its depth.
int layer_for(CRoom& room, const CarriedInstance& carried) {
    if (!carried.layer_name) return -1;
    const RoomLayer* layer = Layer_FindByName(room, *carried.layer_name);
    return layer ? layer->id : Layer_Create(room, to_int(carried.instance->i_depth), *carried.layer_name).id;
}

void bring_in(CRoom& room, const CarriedInstance& carried) {
    CInstance* instance = carried.instance;
    const int layer_id = layer_for(room, carried);
    if (CInstance* namesake = Instance_FindById(instance->i_id)) {
        // A persistent room has kept an instance of this id, which now becomes the carried one. It keeps its
        // place in the order of the room's events.
        Layer_RemoveInstance(room, *namesake);
        namesake->Unlink();
        namesake->CopyFrom(*instance, false);
        namesake->ClearFlag(InstanceFlag::kInInactiveList);
        instance = namesake;
    } else if (const InstanceElement* placed = Layer_FindInstanceElement(room, instance->i_id)) {
        Layer_DestroyElementById(room, placed->id, true, false);
    }
    Object_AddInstance(instance->m_pObject, instance);
    instance->SetFlag(InstanceFlag::kCarriedIn);
    instance->i_layer = layer_id;
    instance->InvalidateBox();
    instance->RecreatePhysicsBody(&room);
    room.AddInstance(*instance);
}

void create(CInstance& instance, int& step) {
    const auto perform = [&](int event) {
        PerformEvent(&instance, &instance, instance.i_objectindex, event, 0);
    };
    const auto run = [&](const CCode* code) {
        if (code) Code_Execute(*code, &instance, &instance);
    };
    constexpr int kSteps = 4;
    while (step < kSteps) {
        switch (step++) {
            case 0: perform(kEventPreCreate); break;
            case 1: run(instance.m_pPreCreateCode); break;
            case 2: perform(kEventCreate); break;
            case 3: run(instance.m_pCreationCode); break;
        }
    }
    instance.SetFlag(InstanceFlag::kCreated);
}

void create_placed_instances(CRoom& room) {
    int& step = g_World.room_start.creation_step;
    for (; !room.created_ids.empty(); room.created_ids.pop_front(), step = 0) {
        CInstance* instance = Instance_FindById(room.created_ids.front());
        if (!instance) continue;
        if (instance->HasFlag(InstanceFlag::kCarriedIn)) {
            instance->ClearFlag(InstanceFlag::kCarriedIn);
        } else if (step > 0 || !instance->HasFlag(InstanceFlag::kGone)) {
            create(*instance, step);
        }
    }
}

// Like PerformEventAll, or the rest of it. A game that is saved meanwhile notes who is next.
void perform_on_all(int subtype) {
    RoomStart& start = g_World.room_start;
    if (!start.in_pass && RoomChangePending()) return;
    CInstance* next = std::exchange(start.in_pass, true) ? Instance_FindById(start.next_instance)
                                                         : World_ActiveInstances().front();
    EventBroadcast broadcast;
    while (next) {
        CInstance* instance = std::exchange(next, next->m_roomLink.next_instance());
        start.next_instance = next ? next->i_id : -1;
        if (!broadcast.Reaches(*instance)) break;
        if (instance->IsAlive())
            PerformEvent(instance, instance, instance->i_objectindex, kEventOther, subtype);
    }
    start.in_pass = false;
}

void run_creation_code(const CCode& code) {
    const ScopedValue event(g_World.event, {.object = -1, .type = kEventRoomCreation, .number = -1});
    ZVObjectBase* self = Struct_Create();
    Code_Execute(code, self, self);
}

}  // namespace

void SwitchRoom(int index) {
    Debug_QueueMessage(DebugMessageKind::Game, format("Room switch from %s to %s",
                                                      Room_GetName(g_World.room_index), Room_GetName(index)));
    Run_EndRoom(false);
    Run_StartRoom(index, false);
}

void Run_EndRoom(bool game_ending) {
    if (!g_World.room) return;
    CRoom& room = *g_World.room;
    RoomTable& rooms = Room_Table();
    settle(room, true);
    perform_end_events(room, game_ending);
    const ScopedValue closing(g_World.room_closing, true);
    mark_cameras(room);
    VirtualKey_ClearAll();
    IO_ExpectNoText();
    // Sequences destroy or let go of their instances before the persistent ones among them are picked.
    end_sequences(room);
    ParticleSystem_RoomEnd();
    Run_ApplyActivationChanges();

    rooms.carried = pick_carried_instances(room);
    if (room.persistent) {
        // As the game ends, its Clean Up events may save it, and these instances belong to it.
        if (!game_ending) {
            for (const CarriedInstance& carried : rooms.carried) room.RemoveInstance(*carried.instance);
        }
        settle(room, true);
        put_away(room);
    } else {
        settle(room, true);
        Layer_RoomEnd(room);
        room.Close();
        g_World.room = nullptr;
        rooms.live[g_World.room_index].reset();
    }
    // Those events may save the game, and it needs its cameras.
    if (Data_LayerMode()) Camera_RoomEnd();
    g_World.activation_changes.clear();
    Deletable_FreeKept();  // before the next room makes its own
}

void Run_StartRoom(int index, bool game_starting) {
    g_World.room_request = kNoRoomChange;
    if (game_starting) IO_Clear();
    ParticleEffect_Clear();

    g_DebugConsole.Output("Entering room %s\n", Room_GetName(index));
    const bool fresh = enter(index);
    CRoom& room = *g_World.room;
    if (Data_LayerMode()) Camera_RoomStart();
    Layer_RoomStart(room);
    ParticleSystem_RoomStart();
    Room_UpdateScreenSize();
    for (const CarriedInstance& carried : std::exchange(Room_Table().carried, {})) bring_in(room, carried);

    g_World.room_start = {
        .creation = true, .game_start = game_starting, .creation_code = fresh, .room_start = true};
    Run_GoOnStarting();
}

void Run_GoOnStarting() {
    RoomStart& start = g_World.room_start;
    if (!start.room_start) return;
    CRoom& room = *g_World.room;
    if (start.creation) {
        create_placed_instances(room);
        start.creation = false;
        settle(room, false);
    }
    if (start.game_start) {
        perform_on_all(kOtherGameStart);
        start.game_start = false;
        settle(room, false);
    }
    if (std::exchange(start.creation_code, false) && room.creation_code)
        run_creation_code(*room.creation_code);
    perform_on_all(kOtherRoomStart);
    Effects_BroadcastLayerEvent("room_start");
    start.room_start = false;
    settle(room, false);
}

}  // namespace skl
