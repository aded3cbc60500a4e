// The card that names the stage before it begins.
#include "game/objects/screens/screen.h"

namespace game {
namespace {

const Var rm{"rm"}, kyr{"kyr"};  // [stage] its first room, in the story and in KYR world

constexpr int kShowSteps = 120;

}  // namespace

SKL_EVENT(o_cutscene, Create_0) {
    using namespace room;
    global[play] = 0;
    self[rm] = array(r_stage00, r_stage01, r_stage02, r_stage03, r_stage04, r_stage05, r_stage06, r_stage07,
                     r_stage08, r_stage09, r_stage10, r_stage11);
    self[kyr] = array(r_kyr0a, r_kyr1a, r_kyr2a, r_kyr3a, r_kyr4a);
    self[alarm][0] = kShowSteps;
}

SKL_EVENT(o_cutscene, Alarm_0) { room_goto(self[global[mode] == kStory ? rm : kyr][global[stage]]); }

SKL_EVENT(o_cutscene, Draw_0) {
    show_en_text(kCentreX, 112, "STAGE " + string(global[stage] + 1), fa_center);
}

}  // namespace game
