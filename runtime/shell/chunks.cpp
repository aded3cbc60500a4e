#include "runtime/shell/chunks.h"

#include "runtime/audio/sounds.h"
#include "runtime/data/game_data.h"
#include "runtime/draw/font_table.h"
#include "runtime/extensions/extensions.h"
#include "runtime/graphics/effects/definition.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/textures/texture_groups.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/particles/assets.h"
#include "runtime/particles/particles.h"
#include "runtime/sequences/curves/curve_chunk.h"
#include "runtime/sequences/model/sequence_chunk.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/objects/object_table.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/timeline.h"

namespace skl {

// The order is that of the assets' needs, whatever order the file has.
void GameData_ProcessChunks(const Container& file) {
    file.read("EXTN", Extension_Load);

    if (g_GameData.options.audio_enabled) {
        file.read("SOND", Audio_Load);
        file.read("AGRP", AudioGroup_Load);
        file.read("AUDO", [](Chunk chunk) { Audio_WAVs(chunk); });
    }

    file.read("TPAG", TexturePage_LoadChunk);
    file.read("EMBI", DataImage_LoadChunk);
    Particles_BindShapeImages();
    file.read("TGIN", TextureGroup_LoadChunk);
    file.read("TXTR", Texture_LoadChunk);
    file.read("SHDR", Shader_LoadChunk);
    file.read("FEDS", Effects_LoadChunk);

    file.read("ACRV", AnimCurve_LoadChunk);
    file.read("SPRT", Sprite_LoadChunk);
    file.read("SEQN", Sequence_LoadChunk);
    file.read("FONT", Font_LoadChunk);

    file.read("PATH", Path_LoadChunk);
    file.read("TMLN", TimeLine_LoadChunk);
    file.read("PSEM", Particle_LoadPSEM);
    file.read("PSYS", Particle_LoadPSYS);

    file.read("OBJT", Object_LoadChunk);
    file.read("BGND", Background_Load);
    file.read("ROOM", Room_Load);
}

}  // namespace skl
