#include "runtime/storage/files/paths.h"

#include <algorithm>
#include <filesystem>

#include "runtime/base/split.h"
#include "runtime/base/text.h"
#include "runtime/platform/process.h"

namespace skl {
namespace {

namespace fs = std::filesystem;

// Where the part behind the last separator begins.
size_t name_start(std::string_view path) { return path.find_last_of("/\\") + 1; }

}  // namespace

std::string File_GetName(std::string_view path) { return std::string(path.substr(name_start(path))); }

std::string File_GetDrive(std::string_view path) {
    return std::string(path.size() >= 2 && path[1] == ':' ? path.substr(0, 2) : "");
}

std::string File_GetExtension(std::string_view path) {
    const std::string name = File_GetName(path);
    return name.substr(std::min(name.rfind('.'), name.size()));
}

std::string File_ChangeExtension(std::string_view path, std::string_view extension) {
    const size_t old_size = File_GetExtension(path).size();
    std::string changed(path.substr(0, path.size() - old_size));
    if (old_size == 0 && !extension.empty() && extension[0] != '.') changed += '.';
    return changed.append(extension);
}

bool File_IsAbsolute(std::string_view path) {
    path.remove_prefix(File_GetDrive(path).size());
    return path.starts_with('/') || path.starts_with('\\');
}

std::vector<std::string_view> File_SplitPath(std::string_view path) {
    std::vector<std::string_view> parts;
    while (!path.empty()) {
        const std::string_view part = take_field(path, "/\\");
        if (!part.empty()) parts.push_back(part);
    }
    return parts;
}

std::string File_FullPath(std::string_view name) {
    // The system stops at a NUL, so what follows one must not take part in any test.
    name = name.substr(0, name.find('\0'));
    std::string path = File_IsAbsolute(name) ? "" : Support_GetCurrentDirectory();
    if (path == "/") path.clear();
    for (const std::string_view part : File_SplitPath(name)) {
        if (part == "..") {
            if (!path.empty()) path.resize(path.rfind('/'));
        } else if (part != ".") {
            path.append("/").append(part);
        }
    }
    return path.empty() ? "/" : path;
}

std::vector<std::string> File_ListDirectory(const std::string& path) {
    std::vector<std::string> names;
    std::error_code error;
    for (fs::directory_iterator entry(path, error); !error && entry != fs::end(entry);
         entry.increment(error)) {
        names.push_back(entry->path().filename());
    }
    std::sort(names.begin(), names.end());
    return names;
}

std::string File_MatchCase(const std::string& folder, std::string_view relative_path) {
    fs::path path = folder;
    for (const std::string_view part : File_SplitPath(relative_path)) {
        std::error_code error;
        if (fs::exists(path / part, error)) {
            path /= part;
            continue;
        }
        const std::vector<std::string> names = File_ListDirectory(path);
        const auto match =
            std::ranges::find_if(names, [&](const auto& name) { return equals_ignoring_case(name, part); });
        if (match == names.end()) return {};
        path /= *match;
    }
    return path;
}

const std::string& Support_GetTempDirectory() {
    static const std::string directory = [] {
        for (const char* variable : {"TEMP", "TMP", "TMPDIR"}) {
            if (const auto value = Support_GetEnv(variable); value && !value->empty()) return *value;
        }
        return std::string("/tmp");
    }();
    return directory;
}

bool Support_FileExists(const std::string& path) {
    std::error_code error;
    return fs::is_regular_file(path, error);
}

bool Support_DirectoryExists(const std::string& path) {
    std::error_code error;
    return fs::is_directory(path, error);
}

bool Support_CreateDirectoryTree(const std::string& path) {
    std::error_code error;
    fs::create_directories(path, error);
    return Support_DirectoryExists(path);
}

bool Support_RenameFile(const std::string& old_path, const std::string& new_path) {
    std::error_code error;
    if (fs::exists(fs::symlink_status(new_path, error))) return false;
    fs::rename(old_path, new_path, error);
    return !error;
}

bool Support_DeleteDirectoryTree(const std::string& path) {
    std::error_code error;
    return Support_DirectoryExists(path) && fs::remove_all(path, error) > 0 && !error;
}

}  // namespace skl
