// What the data file says about the game as a whole: its header, its options and its code records.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace skl {

class CCode;

// The chunk GEN8.
struct GameHeader {
    bool debugger_disabled = true;
    int format_version = 17;
    int major_version = 2;
    int minor_version = 0;
    int last_instance_id = 100000;
    int last_tile_id = 10000000;
    int game_id = 0;
    std::string display_name = "Made with Skelvane";
    std::string project_name;
    int window_width = 640;
    int window_height = 480;
    uint32_t flags = 0;
    uint64_t feature_flags = ~uint64_t{0};
    float frame_rate = 60;
    std::vector<int> room_order;
};

// The chunk OPTN, and the options among the header's flags.
struct GameOptions {
    bool integer_bounding_boxes = false;
    bool sandbox_off = false;
    bool show_cursor = true;
    bool interpolate_textures = false;
    bool keep_aspect_ratio = true;
    bool pause_when_inactive = false;
    bool audio_enabled = true;
    bool external_calls_disabled = false;
    std::optional<uint32_t> draw_colour;
};

struct GameData {
    GameHeader header;
    GameOptions options;
    std::vector<const CCode*> code;  // the functions that the records of CODE were bound to
    std::vector<const CCode*> global_scripts;
    std::vector<const CCode*> game_end_code;
};

inline GameData g_GameData;

// Rooms are built from layers, views have cameras, and the game speed sets the frame rate.
inline bool Data_LayerMode() { return g_GameData.header.major_version >= 2; }

// The function behind a code index in another chunk: null for -1, ReadError for an index outside CODE.
const CCode* Data_CodeAt(int index);

}  // namespace skl
