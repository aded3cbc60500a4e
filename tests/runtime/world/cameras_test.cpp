#include "runtime/graphics/surface.h"
#include "runtime/graphics/transforms.h"
#include "runtime/world/cameras/views.h"
#include "tests/support/room_test.h"

namespace skl::test {
namespace {

class Cameras : public RoomTest {
public:
    Cameras() {
        game.rooms[0].width = game.rooms[0].height = 2000;
        game.rooms[0].views_enabled = true;
        game.rooms[0].views = {{.x = 600, .width = 320, .height = 240}};
    }

    const int hero = add_object({.name = "hero"});
};

TEST_F(Cameras, FollowWithinBorderSpeedAndRoom) {
    boot();
    CInstance& target = spawn(hero);
    const struct {
        float target_x, width, border, speed, expected;
    } cases[] = {{1000.7f, 320, 32, -1, 712},  {1000.7f, 320, 32, 4, 604}, {700, 320, 32, -1, 600},
                 {1000.7f, 320, 160, -1, 840}, {10, 320, 32, -1, 0},       {10, 320, 32, 0, 600},
                 {1999, 320, 32, -1, 1680},    {1000, 2100, 32, -1, -100}};
    for (const auto& each : cases) {
        target.SetPosition(each.target_x, 0);
        CCamera& camera =
            Camera_CreateView({600, 0, each.width, 240}, {each.speed, -1, each.border, 0, hero});
        Camera_Update(camera);
        EXPECT_EQ(camera.x, each.expected);
        EXPECT_FLOAT_EQ(camera.inverse_view[12], each.expected + each.width / 2);
    }
    target.SetPosition(0, 1999);
    CCamera& camera = Camera_CreateView({0, 0, 320, 240}, {-1, -1, 32, 32, hero});
    Camera_Update(camera);
    EXPECT_EQ(camera.y, 1760);
}

TEST_F(Cameras, AnUpdateScriptReplacesFollowingAndMayDestroyItsCamera) {
    game.rooms[0].views[0].target = hero;
    boot();
    spawn(hero, 0, 1500);
    const int id = Camera_OfView(0)->id;
    int runs = 0;
    call("camera_set_update_script", id, method([&](const Args&) {
             EXPECT_EQ(g_World.event.object, id);
             if (++runs == 2) Camera_Destroy(id);
             return RValue();
         }));
    GC_CollectAll();
    step();
    EXPECT_EQ(Camera_OfView(0)->x, 600);
    step(2);
    EXPECT_EQ(runs, 2);
    EXPECT_EQ(call("camera_get_view_x", id), RValue(-1));
}

TEST_F(Cameras, ARoomsCamerasAreItsOwnAndEndWithIt) {
    boot();
    const int own = Camera_Create().id;
    Camera_OfView(0)->SetViewPos(5, 5);
    const size_t capacity = Camera_Manager().slots.size();
    for (int i = 0; i < 20; ++i) go_to(0);
    EXPECT_EQ(Camera_OfView(0)->x, 600);
    EXPECT_NE(Camera_Get(own), nullptr);
    EXPECT_EQ(Camera_Manager().slots.size(), capacity);
}

TEST_F(Cameras, ApplyingPublishesTheAreaAndFlipsTheProjection) {
    boot();
    Camera_Apply(Camera_CreateView({100, 50, 320, 240, 30}));
    EXPECT_NEAR(g_View.area.x, 100, 0.01);
    EXPECT_NEAR(g_View.area.height, 240, 0.01);
    EXPECT_NEAR(g_View.area.angle, 330, 0.01);

    Camera_Apply(Camera_CreateView({100, 50, 320, 240}));
    const Vector4 corner =
        Matrix_Transform(Graphics_GetMatrix(MatrixType::WorldViewProjection), {100, 50, 0, 1});
    EXPECT_NEAR(corner[0], -1, 1e-5);
    EXPECT_NEAR(corner[1], 1, 1e-5);

    // Nothing in the room is then known to be out of sight.
    CCamera& deep = Camera_CreateView({100, 50, 320, 240});
    Camera_BuildPerspectiveView(deep, 260, 170);
    Camera_Apply(deep);
    EXPECT_EQ(g_View.area.x, 0);
    EXPECT_EQ(g_View.area.width, 2000);
}

TEST_F(Cameras, BuiltinsCheckTheirArguments) {
    boot();
    const RValue a = call("camera_create_view", 0, 0, 320, 240);
    const RValue b = call("camera_create_view", 8, 0, 64, 64, 0, 100005, 3);
    const RValue default_camera = call("camera_get_default");
    expect_results({{"camera_get_view_speed_x", {a}, -1},
                    {"camera_get_view_target", {b}, RValue::ref(100005)},
                    {"camera_copy_transforms", {a, b}, -1},
                    {"camera_get_view_speed_x", {a}, 3},
                    {"camera_get_view_target", {a}, -1},
                    {"camera_get_view_mat", {a}, call("camera_get_view_mat", b)},
                    {"camera_set_default", {999}, kUndefined},
                    {"camera_get_default", {}, default_camera}});
    expect_errors(
        {{"camera_set_view_mat", {a, array_of(1)}, "camera_set_view_mat() - must be 16 entries in array"},
         {"camera_copy_transforms",
          {a, a},
          "camera_copy_transforms() - source and destination cameras are the same"},
         {"camera_set_end_script", {a, "text"}, "camera_set_end_script :: invalid script reference"},
         {"camera_set_view_pos", {a}, "camera_set_view_pos() - wrong number of arguments"}});

    // The rebuild that the move asked for must not undo the matrix.
    const RValue matrix = call("camera_get_view_mat", b);
    call("camera_set_view_pos", a, 500, 500);
    call("camera_set_view_mat", a, matrix);
    EXPECT_EQ(call("camera_get_view_mat", a), matrix);
}

TEST_F(Cameras, EachFieldIsSetAndReadByItsOwnCalls) {
    boot();
    const RValue camera = call("camera_create");
    const RValue script = Rooted(method([](const Args&) { return RValue(); }))->object();
    std::vector<RValue> matrix(16), flipped(16);
    for (int i = 0; i < 16; ++i) {
        matrix[i] = i + 1;
        flipped[i] = i % 4 == 1 ? -(i + 1) : i + 1;
    }
    expect_results({
        {"camera_set_view_pos", {camera, 1, 2}, -1},
        {"camera_set_view_size", {camera, 3, 4}, -1},
        {"camera_set_view_speed", {camera, 5, 6}, -1},
        {"camera_set_view_border", {camera, 7, 8}, -1},
        {"camera_set_view_angle", {camera, 9}, -1},
        {"camera_set_view_target", {camera, 10}, -1},
        {"camera_set_begin_script", {camera, 11}, -1},
        {"camera_set_end_script", {camera, 12}, -1},
        {"camera_set_update_script", {camera, script}, -1},
        {"camera_get_view_x", {camera}, 1},
        {"camera_get_view_y", {camera}, 2},
        {"camera_get_view_width", {camera}, 3},
        {"camera_get_view_height", {camera}, 4},
        {"camera_get_view_speed_x", {camera}, 5},
        {"camera_get_view_speed_y", {camera}, 6},
        {"camera_get_view_border_x", {camera}, 7},
        {"camera_get_view_border_y", {camera}, 8},
        {"camera_get_view_angle", {camera}, 9},
        {"camera_get_view_target", {camera}, RValue::ref(10)},
        {"camera_get_begin_script", {camera}, 11},
        {"camera_get_end_script", {camera}, 12},
        {"camera_get_update_script", {camera}, script},
        {"camera_set_proj_mat", {camera, RValue_MakeArray(matrix)}, -1},
        {"camera_get_proj_mat", {camera}, RValue_MakeArray(flipped)},
        {"camera_destroy", {camera}, -1},
        {"camera_get_view_x", {camera}, -1},
    });

    call("camera_apply", call("camera_create_view", 10, 20, 300, 200));
    EXPECT_NEAR(g_View.area.x, 10, 0.01);
    EXPECT_NEAR(g_View.area.height, 200, 0.01);
}

TEST_F(Cameras, TheActiveCameraIsThatOfTheViewBeingDrawn) {
    game.rooms[0].views[0].visible = true;
    on(hero, kEventDraw, kDrawNormal, [&](CInstance&) {
        log.push_back(call("camera_get_active") == call("view_get_camera", 0) ? "same" : "other");
    });
    boot();
    spawn(hero, 0, 700, 100);
    step();
    EXPECT_THAT(take_log(), testing::ElementsAre("same"));
}

TEST_F(Cameras, EachViewFieldIsSetAndReadByItsOwnCalls) {
    boot();
    expect_results({
        {"view_set_visible", {2, true}, kUndefined},
        {"view_set_xport", {2, 1}, kUndefined},
        {"view_set_yport", {2, 2}, kUndefined},
        {"view_set_wport", {2, 3}, kUndefined},
        {"view_set_hport", {2, 4}, kUndefined},
        {"view_set_surface_id", {2, 5}, kUndefined},
        {"view_set_camera", {2, 6}, kUndefined},
        {"view_get_visible", {2}, 1},
        {"view_get_xport", {2}, 1},
        {"view_get_yport", {2}, 2},
        {"view_get_wport", {2}, 3},
        {"view_get_hport", {2}, 4},
        {"view_get_surface_id", {2}, 5},
        {"view_get_camera", {2}, 6},
        {"view_get_xport", {1}, 0},
    });
}

TEST_F(Cameras, WindowPointsMapThroughTheTopmostView) {
    game.rooms[0].views.push_back({.x = 1000,
                                   .y = 1000,
                                   .width = 100,
                                   .height = 100,
                                   .port_x = 540,
                                   .port_width = 100,
                                   .port_height = 100});
    boot();
    step();
    EXPECT_EQ(Graphics_WindowToRoom(100, 50), (ScreenPoint{650, 25}));
    EXPECT_EQ(Graphics_ViewAtWindowPoint(550, 20), 1);
    EXPECT_EQ(Graphics_WindowToRoom(550, 20), (ScreenPoint{1010, 1020}));
    EXPECT_EQ(Graphics_WindowToRoom(-20, 50), (ScreenPoint{590, 25})) << "beside the picture";
    EXPECT_EQ(Graphics_WindowToRoom(650, 20), (ScreenPoint{1110, 1020}));
    EXPECT_EQ(Graphics_WindowToRoomInView(0, 550, 20), (ScreenPoint{875, 10}));
    call("window_mouse_set", 550, 20);
    step();
    expect_results({{"window_view_mouse_get_x", {0}, 875},
                    {"window_view_mouse_get_y", {0}, 10},
                    {"window_views_mouse_get_x", {}, 1010},
                    {"window_views_mouse_get_y", {}, 1020}});
    EXPECT_EQ(Graphics_RoomToWindowInView(1, 1010, 1020), (ScreenPoint{550, 20}));
    EXPECT_EQ(Graphics_RoomToWindowInView(5, 1.6f, 2), (ScreenPoint{2, 2}));

    Camera_BuildPerspectiveView(*Camera_OfView(0), 760, 120);
    const ScreenPoint pixel = Graphics_RoomToWindowInView(0, 700.5f, 60.5f);
    EXPECT_EQ(Graphics_WindowToRoomInView(0, pixel.x, pixel.y), (ScreenPoint{700, 60}));

    room().views_enabled = false;
    step();
    EXPECT_EQ(Graphics_WindowToRoom(320, 120), (ScreenPoint{1000, 500}));
}

TEST_F(Cameras, WithoutLayersTheViewItselfFollows) {
    game.header.major_version = 1;
    game.rooms[0].views[0].target = hero;
    game.rooms[0].instances = {{.object = hero, .x = 1000}};
    boot();
    step();
    EXPECT_EQ(room().views[0].x, 712);
    EXPECT_EQ(room().views[0].camera_id, -1);
}

}  // namespace
}  // namespace skl::test
