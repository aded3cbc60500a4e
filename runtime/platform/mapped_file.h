// A file's contents without a copy in memory: the system reads a page when it is first touched.
#pragma once

#include <optional>
#include <string>
#include <utility>

#include "runtime/base/bytes.h"

namespace skl {

// Replacing the file meanwhile is harmless; shortening it in place would kill the process.
class MappedFile {
public:
    // Nothing when the file cannot be read.
    static std::optional<MappedFile> Open(const std::string& path);

    MappedFile() = default;
    MappedFile(MappedFile&& other) noexcept : bytes_(std::exchange(other.bytes_, {})) {}
    MappedFile& operator=(MappedFile&& other) noexcept {
        std::swap(bytes_, other.bytes_);
        return *this;
    }
    ~MappedFile();

    ByteView bytes() const { return bytes_; }

private:
    explicit MappedFile(ByteView bytes) : bytes_(bytes) {}

    ByteView bytes_;
};

}  // namespace skl
