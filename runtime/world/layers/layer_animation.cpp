// Scrolls layers and steps through the frames of their backgrounds, sprites and tilemaps.
#include <cmath>

#include "runtime/data/game_data.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/time/game_speed.h"

namespace skl {
namespace {

void wrap_once(float& index, int sprite) {
    const auto count = static_cast<float>(Sprite_GetFrameCount(sprite));
    if (index >= count) {
        index -= count;
    } else if (index < 0) {
        index += count;
    }
}

void animate(BackgroundElement& background, float fps) {
    if (background.speedType == kElementSpeedPerStep) {
        background.imageIndex += background.imageSpeed;
    } else if (fps != 0) {
        background.imageIndex += background.imageSpeed / fps;
    }
    wrap_once(background.imageIndex, background.sprite);
}

void animate(SpriteElement& element, float fps) {
    const CSprite* sprite = Sprite_Get(element.sprite);
    if (!sprite) return;
    const float rate = sprite->playback_speed_type == PlaybackSpeedType::FramesPerSecond ? fps : 1;
    const float frames_per_step = fps != 0 ? sprite->playback_speed / rate : 0;
    if (const FrameSequence* sequence = g_WorldHooks.sequences.of_sprite(sprite)) {
        const float from = element.sequencePos;
        const auto step = [&] { return frames_per_step * element.sequenceDir * element.imageSpeed; };
        element.sequencePos += step();
        sequence->ApplyLoopMode(element.sequencePos, element.sequenceDir);
        element.imageIndex = sequence->FrameAt(element.sequencePos);
        sequence->QueueMessageEvents(element.id, from, element.sequencePos, step());
        return;
    }
    element.imageIndex += frames_per_step * element.imageSpeed;
    wrap_once(element.imageIndex, element.sprite);
}

void animate(TilemapElement& tilemap, double fps) {
    const CBackground* tileset = Background_Get(tilemap.tileset);
    if (!tileset) return;
    if (tileset->frame_time_us == 0 || tileset->frames_per_tile == 0 || fps == 0) {
        tilemap.frame = 0;
        return;
    }
    const auto step = static_cast<float>(1e6 / static_cast<double>(tileset->frame_time_us) / fps);
    tilemap.frame = std::fmod(tilemap.frame + step, static_cast<float>(tileset->frames_per_tile));
}

void animate(RoomLayer& layer, double fps) {
    for (LayerElement& element : layer.elements) {
        if (auto* background = element.As<BackgroundElement>()) animate(*background, static_cast<float>(fps));
        if (auto* sprite = element.As<SpriteElement>()) animate(*sprite, static_cast<float>(fps));
        if (auto* tilemap = element.As<TilemapElement>()) animate(*tilemap, fps);
        if (Element_IsInInactiveList(element)) return;
    }
}

}  // namespace

int Sprite_GetFrameCount(int index) {
    const CSprite* sprite = Sprite_Get(index);
    if (!sprite) return 0;
    if (sprite->type != SpriteKind::Skeleton) return sprite->num_subimages;
    return g_WorldHooks.skeletons.frame_count(*sprite).value_or(1);
}

void BackgroundElement::SetImageIndex(float index) {
    imageIndex = Math_FModPositive(index, static_cast<float>(Sprite_GetFrameCount(sprite)));
}

void SpriteElement::SetImageIndex(float index) {
    const FrameSequence* sequence = g_WorldHooks.sequences.of_sprite(Sprite_Get(sprite));
    if (sequence && sequence->KeyCount() > 0) {
        index = std::isfinite(index) ? Math_FModPositive(index, static_cast<float>(sequence->KeyCount())) : 0;
        const int key_index = std::min(to_int(index), sequence->KeyCount() - 1);
        const FrameSequence::Key key = sequence->KeyAt(key_index);
        sequencePos = key.start + (index - static_cast<float>(key_index)) * key.length;
    }
    imageIndex = index;
}

void CRoom::LayerPreStep() {
    if (!Data_LayerMode()) return;
    const double fps = GameSpeed_GetFPS();
    for (RoomLayer& layer : layers.list) {
        layer.x += layer.hspeed;
        layer.y += layer.vspeed;
        if (layer.other_elements > 0) animate(layer, fps);
    }
}

}  // namespace skl
