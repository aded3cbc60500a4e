#include "runtime/storage/highscore.h"

#include <algorithm>
#include <array>

#include "runtime/base/utf8.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr std::string_view kFileName = "hiscore.dat";
constexpr std::string_view kMagic = "HISC";
constexpr size_t kLongestName = 256;
constexpr size_t kNameAlignment = 4;
constexpr uint8_t kNameFiller = 0xF0;

struct HighScoreEntry {
    std::string name = "<nobody>";
    int score = 0;
};

struct HighScores {
    std::array<HighScoreEntry, kHighScorePlaces> rows;
    bool changed = false;
} g_scores;

bool is_place(int place) { return place >= 1 && place <= kHighScorePlaces; }

std::string shortened(std::string_view name) {
    size_t end = 0;
    while (end < name.size() && end + utf8_char_size(name, end) <= kLongestName)
        end += utf8_char_size(name, end);
    return std::string(name.substr(0, end));
}

void read_rows(ByteReader file) {
    if (as_text(file.bytes(kMagic.size())) != kMagic || file.u32() > file.all().size()) return;
    for (HighScoreEntry& row : g_scores.rows) {
        const uint32_t length = file.u32();
        if (length > kLongestName) return;
        const std::string name(as_text(file.bytes(length)));
        file.align(kNameAlignment);
        const int score = file.i32();
        row = {name, score};
    }
}

}  // namespace

void HighScore_Clear(bool counts_as_change) { g_scores = {{}, counts_as_change}; }

void HighScore_Add(std::string_view name, int score) {
    auto& rows = g_scores.rows;
    const auto place =
        std::ranges::find_if(rows, [score](const HighScoreEntry& row) { return row.score < score; });
    if (place == rows.end()) return;
    std::move_backward(place, rows.end() - 1, rows.end());
    *place = {shortened(name), score};
    g_scores.changed = true;
}

std::string HighScore_GetName(int place) { return is_place(place) ? g_scores.rows[place - 1].name : ""; }
int HighScore_GetValue(int place) { return is_place(place) ? g_scores.rows[place - 1].score : 0; }

void HighScore_Load() {
    g_scores.changed = false;
    try {
        if (const std::optional<Bytes> file = LoadSave_ReadSaveFile(kFileName)) read_rows(ByteReader(*file));
    } catch (const ReadError&) {
        // The rows before the damage stay.
    }
}

void HighScore_Save() {
    if (!g_scores.changed) return;
    ByteWriter file;
    file.bytes(as_bytes(kMagic));
    file.u32(0);
    for (const HighScoreEntry& row : g_scores.rows) {
        file.u32(static_cast<uint32_t>(row.name.size()));
        file.bytes(as_bytes(row.name));
        while (file.size() % kNameAlignment != 0) file.u8(kNameFiller);
        file.i32(row.score);
    }
    file.patch_u32(kMagic.size(), static_cast<uint32_t>(file.size()));
    g_scores.changed = !LoadSave_WriteOrReport(kFileName, file.data());
}

}  // namespace skl
