// File names as text, and the plain operations on folders. Nothing here knows of the file areas.
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/platform/system.h"

namespace skl {

// These accept both separators.
std::string File_GetName(std::string_view path);
std::string File_GetDrive(std::string_view path);      // "C:" or empty
std::string File_GetExtension(std::string_view path);  // with its dot
std::string File_ChangeExtension(std::string_view path, std::string_view extension);
bool File_IsAbsolute(std::string_view path);
std::vector<std::string_view> File_SplitPath(std::string_view path);  // without empty parts

// Absolute, with '/' only, and without ".", ".." or a trailing separator. Follows no links.
std::string File_FullPath(std::string_view name);
// The full path of what exists under that name in the folder, ignoring case where it must; else the empty
// text.
std::string File_MatchCase(const std::string& folder, std::string_view relative_path);
// The names in the folder, sorted.
std::vector<std::string> File_ListDirectory(const std::string& path);

// TEMP, TMP or TMPDIR, else /tmp.
const std::string& Support_GetTempDirectory();

bool Support_FileExists(const std::string& path);
bool Support_DirectoryExists(const std::string& path);
bool Support_CreateDirectoryTree(const std::string& path);
// Fails when the new path exists.
bool Support_RenameFile(const std::string& old_path, const std::string& new_path);
// Removes a symbolic link, not what it points to.
bool Support_DeleteDirectoryTree(const std::string& path);

}  // namespace skl
