// The sounds of the content. Effects go into the data file as WAV; music becomes Ogg files beside it.
#pragma once

#include "tools/pack/source/content.h"
#include "tools/pack/writer/sounds.h"

namespace pack {

// A tune is rendered and encoded only when the folder `cache` has no stream for its recipe. Any number of
// packers, also of different versions, may share that folder.
std::vector<Sound> build_sounds(const Content& content, const std::filesystem::path& output,
                                const std::filesystem::path& cache);

// A WAV image, for listening to one sound.
skl::Bytes sound_as_wav(const Content& content, const Node& sound, int channels);

}  // namespace pack
