// The video decoder: turns what the two tracks decode into RGBA and into stereo at the mixer's rate.
#include "runtime/platform/video_module/track.h"

extern "C" {
#include <libavutil/imgutils.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>

namespace skl {
namespace {

constexpr int kPixelBytes = 4;

class Decoder final : public VideoDecoder {
public:
    explicit Decoder(int sound_rate) : sound_rate_(sound_rate) {}
    ~Decoder() override { sws_freeContext(scaler_); }

    bool open(const char* path) {
        if (pictures_.open(path, AVMEDIA_TYPE_VIDEO) == Track::Opened::Failed ||
            sound_.open(path, AVMEDIA_TYPE_AUDIO) == Track::Opened::Failed) {
            return false;
        }
        const AVFormatContext& file = pictures_.file();
        info_.duration = std::max<int64_t>(file.duration, 0);
        info_.can_seek = file.pb->seekable & AVIO_SEEKABLE_NORMAL;
        info_.has_sound = sound_.is_open();
        return pictures_.is_open() ? prepare_pictures() : info_.has_sound;
    }

    const VideoInfo& info() const override { return info_; }
    bool failed() const override { return failed_ || pictures_.failed() || sound_.failed(); }

    int seek(int64_t time) override {
        resampler_.reset();
        const int error = pictures_.seek(time);
        return error ? error : sound_.seek(time);
    }

    std::optional<TimeSpan> next_picture() override { return pictures_.next(); }

    // By BT.601, which is the scaler's default. It may write past a row, so it gets a frame of its own.
    void convert_picture(uint8_t* rows, int row_bytes) override {
        const AVFrame& from = pictures_.frame();
        scaler_ = sws_getCachedContext(
            scaler_, from.width, from.height, static_cast<AVPixelFormat>(from.format), info_.width,
            info_.height, AV_PIX_FMT_RGBA, SWS_BILINEAR | SWS_ACCURATE_RND, nullptr, nullptr, nullptr);
        if (!scaler_ ||
            sws_scale(scaler_, from.data, from.linesize, 0, from.height, rgba_->data, rgba_->linesize) < 0) {
            failed_ = true;
            return;
        }
        av_image_copy_plane(rows, row_bytes, rgba_->data[0], rgba_->linesize[0], info_.width * kPixelBytes,
                            info_.height);
    }

    std::optional<TimeSpan> next_sound(std::vector<float>& samples) override {
        const std::optional<TimeSpan> span = sound_.next();
        if (!span || resample(samples)) return span;
        failed_ = true;
        return {};
    }

private:
    bool prepare_pictures() {
        if (!rgba_) return false;
        info_.is_h264 = pictures_.codec().codec_id == AV_CODEC_ID_H264;
        rgba_->width = info_.width = pictures_.codec().width;
        rgba_->height = info_.height = pictures_.codec().height;
        rgba_->format = AV_PIX_FMT_RGBA;
        return av_frame_get_buffer(rgba_.get(), 0) >= 0;
    }

    // The resampler sets itself up by the frames that it is given.
    bool resample(std::vector<float>& samples) {
        const OwnedFrame stereo(av_frame_alloc());
        const OwnedFrame from(av_frame_clone(&sound_.frame()));
        if (!resampler_) resampler_.reset(swr_alloc());
        if (!stereo || !from || !resampler_) return false;
        if (from->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
            av_channel_layout_default(&from->ch_layout, from->ch_layout.nb_channels);
        av_channel_layout_default(&stereo->ch_layout, kSoundChannels);
        stereo->format = AV_SAMPLE_FMT_FLT;
        stereo->sample_rate = sound_rate_;

        int error = swr_convert_frame(resampler_.get(), stereo.get(), from.get());
        if (error == AVERROR_INPUT_CHANGED) {
            swr_close(resampler_.get());
            error = swr_convert_frame(resampler_.get(), stereo.get(), from.get());
        }
        if (error < 0) return false;
        const auto* first = reinterpret_cast<const float*>(stereo->data[0]);
        samples.assign(first, first + stereo->nb_samples * kSoundChannels);
        return true;
    }

    int sound_rate_;
    VideoInfo info_;
    Track pictures_, sound_;
    SwsContext* scaler_ = nullptr;
    OwnedFrame rgba_{av_frame_alloc()};
    AvOwned<SwrContext, swr_free> resampler_;
    bool failed_ = false;
};

}  // namespace
}  // namespace skl

skl::VideoDecoder* skelvane_open_video(const char* path, int sound_rate) {
    av_log_set_level(AV_LOG_QUIET);
    auto decoder = std::make_unique<skl::Decoder>(sound_rate);
    return decoder->open(path) ? decoder.release() : nullptr;
}
