// The chunks GEN8 and OPTN: what holds for the game as a whole.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "runtime/base/data_flags.h"
#include "tools/pack/writer/image_writer.h"

namespace pack {

struct Header {
    bool debugger_disabled = false;
    int format_version = 17;
    int major_version = 2;
    int minor_version = 0;
    int last_instance_id = 100000;
    int last_tile_id = 10000000;
    int game_id = 0;
    std::string project_name = "Game";  // also names the save area
    std::string display_name = "Game";
    int window_width = 640;
    int window_height = 480;
    uint32_t flags = skl::kHeaderKeepAspectRatio | skl::kHeaderShowCursor;
    uint64_t feature_flags = ~uint64_t{0};
    float frame_rate = 60;
    std::vector<int> room_order;
};

struct Options {
    uint32_t flags = 0;  // of skl::OptionFlag
    uint32_t window_colour = 0;
    std::map<std::string, std::string> constants;
};

void write_header(ImageWriter& out, const Header& header);
void write_options(ImageWriter& out, const Options& options);

}  // namespace pack
