// The built-ins of text files, binary files, folders and file names.
#include "runtime/builtins/builtins.h"
#include "runtime/data/launch_options.h"
#include "runtime/platform/process.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/csv.h"
#include "runtime/storage/files/file_table.h"
#include "runtime/storage/files/manage.h"
#include "runtime/storage/files/paths.h"
#include "runtime/storage/files/unzip.h"

namespace skl {

SKL_BUILTIN(file_text_open_read, 1) { result = FileText_Open(args.string(0), LoadSaveFile::Mode::ReadText); }
SKL_BUILTIN(file_text_open_write, 1) { result = FileText_Open(args.string(0), LoadSaveFile::Mode::Write); }
SKL_BUILTIN(file_text_open_append, 1) { result = FileText_Open(args.string(0), LoadSaveFile::Mode::Append); }
SKL_BUILTIN(file_text_open_from_string, 1) {
    if (!args[0].is_string()) g_DebugConsole.Output("ERROR!!! :: wrong type for filename\n");
    result = args[0].is_string() ? FileText_OpenFromString(args[0].text()) : -1;
}
SKL_BUILTIN(file_text_close, 1) { FileText_Close(args.int32(0)); }

SKL_BUILTIN(file_text_read_string, 1) {
    if (LoadSaveFile* file = FileText_ForReading(args.int32(0))) result = file->ReadString();
}
SKL_BUILTIN(file_text_read_real, 1) {
    if (LoadSaveFile* file = FileText_ForReading(args.int32(0))) result = file->ScanReal();
}
SKL_BUILTIN(file_text_readln, 1) {
    if (LoadSaveFile* file = FileText_ForReading(args.int32(0))) result = file->ReadLine();
}
SKL_BUILTIN(file_text_eof, 1) {
    if (const LoadSaveFile* file = FileText_ForReading(args.int32(0))) result = RValue::boolean(file->Eof());
}
SKL_BUILTIN(file_text_eoln, 1) {
    if (const LoadSaveFile* file = FileText_ForReading(args.int32(0))) result = RValue::boolean(file->Eoln());
}

SKL_BUILTIN(file_text_write_string, 2) {
    if (LoadSaveFile* file = FileText_ForWriting(args.int32(0))) file->Puts(args.string(1));
}
SKL_BUILTIN(file_text_write_real, 2) {
    if (LoadSaveFile* file = FileText_ForWriting(args.int32(0))) file->PutReal(args.real(1));
}
SKL_BUILTIN(file_text_writeln, 1) {
    if (LoadSaveFile* file = FileText_ForWriting(args.int32(0))) file->Puts("\r\n");
}

SKL_BUILTIN(file_bin_open, 2) { result = FileBin_Open(args.string(0), args.int32(1)); }
SKL_BUILTIN(file_bin_rewrite, 1) { FileBin_Rewrite(args.int32(0)); }
SKL_BUILTIN(file_bin_close, 1) { FileBin_Close(args.int32(0)); }
SKL_BUILTIN(file_bin_position, 1) {
    if (const LoadSaveFile* file = FileBin_Get(args.int32(0))) result = file->Tell();
}
SKL_BUILTIN(file_bin_size, 1) {
    if (const LoadSaveFile* file = FileBin_Get(args.int32(0))) result = file->size();
}
SKL_BUILTIN(file_bin_seek, 2) {
    if (LoadSaveFile* file = FileBin_Get(args.int32(0))) file->Seek(args.int32(1));
}
SKL_BUILTIN(file_bin_read_byte, 1) { result = FileBin_ReadByte(args.int32(0)); }
SKL_BUILTIN(file_bin_write_byte, 2) { FileBin_WriteByte(args.int32(0), static_cast<uint8_t>(args.int32(1))); }

SKL_BUILTIN(file_exists, 1) { result = RValue::boolean(!LoadSave_FindFile(args.string(0)).empty()); }
SKL_BUILTIN(file_delete, 1) { result = RValue::boolean(LoadSave_DeleteSaveFile(args.string(0))); }
SKL_BUILTIN(file_rename, 2) {
    const std::string old_path = LoadSave_FindSaveFile(args.string(0));
    if (!old_path.empty())
        result = RValue::boolean(Support_RenameFile(old_path, LoadSave_ResolveSavePath(args.string(1))));
}
SKL_BUILTIN(file_copy, 2) { result = File_Copy(args.string(0), args.string(1)) ? 0 : -1; }
SKL_BUILTIN(file_attributes, 2) { result = File_Attributes(args.string(0)) & args.int32(1); }
SKL_BUILTIN(file_find_first, 2) { result = File_FindFirst(args.string(0), args.int32(1)); }
SKL_BUILTIN(file_find_next, 0) { result = File_FindNext(); }
SKL_BUILTIN(file_find_close, 0) { File_FindClose(); }

SKL_BUILTIN(directory_exists, 1) { result = RValue::boolean(Directory_Exists(args.string(0))); }
SKL_BUILTIN(directory_create, 1) {
    result = RValue::boolean(Support_CreateDirectoryTree(LoadSave_ResolveSavePath(args.string(0))));
}
SKL_BUILTIN(directory_destroy, 1) { Directory_Destroy(args.string(0)); }

SKL_BUILTIN(filename_name, 1) { result = File_GetName(args.string(0)); }
SKL_BUILTIN(filename_path, 1) { result = File_FolderOf(args.string(0), true); }
SKL_BUILTIN(filename_dir, 1) { result = File_FolderOf(args.string(0), false); }
SKL_BUILTIN(filename_drive, 1) { result = File_GetDrive(args.string(0)); }
SKL_BUILTIN(filename_ext, 1) { result = File_GetExtension(args.string(0)); }
SKL_BUILTIN(filename_change_ext, 2) { result = File_ChangeExtension(args.string(0), args.string(1)); }

SKL_BUILTIN(environment_get_variable, 1) { result = Support_GetEnv(args.string(0).c_str()).value_or(""); }
SKL_BUILTIN(parameter_count, 0) { result = g_Launch.parameters.size(); }
SKL_BUILTIN(parameter_string, 1) {
    const auto index = static_cast<size_t>(args.int32(0));
    result = index < g_Launch.parameters.size() ? g_Launch.parameters[index] : "";
}

SKL_BUILTIN(load_csv, 1) {
    if (!args[0].is_string()) return Error_Raise("load_csv - parameter should be a filename");
    result = Support_LoadCsv(args[0].text());
}

SKL_BUILTIN(zip_unzip, 2) {
    std::string archive = LoadSave_FindFile(args.string(0));
    if (archive.empty()) archive = LoadSave_ResolveSavePath(args.string(0));
    result = Command_UnzipArchive(archive, LoadSave_ResolveSavePath(args.string(1))).size();
}

}  // namespace skl
