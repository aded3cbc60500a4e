#include "runtime/rollback/players.h"

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/draw/circle_sprite.h"
#include "runtime/rollback/game.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/layers/room_layers.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

void set_info_members(ZVObjectBase& object, const RollbackPlayerInfo& info) {
    object.SetMember("player_name", info.name);
    object.SetMember("player_avatar_url", info.avatar_url);
    object.SetMember("player_avatar_sprite", info.avatar_sprite);
    object.SetMember("player_type", info.guest ? "Guest" : "User");
    object.SetMember("player_user_id", info.user_id);
}

// Raises and gives null when the room lacks it.
RoomLayer* players_layer() {
    const std::string& name = g_RollbackSettings.player_layer;
    RoomLayer* layer =
        g_World.room ? Layer_FindByName(*g_World.room, name.empty() ? "Instances" : name) : nullptr;
    if (!layer) {
        Error_Raise(
            "Could not get the layer to create players. You should pass layer name to the "
            "rollback_define_player function or create Instances layer.");
    }
    return layer;
}

void Rollback_CreatePlayer(RoomLayer& layer, int player) {
    g_DebugConsole.Output("Creating player object for player %d.\n", player);
    const int object = g_RollbackSettings.player_object;
    if (object == -1) {
        return g_DebugConsole.Output(
            "If player objects are created manually, make sure they are managed or multiplayer may not work "
            "correctly.\n");
    }
    if (!Object_Exists(object))
        return g_DebugConsole.Output("Could not find the provided player object: %d.\n", object);

    CInstance* instance = g_World.room->CreateInstanceOnLayer(0, 0, &layer, object);
    if (!instance) return;
    if (!instance->HasFlag(InstanceFlag::kManaged))
        return Error_Raise("Player objects must be managed when running multiplayer games.");
    g_Rollback.player_instances[player] = instance->i_id;
    set_info_members(*instance, g_Rollback.players[player]);
    instance->SetMember("player_id", player);
    instance->SetMember("player_local", RValue::boolean(player == g_Rollback.local_player));
    instance->SetMember("player_prefs", Rollback_GetPlayerPrefs(player));
    instance->Perform(kEventPreCreate);
    instance->Perform(kEventCreate);
    instance->SetFlag(InstanceFlag::kCreated);
}

}  // namespace

void Rollback_AddPlayerInfo(int player, bool guest) {
    RollbackPlayerInfo& info = g_Rollback.players[player] = {};
    info.name = format("player %d", player);
    info.guest = guest;
    info.avatar_sprite = Sprite_AddBlank();
    Sprite_CreateCircle(info.avatar_sprite);
}

ZVObjectBase* Rollback_GetInfo(int player) {
    if (player < 0 || player >= g_Rollback.player_count) {
        Error_Raise("Info player_id %d is out of range.", player);
        return nullptr;
    }
    ZVObjectBase* info = Struct_Create();
    set_info_members(*info, g_Rollback.players[player]);
    return info;
}

void Rollback_CreatePlayers() {
    g_DebugConsole.Output("Creating %zu player objects in room.\n", g_Rollback.player_instances.size());
    for (const auto& [player, id] : g_Rollback.player_instances) {
        // Looked up for each, since a Create event can destroy it.
        RoomLayer* layer = players_layer();
        if (!layer) return;
        Rollback_CreatePlayer(*layer, player);
    }
}

}  // namespace skl
