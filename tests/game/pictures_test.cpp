// What the screens and the players' figures look like, call by call.
#include "runtime/script/pictures.h"
#include "game/objects/players/player.h"
#include "game/objects/screens/title.h"
#include "tests/game/drawn.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::Not;

using Calls = std::vector<std::string>;

constexpr int kEnter = 13;

const std::string kLogo = "s_title#0 at 208,58 x5";
const std::string kHomePageLine = std::string("en ") + kHomePage + " at 208,";

class Pictures : public GameTest {
public:
    void enter_with(int players, int room) {
        enter(room::r_spare);
        global[two] = players - 1;
        enter(room);
    }

    static Self title() { return first(obj::o_title); }
    static void show(TitlePhase phase, int row) {
        title()[game::step] = phase;
        title()[sel] = row;
    }
};

TEST_F(Pictures, TheTitleShowsTheMenuItIsInAndWhereTheCursorStands) {
    enter(room::r_title);
    EXPECT_THAT(drawn_by(title()), ElementsAre(kLogo));

    global[rand] = 1;
    const struct {
        TitlePhase phase;
        int row, chosen_stage, now;
        Calls expected;
    } cases[] = {
        {kPressStart, 0, 0, 24, {"zh 按回车键开始 at 208,120 centred"}},
        {kPressStart, 0, 0, 25, {}},
        {kStartAccepted, 0, 0, 25, {"zh 按回车键开始 at 208,120 centred"}},
        {kMainMenu,
         1,
         0,
         0,
         {"zh 单人游戏 at 208,120 centred", "zh 双人游戏 at 208,132 centred lime",
          "zh 游戏设置 at 208,144 centred", "zh 联系作者 at 208,156 centred"}},
        {kModeMenu,
         0,
         1,
         0,
         {"en s02 at 240,122", "zh 正篇故事 at 208,120 centred lime", "zh BOSS挑战 at 208,132 centred",
          "zh KYR世界 at 208,144 centred", "zh 返回 at 208,156 centred"}},
        {kModeMenu,
         2,
         4,
         0,
         {"en s5 at 240,146", "zh 正篇故事 at 208,120 centred", "zh BOSS挑战 at 208,132 centred",
          "zh KYR世界 at 208,144 centred lime", "zh 返回 at 208,156 centred"}},
        {kSettings,
         3,
         0,
         0,
         {"zh 键盘设置 at 208,120 centred", "zh 手柄设置 at 208,132 centred",
          "zh 随机选枪 at 208,144 centred", "zh 尸弹模式 at 208,156 centred lime",
          "zh 一血模式 at 208,168 centred", "zh 返回 at 208,180 centred", "zh 开 at 240,144",
          "zh 关 at 240,156 lime", "zh 关 at 240,168"}},
    };
    for (const auto& c : cases) {
        show(c.phase, c.row);
        global[stage] = c.chosen_stage;
        global[time] = c.now;
        Calls expected{kLogo, "en v2.0.4 at 304,40 red"};
        expected.insert(expected.end(), c.expected.begin(), c.expected.end());
        expected.push_back("en The Marrowfang Project at 208,210 centred aqua");
        expected.push_back(kHomePageLine + "222 centred yellow");
        EXPECT_EQ(drawn_by(title()), expected);
    }

    show(kNoPadNotice, kPadRow);
    const Calls notice = drawn_by(title());
    EXPECT_THAT(notice, Contains("zh 手柄设置 at 208,132 centred lime"));
    EXPECT_EQ(notice[notice.size() - 3], "box at 0,0 to 416,240 black 80%");
    EXPECT_EQ(notice.back(), "zh 尚未连接游戏手柄 at 208,112 centred");
}

