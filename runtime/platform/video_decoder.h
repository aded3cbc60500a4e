// Decodes a video file. The decoder is a module of its own (video_module/), which is loaded when the first
// file is opened: its libraries would cost every start a tenth of a second and tens of megabytes.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace skl {

// Times are in microseconds from the start of the file.
struct VideoInfo {
    int width = 0, height = 0;  // 0 for a file that has only sound
    bool is_h264 = false;
    bool has_sound = false;
    bool can_seek = false;
    int64_t duration = 0;
};

struct TimeSpan {
    int64_t start = 0, end = 0;
};

// Pictures and sound are read apart, each at its own pace. For one thread at a time.
class VideoDecoder {
public:
    static constexpr int kSoundChannels = 2;

    virtual ~VideoDecoder() = default;
    virtual const VideoInfo& info() const = 0;

    // To this time or to one before it. Gives 0, or the library's error code.
    virtual int seek(int64_t time) = 0;

    // These give nothing at the end of the file and after a failure.
    virtual std::optional<TimeSpan> next_picture() = 0;
    // Interleaved frames at the rate that the file was opened with.
    virtual std::optional<TimeSpan> next_sound(std::vector<float>& samples) = 0;
    virtual bool failed() const = 0;

    // Writes the last picture as RGBA, into info().height rows of `row_bytes` each.
    virtual void convert_picture(uint8_t* rows, int row_bytes) = 0;
};

// Beside the executable.
std::string VideoDecoder_DefaultModule();

// Takes the full path of a local file. Null for one that cannot be played; if the module is to blame, with
// the reason.
std::shared_ptr<VideoDecoder> VideoDecoder_Open(const std::string& module, const std::string& path,
                                                int sound_rate, std::string& module_error);

}  // namespace skl

// The one function of the module. The caller owns the result.
extern "C" skl::VideoDecoder* skelvane_open_video(const char* path, int sound_rate);
