// Managing and searching files and folders by the names that scripts use, within the file areas.
#pragma once

#include <string>
#include <string_view>

namespace skl {

// A file whose name begins with a dot is hidden; every regular file has the archive bit.
enum FileAttribute : int {
    kFileReadOnly = 0x01,
    kFileHidden = 0x02,
    kFileDirectory = 0x10,
    kFileArchive = 0x20,
};

// From either area into the save area; says on the console what failed.
bool File_Copy(std::string_view source, std::string_view destination);
// 0 for a missing file.
int File_Attributes(std::string_view name);

// The folder part of a path; for a bare name, the folder in which the file is found, if any.
std::string File_FolderOf(std::string_view path, bool keep_separator);

bool Directory_Exists(std::string_view name);
// With all it holds. Follows no symbolic link inside the save area, on the way to the folder or below it.
bool Directory_Destroy(std::string_view name);

// One search at a time, through the save area and then the bundle area. The mask's last part may hold '*' and
// '?', and ignores case. Folders are listed when asked for; any other attribute narrows the files down to
// those that have one. These give the empty text when there is no further name.
std::string File_FindFirst(std::string_view mask, int attributes);
std::string File_FindNext();
void File_FindClose();

}  // namespace skl
