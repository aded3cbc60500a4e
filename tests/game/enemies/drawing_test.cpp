// What enemies draw beside their own frame, or at times instead of it.
#include "tests/game/bosses/boss_test.h"

namespace game {
namespace {

using Drawing = BossTest;

constexpr int kPeriod = 24;  // every blinking fits into it
constexpr int kVerticesOfSprite = 6;

constexpr State kMending{"broken2"}, kPush{"push"};

template <const State& state>
void pose_in(Self enemy) {
    enemy[visible] = true;
    anim_switch(enemy, state);
}

void part(Self hourglass) {
    pose_in<kMove>(hourglass);
    hourglass[dx] = 0;
}

void extend_by_four(Self piston) {
    pose_in<kIdle>(piston);
    piston[x] -= 4;
    anim_switch(piston, kPush);
}

TEST_F(Drawing, BlinkingGhostsAndAttachments) {
    const struct {
        EnemyCase enemy;
        int sprites;  // in a period
    } rows[] = {
        {{obj::o_enemy41, {300, 100}}, 24},
        {{obj::o_enemy41, {300, 100}, part}, 2 * 24},
        {{obj::o_enemy45b, {300, 100}}, 24},
        {{obj::o_enemy45b, {300, 100}, extend_by_four}, 24 + 4 * 24},
        {{obj::o_enemy46, {300, 100}, pose_in<kOpen>}, 2 * 24},
        {{obj::o_enemy46, {300, 100}, pose_in<kCome>}, 2 * 12},
        {{obj::o_enemy50, {300, 100}}, 24 + 12},
        {{obj::o_enemy60b, {300, 100}, pose_in<kMending>}, 12},
        {{obj::o_enemy61, {300, 100}, [](Self missile) { missile[init](90, 200); }}, 2 * 24},
        {{obj::o_enemy72, {300, 100}, [](Self lamprey) { lamprey[init](noone); }}, 24},
        {{obj::o_enemy76, {300, 100}, pose_in<kShow>}, 12},
        {{obj::o_enemy81, {300, 100}, pose_in<kCome>}, 12},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(&row - rows);
        begin(row.enemy);
        // Whatever else there is to see goes.
        instance_destroy(obj::o_player);
        instance_destroy(obj::o_stage);
        const auto vertices_drawn = [&] {
            const auto before = gpu().counts.vertices;
            step(kPeriod);
            return gpu().counts.vertices - before;
        };
        const auto with_enemy = vertices_drawn();
        instance_destroy(obj::o_enemy);
        EXPECT_EQ((with_enemy - vertices_drawn()) / kVerticesOfSprite, row.sprites);
    }
}

}  // namespace
}  // namespace game
