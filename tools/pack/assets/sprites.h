// The sprites of the content, each drawn when it is first asked for.
#pragma once

#include <optional>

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
    // On any thread.
    const DrawnSprite& at(int index) const;

    std::vector<Sprite> records(Atlas& atlas) const;

private:
    struct Entry {
        const Node* node = nullptr;
        mutable std::mutex drawing;
        mutable std::optional<DrawnSprite> drawn;
    };

    const Content& content_;
    Painter& painter_;
    std::map<int, Entry> sprites_;
    std::map<std::string, int> indices_;
};

}  // namespace pack
