// The order in which the modules start and stop.
#include "runtime/shell/engine.h"

#include <algorithm>
#include <thread>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/calls/deletable.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/core.h"
#include "runtime/core/library/random.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/unhandled.h"
#include "runtime/core/threads/jobs.h"
#include "runtime/data/container.h"
#include "runtime/data/game_data.h"
#include "runtime/debug/commands.h"
#include "runtime/debug/link/link.h"
#include "runtime/debug/overlay/overlay.h"
#include "runtime/debug/profiler/profiler.h"
#include "runtime/draw/draw.h"
#include "runtime/extensions/extensions.h"
#include "runtime/extensions/externals.h"
#include "runtime/graphics/draw_state.h"
#include "runtime/graphics/graphics.h"
#include "runtime/graphics/present.h"
#include "runtime/graphics/textures/texture_slots.h"
#include "runtime/input/gestures/recogniser.h"
#include "runtime/input/input.h"
#include "runtime/input/pointers.h"
#include "runtime/loop/error_handler.h"
#include "runtime/loop/frame.h"
#include "runtime/loop/game_save.h"
#include "runtime/loop/gui_view.h"
#include "runtime/loop/room_change.h"
#include "runtime/loop/wallpaper/config.h"
#include "runtime/loop/wallpaper/link.h"
#include "runtime/net/network.h"
#include "runtime/particles/particles.h"
#include "runtime/physics/checks.h"
#include "runtime/physics/physics.h"
#include "runtime/platform/clock.h"
#include "runtime/platform/dialogs.h"
#include "runtime/platform/mapped_file.h"
#include "runtime/platform/system.h"
#include "runtime/rollback/game.h"
#include "runtime/sequences/model/sequence_chunk.h"
#include "runtime/sequences/playback/elements.h"
#include "runtime/shell/chunks.h"
#include "runtime/shell/hooks.h"
#include "runtime/shell/options_file.h"
#include "runtime/shell/splash.h"
#include "runtime/shell/window_events.h"
#include "runtime/skeletons/renderer.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/async.h"
#include "runtime/storage/storage.h"
#include "runtime/video/video.h"
#include "runtime/world/layers/background.h"
#include "runtime/world/motion/motion_grid.h"
#include "runtime/world/motion/motion_steps.h"
#include "runtime/world/motion/path.h"
#include "runtime/world/objects/object_lists.h"
#include "runtime/world/reset.h"
#include "runtime/world/rooms/room_table.h"
#include "runtime/world/time/time_source.h"
#include "runtime/world/time/timeline.h"

