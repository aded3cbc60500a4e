// Built-in motion, following a path, and the move functions.
#include "runtime/world/motion/path.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using Pair = std::pair<float, float>;

class Motion : public SceneTest {
public:
    void SetUp() override {
        log_event(mover, kEventOther, kOtherEndOfPath, "end");
        boot();
        self = &create(mover);
    }

    Pair position() const { return {self->i_x, self->i_y}; }
    Pair velocity() const { return {self->i_hspeed, self->i_vspeed}; }
    RValue run(const char* name, const std::vector<RValue>& arguments) {
        return call_on(self, name, arguments);
    }

    // From (100, 50) to (164, 50).
    static int straight_path() {
        const int path = Path_Add();
        Path_Get(path)->SetRoute({{100, 50}, {164, 50}});
        return path;
    }

    CInstance& tall_wall(float x) {
        CInstance& instance = create(wall, x, -160);
        instance.SetImageYScale(20);
        return instance;
    }

    const int mover = add_object({.sprite = kBlock});
    const int wall = add_object({.sprite = kBlock, .solid = true});
    CInstance* self = nullptr;
};

TEST_F(Motion, TheTwoFormsOfTheVelocityStayInStepWithoutResidue) {
    run("motion_set", {-180, 5});
    EXPECT_EQ(velocity(), Pair(-5, 0));
    EXPECT_EQ(self->i_direction, 180);
    set(*self, "direction", 90);
    EXPECT_EQ(velocity(), Pair(0, -5));
    set(*self, "direction", 180);
    run("motion_add", {90, 5});
    EXPECT_EQ(self->i_direction, 135);
    run("move_towards_point", {0, 30, 2});
    EXPECT_EQ(velocity(), Pair(0, 2));
    EXPECT_EQ(self->i_direction, 270);
}

TEST_F(Motion, FrictionStopsWithoutReversingAndGravityPulls) {
    self->i_friction = 0.5f;
    for (const auto& [before, after] : {Pair(0.3f, 0), Pair(-1, -0.5f), Pair(0, 0)}) {
        self->SetSpeed(before);
        self->ApplyFrictionAndGravity();
        EXPECT_EQ(self->i_speed, after);
    }
    self->i_friction = 0;
    self->i_gravity = 0.5f;
    step(2);
    EXPECT_EQ(self->i_y, 1.5f);
    EXPECT_EQ(self->i_yprevious, 0.5f);
}

TEST_F(Motion, PathsEndAsAsked) {
    struct Case {
        int action;
        float speed;
        float x_after_three_steps;
    };
    const int path = straight_path();
    for (const Case each :
         {Case{kPathStop, 40, 164}, Case{kPathRestart, 40, 140}, Case{kPathContinue, 40, 204},
          Case{kPathReverse, 40, 124}, Case{kPathStop, -40, 100}, Case{kPathContinue, -40, 60}}) {
        SCOPED_TRACE(format("action %d at %g", each.action, each.speed));
        run("path_start", {path, each.speed, each.action, true});
        step(3);
        EXPECT_EQ(position(), Pair(each.x_after_three_steps, 50));
        EXPECT_EQ(velocity(), Pair(0, 0));
        EXPECT_EQ(take_log().size(), 1u);
        EXPECT_EQ(get(*self, "path_index"), RValue(each.action == kPathStop ? -1 : path));
    }
}

TEST_F(Motion, ARelativePathTurnsAndScalesAndAScaleOfZeroStandsStill) {
    run("path_start", {straight_path(), 8, 0, false});
    set(*self, "path_orientation", 90);
    set(*self, "path_scale", 2);
    step();
    EXPECT_NEAR(self->i_x, 0, 0.001);
    EXPECT_EQ(self->i_y, -8);

    set(*self, "path_scale", 0);
    step();
    EXPECT_EQ(get(*self, "path_position"), RValue(1.0 / 16));
    EXPECT_EQ(position(), Pair(0, 0));
}

TEST_F(Motion, ContactAndOutsideStopAtTheWall) {
    tall_wall(30);
    run("move_contact_solid", {0, 2.5});
    EXPECT_EQ(self->i_x, 2);
    run("move_contact_all", {0, -1});
    EXPECT_EQ(self->i_x, 14);
    self->SetPosition(25, 0);
    run("move_outside_solid", {0, 100});
    EXPECT_EQ(self->i_x, 46);

    create(mover, 100, 0);
    self->SetPosition(95, 0);
    run("move_outside_solid", {0, 100});
    EXPECT_EQ(self->i_x, 95);
    run("move_outside_all", {0, 100});
    EXPECT_EQ(self->i_x, 116);
}

TEST_F(Motion, EndlessMovesEndWhereThePositionStopsChanging) {
    run("move_and_collide", {8, 0, wall, INT32_MAX});
    EXPECT_NEAR(self->i_x, 8, 0.01);
    create(mover, -100, 0);  // out of the way
    run("move_contact_all", {0, INFINITY});
    EXPECT_EQ(self->i_x, 16'777'216);
}

TEST_F(Motion, BouncesReflectInTheWall) {
    tall_wall(17);
    self->SetHSpeed(4);
    self->SetVSpeed(4);
    run("move_bounce_solid", {false});
    EXPECT_EQ(velocity(), Pair(-4, 4));

    run("motion_set", {30, 8});
    run("move_bounce_all", {true});
    EXPECT_EQ(self->i_direction, 150);
}

TEST_F(Motion, MoveAndCollideSlidesReportsAndKeepsItsLimits) {
    const RValue obstacle = tall_wall(21).Reference();
    EXPECT_EQ(run("move_and_collide", {8, 0, wall, 0}), array_of());
    EXPECT_EQ(run("move_and_collide", {8, 0, wall, RValue::undefined(), 0, 0, 3, -1}), array_of());
    EXPECT_EQ(position(), Pair(3, 0));

    self->SetPosition(0, 0);
    EXPECT_EQ(run("move_and_collide", {8, 0, wall}), array_of(obstacle));
    EXPECT_NEAR(self->i_x, 5.414, 0.001);
    EXPECT_NEAR(self->i_y, -1.414, 0.001);

    self->SetPosition(0, 0);
    run("move_and_collide", {8, 0, wall, 4, 0, 9});
    EXPECT_NEAR(self->i_y, 1.414, 0.001);
}

TEST_F(Motion, WrapsSnapsAndJumps) {
    self->SetPosition(-1, 481);
    run("move_wrap", {true, false, 0});
    EXPECT_EQ(position(), Pair(639, 481));
    run("move_snap", {16, 0});
    EXPECT_EQ(run("place_snapped", {16, 0}), RValue(1));
    EXPECT_EQ(run("place_snapped", {16, 16}), RValue(0));

    self->SetImageXScale(40);  // as wide as the room
    run("move_random", {16, 16});
    EXPECT_EQ(self->i_x, 0);
    EXPECT_EQ(run("place_snapped", {16, 16}), RValue(1));
}

}  // namespace
}  // namespace skl::test
