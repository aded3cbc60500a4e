// Paths, and the planners that write them.
#include <random>

#include "runtime/storage/ds/grid.h"
#include "runtime/world/motion/motion_grid.h"
#include "runtime/world/motion/motion_steps.h"
#include "tests/support/builtin_cases.h"
#include "tests/support/scene_test.h"

namespace skl::test {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;
using Place = std::pair<float, float>;

std::vector<Place> points_of(const CPath& path) {
    std::vector<Place> places;
    for (int i = 0; i < path.GetPointCount(); ++i)
        places.emplace_back(path.GetPoint(i).x, path.GetPoint(i).y);
    return places;
}

CPath open_path(std::vector<PathPoint> points) {
    CPath path;
    path.SetRoute(std::move(points));
    return path;
}

TEST(PathShape, StraightPathsInterpolateByDistance) {
    CPath path = open_path({{0, 0, 100}, {3, 4, 50}, {3, 4, 50}, {3, -11, 50}});
    EXPECT_EQ(path.GetLength(), 20);
    EXPECT_EQ(path.GetXAt(0.125f), 1.5f);
    EXPECT_EQ(path.GetSpeedAt(0.125f), 75);
    EXPECT_EQ(path.GetYAt(0.5f), -1);
    EXPECT_EQ(path.GetYAt(2), -11);
    path.DeletePoint(3);
    path.SetClosed(true);
    EXPECT_EQ(path.GetLength(), 10);
    EXPECT_EQ(CPath().GetSpeedAt(0.5f), 100);
}

TEST(PathShape, CurvesRoundTheirCorners) {
    CPath path = open_path({{0, 0}, {100, 100}, {200, 0}});
    path.SetKind(CPath::kSmooth);
    EXPECT_NEAR(path.GetYAt(0.5f), 75, 1e-3f);
    path.SetPrecision(0);
    EXPECT_EQ(path.GetLength(), 200);
    path.SetClosed(true);
    EXPECT_NEAR(path.GetLength(), 482.843f, 1e-2f) << "a closed curve without precision is its polygon";
}

TEST(PathShape, EditsAndTransforms) {
    CPath path = open_path({{0, 0}, {10, 0}});
    path.InsertPoint(3, 1, 1, 100);
    path.Rotate(90);
    EXPECT_NEAR(path.GetPoint(0).x, 5, 1e-5f);
    EXPECT_NEAR(path.GetPoint(0).y, 5, 1e-5f);

    path = open_path({{0, 0}, {10, 4}});
    path.Mirror();
    path.Append(&path);
    EXPECT_THAT(points_of(path), ElementsAre(Place(10, 0), Place(0, 4), Place(10, 0), Place(0, 4)));

    const std::vector<PathPoint> outline = open_path({{10, 10}, {110, 10}}).Outline(0, 0, false);
    ASSERT_EQ(outline.size(), 25u);
    EXPECT_NEAR(outline.back().x, 96, 1e-3f);
}

class Planning : public SceneTest {
public:
    void SetUp() override {
        game.paths = {{}, {.name = "patrol", .closed = true, .points = {{0, 0}, {0, 8}}}};
        boot();
        self = &create(mover);
    }

    static CPath& path() { return *Path_Get(1); }

