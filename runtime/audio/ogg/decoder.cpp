// The only user of Tremor.
#include "runtime/audio/ogg/decoder.h"

#include <tremor/ivorbisfile.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>

#include "runtime/audio/al/al.h"
#include "runtime/audio/ogg/header_guard.h"
#include "runtime/core/reports/console.h"

namespace skl {
namespace {

constexpr int kNoSuchFile = -1000;

// What the decoder reads: a file or an image, once its headers have been checked.
struct Input {
    std::unique_ptr<std::FILE, int (*)(std::FILE*)> file{nullptr, std::fclose};
    ByteView image;  // when there is no file
    size_t position = 0;
    std::shared_ptr<const void> image_owner;
    OggHeaderGuard guard{};

    size_t read(std::span<uint8_t> out) {
        const size_t count = file ? std::fread(out.data(), 1, out.size(), file.get()) : read_image(out);
        if (guard.Admit(out.first(count))) return count;
        errno = EIO;  // otherwise it would be the end of the file
        return 0;
    }

    size_t read_image(std::span<uint8_t> out) {
        const size_t count = std::min(out.size(), image.size() - position);
        std::copy_n(image.begin() + position, count, out.begin());
        position += count;
        return count;
    }

    int seek(int64_t offset, int origin) {
        guard.Restart();
        if (file) return std::fseek(file.get(), offset, origin);
        const size_t base = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? position : image.size();
        position = std::min(base + offset, image.size());
        return position == base + offset ? 0 : -1;
    }

