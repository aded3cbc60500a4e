#include "game/objects/players/player.h"
#include "game/objects/stages/stage.h"
#include "tests/game/game_test.h"

namespace game {
namespace {

constexpr int kUp = 'W', kDown = 'S', kLeft = 'A', kRight = 'D';
constexpr int kFire = 'J', kJump = 'K', kSlide = 'L', kLock = ' ', kLastGun = 'U', kNextGun = 'I',
              kBomb = 'O';
constexpr int kSecondLeft = 37, kSecondUp = 38, kSecondRight = 39, kSecondDown = 40;
constexpr int kSecondLock = 96, kSecondFire = 97, kSecondJump = 98, kSecondSlide = 99, kSecondNextGun = 101,
              kSecondBomb = 102;
constexpr int kStartX = 200, kFeetY = GameTest::kFloorY - 1;

struct Figure {
    int object;
    const char* name;
    Point muzzle, duck_muzzle;
    int firing_steps, lying_steps;
};

class Players : public GameTest {
public:
    void begin(int character = obj::o_vosk) {
        enter_arena();
        player = add_player(character, kStartX);
        step();
    }

    // One frame with exactly these keys down.
    void hold(std::vector<int> keys, int frames = 1) {
        for (const int key : held_) {
            if (std::ranges::count(keys, key) == 0) release(key);
        }
        for (const int key : keys) {
            if (std::ranges::count(held_, key) == 0) press(key);
        }
        held_ = std::move(keys);
        step(frames);
    }

    std::string state() const { return string(player[anim]); }
    double value(const Var& variable) const { return number(player[variable]); }
    double health(int who = 0) const { return number(global[hp][who][get]()); }

    // An enemy bullet that hangs in the player's legs.
    Val add_hazard() {
        const Val bullet = create(player[x], player[y] - 4, obj::o_blt_e_aimed);
        bullet[init](0, 0);
        return bullet;
    }

    void kill() {
        global[hp][0][set](1);
        add_hazard();
        step();
    }