    const int mover = add_object({.sprite = kBlock});
    const int wall = add_object({.sprite = kBlock, .solid = true});
    CInstance* self = nullptr;
};

TEST_F(Planning, ThePathTableKeepsItsIndices) {
    EXPECT_EQ(Path_Find("patrol"), 1);
    EXPECT_EQ(call("path_duplicate", 0), -1);
    EXPECT_EQ(call("path_duplicate", 1), 2);
    call("path_delete", 1);
    EXPECT_EQ(call("path_get_name", 1), "<undefined>");
    EXPECT_EQ(call("path_get_name", 2), "__newpath2");
    call("path_assign", 0, 2);
    EXPECT_EQ(call("path_get_length", 0), 16);
    EXPECT_THAT(error_of([] { call("path_assign", 2, 2); }), HasSubstr("Can not assign a path to itself"));
}

TEST_F(Planning, ScriptsEditAndReadPaths) {
    const RValue path = call("path_add");
    expect_results({
        {"path_exists", {path}, 1},
        {"path_exists", {0}, 0},
        {"path_get_closed", {path}, 1},
        {"path_get_precision", {path}, 4},
        {"path_set_kind", {path, 1}, kUndefined},
        {"path_get_kind", {path}, 1},
        {"path_set_kind", {path, 5}, kUndefined},
        {"path_get_kind", {path}, 0},
        {"path_set_closed", {path, false}, kUndefined},
        {"path_get_closed", {path}, 0},
        {"path_set_precision", {path, 20}, kUndefined},
        {"path_get_precision", {path}, 8},

        {"path_add_point", {path, 0, 0, 100}, kUndefined},
        {"path_add_point", {path, 30, 40, 50}, kUndefined},
        {"path_insert_point", {path, 1, 10, 20, 60}, kUndefined},
        {"path_get_number", {path}, 3},
        {"path_get_point_x", {path, 1}, 10},
        {"path_get_point_y", {path, 1}, 20},
        {"path_get_point_speed", {path, 1}, 60},
        {"path_get_point_speed", {path, 9}, 1},
        {"path_change_point", {path, 1, 30, 0, 80}, kUndefined},
        {"path_get_length", {path}, 70},
        {"path_get_x", {path, 0.5}, 30},
        {"path_get_y", {path, 0.5}, 5},
        {"path_get_speed", {path, 0.5}, 76.25},

        {"path_delete_point", {path, 2}, kUndefined},
        {"path_append", {path, 1}, kUndefined},
        {"path_get_number", {path}, 4},
        {"path_get_length", {path}, 68},
        {"path_reverse", {path}, kUndefined},
        {"path_get_point_y", {path, 0}, 8},
        {"path_get_point_x", {path, 2}, 30},
        {"path_flip", {path}, kUndefined},
        {"path_get_point_y", {path, 0}, 0},
        {"path_mirror", {path}, kUndefined},
        {"path_get_point_x", {path, 0}, 30},
        {"path_rescale", {path, 2, 0.5}, kUndefined},
        {"path_get_point_x", {path, 0}, 45},
        {"path_get_point_y", {path, 0}, 2},
        {"path_shift", {path, 5, 10}, kUndefined},
        {"path_get_point_x", {path, 0}, 50},
        {"path_get_point_y", {path, 0}, 12},
        {"path_rotate", {path, 180}, kUndefined},
    });
    EXPECT_NEAR(call("path_get_point_x", path, 0).real(), -10, 1e-4);
    EXPECT_NEAR(call("path_get_point_y", path, 0).real(), 16, 1e-4);
    call("path_clear_points", path);
    EXPECT_EQ(call("path_get_number", path), 0);
    EXPECT_EQ(call("path_get_x", path, 0), 0);

    call_on(self, "path_start", {1, 2, 0, true});
    EXPECT_EQ(get(*self, "path_index"), 1);
    call_on(self, "path_end");
    EXPECT_EQ(get(*self, "path_index"), -1);
}

TEST_F(Planning, ScriptsBlockAndClearGridCells) {
    const RValue grid = call("mp_grid_create", 100, 200, 3, 2, 10, 20);
    expect_results({
        {"mp_grid_add_cell", {grid, 2, 1}, kUndefined},
        {"mp_grid_get_cell", {grid, 2, 1}, -1},
        {"mp_grid_get_cell", {grid, 1, 1}, 0},
        {"mp_grid_get_cell", {grid, 1, 2}, -1},
        {"mp_grid_clear_cell", {grid, 2, 1}, kUndefined},
        {"mp_grid_get_cell", {grid, 2, 1}, 0},
        {"mp_grid_add_rectangle", {grid, 100, 200, 129, 219}, kUndefined},
        {"mp_grid_clear_rectangle", {grid, 110, 200, 125, 239}, kUndefined},
        {"mp_grid_get_cell", {grid, 0, 0}, -1},
        {"mp_grid_get_cell", {grid, 1, 0}, 0},
        {"mp_grid_get_cell", {grid, 2, 0}, 0},
        {"mp_grid_clear_all", {grid}, kUndefined},
        {"mp_grid_get_cell", {grid, 0, 0}, 0},
        {"mp_grid_destroy", {grid}, kUndefined},
        {"mp_grid_get_cell", {grid, 0, 0}, -1},
        {"mp_grid_create", {0, 0, 1, 1, 1, 1}, grid},
    });
}

TEST_F(Planning, GridRoutesGoAroundBlockedCells) {
    const RValue grid = call("mp_grid_create", 0, 0, 3, 3, 16, 16);
    EXPECT_EQ(call("mp_grid_path", grid, 1, 1, 1, 40, 40, true), 1);
    EXPECT_THAT(points_of(path()), ElementsAre(Place(1, 1), Place(24, 24), Place(40, 40)));

    create(wall, 16, 0);
    call("mp_grid_add_instances", grid, wall, false);
    EXPECT_EQ(call("mp_grid_path", grid, 1, 1, 1, 40, 2, false), 1);
    const auto detour = ElementsAre(Place(1, 1), Place(8, 24), Place(24, 24), Place(40, 24), Place(40, 2));
    EXPECT_THAT(points_of(path()), detour);

    call("mp_grid_add_rectangle", grid, 20, 20, 20, 99);
    EXPECT_EQ(call("mp_grid_path", grid, 1, 1, 1, 40, 2, true), 0);
    EXPECT_EQ(call("mp_grid_path", grid, 1, -1, 1, 1, 40, true), 0);
    EXPECT_THAT(points_of(path()), detour);

    const int copy = DS_Grid_CreateIndex(3, 3);
    call("mp_grid_to_ds_grid", grid, copy);
    EXPECT_EQ(call("ds_grid_get_sum", copy, 0, 0, 2, 2), -3);
    EXPECT_THAT(error_of([&] { call("mp_grid_to_ds_grid", grid, DS_Grid_CreateIndex(3, 2)); }),
                HasSubstr("sizes do not match"));
}

// The number of steps from the start to each cell, found by trying every step until nothing gets nearer.
class StepCounts {
public:
    static constexpr int kSide = 8;
    static constexpr int kFar = 1000;

