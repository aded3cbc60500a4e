// Liquid particles: their motion, their groups, and what scripts read of them.
#include <numbers>

#include "runtime/physics/liquid/particles.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "tests/runtime/physics/physics_test.h"

namespace skl::test {
namespace {

template <typename... Arguments>
double liquid(const std::string& name, const Arguments&... arguments) {
    const RValue result = call("physics_particle_" + name, arguments...);
    return result.is_undefined() ? 0 : result.real();
}

class Liquids : public PhysicsTest {
protected:
    // Particles are 4 pixels across, so a group has one every 3.
    Liquids() {
        boot();
        liquid("set_radius", 2);
    }

    static double drop(float x, float y, uint32_t flags = 0, float xspeed = 0, float yspeed = 0) {
        return liquid("create", flags, x, y, xspeed, yspeed, 0, 1, 0);
    }

    static double block(Point centre, Point half_size, uint32_t flags = 0, uint32_t group_flags = 0,
                        int category = 0) {
        liquid("group_begin", flags, group_flags, centre.x, centre.y, 0, 0, 0, 0, 0, 1, 1, category);
        liquid("group_box", half_size.x, half_size.y);
        return liquid("group_end");
    }

    // Walls without thickness, from x = 100 to 220, with the bottom at y = 200.
    CInstance& tank() {
        return body(
            kWall, 0, 0,
            with_points(fixture(0, "chain", false), {{100, -200}, {100, 200}, {220, 200}, {220, -200}}));
    }

    // What physics_particle_<name>(leading..., buffer, wanted) writes.
    template <typename Value, typename... Leading>
    static std::vector<Value> exported(uint32_t wanted, const std::string& name = "get_data",
                                       const Leading&... leading) {
        const int index = Buffer_Add(IBuffer());
        liquid(name, leading..., index, wanted);
        const IBuffer& buffer = *Buffer_Get(index);
        EXPECT_EQ(buffer.position(), 0);
        ByteReader bytes(buffer.UsedBytes());
        std::vector<Value> values(buffer.GetUsedSize() / sizeof(Value));
        for (Value& value : values) value = bytes.read<Value>();
        Buffer_Free(index);
        return values;
    }

    static RectF bounds() {
        RectF box{INFINITY, INFINITY, -INFINITY, -INFINITY};
        for (const auto [x, y] : exported<Point>(kDataPosition))
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x),
                   std::max(box.bottom, y)};
        return box;
    }

    static double mean_speed() {
        double sum = 0;
        for (const auto [x, y] : exported<Point>(kDataVelocity)) sum += std::hypot(x, y);
        return sum / liquid("count");
    }

    static void drain() { liquid("delete_region_box", 0, 0, 1e5, 1e5); }
};

TEST_F(Liquids, ALoneParticleFallsLikeABodyAndThroughSensors) {
    const RValue sensor = fixture(0, "box", 50, 5);
    call("physics_fixture_set_sensor", sensor, true);
    body(kWall, 0, 20, sensor);
    call("physics_world_update_speed", 90);
    CInstance& box = crate(100, 0);
    drop(0, 0);
    step(60);
    EXPECT_NEAR(bounds().top, box.i_y, 0.001);
    liquid("set_gravity_scale", -1);
    step(60);
    EXPECT_NEAR(mean_speed(), 0, 0.001);
}

TEST_F(Liquids, ABlockSettlesInATankWithoutLeakingAndTwiceAlike) {
    std::vector<Point> runs[2];
    for (std::vector<Point>& positions : runs) {
        call("room_restart");
        step();
        liquid("set_radius", 2);
        tank();
        block({140, 50}, {31, 46});
        EXPECT_EQ(liquid("count"), 21 * 31);
        step(900);
        positions = exported<Point>(kDataPosition);
    }
    EXPECT_EQ(runs[0], runs[1]);
    const RectF box = bounds();
    EXPECT_NEAR(box.left, 102, 2);
    EXPECT_NEAR(box.right, 218, 2);
    EXPECT_NEAR(box.bottom, 198, 2);
    EXPECT_NEAR(200 - box.top, 21 * 31 * 9 / 120.0, 10);
    EXPECT_LT(mean_speed() / 60, 0.1);  // pixels a frame
}