    Val player;

private:
    std::vector<int> held_;
};

class EachCharacter : public Players, public testing::WithParamInterface<Figure> {
public:
    void SetUp() override { begin(GetParam().object); }
};

INSTANTIATE_TEST_SUITE_P(Players, EachCharacter,
                         testing::Values(Figure{obj::o_vosk, "Vosk", {14, -22}, {20, -8}, 4, 80},
                                         Figure{obj::o_tarrow, "Tarrow", {14, -22}, {20, -8}, 4, 80},
                                         Figure{obj::o_quessa, "Quessa", {15, -25}, {19, -6}, 6, 90},
                                         Figure{obj::o_mirell, "Mirell", {20, -22}, {23, -6}, 5, 90}),
                         [](const auto& test) { return test.param.name; });

TEST_P(EachCharacter, RunsAimsAndDucks) {
    hold({kRight}, 10);
    EXPECT_NEAR(value(x), kStartX + 13, 0.001);
    hold({kRight, kUp});
    EXPECT_EQ(state(), "walk_up45");
    EXPECT_EQ(value(anim_time), 11) << "the stride goes on";

    const std::pair<std::vector<int>, const char*> moves[] = {{{kDown}, "stand"},
                                                              {{kDown}, "duck"},
                                                              {{kLeft, kDown}, "walk_down"},
                                                              {{kDown}, "duck"},
                                                              {{kUp}, "aim_up"},
                                                              {{kLeft}, "walk"},
                                                              {{kLeft, kRight}, "stand"},
                                                              {{kUp, kDown}, "stand"},
                                                              {{kLeft, kUp}, "walk_up45"},
                                                              {{kUp}, "aim_up"},
                                                              {{}, "stand"}};
    for (const auto& [keys, expected] : moves) {
        hold(keys);
        EXPECT_EQ(state(), expected);
    }
    EXPECT_EQ(value(image_xscale), -1);
    EXPECT_EQ(value(xspd), 0);
    EXPECT_EQ(value(y), kFeetY);
}

TEST_P(EachCharacter, SomersaultsAndLands) {
    hold({kJump});
    EXPECT_EQ(value(y), kFeetY - 16);
    hold({}, 27);
    EXPECT_NEAR(value(y), kFeetY - 16 - (27 * 3.9 - 0.14 * 27 * 28 / 2), 0.01);
    hold({kDown}, 26);
    EXPECT_EQ(state(), "jump");
    hold({kDown}, 2);
    EXPECT_EQ(state(), "duck");
    EXPECT_EQ(value(y), kFeetY);
    EXPECT_EQ(value(yoffset), 0);
}

TEST_P(EachCharacter, SlidesUntouchableForTwentyStepsAndGetsUpInTen) {
    hold({kSlide});
    hold({kLeft}, 18);
    EXPECT_EQ(value(miss), 1);
    EXPECT_EQ(value(image_xscale), 1);
    hold({kLeft});
    EXPECT_EQ(value(miss), 0);
    EXPECT_NEAR(value(x), kStartX + 20 * (5.5 + 0.75) / 2, 0.001);
    hold({kLeft}, 9);
    EXPECT_EQ(state(), "slide");
    EXPECT_EQ(value(image_xscale), -1);
    hold({});
    EXPECT_EQ(state(), "stand");
}

TEST_P(EachCharacter, FiresFromTheMuzzleOfThePose) {
    const auto expect_shot_from = [&](Point muzzle) {
        const Self bullet = first(obj::o_blt_basic_p1);
        EXPECT_EQ(number(bullet[xstart]), number(player[x] + player[image_xscale] * muzzle.x));
        EXPECT_EQ(number(bullet[ystart]), number(kFeetY + muzzle.y));
        instance_destroy(bullet);
    };
    hold({kFire});
    expect_shot_from(GetParam().muzzle);
    hold({}, GetParam().firing_steps - 1);
    EXPECT_NE(value(fire), 0);
    hold({kLeft});
    EXPECT_EQ(value(fire), 0);
    hold({kDown}, 2);
    hold({kDown, kFire});
    expect_shot_from(GetParam().duck_muzzle);
}

TEST_P(EachCharacter, HasABodyThatFitsThePose) {
    const bool is_vosk = GetParam().object == obj::o_vosk || GetParam().object == obj::o_tarrow;
    for (const auto& [pose, mask] : {std::pair{kDuck, is_vosk ? spr::mask_duck_vosk : spr::mask_duck_quessa},
                                     {kWalk, spr::mask_stand},
                                     {game::kSlide, spr::mask_low},
                                     {kFall, spr::mask_stand},
                                     {game::kJump, spr::mask_low},
                                     {kStand, spr::mask_stand},
                                     {kDying, spr::mask_low}}) {
        anim_switch(player, pose);
        EXPECT_EQ(value(mask_index), mask) << pose.name();
    }
}

TEST_P(EachCharacter, DiesAndIsRebornWhereItLay) {
    kill();
    EXPECT_EQ(state(), "die");
    EXPECT_EQ(number(global[death][0]), 1);
    hold({kRight}, 30);
    EXPECT_EQ(state(), "die2");
    ASSERT_TRUE(step_until([&] { return state() == "die3"; }, 20));
    const double lying_x = value(x);
    EXPECT_LT(lying_x, kStartX - 40);
    hold({}, GetParam().lying_steps - 2);
    EXPECT_EQ(health(), 0);
    step();
    EXPECT_EQ(state(), "stand");
    EXPECT_EQ(health(), 3);
    EXPECT_EQ(value(x), lying_x);
    // The clock ticks before some characters' steps and after others.
    EXPECT_THAT(number(player[hurt_tm] - global[time]), testing::AnyOf(179, 180));
}

TEST_P(EachCharacter, DoesItAllAsTheSecondPlayerAndLeavesTheFirstAlone) {
    const Val partner = std::exchange(player, add_player(GetParam().object, 320));
    global[gun][1] = array(0, 0, 2, 0);
    global[gun_level][1] = array(0, 0, 1, 0);
    global[bomb][1][set](1);

    hold({kSecondLock, kSecondLeft, kSecondUp});
    hold({kSecondFire, kSecondRight});
    EXPECT_EQ(state(), "walk_up45");
    EXPECT_EQ(number(first(obj::o_blt_basic_p2)[dir]), 135);
    hold({kSecondNextGun, kSecondBomb, kSecondDown}, 6);
    EXPECT_EQ(state(), "duck");
    EXPECT_EQ(number(global[bomb][1][get]()), 0);
    hold({kSecondFire, kSecondSlide});
    EXPECT_EQ(state(), "slide");
    EXPECT_EQ(number(first(obj::o_blt_c02)[idx]), 1);
    hold({kSecondJump});
    EXPECT_EQ(state(), "jump");
    hold({}, 60);

    for (int left_over = 2; left_over >= 0; --left_over) {
        add_hazard();
        hold({}, 91);
        EXPECT_EQ(health(1), left_over);
    }
    ASSERT_TRUE(step_until([&] { return health(1) == 3; }, 60));
    EXPECT_EQ(number(global[death][1]), 1);
    EXPECT_EQ(number(global[use][1]), 0);

    EXPECT_EQ(number(partner[x]), kStartX);
    EXPECT_EQ(health(0), 3);
    EXPECT_EQ(number(global[death][0] + global[aim_lock][0] + partner[shot_tm]), 0);
}

TEST_F(Players, TheLockCarriesTheAimThroughWalksSlidesJumpsAndFalls) {
    begin();
    hold({kLock, kLeft, kUp});
    hold({kFire, kRight});
    EXPECT_EQ(state(), "walk_up45");
    hold({kFire});
    EXPECT_EQ(state(), "aim_up45");
    hold({kFire, kSlide});
    EXPECT_EQ(value(lockdir), 135);
    hold({kFire, kRight}, 29);
    EXPECT_EQ(state(), "aim_up45");
    hold({kFire, kJump});
    hold({kFire, kRight, kDown}, 10);
    EXPECT_EQ(value(lockdir), 135);
    ASSERT_TRUE(step_until([&] { return state() != "jump"; }, 60));
    EXPECT_EQ(state(), "walk_up45");
    instance_destroy(obj::o_wall);
    step(2);
    EXPECT_EQ(state(), "fall_up45");
    EXPECT_EQ(value(image_xscale), -1);
    hold({kRight, kDown});
    EXPECT_EQ(state(), "fall_down45");
    EXPECT_EQ(value(image_xscale), 1);
    EXPECT_EQ(value(lockdir), -1);
}

// The directions are up, none and down.
struct GroundRow {
    State from;
    std::array<State, 3> walking;
    State walking_locked;
    std::array<State, 3> resting, resting_locked;
    State falling_locked;
};

constexpr std::array<State, 3> kTurnedWalks{kWalkUp45, kWalk, kWalkDown};
constexpr GroundRow kGroundRows[] = {
    {kStand, kTurnedWalks, kWalk, {kAimUp, kStand, kDuck}, {kStand, kStand, kDuck}, kFall},
    {kWalk, kTurnedWalks, kWalk, {kAimUp, kStand, kDuck}, {kStand, kStand, kDuck}, kFall},
    {kWalkUp, kTurnedWalks, kWalkUp, {kAimUp, kAimUp, kAimUp}, {kAimUp, kAimUp, kAimUp}, kFallUp},
    {kWalkUp45, kTurnedWalks, kWalkUp45, {kAimUp, kStand, kStand}, {kAimUp45, kAimUp45, kAimUp45}, kFallUp45},
    {kWalkDown,
     kTurnedWalks,
     kWalkDown,
     {kStand, kStand, kDuck},
     {kAimDown, kAimDown, kAimDown},
     kFallDown45},
    {kAimUp, kTurnedWalks, kWalkUp, {kAimUp, kStand, kDuck}, {kAimUp, kAimUp, kDuck}, kFallUp},
    {kAimUp45, kTurnedWalks, kWalkUp45, {kAimUp, kStand, kDuck}, {kAimUp45, kAimUp45, kDuck}, kFallUp45},
    {kAimDown, kTurnedWalks, kWalkDown, {kAimUp, kStand, kDuck}, {kAimDown, kAimDown, kDuck}, kFallDown45},
    {kDuck, kTurnedWalks, kDuck, {kAimUp, kStand, kDuck}, {kDuck, kDuck, kDuck}, kFall},
};

TEST_F(Players, EachPoseOnTheGroundFollowsTheDirectionsUnlessTheLockHoldsIt) {
    begin();
    const auto after = [&](State from, int across, int downwards, bool locked, int height = 0) {
        anim_switch(player, from);
        player[x] = kStartX;
        player[y] = kFeetY - height;
        player[xdir] = across;
        player[ydir] = downwards;
        player[lockshot] = locked;
        event_user(player, kGroundLogic);
        return state();
    };
    for (const GroundRow& row : kGroundRows) {
        SCOPED_TRACE(row.from.name());
        for (const int downwards : {-1, 0, 1}) {
            SCOPED_TRACE(downwards);
            EXPECT_EQ(after(row.from, 1, downwards, false), row.walking[downwards + 1].name());
            EXPECT_EQ(after(row.from, 1, downwards, true), row.walking_locked.name());
            EXPECT_EQ(after(row.from, 0, downwards, false), row.resting[downwards + 1].name());
            EXPECT_EQ(after(row.from, 0, downwards, true), row.resting_locked[downwards + 1].name());
            EXPECT_EQ(after(row.from, 0, downwards, true, 20), row.falling_locked.name());
        }
        EXPECT_EQ(after(row.from, 0, 1, false, 20), "fall_down");
        EXPECT_EQ(after(row.from, 1, 1, false, 20), "fall_down45");
    }
}

TEST_F(Players, TheLockedAimDecidesThePoseAfterALandingAndASlide) {
    begin();
    const struct {
        int locked, downwards;
        State resting, walking, after_slide;
    } cases[] = {{90, 1, kAimUp, kWalkUp, kDuck},         {45, 0, kAimUp45, kWalkUp45, kAimUp45},
                 {135, 0, kAimUp45, kWalkUp45, kAimUp45}, {225, 0, kAimDown, kWalkDown, kAimDown},
                 {315, 0, kAimDown, kWalkDown, kAimDown}, {270, 0, kStand, kWalk, kDuck},
                 {180, -1, kStand, kWalk, kStand},        {-1, -1, kAimUp, kWalkUp45, kStand},
                 {-1, 0, kStand, kWalk, kStand},          {-1, 1, kDuck, kWalkDown, kDuck}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.locked);
        player[ydir] = c.downwards;
        for (const bool walks : {false, true}) {
            anim_switch(player, game::kJump);
            player[y] = kFeetY - 2;
            player[yoffset] = 0;
            player[yspd] = 4;
            player[xdir] = walks;
            player[lockdir] = c.locked;
            event_user(player, kAirLogic);
            EXPECT_EQ(state(), (walks ? c.walking : c.resting).name());
            EXPECT_EQ(value(lockdir), -1);
        }
        anim_switch(player, game::kSlide);
        player[lockdir] = c.locked;
        player[Var("slide_update")](0);
        EXPECT_EQ(state(), c.after_slide.name());
    }
}

TEST_F(Players, StaysInsideTheViewAndClimbsGroundThatTheEdgePushesItInto) {
    begin();
    for (const auto& [from, to] : {std::pair{-20, 8}, {500, kViewWidth - 8}}) {
        player[x] = from;
        step();
        EXPECT_EQ(value(x), to);
        EXPECT_EQ(value(y), kFeetY);
    }
    add_ground(obj::o_slope, kViewWidth - 20, kFloorY - 3, 60, 3);
    player[x] = 500;
    step();
    EXPECT_EQ(value(y), kFeetY - 1);
    player[y] = -50;
    step();
    EXPECT_EQ(value(y), 2);
}

TEST_F(Players, DropsThroughALedgeButNotThroughFirmGround) {
    begin();
    add_ground(obj::o_plat, kStartX - 40, 160, 80, 8);
    player[y] = 159;
    hold({kDown});
    hold({kDown, kJump});
    EXPECT_EQ(state(), "fall_down");
    hold({kDown}, 40);
    EXPECT_EQ(value(y), kFeetY);
    hold({kDown, kJump});
    EXPECT_EQ(state(), "jump");
}

TEST_F(Players, QuessaIdlesAfterNinetyStepsAndHerFirstShotOnlyRaisesTheGun) {
    begin(obj::o_quessa);
    step(88);
    EXPECT_EQ(state(), "stand");
    step();
    EXPECT_EQ(state(), "stand2");
    hold({kFire});
    EXPECT_EQ(state(), "stand");
    EXPECT_FALSE(instance_exists(obj::o_blt_basic_p1));
    step();
    EXPECT_TRUE(instance_exists(obj::o_blt_basic_p1));
}

TEST_F(Players, ASomersaultShootsWhereTheDirectionsPointUntilTheLockFixesIt) {
    begin();
    hold({kJump});
    const auto shot_direction = [&](std::vector<int> keys) {
        player[shot_tm] = 0;
        keys.push_back(kFire);
        hold(keys);
        const double heading = number(first(obj::o_blt_basic_p1)[dir]);
        instance_destroy(obj::o_blt_basic_p1);
        return heading;
    };
    EXPECT_EQ(shot_direction({}), 0);
    EXPECT_EQ(shot_direction({kUp}), 90);
    EXPECT_EQ(shot_direction({kDown}), 270);
    EXPECT_EQ(shot_direction({kRight, kDown}), 315);
    EXPECT_EQ(shot_direction({kLock, kRight, kUp}), 45);
    EXPECT_EQ(shot_direction({kDown}), 45);
}

TEST_F(Players, OnlyWhatIsHarmfulHurts) {
    begin();
    const Val hazard = add_hazard(), enemy = create(50, kFloorY, obj::pair_rifleman);
    hazard[miss] = 1;
    step();
    enemy[x] = player[x];
    enemy[undmg] = 1;
    step();
    EXPECT_EQ(health(), 3);
    EXPECT_TRUE(instance_exists(hazard));
    enemy[undmg] = 0;
    step();
    EXPECT_EQ(health(), 2);
}

TEST_F(Players, ASlideFromStandingHoldsFireAndOneFromAWalkDoesNot) {
    begin();
    hold({kSlide, kFire});
    EXPECT_EQ(state(), "slide");
    EXPECT_FALSE(instance_exists(obj::o_blt_basic_p1));
    hold({}, 31);
    hold({kRight});
    hold({kRight, kSlide, kFire});
    EXPECT_EQ(state(), "slide");
    EXPECT_TRUE(instance_exists(obj::o_blt_basic_p1));
}

TEST_F(Players, LosingTheGroundEndsASlidesProtection) {
    begin();
    hold({kSlide});
    EXPECT_EQ(value(miss), 1);
    instance_destroy(obj::o_wall);
    hold({}, 2);
    EXPECT_EQ(state(), "fall");
    EXPECT_EQ(value(miss), 0);
}

TEST_F(Players, IsRebornFromAboveWhereItsGroundMovesOrLiesTooLow) {
    begin();
    const Self controller = first(obj::o_stage);
    for (const bool moves : {true, false}) {
        anim_switch(player, kStand);
        player[y] = kFeetY;
        first(obj::o_wall)[fixed] = !moves;
        cam_set_pos(0, moves ? 0 : kFeetY - kViewHeight + 23);
        player[reborn]();
        EXPECT_EQ(state(), "jump");
        EXPECT_EQ(value(y), kBornY - 16);
        EXPECT_EQ(number(controller[py][0]), kBornY) << "where it will land, for the camera";
    }
}

TEST_F(Players, AHitProtectsForNinetySteps) {
    begin();
    add_hazard();
    add_hazard();
    step();
    EXPECT_EQ(health(), 2);
    step(89);
    EXPECT_EQ(instance_number(obj::o_blt_e_aimed), 1);
    step();
    EXPECT_EQ(health(), 1);
}

TEST_F(Players, ADeathInMidSomersaultDoesNotJerkTheView) {
    begin();
    const Self stage = first(obj::o_stage);
    stage[min_y] = -1000;
    stage[cmin_y] = kViewHeight;  // every movement upwards takes the view along
    hold({kJump}, 10);
    const double before = number(cam_y());
    kill();
    ASSERT_EQ(state(), "die");
    step();
    EXPECT_NEAR(number(cam_y()), before, 8) << "two steps at most at the speed of a jump";
}

TEST_F(Players, AFallOutOfTheViewIsOneDeathAndEndsInADropFromAbove) {
    begin();
    global[one_hit] = 1;
    instance_destroy(obj::o_wall);
    player[hurt_tm] = 1000;
    step(2);
    player[yspd] = 8;
    step();
    EXPECT_EQ(value(yspd), 6) << "the fastest fall";
    player[yspd] = 0;
    player[y] = kViewHeight + 28;
    step();
    EXPECT_EQ(state(), "fall");
    step();
    EXPECT_EQ(state(), "die4");
    EXPECT_FALSE(value(visible));
    EXPECT_EQ(value(hurt_tm), 0);
    step(79);
    EXPECT_EQ(state(), "die3");
    step();
    EXPECT_EQ(state(), "jump");
    EXPECT_TRUE(value(visible));
    EXPECT_EQ(value(y), kBornY - 16);
    EXPECT_EQ(number(global[death][0]), 1);
    EXPECT_EQ(health(), 1);
}

TEST_F(Players, WhoDiesAsTheRoomChangesArrivesAlive) {
    for (const int mode : {0, 1}) {
        enter(room::r_kyr1a);
        global[one_hit] = mode;
        global[hp][0][set](0);
        enter(room::r_kyr1b);
        EXPECT_EQ(health(), mode ? 1 : 3);
    }
}

TEST_F(Players, ADeathCostsALevelAndAnEmptyClassGivesWayToTheNext) {
    struct Case {
        int in_use;
        std::array<int, 4> levels;
        int level_after, in_use_after;
    };
    begin();
    for (const Case& c :
         {Case{1, {2, 1, 0, 1}, 0, 3}, Case{1, {2, 1, 0, 0}, 0, 0}, Case{0, {1, 1, 1, 1}, 0, 0},
          Case{2, {0, 0, -1, 1}, 0, 2}, Case{3, {0, 1, 0, 2}, 1, 3}}) {
        global[use][0] = c.in_use;
        global[gun_level][0] = array_from(c.levels);
        player[alarm][kChargeAlarm] = 5;
        anim_switch_force(player, State("die"));
        EXPECT_EQ(number(player[alarm][kChargeAlarm]), -1);
        EXPECT_EQ(number(global[gun_level][0][c.in_use]), c.level_after);
        EXPECT_EQ(number(global[use][0]), c.in_use_after);
    }
}

TEST_F(Players, ChangingClassSkipsEmptyOnesAndSwapsTheCompanions) {
    begin();
    global[gun][0] = array(0, 6, 0, 7);
    global[gun_level][0] = array(0, 1, 0, 2);
    tap(kNextGun);
    EXPECT_EQ(instance_number(obj::o_blt_b06), 5);
    hold({kNextGun});
    EXPECT_EQ(number(global[use][0]), 3);
    EXPECT_FALSE(instance_exists(obj::o_blt_b06));
    EXPECT_EQ(instance_number(obj::charge_spark), 3);

    hold({}, 11 * 7);  // twelve pulses fill it at level 2
    hold({kFire});
    EXPECT_EQ(instance_number(obj::o_bullet_p), 10);
    EXPECT_EQ(number(player[alarm][kChargeAlarm]), 25);
    EXPECT_FALSE(instance_exists(obj::charge_spark));

    hold({kNextGun});
    hold({}, 30);
    EXPECT_EQ(number(global[use][0]), 0);
    EXPECT_EQ(value(eft_num), 0);
    hold({kLastGun});
    EXPECT_EQ(number(global[use][0]), 3);
}

TEST_F(Players, ABombSparesBossesAndToughBulletsAndNeverOverlapsAnother) {
    begin();
    global[bomb][0][set](2);
    const Val soldier = create(40, kFloorY, obj::pair_rifleman),
              leader = create(380, kFloorY, obj::pair_rifleman);
    leader[boss] = 1;
    step();
    for (const int toughness : {0, 1, 2}) {
        const Val bullet = create(20, 20, obj::o_blt_e_aimed);
        bullet[init](0, 0);
        bullet[immunity] = toughness;
    }
    tap(kBomb);
    tap(kBomb);
    EXPECT_EQ(number(global[bomb][0][get]()), 1);
    EXPECT_EQ(string(soldier[anim]), "die");
    EXPECT_EQ(string(leader[anim]), "stand");
    EXPECT_EQ(instance_number(obj::o_bullet_e), 1);
}

TEST_F(Players, TwoPlayersHaveTheirOwnControlsAndLivesAndTheStageLocksBoth) {
    enter_arena();
    player = add_player(obj::o_vosk, kStartX);
    const Val second = add_player(obj::o_mirell, 300);
    kill();
    EXPECT_EQ(value(depth), 4);
    hold({kSecondLeft}, 10);
    EXPECT_NEAR(number(second[x]), 287, 0.001);
    EXPECT_EQ(health(1), 3);
    EXPECT_EQ(number(second[depth]), 5);
    first(obj::o_stage)[lock] = 1;
    step();
    EXPECT_EQ(string(second[anim]), "stand");
}

}  // namespace
}  // namespace game
