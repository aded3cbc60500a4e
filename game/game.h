// What every file of game code includes: the script layer, the names of assets and variables, and the
// library.
#pragma once

#include "content/assets.h"
#include "game/scripts/animation.h"
#include "game/scripts/camera.h"
#include "game/scripts/common.h"
#include "game/scripts/main.h"
#include "game/scripts/user_events.h"
#include "game/variables.h"
