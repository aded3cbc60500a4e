#include "runtime/storage/files/unzip.h"

#include <zip.h>

#include <algorithm>
#include <array>
#include <memory>

#include "runtime/core/reports/console.h"
#include "runtime/platform/replace_file.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/paths.h"

namespace skl {
namespace {

constexpr size_t kLongestPath = 1023;
constexpr size_t kChunkSize = 32768;
constexpr zip_uint64_t kLargestEntry = INT32_MAX;

bool stays_inside(std::string_view name) {
    return !File_IsAbsolute(name) && File_GetDrive(name).empty() &&
           std::ranges::count(File_SplitPath(name), "..") == 0;
}

// Memory follows the bytes that arrive, not the size that the archive claims.
std::optional<Bytes> read_entry(zip_t* archive, const zip_stat_t& entry) {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(archive, entry.index, 0),
                                                                 zip_fclose);
    if (!file || entry.size > kLargestEntry) return std::nullopt;
    Bytes bytes;
    std::array<uint8_t, kChunkSize> chunk;
    while (const zip_int64_t count = zip_fread(file.get(), chunk.data(), chunk.size())) {
        if (count < 0 || bytes.size() + count > entry.size) return std::nullopt;
        bytes.insert(bytes.end(), chunk.begin(), chunk.begin() + count);
    }
    if (bytes.size() != entry.size) return std::nullopt;
    return bytes;
}

void complain_of_unwritten() { g_DebugConsole.Output("UNZIP: Failed to write compressed file entry :o\n"); }

void extract(zip_t* archive, const zip_stat_t& entry, const std::string& path, FileReplacements& files) {
    if (!stays_inside(entry.name) || path.size() > kLongestPath) {
        return g_DebugConsole.Output("UNZIP: Skipping entry with an unsafe name: %s\n", entry.name);
    }
    if (entry.size == 0) return;
    const std::optional<Bytes> bytes = read_entry(archive, entry);
    if (!bytes) return g_DebugConsole.Output("UNZIP: Failed to read entry %s\n", entry.name);
    if (!LoadSave_WriteSaveFile(path, *bytes, &files)) complain_of_unwritten();
}

}  // namespace

std::vector<std::string> Command_UnzipArchive(const std::string& archive_path,
                                              const std::string& destination) {
    if (destination.empty()) return {};
    const std::unique_ptr<zip_t, void (*)(zip_t*)> archive(
        zip_open(archive_path.c_str(), ZIP_RDONLY, nullptr), zip_discard);
    if (!archive) {
        g_DebugConsole.Output("Unable to open %s for decompression\n", archive_path.c_str());
        return {};
    }
    FileReplacements files;
    std::vector<std::string> paths(zip_get_num_entries(archive.get(), 0));
    for (size_t index = 0; index < paths.size(); ++index) {
        zip_stat_t entry;
        if (zip_stat_index(archive.get(), index, 0, &entry) != 0) continue;
        paths[index] = destination + "/" + entry.name;
        extract(archive.get(), entry, paths[index], files);
    }
    if (!files.Finish()) complain_of_unwritten();
    return paths;
}

}  // namespace skl
