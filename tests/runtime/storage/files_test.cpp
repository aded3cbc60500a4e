#include <sched.h>
#include <sys/mount.h>
#include <sys/resource.h>
#include <unistd.h>
#include <zip.h>

#include <csignal>
#include <fstream>

#include "runtime/data/game_data.h"
#include "runtime/data/launch_options.h"
#include "runtime/storage/files/areas.h"
#include "tests/runtime/storage/storage_test.h"

namespace skl::test {
namespace {

namespace fs = std::filesystem;
using testing::ElementsAre;
using testing::HasSubstr;

class Files : public StorageTest {
public:
    static std::vector<std::string> found(const char* mask, int attributes) {
        std::vector<std::string> names;
        for (RValue name = call("file_find_first", mask, attributes); !name.text().empty();
             name = call("file_find_next")) {
            names.push_back(name.text());
        }
        return names;
    }

    void write_archive(const std::vector<std::pair<std::string, std::string>>& entries) const {
        zip_t* archive = zip_open((folder / "game/a.zip").c_str(), ZIP_CREATE | ZIP_TRUNCATE, nullptr);
        for (const auto& [name, text] : entries) {
            zip_source_t* source = zip_source_buffer(archive, text.data(), text.size(), 0);
            zip_set_file_compression(archive, zip_file_add(archive, name.c_str(), source, 0), ZIP_CM_STORE,
                                     0);
        }
        ASSERT_EQ(zip_close(archive), 0);
    }
};

TEST_F(Files, NamesMapIntoTheAreasWhereverTheGameWasStarted) {
    for (const std::string& start : {folder / "game", folder / ".", folder / "save", std::string("/")}) {
        fs::current_path(start);
        for (const std::string& name : {std::string("x\\..\\sub\\a.txt"), folder / "game/sub/a.txt"}) {
            const std::string saved = LoadSave_ResolveSavePath(name);
            EXPECT_EQ(saved, folder / "save/sub/a.txt") << start;
            EXPECT_EQ(LoadSave_ResolveSavePath(saved), saved) << start;
            EXPECT_EQ(LoadSave_ResolveBundlePath(name), folder / "game/sub/a.txt") << start;
        }
    }
}

TEST_F(Files, NoNameReachesOutsideTheAreas) {
    folder.write("secret", "s");
    const std::string names[] = {"../secret",
                                 "..\\secret",
                                 folder / "secret",
                                 folder / "gameX../secret",
                                 folder / "save2/x",
                                 folder / "save/../secret",
                                 std::string("..\0/x", 5)};
    for (const std::string& name : names) {
        EXPECT_EQ(LoadSave_ResolveSavePath(name), "") << name;
        EXPECT_THAT(take_console(), HasSubstr("not allowing file operation"));
        EXPECT_EQ(call("file_text_open_read", name), -1);
        EXPECT_EQ(call("file_text_open_write", name), -1);
        EXPECT_EQ(call("file_bin_open", name, 1), -1);
        EXPECT_EQ(call("file_delete", name), kFalse);
        call("directory_destroy", name);
    }
    EXPECT_THAT(found("../*", 0x10), ElementsAre());
    EXPECT_EQ(folder.read("secret"), "s");
}

TEST_F(Files, GrantsAndTheSandboxOptionOpenOtherPlaces) {
    LoadSave_AddAllowedPath(AllowList::Write, folder / "data", true);
    LoadSave_AddAllowedPath(AllowList::Read, folder / "picked.txt", false);
    EXPECT_TRUE(LoadSave_WriteSaveFile(folder / "data/x", {}));
    EXPECT_FALSE(LoadSave_WriteSaveFile(folder / "database", {}));
    EXPECT_FALSE(LoadSave_WriteSaveFile(folder / "picked.txt", {}));
    folder.write("picked.txt", "p");
    EXPECT_EQ(call("file_exists", folder / "picked.txt"), kTrue);

    const ScopedValue sandbox_off(g_GameData.options.sandbox_off, true);
    EXPECT_TRUE(LoadSave_WriteSaveFile(folder / "database", {}));
}

TEST_F(Files, ReadsPreferTheSaveAreaAndForgiveCase) {
    fs::create_directory(folder / "game/Levels");
    folder.write("game/Levels/One.TXT", "shipped");
    EXPECT_EQ(as_text(LoadSave_ReadEitherArea("levels\\one.txt").value()), "shipped");
    const RValue file = call("file_text_open_append", "levels/one.txt");
    call("file_text_write_string", file, "+");
    call("file_text_close", file);
    EXPECT_EQ(as_text(LoadSave_ReadEitherArea("Levels/One.TXT").value()), "shipped+");
    EXPECT_EQ(folder.read("game/Levels/One.TXT"), "shipped");
}

TEST_F(Files, AWriteThatRunsOutOfRoomLeavesTheOldFileWhole) {
    folder.write("save/settings.ini", "[a]\r\nx=1\r\n");
    call("ini_open", "settings.ini");
    call("ini_write_string", "a", "x", std::string(100, 'y'));
    rlimit limit{};
    getrlimit(RLIMIT_FSIZE, &limit);
    const rlimit small{100, limit.rlim_max};  // enough for the complaint
    std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    testing::internal::CaptureStderr();
    call("ini_write_string", "SYSTEM_COMMAND", "INI_FILE_FLUSH", "NOW");
    setrlimit(RLIMIT_FSIZE, &limit);

    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("save/settings.ini: File too large\n"));
    EXPECT_THAT(take_console(), HasSubstr("Unable to write settings.ini"));
    EXPECT_EQ(folder.read("save/settings.ini"), "[a]\r\nx=1\r\n");
    EXPECT_THAT(found("*", 0), ElementsAre("settings.ini"));
    call("ini_close");
    EXPECT_THAT(folder.read("save/settings.ini"), HasSubstr("yyy"));
}

TEST_F(Files, TextIsReadByLinesAndNumbers) {
    folder.write("game/a.txt", "\xEF\xBB\xBFx\ny\r\n 1\n12.5e1xyz");
    const RValue file = call("file_text_open_read", "a.txt");
    const std::pair<const char*, RValue> steps[] = {
        {"read_string", "x"}, {"eoln", kTrue},  {"readln", "\n"},       {"readln", "y\r\n"}, {"read_real", 1},
        {"read_real", 125},   {"read_real", 0}, {"read_string", "xyz"}, {"eof", kTrue},      {"readln", ""}};
    for (const auto& [step, expected] : steps)
        EXPECT_EQ(call(std::string("file_text_") + step, file), expected) << step;
    EXPECT_EQ(error_in("file_text_writeln", file), "File not opened for writing.");
}

TEST_F(Files, WrittenNumbersReadBackTheSame) {
    const std::pair<double, const char*> numbers[] = {
        {0.5, "0.5 "},      {1234567, "1234567 "}, {1e20, "1e+20 "}, {-0.1, "-0.1 "},
        {1.0 / 3, nullptr}, {4e15 + 1, nullptr},   {5e-324, nullptr}};
    for (const auto& [number, text] : numbers) {
        const RValue out = call("file_text_open_write", "number.txt");
        call("file_text_write_real", out, number);
        call("file_text_close", out);
        if (text) {
            EXPECT_EQ(folder.read("save/number.txt"), text);
        }
        const RValue in = call("file_text_open_read", "number.txt");
        EXPECT_EQ(call("file_text_read_real", in).real(), number);
        call("file_text_close", in);
    }
}

TEST_F(Files, OpenFilesAreLimitedAndSavedAtShutdown) {
    const RValue file = call("file_text_open_write", "new/log.txt");
    call("file_text_write_string", file, "a\nb\r\n");
    call("file_text_write_real", file, 1e20);
    for (int index = 2; index <= 31; ++index) EXPECT_EQ(call("file_text_open_from_string", ""), index);
    EXPECT_EQ(error_in("file_text_open_from_string", ""), "Cannot open another file (maximum exceeded).");
    EXPECT_FALSE(exists("save/new/log.txt"));
    restart();
    EXPECT_EQ(folder.read("save/new/log.txt"), "a\r\nb\r\n1e+20 ");
}

TEST_F(Files, TheCommandLineAndTheEnvironmentAreReadable) {
    g_Launch.parameters = {"game", "-fast"};
    setenv("SKL_SAMPLE", "yes", true);
    expect_results({{"parameter_count", {}, 2},
                    {"parameter_string", {1}, "-fast"},
                    {"parameter_string", {2}, ""},
                    {"environment_get_variable", {"SKL_SAMPLE"}, "yes"},
                    {"environment_get_variable", {"SKL_ABSENT"}, ""}});
    g_Launch = {};
}

TEST_F(Files, BinaryFilesFollowTheirMode) {
    folder.write("game/b.bin", "ab");
    EXPECT_EQ(call("file_bin_open", "missing", 0), -1);
    const RValue file = call("file_bin_open", "b.bin", 2);
    EXPECT_EQ(call("file_bin_read_byte", file), 'a');
    call("file_bin_seek", file, 3);
    EXPECT_EQ(error_in("file_bin_read_byte", file), "Error reading byte.");
    call("file_bin_write_byte", file, 256 + 'z');
    EXPECT_EQ(call("file_bin_position", file), 4);
    EXPECT_EQ(call("file_bin_size", file), 4);
    call("file_bin_rewrite", file);
    EXPECT_EQ(folder.read("save/b.bin"), std::string("ab\0z", 4));
    call("file_bin_close", file);
    EXPECT_EQ(folder.read("save/b.bin"), "");
    EXPECT_EQ(error_in("file_bin_close", file), "Trying to close unopened file.");
}

TEST_F(Files, CopyingRenamingAndDestroyingLoseNothingElse) {
    folder.write("game/a", "A");
    folder.write("save/b", "B");
    EXPECT_EQ(call("file_copy", "a", "dir/a"), 0);
    fs::permissions(folder / "save/b", fs::perms::owner_read);
    EXPECT_EQ(call("file_copy", "b", "./b"), 0);
    EXPECT_EQ(call("file_copy", "missing", "b"), -1);
    EXPECT_EQ(call("file_rename", "dir/a", "b"), kFalse);
    EXPECT_EQ(call("file_rename", "a", "c"), kUndefined);
    EXPECT_EQ(call("file_rename", "b", "c"), kTrue);
    EXPECT_EQ(folder.read("save/c"), "B");
    EXPECT_EQ(call("file_delete", "c"), kTrue);
    EXPECT_EQ(call("file_exists", "c"), kFalse);

    fs::create_directory_symlink(folder / "game", folder / "save/dir/link");
    folder.write("game/shipped/c", "C");
    call("directory_destroy", "dir/link/shipped");
    EXPECT_EQ(folder.read("game/shipped/c"), "C");
    call("directory_destroy", "dir");
    EXPECT_EQ(call("directory_exists", "dir"), kFalse);
    EXPECT_EQ(folder.read("game/a"), "A");
}

TEST_F(Files, SearchesCoverBothAreas) {
    for (const char* name : {"game/a.txt", "game/both.TXT", "save/both.TXT", "save/plain"})
        folder.write(name, "");
    call("directory_create", "folder");
    fs::permissions(folder / "game/a.txt", fs::perms::owner_read);
    EXPECT_THAT(found("*.txt", 0), ElementsAre("both.TXT", "a.txt"));
    EXPECT_THAT(found("*.*", 0x10), ElementsAre("both.TXT", "folder", "plain", "a.txt"));
    EXPECT_THAT(found("?.*", 0x01), ElementsAre("a.txt"));
    EXPECT_EQ(call("file_attributes", "a.txt", 0x11), 1);

    call("file_find_first", "*.*", 0x10);
    call("file_find_close");
    EXPECT_EQ(call("file_find_next"), "");
}

TEST_F(Files, FileNamesAreTakenApart) {
    const std::array<const char*, 3> cases[] = {
        {"filename_name", "C:\\a/b.txt", "b.txt"}, {"filename_ext", "C:\\a.b\\c", ""},
        {"filename_ext", "a.b.c", ".c"},           {"filename_drive", "C:\\a", "C:"},
        {"filename_path", "a\\b/c", "a\\b/"},      {"filename_dir", "a/b/c", "a/b"},
        {"filename_path", "nowhere", ""}};
    for (const auto& [name, path, expected] : cases)
        EXPECT_EQ(call(name, path), expected) << name << ' ' << path;
    EXPECT_EQ(call("filename_change_ext", "a.b/c", "png"), "a.b/c.png");
    EXPECT_EQ(call("filename_change_ext", "a.txt", ".png"), "a.png");
}

TEST_F(Files, CsvFillsAGridAsWideAsItsFirstLine) {
    folder.write("game/t.csv", "a,\"b,\"\"c\"\"\"\r\n1\r2,3,4\n");
    const RValue grid = call("load_csv", "t.csv");
    EXPECT_EQ(call("ds_grid_width", grid), 2);
    EXPECT_EQ(call("ds_grid_height", grid), 3);
    EXPECT_EQ(call("ds_grid_get", grid, 1, 0), "b,\"c\"");
    EXPECT_EQ(call("ds_grid_get", grid, 1, 2), "3");
    EXPECT_EQ(call("load_csv", "missing.csv"), -1);
}

TEST_F(Files, ArchivesStayInsideTheirDestination) {
    write_archive({{"dir/a", "lower"},
                   {"dir/A", "upper"},
                   {"../up", "x"},
                   {"b\\..\\..\\up", "x"},
                   {"/root", "x"},
                   {"C:drive", "x"},
                   {std::string(2000, 'n'), "x"}});
    EXPECT_EQ(call("zip_unzip", "a.zip", "../outside"), 0);
    EXPECT_EQ(call("zip_unzip", "a.zip", "out"), 7);
    EXPECT_EQ(folder.read("save/out/dir/a") + folder.read("save/out/dir/A"), "lowerupper");
    EXPECT_THAT(found("out/*", 0x10), ElementsAre("dir"));
    EXPECT_FALSE(exists("save/up"));
}

TEST_F(Files, DamagedArchivesWriteNoDamagedFiles) {
    write_archive({{"bad", "payload"}, {"good", "fine"}});
    std::string bytes = folder.read("game/a.zip");
    bytes[bytes.find("payload")] = 'P';
    folder.write("game/a.zip", bytes);
    EXPECT_EQ(call("zip_unzip", "a.zip", "out"), 2);
    EXPECT_THAT(found("out/*", 0), ElementsAre("good"));
    EXPECT_THAT(take_console(), HasSubstr("Failed to read entry bad"));

    folder.write("game/a.zip", bytes.substr(0, 40));
    EXPECT_EQ(call("zip_unzip", "a.zip", "out"), 0);
}

// Only this process sees it. False where the system allows no such thing.
bool mount_small_disk(const std::string& path, const char* options) {
    const std::string user = format("0 %d 1", getuid()), group = format("0 %d 1", getgid());
    if (unshare(CLONE_NEWUSER | CLONE_NEWNS) != 0) return false;
    std::ofstream("/proc/self/uid_map") << user;
    std::ofstream("/proc/self/setgroups") << "deny";
    std::ofstream("/proc/self/gid_map") << group;
    return mount("", path.c_str(), "tmpfs", 0, options) == 0;
}

TEST_F(Files, AnArchiveFitsOnADiskWithRoomForOneMoreOfItsFiles) {
    constexpr int kNoDisk = 2;
    const std::string old(16384, 'o'), fresh(16384, 'f');
    write_archive({{"a", fresh}, {"b", fresh}, {"c", fresh}});
    const auto unpack = [&] {
        if (!mount_small_disk(folder / "save", "size=72k")) _exit(kNoDisk);
        for (const char* name : {"save/a", "save/b", "save/c"}) folder.write(name, old);
        call("zip_unzip", "a.zip", ".");
        _exit(folder.read("save/a") + folder.read("save/b") + folder.read("save/c") != fresh + fresh + fresh);
    };
    int code = 0;
    const auto keep_code = [&](int status) {
        code = WEXITSTATUS(status);
        return WIFEXITED(status);
    };
    EXPECT_EXIT(unpack(), keep_code, "");
    if (code == kNoDisk) GTEST_SKIP() << "no disk can be mounted here";
    EXPECT_EQ(code, 0);
}

}  // namespace
}  // namespace skl::test
