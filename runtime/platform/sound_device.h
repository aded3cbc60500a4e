// Where sound goes and where it comes from: the system's devices, and outputs that need no sound card.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

namespace skl {

// Frames are interleaved, in the order front left, front right, centre, LFE, back, side.
struct SoundFormat {
    int rate = 48000;
    int channels = 2;          // 1, 2, 4, 6, 7 or 8
    int bytes_per_sample = 4;  // 2: signed integers; 4: floats

    int frame_size() const { return channels * bytes_per_sample; }
};

// Destroying an output waits until it no longer renders.
class SoundOutput {
public:
    // Fills a block of whole frames. On a device's thread it must not block for long, nor allocate.
    using Render = std::function<void(std::span<uint8_t> block)>;

    virtual ~SoundOutput() = default;
    virtual void start(Render render) = 0;
    const SoundFormat& format() const { return format_; }

protected:
    SoundFormat format_;
};

// The system's default output, or null when there is none.
std::unique_ptr<SoundOutput> Sound_OpenSystemOutput();

// Renders in step with the clock on a thread of its own, and throws the result away.
std::unique_ptr<SoundOutput> Sound_OpenNullOutput();

// Renders only when it is asked to, on the caller's thread.
class OfflineSoundOutput final : public SoundOutput {
public:
    explicit OfflineSoundOutput(const SoundFormat& format) { format_ = format; }
    void start(Render render) override { render_ = std::move(render); }
    void render(std::span<uint8_t> block) const { render_(block); }

private:
    Render render_;
};

// Counts the frames that the clock has made due, without drift.
class FramePacer {
public:
    explicit FramePacer(int rate);
    int64_t due() const;
    void consume(int64_t frames) { consumed_ += frames; }

private:
    int rate_;
    int64_t start_;
    int64_t consumed_ = 0;
};

// Records for as long as it exists.
class SoundCapture {
public:
    // Gets mono samples on the device's thread.
    using Deliver = std::function<void(std::span<const float> samples)>;
    virtual ~SoundCapture() = default;
};

std::vector<std::string> Sound_CaptureDeviceNames();
// Null when the device cannot be opened.
std::unique_ptr<SoundCapture> Sound_OpenCapture(const std::string& name, int rate,
                                                SoundCapture::Deliver deliver);

}  // namespace skl
