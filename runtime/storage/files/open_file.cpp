#include "runtime/storage/files/open_file.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "runtime/base/text.h"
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
    if (mode == Mode::ReadText) file.Take(contents->size() - without_byte_order_mark(file.Rest()).size());
    return file;
}

bool LoadSaveFile::Close() {
    return save_path_.empty() || LoadSave_WriteOrReport(std::exchange(save_path_, {}), buffer_.UsedBytes());
}

std::string_view LoadSaveFile::Rest() const {
    return as_text(buffer_.UsedBytes()).substr(std::min(Tell(), size()));
}

std::string_view LoadSaveFile::Take(size_t count) {
    const std::string_view taken = Rest().substr(0, count);
    Seek(Tell() + static_cast<int>(taken.size()));
    return taken;
}

bool LoadSaveFile::Eoln() const { return Eof() || Rest()[0] == '\r' || Rest()[0] == '\n'; }

std::optional<uint8_t> LoadSaveFile::Getc() {
    return Eof() ? std::nullopt : std::optional<uint8_t>(Take(1)[0]);
}

std::string LoadSaveFile::ReadString() {
    std::string text(Take(Rest().find_first_of("\r\n")));
    std::erase(text, '\xFF');
    return text;
}

std::string LoadSaveFile::ReadLine() {
    return std::string(Take(std::min(Rest().find('\n'), Rest().size()) + 1));
}

double LoadSaveFile::ScanReal() {
    constexpr std::string_view kWhiteSpace = " \t\n\v\f\r";
    Take(Rest().find_first_not_of(kWhiteSpace));
    const std::string word(Rest().substr(0, Rest().find_first_of(kWhiteSpace)));
    char* end = nullptr;
    const double value = std::strtod(word.c_str(), &end);
    Take(end - word.c_str());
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

void LoadSaveFile::PutReal(double value) {
    std::string text;
    for (int digits = 6; digits <= std::numeric_limits<double>::max_digits10; ++digits) {
        text = format("%.*g ", digits, value);
        if (std::strtod(text.c_str(), nullptr) == value) break;
    }
    Puts(text);
}

}  // namespace skl
