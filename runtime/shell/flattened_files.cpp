#include "runtime/shell/flattened_files.h"

#include <algorithm>
#include <vector>

namespace skl {
namespace {

namespace fs = std::filesystem;

// A link on the way could lead anywhere.
bool stays_inside(fs::path folder, const fs::path& relative) {
    std::error_code ignored;
    return relative.is_relative() && relative.has_filename() &&
           std::none_of(relative.begin(), relative.end(), [&](const fs::path& step) {
               return step == ".." || fs::is_symlink(folder /= step, ignored);
           });
}

}  // namespace

void Shell_RestoreFlattenedFiles(const fs::path& folder) {
    std::error_code ignored;
    std::vector<std::string> names;
    for (const fs::directory_entry& entry : fs::directory_iterator(folder, ignored)) {
        const std::string name = entry.path().filename();
        if (name.find('@') != name.npos && entry.is_regular_file(ignored)) names.push_back(name);
    }

    for (const std::string& name : names) {
        std::string spelled = name;
        std::ranges::replace(spelled, '@', '/');
        const fs::path target = folder / spelled;
        if (!stays_inside(folder, spelled) || fs::exists(target, ignored)) continue;
        fs::create_directories(target.parent_path(), ignored);
        fs::rename(folder / name, target, ignored);
    }
}

}  // namespace skl
