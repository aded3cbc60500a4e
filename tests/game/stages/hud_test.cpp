// What the controllers draw over a stage: the players' panels, the boss's hit points, the banner and the
// fade.
#include "runtime/core/calls/call.h"
#include "tests/game/drawn.h"
#include "tests/game/stages/stage_test.h"

namespace game {
namespace {

class Hud : public StageTest {
public:
    struct Picture {
        int sprite, frame, at_x, at_y;
    };
    void draw_pictures(std::initializer_list<Picture> pictures) {
        for (const auto& [sprite, frame, at_x, at_y] : pictures)
            draw_sprite(controller(), sprite, frame, at_x, at_y);
    }
};

TEST_F(Hud, PanelsShowLivesTheLockBombsAndGuns) {
    start_stage(room::r_stage01, 2);
    cam_set_pos(36, 0);
    global[hp][0][set](2);
    global[hp][1][set](0);
    global[bomb][0][set](3);
    global[bomb][1][set](12);
    global[aim_lock] = array(0, 1);
    global[gun_level] = array(array(0, 1, 2, -1), array(2, 0, 0, 0));
    global[gun] = array(array(5, 6, 7, 8), array(4, 0, 0, 0));
    global[use] = array(2, 0);
    const auto icons = [](int gun_class) { return global[gun_icon][gun_class].to_int(); };

    const auto expected = drawn([&] {
        draw_rect(98, 218, 210, 244, c_black, 0.6);
        draw_pictures({{spr::hud_life, 0, 100, 221},
                       {spr::hud_life, 0, 107, 221},
                       {spr::hud_lock, 0, 100, 231},
                       {spr::item, 5, 134, 232}});
        show_en_shadow_text(134, 230, "03", fa_center, c_aqua);
        draw_pictures({{spr::class_mark, 0, 152, 219},
                       {spr::slot, 0, 147, 224},
                       {spr::hud_basic_gun, 0, 147, 224},
                       {spr::class_mark, 1, 168, 219},
                       {spr::slot, 0, 163, 224},
                       {icons(1), 6, 163, 224},
                       {spr::class_mark, 2, 184, 219},
                       {spr::slot, 1, 179, 224},
                       {icons(2), 7, 179, 224},
                       {spr::class_mark, 3, 200, 219},
                       {spr::slot, 1, 195, 224},
                       {spr::hud_cursor, 0, 179, 224}});

        draw_rect(274, 218, 386, 244, c_black, 0.6);
        draw_pictures({{spr::hud_lock, 1, 276, 231}, {spr::item, 5, 310, 232}});
        show_en_shadow_text(310, 230, "12", fa_center, c_aqua);
        draw_pictures({{spr::class_mark, 0, 328, 219},
                       {spr::slot, 2, 323, 224},
                       {icons(0), 4, 323, 224},
                       {spr::class_mark, 1, 344, 219},
                       {spr::slot, 0, 339, 224},
                       {spr::class_mark, 2, 360, 219},
                       {spr::slot, 0, 355, 224},
                       {spr::class_mark, 3, 376, 219},
                       {spr::slot, 0, 371, 224},
                       {spr::hud_cursor, 0, 323, 224}});
    });
    EXPECT_EQ(drawn_by(controller()), expected);
}

TEST_F(Hud, TheFadeCoversTheScreen) {
    start_stage(room::r_stage01);
    EXPECT_TRUE(drawn_by(controller(), kDrawGui).empty());
    controller()[alpha] = 0.5;
    EXPECT_EQ(drawn_by(controller(), kDrawGui), drawn([] { draw_rect(0, 0, 416, 240, c_black, 0.5); }));
}

TEST_F(Hud, EachStageShowsItsBossInTheFightsAndItsBannerOnceItIsCleared) {
    const struct {
        int room;
        std::set<int> fights;
        int beaten;
        const char* banner;
        int banner_y = 112;
    } stages[] = {{room::r_stage00, {13}, 15, "STAGE 01 CLEAR"},
                  {room::r_stage01, {2}, 3, "STAGE 02 CLEAR"},
                  {room::r_stage02, {5, 11}, 13, "STAGE 03 CLEAR", 120},
                  {room::r_stage03, {2}, 3, "STAGE 04 CLEAR", 120},
                  {room::r_stage04, {10, 16, 21}, 23, "STAGE 05 CLEAR"},
                  {room::r_stage05, {1, 3, 5}, 6, "STAGE 06 CLEAR"},
                  {room::r_stage06, {5}, 7, "STAGE 07 CLEAR"},
                  {room::r_stage07, {2}, 3, "STAGE 08 CLEAR"},
                  {room::r_stage08, {1}, 3, "STAGE 09 CLEAR"},
                  {room::r_stage09, {5}, 7, "STAGE 10 CLEAR"},
                  {room::r_stage10, {2, 5, 8}, 10, "STAGE 11 CLEAR"},
                  {room::r_stage11, {9, 12}, 14, "STAGE 12 CLEAR"},
                  {room::r_kyr0a, {2}, 5, nullptr},
                  {room::r_kyr0b, {0}, 2, "STAGE 1 CLEAR"},
                  {room::r_kyr1a, {6, 13, 20}, 23, nullptr},
                  {room::r_kyr1b, {0}, 2, "STAGE 2 CLEAR"},
                  {room::r_kyr2a, {12}, 15, nullptr},
                  {room::r_kyr2b, {0}, 2, "STAGE 3 CLEAR"},
                  {room::r_kyr3a, {12, 13}, 16, nullptr},
                  {room::r_kyr3b, {0}, 2, "STAGE 4 CLEAR"},
                  {room::r_kyr4a, {2}, 5, nullptr},
                  {room::r_kyr4b, {0}, 3, nullptr},
                  {room::r_kyr4c, {1}, 2, "STAGE 5 CLEAR"}};
    for (const auto& stage : stages) {
        start_stage(stage.room);
        const Self self = controller();
        self[boss_hp] = 1234;
        for (int now = 0; now <= stage.beaten + 2; ++now) {
            SCOPED_TRACE(testing::Message() << "room " << stage.room << " at " << now);
            self[game::step] = now;
            const auto expected = drawn([&] {
                const skl::CCode* panels = skl::Code_Find("skl_Object_o_stage_Draw_0");
                skl::Code_Execute(*panels, self.object(), self.object());
                const Num left = cam_x(), top = cam_y();
                if (stage.fights.contains(now)) {
                    draw_rect(left + 368, top + 6, left + 402, top + 25, c_black, 0.6);
                    show_en_shadow_text(left + 400, top + 8, "BOSS", fa_right, 4235519);
                    show_en_shadow_text(left + 400, top + 16, 1234, fa_right, 4235519);
                } else if (now > stage.beaten && stage.banner) {
                    draw_rect(left + 156, top + stage.banner_y - 3, left + 260, top + stage.banner_y + 10,
                              c_black, 0.6);
                    show_en_shadow_text(left + 208, top + stage.banner_y, stage.banner, fa_center);
                }
            });
            ASSERT_EQ(drawn_by(self), expected);
        }
    }
}

}  // namespace
}  // namespace game
