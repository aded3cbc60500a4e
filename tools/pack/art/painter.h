// Carries out the drawing statements of images, sprite frames and room scenery, on any number of threads.
#pragma once

#include <mutex>

#include "tools/pack/art/palette.h"
#include "tools/pack/art/shapes.h"

namespace pack {

class Painter {
public:
    explicit Painter(const Content& content) : content_(content), palette_(content.colours) {}

    const Palette& palette() const { return palette_; }

    // A named image; the options of `user` give its parameters.
    const Canvas& image(const std::string& name, const Statement& user);

    // Draws the statements below `block`.
    void paint_children(Canvas& canvas, const Statement& block);

    // `put`, and any statement with the same arguments.
    void put(Canvas& canvas, const Statement& statement);

private:
    using ImageKey = std::pair<std::string, Scope>;  // the name and the parameters

    const Canvas* known_image(const ImageKey& key);
    void paint(Canvas& canvas, const Statement& statement);
    bool change_whole(Canvas& canvas, const Statement& statement) const;
    Canvas part(const Statement& statement);
    Canvas grid(const Statement& statement) const;
    Canvas solid(const Canvas& silhouette, double bevel, const Statement& statement) const;
    Canvas gradient(const Statement& statement) const;
    Canvas speckles(const Statement& statement) const;
    void place(Canvas& canvas, Canvas part, Point at, const Statement& statement) const;

    const Content& content_;
    Palette palette_;
    std::map<ImageKey, Canvas> images_;
    std::mutex images_mutex_;
};

Point point_at(const Statement& statement, size_t i);
Point point_option(const Statement& statement, const std::string& key, Point fallback = {});
// From the words "x,y w,h".
Box box_at(const Statement& statement, size_t i);

// The rows of a `grid` statement, without their leading '|'.
std::vector<std::string> grid_rows(const Statement& grid);

// Scales about the origin, mirroring for a negative factor, then turns counter-clockwise.
Canvas transformed(Canvas picture, Vector scale, double degrees);

void overlay(Canvas& canvas, const Canvas& picture, Point at = {});

}  // namespace pack
