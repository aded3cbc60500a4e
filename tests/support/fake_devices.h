// Stand-ins for the user: dialogs that answer from a script, and a pad that a test holds.
#pragma once

#include <deque>
#include <memory>
#include <vector>

#include "runtime/input/gamepad.h"
#include "runtime/platform/dialogs.h"

namespace skl::test {

// Takes the place of the system's dialogs for as long as it exists.
class FakeDialogs final : public Dialogs {
public:
    FakeDialogs() { Dialogs_Set(this); }
    ~FakeDialogs() override { Dialogs_Set(nullptr); }

    DialogAnswer ask(const DialogRequest& request) override;

    std::vector<DialogRequest> shown;
    std::deque<DialogAnswer> answers;  // Cancel once they run out
};

// A standard pad in the lowest free slot. Changes show in the next frame.
class FakePad {
public:
    // A pad without the standard layout gets one of the later slots.
    explicit FakePad(bool standard = true);

    // These take the constants of gp::. A stick's axis is negative to the left and upwards.
    void press(int button, float value = 1);
    void release(int button) { press(button, 0); }
    void tilt(int axis, float value);
    void unplug();

    int slot() const { return slot_; }

private:
    class Device;
    std::shared_ptr<std::optional<PadValues>> values_;
    int slot_;
};

}  // namespace skl::test
