#include "runtime/loop/assets.h"

#include "runtime/audio/sounds.h"
#include "runtime/core/calls/code.h"
#include "runtime/draw/font_table.h"
#include "runtime/graphics/shader.h"
#include "runtime/sequences/model/sequence.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/timeline.h"

namespace skl {
namespace {

struct AssetTable {
    AssetKind kind;
    int (*find)(std::string_view name);
    std::optional<std::string> (*name_of)(int index);
};

template <auto Exists, auto GetName>
std::optional<std::string> name_of(int index) {
    return Exists(index) ? std::optional<std::string>(GetName(index)) : std::nullopt;
}

const CCode* script_of(int id) {
    return id >= kFirstScriptId ? Script_ByIndex(id - kFirstScriptId) : nullptr;
}
std::string_view script_name(int id) { return script_of(id)->script_name(); }

constexpr AssetTable kTables[] = {
    {AssetKind::Object, Object_Find, name_of<Object_Exists, Object_GetName>},
    {AssetKind::Sprite, Sprite_Find, name_of<Sprite_Exists, Sprite_GetName>},
    {AssetKind::Sound, Audio_FindSoundByName, name_of<Audio_GetSoundName, Audio_GetSoundName>},
    {AssetKind::Room, Room_FindByName, name_of<Room_Exists, Room_GetName>},
    {AssetKind::Path, Path_Find, name_of<Path_Exists, Path_GetName>},
    {AssetKind::Script, Script_IdOfName, name_of<script_of, script_name>},
    {AssetKind::Font, Font_FindByName, name_of<Font_Exists, Font_GetName>},
    {AssetKind::TimeLine, TimeLine_Find, name_of<TimeLine_Exists, TimeLine_GetName>},
    {AssetKind::TileSet, Background_FindByName, name_of<Background_Exists, Background_GetName>},
    {AssetKind::Shader, Shader_FindByName, name_of<Shader_Exists, Shader_GetName>},
    {AssetKind::Sequence, Sequence_FindIndexByName, name_of<Sequence_GetName, Sequence_GetName>},
    {AssetKind::AnimationCurve, AnimCurve_FindByName, name_of<AnimCurve_GetName, AnimCurve_GetName>},
};

}  // namespace

AssetId Asset_Find(std::string_view name) {
    for (const AssetTable& table : kTables) {
        if (const int index = table.find(name); index >= 0) return {table.kind, index};
    }
    return {};
}

std::optional<std::string> Asset_GetNameByKind(int index, AssetKind kind) {
    for (const AssetTable& table : kTables) {
        if (table.kind == kind) return table.name_of(index);
    }
    return std::nullopt;
}

}  // namespace skl
