#include "runtime/data/game_data.h"

#include <cmath>
#include <cstdlib>

#include "runtime/base/text.h"
#include "runtime/core/calls/code.h"
#include "runtime/data/container.h"

namespace skl {
namespace {

constexpr int kLargestWindow = 16384;

// Each version of the format added fields between the ids and the room order.
void read_versioned_fields(DataReader& in, GameHeader& header) {
    const int version = header.format_version;
    header.major_version = 1;
    if (version < 8) return;
    header.major_version = in.i32();
    header.minor_version = in.i32();
    in.skip(8);
    header.window_width = in.i32();
    header.window_height = in.i32();
    header.flags = in.u32();
    in.skip(28);
    if (version >= 10) header.display_name = in.text();
    if (version >= 11) in.skip(8);
    if (version >= 12) header.feature_flags = in.u64();
    if (version >= 13) in.skip(4);
    if (version >= 14) in.skip(4);
}

void check(const GameHeader& header) {
    for (const int side : {header.window_width, header.window_height}) {
        if (side < 1 || side > kLargestWindow)
            throw ReadError(format("a window cannot measure %d pixels", side));
    }
    if (!std::isfinite(header.frame_rate) || header.frame_rate < 0)
        throw ReadError("the frame rate is invalid");
}

void read_header(const Chunk& chunk) {
    DataReader in = chunk.body;
    GameHeader header;
    header.debugger_disabled = in.u8() != 0;
    header.format_version = in.u8();
    in.skip(10);
    header.last_instance_id = in.i32();
    header.last_tile_id = in.i32();
    header.game_id = in.i32();
    in.skip(16);
    header.project_name = in.text();
    read_versioned_fields(in, header);
    header.room_order.resize(in.count(4));
    for (int& room : header.room_order) room = in.i32();
    if (header.major_version >= 2) header.frame_rate = in.f32();
    check(header);

    GameOptions& options = g_GameData.options;
    options.show_cursor = header.flags & kHeaderShowCursor;
    options.interpolate_textures = header.flags & kHeaderInterpolate;
    options.keep_aspect_ratio = header.flags & kHeaderKeepAspectRatio;
    options.external_calls_disabled = header.flags & kHeaderNoExternalCalls;
    g_GameData.header = std::move(header);
}

void read_options(const Chunk& chunk) {
    DataReader in = chunk.body;
    GameOptions& options = g_GameData.options;
    const uint32_t flags = in.u32();
    options.pause_when_inactive = flags & kOptionPauseWhenInactive;
    options.audio_enabled = !(flags & kOptionNoAudio);
    options.integer_bounding_boxes = flags & kOptionIntegerBoundingBoxes;
    options.sandbox_off = flags & kOptionSandboxOff;
    options.window_colour = in.u32();
    for (uint32_t left = in.count(8); left > 0; --left) {
        const std::string_view name = in.text();
        const std::string_view value = in.text();
        if (name == "@@DrawColour") options.draw_colour = std::strtoul(value.data(), nullptr, 0);
    }
}

void read_code(const Chunk& chunk) {
    for (DataReader record : DataReader(chunk.body).list()) {
        const std::string_view name = record.text();
        const CCode* code = Code_Find(name);
        if (!code) throw ReadError("this program has no function named " + std::string(name));
        g_GameData.code.push_back(code);
    }
}

template <std::vector<const CCode*> GameData::*List>
void read_code_list(const Chunk& chunk) {
    DataReader in = chunk.body;
    for (uint32_t left = in.count(4); left > 0; --left) {
        if (const CCode* code = Data_CodeAt(in.i32())) (g_GameData.*List).push_back(code);
    }
}

}  // namespace

const CCode* Data_CodeAt(int index) {
    if (index == -1) return nullptr;
    if (static_cast<size_t>(index) >= g_GameData.code.size()) {
        throw ReadError(format("there is no code record %d", index));
    }
    return g_GameData.code[index];
}

void Data_ReadHeader(const Container& file) {
    g_GameData = {};
    if (!file.find("GEN8")) throw ReadError("it has no header chunk");
    file.read("GEN8", read_header);
    file.read("OPTN", read_options);
}

void Data_BindCode(const Container& file) {
    file.read("CODE", read_code);
    file.read("GLOB", read_code_list<&GameData::global_scripts>);
    file.read("GMEN", read_code_list<&GameData::game_end_code>);
}

}  // namespace skl
