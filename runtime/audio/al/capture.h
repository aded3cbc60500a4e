// Recording: a capture device fills a ring of 16-bit mono samples that the main thread empties.
#pragma once

#include <atomic>

#include "runtime/base/bytes.h"
#include "runtime/core/threads/thread.h"
#include "runtime/platform/sound_device.h"

namespace skl::al {

// Holds one byte less than its size. Any thread may call.
class RingBuffer {
public:
    explicit RingBuffer(size_t size) : data_(size) {}

    size_t Available() const;
    // These give the number of bytes copied. What does not fit is dropped.
    size_t Read(std::span<uint8_t> destination);
    size_t Write(ByteView source);

private:
    mutable Mutex lock_{"ZVRingBufferMutex"};
    Bytes data_;
    size_t read_ = 0;
    size_t write_ = 0;
};

class CaptureDevice {
public:
    static constexpr int kRate = 16000;

    // Null, with a message when no device has that name.
    static std::unique_ptr<CaptureDevice> Open(const std::string& name);

    // Until then an open device records silence.
    void StartCapture() { capturing_ = true; }

    int AvailableSamples() const { return static_cast<int>(ring_.Available() / sizeof(int16_t)); }
    size_t CaptureSamples(std::span<uint8_t> destination) { return ring_.Read(destination); }

    // From the device's thread; any number of samples.
    void Receive(std::span<const float> samples);

private:
    static constexpr int kSecondsHeld = 2;

    RingBuffer ring_{kSecondsHeld * kRate * sizeof(int16_t)};
    std::atomic<bool> capturing_ = false;
    std::unique_ptr<SoundCapture> input_;  // last, so that it stops first
};

}  // namespace skl::al
