// Extracts the input as a zip archive. Nothing may appear outside the destination.
#include <zip.h>

#include "fuzz/fuzz.h"

namespace fs = std::filesystem;

void fuzz::prepare() {
    engine().load();
    const std::string text(300, 'a');
    zip_t* archive = zip_open((engine().game_folder / "input.zip").c_str(), ZIP_CREATE, nullptr);
    for (const char* name : {"plain.txt", "a/b/deep.txt", "a/../../up.txt"})
        zip_file_add(archive, name, zip_source_buffer(archive, text.data(), text.size(), 0), 0);
    zip_close(archive);
    write_seed("archive", engine().game_folder.read("input.zip"));
}

void fuzz::try_input(skl::ByteView input) {
    engine().game_folder.write("input.zip", skl::as_text(input));
    skl::test::call("zip_unzip", "input.zip", "out");
    fs::remove_all(engine().save_folder / "out");
    if (!fs::is_empty(engine().save_folder.path())) std::abort();
}
