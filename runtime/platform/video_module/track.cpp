#include "runtime/platform/video_module/track.h"

#include <algorithm>
#include <span>

namespace skl {
namespace {

// No playlists and the like, which would open whatever they name.
constexpr const char* kContainers = "mov,matroska,avi,asf,ogg,flv,mpeg,mpegts";
constexpr AVRational kMicroseconds = {1, AV_TIME_BASE};
// A sound decoder is right only some frames after a seek.
constexpr int64_t kSoundRunUp = 200'000;

// No file is this long, and sums of such times do not overflow.
int64_t sane_time(int64_t microseconds) {
    constexpr int64_t kLongest = int64_t{1} << 44;
    return std::clamp(microseconds, -kLongest, kLongest);
}

}  // namespace

bool Track::open_file(const char* path) {
    AVDictionary* options = nullptr;
    av_dict_set(&options, "protocol_whitelist", "file", 0);
    av_dict_set(&options, "format_whitelist", kContainers, 0);
    AVFormatContext* file = nullptr;
    avformat_open_input(&file, (std::string("file:") + path).c_str(), nullptr, &options);
    av_dict_free(&options);
    file_.reset(file);
    return file && avformat_find_stream_info(file, nullptr) >= 0;
}

Track::Opened Track::open(const char* path, AVMediaType type) {
    if (!packet_ || !frame_ || !open_file(path)) return Opened::Failed;
    const AVCodec* decoder = nullptr;
    const int index = av_find_best_stream(file_.get(), type, -1, -1, &decoder, 0);
    if (index < 0) return index == AVERROR_STREAM_NOT_FOUND ? Opened::NoSuchStream : Opened::Failed;
    stream_ = file_->streams[index];
    for (AVStream* other : std::span(file_->streams, file_->nb_streams)) {
        if (other != stream_) other->discard = AVDISCARD_ALL;
    }

    codec_.reset(avcodec_alloc_context3(decoder));
    if (!codec_ || avcodec_parameters_to_context(codec_.get(), stream_->codecpar) < 0) return Opened::Failed;
    codec_->thread_count = 1;
    codec_->pkt_timebase = stream_->time_base;
    return avcodec_open2(codec_.get(), decoder, nullptr) < 0 ? Opened::Failed : Opened::Yes;
}

int64_t Track::file_start() const {
    return file_->start_time == AV_NOPTS_VALUE ? 0 : sane_time(file_->start_time);
}

int Track::seek(int64_t time) {
    if (!is_open()) return 0;
    if (codec_->codec_type == AVMEDIA_TYPE_AUDIO) time = std::max<int64_t>(time - kSoundRunUp, 0);
    const int error = av_seek_frame(file_.get(), -1, file_start() + time, AVSEEK_FLAG_BACKWARD);
    if (error < 0) return error;
    avcodec_flush_buffers(codec_.get());
    last_end_ = time;
    return 0;
}

int Track::feed_decoder() {
    do {
        av_packet_unref(packet_.get());
        const int error = av_read_frame(file_.get(), packet_.get());
        if (error == AVERROR_EOF) return avcodec_send_packet(codec_.get(), nullptr);
        if (error < 0) return error;
    } while (packet_->stream_index != stream_->index || packet_->size == 0);
    return avcodec_send_packet(codec_.get(), packet_.get());
}

int64_t Track::frame_duration() const {
    if (frame_->sample_rate > 0) return av_rescale(frame_->nb_samples, AV_TIME_BASE, frame_->sample_rate);
    const AVRational rate = av_guess_frame_rate(file_.get(), stream_, frame_.get());
    return rate.num > 0 && rate.den > 0 ? av_rescale(AV_TIME_BASE, rate.den, rate.num) : 0;
}

std::optional<TimeSpan> Track::next() {
    if (!is_open() || failed_) return {};
    int error = avcodec_receive_frame(codec_.get(), frame_.get());
    while (error == AVERROR(EAGAIN)) {
        error = feed_decoder();
        if (error < 0) break;
        error = avcodec_receive_frame(codec_.get(), frame_.get());
    }
    if (error < 0) {
        failed_ = error != AVERROR_EOF;
        return {};
    }

    const int64_t stamp = frame_->best_effort_timestamp;
    const int64_t start =
        stamp == AV_NOPTS_VALUE
            ? last_end_
            : sane_time(av_rescale_q(stamp, stream_->time_base, kMicroseconds)) - file_start();
    last_end_ = sane_time(start + frame_duration());
    return TimeSpan{start, last_end_};
}

}  // namespace skl
