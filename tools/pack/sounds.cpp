#include "tools/pack/sounds.h"

#include "runtime/base/digest.h"
#include "runtime/base/numeric.h"
#include "tools/pack/parallel.h"
#include "tools/pack/sound/score.h"
#include "tools/pack/vorbis/encode.h"

namespace pack {
namespace {

constexpr int kMusicChannels = 2;
constexpr float kMusicQuality = 0.3f;

void build_music(const Content& content, const Node& node, const std::filesystem::path& file,
                 const std::filesystem::path& cache) {
    const std::string recipe = SYNTHESISER_VERSION "\n" + sound_recipe(content, node);
    const std::filesystem::path stream =
        cache / (file.stem().string() + "-" + skl::MD5_Text(skl::as_bytes(recipe)) + ".ogg");
    if (!exists(stream)) {
        const Samples samples = render_sound(content, node, kMusicChannels);
        write_file(stream, skl::as_text(encode_vorbis(samples, kMusicChannels, kSampleRate, kMusicQuality)));
    }
    write_file(file, read_file(stream));
}

}  // namespace

skl::Bytes sound_as_wav(const Content& content, const Node& sound, int channels) {
    std::vector<int16_t> pcm;
    for (const float sample : render_sound(content, sound, channels))
        pcm.push_back(skl::to_int<int16_t>(sample * INT16_MAX));
    return wav_image(pcm, channels, kSampleRate);
}

std::vector<Sound> build_sounds(const Content& content, const std::filesystem::path& output,
                                const std::filesystem::path& cache) {
    std::vector<Sound> sounds(content.sound_table.size());
    in_parallel(content.sounds.all().size(), [&](size_t i) {
        const auto& [name, node] = content.sounds.all()[i];
        const int index = content.sound_table.index_of(name, *node);
        if (is_tune(*node)) {
            sounds[index] = {name, SoundKind::Streamed, {}, name + ".ogg"};
            build_music(content, *node, output / sounds[index].file, cache);
        } else {
            sounds[index] = {name, SoundKind::Wav, sound_as_wav(content, *node, 1)};
        }
    });
    return sounds;
}

}  // namespace pack
