#include "runtime/platform/replace_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <filesystem>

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

}  // namespace

bool File_ReplaceContents(const std::string& name, ByteView bytes) {
    const std::string path = behind_links(name);
    if (path.empty()) return false;
    struct stat old {};
    const bool exists = stat(path.c_str(), &old) == 0;
    if (exists && !(S_ISREG(old.st_mode) && (old.st_mode & S_IWUSR))) {
        errno = EACCES;
        return false;
    }

    std::string temporary;
    const int file = create_temporary(path, exists ? old.st_mode & 0777 : 0666, temporary);
    if (file < 0) return false;
    const bool written = write_all(file, bytes) && fsync(file) == 0;
    if (close(file) == 0 && written && std::rename(temporary.c_str(), path.c_str()) == 0) return true;
    unlink(temporary.c_str());
    return false;
}

}  // namespace skl
