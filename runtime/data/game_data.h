// What the data file says about the game as a whole: its header, its options and its code records.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "runtime/base/data_flags.h"

namespace skl {

class CCode;
class Container;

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
    uint32_t flags = kHeaderKeepAspectRatio | kHeaderShowCursor;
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
    uint32_t window_colour = 0;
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

// These fill g_GameData and throw ReadError. The first reads the header and the options; the second binds the
// code records to the game's functions and reads the two lists of code, and precedes all other chunks.
void Data_ReadHeader(const Container& file);
void Data_BindCode(const Container& file);

}  // namespace skl
