#include "runtime/shell/hooks.h"

#include "runtime/base/numeric.h"
#include "runtime/input/input.h"
#include "runtime/loop/error_handler.h"
#include "runtime/loop/extensions/extensions.h"
#include "runtime/loop/gui_view.h"
#include "runtime/sprites/sprite_table.h"
#include "runtime/storage/async.h"
#include "runtime/world/instances/instance.h"
#include "runtime/world/layers/layer_effects.h"

namespace skl {
namespace {

void connect_core() {
    Error_Hooks() = {
        .locate = Event_Locate, .intercept = Error_RunUnhandledHandler, .show = Error_ShowDialog};
    Code_ExtensionHooks() = Extension_FunctionHooks();
}

void connect_storage() { Async_Hooks().perform_event = PerformAsyncEvent; }

void connect_sprites() { g_SpriteHooks.invalidate_instance_boxes = Instance_InvalidateBoxesOfSprite; }

void connect_input() {
    IO_Hooks().window_to_gui = [](ScreenPoint point) {
        const GuiPoint gui = Graphics_WindowToGUI(point.x, point.y);
        return ScreenPoint{to_int(gui.x), to_int(gui.y)};
    };
    IO_Hooks().gui_size = [] { return ScreenSize{Gui_State().width, Gui_State().height}; };
}

}  // namespace

void Shell_ConnectModules() {
    connect_core();
    connect_storage();
    Effects_ConnectToWorld();
    connect_sprites();
    connect_input();
}

}  // namespace skl
