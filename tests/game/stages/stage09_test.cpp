// Stage 9: its script, the ground that it relies on, and that its traps can be passed.
#include "tests/game/bot/routes/stage09.h"
#include "game/objects/players/player.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

using bot::depot::Crossing;

class NinthStage : public StageTest {
public:
    double health() { return number(hit_points(first(obj::o_player))[get]()); }

    void stand_at(bot::Spot place) {
        const Self player = first(obj::o_player);
        player[x] = place.x;
        player[y] = place.y - 1;
        player[xspd] = 0;
        player[hurt_tm] = 0;
        anim_switch(player, kStand);
        hit_points(player)[set](3);
        controller()[px][0] = place.x;
        cam_set_pos(place.x - kViewWidth / 2, 0);
    }

    // Waits for the way to open, sets off so many steps late, and stays a while at the far end.
    void expect_unhurt(const Crossing& crossing, int hesitation) {
        SCOPED_TRACE(bot::to_text(crossing.from) + ", late by " + std::to_string(hesitation));
        stand_at(crossing.from);
        ASSERT_TRUE(step_until(bot::depot::opens(crossing), 300));
        step(hesitation);
        const Self player = first(obj::o_player);
        ASSERT_TRUE(run_until([&] { return player[x] >= crossing.to.x - 2; }));
        step(120);
        EXPECT_EQ(health(), 3);
        EXPECT_EQ(number(player[y]), crossing.to.y - 1);
    }
};

// Carts and pillars can be shot from where one waits.
TEST_F(NinthStage, WhoeverGoesWhenTheFirstTrapLiftsIsNotHit) {
    start_stage(room::r_stage08);
    set_drawing(false);
    for (const int object : {obj::cart, obj::rising_pillar}) instance_destroy(object);
    for (const int hesitation : {0, 14}) {
        for (const Crossing& crossing : bot::depot::kMainWay) expect_unhurt(crossing, hesitation);
        for (const Crossing& crossing : bot::depot::kHighWays) expect_unhurt(crossing, hesitation);
    }
}

// But for the two in the shaft and the grabs high over the trestle.
TEST_F(NinthStage, EveryTrapOnTheWayLiesInACrossing) {
    start_stage(room::r_stage08);
    int traps = 0, crossed = 0;
    for (Self trap : with(controller(), obj::o_bullet_e)) {
        const auto passes = [&](const Crossing& way) {
            return trap[x] > way.from.x && trap[x] < way.to.x && trap[y] < way.to.y;
        };
        ++traps;
        crossed += std::ranges::any_of(bot::depot::kMainWay, passes) ||
                   std::ranges::any_of(bot::depot::kHighWays, passes);
    }
    EXPECT_EQ(traps, 88);
    EXPECT_EQ(crossed, 88 - 2 - 11);
}

TEST_F(NinthStage, CartCarriesItsRiderOverTheBurners) {
    start_stage(room::r_stage08);
    stand_at({1790, 190});
    step(420);
    EXPECT_GT(number(first(obj::o_player)[x]), 2120);
    EXPECT_EQ(health(), 3);
}

TEST_F(NinthStage, RebirthsLandOnGround) {
    start_stage(room::r_stage08);
    const auto reborn = [&](Num view, Num dead_x) {
        cam_set_pos(view, 0);
        return number(controller()[get_born_pos](dead_x, 0)[0]);
    };
    EXPECT_EQ(reborn(3300, 3400), 3360);
    EXPECT_EQ(reborn(3300, 3476), 3448);
    EXPECT_EQ(reborn(2000, 2450), 2450);
    EXPECT_EQ(reborn(2800, 3000), 3000);
    instance_destroy(obj::cart);
    for (int dead_x = 8; dead_x < room_width(); dead_x += 4) {
        const double at_x = reborn(dead_x - kViewWidth / 2, dead_x);
        EXPECT_TRUE(floor_below(at_x, 48, 0)) << dead_x;
        EXPECT_FALSE(bool(coll_rect(controller(), at_x - 6, 33, at_x + 6, 48, obj::o_wall))) << dead_x;
    }
}

TEST_F(NinthStage, MammothComesAtTheRoomsEndAndTakesTheGunnersAlong) {
    start_stage(room::r_stage08, 1, {obj::pot_gunner});
    stand_at({6120, 184});
    step(2);
    EXPECT_EQ(phase(), 0);
    ASSERT_TRUE(run_until([&] { return phase() == 1; }));
    EXPECT_EQ(number(controller()[boss_hp]), 3600);
    EXPECT_EQ(instance_number(obj::pot_gunner), 2);
    EXPECT_EQ(number(first(obj::pot_gunner)[y]), 172);

    event_user(first(obj::mammoth), kDie);
    EXPECT_FALSE(instance_exists(obj::pot_gunner));
    step(159);
    EXPECT_EQ(phase(), 2);
    step();
    EXPECT_EQ(phase(), 3);
    expect_clear_after(150);
}

TEST_F(NinthStage, TheYardSheltersNoIdlePlayer) {
    for (const int at_x : {5930, 6024, 6128, 6240, 6328}) {
        start_stage(room::r_stage08, 1, {obj::pot_gunner});
        set_drawing(false);
        stand_at({6120, 184});
        ASSERT_TRUE(run_until([&] { return phase() == 1; }));
        expect_idle_player_hit({at_x, 183});
    }
}

}  // namespace
}  // namespace game
