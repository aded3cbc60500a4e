// Input on its own: the devices and the file areas, without a game.
#pragma once

#include "runtime/data/launch_options.h"
#include "runtime/input/input.h"
#include "runtime/input/keyboard_mouse.h"
#include "runtime/input/pointers.h"
#include "runtime/shell/window_events.h"
#include "runtime/storage/async.h"
#include "runtime/storage/storage.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {

class InputTest : public CoreTest {
public:
    InputTest() {
        Storage_Init(bundle.path().string(), saves.path().string());
        g_AsyncHooks.perform_event = [](int) {
            delivered().push_back(describe(*DS_Map_Get(Async_LoadMap())));
        };
        Events_SetListener(&MainWindow_Listener());
        g_InputHooks = {};
        IO_Init();
    }

    ~InputTest() override {
        Events_SetListener(nullptr);
        IO_Shutdown();
        Storage_Shutdown();
        g_Launch = {};
    }

    static void frame() {
        ProcessMessages();
        Pointer_TakeFrameCopy();
        IO_StartFrame();
    }

    // Such as "gamepad lost 4".
    static std::vector<std::string> take_events() {
        Async_ProcessRequests();
        return std::exchange(delivered(), {});
    }

    TempFolder bundle;
    TempFolder saves;

private:
    static std::vector<std::string>& delivered() {
        static std::vector<std::string> events;
        return events;
    }

    static std::string describe(const CDS_Map& map) {
        if (map.Exists("type")) return map.FindValue("type").text();
        return map.FindValue("event_type").text() + " " + RValue_ToText(map.FindValue("pad_index"));
    }
};

}  // namespace skl::test
