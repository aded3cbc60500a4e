// Each word of a data file and of a saved game in turn is set to a boundary value. The file is refused or the
// game runs, perhaps into a script error; it never crashes, hangs or asks for much memory.
#include <cstring>

#include "runtime/loop/game_save.h"
#include "tests/support/engine_test.h"
#include "tests/support/sample_game.h"

namespace skl::test {
namespace {

class DamagedWord : public EngineTest, public testing::WithParamInterface<uint32_t> {
protected:
    DamagedWord() { game = sample_game(); }

    // `accepts` tells whether the file was taken. Both outcomes must be common, or the test proves little.
    void damage_each_word(const std::string& good, int stride,
                          const std::function<bool(const std::string&)>& accepts) {
        int outcomes[2] = {};
        for (size_t at = 0; at + sizeof(uint32_t) <= good.size(); at += stride) {
            std::string damaged = good;
            std::memcpy(&damaged[at], &GetParam(), sizeof(uint32_t));
            if (damaged == good) continue;
            EXPECT_NO_THROW(++outcomes[accepts(damaged)]) << "at byte " << at;
            dialogs.shown.clear();
            take_console();
        }
        EXPECT_GT(outcomes[false], 5);
        EXPECT_GT(outcomes[true], 5);
    }
};

TEST_P(DamagedWord, InTheDataFile) {
    damage_each_word(std::string(as_text(pack::write_game_file(game))), 4, [&](const std::string& file) {
        setup.image.emplace(file.begin(), file.end());
        try {
            boot();
            step(2);
        } catch (const StartupError&) {
            return false;
        } catch (const FatalExit&) {
        }
        return true;
    });
}

// Its fields are not aligned.
TEST_P(DamagedWord, InASavedGame) {
    boot();
    step(3);
    ASSERT_TRUE(SaveGame_Save("slot"));
    damage_each_word(save_folder.read("slot"), 1,
                     [&](const std::string& file) { return play_saved_game(*this, file); });
}

INSTANTIATE_TEST_SUITE_P(Boundary, DamagedWord,
                         testing::Values(0, 1, 0x10000, 0x10000000, 0x7FFFFFFF, 0x80000000, 0xFFFFFFFF));

}  // namespace
}  // namespace skl::test
