// Loads the input as a saved game into the one running engine, and plays on.
#include "fuzz/fuzz.h"
#include "runtime/loop/game_save.h"

void fuzz::prepare() {
    engine().game = skl::test::sample_game();
    engine().boot();
    engine().step(3);
    skl::SaveGame_Save("slot");
    write_seed("slot", engine().save_folder.read("slot"));
}

void fuzz::try_input(skl::ByteView input) {
    skl::test::play_saved_game(engine(), std::string(skl::as_text(input)));
    engine().dialogs.shown.clear();
}
