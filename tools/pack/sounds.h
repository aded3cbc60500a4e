// The sounds of the content. Effects go into the data file as WAV; music becomes Ogg files beside it.
#pragma once

#include "tools/pack/source/content.h"
#include "tools/pack/writer/sounds.h"

namespace pack {

struct MusicCache {
    std::filesystem::path folder;
    std::string packer_version;  // changes when the synthesiser may have
};

// A tune is rendered and encoded only when the cache has no stream for its recipe.
std::vector<Sound> build_sounds(const Content& content, const std::filesystem::path& output,
                                const MusicCache& cache);

// A WAV image, for listening to one sound.
skl::Bytes sound_as_wav(const Content& content, const Node& sound, int channels);

}  // namespace pack
