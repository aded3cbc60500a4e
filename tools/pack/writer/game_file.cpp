#include "tools/pack/writer/game_file.h"

namespace pack {
namespace {

void write_code_list(ImageWriter& out, std::string_view tag, const std::vector<std::string>& functions) {
    out.chunk(tag, [&] {
        out.u32(functions.size());
        for (const std::string& function : functions) out.i32(out.code_index(function));
    });
}

}  // namespace

skl::Bytes write_game_file(const GameFile& game) {
    ImageWriter out;
    write_header(out, game.header);
    write_options(out, game.options);
    write_code_list(out, "GLOB", game.global_scripts);
    write_code_list(out, "GMEN", game.game_end_code);
    write_extensions(out, game.extensions);

    // Sound

    // Textures and shaders
    write_textures(out, game.textures);

    // Sprites
    write_sprites(out, game.sprites);

    // Fonts
    write_fonts(out, game.fonts, game.header.format_version);

    // Paths and time lines

    // Objects
    write_objects(out, game.objects);

    // Tile sets and rooms

    return out.finish();
}

}  // namespace pack