TEST_F(Pictures, TheBindingScreensShowBothPlayersAndMarkTheCellBeingBound) {
    enter(room::r_title);
    show(kSettings, kKeysRow);
    for (const int key : {kEnter, int{'S'}, kEnter}) tap(key);
    EXPECT_THAT(drawn_by(title()),
                IsSupersetOf({"box at 0,0 to 416,240 black 80%", "zh 键盘设置 at 208,8 centred orange",
                              "zh 玩家1 at 80,24", "zh 玩家2 at 240,24", "zh 上 at 80,40", "en W at 136,43",
                              "zh 下 at 80,52 lime", "en S at 136,55 yellow", "en ↓ at 296,55",
                              "en NUMPAD 6 at 296,163", "zh 键位重置 at 208,180 centred",
                              "zh 键位互换 at 208,192 centred", "zh 返回 at 208,204 centred",
                              "zh 按任意键确定键位 at 208,220 centred red"}));

    skl::test::FakePad device;
    tap(kEnter);
    show(kSettings, kPadRow);
    tap(kEnter);
    EXPECT_THAT(
        drawn_by(title()),
        IsSupersetOf({"zh 手柄设置 at 208,40 centred orange", "zh 玩家2 at 240,56", "zh 射击 at 80,72 lime",
                      "en X at 136,75 lime", "en Y at 296,147", "zh 键位重置 at 208,164 centred",
                      "zh 返回 at 208,176 centred", "zh 按开始键设置键位 at 208,196 centred red"}));
}

TEST_F(Pictures, TheCharacterSelectionLabelsEachPlayersChoice) {
    enter_with(1, room::r_rolesel);
    EXPECT_THAT(
        drawn_by(first(obj::o_rolesel)),
        ElementsAre("zh 角色选择 at 208,24 centred orange x2", "en Vosk at 100,128 centred",
                    "en Tarrow at 172,128 centred", "box at 141,66 to 202,120 black 50%",
                    "box at 142,141 to 201,185 colour 3806240 30%", "en Quessa at 244,128 centred",
                    "box at 213,66 to 274,120 black 50%", "box at 214,141 to 273,185 colour 3806240 30%",
                    "en Mirell at 316,128 centred", "box at 285,66 to 346,120 black 50%",
                    "box at 286,141 to 345,185 colour 3806240 30%", "s_berth_cursor#0 at 100,120",
                    "en 1P at 100,76 centred colour 15495168", "zh 按回车键结束选择 at 208,194 centred lime",
                    kHomePageLine + "210 centred yellow"));

    enter_with(2, room::r_rolesel);
    first(obj::o_rolesel)[sel] = array(2, 2);
    EXPECT_THAT(drawn_by(first(obj::o_rolesel)),
                IsSupersetOf({"en 1P at 224,76 colour 15495168", "en 2P at 246,76 colour 10456",
                              "zh 无法选择相同角色 at 208,194 centred red"}));
    first(obj::o_rolesel)[alpha] = 0.5;
    EXPECT_THAT(drawn_by(first(obj::o_rolesel), kDrawGui), ElementsAre("box at 0,0 to 416,240 black 50%"));
}

TEST_F(Pictures, TheWeaponSelectionMarksHeldGunsAndBlinksItsCursors) {
    enter_with(2, room::r_select);
    global[gun] = array(array(-1, 3, -1, -1), array(-1, 4, -1, -1));
    global[time] = 29;
    EXPECT_THAT(
        drawn_by(first(obj::o_select)),
        IsSupersetOf({"s_bg_stage00#0 from 0,224 size 416,240 at 0,0 20%",
                      "zh 武器选择 at 208,8 centred orange x2", "s_class_mark#3 at 56,154",
                      "s_slot#0 at 72,96", "s_slot#1 at 168,114", "s_slot#2 at 200,114",
                      "s_gun_icon_d#8 at 328,150", "s_grid_cursor#0 at 72,96", "s_grid_cursor#1 at 104,96",
                      "zh ABCD类各选一个，按跳跃键选定 at 208,218 centred aqua"}));
    const std::string finish = "zh 按回车键结束选择 at 208,218 centred lime";
    first(obj::o_select)[Var("ready")] = 1;
    EXPECT_THAT(drawn_by(first(obj::o_select)), Contains(finish));
    global[time] = 30;
    EXPECT_THAT(drawn_by(first(obj::o_select)), Not(Contains(finish)));
    EXPECT_THAT(drawn_by(first(obj::o_select)), Not(Contains("s_grid_cursor#0 at 72,96")));
}

