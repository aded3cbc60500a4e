#include "runtime/platform/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <cstdio>
#include <filesystem>
#include <functional>
#include <optional>
#include <set>
#include <utility>

#include "runtime/base/text.h"

namespace skl {
namespace {

bool write_all(int file, ByteView bytes) {
    while (!bytes.empty()) {
        const ssize_t written = write(file, bytes.data(), bytes.size());
        if (written < 0 && errno == EINTR) continue;
        if (written <= 0) return false;
        bytes = bytes.subspan(written);
    }
    return true;
}

int create_temporary(const std::string& beside, mode_t mode, std::string& path) {
    static std::atomic<unsigned> counter = 0;
    const std::string folder = beside.substr(0, beside.rfind('/') + 1);
    int file = -1;
    do {
        path = folder + format(".%d-%u.tmp", getpid(), counter++);
        file = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    } while (file < 0 && errno == EEXIST);
    return file;
}

// The file that a symbolic link leads to, which need not exist yet. Empty for links that go in a circle.
std::string behind_links(std::filesystem::path path) {
    constexpr int kMostLinks = 40;
    for (int link = 0; link < kMostLinks; ++link) {
        std::error_code no_link;
        const std::filesystem::path target = std::filesystem::read_symlink(path, no_link);
        if (no_link) return path;
        path = path.parent_path() / target;
    }
    errno = ELOOP;
    return "";
}

// Writes what is to replace the file of this name.
std::optional<TemporaryFile> write_temporary(const std::string& name, ByteView bytes, bool flush) {
    TemporaryFile temporary{.target = behind_links(name)};
    if (temporary.target.empty()) return std::nullopt;
    struct stat old {};
    const bool exists = stat(temporary.target.c_str(), &old) == 0;
    if (exists && !(S_ISREG(old.st_mode) && (old.st_mode & S_IWUSR))) {
        errno = EACCES;
        return std::nullopt;
    }

    const int file = create_temporary(temporary.target, exists ? old.st_mode & 0777 : 0666, temporary.path);
    if (file < 0) return std::nullopt;
    struct stat written {};
    const bool whole = write_all(file, bytes) && fstat(file, &written) == 0 && (!flush || fsync(file) == 0);
    temporary.device = written.st_dev;
    if (close(file) == 0 && whole) return temporary;
    unlink(temporary.path.c_str());
    return std::nullopt;
}

bool put_in_place(const TemporaryFile& file) {
    if (std::rename(file.path.c_str(), file.target.c_str()) == 0) return true;
    unlink(file.path.c_str());
    return false;
}

bool flush_file_system(const TemporaryFile& any) {
    const int file = open(any.path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool flushed = syncfs(file) == 0;
    close(file);
    return flushed;
}

}  // namespace

bool File_ReplaceContents(const std::string& name, ByteView bytes) {
    const std::optional<TemporaryFile> file = write_temporary(name, bytes, true);
    return file && put_in_place(*file);
}

FileReplacements::~FileReplacements() {
    for (const TemporaryFile& file : waiting_) unlink(file.path.c_str());
}

bool FileReplacements::Add(const std::string& name, ByteView bytes) {
    std::optional<TemporaryFile> file = write_temporary(name, bytes, false);
    // On a full disk, those in place make room for more.
    const bool is_full = !file && (errno == ENOSPC || errno == EDQUOT);
    if (is_full && !waiting_.empty() && Finish()) file = write_temporary(name, bytes, false);
    if (file) waiting_.push_back(*std::move(file));
    return file.has_value();
}

bool FileReplacements::Finish() {
    std::set<uint64_t> flushed;
    for (const TemporaryFile& file : waiting_) {
        if (flushed.insert(file.device).second && !flush_file_system(file)) return false;
    }
    const std::vector<TemporaryFile> files = std::exchange(waiting_, {});
    return std::ranges::count_if(files, std::not_fn(put_in_place)) == 0;
}

}  // namespace skl
