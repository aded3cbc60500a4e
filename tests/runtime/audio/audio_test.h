// The audio system alone, on an output that mixes only when the test asks.
#pragma once

#include <map>

#include "runtime/audio/audio.h"
#include "runtime/platform/clock.h"
#include "tests/support/core_test.h"
#include "tools/pack/writer/sounds.h"

namespace skl::test {

inline constexpr int kRate = 48000;
inline constexpr int kTickFrames = kRate / 50;
inline constexpr float kCentre = 0.70710678f;  // what each speaker gets of a plain sound

// The two channels of the output.
struct Stereo {
    std::vector<float> left;
    std::vector<float> right;
};

// An event's number under "event", and its map's values as text.
using AsyncRecord = std::map<std::string, std::string>;

pack::Sound wav_sound(const std::vector<int16_t>& samples, int channels = 1, int rate = kRate);
// At half of full scale.
pack::Sound steady_sound(int frames = kRate);
// Sample i is i / 32768.
pack::Sound counting_sound(int frames);
// "mono" lasts half a second and "stereo" two seconds.
Bytes test_stream(const std::string& name);
pack::Sound ogg_sound(const std::string& name, pack::SoundKind kind = pack::SoundKind::Compressed);

class AudioTest : public CoreTest {
public:
    AudioTest();
    ~AudioTest() override;

    void start(const std::vector<pack::Sound>& sounds, const std::vector<std::string>& groups = {});
    void start_image(Bytes image);

    Stereo mix(int frames);
    // Game frames of 20 ms: each mixes that much, if the output is offline, and then ticks.
    void run(int ticks);
    std::vector<AsyncRecord> take_events();

    ManualClock clock;
    TempFolder bundle;

private:
    Bytes image_;
};

AsyncRecord ended(int instance, int sound, bool was_stopped);

}  // namespace skl::test
