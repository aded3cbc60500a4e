// The file areas. Every name from a script is mapped into the bundle area, which holds the game and is only
// read, or into the save area, where every write goes. Other places are refused unless they were granted.
//
// Names may use either separator; full paths use '/'. A refused name resolves to the empty text.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "runtime/base/bytes.h"

namespace skl {

class FileReplacements;

// Until this is called, and after the reset, both areas are absent.
void LoadSave_SetAreas(std::string_view bundle_directory, std::string_view save_directory);
void LoadSave_Reset();

// With a trailing '/'.
const std::string& LoadSave_SaveDirectory();

// Resolving a result again changes nothing.
std::string LoadSave_ResolveBundlePath(std::string_view name);
std::string LoadSave_ResolveSavePath(std::string_view name);

// What exists at a resolved path, ignoring case inside the areas where it must; else the empty text.
std::string LoadSave_MatchCase(const std::string& path);

// The full path of an existing file, or the empty text. A name that matches only when case is ignored counts.
std::string LoadSave_FindBundleFile(std::string_view name);
std::string LoadSave_FindSaveFile(std::string_view name);
// The save area's copy wins.
std::string LoadSave_FindFile(std::string_view name);

inline bool LoadSave_BundleFileExists(std::string_view name) {
    return !LoadSave_FindBundleFile(name).empty();
}
inline bool LoadSave_SaveFileExists(std::string_view name) { return !LoadSave_FindSaveFile(name).empty(); }

std::optional<Bytes> LoadSave_ReadBundleFile(std::string_view name);
std::optional<Bytes> LoadSave_ReadSaveFile(std::string_view name);
// From the save area, else from the bundle area.
std::optional<Bytes> LoadSave_ReadEitherArea(std::string_view name);

// Reads on a worker, and calls `done` there.
void LoadSave_ReadBundleFileAsync(std::string_view name, std::function<void(std::optional<Bytes>)> done);

// Creates missing folders. A failed or interrupted write leaves the old file whole. With `together` the file
// is replaced when those finish.
bool LoadSave_WriteSaveFile(std::string_view name, ByteView bytes, FileReplacements* together = nullptr);
// The same, but a failure is named on the console and on standard error.
bool LoadSave_WriteOrReport(std::string_view name, ByteView bytes);
bool LoadSave_DeleteSaveFile(std::string_view name);

// By full path, outside the rules of the areas. Any thread may read.
bool LoadSave_FileExists(const std::string& path);
std::optional<Bytes> LoadSave_ReadWholeFile(const std::string& path);
void LoadSave_CreateDirectoriesFor(const std::string& file_path);

// Places outside the areas that the user or an extension has granted.
enum class AllowList { Read, Write };
void LoadSave_AddAllowedPath(AllowList list, std::string_view path, bool is_directory);
bool LoadSave_IsAllowedPath(AllowList list, std::string_view path);
bool LoadSave_IsUnderAllowedDirectory(AllowList list, std::string_view path);

}  // namespace skl
