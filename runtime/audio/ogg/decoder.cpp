// The only user of Tremor.
#include "runtime/audio/ogg/decoder.h"

#include <tremor/ivorbisfile.h>

#include <algorithm>
#include <cstdio>

#include "runtime/audio/al/al.h"
#include "runtime/core/reports/console.h"

namespace skl {
namespace {

constexpr int kNoSuchFile = -1000;

struct MemoryFile {
    ByteView bytes;
    size_t position = 0;

    static size_t read(void* out, size_t item_size, size_t items, void* self) {
        auto& file = *static_cast<MemoryFile*>(self);
        const size_t count = std::min(item_size * items, file.bytes.size() - file.position);
        std::copy_n(file.bytes.begin() + file.position, count, static_cast<uint8_t*>(out));
        file.position += count;
        return count;
    }

    static int seek(void* self, ogg_int64_t offset, int origin) {
        auto& file = *static_cast<MemoryFile*>(self);
        const size_t base = origin == SEEK_SET ? 0 : origin == SEEK_CUR ? file.position : file.bytes.size();
        const size_t wanted = base + offset;
        file.position = std::min(wanted, file.bytes.size());
        return wanted == file.position ? 0 : -1;
    }

    static int close(void*) { return 0; }
    static long tell(void* self) { return static_cast<long>(static_cast<MemoryFile*>(self)->position); }
};

int open_file(const std::string& path, OggVorbis_File& vorbis) {
    FILE* file = std::fopen(path.c_str(), "rb");
    if (!file) return kNoSuchFile;
    const int code = ov_open(file, &vorbis, nullptr, 0);
    if (code != 0) std::fclose(file);
    return code;
}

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

}  // namespace

struct OggDecoder::State {
    OggVorbis_File vorbis{};
    MemoryFile memory;
    std::shared_ptr<const void> image_owner;
    bool at_end = false;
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
    state->memory = {source.image};
    state->image_owner = std::move(source.image_owner);
    constexpr ov_callbacks kMemory{MemoryFile::read, MemoryFile::seek, MemoryFile::close, MemoryFile::tell};
    const int code = path_.empty() ? ov_open_callbacks(&state->memory, &state->vorbis, nullptr, 0, kMemory)
                                   : open_file(path_, state->vorbis);
    if (code != 0) return code;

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
    state_->at_end = frame >= total_;
    return state_->at_end ? 0 : ov_pcm_seek(&state_->vorbis, frame);
}

int OggDecoder::Read(std::span<uint8_t> out) {
    if (state_->at_end) return 0;
    int link = 0;
    const long count =
        ov_read(&state_->vorbis, reinterpret_cast<char*>(out.data()), static_cast<int>(out.size()), &link);
    // A chained file may change its format on the way.
    if (count > 0 && ov_info(&state_->vorbis, -1)->channels != channels_) return OV_EBADLINK;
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
