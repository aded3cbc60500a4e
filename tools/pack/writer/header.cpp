#include "tools/pack/writer/header.h"

namespace pack {
namespace {

// The fields that later versions of the format put between the ids and the room order.
void write_versioned_fields(ImageWriter& out, const Header& header) {
    const int version = header.format_version;
    if (version < 8) return;
    out.i32(header.major_version);
    out.i32(header.minor_version);
    out.zeros(8);  // release and build
    out.i32(header.window_width);
    out.i32(header.window_height);
    out.u32(header.flags);
    out.zeros(28);  // a checksum, a digest and the time of packing
    if (version >= 10) out.text(header.display_name);
    if (version >= 11) out.zeros(8);
    if (version >= 12) out.u64(header.feature_flags);
    if (version >= 13) out.zeros(4);
    if (version >= 14) out.zeros(4);
}

}  // namespace

void write_header(ImageWriter& out, const Header& header) {
    out.chunk("GEN8", [&] {
        out.u8(header.debugger_disabled);
        out.u8(static_cast<uint8_t>(header.format_version));
        out.zeros(10);  // padding, and the names of the project's file and configuration
        out.i32(header.last_instance_id);
        out.i32(header.last_tile_id);
        out.i32(header.game_id);
        out.zeros(16);
        out.text(header.project_name);
        write_versioned_fields(out, header);
        out.u32(header.room_order.size());
        for (const int room : header.room_order) out.i32(room);
        if (header.major_version >= 2) out.f32(header.frame_rate);
    });
}

void write_options(ImageWriter& out, const Options& options) {
    out.chunk("OPTN", [&] {
        out.u32(options.flags);
        out.u32(options.window_colour);
        out.u32(options.constants.size());
        for (const auto& [name, value] : options.constants) {
            out.text(name);
            out.text(value);
        }
    });
}

}  // namespace pack
