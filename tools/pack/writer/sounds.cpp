#include "tools/pack/writer/sounds.h"

namespace pack {
namespace {

// A sound's entry has the sound's own index, in whichever file holds it.
void write_sound_data(ImageWriter& out, const std::vector<Sound>& sounds, int group) {
    out.chunk("AUDO", [&] {
        out.list_of(sounds, [&](const Sound& sound) {
            if (sound.group != group || sound.data.empty()) return;
            out.u32(sound.data.size());
            out.bytes(sound.data);
            out.align(4);
        });
    });
}

}  // namespace

void write_sounds(ImageWriter& out, const std::vector<Sound>& sounds,
                  const std::vector<std::string>& groups) {
    out.chunk("SOND", [&] {
        out.list(sounds.size(), [&](size_t index) {
            const Sound& sound = sounds[index];
            if (sound.name.empty()) return;
            out.text(sound.name);
            out.i32(static_cast<int>(sound.kind));
            out.u32(0);
            out.text(sound.file.empty() ? sound.name : sound.file);
            out.u32(0);
            out.f32(sound.volume);
            out.u32(0);
            out.i32(sound.group);
            out.u32(index);
        });
    });
    if (!groups.empty())
        out.chunk("AGRP", [&] { out.list_of(groups, [&](const std::string& name) { out.text(name); }); });
    write_sound_data(out, sounds, 0);
}

skl::Bytes audio_group_file(const std::vector<Sound>& sounds, int group) {
    ImageWriter out;
    write_sound_data(out, sounds, group);
    return out.finish();
}

skl::Bytes wav_image(std::span<const int16_t> interleaved, int channels, int rate) {
    constexpr uint32_t kHeadersAfterRiffSize = 36;
    constexpr uint32_t kFormatSize = 16;
    constexpr uint16_t kPcm = 1;
    const int frame_size = channels * static_cast<int>(sizeof(int16_t));

    skl::ByteWriter out;
    out.bytes(skl::as_bytes("RIFF"));
    out.u32(kHeadersAfterRiffSize + interleaved.size_bytes());
    out.bytes(skl::as_bytes("WAVEfmt "));
    out.u32(kFormatSize);
    out.u16(kPcm);
    out.u16(channels);
    out.u32(rate);
    out.u32(rate * frame_size);
    out.u16(frame_size);
    out.u16(8 * sizeof(int16_t));
    out.bytes(skl::as_bytes("data"));
    out.u32(interleaved.size_bytes());
    out.bytes({reinterpret_cast<const uint8_t*>(interleaved.data()), interleaved.size_bytes()});
    return out.take();
}

}  // namespace pack
