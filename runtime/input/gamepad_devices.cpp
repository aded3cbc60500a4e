#include "runtime/input/gamepad_devices.h"

#include <algorithm>
#include <utility>

#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"
#include "runtime/data/launch_options.h"
#include "runtime/input/gamepad_mapping.h"
#include "runtime/platform/window.h"

namespace skl {
namespace {

constexpr unsigned kInputLost = 0x8007001E;
constexpr double kSlightMove = 0.1;  // a stick that is held trembles

struct State {
    std::vector<std::unique_ptr<PadDevice>> devices;  // by slot
    std::vector<PadValues> let_go;                    // by slot: inputs that count as let go until they move
    bool listening = true;
    bool wants_system = false;
    bool warned = false;
    // Reused, so that a poll allocates nothing.
    PadValues raw;
    PadValues mapped;
} g_devices;

bool is_seated(int id) {
    return std::ranges::any_of(g_devices.devices,
                               [&](const auto& device) { return device && device->id() == id; });
}

void detach(int slot) {
    Gamepad& pad = *Gamepad_Get(slot);
    if (slot >= kStandardPadSlots) {
        g_ReleaseConsole.Output("Lost device -> %s - %08x\n", pad.description.c_str(), kInputLost);
    }
    pad.description.clear();
    Gamepad_SetVibration(pad, 0, 0);
    Gamepad_SetConnected(pad, false);
    g_devices.devices[slot] = nullptr;
}

template <typename Value>
void let_go_until_moved(std::vector<Value>& values, std::vector<Value>& still) {
    still.resize(values.size());
    for (size_t i = 0; i < values.size(); ++i) {
        if (std::abs(values[i] - still[i]) > kSlightMove) still[i] = 0;
        if (still[i] != 0) values[i] = 0;
    }
}

void let_go_until_moved(PadValues& values, PadValues& still) {
    let_go_until_moved(values.buttons, still.buttons);
    let_go_until_moved(values.axes, still.axes);
    let_go_until_moved(values.hats, still.hats);
}

void poll(int slot) {
    PadDevice& device = *g_devices.devices[slot];
    Gamepad& pad = *Gamepad_Get(slot);
    if (!device.read(g_devices.raw)) return detach(slot);
    const bool mapped = slot >= kStandardPadSlots && pad.mapping;
    if (mapped) GamepadMapping_Apply(*pad.mapping, g_devices.raw, g_devices.mapped);
    PadValues& values = mapped ? g_devices.mapped : g_devices.raw;
    if (!g_devices.listening) g_devices.let_go[slot] = values;
    let_go_until_moved(values, g_devices.let_go[slot]);
    Gamepad_SetValues(pad, values);
    if (g_devices.listening && slot < kStandardPadSlots)
        device.vibrate(pad.vibration_left, pad.vibration_right);
}

}  // namespace

void Gamepad_Init(bool use_system) {
    Gamepad_ShutdownAll();
    GamepadMapping_Init();
    Gamepad_CreateSlots(g_Launch.no_direct_input ? 0 : kRawPadSlots);
    g_devices.devices.resize(Gamepad_SlotCount());
    g_devices.let_go.resize(Gamepad_SlotCount());
    g_devices.listening = Window_IsActive();
    g_devices.wants_system = use_system;
    if (use_system) Pads_Init();
    Gamepad_Rescan();
}

void Gamepad_ShutdownAll() {
    g_devices = {};
    Pads_Shutdown();
    Gamepad_DestroySlots();
    GamepadMapping_Reset();
}

bool Gamepad_IsSupported() { return !g_devices.wants_system || Pads_AreAvailable(); }

void Gamepad_WarnMissing() {
    if (Gamepad_IsSupported() || std::exchange(g_devices.warned, true)) return;
    g_DebugConsole.Output("!!!!! %s not found. Gamepad support disabled", "SDL's controller support");
}

void Gamepad_Rescan() {
    for (int slot = 0; slot < std::ssize(g_devices.devices); ++slot) {
        if (g_devices.devices[slot] && !g_devices.devices[slot]->read(g_devices.raw)) detach(slot);
    }
    const bool standard_pads_wanted = g_GameData.header.feature_flags & kFeatureGamepads;
    for (const PadInfo& info : Pads_List()) {
        if (is_seated(info.id) || (info.standard && !standard_pads_wanted)) continue;
        if (std::unique_ptr<PadDevice> device = Pads_Open(info))
            Gamepad_Attach(std::move(device), info.standard);
    }
}

int Gamepad_Attach(std::unique_ptr<PadDevice> device, bool standard) {
    const int end = std::min(standard ? kStandardPadSlots : INT32_MAX, Gamepad_SlotCount());
    int slot = standard ? 0 : kStandardPadSlots;
    while (slot < end && g_devices.devices[slot]) ++slot;
    if (slot >= end) return -1;

    Gamepad& pad = *Gamepad_Get(slot);
    if (!standard) Gamepad_SetMappingByGuid(pad, device->identity());
    pad.description = !standard && pad.mapping ? pad.mapping->name : device->description();
    g_devices.devices[slot] = std::move(device);
    g_devices.let_go[slot] = {};
    Gamepad_SetConnected(pad, true);
    return slot;
}

void Gamepad_SetListening(bool listening) { g_devices.listening = listening; }

void Gamepad_PollAll() {
    for (int slot = 0; slot < std::ssize(g_devices.devices); ++slot) {
        if (g_devices.devices[slot]) poll(slot);
    }
}

}  // namespace skl
