// The way from the title into a stage, the settings, and the ending.
#include "game/campaigns.h"
#include "game/objects/screens/title.h"
#include "runtime/core/calls/builtin.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

using skl::test::FakePad;

class Screens : public GameTest {
public:
    // Taps letter keys. '!' is Enter; the second player has the arrows "<>^v" and '2' for jump.
    void type(std::string_view keys) {
        static const std::map<char, int> special = {{'!', 13}, {'<', 37}, {'^', 38},
                                                    {'>', 39}, {'v', 40}, {'2', 98}};
        for (const char letter : keys) tap(special.contains(letter) ? special.at(letter) : letter);
    }

    void push(FakePad& device, std::initializer_list<int> buttons) {
        for (const int button : buttons) {
            device.press(button);
            step();
            device.release(button);
            step();
        }
    }

    void open_main_menu() {
        enter(room::r_title);
        step(40);
        type("!");
        step(40);
    }

    bool reaches(int room) {
        return step_until([room] { return current_room() == room; }, 130);
    }

    // The first stage opens without its players; they drop in later.
    bool players_arrive() {
        return reaches(room::r_cutscene) && reaches(room::r_stage00) &&
               step_until(
                   [] {
                       const Val last = instance_find(obj::o_player, global[two].to_int());
                       return last && last[anim] == "stand" && !first(obj::o_stage)[lock];
                   },
                   400);
    }

    void open_weapon_selection(int players) {
        enter(room::r_spare);
        global[two] = players - 1;
        enter(room::r_select);
    }

    static Self title() { return first(obj::o_title); }
    static Self controls() { return first(obj::o_input); }
    static int cell_of(int player) { return first(obj::o_select)[sel][player].to_int(); }
    static std::string guns_of(int player) {
        std::string guns;
        for (int row = 0; row < 4; ++row) guns += string(global[gun][player][row]);
        return guns;
    }
};

TEST_F(Screens, TheKeyboardLeadsFromTheTitleIntoTheFirstStage) {
    enter(room::r_title);
    type("!");  // too early
    step(37);
    EXPECT_EQ(number(title()[game::step]), kZoom);
    step();
    EXPECT_EQ(number(title()[game::step]), kPressStart);
    type("!");
    step(40);
    type("!!");
    ASSERT_TRUE(reaches(room::r_rolesel));
    type("A!");
    ASSERT_TRUE(reaches(room::r_select));
    EXPECT_TRUE(instance_exists(obj::o_mirell));

    type("KSKSDK!");  // one gun short
    step(120);
    type("SK!");
    step(97);
    EXPECT_EQ(current_room(), room::r_select);
    step();
    EXPECT_EQ(current_room(), room::r_cutscene);
    EXPECT_EQ(guns_of(0), "0011");
    EXPECT_TRUE(reaches(room::r_stage00));
}

TEST_F(Screens, SoDoesOnePadAloneFromTheLogoOn) {
    boot();
    FakePad device;
    ASSERT_TRUE(reaches(room::r_title));
    step(40);
    push(device, {gp_start});
    step(40);
    push(device, {gp_start, gp_start});
    ASSERT_TRUE(reaches(room::r_rolesel));
    push(device, {gp_right, gp_start});
    ASSERT_TRUE(reaches(room::r_select));
    push(device, {gp_a, gp_down, gp_a, gp_down, gp_a, gp_down, gp_a, gp_start});
    ASSERT_TRUE(players_arrive());
    EXPECT_EQ(instance_number(obj::o_player), 1);
    push(device, {gp_x, gp_a});
    EXPECT_TRUE(instance_exists(obj::o_blt_basic_p1));
    EXPECT_EQ(string(first(obj::o_tarrow)[anim]), "jump");
    push(device, {gp_start, gp_down, gp_start});
    EXPECT_EQ(current_room(), room::r_title);
}

TEST_F(Screens, SoDoTwoPadsButNotWithOneCharacterForBoth) {
    enter(room::r_title);
    FakePad one, other;
    step(40);
    push(one, {gp_start});
    step(40);
    push(one, {gp_down, gp_start, gp_start});
    ASSERT_TRUE(reaches(room::r_rolesel));
    push(other, {gp_left, gp_start});
    EXPECT_FALSE(reaches(room::r_select));
    push(other, {gp_left, gp_start});
    ASSERT_TRUE(reaches(room::r_select));
    for (FakePad* device : {&one, &other}) {
        push(*device, {gp_a, gp_down, gp_a, gp_down, gp_a, gp_down, gp_a, gp_start});
    }
    ASSERT_TRUE(players_arrive());
    EXPECT_EQ(guns_of(0) + guns_of(1), "00001111");
    push(other, {gp_x});
    push(one, {gp_a});
    EXPECT_TRUE(instance_exists(obj::o_blt_basic_p2));
    EXPECT_FALSE(instance_exists(obj::o_blt_basic_p1));
    EXPECT_EQ(string(first(obj::o_vosk)[anim]), "jump");
    EXPECT_EQ(string(first(obj::o_mirell)[anim]), "stand");
}

