// Starts the engine on the input, and runs some frames of it.
#include "fuzz/fuzz.h"

void fuzz::prepare() { write_seed("game", skl::as_text(pack::write_game_file(sample_game()))); }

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
