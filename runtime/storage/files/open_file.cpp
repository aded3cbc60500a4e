#include "runtime/storage/files/open_file.h"

#include <algorithm>
#include <utility>

#include "runtime/base/utf8.h"
#include "runtime/storage/files/areas.h"

namespace skl {

std::optional<LoadSaveFile> LoadSaveFile::Open(std::string_view name, Mode mode) {
    const bool writable = mode != Mode::Read && mode != Mode::ReadText;
    const std::string save_path = writable ? LoadSave_ResolveSavePath(name) : "";
    if (writable && save_path.empty()) return std::nullopt;

    // A file that exists but cannot be read must not be opened as an empty one, and then overwritten.
    const std::string source = mode == Mode::Write ? "" : LoadSave_FindFile(name);
    const std::optional<Bytes> contents =
        writable && source.empty() ? Bytes() : LoadSave_ReadWholeFile(source);
    if (!contents) return std::nullopt;

    LoadSaveFile file(*contents);
    file.save_path_ = save_path;
    if (writable) LoadSave_CreateDirectoriesFor(save_path);
    if (mode == Mode::Append) file.Seek(file.size());
    if (mode == Mode::ReadText) file.take(contents->size() - without_byte_order_mark(file.rest()).size());
    return file;
}

bool LoadSaveFile::Close() {
    return save_path_.empty() || LoadSave_WriteOrReport(std::exchange(save_path_, {}), buffer_.used_bytes());
}

std::string_view LoadSaveFile::rest() const {
    return as_text(buffer_.used_bytes()).substr(std::min(Tell(), size()));
}

std::string_view LoadSaveFile::take(size_t count) {
    const std::string_view taken = rest().substr(0, count);
    Seek(Tell() + static_cast<int>(taken.size()));
    return taken;
}

bool LoadSaveFile::Eoln() const { return Eof() || rest()[0] == '\r' || rest()[0] == '\n'; }

std::optional<uint8_t> LoadSaveFile::Getc() {
    return Eof() ? std::nullopt : std::optional<uint8_t>(take(1)[0]);
}

std::string LoadSaveFile::ReadString() {
    std::string text(take(rest().find_first_of("\r\n")));
    std::erase(text, '\xFF');
    return text;
}

std::string LoadSaveFile::ReadLine() {
    return std::string(take(std::min(rest().find('\n'), rest().size()) + 1));
}

double LoadSaveFile::ScanReal() {
    constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
    take(rest().find_first_not_of(kWhiteSpace));
    const std::string word(rest().substr(0, rest().find_first_of(kWhiteSpace)));
    char* end = nullptr;
    const double value = std::strtod(word.c_str(), &end);
    take(end - word.c_str());
    return value;
}

void LoadSaveFile::Puts(std::string_view text) {
    std::string converted;
    for (const char c : text) {
        if (c == '\n' && !converted.ends_with('\r')) converted += '\r';
        converted += c;
    }
    Write(as_bytes(converted));
}

}  // namespace skl
