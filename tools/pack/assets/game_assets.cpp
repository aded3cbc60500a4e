#include "tools/pack/assets/game_assets.h"

#include "tools/pack/assets/groups.h"
#include "tools/pack/parallel.h"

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

std::vector<const Node*> matching(const Definitions& definitions, const std::string& filter) {
    std::vector<const Node*> nodes;
    for (const auto& [name, node] : definitions.all()) {
        if ((node->file + " " + name).find(filter) != std::string::npos) nodes.push_back(node);
    }
    return nodes;
}

}  // namespace

GameAssets::GameAssets(const Content& source, FunctionNames game_functions, const std::string& filter)
    : content(source),
      functions(std::move(game_functions)),
      painter(content),
      sprites(content, painter),
      objects(build_objects(content, sprites, functions)),
      rooms(content.room_table.size()) {
    const std::vector<const Node*> chosen_rooms = matching(content.rooms, filter);
    for (const Node* node : matching(content.sprites, filter))
        chosen_sprites.push_back(sprites.find(Statement(*node).word(1)));

    // The rooms take longest, so they start first.
    in_parallel(chosen_rooms.size() + chosen_sprites.size(), [&](size_t i) {
        if (i >= chosen_rooms.size()) {
            sprites.at(chosen_sprites[i - chosen_rooms.size()]);
            return;
        }
        const Statement header(*chosen_rooms[i]);
        const int index = content.room_table.index_of(header.word(1), *header.node);
        rooms[index] = draw_room(*header.node, content, painter, sprites, objects, functions);
    });
}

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
    Atlas::Packed packed = atlas.finish(painter.palette());
    packed.textures.groups = texture_groups(rooms, sprites, objects, packed);
    file.textures = std::move(packed.textures);
    return file;
}

}  // namespace pack