TEST_F(Liquids, NothingLeaksFromAFunnelOrFromAMovingCup) {
    body(kWall, 0, 0, with_points(fixture(0, "chain", true), {{-30, 0}, {30, 0}, {0, 200}}));
    CInstance& cup = body(
        kWall, 200, 0, with_points(fixture(0, "chain", true), {{-30, -30}, {30, -30}, {30, 30}, {-30, 30}}));
    block({0, 40}, {16, 31});
    block({200, 0}, {22, 22});
    drop(0, 100, 0, 1e6, 1e7);
    set(cup, "phy_speed_y", -1);
    set(cup, "phy_angular_velocity", 90);
    step(300);
    for (const auto [x, y] : exported<Point>(kDataPosition)) {
        if (x < 100)
            ASSERT_LE(std::abs(x), 30 * (200 - y) / 200) << y;
        else
            ASSERT_LE(std::hypot(x - cup.i_x, y - cup.i_y), 30 * std::numbers::sqrt2);
    }
}

TEST_F(Liquids, ALightBodyFloatsAndAHeavyOneSinks) {
    tank();
    block({160, 160}, {58, 37});
    CInstance& cork = body(kThing, 130, 100, fixture(0.3, "box", 12, 8));
    CInstance& stone = body(kThing, 190, 100, fixture(5, "circle", 10));
    step(600);
    EXPECT_NEAR(cork.i_y, bounds().top, 10);
    EXPECT_LT(cork.i_y, 140);
    EXPECT_GT(stone.i_y, 180);
}

TEST_F(Liquids, EachMaterialSpreadsInItsOwnWay) {
    floor_at(200);
    const auto width_after_landing = [&](uint32_t flags, uint32_t group_flags = 0) {
        drain();
        block({320, 170}, {16, 16}, flags, group_flags);
        step(150);
        EXPECT_LT(bounds().bottom, 200) << flags;
        return bounds().right - bounds().left;
    };
    const float water = width_after_landing(0x8000);
    EXPECT_GT(water, 150);
    EXPECT_GT(width_after_landing(kParticlePowder), 150);
    EXPECT_LT(width_after_landing(kParticleViscous), water * 0.75);
    EXPECT_LT(width_after_landing(kParticleSpring), 70);
    EXPECT_NEAR(width_after_landing(kParticleElastic), 30, 3);
    EXPECT_NEAR(width_after_landing(0, kGroupRigid), 30, 0.2);
    EXPECT_NEAR(width_after_landing(kParticleWall), 30, 0.001);
    EXPECT_NEAR(bounds().top, 155, 0.001);
}

TEST_F(Liquids, TensileParticlesClingWhereWaterDriftsApart) {
    call("physics_world_gravity", 0, 0);
    for (const uint32_t flags : {0u, uint32_t{kParticleTensile}}) {
        drain();
        drop(0, 0, flags);
        drop(3, 0, flags, 10);
        step(60);
        EXPECT_NEAR(bounds().right - bounds().left, flags ? 3 : 13, 1);
    }
}

TEST_F(Liquids, ColoursMixAndSolidGroupsRepel) {
    call("physics_world_gravity", 0, 0);
    liquid("create", uint32_t{kParticleColourMixing}, 0, 0, 0, 0, 200, 1, 0);
    liquid("create", uint32_t{kParticleColourMixing}, 3, 0, 0, 0, 100 << 16, 1, 0);
    const double group = block({100, 0}, {1, 1});
    drop(103, 0);
    step();
    EXPECT_EQ(exported<uint32_t>(kDataColour)[0], 0xFF000000 | 150 << 16 | 25);
    EXPECT_EQ(mean_speed(), 0);
    liquid("set_group_flags", group, uint32_t{kGroupSolid});
    step();
    EXPECT_LT(liquid("group_get_vel_x", group), -1);
}

TEST_F(Liquids, ARigidGroupKeepsItsMotion) {
    call("physics_world_gravity", 0, 0);
    liquid("set_density", 2);
    liquid("group_begin", 0, kGroupRigid | 0x100, 50, 60, 30, 20, -10, 90, 0, 1, 1, 0);
    liquid("group_box", 4, 0);
    const double group = liquid("group_end");
    step(60);
    const std::pair<const char*, double> values[] = {
        {"count", 3},         {"get_mass", 3 * 0.18}, {"get_inertia", 2 * 0.18 * 0.09},
        {"get_x", 70},        {"get_y", 50},          {"get_centre_x", 70},
        {"get_centre_y", 50}, {"get_vel_x", 20},      {"get_vel_y", -10},
        {"get_ang_vel", 90},  {"get_angle", 60}};
    for (const auto& [name, value] : values) {
        EXPECT_NEAR(liquid(std::string("group_") + name, group), value, std::abs(value) / 500) << name;
        EXPECT_EQ(liquid(std::string("group_") + name, 7), 0) << name;
    }
    EXPECT_EQ(liquid("get_group_flags", group), 0x102);
}

