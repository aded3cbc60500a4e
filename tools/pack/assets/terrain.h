// A room's terrain: a grid of materials, from which both its picture and its ground and wall instances come.
#pragma once

#include "tools/pack/art/painter.h"

namespace pack {

class Terrain {
public:
    static constexpr int kCell = 8;

    // Something to stand on or to be stopped by: the object's mask is stretched over the box.
    struct Piece {
        std::string object;
        Box box;
        bool mirrored = false;
        const Node* node;
    };

    Terrain(const Node& definition, Painter& painter, Point room_size);

    // Takes `grid`, `fill` and `slope`; false for any other statement.
    bool read(const Statement& statement);

    Canvas picture() const;
    std::vector<Piece> pieces() const;

private:
    // Each picture repeats over the room. An edge's origin lies on the edge.
    struct Material {
        std::string object;
        const Node* node;
        bool backdrop;  // does not hide the edges of its neighbours
        bool one_way;   // only the top of it can be stood on
        Canvas fill, top, bottom, left, right;
    };

    struct Slope {
        char material;
        std::string object;
        Point from, to;  // left to right
        const Node* node;

        Box box() const;
        int surface_at(int x) const;
    };

    void fill(const Box& box, char material, const Statement& statement);
    bool is_open(int column, int row, Colour material) const;
    void draw_sides(Canvas& canvas, int column, int row) const;
    void draw_top(Canvas& canvas, int column, int row) const;
    void draw_slope(Canvas& canvas, const Slope& slope) const;

    std::map<Colour, Material> materials_;
    Canvas cells_;
    std::vector<Slope> slopes_;
};

}  // namespace pack
