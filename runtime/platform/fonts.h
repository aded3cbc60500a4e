// Where the system keeps its fonts, and the library that reads them.
#pragma once

#include <string>
#include <string_view>

struct FT_FaceRec_;
struct FT_LibraryRec_;

namespace skl {

// All are among the packages that the game needs.
inline constexpr char kSansFontFile[] = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
inline constexpr char kMonospacedFontFile[] = "/usr/share/fonts/truetype/dejavu/DejaVuSansMono-Bold.ttf";
inline constexpr char kEastAsianFontFile[] = "/usr/share/fonts/truetype/wqy/wqy-microhei.ttc";

// The path of a file of that name, or of that name with ".ttf", in or below the system's font folders;
// else the empty text.
std::string Font_FindSystemFile(std::string_view name);

// FreeType, started. It serves one thread at a time, and closes the faces that are still open when it ends.
class FreeType {
public:
    FreeType();
    ~FreeType();
    FreeType(const FreeType&) = delete;
    FreeType& operator=(const FreeType&) = delete;

    // Null, with an error other than 0, when it could not be started.
    FT_LibraryRec_* library() const { return library_; }
    int start_error() const { return start_error_; }

    // Null when the file cannot be loaded.
    FT_FaceRec_* open(const char* file, int pixel_size);

private:
    FT_LibraryRec_* library_ = nullptr;
    int start_error_;
};

}  // namespace skl
