#include "runtime/loop/room_render.h"

#include "runtime/base/colour.h"
#include "runtime/core/reports/profile.h"
#include "runtime/data/game_data.h"
#include "runtime/graphics/batcher.h"
#include "runtime/graphics/display.h"
#include "runtime/graphics/shader.h"
#include "runtime/graphics/surface_draw.h"
#include "runtime/graphics/transforms.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/loop/gui_view.h"
#include "runtime/loop/layer_draw.h"
#include "runtime/platform/clock.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/world/cameras/views.h"
#include "runtime/world/pending_changes.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

RenderSettings g_settings;

PixelRect whole_window() { return {0, 0, Graphics_GetWindowWidth(), Graphics_GetWindowHeight()}; }

ViewArea area_of_size(int width, int height) {
    return {0, 0, static_cast<float>(width), static_cast<float>(height)};
}

template <typename Action>
void count_target_time(Action action) {
    const int64_t start = Timing_GetMicroseconds();
    action();
    g_settings.target_time_us += Timing_GetMicroseconds() - start;
}

void prepare_application_surface() {
    ApplicationSurface& surface = GR_Surface_Application();
    const auto take_size = [&](PixelSize size) {
        surface.width = size.width;
        surface.height = size.height;
    };
    const bool was_enabled = std::exchange(g_settings.surface_was_enabled, g_settings.surface_enabled);
    if (!g_settings.surface_enabled) {
        take_size({Graphics_GetWindowWidth(), Graphics_GetWindowHeight()});
        if (GR_Surface_Exists(surface.id)) GR_Surface_Free(surface.id, true);
        surface.id = kNoApplicationSurface;
        return;
    }
    if (!was_enabled) take_size(g_settings.surface_size_when_disabled);
    if (!GR_Surface_Exists(surface.id)) surface.id = GR_Surface_Create(surface.width, surface.height);
    if (std::exchange(surface.resize_pending, false)) {
        GR_Surface_Resize(surface.id, surface.requested_width, surface.requested_height);
        take_size({surface.requested_width, surface.requested_height});
    }
}

void run_draw_event(const RectF& area, DrawEvent event) {
    Draw_RunLayerEvent(area, event);
    Run_FlushPendingChanges();
}

// For the view that is set up.
void DrawTheRoom(const CRoom& room) {
    const ProfileScope profile(ProfileRegion::DrawTheRoom);
    const RectF area = g_View.bounds;
    if (room.clear_display_buffer || room.show_background_colour) {
        const int flags = room.show_background_colour ? kClearAll : kClearDepthStencil;
        count_target_time([&] { GR_D3D_Clear(room.background_colour | kAlphaMask, flags); });
    }
    run_draw_event(area, kDrawBegin);
    Room_DrawLayers(area);
    Run_FlushPendingChanges();
    run_draw_event(area, kDrawEnd);
}

PixelRect scaled_port(const RoomView& view) {
    const ViewPorts& ports = Views_State();
    const auto scaled = [](int value, float scale) { return to_int(static_cast<float>(value) * scale); };
    return {scaled(view.port_x, ports.port_scale_x), scaled(view.port_y, ports.port_scale_y),
            scaled(view.port_width, ports.port_scale_x), scaled(view.port_height, ports.port_scale_y)};
}

// The camera is looked up again after each script, which may have destroyed or replaced it.
void draw_through_camera(const CRoom& room, const RoomView& view) {
    if (const CCamera* camera = CameraManager_SetActive(view.camera_id)) Camera_RunBeginScript(*camera);
    if (CCamera* camera = CameraManager_SetActive(view.camera_id)) Camera_Apply(*camera);
    DrawTheRoom(room);
    if (const CCamera* camera = CameraManager_SetActive(view.camera_id)) Camera_RunEndScript(*camera);
    CameraManager_SetActive(-1);
}

void draw_view(const CRoom& room, const RoomView& view) {
    const int surface = view.surface_id;
    const bool into_surface = GR_Surface_Exists(surface);
    if (into_surface) {
        VertexBuilder_Flush();
        CameraManager_SetActive(view.camera_id);
        GR_Surface_SetTarget(0, surface);
        Graphics_SetViewport({0, 0, GR_Surface_GetWidth(surface), GR_Surface_GetHeight(surface)});
    } else {
        Graphics_SetViewport(scaled_port(view));
    }
    if (Data_LayerMode()) {
        draw_through_camera(room, view);
    } else {
        Graphics_SetViewArea(View_Area(view));
        DrawTheRoom(room);
    }
    if (into_surface) GR_Surface_ResetTarget();
}

