// The sprites of the content, drawn.
#pragma once

#include "tools/pack/art/painter.h"
#include "tools/pack/assets/atlas.h"
#include "tools/pack/writer/sprites.h"

namespace pack {

struct DrawnSprite {
    std::string name;
    const Node* node;
    std::vector<Canvas> frames;
    Box frame;  // both relative to the origin
    Box mask;
    enum { kRectangle, kPrecise, kPreciseByFrame } collision = kRectangle;
    float speed = 0;  // frames per second
};

class SpriteSet {
public:
    // Sprites that are not in the table follow it, in the order of their files.
    SpriteSet(const Content& content, Painter& painter);

    int find(const std::string& name) const;  // -1 for none
    int index_of(const std::string& name, const Statement& user) const;
    const std::map<int, DrawnSprite>& all() const { return sprites_; }

    std::vector<Sprite> records(Atlas& atlas) const;

private:
    std::map<int, DrawnSprite> sprites_;
    std::map<std::string, int> indices_;
};

}  // namespace pack
