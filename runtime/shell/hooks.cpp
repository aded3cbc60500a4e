// One function for each module, in the order of runtime/order.txt, gives what it offers to those below it.
#include "runtime/shell/hooks.h"

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console_hook.h"
#include "runtime/debug/link/link.h"
#include "runtime/debug/link/requests.h"
#include "runtime/debug/overlay/overlay.h"
#include "runtime/debug/profiler/profiler.h"
#include "runtime/extensions/extensions.h"
#include "runtime/graphics/effects/effect.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/surface.h"
#include "runtime/graphics/textures/load_manager.h"
#include "runtime/input/input.h"
#include "runtime/loop/error_handler.h"
#include "runtime/loop/gui_view.h"
#include "runtime/loop/room_change.h"
#include "runtime/net/server.h"
#include "runtime/particles/assets.h"
#include "runtime/particles/system_layers.h"
#include "runtime/physics/physics.h"
#include "runtime/rollback/game.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/sequences/playback/events.h"
#include "runtime/sequences/sprite_sequence.h"
#include "runtime/skeletons/instance_rig.h"
#include "runtime/skeletons/loading.h"
#include "runtime/skeletons/skeleton_sprite.h"
#include "runtime/sprites/image_loads.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/async.h"
#include "runtime/world/cameras/camera.h"
#include "runtime/world/hooks.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/layers/layer_element.h"
#include "runtime/world/objects/perform.h"
#include "runtime/world/world.h"

namespace skl {
namespace {

void connect_extensions() {
    g_ExtensionHooks.find = Extension_FindFunction;
    g_ExtensionHooks.exists = Extension_FunctionExists;
    g_ExtensionHooks.call = Extension_CallFunction;
}

void connect_sprites() {
    g_TextureLoadHooks.first_frame_slot = Sprite_FirstFramePage;
    g_TextureLoadHooks.step_image_loads = ImageLoad_StepAll;
    g_EffectHooks.find_sprite = Sprite_Find;
    g_EffectHooks.sprite_sampler = Sprite_EffectSampler;
}

void connect_world() {
    g_ErrorHooks.locate = Event_Locate;
    g_AsyncHooks.perform_event = PerformAsyncEvent;
    g_AsyncHooks.room_is_ending = RoomChangePending;
    g_SurfaceViewHooks.save_active_camera = Camera_SaveActive;
    g_SurfaceViewHooks.show_with_default_camera = [](const ViewArea& area) {
        Camera_ApplyDefaultViewArea(area);
    };
    g_SurfaceViewHooks.restore_camera = Camera_Restore;
    g_EffectHooks.in_draw_event = [] {
        return g_World.event.type == kEventDraw && g_World.event.number == kDrawNormal;
    };
    g_SpriteHooks.invalidate_instance_boxes = Instance_InvalidateBoxesOfSprite;
}

void connect_skeletons() {
    g_SpriteHooks.read_skeleton = SkeletonSprite_CreateFromChunk;
    g_SpriteHooks.load_skeleton_file = SkeletonSprite_CreateFromFile;
    g_ImageLoadHooks.begin_skeleton = SkeletonSprite_BeginAsyncLoad;
    g_WorldHooks.skeletons.create = SkeletonAnimation_Create;
    g_WorldHooks.skeletons.frame_count = SkeletonSprite_GetFrameCount;
}

void connect_particles() {
    g_WorldHooks.particles.apply_depth_changes = ParticleSystem_ApplyPendingDepths;
    g_WorldHooks.particles.create_for_element = [](ParticleSystemElement& element) {
        ParticleSystem_CreateFromAsset(element.asset, -1, false, &element);
    };
}

void connect_physics() {
    g_WorldHooks.physics = {.metres_per_pixel = Physics_MetresPerPixel,
                            .create_body = Physics_CreateObjectBody,
                            .create_world = Physics_CreateRoomWorld,
                            .copy_world = Physics_CopyRoomWorld,
                            .resume_world = Physics_ResumeRoomWorld};
}

void connect_sequences() {
    g_SpriteHooks.read_sequence = Sequence_ReadForSprite;
    g_WorldHooks.sequences.of_sprite = [](const CSprite* sprite) -> const FrameSequence* {
        return Sequence_OfSprite(sprite);
    };
    g_WorldHooks.sequences.perform_event_for_room = Sequence_PerformEventForRoom;
    g_WorldHooks.sequences.read_room_list = Room_CreateSequenceLayer;
    g_WorldHooks.sequences.create_instance = SequenceElement_CreateInstance;
    g_WorldHooks.sequences.perform_create_event = SequenceElement_PerformCreateEvent;
    g_WorldHooks.sequences.free_instance = SequenceElement_FreeInstance;
}

void connect_loop() {
    g_ErrorHooks.intercept = Error_RunUnhandledHandler;
    g_SurfaceViewHooks.reset_gui_view = [] {
        if (Gui_State().drawing) Draw_ResetGUIView();
        return Gui_State().drawing;
    };
    g_InputHooks.window_to_gui = [](ScreenPoint point) {
        const auto gui = Graphics_WindowToGUI(point.x, point.y);
        return ScreenPoint{to_int(gui.x), to_int(gui.y)};
    };
    g_InputHooks.gui_size = [] { return ScreenSize{Gui_State().width, Gui_State().height}; };
}

void connect_debug() {
    g_GraphicsHooks.overlay_draw = Debug_DrawOverlay;
    g_WorldHooks.debugger = {.is_restarting = Debug_IsRestarting,
                             .enter_main_loop = Debug_OnEnterMainLoop,
                             .begin_frame = Profiler_BeginFrame,
                             .end_frame = Profiler_EndFrame,
                             .tick = TickDebugger,
                             .room_changed = Debug_OnRoomChange};
    g_DebuggerConnectionHooks = {
        .connected = Debug_OnConnected, .request = ProcessDebugPacket, .disconnected = Debug_OnDisconnected};
    g_DebugMessageHook = Debug_KeepMessage;
    g_ConsoleHook = Debug_AppendConsoleText;
    g_ErrorHooks.show = [](const std::string& report) {
        if (!Debug_ReportError(report)) Error_ShowDialog(report);
    };
}

void connect_rollback() { g_GameRestartHook = Rollback_AbandonGame; }

}  // namespace

void Shell_ConnectModules() {
    connect_extensions();
    connect_sprites();
    connect_world();
    connect_skeletons();
    connect_particles();
    connect_physics();
    connect_sequences();
    connect_loop();
    connect_debug();
    connect_rollback();
}

}  // namespace skl
