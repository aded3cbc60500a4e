// Pads over SDL: a game controller is a standard pad, any other joystick a raw one.
#include "runtime/platform/pads.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "runtime/base/numeric.h"

namespace skl {
namespace {

constexpr float kAxisRange = 32768;
constexpr int kMotorRange = 65535;
constexpr Uint32 kVibrationMilliseconds = 250;

bool g_available = false;

// A device keeps its state only while it is open, so those that joystick events read stay open.
std::array<SDL_Joystick*, 2> g_event_joysticks{};

class RawPad : public PadDevice {
public:
    explicit RawPad(SDL_Joystick* joystick) : joystick_(joystick) {}
    ~RawPad() override { SDL_JoystickClose(joystick_); }

    int id() const override { return SDL_JoystickInstanceID(joystick_); }

    std::string description() const override {
        const char* name = SDL_JoystickName(joystick_);
        return name ? name : "";
    }

    PadIdentity identity() const override {
        PadIdentity identity;
        std::ranges::copy(SDL_JoystickGetGUID(joystick_).data, identity.begin());
        identity[2] = identity[3] = 0;  // a checksum of the name, which mapping lines leave out
        return identity;
    }

    bool read(PadValues& values) override {
        fill(values.buttons, SDL_JoystickNumButtons,
             [&](int i) { return SDL_JoystickGetButton(joystick_, i); });
        fill(values.hats, SDL_JoystickNumHats, [&](int i) { return SDL_JoystickGetHat(joystick_, i); });
        fill(values.axes, SDL_JoystickNumAxes,
             [&](int i) { return std::max(SDL_JoystickGetAxis(joystick_, i) / (kAxisRange - 1), -1.0f); });
        return attached();
    }

    void vibrate(float left, float right) override {
        SDL_JoystickRumble(joystick_, to_int<Uint16>(left * kMotorRange), to_int<Uint16>(right * kMotorRange),
                           kVibrationMilliseconds);
    }

protected:
    bool attached() const { return SDL_JoystickGetAttached(joystick_); }

private:
    template <typename Value, typename Read>
    void fill(std::vector<Value>& values, int (*count)(SDL_Joystick*), Read read_one) const {
        values.resize(std::max(count(joystick_), 0));
        for (size_t i = 0; i < values.size(); ++i) values[i] = read_one(static_cast<int>(i));
    }

    SDL_Joystick* joystick_;
};

class StandardPad final : public RawPad {
public:
    StandardPad(SDL_Joystick* joystick, SDL_GameController* controller)
        : RawPad(joystick), controller_(controller) {}
    ~StandardPad() override { SDL_GameControllerClose(controller_); }

    // Games tell pads apart by these texts.
    std::string description() const override {
        switch (SDL_JoystickGetType(SDL_GameControllerGetJoystick(controller_))) {
            case SDL_JOYSTICK_TYPE_GAMECONTROLLER: return "XInput STANDARD GAMEPAD";
            case SDL_JOYSTICK_TYPE_WHEEL: return "XInput WHEEL";
            case SDL_JOYSTICK_TYPE_ARCADE_STICK: return "XInput ARCADE STICK";
            case SDL_JOYSTICK_TYPE_FLIGHT_STICK: return "XInput FLIGHT STICK";
            case SDL_JOYSTICK_TYPE_DANCE_PAD: return "XInput DANCE PAD";
            case SDL_JOYSTICK_TYPE_GUITAR: return "XInput GUITAR";
            case SDL_JOYSTICK_TYPE_DRUM_KIT: return "XInput DRUM KIT";
            case SDL_JOYSTICK_TYPE_ARCADE_PAD: return "XInput ARCADE PAD";
            default: return "XInput device";
        }
    }

