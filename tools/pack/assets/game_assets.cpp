#include "tools/pack/assets/game_assets.h"

namespace pack {
namespace {

void describe_game(GameFile& file, const Content& content) {
    for (const auto& [name, node] : content.settings.all()) {
        const Statement game(*node);
        const Point window =
            point_option(game, "window", {file.header.window_width, file.header.window_height});
        file.header.project_name = file.header.display_name = game.word(1);
        file.header.window_width = window.x;
        file.header.window_height = window.y;
        game.check_used();
    }
    file.header.flags |= skl::kHeaderResizable;
    file.options.flags = skl::kOptionIntegerBoundingBoxes;
}

// The source of a shader lies beside the file that lists it.
void add_shaders(GameFile& file, const Content& content) {
    for (const auto& [index, row] : content.shader_table.rows()) {
        if (index != std::ssize(file.shaders)) row.node->fail("shaders are numbered without gaps");
        const std::filesystem::path folder = std::filesystem::path(row.node->file).parent_path();
        file.shaders.push_back({row.name, read_file(folder / (row.name + ".frag"))});
    }
}

}  // namespace

GameAssets::GameAssets(const Content& source, FunctionNames game_functions)
    : content(source),
      functions(std::move(game_functions)),
      painter(content),
      sprites(content, painter),
      objects(build_objects(content, sprites, functions)),
      rooms(draw_rooms(content, painter, sprites, objects, functions)) {}

GameFile GameAssets::file() const {
    GameFile file;
    describe_game(file, content);
    add_shaders(file, content);
    for (const std::string& function : functions) {
        if (function.starts_with("skl_GlobalScript_")) file.global_scripts.push_back(function);
    }
    Atlas atlas;
    file.sprites = sprites.records(atlas);
    file.objects = objects;
    for (const DrawnRoom& room : rooms) add_room(file, room, atlas);
    file.textures = atlas.finish(painter.palette());
    return file;
}

}  // namespace pack