    long tell() const { return file ? std::ftell(file.get()) : static_cast<long>(position); }
};

constexpr ov_callbacks kInputCalls{
    [](void* out, size_t item_size, size_t items, void* input) {
        return static_cast<Input*>(input)->read({static_cast<uint8_t*>(out), item_size * items});
    },
    [](void* input, ogg_int64_t offset, int origin) {
        return static_cast<Input*>(input)->seek(offset, origin);
    },
    nullptr,
    [](void* input) { return static_cast<Input*>(input)->tell(); },
};

// Reads until the samples are as long as expected, or the data ends.
void read_all(OggDecoder& decoder, Bytes& samples, size_t expected) {
    // In pieces, because the expected size is only what the file claims.
    constexpr size_t kPiece = 16384;
    for (int count = 1; count > 0 && samples.size() < expected;) {
        uint8_t piece[kPiece];
        count = decoder.Read({piece, std::min(kPiece, expected - samples.size())});
        if (count < 0) g_ReleaseConsole.Output("ov_read error: %d\n", count);
        samples.insert(samples.end(), piece, piece + std::max(count, 0));
    }
    samples.shrink_to_fit();
}

// Goes to a place a little before the frame, and decodes the rest of the way. The decoder's own search may
// read a page that it no longer holds.
int seek_to_frame(OggVorbis_File& vorbis, int64_t frame) {
    constexpr int64_t kNear = 256;  // bytes; a page of silence is hardly longer, and may last for seconds
    int64_t before = 0;
    for (int64_t after = ov_raw_total(&vorbis, -1); after - before > kNear;) {
        const int64_t middle = before + (after - before) / 2;
        if (const int code = ov_raw_seek(&vorbis, middle)) return code;
        const int64_t found = ov_pcm_tell(&vorbis);
        (found >= 0 && found <= frame ? before : after) = middle;
    }
    if (const int code = ov_raw_seek(&vorbis, before)) return code;
    while (ov_pcm_tell(&vorbis) < frame) {
        char skipped[4096];
        const int64_t bytes =
            (frame - ov_pcm_tell(&vorbis)) * ov_info(&vorbis, -1)->channels * sizeof(int16_t);
        int link = 0;
        const long count = ov_read(&vorbis, skipped, std::min<int64_t>(bytes, sizeof skipped), &link);
        if (count <= 0) return static_cast<int>(count);
    }
    return 0;
}

}  // namespace

struct OggDecoder::State {
    OggVorbis_File vorbis{};
    Input input;
    bool at_end = false;
    int error = 0;  // the first one; the decoder may crash if it is used any further
};

const char* Ogg_ErrorText(int code) {
    switch (code) {
        case OV_FALSE: return "The call returned a 'false' status.";
        case OV_HOLE:
            return "There was an interruption in the data (one of: garbage between pages, loss of sync "
                   "followed "
                   "by recapture, or a corrupt page)";
        case OV_EREAD: return "A read from media returned an error.";
        case OV_EFAULT: return "Internal logic fault; indicates a bug or heap/stack corruption.";
        case OV_EIMPL: return "The bitstream makes use of a feature not implemented in this library version.";
        case OV_EINVAL: return "Invalid argument value.";
        case OV_ENOTVORBIS: return "Bitstream/page/packet is not Vorbis data.";
        case OV_EBADHEADER: return "Invalid Vorbis bitstream header.";
        case OV_EVERSION: return "Vorbis version mismatch.";
        case OV_ENOTAUDIO: return "Packet data submitted to vorbis_synthesis is not audio data.";
        case OV_EBADPACKET: return "Invalid packet submitted to vorbis_synthesis.";
        case OV_EBADLINK:
            return "Invalid stream section supplied to libvorbis/libvorbisfile, or the requested link is "
                   "corrupt.";
        case OV_ENOSEEK: return "Bitstream is not seekable.";
        default: return "Unknown return/error code.";
    }
}

OggDecoder::OggDecoder() = default;
OggDecoder::~OggDecoder() { Close(); }

int OggDecoder::Open(OggSource source) {
    Close();
    path_ = source.path;
    auto state = std::make_unique<State>();
    Input& input = state->input;
    input.image = source.image;
    input.image_owner = std::move(source.image_owner);
    if (!path_.empty()) {
        input.file.reset(std::fopen(path_.c_str(), "rb"));
        if (!input.file) return kNoSuchFile;
    }
    const int code = ov_open_callbacks(&input, &state->vorbis, nullptr, 0, kInputCalls);
    if (code != 0) return input.guard.refused() ? OV_EBADHEADER : code;

    state_ = std::move(state);
    const vorbis_info* info = ov_info(&state_->vorbis, -1);
    if (!info || info->channels < 1 || info->channels > 2 || info->rate < 1 || info->rate > INT32_MAX) {
        Close();
        return OV_EIMPL;
    }
    channels_ = info->channels;
    rate_ = static_cast<int>(info->rate);
    total_ = std::max<int64_t>(ov_pcm_total(&state_->vorbis, -1), 0);
    return 0;
}

std::string OggDecoder::DescribeFailure(int code) const {
    if (code == kNoSuchFile) return format("Could not open Ogg file %s\n", path_.c_str());
    return format("%s returned %d -> %s\n", path_.empty() ? "ov_open_callbacks" : "ov_open", code,
                  Ogg_ErrorText(code));
}

void OggDecoder::Close() {
    if (state_) ov_clear(&state_->vorbis);
    state_.reset();
}

int64_t OggDecoder::Tell() const {
    return state_->at_end ? total_ : std::clamp<int64_t>(ov_pcm_tell(&state_->vorbis), 0, total_);
}

int OggDecoder::Seek(int64_t frame) {
    if (state_->error != 0) return state_->error;
    state_->at_end = frame >= total_;
    if (!state_->at_end) state_->error = seek_to_frame(state_->vorbis, frame);
    return state_->error;
}

int OggDecoder::Read(std::span<uint8_t> out) {
    if (state_->error != 0) return state_->error;
    if (state_->at_end) return 0;
    int link = 0;
    long count =
        ov_read(&state_->vorbis, reinterpret_cast<char*>(out.data()), static_cast<int>(out.size()), &link);
    // A chained file may change its format on the way.
    if (count > 0 && ov_info(&state_->vorbis, -1)->channels != channels_) count = OV_EBADLINK;
    state_->error = static_cast<int>(std::min(count, 0L));
    return static_cast<int>(count);
}

int DecompressOgg(const OggSource& source) {
    if (source.image.empty()) return 0;
    const char* name = source.name.c_str();
    g_ReleaseConsole.Output("Decoding ogg %s ...\n", name);
    OggDecoder decoder;
    if (const int code = decoder.Open(source)) {
        g_ReleaseConsole.Output("Error %d opening ogg stream for %s\n", code, name);
        return 0;
    }
    if (decoder.total() > INT32_MAX / decoder.FrameSize()) {
        g_ReleaseConsole.Output("ERROR: failed to allocate buffer of %d bytes for sound %s\n", INT32_MAX,
                                name);
        return 0;
    }

    const int expected = static_cast<int>(decoder.total()) * decoder.FrameSize();
    const auto samples = std::make_shared<Bytes>();
    read_all(decoder, *samples, expected);
    if (std::ssize(*samples) < expected)
        g_ReleaseConsole.Output("Ogg unexpected decompressed size: %d (expected: %d)\n",
                                static_cast<int>(samples->size()), expected);

    const int buffer = al::alGenBuffer();
    al::alBufferData(buffer, al::FormatOf(decoder.channels(), sizeof(int16_t)), *samples, decoder.rate());
    al::ZVOpenAL_SetBufferOwnsData(buffer, samples);
    if (!al::Audio_ReportALError("DecompressOgg: alBufferData")) return buffer;
    al::alDeleteBuffer(buffer);
    return 0;
}

}  // namespace skl
