// All of the content's pictures, objects and rooms, checked and drawn, and the data file that holds them.
#pragma once

#include "tools/pack/assets/rooms.h"

namespace pack {

struct GameAssets {
    // Throws ContentError for bad content.
    GameAssets(const Content& source, FunctionNames game_functions);

    // Complete but for the sounds.
    GameFile file() const;

    const Content& content;
    FunctionNames functions;
    Painter painter;
    SpriteSet sprites;
    ObjectRecords objects;
    std::vector<DrawnRoom> rooms;
};

}  // namespace pack
