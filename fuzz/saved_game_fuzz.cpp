// Loads the input as a saved game, and plays on. It is sealed first: otherwise the checksum would refuse it
// all.
#include "fuzz/fuzz.h"
#include "runtime/base/hash.h"
#include "runtime/loop/game_save.h"

namespace {

constexpr size_t kSealStart = 8, kSealEnd = 16;

}  // namespace

void fuzz::prepare() {
    engine().game = sample_game();
    engine().boot();
    engine().step(3);
    skl::SaveGame_Save("slot");
    write_seed("slot", engine().save_folder.read("slot"));
}

void fuzz::try_input(skl::ByteView input) {
    std::string bytes(skl::as_text(input));
    if (bytes.size() >= kSealEnd) {
        const uint32_t seal[] = {static_cast<uint32_t>(bytes.size() - kSealEnd),
                                 skl::CRC32_ComputeString(bytes.substr(kSealEnd))};
        std::memcpy(&bytes[kSealStart], seal, sizeof seal);
    }
    engine().boot();
    engine().save_folder.write("slot", bytes);
    skl::SaveGame_QueueLoad("slot");
    try {
        engine().step(2);
    } catch (const skl::FatalExit&) {
        engine().dialogs.shown.clear();
    }
}
