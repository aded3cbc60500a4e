#include "tests/runtime/video/clip.h"

#include <cmath>
#include <cstring>
#include <stdexcept>

#include "runtime/platform/video_module/track.h"

namespace skl::test {
namespace {

constexpr int kSeconds = 3;
constexpr int kPicturesPerSecond = 10;
constexpr uint8_t kYuvOfSecond[kSeconds][3] = {{81, 90, 240}, {145, 54, 34}, {41, 240, 110}};
constexpr uint8_t kYuvWhite[3] = {235, 128, 128};

void check(int result) {
    if (result < 0) throw std::runtime_error("the clip cannot be encoded");
}

class Encoder {
public:
    Encoder(AVFormatContext* file, const char* name, int rate)
        : file_(file), codec_(avcodec_alloc_context3(avcodec_find_encoder_by_name(name))) {
        check(codec_->codec ? 0 : -1);
        codec_->time_base = {1, rate};
        codec_->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        if (codec_->codec_type == AVMEDIA_TYPE_VIDEO) {
            frame_->width = codec_->width = kClipWidth;
            frame_->height = codec_->height = kClipHeight;
            frame_->format = codec_->pix_fmt = AV_PIX_FMT_YUV420P;
            codec_->gop_size = 7;  // so that seeks land between key frames
            codec_->bit_rate = 1'000'000;
            codec_->qmin = codec_->qmax = 4;
        } else {
            codec_->sample_rate = rate;
            frame_->format = codec_->sample_fmt =
                codec_->codec->id == AV_CODEC_ID_AAC ? AV_SAMPLE_FMT_FLTP : AV_SAMPLE_FMT_FLT;
            for (AVChannelLayout* layout : {&codec_->ch_layout, &frame_->ch_layout})
                av_channel_layout_default(layout, 1);
        }
        check(avcodec_open2(codec_.get(), nullptr, nullptr));
        frame_->nb_samples = codec_->frame_size;
        check(av_frame_get_buffer(frame_.get(), 0));
        stream_ = avformat_new_stream(file, nullptr);
        stream_->time_base = codec_->time_base;
        stream_->avg_frame_rate = {frame_->width ? rate : 0, 1};
        check(avcodec_parameters_from_context(stream_->codecpar, codec_.get()));
    }

    void encode(void (*fill)(AVFrame& frame, int rate)) {
        const int rate = codec_->time_base.den;
        const int step = std::max(frame_->nb_samples, 1);
        for (frame_->pts = 0; frame_->pts + step <= kSeconds * rate; frame_->pts += step) {
            check(av_frame_make_writable(frame_.get()));
            fill(*frame_, rate);
            send(frame_.get(), step);
        }
        send(nullptr, step);
    }

private:
    void send(const AVFrame* frame, int duration) {
        check(avcodec_send_frame(codec_.get(), frame));
        const AvOwned<AVPacket, av_packet_free> packet(av_packet_alloc());
        while (avcodec_receive_packet(codec_.get(), packet.get()) == 0) {
            packet->duration = duration;
            packet->stream_index = stream_->index;
            av_packet_rescale_ts(packet.get(), codec_->time_base, stream_->time_base);
            check(av_interleaved_write_frame(file_, packet.get()));
        }
    }

    AVFormatContext* file_;
    AvOwned<AVCodecContext, avcodec_free_context> codec_;
    OwnedFrame frame_{av_frame_alloc()};
    AVStream* stream_;
};

void fill_picture(AVFrame& frame, int rate) {
    for (int plane = 0; plane < 3; ++plane) {
        const int rows = plane == 0 ? frame.height : frame.height / 2;
        for (int row = 0; row < rows; ++row) {
            const uint8_t* colour = row < rows / 2 ? kYuvOfSecond[frame.pts / rate] : kYuvWhite;
            std::memset(frame.data[plane] + row * frame.linesize[plane], colour[plane],
                        frame.linesize[plane]);
        }
    }
}

void fill_sound(AVFrame& frame, int rate) {
    auto* samples = reinterpret_cast<float*>(frame.data[0]);
    for (int i = 0; i < frame.nb_samples; ++i) {
        const double time = 1.0 * (frame.pts + i) / rate;
        samples[i] = time >= 1 && time < 2 ? 0.5 * std::sin(time * 440 * 2 * M_PI) : 0;
    }
}

}  // namespace

void write_clip(const std::string& path, const ClipFormat& format) {
    av_log_set_level(AV_LOG_QUIET);
    AVFormatContext* file = nullptr;
    check(avformat_alloc_output_context2(&file, nullptr, nullptr, path.c_str()));
    Encoder pictures(file, format.picture_encoder, kPicturesPerSecond);
    Encoder sound(file, format.sound_encoder, format.sound_rate);
    check(avio_open(&file->pb, path.c_str(), AVIO_FLAG_WRITE));
    check(avformat_write_header(file, nullptr));
    pictures.encode(fill_picture);
    sound.encode(fill_sound);
    check(av_write_trailer(file));
    avio_closep(&file->pb);
    avformat_free_context(file);
}

}  // namespace skl::test
