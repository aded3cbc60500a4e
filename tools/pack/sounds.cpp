#include "tools/pack/sounds.h"

#include <future>

#include "runtime/base/numeric.h"
#include "tools/pack/sound/score.h"
#include "tools/pack/vorbis/encode.h"

namespace pack {
namespace {

constexpr int kMusicChannels = 2;
constexpr float kMusicQuality = 0.3f;

void build_music(const Content& content, const Node& node, const std::filesystem::path& file,
                 const MusicCache& cache) {
    const std::string recipe = cache.packer_version + "\n" + sound_recipe(content, node);
    const std::filesystem::path stream = cache.folder / file.filename();
    const std::filesystem::path made_from = stream.string() + ".recipe";
    if (!exists(stream) || !exists(made_from) || read_file(made_from) != recipe) {
        const Samples samples = render_sound(content, node, kMusicChannels);
        write_file(stream, skl::as_text(encode_vorbis(samples, kMusicChannels, kSampleRate, kMusicQuality)));
        write_file(made_from, recipe);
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
                                const MusicCache& cache) {
    std::vector<Sound> sounds(content.sound_table.size());
    std::vector<std::future<void>> tunes;
    for (const auto& [name, node] : content.sounds.all()) {
        const int index = content.sound_table.index_of(name, Statement(*node));
        if (!Statement(*content.sound_table.rows().at(index).node).flag("music")) {
            sounds[index] = {name, SoundKind::Wav, sound_as_wav(content, *node, 1)};
            continue;
        }
        sounds[index] = {name, SoundKind::Streamed, {}, name + ".ogg"};
        tunes.push_back(std::async(std::launch::async, build_music, std::cref(content), std::cref(*node),
                                   output / sounds[index].file, cache));
    }
    for (std::future<void>& tune : tunes) tune.get();
    return sounds;
}

}  // namespace pack
