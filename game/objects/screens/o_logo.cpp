// The first screen: starts the objects that last for the whole game, and shows the logo for a second.
#include "game/game.h"

namespace game {
namespace {

constexpr double kScale = 0.3;
constexpr int kShowSteps = 60;

}  // namespace

SKL_EVENT(o_logo, Create_0) {
    randomize();
    self[y] = 48;
    self[image_xscale] = kScale;
    self[image_yscale] = kScale;
    for (const int object : {obj::o_input, obj::o_game, obj::o_audio}) create(0, 0, object);
    self[alarm][2] = kShowSteps;
}

SKL_EVENT(o_logo, Alarm_2) { room_goto(room::r_title); }

}  // namespace game
