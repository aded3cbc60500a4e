// Every kind of joint, against the figures of mechanics. A crate weighs 10 newtons.
#include <numbers>

#include "runtime/physics/checks.h"
#include "runtime/physics/joint.h"
#include "tests/runtime/physics/physics_test.h"

namespace skl::test {
namespace {

using enum JointValue;
using std::numbers::pi;

class Joints : public PhysicsTest {
protected:
    // Both at the origin.
    Joints() {
        boot();
        hook = &post(0, 0);
        box = &crate(0, 0, kGhost);
    }

    template <typename... Arguments>
    static RValue join(const std::string& kind, CInstance* a, CInstance* b, const Arguments&... arguments) {
        return call("physics_joint_" + kind + "_create", a->i_id, b->i_id, arguments...);
    }
    RValue axle(CInstance* wheel) {
        return join("revolute", hook, wheel, wheel->i_x, wheel->i_y, 0, 0, 0, 0, 0, 0, 0);
    }

    static double value(const RValue& joint, JointValue which) {
        return call("physics_joint_get_value", joint, static_cast<int>(which)).real();
    }
    static void set_value(const RValue& joint, JointValue which, double to) {
        call("physics_joint_set_value", joint, static_cast<int>(which), to);
    }
    static bool exists(const RValue& joint) {
        return error_of([&] { value(joint, AnchorAX); }).empty();
    }

    // How far a spring of this frequency sags: g / w², in pixels.
    static double sag(double hertz) { return 100 / std::pow(2 * pi * hertz, 2); }

