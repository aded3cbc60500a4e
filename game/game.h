// What every file of game code includes: the script layer, the names of assets and variables, and the
// library.
#pragma once

#include "content/assets.h"
#include "game/scripts/aiming.h"
#include "game/scripts/animation.h"
#include "game/scripts/camera.h"
#include "game/scripts/common.h"
#include "game/scripts/movement.h"
#include "game/scripts/progress.h"
#include "game/scripts/user_events.h"
#include "game/scripts/waking.h"
#include "game/variables.h"
