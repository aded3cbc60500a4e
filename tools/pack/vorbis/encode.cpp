#include "tools/pack/vorbis/encode.h"

#include <vorbis/vorbisenc.h>

#include <algorithm>

namespace pack {
namespace {

constexpr int kStreamSerial = 1;  // usually random, which would make every build differ
constexpr size_t kFramesPerWrite = 1024;

class Encoder {
public:
    Encoder(int channels, int rate, float quality) {
        vorbis_info_init(&info_);
        if (channels < 1 || vorbis_encode_init_vbr(&info_, channels, rate, quality) != 0) {
            vorbis_info_clear(&info_);
            throw std::runtime_error("cannot encode this channel count, rate and quality as Vorbis");
        }
        vorbis_analysis_init(&dsp_, &info_);
        vorbis_block_init(&dsp_, &block_);
        ogg_stream_init(&stream_, kStreamSerial);
        write_headers();
    }

    ~Encoder() {
        ogg_stream_clear(&stream_);
        vorbis_block_clear(&block_);
        vorbis_dsp_clear(&dsp_);
        vorbis_info_clear(&info_);
    }

    Encoder(const Encoder&) = delete;
    Encoder& operator=(const Encoder&) = delete;

    void write(const float* interleaved, size_t frames) {
        float** planes = vorbis_analysis_buffer(&dsp_, static_cast<int>(frames));
        for (size_t frame = 0; frame < frames; ++frame)
            for (int channel = 0; channel < info_.channels; ++channel)
                planes[channel][frame] = *interleaved++;
        encode(frames);
    }

    skl::Bytes finish() {
        encode(0);
        write_pages(ogg_stream_flush);
        return out_.take();
    }

private:
    void write_headers() {
        vorbis_comment comment;
        vorbis_comment_init(&comment);
        ogg_packet headers[3];
        vorbis_analysis_headerout(&dsp_, &comment, &headers[0], &headers[1], &headers[2]);
        for (ogg_packet& header : headers) ogg_stream_packetin(&stream_, &header);
        vorbis_comment_clear(&comment);
        write_pages(ogg_stream_flush);  // the audio must start on a page of its own
    }

    // No frames mark the end of the stream.
    void encode(size_t frames) {
        vorbis_analysis_wrote(&dsp_, static_cast<int>(frames));
        while (vorbis_analysis_blockout(&dsp_, &block_) == 1) {
            vorbis_analysis(&block_, nullptr);
            vorbis_bitrate_addblock(&block_);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&dsp_, &packet);)
                ogg_stream_packetin(&stream_, &packet);
            write_pages(ogg_stream_pageout);
        }
    }

    void write_pages(int (*next_page)(ogg_stream_state*, ogg_page*)) {
        for (ogg_page page; next_page(&stream_, &page);) {
            out_.bytes({page.header, static_cast<size_t>(page.header_len)});
            out_.bytes({page.body, static_cast<size_t>(page.body_len)});
        }
    }

    vorbis_info info_;
    vorbis_dsp_state dsp_;
    vorbis_block block_;
    ogg_stream_state stream_;
    skl::ByteWriter out_;
};

}  // namespace

skl::Bytes encode_vorbis(std::span<const float> interleaved, int channels, int rate, float quality) {
    Encoder encoder(channels, rate, quality);
    const size_t frames = interleaved.size() / channels;
    for (size_t frame = 0; frame < frames; frame += kFramesPerWrite)
        encoder.write(&interleaved[frame * channels], std::min(kFramesPerWrite, frames - frame));
    return encoder.finish();
}

}  // namespace pack
