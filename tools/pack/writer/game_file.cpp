#include "tools/pack/writer/game_file.h"

namespace pack {
namespace {

void write_code_list(ImageWriter& out, std::string_view tag, const std::vector<std::string>& functions) {
    out.chunk(tag, [&] {
        out.u32(functions.size());
        for (const std::string& function : functions) out.i32(out.code_index(function));
    });
}

// Unless the header says otherwise, the rooms are played in the order of their list.
Header completed_header(const GameFile& game) {
    Header header = game.header;
    header.last_instance_id = std::max(header.last_instance_id, last_instance_id(game.rooms));
    for (int index = 0; game.header.room_order.empty() && index < std::ssize(game.rooms); ++index) {
        if (!game.rooms[index].name.empty()) header.room_order.push_back(index);
    }
    return header;
}

}  // namespace

skl::Bytes write_game_file(const GameFile& game) {
    ImageWriter out;
    write_header(out, completed_header(game));
    write_options(out, game.options);
    write_code_list(out, "GLOB", game.global_scripts);
    write_code_list(out, "GMEN", game.game_end_code);
    write_extensions(out, game.extensions);

    // Sound
    write_sounds(out, game.sounds, game.audio_groups);

    // Textures and shaders
    write_textures(out, game.textures);
    write_shaders(out, game.shaders);
    write_effects(out, game.effects);

    // Sprites
    write_sprites(out, game.sprites);

    // Animation curves and sequences
    write_curves(out, game.curves);
    write_sequences(out, game.sequences);

    // Fonts
    write_fonts(out, game.fonts, game.header.format_version);

    // Paths and time lines
    write_paths(out, game.paths);
    write_time_lines(out, game.time_lines);

    // Particles
    write_particles(out, game.particle_emitters, game.particle_systems);

    // Objects
    write_objects(out, game.objects);

    // Tile sets and rooms
    write_tilesets(out, game.tilesets);
    write_rooms(out, game.rooms);

    return out.finish();
}

}  // namespace pack
