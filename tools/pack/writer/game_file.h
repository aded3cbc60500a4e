// A whole data file as plain records, and the function that turns them into bytes.
#pragma once

#include <string>
#include <vector>

#include "runtime/base/bytes.h"
#include "tools/pack/writer/curves.h"
#include "tools/pack/writer/extensions.h"
#include "tools/pack/writer/fonts.h"
#include "tools/pack/writer/header.h"
#include "tools/pack/writer/objects.h"
#include "tools/pack/writer/particles.h"
#include "tools/pack/writer/paths.h"
#include "tools/pack/writer/room.h"
#include "tools/pack/writer/sequences.h"
#include "tools/pack/writer/shaders.h"
#include "tools/pack/writer/sounds.h"
#include "tools/pack/writer/sprites.h"
#include "tools/pack/writer/textures.h"
#include "tools/pack/writer/tileset.h"
#include "tools/pack/writer/time_lines.h"

namespace pack {

// An asset's index is its position in its list. Code is given by the names of the game's functions.
struct GameFile {
    Header header;
    Options options;
    std::vector<std::string> global_scripts;
    std::vector<std::string> game_end_code;
    std::vector<Extension> extensions;

    // Sound
    std::vector<Sound> sounds;
    std::vector<std::string> audio_groups;

    // Textures and shaders
    Textures textures;
    std::vector<Shader> shaders;
    std::vector<Effect> effects;

    // Sprites
    std::vector<Sprite> sprites;

    // Animation curves and sequences
    std::vector<Curve> curves;
    std::vector<Sequence> sequences;

    // Fonts
    std::vector<Font> fonts;

    // Paths and time lines
    std::vector<Path> paths;
    std::vector<TimeLine> time_lines;

    // Particles
    std::vector<ParticleEmitter> particle_emitters;
    std::vector<ParticleSystem> particle_systems;

    // Objects
    std::vector<std::optional<ObjectRecord>> objects;

    // Tile sets and rooms
    std::vector<TilesetRecord> tilesets;
    std::vector<RoomRecord> rooms;
};

skl::Bytes write_game_file(const GameFile& game);

}  // namespace pack
