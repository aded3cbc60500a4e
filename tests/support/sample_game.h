// Valid inputs for the tests and fuzzers that damage them.
#pragma once

#include <string>

#include "tests/support/engine_test.h"
#include "tools/pack/writer/vector_art.h"

namespace skl::test {

// A data file with something of every kind in it.
pack::GameFile sample_game();

// Two frames of 16 x 16 pixels, with every kind of fill, a line, fringes, a clip layer and a mask.
pack::VectorArt sample_vector_art();

// A saved game whose length and checksum match its contents again, so that the damage reaches the readers.
std::string resealed(std::string saved_game);

// Loads that into the running engine and plays two frames; false when it was refused. A game that ends over
// it is started again.
bool play_saved_game(EngineTest& engine, const std::string& saved_game);

}  // namespace skl::test