    StepCounts(const CGrid& grid, Place start) : grid_(grid) {
        for (auto& column : steps_) std::ranges::fill(column, kFar);
        at(start) = 0;
        while (relax()) {
        }
    }

    int& at(Place cell) { return steps_[static_cast<int>(cell.first)][static_cast<int>(cell.second)]; }

    // Diagonally only between two free cells.
    bool may_step(Place from, Place to) const {
        return std::abs(from.first - to.first) <= 1 && std::abs(from.second - to.second) <= 1 &&
               is_free(to) && is_free({from.first, to.second}) && is_free({to.first, from.second});
    }

private:
    bool is_free(Place cell) const {
        return grid_.GetCell(static_cast<int>(cell.first), static_cast<int>(cell.second)) == CGrid::kFree;
    }

    bool relax() {
        bool nearer = false;
        for (int index = 0; index < kSide * kSide; ++index) {
            const Place from(index / kSide, index % kSide);
            for (int side = 0; side < 9; ++side) {
                const Place to(from.first + side / 3 - 1, from.second + side % 3 - 1);
                if (!may_step(from, to) || at(to) <= at(from) + 1) continue;
                at(to) = at(from) + 1;
                nearer = true;
            }
        }
        return nearer;
    }

    const CGrid& grid_;
    int steps_[kSide][kSide];
};

TEST_F(Planning, DiagonalRoutesAreTheShortestAndCutNoCorner) {
    std::mt19937 random(3);
    constexpr int kSide = StepCounts::kSide;
    for (int round = 0; round < 2000; ++round) {
        CGrid grid({0, 0, kSide, kSide, 1, 1});
        for (int walls = static_cast<int>(random() % 30); walls > 0; --walls)
            grid.SetCell(static_cast<int>(random() % kSide), static_cast<int>(random() % kSide),
                         CGrid::kBlocked);
        const int from = static_cast<int>(random() % kSide), to = static_cast<int>(random() % kSide);
        if (grid.GetCell(0, from) != CGrid::kFree || grid.GetCell(kSide - 1, to) != CGrid::kFree) continue;

        StepCounts nearest(grid, {0, from});
        const int steps = nearest.at({kSide - 1, to});
        ASSERT_EQ(grid.FindPath(path(), 0, from, kSide - 1, to, true), steps < StepCounts::kFar) << round;
        if (steps == StepCounts::kFar) continue;
        const std::vector<Place> route = points_of(path());
        ASSERT_EQ(std::ssize(route), steps + 1) << round;
        for (size_t i = 1; i < route.size(); ++i)
            ASSERT_TRUE(nearest.may_step(route[i - 1], route[i])) << round;
    }
}

TEST_F(Planning, ImpossibleGridsAreErrors) {
    for (const CGrid::Layout layout :
         {CGrid::Layout{0, 0, 2, 2, 0, 16}, {0, 0, -1, 2, 16, 16}, {0, 0, 65536, 65536, 1, 1}})
        EXPECT_THAT(error_of([&] { MotionGrid_Create(layout); }), HasSubstr("cannot make a grid"));
    EXPECT_THAT(error_of([] { call("mp_grid_path", 0, 7, 0, 0, 0, 0, false); }),
                HasSubstr("non-existing path"));
}

TEST_F(Planning, ALineStopsAtTheWall) {
    create(wall, 40, 0);
    EXPECT_EQ(call_on(self, "mp_linear_path", {1, 100, 0, 10, false}), 0);
    EXPECT_THAT(points_of(path()), ElementsAre(Place(0, 0), Place(10, 0), Place(20, 0)));
    EXPECT_EQ(call_on(self, "mp_linear_step", {30, 0, 40, false}), 1);
    EXPECT_EQ(self->i_x, 0);
    EXPECT_EQ(call_on(self, "mp_linear_step_object", {0, 30, 4, wall}), 0);
    EXPECT_EQ(Place(self->i_y, self->i_direction), Place(4, 270));
}

TEST_F(Planning, OnlyTheNamedObjectIsInTheWay) {
    create(wall, 20, 0);
    const struct {
        const char* name;
        std::vector<RValue> arguments;
    } searches[] = {{"mp_linear_path_object", {1, 100, 0, 10}},
                    {"mp_potential_path_object", {1, 100, 0, 4, 1}}};
    for (const auto& [name, arguments] : searches) {
        for (const int object : {mover, wall}) {
            std::vector<RValue> complete = arguments;
            complete.emplace_back(object);
            EXPECT_EQ(call_on(self, name, complete), object == mover) << name << ' ' << object;
        }
    }
    EXPECT_EQ(call_on(self, "mp_potential_path", {1, 100, 0, 4, 1, false}), 0);
    EXPECT_EQ(self->i_direction, 0);
    EXPECT_EQ(call_on(self, "mp_potential_step_object", {100, 0, 4, mover}), 0);
    EXPECT_EQ(Place(self->i_x, self->i_direction), Place(4, 0));
    EXPECT_EQ(call_on(self, "mp_potential_step_object", {100, 0, 4, wall}), 0);
    EXPECT_NE(self->i_direction, 0);
}

TEST_F(Planning, PotentialStepsFollowTheSettings) {
    create(wall, 40, 0);
    const struct {
        std::vector<RValue> settings;  // most turn, turn between tries, steps to look ahead, turn on the spot
        Place goal;
        float direction;
    } cases[] = {{{45, 15, 1, true}, {0, -100}, 45},
                 {{15, 180, 1, true}, {0, -100}, 15},
                 {{15, 180, 1, false}, {0, -100}, 0},
                 {{15, 180, 1, true}, {100, 0}, 0},
                 {{15, 180, 10, true}, {100, 0}, 15}};
    for (const auto& [settings, goal, direction] : cases) {
        call_on(self, "mp_potential_settings", settings);
        self->SetPosition(0, 0);
        self->SetDirection(0);
        EXPECT_EQ(call_on(self, "mp_potential_step", {goal.first, goal.second, 4, false}), 0);
        EXPECT_EQ(self->i_direction, direction) << RValue_ToText(RValue_MakeArray(settings));
    }
    call("mp_potential_settings", 30, 10, 3, true);
}

TEST_F(Planning, ThePotentialFieldFindsAWayAround) {
    create(wall, 60, 0);
    const MotionGoal goal{150, 0, 4};
    EXPECT_FALSE(Motion_PotentialPath(*self, path(), goal, 1))
        << "the detour is longer than the straight line";
    EXPECT_TRUE(Motion_PotentialPath(*self, path(), goal, 3));
    EXPECT_EQ(Place(self->i_x, self->i_y), Place(0, 0));

    int steps = 1;
    while (!Motion_PotentialStep(*self, goal) && steps < 200) ++steps;
    EXPECT_EQ(steps, path().GetPointCount() - 1);
    EXPECT_EQ(Place(self->i_x, self->i_y), Place(150, 0));
}

}  // namespace
}  // namespace skl::test