namespace skl {
namespace {

constexpr unsigned kMostWorkers = 4;

// Modules keep views into the data file until they are shut down.
struct GameImage {
    MappedFile file;
    Bytes substitute;
};
GameImage g_image;

void progress(const char* step) { g_ReleaseConsole.Output("%s\n", step); }

ByteView RunnerLoadGame(std::optional<Bytes> substitute) {
    System_SetGameFile(g_Launch.game_file);
    Options_Read(Win32_GetGameFileDirectory() + "options.ini", g_Launch);
    if (substitute) return g_image.substitute = std::move(*substitute);
    std::optional<MappedFile> file = MappedFile::Open(g_Launch.game_file);
    if (!file) throw ReadError("the file is missing or cannot be read");
    g_image.file = std::move(*file);
    return g_image.file.bytes();
}

void apply_launch_options() {
    if (g_Launch.sleep_margin) Timing_SetSleepMargin(*g_Launch.sleep_margin);
    g_GameData.options.external_calls_disabled |= g_Launch.no_external_calls;
    if (g_Launch.seed) Random_OverrideSeed(*g_Launch.seed);
    if (g_Launch.debug_overlay_flags & LaunchOptions::kOverlayShown) Physics_EnableAssertReporting();
    if (g_Launch.in_a_window) g_GameData.header.flags &= ~kHeaderFullscreen;
}

void create_window(WindowKind kind) {
    progress("Create Window");
    const GameHeader& header = g_GameData.header;
    try {
        Window_Create({.kind = kind,
                       .caption = header.display_name,
                       .size = {header.window_width, header.window_height},
                       .display = g_Launch.monitor,
                       .fullscreen = (header.flags & kHeaderFullscreen) != 0,
                       .border = !(header.flags & kHeaderBorderless),
                       .resizable = (header.flags & kHeaderResizable) != 0,
                       .caption_locked = (header.flags & kHeaderLockedCaption) != 0,
                       .wallpaper = g_Launch.wallpaper});
    } catch (const std::runtime_error& error) {
        throw StartupError(format("Unable to open a window: %s", error.what()));
    }
    Window_SetColour(g_GameData.options.window_colour);
    Events_SetListener(&MainWindow_Listener());
}

void start_graphics(GpuFactory gpu) {
    Extension_CallPreGraphics(g_Launch.pre_graphics_call);
    progress("Init Graphics");
    if (!gpu) gpu = Window_IsReal() ? Gpu_CreateOpenGL : Gpu_CreateHeadless;
    const GameHeader& header = g_GameData.header;
    if (!GR_D3D_Init(std::move(gpu), header.window_width, header.window_height, header.flags)) {
        throw StartupError("Unable to start the graphics: OpenGL 3.3 is needed");
    }
    if (g_Launch.alternate_sync) Vsync_State().sleep_timing = true;
    if (Data_LayerMode()) g_DrawState.colour = g_DrawState.default_colour;
    if (const std::optional<uint32_t> colour = g_GameData.options.draw_colour) {
        g_DrawState.colour = g_DrawState.default_colour = *colour;
    }
}

void GameData_LoadChunks(const Container& file) {
    Sprite_Init();
    Background_Free();
    Room_Init();
    Room_LoadOrder();
    GameData_ProcessChunks(file);
}

void Game_Prepare(AudioOutput audio) {
    progress("Prepare Game");
    Audio_Settings().output = audio;
    Audio_Init();
    Audio_Prepare();
    Audio_PostSystemStatus();
    Sprite_InitTextures();
    Background_CreateTextures();
    Run_ResetForGame();
    Object_Prepare();
    Sequence_Prepare();
    Debug_WaitAtStartUp();
    for (const CCode* script : g_GameData.global_scripts)
        Code_Execute(*script, &GlobalObject(), &GlobalObject());
}

void Startup_Run(EngineSetup setup) {
    JobManager::Init(static_cast<int>(std::clamp(std::thread::hardware_concurrency(), 1u, kMostWorkers)));
    g_ReleaseConsole.Output("Skelvane runner: %s\n", g_Launch.game_file.c_str());

    const Container file(RunnerLoadGame(std::move(setup.image)));
    Data_ReadHeader(file);
    Data_BindCode(file);
    apply_launch_options();
    System_SetSaveName(g_GameData.header.project_name);
    Storage_Init(Win32_GetGameFileDirectory(), Win32_GetSavePrePend());
    InitSKLFunctions();

    create_window(setup.window);
    start_graphics(std::move(setup.gpu));
    progress("Init Input");
    IO_Init(setup.system_pads);
    Splash_Show(Support_DirectoryOf(Win32_GetExecutablePath(), true) + "splash.png");
    Start_Frame();
    progress("Part Create Textures");
    Particles_CreateShapeTextures();
    // A program that wants the debugger's link has opened it by now.
    progress("Debug Init Remote Interface");
    progress("VM Init");
    g_DebugSwitches.trace = g_Launch.vm_trace;
    if (g_Launch.wallpaper) {
        progress("Wallpaper Network");
        Wallpaper_Start();
    }

    progress("Load Data");
    GameData_LoadChunks(file);
    Game_Prepare(setup.audio);
}

void shut_debugging_down() {
    Debug_Shutdown();
    Profiler_FinalDump();
    Profiler_Free();
    Debug_FreeOverlay();
}

void shut_world_down() {
    Rollback_Shutdown();
    Gesture_Shutdown();
    Error_SetUnhandledHandler(RValue::undefined());
    TimeSource_FreeAll();
    Sequence_FreeAllAssets();
    Room_FreeAll();
    Particles_Shutdown();
    Background_Free();
    World_Reset();
    Physics_Reset();
    TimeLine_Free();
    Path_FreeAll();
    MotionGrid_FreeAll();
    Motion_ResetSettings();
    Gui_State() = {};
    SaveGame_Reset();
    Run_ResetFrameState();
    g_DebugSwitches = {};
}

void shut_graphics_down() {
    Draw_Shutdown();
    SkeletonRenderer_Reset();
    Sprite_FreeAll();
    Graphics_Shutdown();
    GR_Texture_FreeAll();
}

}  // namespace

void Engine_StartUp(EngineSetup setup) {
    g_Launch = std::move(setup.launch);
    Game_ChangePending.reset();
    Shell_ConnectModules();
    try {
        Error_ReportingUnhandled([&] { Startup_Run(std::move(setup)); });
    } catch (const ReadError& error) {
        throw StartupError(format("Unable to load %s: %s", g_Launch.game_file.c_str(), error.what()));
    }
}

void Engine_StartGame() { Error_ReportingUnhandled(Run_Start); }

bool Engine_Frame() {
    if (!g_World.running) return false;
    Pointer_TakeFrameCopy();
    Run_Frame();
    ProcessMessages();
    return g_World.running;
}

void Engine_EndGame() {
    Error_ReportingUnhandled(Run_GameEnd);
    Async_Reset();  // no event can follow, but what scripts have saved is written
}

// Whatever uses a module stops before it: workers, then the game, its devices, its data and last the core.
void Engine_Shutdown() {
    const QuietErrors too_late_to_report;
    Events_SetListener(nullptr);
    Dialogs_Get().close();
    shut_debugging_down();
    JobManager::Shutdown();
    Video_Shutdown();
    Audio_Shutdown();
    Wallpaper_Stop();
    WallpaperConfig_Free();
    Network_Shutdown();
    Extension_FreeAll();
    External_FreeAll();
    shut_world_down();
    Deletable_FreeKept();  // sprites need the graphics for it
    IO_Shutdown();
    Storage_Shutdown();
    shut_graphics_down();
    Window_Destroy();
    Core_Reset();
    g_GameData = {};
    g_Launch = {};
    g_image = {};
}

}  // namespace skl