TEST_F(Pictures, TheStageCardTheEndingAndThePause) {
    enter(room::r_spare);
    global[stage] = 11;
    enter(room::r_cutscene);
    EXPECT_THAT(drawn_by(first(obj::o_cutscene)), ElementsAre("en STAGE 12 at 208,112 centred"));
    Service<Num(Num background)> layer_background_get_sprite{"layer_background_get_sprite"};
    EXPECT_EQ(layer_background_get_sprite(layer_background_get_id(layer_get_id("stage"))), spr::bg_stage11);

    enter_with(2, room::r_end);
    global[death] = array(3, 1);
    global[mode] = kBossRush;
    global[rushtime] = 3725;
    global[one_hit] = 1;
    EXPECT_THAT(drawn_by(first(obj::o_end)),
                IsSupersetOf({"en THE END at 136,32 x4", "zh 鸣谢单位 at 104,100 orange",
                              "s_end_pictures#0 at 56,116", "s_end_pictures#1 at 128,116",
                              "zh 阵亡人数 at 224,100 red", "zh 1P:3 at 272,100", "zh 2P:1 at 320,100",
                              "zh 通关用时 at 224,116 red", "zh 01:02.05 at 272,116", "zh 关 at 272,132",
                              "zh 关 at 272,148", "zh 开 at 272,164",
                              "zh 感谢你的游玩！下个游戏再见！ at 208,190 centred lime"}));

    enter_arena();
    EXPECT_THAT(drawn_by(first(obj::o_game), kDrawGui), ElementsAre());
    step();  // the pause shows the last frame, so there must be one
    tap(kEnter);
    const Calls pause = drawn_by(first(obj::o_game), kDrawGui);
    EXPECT_THAT(pause,
                ElementsAre(testing::EndsWith("#0 at 0,0 x0.33"), "box at 0,0 to 416,240 black 70%",
                            "en PAUSE at 208,48 centred x2", "zh 继续游戏 at 208,112 centred lime",
                            "zh 返回标题画面 at 208,124 centred", kHomePageLine + "200 centred yellow"));
}

TEST_F(Pictures, LightningFlashesTwiceOverTheViewWhereverItIs) {
    enter_arena();
    create(0, 0, obj::o_flash);
    cam_set_pos(100, 50);
    std::string flashes;
    for (; instance_exists(obj::o_flash); step()) {
        const Calls calls = drawn_by(first(obj::o_flash));
        flashes += calls.empty() ? '.' : calls == Calls{"box at 100,50 to 516,290 20%"} ? '#' : '?';
    }
    EXPECT_EQ(flashes, "#####..........#####");
}

TEST_F(Pictures, TheTextRoutinesFillInTheirDefaultsAndShadowsGrowWithTheText) {
    enter_arena();
    EXPECT_THAT(drawn([] { global[Var("show_en_text")](10, 20, "hi", undefined, c_red); }),
                ElementsAre("en hi at 10,20 red"));
    EXPECT_THAT(drawn([] { show_en_shadow_text(10, 20, 7, fa_center, c_red, c_black, 2, 3); }),
                ElementsAre("en 7 at 12,20 centred black x2,3", "en 7 at 10,23 centred black x2,3",
                            "en 7 at 12,23 centred black x2,3", "en 7 at 10,20 centred red x2,3"));
    EXPECT_THAT(drawn([] {
                    global[Var("draw_rect")](1, 2, 3, 4);
                    draw_black(-1);
                }),
                ElementsAre("box at 1,2 to 3,4 black"));
}

