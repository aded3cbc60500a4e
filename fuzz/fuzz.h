// What the fuzz targets share.
#pragma once

#include <fstream>

#include "runtime/platform/process.h"
#include "tests/support/sample_game.h"

namespace fuzz {

// The one engine of the process.
inline skl::test::Standalone<>& engine() {
    static auto& instance = *new skl::test::Standalone<>;
    return instance;
}

inline void write_seed(const std::string& name, std::string_view contents) {
    if (const auto folder = skl::Support_GetEnv("SEEDS"))
        std::ofstream(*folder + "/" + name, std::ios::binary) << contents;
}

// Each target defines these two. A script error is a proper answer to bad input.
void prepare();
void try_input(skl::ByteView input);

}  // namespace fuzz
