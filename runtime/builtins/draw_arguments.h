// The runs of arguments that the built-ins for drawing sprites, surfaces and text have in common.
#pragma once

#include "runtime/core/calls/args.h"
#include "runtime/core/reports/error.h"
#include "runtime/graphics/textures/quads.h"
#include "runtime/sprites/sprite.h"
#include "runtime/world/rooms/room.h"
#include "runtime/world/world.h"

namespace skl {

inline QuadRegion Args_Region(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.float32(first + 2), args.float32(first + 3)};
}

inline RectF Args_Edges(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.float32(first + 2), args.float32(first + 3)};
}

inline PixelRect Args_PixelRect(const Args& args, int first) {
    return {args.int32(first), args.int32(first + 1), args.int32(first + 2), args.int32(first + 3)};
}

inline QuadColours Args_CornerColours(const Args& args, int first) {
    return {args.uint32(first), args.uint32(first + 1), args.uint32(first + 2), args.uint32(first + 3)};
}

inline void Args_RefuseSpriteKind(const Args& args, SpriteKind kind) {
    Error_Raise("%s: not supported for %s sprites", args.function(),
                kind == SpriteKind::Vector ? "vector" : "skeleton based");
}

// What the tiled forms cover; nothing without a room.
inline std::optional<QuadRegion> Draw_RoomArea() {
    const CRoom* room = g_World.room;
    if (!room) return std::nullopt;
    return QuadRegion{0, 0, static_cast<float>(room->width), static_cast<float>(room->height)};
}

}  // namespace skl
