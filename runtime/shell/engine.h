// The life of one game: start-up, the passes of the main loop, and shutdown. Engine_Main drives it for the
// process; a test drives it itself.
#pragma once

#include <optional>
#include <stdexcept>

#include "runtime/audio/audio.h"
#include "runtime/data/launch_options.h"
#include "runtime/graphics/device.h"
#include "runtime/platform/window.h"

namespace skl {

// By default the engine touches no device of the machine.
struct EngineSetup {
    LaunchOptions launch;
    // Stands in for the contents of launch.game_file, which then only tells where the game's other files are.
    std::optional<Bytes> image;
    WindowKind window = WindowKind::None;
    // When empty: OpenGL on a real window, else a device that draws nothing.
    GpuFactory gpu;
    AudioOutput audio = AudioOutput::Clocked;
    bool system_pads = false;
};

// One line that tells the user why the game cannot start.
struct StartupError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Everything up to the first room, which is Run_Start's. Throws StartupError, and FatalExit after an error in
// a global script. Engine_Shutdown must follow either way.
void Engine_StartUp(EngineSetup setup);

// Starts the game in its first room.
void Engine_StartGame();

// One pass of the main loop; false once the game is over.
bool Engine_Frame();

// The room-end and game-end events, once the loop is over.
void Engine_EndGame();

// Runs no game code, is safe at any point of the start-up, and leaves all ready for another.
void Engine_Shutdown();

}  // namespace skl
