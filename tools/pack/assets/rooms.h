// The rooms of the content: their backdrops, their painted layers and their placed instances.
#pragma once

#include "tools/pack/assets/objects.h"
#include "tools/pack/assets/tiles.h"
#include "tools/pack/writer/game_file.h"

namespace pack {

inline constexpr Point kViewSize{416, 240};

struct DrawnRoom {
    const Node* node = nullptr;
    RoomRecord record;           // its tile layers do not name their tile set yet
    std::optional<Tiles> tiles;  // when anything is painted
    std::set<std::string> borrowed_stages;
};

DrawnRoom draw_room(const Node& node, const Content& content, Painter& painter, const SpriteSet& sprites,
                    const ObjectRecords& objects, const FunctionNames& functions);

// Adds the room and its tile set to the file.
void add_room(GameFile& file, const DrawnRoom& room, Atlas& atlas);

}  // namespace pack
