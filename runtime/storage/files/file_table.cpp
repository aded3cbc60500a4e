#include "runtime/storage/files/file_table.h"

#include <array>

#include "runtime/core/calls/deletable.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"

namespace skl {
namespace {

using Mode = LoadSaveFile::Mode;

constexpr int kSlots = 32;  // index 0 is never handed out

struct Slot {
    LoadSaveFile file;
    Mode mode;
    std::string name;

    bool read_only() const { return mode == Mode::Read || mode == Mode::ReadText; }
};

class FileTable {
public:
    static bool in_range(int index) { return index >= 1 && index < kSlots; }

    Slot* find(int index) { return in_range(index) ? slots_[index].get() : nullptr; }

    Slot* require(int index, const char* complaint) {
        Slot* slot = find(index);
        if (!slot) Error_Raise("%s", complaint);
        return slot;
    }

    int add(Slot slot) {
        for (int index = 1; index < kSlots; ++index) {
            if (slots_[index]) continue;
            slots_[index] = std::make_unique<Slot>(std::move(slot));
            return index;
        }
        Error_Raise("Cannot open another file (maximum exceeded).");
        return -1;
    }

    int open(std::string_view name, Mode mode, const char* complaint) {
        std::optional<LoadSaveFile> file = LoadSaveFile::Open(name, mode);
        if (file) return add({std::move(*file), mode, std::string(name)});
        g_DebugConsole.Output("%s %s\n", complaint, std::string(name).c_str());
        return -1;
    }

    void close(int index) {
        if (Slot* slot = find(index)) slot->file.Close();
        slots_[index].reset();
    }

private:
    std::array<Deletable<Slot>, kSlots> slots_;
};

FileTable g_text_files;
FileTable g_binary_files;

LoadSaveFile* text_file(int index, bool for_reading, const char* complaint) {
    Slot* slot = g_text_files.find(index);
    if (slot && slot->read_only() == for_reading) return &slot->file;
    Error_Raise("%s", complaint);
    return nullptr;
}

Slot* binary_file(int index) { return g_binary_files.require(index, "File is not opened."); }

}  // namespace

int FileText_Open(std::string_view name, Mode mode) {
    return g_text_files.open(name, mode, "ERROR!!! :: Failed to open file:");
}

int FileText_OpenFromString(std::string_view text) {
    return g_text_files.add({LoadSaveFile(as_bytes(text)), Mode::Read, "FileFromString"});
}

LoadSaveFile* FileText_ForReading(int index) {
    return text_file(index, true, "File is not opened for reading.");
}
LoadSaveFile* FileText_ForWriting(int index) {
    return text_file(index, false, "File not opened for writing.");
}

void FileText_Close(int index) {
    if (!FileTable::in_range(index))
        return Error_Raise("Trying to close text file that has not been opened.");
    g_text_files.close(index);
}

int FileBin_Open(std::string_view name, int mode) {
    return g_binary_files.open(name,
                               mode == 0   ? Mode::Read
                               : mode == 1 ? Mode::Write
                                           : Mode::Update,
                               "Error opening binary file");
}

LoadSaveFile* FileBin_Get(int index) {
    Slot* slot = binary_file(index);
    return slot ? &slot->file : nullptr;
}

int FileBin_ReadByte(int index) {
    Slot* slot = binary_file(index);
    if (!slot) return 0;
    const std::optional<uint8_t> byte = slot->mode == Mode::Write ? std::nullopt : slot->file.Getc();
    if (!byte) Error_Raise("Error reading byte.");
    return byte.value_or(0);
}

void FileBin_WriteByte(int index, uint8_t byte) {
    if (Slot* slot = binary_file(index); slot && !slot->read_only()) slot->file.Write({&byte, 1});
}

void FileBin_Rewrite(int index) {
    Slot* slot = g_binary_files.require(index, "Trying to rewrite unopened file.");
    if (!slot) return;
    std::optional<LoadSaveFile> fresh = LoadSaveFile::Open(slot->name, Mode::Write);
    if (!fresh) return;
    slot->file.Close();
    slot->file = std::move(*fresh);
    slot->mode = Mode::Write;
}

void FileBin_Close(int index) {
    if (g_binary_files.require(index, "Trying to close unopened file.")) g_binary_files.close(index);
}

void File_CloseAll() {
    for (int index = 1; index < kSlots; ++index) {
        g_text_files.close(index);
        g_binary_files.close(index);
    }
}

}  // namespace skl