TEST_F(Pictures, EachFigureIsPutTogetherByStateStrideAndShot) {
    enter_arena();
    const struct {
        int character;
        State state;
        int frame, stride, firing;
        Calls expected;
    } cases[] = {
        {obj::o_vosk, kStand, 0, 0, 1, {"s_vosk_legs#0 at 200,199 mirrored", "s_vosk#1 at 200,181 mirrored"}},
        {obj::o_vosk, kStand, 0, 0, 2, {"s_vosk_legs#0 at 200,199 mirrored", "s_vosk#0 at 200,181 mirrored"}},
        {obj::o_vosk,
         kAimDown,
         7,
         0,
         0,
         {"s_vosk_legs#0 at 200,199 mirrored", "s_vosk#7 at 200,186 mirrored"}},
        {obj::o_vosk, kWalk, 2, 5, 0, {"s_vosk_legs#6 at 202,199 mirrored", "s_vosk#2 at 200,181 mirrored"}},
        {obj::o_vosk, kWalk, 2, 3, 2, {"s_vosk_legs#4 at 200,199 mirrored", "s_vosk#0 at 200,182 mirrored"}},
        {obj::o_vosk,
         kWalkDown,
         7,
         0,
         1,
         {"s_vosk_legs#1 at 200,199 mirrored", "s_vosk#8 at 200,187 mirrored"}},
        {obj::o_vosk,
         kFallDown,
         9,
         0,
         0,
         {"s_vosk_legs#7 at 200,199 mirrored", "s_vosk#9 at 200,190 mirrored"}},
        {obj::o_vosk, kDuck, 16, 0, 0, {"s_vosk#16 at 198,199 mirrored"}},
        {obj::o_vosk, kJump, 20, 0, 1, {"s_vosk#20 at 200,202 mirrored"}},
        {obj::o_vosk, kDying, 11, 0, 0, {"s_vosk#11 at 200,201 mirrored"}},
        {obj::o_vosk, kDying3, 15, 0, 0, {"s_vosk#15 at 200,200 mirrored"}},
        {obj::o_vosk, kSlide, 18, 0, 1, {"s_vosk#18 at 200,199 mirrored"}},
        {obj::o_tarrow,
         kStand,
         0,
         0,
         0,
         {"s_tarrow_legs#0 at 200,199 mirrored", "s_tarrow#0 at 200,181 mirrored"}},
        {obj::o_quessa, kAimUp, 3, 0, 1, {"s_quessa#4 at 200,199 mirrored"}},
        {obj::o_quessa, kAimUp, 3, 0, 0, {"s_quessa#3 at 200,199 mirrored"}},
        {obj::o_quessa, kWalk, 33, 0, 1, {"s_quessa#53 at 200,199 mirrored"}},
        {obj::o_quessa, kWalkUp, 73, 0, 1, {"s_quessa#73 at 200,199 mirrored"}},
        {obj::o_quessa, kFallDown, 22, 0, 1, {"s_quessa#23 at 200,199 mirrored"}},
        {obj::o_quessa, kJump, 24, 0, 1, {"s_quessa#24 at 200,203 mirrored"}},
        {obj::o_mirell, kDuck, 8, 0, 1, {"s_mirell#9 at 200,199 mirrored"}},
        {obj::o_mirell, kWalk, 37, 0, 1, {"s_mirell#57 at 200,199 mirrored"}},
        {obj::o_mirell, kFall, 12, 0, 1, {"s_mirell#12 at 200,199 mirrored"}},
        {obj::o_mirell, kWalkUp, 93, 0, 0, {"s_mirell#93 at 200,198 mirrored"}},
        {obj::o_mirell, kWalkUp, 92, 0, 0, {"s_mirell#92 at 200,199 mirrored"}},
        {obj::o_mirell, kJump, 17, 0, 0, {"s_mirell#17 at 200,202 mirrored"}},
        {obj::o_mirell, kDying3, 34, 0, 0, {"s_mirell#34 at 200,199 mirrored"}},
        {obj::o_mirell, kDying3, 35, 0, 0, {"s_mirell#35 at 200,200 mirrored"}},
    };
    for (const auto& c : cases) {
        const Val figure = create(200, 199, c.character);
        figure[image_xscale] = -1;
        figure[anim] = c.state.name();
        figure[image_index] = c.frame;
        figure[anim_index] = c.stride;
        figure[fire] = c.firing;
        global[time] = 3;
        EXPECT_EQ(drawn_by(figure), c.expected) << c.state.name();
        figure[hurt_tm] = 4;
        EXPECT_EQ(drawn_by(figure), Calls{}) << "it blinks while it is protected";
        global[time] = 2;
        EXPECT_EQ(drawn_by(figure), c.expected);
    }
}

}  // namespace
}  // namespace game
