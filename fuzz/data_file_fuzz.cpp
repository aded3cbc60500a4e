// Starts the engine on the input, and runs some frames of it.
#include <cstring>
#include <random>

#include "fuzz/fuzz.h"

// An inserted byte would break every offset behind it, so only whole words are replaced: by a boundary value,
// by a near one, by another word of the file or by noise.
extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t, unsigned seed) {
    constexpr uint32_t kBoundaries[] = {0,          1,          2,          0xFF,       0xFFFF,    0x10000,
                                        0x10000000, 0x7F800000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF};
    const size_t words = size / sizeof(uint32_t);
    if (words == 0) return size;
    std::mt19937 random(seed);
    const auto any_word = [&] { return data + random() % words * sizeof(uint32_t); };
    uint8_t* const place = any_word();
    const auto word_at = [](const uint8_t* bytes) {
        return skl::ByteReader({bytes, sizeof(uint32_t)}).u32();
    };
    const uint32_t choices[] = {kBoundaries[random() % std::size(kBoundaries)],
                                word_at(place) + uint32_t(random() % 17) - 8, word_at(any_word()),
                                uint32_t(random())};
    std::memcpy(place, &choices[random() % std::size(choices)], sizeof(uint32_t));
    return size;
}

void fuzz::prepare() { write_seed("game", skl::as_text(pack::write_game_file(skl::test::sample_game()))); }

void fuzz::try_input(skl::ByteView input) {
    engine().setup.image = skl::Bytes(input.begin(), input.end());
    try {
        engine().boot();
        engine().step(2);
    } catch (const skl::StartupError&) {
    } catch (const skl::FatalExit&) {
    }
    engine().shut_down();
    engine().dialogs.shown.clear();
}
