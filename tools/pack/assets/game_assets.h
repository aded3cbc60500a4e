// All of the content's pictures, objects and rooms, checked and drawn, and the data file that holds them.
#pragma once

#include "tools/pack/assets/rooms.h"

namespace pack {

struct GameAssets {
    // Draws the sprites and rooms whose file or name contains `filter`. Throws ContentError for bad content.
    GameAssets(const Content& source, FunctionNames game_functions, const std::string& filter = "");

    // Complete but for the sounds, when there was no filter.
    GameFile file() const;

    const Content& content;
    FunctionNames functions;
    Painter painter;
    SpriteSet sprites;
    ObjectRecords objects;
    std::vector<int> chosen_sprites;  // in the order of their files
    std::vector<DrawnRoom> rooms;     // by index; those not drawn have no node
};

}  // namespace pack
