// The states that many enemies and bosses have. What a creature does in one is its own affair.
#pragma once

#include "game/scripts/states.h"

namespace game {

inline constexpr State kWait{"wait"};    // dormant, until its time has come
inline constexpr State kJump2{"jump2"};  // thrown into play by its creator

inline constexpr State kIdle{"idle"}, kIdle2{"idle2"}, kReady{"ready"}, kGuard{"guard"};
inline constexpr State kAppear{"appear"}, kShow{"show"}, kHide{"hide"}, kOpen{"open"}, kClose{"close"},
    kUp{"up"}, kDown{"down"};
inline constexpr State kCome{"come"}, kGo{"go"}, kBack{"back"}, kLeave{"leave"};
inline constexpr State kMove{"move"}, kMove2{"move2"}, kFly{"fly"}, kLand{"land"}, kRun{"run"},
    kWalk2{"walk2"};
inline constexpr State kShot{"shot"}, kShot2{"shot2"}, kShot3{"shot3"}, kAttack{"attack"};

}  // namespace game
