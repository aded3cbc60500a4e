#include "runtime/storage/storage.h"

#include "runtime/storage/buffer/async_groups.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/file_table.h"
#include "runtime/storage/files/ini.h"
#include "runtime/storage/files/manage.h"
#include "runtime/storage/highscore.h"
#include "runtime/storage/http.h"

namespace skl {

void Storage_Init(std::string_view bundle_directory, std::string_view save_directory) {
    LoadSave_SetAreas(bundle_directory, save_directory);
    HighScore_Clear();
    HighScore_Load();
}

void Storage_Shutdown() {
    HighScore_Save();
    HighScore_Clear();
    Ini_Close();
    File_CloseAll();
    File_FindClose();
    Buffer_ResetAsyncGroups();
    Async_Reset();
    Http_Reset();
    Buffer_FreeAll();
    DS_DestroyAll();
    LoadSave_Reset();
}

}  // namespace skl
