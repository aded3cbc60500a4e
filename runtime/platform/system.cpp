#include "runtime/platform/system.h"

#include <pwd.h>
#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <thread>

#include "runtime/platform/process.h"

namespace skl {
namespace {

namespace fs = std::filesystem;

constexpr char kDefaultSaveName[] = "Skelvane";

struct Places {
    std::string game_folder;
    std::string save_name = kDefaultSaveName;
    std::string save_folder;
} g_places;

std::string as_folder(const fs::path& path) {
    std::error_code ignored;
    return (fs::absolute(path, ignored) / "").lexically_normal();
}

fs::path data_home() {
    const fs::path configured = Support_GetEnv("XDG_DATA_HOME").value_or("");
    if (configured.is_absolute()) return configured;
    return fs::path(Support_GetHomeDirectory()) / ".local/share";
}

}  // namespace

const std::string& Win32_GetExecutablePath() {
    std::error_code ignored;
    static const std::string path = fs::read_symlink("/proc/self/exe", ignored);
    return path;
}

std::string Support_DirectoryOf(std::string_view path, bool keep_separator) {
    const size_t separator = path.find_last_of("/\\");
    return separator == path.npos ? "" : std::string(path.substr(0, separator + keep_separator));
}

std::string Support_GetCurrentDirectory() {
    std::error_code deleted;
    const fs::path current = fs::current_path(deleted);
    return deleted ? fs::path(Win32_GetGameFileDirectory()).parent_path() : current;
}

std::string Support_GetHomeDirectory() {
    const std::string configured = Support_GetEnv("HOME").value_or("");
    if (!configured.empty()) return configured;
    const passwd* account = getpwuid(geteuid());
    return account ? account->pw_dir : ".";
}

std::string Win32_GetGameFileDirectory() {
    if (!g_places.game_folder.empty()) return g_places.game_folder;
    return Support_DirectoryOf(Win32_GetExecutablePath(), true);
}

void System_SetGameFile(const std::string& path) {
    g_places.game_folder = path.empty() ? "" : as_folder((fs::path(".") / path).parent_path());
}

std::string Win32_GetSavePrePend() {
    return g_places.save_folder.empty() ? as_folder(data_home() / g_places.save_name) : g_places.save_folder;
}

void System_SetSaveName(const std::string& name) {
    // The name comes from the data file and must stay one folder.
    const bool only_dots = name.find_first_not_of('.') == name.npos;
    g_places.save_name = only_dots ? kDefaultSaveName : name;
    for (const char separator : {'/', '\\'}) std::ranges::replace(g_places.save_name, separator, '_');
}

void System_SetSaveFolder(const std::string& folder) {
    g_places.save_folder = folder.empty() ? "" : as_folder(folder);
}

std::string OS_GetMachineIdentity() {
    for (const char* file : {"/etc/machine-id", "/var/lib/dbus/machine-id"}) {
        std::string identity;
        if (std::ifstream(file) >> identity) return identity;
    }
    return "NOT SUPPORTED";
}

int OS_GetVersion() {
    utsname system{};
    int major = 0;
    int minor = 0;
    if (uname(&system) == 0) std::sscanf(system.release, "%3d.%4d", &major, &minor);
    return major << 16 | minor;
}

bool OS_OpenURL(const std::string& address) {
    if (address.starts_with('-')) return false;  // would be read as an option
    std::string program = "xdg-open";
    std::string argument = address;
    char* const arguments[] = {program.data(), argument.data(), nullptr};
    pid_t child = 0;
    if (posix_spawnp(&child, program.c_str(), nullptr, nullptr, arguments, environ) != 0) return false;
    // The opener may live as long as the browser does.
    std::thread([child] { waitpid(child, nullptr, 0); }).detach();
    return true;
}

}  // namespace skl
