#include "runtime/platform/fonts.h"

#include <ft2build.h>
#include FT_FREETYPE_H

#include <filesystem>
#include <vector>

#include "runtime/base/text.h"
#include "runtime/platform/system.h"

namespace skl {
namespace {

std::vector<std::filesystem::path> system_font_folders() {
    const std::filesystem::path home = Support_GetHomeDirectory();
    return {"/usr/share/fonts", "/usr/local/share/fonts", home / ".local/share/fonts", home / ".fonts"};
}

}  // namespace

std::string Font_FindSystemFile(std::string_view name) {
    namespace fs = std::filesystem;
    const std::string with_extension = std::string(name) + ".ttf";
    for (const fs::path& folder : system_font_folders()) {
        std::error_code error;
        for (fs::recursive_directory_iterator
                 entry(folder, fs::directory_options::skip_permission_denied, error),
             end;
             entry != end; entry.increment(error)) {
            const std::string found = entry->path().filename();
            if (!equals_ignoring_case(found, name) && !equals_ignoring_case(found, with_extension)) continue;
            if (entry->is_regular_file(error)) return entry->path();
        }
    }
    return {};
}

FreeType::FreeType() : start_error_(FT_Init_FreeType(&library_)) {}

FreeType::~FreeType() { FT_Done_FreeType(library_); }

FT_Face FreeType::open(const char* file, int pixel_size) {
    FT_Face face = nullptr;
    if (FT_New_Face(library_, file, 0, &face) != 0) return nullptr;
    FT_Set_Pixel_Sizes(face, 0, pixel_size);
    return face;
}

}  // namespace skl
