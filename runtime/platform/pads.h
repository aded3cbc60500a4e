// Game controllers as the system presents them. Main thread only.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace skl {

// False when the system offers no controllers at all; none are listed then.
bool Pads_Init();
void Pads_Shutdown();
bool Pads_AreAvailable();

using PadIdentity = std::array<uint8_t, 16>;

struct PadInfo {
    int id;         // never reused within a run
    bool standard;  // the system knows where its buttons and sticks are
};

// The attached devices, oldest first.
std::vector<PadInfo> Pads_List();

// Buttons are 0 to 1, axes -1 to 1, hats a mask of 1 up, 2 right, 4 down and 8 left.
struct PadValues {
    std::vector<float> buttons;
    std::vector<float> axes;
    std::vector<int> hats;
};

// The buttons of a standard pad. Its axes are left x, left y, right x and right y, with up positive.
enum StandardPadButton {
    kPadUp,
    kPadDown,
    kPadLeft,
    kPadRight,
    kPadStart,
    kPadBack,
    kPadLeftStick,
    kPadRightStick,
    kPadLeftShoulder,
    kPadRightShoulder,
    kPadLeftTrigger,
    kPadRightTrigger,
    kPadA,
    kPadB,
    kPadX,
    kPadY,
    kStandardPadButtons,
};
inline constexpr int kStandardPadAxes = 4;

// An open device. None may outlive Pads_Shutdown.
class PadDevice {
public:
    virtual ~PadDevice() = default;

    virtual int id() const = 0;
    virtual std::string description() const = 0;
    virtual PadIdentity identity() const = 0;

    // As of the last ProcessMessages. False once the device is gone.
    virtual bool read(PadValues& values) = 0;

    // Both 0 to 1; lasts a short while, so it is repeated every frame.
    virtual void vibrate(float left, float right) = 0;
};

// Null when the device cannot be opened.
std::unique_ptr<PadDevice> Pads_Open(const PadInfo& pad);

// What the joystick events of objects see of a device.
struct JoystickState {
    int x;             // 0 to 65535, from the left
    int y;             // likewise from the top
    uint32_t buttons;  // bit n for button n
};

// The first (0) or second (1) attached device, when there is one.
std::optional<JoystickState> Joystick_Read(int joystick);

}  // namespace skl
