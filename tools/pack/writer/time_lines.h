// Writes the chunk TMLN.
#pragma once

#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

struct TimeLine {
    struct Moment {
        int step = 0;
        std::string function;  // its name in the code table
    };

    std::string name{};             // the empty name leaves a hole in the table
    std::vector<Moment> moments{};  // by ascending step
};

void write_time_lines(ImageWriter& out, const std::vector<TimeLine>& time_lines);

}  // namespace pack