    CInstance *hook, *box;
};

TEST_F(Joints, DistanceIsRigidOrASpringThatFollowsTheMass) {
    const RValue joint = join("distance", hook, box, 0, -50, 0, 0, false);
    step(10);
    EXPECT_NEAR(value(joint, LengthA), 50, 0.001);
    EXPECT_NEAR(value(joint, AnchorAY), -50, 0.001);
    EXPECT_NEAR(value(joint, ReactionForceY), -10, 0.01);
    for (const double length : {80, 30}) {
        set_value(joint, LengthA, length);
        call("physics_world_gravity", 0, 10);
        step(40);
        EXPECT_NEAR(value(joint, AnchorBY), length - 50, 0.1);
    }
    set_value(joint, Frequency, 0.5);
    set_value(joint, DampingRatio, 1);
    run(*box, "physics_set_density", 0, 7);
    call("physics_world_gravity", 0, 10);
    step(300);
    EXPECT_NEAR(box->i_y, -20 + sag(0.5), 0.1);
    EXPECT_EQ(value(joint, Frequency), 0.5);
    EXPECT_EQ(value(joint, MaxLength), 0);
}

TEST_F(Joints, ARopeIsSlackUntilItsLength) {
    const RValue joint = join("rope", hook, box, 0, -10, 0, 0, 40, false);
    step(30);
    EXPECT_NEAR(box->i_y, 100 * 465 / 3600.0, 0.01);
    step(30);
    EXPECT_NEAR(box->i_y, 30, 0.1);
    set_value(joint, MaxLength, 60);
    set_value(joint, Frequency, 3);
    step(60);
    EXPECT_NEAR(box->i_y, 50, 0.1);
    EXPECT_NEAR(value(joint, MaxLength), 60, 0.001);
    EXPECT_EQ(value(joint, LengthA) + value(joint, Frequency), 0);
}

TEST_F(Joints, ABodyFallsPastTheHookOfItsRope) {
    join("rope", hook, box, 0, 30, 0, 0, 40, false);
    step(120);
    EXPECT_NEAR(box->i_y, 70, 0.1);
}

TEST_F(Joints, RevoluteHoldsAnArmWithItsMotorAndStopsAtItsLimit) {
    const RValue joint = join("revolute", hook, box, -20, 0, -45, 45, true, 1000, 0, true, false);
    call("physics_world_update_iterations", 200);
    step(10);
    EXPECT_NEAR(value(joint, MotorTorque), -20, 0.05);
    set_value(joint, UpperAngle, 30);
    call("physics_joint_enable_motor", joint, false);
    step(120);
    EXPECT_NEAR(value(joint, Angle), pi / 6, 0.04);
    EXPECT_NEAR(value(joint, LowerAngle), -45, 0.001);

    // Past each other on the way.
    set_value(joint, LowerAngle, 60);
    EXPECT_NEAR(value(joint, LowerAngle) - value(joint, UpperAngle), 60 - 30, 0.001);
    set_value(joint, UpperAngle, 90);
    step(120);
    EXPECT_NEAR(value(joint, Angle), pi / 2, 0.04);

    set_value(joint, LimitEnabled, 0.5);
    set_value(joint, MotorSpeed, pi);
    call("physics_joint_enable_motor", joint, true);
    step(60);
    EXPECT_NEAR(number(*box, "phy_angular_velocity"), 180, 1);
}

TEST_F(Joints, PrismaticSlidesAlongItsAxis) {
    const RValue joint = join("prismatic", hook, box, 0, 0, 0, -2, -5, 25, true, 100, 1, true, false);
    step(60);
    EXPECT_NEAR(value(joint, Translation), 10, 0.01);
    EXPECT_NEAR(value(joint, Speed), 1, 0.001);
    EXPECT_NEAR(value(joint, MotorForce), 10, 0.01);
    set_value(joint, MaxMotorForce, 5);
    step(120);
    EXPECT_NEAR(box->i_y, 5, 0.1);
}

TEST_F(Joints, PulleyIsAtwoodsMachine) {
    CInstance& heavy = body(kGhost, 50, 0, fixture(3, "box", 5, 5));
    const RValue joint = join("pulley", box, &heavy, 0, -100, 50, -80, 0, -0.5, 0, 0, 1, false);
    step(60);
    EXPECT_NEAR(number(heavy, "phy_linear_velocity_y"), 100 * (3 - 1) / (3 + 1), 0.01);
    EXPECT_NEAR(box->i_y, -heavy.i_y, 0.01);
    EXPECT_NEAR(value(joint, LengthA), 95, 0.001);
    EXPECT_NEAR(value(joint, LengthB), 80, 0.001);
}

TEST_F(Joints, WheelSpinsOnItsSuspension) {
    const RValue joint = join("wheel", hook, box, 0, 0, 0, 5, true, 100, 2, 1, 1, false);
    step(240);
    EXPECT_NEAR(value(joint, Translation), sag(1), 0.01);
    EXPECT_NEAR(number(*box, "phy_angular_velocity"), 2 * 180 / pi, 0.01);
    EXPECT_EQ(value(joint, MaxMotorTorque), 100);
}

TEST_F(Joints, WeldHoldsItsAngle) {
    const RValue joint = join("weld", hook, box, 0, 0, 30, 0, 0, false);
    step(10);
    EXPECT_NEAR(box->i_imageangle, 30, 0.1);
    EXPECT_NEAR(box->i_y, 0, 0.01);
    EXPECT_NEAR(value(joint, Angle), -pi / 6, 1e-6);

    set_value(joint, Frequency, 1);
    set_value(joint, DampingRatio, 1);
    for (int frame = 0; frame < 240; ++frame, step()) run(*box, "physics_apply_torque", 1);
    EXPECT_NEAR(box->i_imageangle, 30 - 6 / std::pow(2 * pi, 2) * 180 / pi, 0.1);
}

TEST_F(Joints, FrictionResistsUpToItsForce) {
    const RValue joint = join("friction", hook, box, 0, 0, 4, 0, false);
    set_value(joint, MaxForce, -1);
    step(60);
    EXPECT_NEAR(number(*box, "phy_linear_velocity_y"), 60, 0.01);
    set_value(joint, MaxForce, 20);
    step(60);
    EXPECT_NEAR(number(*box, "phy_linear_velocity_y"), 0, 0.01);
}

TEST_F(Joints, AGearCouplesTwoAxlesWhileTheirFrameIsActive) {
    CInstance& second = crate(50, 0, kGhost);
    const RValue first_axle = axle(box), second_axle = axle(&second);
    const RValue gear = join("gear", box, &second, first_axle, second_axle, 2);
    const auto spin_of_second = [&] {
        set(second, "phy_angular_velocity", 0);
        set(*box, "phy_angular_velocity", 100);
        step();
        return number(second, "phy_angular_velocity");
    };
    EXPECT_NEAR(spin_of_second(), -40, 0.01);
    set(*hook, "phy_active", 0);
    EXPECT_EQ(spin_of_second(), 0);
    set(*hook, "phy_active", 1);
    EXPECT_NEAR(spin_of_second(), -40, 0.01);

    call("physics_joint_delete", first_axle);
    EXPECT_FALSE(exists(gear));
    const RValue again = join("gear", box, &second, axle(box), second_axle, 2);
    run(*hook, "instance_destroy");
    step();
    EXPECT_FALSE(exists(again) || exists(second_axle));
}

TEST_F(Joints, EndWithTheirRoomAndIdsAreNotUsedAgain) {
    const RValue joint = axle(box);
    call("room_restart");
    step();
    EXPECT_FALSE(exists(joint));
    hook = &post(0, 0);
    EXPECT_EQ(axle(&crate(0, 0)), RValue(2));
}

TEST_F(Joints, ComeAboutWhateverTheirNumbers) {
    const std::function<RValue()> makers[] = {
        [&] { return join("revolute", hook, box, 0, 0, 90, -90, false, 0, 0, false, false); },
        [&] { return join("prismatic", hook, box, 0, 0, 1, 0, 5, -5, true, 0, INFINITY, true, 0); },
        [&] { return join("pulley", hook, box, 0, 0, 9, 0, 0, 0, 0, 0, 0, 0); },
        [&] { return join("wheel", hook, box, 0, 0, 0, 1, false, 0, 0, 4, -1, 0); },
        [&] { return join("friction", hook, box, 0, 0, 1, -1, 0); },
        [&] { return join("rope", hook, box, NAN, 0, 0, 0, 9, 0); }};
    for (const auto& make : makers) {
        Physics_EnableAssertReporting(false);
        const RValue joint = make();
        EXPECT_TRUE(exists(joint));
        step();
        call("physics_joint_delete", joint);
        Physics_EnableAssertReporting();
        EXPECT_NE(error_of(make), "");
    }
}

TEST_F(Joints, ImpossibleOnesAreRefused) {
    const RValue hinge = axle(box), rod = join("distance", hook, box, 0, 0, 0, 9, 0);
    const RValue backwards = join("revolute", box, hook, 0, 0, 0, 0, 0, 0, 0, 0, 0);
    for (const RValue& refused :
         {join("weld", box, box, 0, 0, 0, 0, 0, 0), join("gear", hook, box, hinge, rod, 1),
          join("gear", hook, box, hinge, hinge, 1), join("gear", hook, box, hinge, backwards, 1)})
        EXPECT_EQ(refused, RValue(-1));

    create(kThing);
    expect_errors(
        {{"physics_joint_weld_create", {int{kWall}, 123456}, "Unable to find instance: 1"},
         {"physics_joint_weld_create", {int{kGhost}, 123456}, "Unable to find instance: 123456"},
         {"physics_joint_rope_create",
          {int{kGhost}, int{kThing}},
          "physics_rope_distance_create: An instance does not have an associated physics representation"},
         {"physics_joint_weld_create",
          {int{kThing}, int{kGhost}},
          "physics_joint_weld_create: An instance does not have an associated physics representation"},
         {"physics_joint_gear_create", {hook->i_id, box->i_id, hinge, 99, 1}, "A joint does not exist"}});
    EXPECT_EQ(value(hinge, JointValue{25}), 0);
}

}  // namespace
}  // namespace skl::test
