// A shared library that is loaded while the game runs.
#pragma once

#include <memory>
#include <string>

namespace skl {

class SharedLibrary {
public:
    // A name without a '/' is looked for where the system keeps its libraries. Null, and the reason, on
    // failure.
    static std::shared_ptr<SharedLibrary> open(const std::string& name, std::string& error);

    explicit SharedLibrary(void* handle) : handle_(handle) {}
    ~SharedLibrary();
    SharedLibrary(const SharedLibrary&) = delete;
    SharedLibrary& operator=(const SharedLibrary&) = delete;

    // Null when the library has no such symbol.
    void* find(const std::string& symbol) const;

private:
    void* handle_;
};

}  // namespace skl
