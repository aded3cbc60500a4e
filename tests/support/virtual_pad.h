// A controller that SDL itself presents as attached.
#pragma once

#include <SDL.h>

namespace skl::test {

class VirtualPad {
public:
    explicit VirtualPad(bool standard) {
        SDL_VirtualJoystickDesc device{};
        device.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
        device.type = standard ? SDL_JOYSTICK_TYPE_GAMECONTROLLER : SDL_JOYSTICK_TYPE_UNKNOWN;
        device.naxes = standard ? SDL_CONTROLLER_AXIS_MAX : 3;
        device.nbuttons = standard ? 15 : 4;
        device.nhats = standard ? 0 : 1;
        device.vendor_id = 0x1234;
        device.product_id = standard ? 0x0001 : 0xABCD;
        device.name = "Test stick";
        device.userdata = this;
        device.Rumble = [](void* self, Uint16 left, Uint16) {
            static_cast<VirtualPad*>(self)->left_motor = left;
            return 0;
        };
        joystick_ = SDL_JoystickOpen(SDL_JoystickAttachVirtualEx(&device));
    }

    ~VirtualPad() {
        const SDL_JoystickID id = SDL_JoystickInstanceID(joystick_);
        SDL_JoystickClose(joystick_);
        for (int index = 0; index < SDL_NumJoysticks(); ++index) {
            if (SDL_JoystickGetDeviceInstanceID(index) == id) SDL_JoystickDetachVirtual(index);
        }
    }

    void button(int index, bool down) { SDL_JoystickSetVirtualButton(joystick_, index, down); }
    void axis(int index, Sint16 value) { SDL_JoystickSetVirtualAxis(joystick_, index, value); }
    void hat(Uint8 mask) { SDL_JoystickSetVirtualHat(joystick_, 0, mask); }

    int left_motor = 0;

private:
    SDL_Joystick* joystick_;
};

}  // namespace skl::test
