// The text files and the binary files that scripts have open, each under an index from 1 to 31.
#pragma once

#include "runtime/storage/files/open_file.h"

namespace skl {

// The opening functions give -1, with a console line, when the file cannot be opened, and raise when the
// table is full. The others raise for an index that is not open for the purpose, and then give null.
int FileText_Open(std::string_view name, LoadSaveFile::Mode mode);
int FileText_OpenFromString(std::string_view text);
LoadSaveFile* FileText_ForReading(int index);
LoadSaveFile* FileText_ForWriting(int index);
void FileText_Close(int index);

// Mode 0 reads, 1 writes, any other does both.
int FileBin_Open(std::string_view name, int mode);
LoadSaveFile* FileBin_Get(int index);
int FileBin_ReadByte(int index);
// Does nothing to a file that is open for reading.
void FileBin_WriteByte(int index, uint8_t byte);
// Starts the file again, empty and for writing.
void FileBin_Rewrite(int index);
void FileBin_Close(int index);

// Saves and closes whatever is still open.
void File_CloseAll();

}  // namespace skl
