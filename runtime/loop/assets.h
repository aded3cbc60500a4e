// Assets of all kinds by their names.
#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace skl {

// Scripts see these numbers.
enum class AssetKind {
    Unknown = -1,
    Object = 0,
    Sprite = 1,
    Sound = 2,
    Room = 3,
    Path = 5,
    Script = 6,
    Font = 7,
    TimeLine = 8,
    TileSet = 9,
    Shader = 10,
    Sequence = 11,
    AnimationCurve = 12,
};

struct AssetId {
    AssetKind kind = AssetKind::Unknown;
    int index = -1;  // a script's function id
};

// The lowest kind wins when a name is used twice.
AssetId Asset_Find(std::string_view name);
inline int Asset_FindIndexByName(std::string_view name) { return Asset_Find(name).index; }

std::optional<std::string> Asset_GetNameByKind(int index, AssetKind kind);

}  // namespace skl