TEST_F(Screens, ALaterStageIsChosenSidewaysAndComesWithEquipment) {
    open_main_menu();
    type("!A");
    EXPECT_EQ(number(global[stage]), kStoryCampaign.size() - 1);
    type("SD");
    EXPECT_EQ(number(global[stage]), 0);
    type("SA!");
    ASSERT_TRUE(reaches(room::r_rolesel));
    EXPECT_EQ(number(global[mode]), kKyrWorld);
    EXPECT_EQ(number(global[stage]), kKyrCampaign.size() - 1);
    EXPECT_EQ(number(global[bomb][0][get]()), 2);
    EXPECT_EQ(number(global[gun_level][0][3]), 1);
    EXPECT_EQ(number(global[bomb][1][get]()), 0);
}

TEST_F(Screens, TheHomePageOpensOnceInThreeSeconds) {
    static int opened;
    opened = 0;
    open_main_menu();
    skl::Code_Function_Rebind("url_open", [](SKL_NATIVE_PARAMETERS) { ++opened; });
    type("W!!");
    EXPECT_EQ(opened, 1);
    step(180);
    type("!");
    EXPECT_EQ(opened, 2);
}

TEST_F(Screens, OneBloodTakesEffectOnlyWhenARunBegins) {
    open_main_menu();
    global[one_hit] = 1;
    type("!W!");
    EXPECT_EQ(number(global[hp][0][get]()), 3);
    type("!!");
    EXPECT_EQ(number(global[hp][0][get]()), 1);
}

TEST_F(Screens, KeysAndOptionsSurviveARestart) {
    open_main_menu();
    type("SS!SSS!WWW!");  // dead bullets on, then the keyboard screen
    type("SSSS!");
    tap(116);      // F5 has no name to show
    type("J!!^");  // the shot keeps its key, then takes the second player's up
    shut_down();
    open_main_menu();
    EXPECT_EQ(number(global[last_bullets]), 1);
    EXPECT_EQ(number(controls()[key][4]), 38);
    EXPECT_EQ(number(controls()[key][kKeysPerPlayer]), 'J');

    type("SS!!WW!");  // swap the players
    EXPECT_EQ(number(controls()[key][0]), 'J');
    EXPECT_EQ(number(controls()[key][kKeysPerPlayer]), 'W');
    type("J!");  // reset
    controls()[Var("load_cfg")]();
    EXPECT_EQ(number(controls()[key][4]), 'J');
}

TEST_F(Screens, ButtonsClashOnlyWithinAPlayerAndTheScreenNeedsAPad) {
    open_main_menu();
    type("SS!S!");
    EXPECT_EQ(number(title()[game::step]), kNoPadNotice);
    FakePad device;
    type("!!");
    push(device, {gp_right, gp_start, gp_x, gp_a});
    controls()[Var("load_cfg")]();
    for (const auto& [entry, button] : {std::pair{0, gp_x}, {1, gp_a}, {7, gp_a}, {8, gp_x}}) {
        EXPECT_EQ(number(controls()[pad][entry]), button);
    }
    push(device, {gp_up, gp_start});
    EXPECT_EQ(number(title()[game::step]), kSettings);
    EXPECT_EQ(number(title()[sel]), kPadRow);

    push(device, {gp_start, gp_up});
    device.press(gp_down);  // together with start it also moves the cursor of the settings
    push(device, {gp_start});
    EXPECT_EQ(number(title()[game::step]), kSettings);
    EXPECT_EQ(number(title()[sel]), kPadRow + 1);
}

TEST_F(Screens, OnlyWhatGoesDownAfterStartIsBound) {
    open_main_menu();
    type("SS!!");  // the keyboard screen, on the first player's up
    press('J');
    step();
    type("!");
    step(5);
    EXPECT_EQ(number(controls()[key][0]), 'W');
    type("T");
    EXPECT_EQ(number(controls()[key][0]), 'T');
    release('J');

    FakePad device;
    type("T!S!");  // back, and to the buttons
    device.press(gp_b);
    push(device, {gp_start});
    step(5);
    EXPECT_EQ(number(controls()[pad][0]), gp_x);
    device.release(gp_b);
    step();
    push(device, {gp_b});
    EXPECT_EQ(number(controls()[pad][0]), gp_b);
}

TEST_F(Screens, ThePadScreenIsLeftWhenItsPadIsPulledOut) {
    open_main_menu();
    FakePad device;
    type("SS!S!");
    push(device, {gp_start});
    EXPECT_TRUE(bool(title()[input]));
    device.unplug();
    step(2);
    EXPECT_EQ(number(title()[game::step]), kNoPadNotice);
    type("!");
    EXPECT_EQ(number(title()[game::step]), kSettings);
    FakePad another;
    type("!");
    EXPECT_EQ(number(title()[game::step]), kPadScreen);
    EXPECT_FALSE(bool(title()[input]));
}

