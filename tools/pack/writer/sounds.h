// Writes the chunks SOND, AGRP and AUDO, the files of audio groups, and WAV images to put in them.
#pragma once

#include <span>
#include <string>
#include <vector>

#include "tools/pack/writer/image_writer.h"

namespace pack {

enum class SoundKind {
    Streamed = 100,      // an Ogg file beside the data file, read while it plays
    Wav = 101,           // a WAV image
    Compressed = 102,    // an Ogg image, decoded while it plays
    Decompressed = 103,  // an Ogg image, decoded when it is loaded
};

struct Sound {
    std::string name{};  // the empty name leaves a hole in the table
    SoundKind kind = SoundKind::Wav;
    skl::Bytes data{};   // none for a streamed sound
    std::string file{};  // of a streamed sound; the others default to their name
    float volume = 1;
    int group = 0;
};

// Writes all three chunks; AGRP only when there are groups. Only the data of group 0 goes into the data file.
void write_sounds(ImageWriter& out, const std::vector<Sound>& sounds,
                  const std::vector<std::string>& groups = {});

// The contents of "audiogroup<group>.dat".
skl::Bytes audio_group_file(const std::vector<Sound>& sounds, int group);

skl::Bytes wav_image(std::span<const int16_t> interleaved, int channels, int rate);

}  // namespace pack
