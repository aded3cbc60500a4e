// Where things are on this machine, who it is, and handing an address to the desktop.
#pragma once

#include <string>
#include <string_view>

namespace skl {

const std::string& Win32_GetExecutablePath();

// The path up to its last '/' or '\'; empty when it has none.
std::string Support_DirectoryOf(std::string_view path, bool keep_separator);

// Without a trailing separator.
std::string Support_GetCurrentDirectory();

// $HOME, or the one of the user's account for a process that is started without it.
std::string Support_GetHomeDirectory();

// The folder of the data file, ending in '/'. It is the executable's until a game file is set.
std::string Win32_GetGameFileDirectory();
void System_SetGameFile(const std::string& path);

// The save area, ending in '/': the folder of the game's name under $XDG_DATA_HOME. It may not exist yet.
std::string Win32_GetSavePrePend();
void System_SetSaveName(const std::string& name);
// Puts the save area somewhere else; the empty text undoes that.
void System_SetSaveFolder(const std::string& folder);

// "NOT SUPPORTED" when the machine has none.
std::string OS_GetMachineIdentity();

// The kernel's major version in the upper 16 bits, its minor version in the lower.
int OS_GetVersion();

// Starts the desktop's program for an address or an absolute path. False when it could not be started.
bool OS_OpenURL(const std::string& address);

}  // namespace skl
