// The stages of the story and of KYR world, in order. The title's counts, the weapon selection's backdrop,
// the card before a stage and the banner after it all come from these two tables.
#pragma once

#include <algorithm>
#include <span>

#include "game/game.h"

namespace game {

struct StageInfo {
    int room;      // where it begins
    int backdrop;  // behind the weapon selection
    Point corner;  // of the part of it that is seen
    int second_room = noone, third_room = noone;

    constexpr bool contains(int any_room) const {
        return any_room == room || any_room == second_room || any_room == third_room;
    }
};

inline constexpr StageInfo kStoryStages[] = {
    {room::r_stage00, spr::bg_stage00, {0, 224}},  {room::r_stage01, spr::bg_stage01, {992, 0}},
    {room::r_stage02, spr::bg_stage02, {0, 0}},    {room::r_stage03, spr::bg_stage03, {0, 1656}},
    {room::r_stage04, spr::bg_stage04, {0, 1808}}, {room::r_stage05, spr::bg_stage05, {1184, 0}},
    {room::r_stage06, spr::bg_stage06, {0, 1440}}, {room::r_stage07, spr::bg_stage07, {272, 0}},
    {room::r_stage08, spr::bg_stage08, {0, 0}},    {room::r_stage09, spr::bg_stage09, {0, 0}},
    {room::r_stage10, spr::bg_stage10, {144, 0}},  {room::r_stage11, spr::bg_stage11, {0, 0}},
};

inline constexpr StageInfo kKyrStages[] = {
    {room::r_kyr0a, spr::bg_kyr0a, {1024, 0}, room::r_kyr0b},
    {room::r_kyr1a, spr::bg_kyr1a, {0, 0}, room::r_kyr1b},
    {room::r_kyr2a, spr::bg_kyr2a, {0, 0}, room::r_kyr2b},
    {room::r_kyr3a, spr::bg_kyr3a, {0, 0}, room::r_kyr3b},
    {room::r_kyr4a, spr::bg_kyr4a, {0, 0}, room::r_kyr4b, room::r_kyr4c},
};

struct Campaign {
    std::span<const StageInfo> stages;
    int digits;  // of a stage's number

    int size() const { return static_cast<int>(stages.size()); }
    // The index of the one with this room, or -1.
    int stage_in(int any_room) const {
        const auto found =
            std::ranges::find_if(stages, [&](const StageInfo& stage) { return stage.contains(any_room); });
        return found == stages.end() ? -1 : static_cast<int>(found - stages.begin());
    }
    // "07" for the story's seventh stage, which has the index 6.
    std::string number_of(Num stage_index) const { return num_string(stage_index + 1, digits); }
};

inline constexpr Campaign kStoryCampaign{kStoryStages, 2}, kKyrCampaign{kKyrStages, 1};

// Of the modes kStory and kKyrWorld.
inline const Campaign& campaign_of(const Num& any_mode) {
    return any_mode == kStory ? kStoryCampaign : kKyrCampaign;
}

}  // namespace game
