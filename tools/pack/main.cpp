// The packer: content/ in, data.win out. See docs/content.md.
#include <iostream>
#include <iterator>
#include <sstream>

#include "tools/pack/assets/completeness.h"
#include "tools/pack/assets/preview.h"
#include "tools/pack/sounds.h"

namespace pack {
namespace {

namespace fs = std::filesystem;

constexpr char kUsage[] = R"(usage: pack header   CONTENT FILE
       pack data     CONTENT FUNCTIONS FOLDER CACHE LIST
       pack pictures CONTENT FUNCTIONS FOLDER [FILTER]
       pack wav      CONTENT SOUND FILE
FUNCTIONS is the file of the game's function names that the build writes, LIST receives the names of the game's files.
)";

FunctionNames read_functions(const fs::path& file) {
    std::istringstream lines(read_file(file));
    return {std::istream_iterator<std::string>(lines), {}};
}

void write_data(const GameAssets& assets, const fs::path& folder, const fs::path& cache,
                const fs::path& list) {
    constexpr char kDataFile[] = "data.win";
    require_completeness(assets);
    GameFile file = assets.file();
    file.sounds = build_sounds(assets.content, folder, cache);
    std::string names = std::string(kDataFile) + "\n";
    for (const Sound& sound : file.sounds)
        if (!sound.file.empty()) names += sound.file + "\n";
    for (const auto& [name, node] : assets.content.files.all()) {
        const Statement statement(*node);
        if (!fs::exists(statement.word(2))) statement.fail("there is no file " + statement.word(2));
        const std::string copy = statement.word(1);
        if (statement.flag("shipped")) {
            write_file(folder / copy, read_file(statement.word(2)));
            names += copy + "\n";
        }
        statement.check_used();
    }
    write_file(folder / kDataFile, skl::as_text(write_game_file(file)));
    write_file(list, names);
}

bool run(const std::vector<std::string>& args) {
    if (args.size() < 3) return false;
    const Content content(read_sources(args[1]));
    if (args[0] == "header" && args.size() == 3) {
        write_file(args[2], asset_header(content));
    } else if (args[0] == "data" && args.size() == 6) {
        write_data(GameAssets(content, read_functions(args[2])), args[3], args[4], args[5]);
    } else if (args[0] == "pictures" && (args.size() == 4 || args.size() == 5)) {
        write_previews(GameAssets(content, read_functions(args[2]), args.size() == 5 ? args[4] : ""),
                       args[3]);
    } else if (args[0] == "wav" && args.size() == 4) {
        const Node* sound = content.sounds.find(args[2]);
        if (!sound) throw ContentError("there is no sound '" + args[2] + "'");
        write_file(args[3], skl::as_text(sound_as_wav(content, *sound, 2)));
    } else {
        return false;
    }
    return true;
}

}  // namespace
}  // namespace pack

int main(int argc, char** argv) {
    try {
        if (pack::run({argv + 1, argv + argc})) return 0;
        std::cerr << pack::kUsage;
    } catch (const std::exception& error) {
        std::cerr << error.what() << "\n";
    }
    return 1;
}
