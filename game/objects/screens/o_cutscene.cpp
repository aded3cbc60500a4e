// The card that names the stage before it begins.
#include "game/campaigns.h"
#include "game/objects/screens/screen.h"

namespace game {
namespace {

const Var rm{"rm"}, kyr{"kyr"};  // [stage] its first room, in the story and in KYR world

constexpr int kShowSteps = 120;

Val first_rooms(const Campaign& campaign) {
    std::vector<skl::RValue> rooms;
    for (const StageInfo& stage : campaign.stages) rooms.push_back(Val(stage.room).raw());
    return make_array(std::move(rooms));
}

}  // namespace

SKL_EVENT(o_cutscene, Create_0) {
    global[play] = 0;
    self[rm] = first_rooms(kStoryCampaign);
    self[kyr] = first_rooms(kKyrCampaign);
    self[alarm][0] = kShowSteps;
}

SKL_EVENT(o_cutscene, Alarm_0) { room_goto(self[global[mode] == kStory ? rm : kyr][global[stage]]); }

SKL_EVENT(o_cutscene, Draw_0) {
    show_en_text(kCentreX, 112, "STAGE " + string(global[stage] + 1), fa_center);
}

}  // namespace game
