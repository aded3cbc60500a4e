// Renders a `sound`: its tones, and its tracks of note patterns.
#pragma once

#include "tools/pack/sound/synth.h"
#include "tools/pack/source/content.h"

namespace pack {

// Whether it has tracks, and so is streamed.
bool is_tune(const Node& sound);

// Interleaved, between -1 and 1.
Samples render_sound(const Content& content, const Node& sound, int channels);

// Everything that the rendering depends on, as text.
std::string sound_recipe(const Content& content, const Node& sound);

}  // namespace pack
