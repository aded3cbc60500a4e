// Sound output and capture through SDL, and the output that keeps time without a sound card.
#include "runtime/platform/sound_device.h"

#include <SDL.h>

#include <thread>

#include "runtime/platform/clock.h"
#include "runtime/platform/process.h"

namespace skl {
namespace {

constexpr int64_t kMicrosecondsPerSecond = 1000000;
constexpr Uint16 kDeviceBlockFrames = 512;
constexpr int kNullBlockFrames = 1600;

// Keeps SDL's audio alive, and one of its devices open.
class SdlAudio {
public:
    SdlAudio() : initialised_(SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) {}
    ~SdlAudio() {
        close();
        if (initialised_) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    }
    SdlAudio(const SdlAudio&) = delete;
    SdlAudio& operator=(const SdlAudio&) = delete;

    // Opens for float samples, paused. SDL converts to whatever `may_change` does not allow to differ.
    bool open(const char* name, bool capture, SoundFormat& format, int may_change,
              SoundOutput::Render& callback) {
        close();
        SDL_AudioSpec wanted{};
        wanted.freq = format.rate;
        wanted.format = AUDIO_F32SYS;
        wanted.channels = static_cast<Uint8>(format.channels);
        wanted.samples = kDeviceBlockFrames;
        wanted.userdata = &callback;
        wanted.callback = [](void* function, Uint8* block, int size) {
            (*static_cast<SoundOutput::Render*>(function))({block, static_cast<size_t>(size)});
        };
        SDL_AudioSpec obtained{};
        if (initialised_) device_ = SDL_OpenAudioDevice(name, capture, &wanted, &obtained, may_change);
        if (device_) format = {obtained.freq, obtained.channels, sizeof(float)};
        return device_ != 0;
    }

    void run() const { SDL_PauseAudioDevice(device_, 0); }
    bool initialised() const { return initialised_; }

private:
    void close() {
        if (device_) SDL_CloseAudioDevice(device_);
        device_ = 0;
    }

    const bool initialised_;
    SDL_AudioDeviceID device_ = 0;
};

class SystemOutput final : public SoundOutput {
public:
    bool open() {
        constexpr int kAnyRate = SDL_AUDIO_ALLOW_FREQUENCY_CHANGE;
        if (!sdl_.open(nullptr, false, format_, kAnyRate | SDL_AUDIO_ALLOW_CHANNELS_CHANGE, render_))
            return false;
        if (format_.channels != 3 && format_.channels != 5) return true;
        format_.channels = 2;  // the mixer has no speaker layout for those
        return sdl_.open(nullptr, false, format_, kAnyRate, render_);
    }

    void start(Render render) override {
        render_ = std::move(render);
        sdl_.run();
    }

private:
    Render render_;
    SdlAudio sdl_;  // last, so that the device stops first
};

class NullOutput final : public SoundOutput {
public:
    NullOutput() { format_.bytes_per_sample = sizeof(int16_t); }

    void start(Render render) override {
        thread_ =
            std::jthread([this, render, pacer = FramePacer(format_.rate)](std::stop_token stop) mutable {
                Process_DescribeThisThread("ALCdevice_null thread", ThreadPriority::Normal);
                std::vector<uint8_t> block(kNullBlockFrames * format_.frame_size());
                while (!stop.stop_requested()) {
                    if (pacer.due() < kNullBlockFrames) {
                        // In real time: sleeping on a replaced clock would move it.
                        std::this_thread::sleep_for(std::chrono::milliseconds(1));
                        continue;
                    }
                    render(block);
                    pacer.consume(kNullBlockFrames);
                }
            });
    }

private:
    std::jthread thread_;
};

class SystemCapture final : public SoundCapture {
public:
    bool open(const std::string& name, int rate, Deliver deliver) {
        receive_ = [deliver](std::span<uint8_t> block) {
            deliver({reinterpret_cast<const float*>(block.data()), block.size() / sizeof(float)});
        };
        SoundFormat format{rate, 1};
        if (!sdl_.open(name.c_str(), true, format, 0, receive_)) return false;
        sdl_.run();
        return true;
    }

private:
    SoundOutput::Render receive_;
    SdlAudio sdl_;
};

}  // namespace

std::unique_ptr<SoundOutput> Sound_OpenSystemOutput() {
    auto output = std::make_unique<SystemOutput>();
    return output->open() ? std::move(output) : nullptr;
}

std::unique_ptr<SoundOutput> Sound_OpenNullOutput() { return std::make_unique<NullOutput>(); }

FramePacer::FramePacer(int rate) : rate_(rate), start_(Timing_GetMicroseconds()) {}

int64_t FramePacer::due() const {
    return (Timing_GetMicroseconds() - start_) * rate_ / kMicrosecondsPerSecond - consumed_;
}

std::vector<std::string> Sound_CaptureDeviceNames() {
    const SdlAudio sdl;
    const int count = sdl.initialised() ? SDL_GetNumAudioDevices(SDL_TRUE) : 0;
    std::vector<std::string> names;
    for (int index = 0; index < count; ++index)
        if (const char* name = SDL_GetAudioDeviceName(index, SDL_TRUE)) names.emplace_back(name);
    return names;
}

std::unique_ptr<SoundCapture> Sound_OpenCapture(const std::string& name, int rate,
                                                SoundCapture::Deliver deliver) {
    auto capture = std::make_unique<SystemCapture>();
    return capture->open(name, rate, std::move(deliver)) ? std::move(capture) : nullptr;
}

}  // namespace skl
