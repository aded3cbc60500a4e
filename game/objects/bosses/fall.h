// The picture of a boss's end. All of it is only seen: it neither hurts nor draws random numbers.
#pragma once

#include "game/objects/bosses/shards.h"

namespace game {

Picture picture_of(Self instance);

inline constexpr int kBehindWrecksDepth = 12;  // for what bursts while a boss before it is falling

// What the fall of a boss with the sprite s_enemy53 shows is found by name, if it exists: s_enemy53_wreck is
// what stays of it, s_enemy53_wreck_aloft the same without what lies on the ground, and s_enemy53_blast its
// fire.
struct Fall {
    bool drops = false;            // the wreck falls to the ground
    std::vector<Picture> parts{};  // what there was to see of the boss beside its sprite, from the back
    int delay = 0;                 // steps for which its picture still trembles
    std::string_view wreck{};      // where its sprite is not the only one with a wreck
    int depth = 7;                 // in front of the bosses, behind the players
};

// For a part that goes before the boss does, or with it: its picture stays until the boss falls.
void leave_picture(Self part);

// The boss turns white and bursts into the pieces of its own picture, which lie where they fall. If it lives
// on, it is unseen from now on, and where its wreck is.
void fall_apart(Self self, const Fall& fall = {});

inline constexpr int kBackdropDepth = 49;
// The same a little later for a layer of the room that shows this sprite at this place. Where the room has no
// layer of this name there is nothing to fall.
void take_backdrop_along(std::string_view layer, std::string_view sprite, Point at, int delay,
                         int at_depth = kBackdropDepth);

}  // namespace game
