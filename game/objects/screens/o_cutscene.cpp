// The card that names the stage before it begins.
#include "game/campaigns.h"
#include "game/objects/screens/screen.h"
#include "runtime/script/pictures.h"

namespace game {
namespace {

const Var rm{"rm"}, kyr{"kyr"};  // [stage] its first room, in the story and in KYR world

constexpr int kShowSteps = 120;

Val first_rooms(const Campaign& campaign) {
    std::vector<skl::RValue> rooms;
    for (const StageInfo& stage : campaign.stages) rooms.push_back(Val(stage.room).raw());
    return make_array(std::move(rooms));
}

void show_stage_picture() {
    layer_background_index(layer_background_get_id(layer_get_id("plate")), global[mode] == kKyrWorld);
    const std::span stages = campaign_of(global[mode]).stages;
    const size_t coming = global[stage].to_int();
    if (coming >= stages.size()) return;  // the alarm will report it
    const StageInfo& info = stages[coming];
    const Num layer = layer_get_id("stage");
    layer_background_sprite(layer_background_get_id(layer), info.backdrop);
    layer_x(layer, -info.corner.x);
    layer_y(layer, -info.corner.y);
}

}  // namespace

SKL_EVENT(o_cutscene, Create_0) {
    global[play] = 0;
    self[rm] = first_rooms(kStoryCampaign);
    self[kyr] = first_rooms(kKyrCampaign);
    self[alarm][0] = kShowSteps;
    show_stage_picture();
}

SKL_EVENT(o_cutscene, Alarm_0) { room_goto(self[global[mode] == kStory ? rm : kyr][global[stage]]); }

SKL_EVENT(o_cutscene, Draw_0) {
    show_en_text(kCentreX, 112, "STAGE " + string(global[stage] + 1), fa_center);
}

}  // namespace game