void draw_views(const CRoom& room) {
    Views_Update();
    if (!room.views_enabled) {
        Graphics_SetViewport({0, 0, GR_Surface_Application().width, GR_Surface_Application().height});
        Camera_ApplyDefaultViewArea(area_of_size(room.width, room.height));
        DrawTheRoom(room);
        return;
    }
    if (room.clear_view_backgrounds) Draw_ClearToWindowColour();
    for (int index = 0; index < kViewCount; ++index) {
        const ScopedValue current(g_World.globals.view_current, index);
        if (room.views[index].visible) draw_view(room, room.views[index]);
    }
    VertexBuilder_Flush();
}

// Pre Draw, the views and Post Draw. The first and the last draw into the window.
void draw_scene(const CRoom& room, bool into_surface) {
    const PixelRect window = whole_window();
    const ViewArea area = area_of_size(window.width, window.height);
    const RectF bounds{0, 0, area.width, area.height};
    Graphics_SetViewport(window);
    Camera_ApplyDefaultViewArea(area);
    const bool clear_due =
        !Draw_RunPreDrawEvent(bounds, room.clear_display_buffer) && room.clear_display_buffer;
    if (clear_due && !into_surface) Draw_ClearToWindowColour();

    if (into_surface) GR_Surface_SetTarget(0, GR_Surface_Application().id);
    draw_views(room);
    if (into_surface) count_target_time(GR_Surface_ResetTarget);

    Graphics_SetViewport(window);
    Graphics_SetViewArea(area);
    if (clear_due && into_surface) Draw_ClearToWindowColour();
    run_draw_event(bounds, kDrawPost);
}

// Opaque, and untouched by whatever states and shader the game left on.
void Draw_AppSurfaceFitted() {
    VertexBuilder_Flush();
    if (Graphics_GetAppSurfaceRect() == whole_window() &&
        GR_Surface_TryCopyToBackBuffer(GR_Surface_Application().id))
        return;
    CShader* const shader = Shader_Current();
    {
        const SavedRenderStates saved;
        for (const RenderState state :
             {RenderState::CullMode, RenderState::ZTestEnable, RenderState::Lighting, RenderState::FogEnable,
              RenderState::BlendEnable, RenderState::AlphaTestEnable, RenderState::StencilEnable}) {
            g_RenderStates.SetRenderState(state, 0);
        }
        Shader_Select(nullptr);
        const PixelRect shown = Graphics_GetAppSurfaceRect();
        GR_Surface_DrawStretched(GR_Surface_Application().id, static_cast<float>(shown.x),
                                 static_cast<float>(shown.y), static_cast<float>(shown.width),
                                 static_cast<float>(shown.height), kColourWhite, 1);
        VertexBuilder_Flush();
    }
    Shader_Select(shader);
}

void draw_gui() {
    const ScopedValue drawing(Gui_State().drawing, true);
    Draw_ResetGUIView();
    for (const DrawEvent event : {kDrawGuiBegin, kDrawGui, kDrawGuiEnd})
        run_draw_event(Gui_VisibleArea(), event);
}

void draw_cursor() {
    const CSprite* cursor = Sprite_Get(g_World.globals.cursor_sprite);
    if (!cursor) return;
    Draw_ApplyWindowView();
    const ScopedValue unculled(g_View.culling_suspended, true);
    cursor->Draw({.image_index = static_cast<float>(g_World.globals.drawn_frames),
                  .x = static_cast<float>(IO_GetMouseWindowX(0)),
                  .y = static_cast<float>(IO_GetMouseWindowY(0))});
}

}  // namespace

RenderSettings& Render_Settings() { return g_settings; }

void Render_Reset() {
    g_settings = {};
    Gui_State() = {};
    GR_Surface_Application().width = g_GameData.header.window_width;
    GR_Surface_Application().height = g_GameData.header.window_height;
}

void Render_EnableApplicationSurface(bool enable) {
    const ApplicationSurface& surface = GR_Surface_Application();
    if (g_settings.surface_was_enabled)
        g_settings.surface_size_when_disabled = {surface.width, surface.height};
    g_settings.surface_enabled = enable;
}

void DrawRoom() {
    if (!g_World.room) return;
    const ProfileScope profile(ProfileRegion::DrawRoom);
    prepare_application_surface();
    const bool into_surface = GR_Surface_Exists(GR_Surface_Application().id);
    draw_scene(*g_World.room, into_surface);
    if (GR_Surface_StackDepth() > 0) {
        Error_Raise("Unbalanced surface stack. You MUST use surface_reset_target() for each set.");
        return;
    }
    if (Data_LayerMode()) Graphics_SetDepth(0);
    if (into_surface && g_settings.draw_surface) Draw_AppSurfaceFitted();
    draw_gui();
    draw_cursor();
}

}  // namespace skl
