// For files whose failure the player must hear of, and who may have started the game without its consoles.
#pragma once

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>

namespace skl {

// Names the file on standard error, with the reason in errno.
inline void Report_UnreadFile(const std::string& file) {
    std::fprintf(stderr, "Unable to read %s: %s\n", file.c_str(), std::strerror(errno));
}
inline void Report_UnwrittenFile(const std::string& file) {
    std::fprintf(stderr, "Unable to write %s: %s\n", file.c_str(), std::strerror(errno));
}

}  // namespace skl
