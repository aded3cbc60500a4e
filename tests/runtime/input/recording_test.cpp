#include "runtime/core/library/random.h"
#include "runtime/input/raw_stream.h"
#include "runtime/input/recorder.h"
#include "runtime/storage/compression.h"
#include "tests/runtime/input/input_test.h"

namespace skl::test {
namespace {

class Recording : public InputTest {
protected:
    // Gives what each frame saw.
    static std::vector<InputFrame> run(int frames, bool with_user) {
        std::vector<InputFrame> seen;
        for (int i = 0; i < frames; ++i) {
            if (with_user) act(i);
            frame();
            seen.push_back(IO_Frame());
        }
        return seen;
    }

    static void act(int i) {
        i % 2 ? IO_OnKeyUp('A' + i / 4) : IO_OnKeyDown('A' + i / 2);
        IO_OnMouseMove({i, -i});
        (i % 3 ? IO_OnMouseButtonUp : IO_OnMouseButtonDown)(1 + i % 5, {});
        if (i == 4) IO_OnWheelDown();
    }

    Bytes record(int flags, int frames) {
        InputRecorder_StartRecording(flags);
        run(frames, true);
        InputRecorder_Save("run.rec");
        return Zlib_Inflate(as_bytes(saves.read("run.rec"))).bytes.value();
    }
};

TEST_F(Recording, TheRawStreamPlaysBackFrameForFrame) {
    g_Launch.record_file = saves / "raw";
    IO_Init();
    IO_OnChar(U'世');
    const std::vector<InputFrame> recorded = run(20, true);
    const std::string file = saves.read("raw");
    ASSERT_EQ(file.size(), 20 * kRawFrameSize);
    EXPECT_EQ(file[4112 + 'A'], 1);
    EXPECT_EQ(ByteReader(as_bytes(file), 3 * kRawFrameSize + 5142).i32(), -3);

    g_Launch.playback_file = g_Launch.record_file;
    IO_Init();
    IO_OnKeyDown(vk::escape);
    EXPECT_TRUE(run(20, false) == recorded);
    frame();
    EXPECT_FALSE(IO_KeyDown(vk::escape));
    EXPECT_EQ(saves.read("raw"), file);
}

TEST_F(Recording, AScriptsRecordingRestoresInputAndChance) {
    Random_Seed(77);
    call("nqc_record_input_playback", kRecordMouse | kRecordKeyboard);
    const uint32_t first_draw = Random_Next();
    const std::vector<InputFrame> recorded = run(6, true);
    call("nqc_save_input_playback", "run.rec");

    IO_Init();
    call("nqc_input_playback", "run.rec");
    EXPECT_EQ(Random_Next(), first_draw);
    for (const InputFrame& expected : recorded) {
        frame();
        EXPECT_TRUE(IO_Frame().keyboard == expected.keyboard && IO_Frame().mice == expected.mice);
    }
    EXPECT_THAT(take_events(), testing::IsEmpty());
    run(2, false);
    EXPECT_THAT(take_events(), testing::ElementsAre("ReplayPlaybackStopped"));
}

TEST_F(Recording, EachFileCountsItsOwnFrames) {
    constexpr size_t kHeaderSize = 90;
    for (const auto& [flags, frame_size] : {std::pair{5, 3176}, {6, 3932}, {7, 3932}, {1, 84}}) {
        const Bytes file = record(flags, 3);
        EXPECT_EQ(file.size(), kHeaderSize + 3 * frame_size);
        EXPECT_EQ(ByteReader(file, 80).i32(), 3);
    }
}

TEST_F(Recording, ABadFileNeitherPlaysNorTouchesTheGenerator) {
    const Bytes good = record(kRecordKeyboard, 2);
    Bytes wrong_version = good;
    wrong_version[0] ^= 1;
    Bytes wild_index = good;
    wild_index[8] = 16;

    Random_Seed(5);
    const RandomState before = Random_SaveState();
    saves.write("0", "not compressed");
    saves.write("1", as_text(*Zlib_Deflate(wrong_version)));
    saves.write("2", as_text(*Zlib_Deflate(wild_index)));
    saves.write("3", as_text(*Zlib_Deflate(ByteView(good).first(84))));
    for (const char* name : {"0", "1", "2", "3", "missing"}) call("nqc_input_playback", name);
    EXPECT_TRUE(Random_SaveState() == before);
    EXPECT_THAT(take_console(), testing::HasSubstr("Version mismatch in input playback 20816 to 20817 \n"));

    InputRecorder_StartRecording(kRecordKeyboard);
    EXPECT_EQ(take_console(), "");
    InputRecorder_StartRecording(kRecordKeyboard);
    InputRecorder_StartPlayback();
    EXPECT_EQ(take_console(),
              "Input already recording, can't record\nInput already recording, can't playback\n");
}

}  // namespace
}  // namespace skl::test
