// Writes the chunk PATH.
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct Path {
    struct Point {
        float x = 0;
        float y = 0;
        float speed = 100;
    };

    std::string name{};  // the empty name leaves a hole in the table
    bool smooth = false;
    bool closed = false;
    int precision = 4;
    std::vector<Point> points{};
};

void write_paths(ImageWriter& out, const std::vector<Path>& paths);

}  // namespace pack
