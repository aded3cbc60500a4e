// For the files that the command line names.
#pragma once

#include <cerrno>
#include <cstdio>
#include <cstring>
#include <string>

namespace skl {

// Names the file on standard error, with the reason in errno.
inline void Report_UnwrittenFile(const std::string& file) {
    std::fprintf(stderr, "Unable to write %s: %s\n", file.c_str(), std::strerror(errno));
}

}  // namespace skl