    bool read(PadValues& values) override {
        static constexpr SDL_GameControllerButton kButtons[kStandardPadButtons] = {
            SDL_CONTROLLER_BUTTON_DPAD_UP,
            SDL_CONTROLLER_BUTTON_DPAD_DOWN,
            SDL_CONTROLLER_BUTTON_DPAD_LEFT,
            SDL_CONTROLLER_BUTTON_DPAD_RIGHT,
            SDL_CONTROLLER_BUTTON_START,
            SDL_CONTROLLER_BUTTON_BACK,
            SDL_CONTROLLER_BUTTON_LEFTSTICK,
            SDL_CONTROLLER_BUTTON_RIGHTSTICK,
            SDL_CONTROLLER_BUTTON_LEFTSHOULDER,
            SDL_CONTROLLER_BUTTON_RIGHTSHOULDER,
            SDL_CONTROLLER_BUTTON_INVALID,
            SDL_CONTROLLER_BUTTON_INVALID,
            SDL_CONTROLLER_BUTTON_A,
            SDL_CONTROLLER_BUTTON_B,
            SDL_CONTROLLER_BUTTON_X,
            SDL_CONTROLLER_BUTTON_Y,
        };
        values.buttons.clear();
        for (const auto button : kButtons)
            values.buttons.push_back(SDL_GameControllerGetButton(controller_, button));
        values.buttons[kPadLeftTrigger] = trigger(SDL_CONTROLLER_AXIS_TRIGGERLEFT);
        values.buttons[kPadRightTrigger] = trigger(SDL_CONTROLLER_AXIS_TRIGGERRIGHT);
        values.axes = {stick(SDL_CONTROLLER_AXIS_LEFTX), 0 - stick(SDL_CONTROLLER_AXIS_LEFTY),
                       stick(SDL_CONTROLLER_AXIS_RIGHTX), 0 - stick(SDL_CONTROLLER_AXIS_RIGHTY)};
        values.hats.clear();
        return attached();
    }

private:
    float stick(SDL_GameControllerAxis axis) const {
        return SDL_GameControllerGetAxis(controller_, axis) / kAxisRange;
    }

    // In 256 steps, the last of which stays below 1.
    float trigger(SDL_GameControllerAxis axis) const { return std::floor(stick(axis) * 256) / 256; }

    SDL_GameController* controller_;
};

}  // namespace

bool Pads_Init() {
    // The runtime decides for itself what an inactive window gets to see.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    if (!g_available) g_available = SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) == 0;
    return g_available;
}

void Pads_Shutdown() {
    for (SDL_Joystick* joystick : std::exchange(g_event_joysticks, {})) {
        if (joystick) SDL_JoystickClose(joystick);
    }
    if (std::exchange(g_available, false)) SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

bool Pads_AreAvailable() { return g_available; }

std::vector<PadInfo> Pads_List() {
    std::vector<PadInfo> pads;
    for (int index = 0; g_available && index < SDL_NumJoysticks(); ++index) {
        pads.push_back({SDL_JoystickGetDeviceInstanceID(index), SDL_IsGameController(index) == SDL_TRUE});
    }
    std::ranges::sort(pads, {}, &PadInfo::id);
    return pads;
}

std::unique_ptr<PadDevice> Pads_Open(const PadInfo& pad) {
    for (int index = 0; g_available && index < SDL_NumJoysticks(); ++index) {
        SDL_Joystick* joystick =
            SDL_JoystickGetDeviceInstanceID(index) == pad.id ? SDL_JoystickOpen(index) : nullptr;
        if (!joystick) continue;
        if (!pad.standard) return std::make_unique<RawPad>(joystick);
        if (SDL_GameController* controller = SDL_GameControllerOpen(index)) {
            return std::make_unique<StandardPad>(joystick, controller);
        }
        SDL_JoystickClose(joystick);
    }
    return nullptr;
}

std::optional<JoystickState> Joystick_Read(int joystick) {
    if (!g_available || joystick < 0 || joystick > 1 || joystick >= SDL_NumJoysticks()) return std::nullopt;
    SDL_Joystick* device = SDL_JoystickOpen(joystick);
    if (SDL_Joystick* before = std::exchange(g_event_joysticks[joystick], device)) SDL_JoystickClose(before);
    if (!device) return std::nullopt;

    JoystickState state{SDL_JoystickGetAxis(device, 0) - INT16_MIN,
                        SDL_JoystickGetAxis(device, 1) - INT16_MIN, 0};
    for (int button = 0; button < std::min(SDL_JoystickNumButtons(device), 32); ++button) {
        if (SDL_JoystickGetButton(device, button)) state.buttons |= 1u << button;
    }
    return state;
}

}  // namespace skl
