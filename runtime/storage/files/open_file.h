// A file that is held in memory while it is open. Nothing reaches the disk before it is closed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/storage/buffer/buffer.h"

namespace skl {

class LoadSaveFile {
public:
    enum class Mode {
        Read,
        ReadText,  // skips a byte-order mark
        Write,     // starts empty
        Update,    // keeps what the file holds
        Append,
    };

    // The save area's copy is read first, and written always. Nothing when a file to read is missing or a
    // file to write is refused.
    static std::optional<LoadSaveFile> Open(std::string_view name, Mode mode);
    // For reading only.
    explicit LoadSaveFile(ByteView contents) : buffer_(contents) {}

    // Saves a writable file; false, with a console line, when that fails.
    bool Close();

    int size() const { return buffer_.GetUsedSize(); }
    int Tell() const { return buffer_.position(); }
    void Seek(int position) { buffer_.Seek(SeekBase::Start, position); }
    bool Eof() const { return Rest().empty(); }
    bool Eoln() const;

    // Nothing at the end.
    std::optional<uint8_t> Getc();
    // Up to the next CR or LF, which stays unread.
    std::string ReadString();
    // Up to and including the next LF.
    std::string ReadLine();
    // Skips white space; 0 when no number follows.
    double ScanReal();

    void Write(ByteView bytes) { buffer_.WriteData(bytes); }
    // Writes a lone LF as CR LF.
    void Puts(std::string_view text);
    // With the fewest digits, from six up, that read back as the same number, and a space.
    void PutReal(double value);

private:
    std::string_view Rest() const;
    std::string_view Take(size_t count);

    IBuffer buffer_;
    std::string save_path_;  // empty unless writable
};

}  // namespace skl
