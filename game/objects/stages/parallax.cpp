// Gives a room's backdrop depth: drags its layers along with the camera, the farther the more. It comes after
// all stage controllers in the object table, so that its End Step sees where the camera has just been put.
#include "game/objects/stages/parallax.h"
#include "game/game.h"

namespace game {
namespace {

const Var seen_x{"seen_x"}, seen_y{"seen_y"};  // the view for which the layers are placed

}  // namespace

SKL_EVENT(o_parallax, Create_0) {
    self[seen_x] = 0;
    self[seen_y] = 0;
}

SKL_EVENT(o_parallax, Step_2) {
    const Point moved{cam_x() - self[seen_x], cam_y() - self[seen_y]};
    self[seen_x] = cam_x();
    self[seen_y] = cam_y();
    for (const Distance& distance : kDistances) {
        const Num layer = layer_get_id(distance.layer);
        if (layer < 0) continue;
        layer_x(layer, layer_get_x(layer) + moved.x * (1 - distance.across));
        layer_y(layer, layer_get_y(layer) + moved.y * (1 - distance.upright));
    }
}

}  // namespace game
