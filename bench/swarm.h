// A small game for benchmarks: a view full of squares that bounce about.
#pragma once

#include "tests/support/engine_test.h"

namespace bench {

inline constexpr int kViewWidth = 416, kViewHeight = 240;
inline constexpr int kZoom = 3;
inline constexpr int kSide = 16;
inline constexpr int kMoteSprite = 2, kMoteSide = 4;
inline constexpr uint32_t kTexel = 0xFFC08040;

// A shot moves like a bouncer, and collides with targets.
enum Object { kBouncer, kShot, kTarget };

using Engine = skl::test::Standalone<>;

// With a window the frames are drawn, without waiting for the display; without one they are not.
void start_swarm(Engine& engine, bool window);
void add_to_swarm(Object object, int count);

}  // namespace bench