TEST_F(Screens, TwoPlayersShareNeitherACellNorAGun) {
    open_weapon_selection(2);
    const struct {
        int from, other;
        const char* key;
        int to;
    } moves[] = {{0, 1, "D", 2},   {7, 8, "D", 0},  {8, 0, "D", 1}, {9, 17, "A", 16},
                 {18, 27, "S", 0}, {27, 0, "S", 9}, {4, 0, "W", 31}};
    for (const auto& move : moves) {
        first(obj::o_select)[sel] = array(move.from, move.other);
        type(move.key);
        EXPECT_EQ(cell_of(0), move.to) << "from " << move.from;
    }
    first(obj::o_select)[sel] = array(0, 1);
    type("KS<2>2");
    EXPECT_EQ(number(global[gun][0][0]), 0);
    EXPECT_EQ(number(global[gun][1][0]), 1);
}

TEST_F(Screens, EveryGunFiresInThePreviewAndIsClearedAwayAfterwards) {
    open_weapon_selection(1);
    const Val figure = first(obj::o_select)[man][0];
    for (int cell = 0; cell < 36; ++cell) {
        ASSERT_EQ(cell_of(0), cell);
        EXPECT_TRUE(step_until([] { return instance_exists(obj::o_bullet_p); }, 300)) << "cell " << cell;
        step(10);
        figure[shot_tm] = global[time] + 10;
        type(cell % 9 == 8 ? "DS" : "D");
        EXPECT_EQ(instance_number(obj::o_bullet_p), cell_of(0) == 15 ? 5 : 0) << "after cell " << cell;
    }
    EXPECT_FALSE(instance_exists(obj::charge_spark));
}

TEST_F(Screens, HeldGunsNeedOnlyStartAndEachModeLeadsToItsOwnRooms) {
    const struct {
        Mode campaign;
        int stage_number, first_room;
    } runs[] = {{kStory, 11, room::r_stage11}, {kKyrWorld, 4, room::r_kyr4a}, {kBossRush, 0, room::r_rush00}};
    for (const auto& run : runs) {
        enter(room::r_spare);
        global[mode] = run.campaign;
        global[stage] = run.stage_number;
        global[gun][0] = array(0, 0, 0, 0);
        enter(room::r_select);
        type("!");
        EXPECT_TRUE(run.campaign == kBossRush || reaches(room::r_cutscene));
        EXPECT_TRUE(reaches(run.first_room));
    }
}

TEST_F(Screens, StartGoesFirstAmongTheCharactersAndLastAmongTheGuns) {
    const auto press_at_once = [&](std::initializer_list<int> keys) {
        for (const int code : keys) press(code);
        step();
        for (const int code : keys) release(code);
        step();
    };
    enter(room::r_spare);
    global[two] = 1;
    enter(room::r_rolesel);
    first(obj::o_rolesel)[sel] = array(1, 1);
    press_at_once({13, 'D'});
    EXPECT_EQ(number(first(obj::o_rolesel)[sel][0]), 1);

    for (const int players : {1, 2}) {
        global[gun] = array(array(-1, 1, 1, 1), array(2, 2, 2, 2));
        open_weapon_selection(players);
        press_at_once({13, 'K'});  // the last gun
        EXPECT_EQ(bool(first(obj::o_select)[game::step]), players == 2);
    }
}

TEST_F(Screens, ThePreviewFiresAtThePlayersLevel) {
    enter(room::r_spare);
    global[gun_level][0] = array(2, 0, 0, 0);
    open_weapon_selection(1);
    step();
    EXPECT_EQ(number(first(obj::o_blt_a00)[Var("lv")]), 2);
}

TEST_F(Screens, RandomGunsAreDealtWithoutShowingTheScreen) {
    enter(room::r_spare);
    global[rand] = 1;
    global[two] = 1;
    for (int deal = 0; deal < 10; ++deal) {
        enter(room::r_select);
        step();
        ASSERT_EQ(current_room(), room::r_cutscene);
        for (int row = 0; row < 4; ++row) {
            const Num apart = wrapped(global[gun][1][row], -global[gun][0][row], 9);
            EXPECT_TRUE(global[gun][0][row] >= 0 && apart >= 1 && apart <= 7);
        }
    }
}

TEST_F(Screens, TheEndingIsLeftByTwoQuickPressesAndItsMusicStaysBehind) {
    enter(room::r_end);
    global[stage] = 11;
    type("!");
    step(28);
    type("!");  // 30 steps after the first
    step(27);
    EXPECT_EQ(current_room(), room::r_end);
    type("!");
    EXPECT_EQ(current_room(), room::r_title);
    EXPECT_EQ(number(global[stage]), 0);
    step(20);
    EXPECT_FALSE(audio_is_playing(snd::bgm_ending));
}

}  // namespace
}  // namespace game
