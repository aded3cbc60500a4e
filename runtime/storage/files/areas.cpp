#include "runtime/storage/files/areas.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/file_errors.h"
#include "runtime/core/threads/jobs.h"
#include "runtime/data/game_data.h"
#include "runtime/platform/replace_file.h"
#include "runtime/storage/files/paths.h"

namespace skl {
namespace {

struct AllowedPath {
    AllowList list;
    std::string path;
    bool is_directory;
};

// Folders are kept with a trailing '/', so that a prefix only matches at a separator.
struct Areas {
    std::string bundle;
    std::string save;
    std::vector<AllowedPath> allowed;
} g_areas;

std::string as_folder(std::string_view name) {
    if (name.empty()) return {};
    const std::string path = File_FullPath(name);
    return path.ends_with('/') ? path : path + '/';
}

bool is_within(const std::string& path, const std::string& folder) {
    return !folder.empty() && (path + '/').starts_with(folder);
}

// The place under `to` that corresponds to the path's place under `from`.
std::string moved(const std::string& path, const std::string& from, const std::string& to) {
    return to.empty() ? "" : File_FullPath(to + path.substr(std::min(from.size(), path.size())));
}

bool is_granted(AllowList list, const std::string& path) {
    return g_GameData.options.sandbox_off || LoadSave_IsAllowedPath(list, path);
}

std::string existing_file(const std::string& path) {
    const std::string match = LoadSave_MatchCase(path);
    return Support_FileExists(match) ? match : "";
}

// Empty for a path that lies in none of the folders that stand for the save area.
std::string mapped_into_save_area(const std::string& path) {
    if (is_within(path, g_areas.save)) return path;
    // Of two folders that hold the path the deeper one counts, so that a name means the same file with and
    // without working_directory in front, wherever the game was started from.
    std::string root;
    for (const std::string& folder : {as_folder(Support_GetCurrentDirectory()), g_areas.bundle}) {
        if (is_within(path, folder) && folder.size() > root.size()) root = folder;
    }
    return root.empty() ? "" : moved(path, root, g_areas.save);
}

std::string resolve_save_path(std::string_view name, bool report_refusal) {
    if (name.empty()) return {};
    const std::string path = File_FullPath(name);
    const std::string mapped = mapped_into_save_area(path);
    if (!mapped.empty()) {
        if (LoadSave_IsAllowedPath(AllowList::Write, path)) {
            g_DebugConsole.Output("Warning! Save location - redirected to: '%s'\n", mapped.c_str());
        }
        return mapped;
    }
    if (is_granted(AllowList::Write, path)) return path;
    if (report_refusal)
        g_DebugConsole.Output("Error! not allowing file operation with filename '%s'.\n", path.c_str());
    return {};
}

// False with the reason in errno.
bool write_whole_file(const std::string& path, ByteView bytes, FileReplacements* together = nullptr) {
    errno = EACCES;  // for a name that no file may have
    if (path.empty() || path + '/' == g_areas.save) return false;
    LoadSave_CreateDirectoriesFor(path);
    return together ? together->Add(path, bytes) : File_ReplaceContents(path, bytes);
}

}  // namespace

void LoadSave_SetAreas(std::string_view bundle_directory, std::string_view save_directory) {
    g_areas.bundle = as_folder(bundle_directory);
    g_areas.save = as_folder(save_directory);
}

void LoadSave_Reset() { g_areas = {}; }

const std::string& LoadSave_SaveDirectory() { return g_areas.save; }

std::string LoadSave_ResolveBundlePath(std::string_view name) {
    const std::string path = File_FullPath(name);
    if (is_within(path, g_areas.bundle)) return path;
    const std::string current = as_folder(Support_GetCurrentDirectory());
    const bool names_saved_file = is_within(path, g_areas.save) && g_areas.save.size() > current.size();
    if (is_within(path, current) && !names_saved_file) return moved(path, current, g_areas.bundle);
    return is_granted(AllowList::Read, path) ? path : "";
}

std::string LoadSave_ResolveSavePath(std::string_view name) { return resolve_save_path(name, true); }

std::string LoadSave_MatchCase(const std::string& path) {
    std::error_code error;
    if (std::filesystem::exists(path, error)) return path;
    for (const std::string& area : {g_areas.save, g_areas.bundle}) {
        if (path.size() > area.size() && is_within(path, area))
            return File_MatchCase(area, path.substr(area.size()));
    }
    return {};
}

std::string LoadSave_FindBundleFile(std::string_view name) {
    return existing_file(LoadSave_ResolveBundlePath(name));
}
std::string LoadSave_FindSaveFile(std::string_view name) {
    return existing_file(LoadSave_ResolveSavePath(name));
}

std::string LoadSave_FindFile(std::string_view name) {
    // A file that is granted for reading only is no refusal worth a message.
    const std::string shipped = LoadSave_FindBundleFile(name);
    const std::string saved = existing_file(resolve_save_path(name, shipped.empty()));
    return saved.empty() ? shipped : saved;
}

std::optional<Bytes> LoadSave_ReadBundleFile(std::string_view name) {
    return LoadSave_ReadWholeFile(LoadSave_FindBundleFile(name));
}

std::optional<Bytes> LoadSave_ReadSaveFile(std::string_view name) {
    return LoadSave_ReadWholeFile(LoadSave_FindSaveFile(name));
}

std::optional<Bytes> LoadSave_ReadEitherArea(std::string_view name) {
    return LoadSave_ReadWholeFile(LoadSave_FindFile(name));
}

void LoadSave_ReadBundleFileAsync(std::string_view name, std::function<void(std::optional<Bytes>)> done) {
    JobManager::SubmitJob([path = LoadSave_FindBundleFile(name), done = std::move(done)] {
        done(LoadSave_ReadWholeFile(path));
    });
}

bool LoadSave_WriteSaveFile(std::string_view name, ByteView bytes, FileReplacements* together) {
    return write_whole_file(LoadSave_ResolveSavePath(name), bytes, together);
}

bool LoadSave_WriteOrReport(std::string_view name, ByteView bytes) {
    const std::string path = LoadSave_ResolveSavePath(name);
    if (write_whole_file(path, bytes)) return true;
    Report_UnwrittenFile(path.empty() ? std::string(name) : path);
    g_ReleaseConsole.Output("WARNING: Unable to write %s\n", std::string(name).c_str());
    return false;
}

bool LoadSave_DeleteSaveFile(std::string_view name) {
    const std::string path = LoadSave_FindSaveFile(name);
    return !path.empty() && std::remove(path.c_str()) == 0;
}

bool LoadSave_FileExists(const std::string& path) {
    return Support_FileExists(path) && std::ifstream(path).is_open();
}

std::optional<Bytes> LoadSave_ReadWholeFile(const std::string& path) {
    std::error_code error;
    const uintmax_t size = std::filesystem::file_size(path, error);
    if (error || size > INT32_MAX) return std::nullopt;
    std::ifstream file(path, std::ios::binary);
    Bytes bytes(size);
    if (!file.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes))) return std::nullopt;
    return bytes;
}

void LoadSave_CreateDirectoriesFor(const std::string& file_path) {
    Support_CreateDirectoryTree(Support_DirectoryOf(file_path, false));
}

void LoadSave_AddAllowedPath(AllowList list, std::string_view path, bool is_directory) {
    if (path.empty()) return;
    g_areas.allowed.push_back({list, is_directory ? as_folder(path) : File_FullPath(path), is_directory});
}

bool LoadSave_IsUnderAllowedDirectory(AllowList list, std::string_view path) {
    return std::ranges::any_of(g_areas.allowed, [&](const AllowedPath& entry) {
        return entry.list == list && entry.is_directory && is_within(File_FullPath(path), entry.path);
    });
}

bool LoadSave_IsAllowedPath(AllowList list, std::string_view path) {
    return LoadSave_IsUnderAllowedDirectory(list, path) ||
           std::ranges::any_of(g_areas.allowed, [&](const AllowedPath& entry) {
               return entry.list == list && equals_ignoring_case(entry.path, File_FullPath(path));
           });
}

}  // namespace skl
