#include "runtime/audio/al/capture.h"

#include <algorithm>

#include "runtime/base/numeric.h"
#include "runtime/core/reports/console.h"

namespace skl::al {

size_t RingBuffer::Available() const {
    const std::lock_guard lock(lock_);
    return (data_.size() + write_ - read_) % data_.size();
}

size_t RingBuffer::Read(std::span<uint8_t> destination) {
    const std::lock_guard lock(lock_);
    const size_t count = std::min(Available(), destination.size());
    for (uint8_t& byte : destination.first(count)) {
        byte = data_[read_];
        read_ = (read_ + 1) % data_.size();
    }
    return count;
}

size_t RingBuffer::Write(ByteView source) {
    const std::lock_guard lock(lock_);
    const size_t count = std::min(data_.size() - 1 - Available(), source.size());
    for (const uint8_t byte : source.first(count)) {
        data_[write_] = byte;
        write_ = (write_ + 1) % data_.size();
    }
    return count;
}

std::unique_ptr<CaptureDevice> CaptureDevice::Open(const std::string& name) {
    const std::vector<std::string> names = Sound_CaptureDeviceNames();
    if (std::find(names.begin(), names.end(), name) == names.end()) {
        g_ReleaseConsole.Output("could not find device %s\n", name.c_str());
        return nullptr;
    }
    auto device = std::make_unique<CaptureDevice>();
    device->input_ = Sound_OpenCapture(name, kRate, std::bind_front(&CaptureDevice::Receive, device.get()));
    return device->input_ ? std::move(device) : nullptr;
}

void CaptureDevice::Receive(std::span<const float> samples) {
    constexpr size_t kPiece = 2048;
    while (!samples.empty()) {
        // Half a sample in a full ring would turn everything after it into noise.
        const size_t room = kSecondsHeld * kRate - 1 - AvailableSamples();
        const size_t count = std::min({samples.size(), kPiece, room});
        if (count == 0) return;
        int16_t converted[kPiece];
        for (size_t i = 0; i < count; ++i)
            converted[i] = capturing_ ? to_int<int16_t>(samples[i] * 32767) : 0;
        ring_.Write({reinterpret_cast<const uint8_t*>(converted), count * sizeof(int16_t)});
        samples = samples.subspan(count);
    }
}

}  // namespace skl::al
