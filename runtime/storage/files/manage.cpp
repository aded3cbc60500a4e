#include "runtime/storage/files/manage.h"

#include <deque>
#include <filesystem>
#include <set>

#include "runtime/base/utf8.h"
#include "runtime/core/reports/console.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/paths.h"

namespace skl {
namespace {

namespace fs = std::filesystem;

std::deque<std::string> g_found_names;

int attributes_of(const std::string& path) {
    std::error_code error;
    const fs::file_status status = fs::status(path, error);
    if (!fs::exists(status)) return 0;
    int attributes = fs::is_directory(status) ? kFileDirectory : kFileArchive;
    if ((status.permissions() & fs::perms::owner_write) == fs::perms::none) attributes |= kFileReadOnly;
    if (File_GetName(path).starts_with('.')) attributes |= kFileHidden;
    return attributes;
}

bool is_wanted(int attributes, int filter) {
    if (attributes & kFileDirectory) return filter & kFileDirectory;
    return (filter & ~kFileDirectory) == 0 || (attributes & filter) != 0;
}

// On a mismatch only the last '*' needs to take one more character.
bool matches(std::u32string_view name, std::u32string_view pattern) {
    size_t at = 0;
    size_t star = std::u32string_view::npos;
    size_t star_taken_to = 0;
    for (size_t i = 0; i < name.size();) {
        if (at < pattern.size() && pattern[at] == '*') {
            star = at++;
            star_taken_to = i;
        } else if (at < pattern.size() && (pattern[at] == '?' || pattern[at] == name[i])) {
            ++at;
            ++i;
        } else if (star != std::u32string_view::npos) {
            at = star + 1;
            i = ++star_taken_to;
        } else {
            return false;
        }
    }
    // By tradition "*.*" also matches a name without a dot.
    const std::u32string_view rest =
        pattern.substr(std::min(pattern.find_first_not_of('*', at), pattern.size()));
    return rest.empty() || rest == U".*";
}

std::u32string folded(std::string_view name) { return utf8_decode(ascii_lower(name)); }

}  // namespace

bool File_Copy(std::string_view source, std::string_view destination) {
    const std::string path = LoadSave_FindFile(source);
    const std::optional<Bytes> bytes = LoadSave_ReadWholeFile(path);
    const std::string target = bytes ? LoadSave_ResolveSavePath(destination) : "";
    if (bytes && (target == path || LoadSave_WriteSaveFile(target, *bytes))) return true;
    g_DebugConsole.Output("Unable to open %s file %s\n", bytes ? "destination" : "source",
                          std::string(bytes ? destination : source).c_str());
    return false;
}

int File_Attributes(std::string_view name) {
    const int saved = attributes_of(LoadSave_MatchCase(LoadSave_ResolveSavePath(name)));
    return saved != 0 || name.empty() ? saved
                                      : attributes_of(LoadSave_MatchCase(LoadSave_ResolveBundlePath(name)));
}

std::string File_FolderOf(std::string_view path, bool keep_separator) {
    if (File_GetName(path) != path) return Support_DirectoryOf(path, keep_separator);
    return Support_DirectoryOf(LoadSave_FindFile(path), keep_separator);
}

bool Directory_Exists(std::string_view name) {
    return Support_DirectoryExists(LoadSave_MatchCase(LoadSave_ResolveSavePath(name))) ||
           Support_DirectoryExists(LoadSave_MatchCase(LoadSave_ResolveBundlePath(name)));
}

bool Directory_Destroy(std::string_view name) {
    const std::string path = LoadSave_ResolveSavePath(name);
    const std::string& area = LoadSave_SaveDirectory();
    std::error_code error;
    for (fs::path above = fs::path(path).parent_path();
         !area.empty() && above.native().starts_with(area) && above.has_relative_path();
         above = above.parent_path()) {
        if (fs::is_symlink(above, error)) return false;
    }
    return Support_DeleteDirectoryTree(path);
}

std::string File_FindFirst(std::string_view mask, int attributes) {
    File_FindClose();
    // The folder is resolved apart from the pattern, so that no mask can list what lies above an area.
    const std::string folder = Support_DirectoryOf(mask, true) + ".";
    const std::u32string pattern = folded(File_GetName(mask));
    std::set<std::string> seen;
    for (const std::string& resolved :
         {LoadSave_ResolveSavePath(folder), LoadSave_ResolveBundlePath(folder)}) {
        const std::string path = LoadSave_MatchCase(resolved);
        for (const std::string& name : File_ListDirectory(path)) {
            if (!matches(folded(name), pattern) || !is_wanted(attributes_of(path + "/" + name), attributes))
                continue;
            if (seen.insert(name).second) g_found_names.push_back(name);
        }
    }
    return File_FindNext();
}

std::string File_FindNext() {
    if (g_found_names.empty()) return {};
    std::string name = std::move(g_found_names.front());
    g_found_names.pop_front();
    return name;
}

void File_FindClose() { g_found_names.clear(); }

}  // namespace skl
