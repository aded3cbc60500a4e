// The rooms of the content: their backdrops, their painted layers and their placed instances.
#pragma once

#include "tools/pack/assets/objects.h"
#include "tools/pack/writer/game_file.h"

namespace pack {

struct PaintedLayer {
    std::string name;
    int depth;
    Canvas picture;
};

struct DrawnRoom {
    const Node* node = nullptr;
    RoomRecord record;  // still without the tile layers
    std::vector<PaintedLayer> painted;
};

// By index.
std::vector<DrawnRoom> draw_rooms(const Content& content, Painter& painter, const SpriteSet& sprites,
                                  const ObjectRecords& objects, const FunctionNames& functions);

// Cuts the painted layers into tiles, and adds the room and its tile set to the file.
void add_room(GameFile& file, const DrawnRoom& room, Atlas& atlas);

}  // namespace pack
