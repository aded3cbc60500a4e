#include "tests/support/fake_devices.h"

#include "runtime/input/gamepad_devices.h"

namespace skl::test {

DialogAnswer FakeDialogs::ask(const DialogRequest& request) {
    shown.push_back(request);
    if (answers.empty()) return std::nullopt;
    const DialogAnswer answer = answers.front();
    answers.pop_front();
    return answer;
}

class FakePad::Device final : public PadDevice {
public:
    explicit Device(std::shared_ptr<std::optional<PadValues>> values) : values_(std::move(values)) {}

    int id() const override { return -1; }
    std::string description() const override { return "Fake pad"; }
    PadIdentity identity() const override { return {}; }
    void vibrate(float, float) override {}

    bool read(PadValues& values) override {
        if (*values_) values = **values_;
        return values_->has_value();
    }

private:
    std::shared_ptr<std::optional<PadValues>> values_;
};

FakePad::FakePad(bool standard)
    : values_(std::make_shared<std::optional<PadValues>>(
          PadValues{std::vector<float>(kStandardPadButtons), std::vector<float>(kStandardPadAxes), {}})),
      slot_(Gamepad_Attach(std::make_unique<Device>(values_), standard)) {}

void FakePad::press(int button, float value) {
    values_->value().buttons.at(Gamepad_MapButtonConstant(slot_, button)) = value;
}

void FakePad::tilt(int axis, float value) {
    const int code = Gamepad_MapAxisConstant(slot_, axis);
    values_->value().axes.at(code & ~kPadNegated) = code & kPadNegated ? -value : value;
}

void FakePad::unplug() { values_->reset(); }

}  // namespace skl::test
