#include "tools/pack/assets/completeness.h"

namespace pack {
namespace {

void require_definitions(const AssetTable& table, const Definitions& definitions, const char* reason) {
    for (const auto& [index, row] : table.rows()) {
        if (!definitions.find(row.name)) row.node->fail("'" + row.name + "' " + reason);
    }
}

void require_bound_creation_codes(const GameAssets& assets) {
    FunctionNames unbound;
    for (const std::string& function : assets.functions) {
        if (function.starts_with("skl_RoomCC_")) unbound.insert(function);
    }
    for (const DrawnRoom& room : assets.rooms) {
        for (const InstanceRecord& instance : room.record.instances) unbound.erase(instance.creation_code);
    }
    if (!unbound.empty()) throw ContentError("no instance is placed with the code " + *unbound.begin());
}

}  // namespace

void require_completeness(const GameAssets& assets) {
    require_definitions(assets.content.sprite_table, assets.content.sprites, "is not drawn");
    require_definitions(assets.content.sound_table, assets.content.sounds, "has no recipe");
    require_definitions(assets.content.room_table, assets.content.rooms, "is not laid out");
    require_bound_creation_codes(assets);
}

}  // namespace pack
