// Writing a whole file so that a failure, a crash or a power cut leaves either the old one or the new one.
#pragma once

#include <string>
#include <vector>

#include "runtime/base/bytes.h"

namespace skl {

// Writes a temporary file beside the path, flushes it to the disk and renames it. Refuses to replace a
// read-only file, and anything that is no regular file. A symbolic link stays, and its target is replaced.
// False with the reason in errno.
bool File_ReplaceContents(const std::string& name, ByteView bytes);

// One that is to take the place of another.
struct TemporaryFile {
    std::string path = {}, target = {};
    uint64_t device = 0;
};

// The same for many files, which reach the disk together: flushing each by itself takes far longer. Nothing
// is replaced before Finish, unless the disk has no room for old and new ones.
class FileReplacements {
public:
    FileReplacements() = default;
    // Drops what has not been put in place.
    ~FileReplacements();
    FileReplacements(const FileReplacements&) = delete;
    FileReplacements& operator=(const FileReplacements&) = delete;

    bool Add(const std::string& name, ByteView bytes);
    // False when some could not be replaced; the others are. A failure to flush leaves them all.
    bool Finish();

private:
    std::vector<TemporaryFile> waiting_;
};

}  // namespace skl