TEST_F(Liquids, GroupsStayInOneRunThroughJoinsAndDeletions) {
    for (const int category : {1, 2, 3, 4})
        EXPECT_EQ(block({100.0f * category, 0}, {4, 1}, kParticleSpring, 0, category), category - 1);
    step();
    liquid("group_join", 0, 2);
    liquid("group_join", 3, 1);
    liquid("group_join", 3, 3);
    liquid("delete", 1);
    EXPECT_EQ(liquid("count"), 12);
    step();
    EXPECT_EQ(exported<int>(kDataCategory, "group_get_data", 0), (std::vector{1, 1, 3, 3, 3}));
    EXPECT_EQ(exported<int>(kDataCategory, "group_get_data", 3), (std::vector{4, 4, 4, 2, 2, 2}));
    EXPECT_NEAR(mean_speed(), 2 * 100 / 60.0, 0.001);  // no bond pulls at the wrong particle

    liquid("group_delete", 0);
    drain();
    step();
    EXPECT_EQ(liquid("count") + liquid("group_count", 3), 0);
    for (const int handle : {0, 1, 2, 4}) EXPECT_EQ(liquid("group_end"), handle);
    EXPECT_EQ(liquid("count"), 12);
}

TEST_F(Liquids, ShapesFillAndEmptyRegionsUpToTheMaximum) {
    call("physics_world_gravity", 0, 0);
    EXPECT_EQ(liquid("group_count", liquid("group_end")), 0);
    liquid("group_circle", -6.5);
    EXPECT_EQ(liquid("group_count", liquid("group_end")), 13);
    drain();
    liquid("group_polygon");
    for (const auto [x, y] : {Point{-1, -1}, {14, -1}, {-1, 14}}) liquid("group_add_point", x, y);
    liquid("group_end");
    const auto count_after_step = [&] { return step(), liquid("count"); };
    EXPECT_EQ(count_after_step(), 15);
    liquid("delete_region_circle", 12, 0, 3.5);
    EXPECT_EQ(count_after_step(), 13);

    const RValue list = call("ds_list_create");
    call("ds_list_add", list, -1, -1, 5, -1, -1);
    liquid("delete_region_poly", list);
    EXPECT_EQ(count_after_step(), 13);
    call("ds_list_add", list, 5);
    liquid("delete_region_poly", list);
    EXPECT_EQ(count_after_step(), 10);

    liquid("set_max_count", 12);
    EXPECT_EQ(drop(50, 50), 10);
    EXPECT_EQ(liquid("group_count", liquid("group_end")), 1);
    EXPECT_EQ(drop(60, 60), -1);
}

TEST_F(Liquids, DataIsExportedInOrder) {
    liquid("create", 0x80000001u, 10, 20, 30, 40, 0x332211, 0.5, -7);
    liquid("create", 0, 0, 0, 0, 0, 0, 1, 5);
    const auto bits = [](float value) { return std::bit_cast<uint32_t>(value); };
    EXPECT_EQ(exported<uint32_t>(31, "get_data_particle", 0),
              (std::vector<uint32_t>{0x80000001, bits(10), bits(20), bits(30), bits(40), 0x7F112233, -7u}));
    EXPECT_TRUE(exported<int>(31, "get_data_particle", 2).empty());
    liquid("set_category_flags", 0, 8);
    liquid("set_category_flags", 5, 16);
    liquid("set_flags", 2, 1);
    EXPECT_EQ(exported<int>(kDataFlags), (std::vector{8, 16}));
}

TEST_F(Liquids, MistakesAreNamed) {
    expect_errors(
        {{"physics_particle_get_data", {9, 1}, "Illegal Buffer Index"},
         {"physics_particle_delete_region_poly", {9}, "Data structure with index does not exist."}});
    call("room_goto", 1);
    step();
    const std::pair<std::string, std::string> names[] = {{"count", "particle_count"},
                                                         {"draw_ext", "particles_draw"},
                                                         {"get_data", "particle_data"},
                                                         {"get_radius", "particle_radius"},
                                                         {"get_group_flags", "particle_get_group_flags"}};
    for (const auto& [name, reported] : names)
        EXPECT_EQ(error_of([&] { liquid(name); }), "physics_" + reported + "() " + kNoWorld);
}

}  // namespace
}  // namespace skl::test
