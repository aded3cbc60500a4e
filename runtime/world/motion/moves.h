// Moving an instance by a rule: to contact, out of contact, bouncing, sliding, snapping and wrapping.
#pragma once

#include "runtime/world/instances/instance.h"

namespace skl {

// With `against_all` every instance is in the way, otherwise only the solid ones. A distance of 0 or less
// stands for 1000.
void Command_MoveContact(CInstance& self, float direction, float max_distance, bool against_all);
void Command_MoveOutside(CInstance& self, float direction, float max_distance, bool against_all);
void Command_MoveBounce(CInstance& self, bool advanced, bool against_all);

void Command_MoveTowardsPoint(CInstance& self, float x, float y, float speed);
void Command_MoveSnap(CInstance& self, float hsnap, float vsnap);
bool Command_PlaceSnapped(const CInstance& self, double hsnap, double vsnap);
void Command_MoveRandom(CInstance& self, int hsnap, int vsnap);
void Command_MoveWrap(CInstance& self, bool horizontal, bool vertical, float margin);

struct SlideOptions {
    int iterations = 4;
    Point offset;            // the side to which to evade; none: both
    Point max_move{-1, -1};  // negative: no limit
};

// Moves in steps and slides along what the resolved target selects. Gives the instances it met.
InstanceVector Command_MoveAndCollide(CInstance& self, float dx, float dy, int target,
                                      const SlideOptions& options = {});

}  // namespace skl
