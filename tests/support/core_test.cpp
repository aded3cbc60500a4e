#include "tests/support/core_test.h"

#include <deque>
#include <fstream>
#include <mutex>
#include <random>
#include <sstream>

#include "runtime/core/calls/builtin.h"
#include "runtime/core/core.h"
#include "runtime/core/reports/console.h"
#include "runtime/data/game_data.h"

#ifdef __SANITIZE_ADDRESS__
// What a graphics driver holds in its globals looks leaked once it is unloaded, so libraries stay loaded.
extern "C" int dlclose(void*) { return 0; }
#endif

namespace skl {

bool operator==(const RValue& a, const RValue& b) {
    if (a.kind() != b.kind()) return false;
    if (a.is_string()) return a.text() == b.text();
    if (a.is_array()) return a.array() == b.array() || a.array()->items == b.array()->items;
    return a.is_real() ? a.real() == b.real() : a.bits() == b.bits();
}

void PrintTo(const RValue& value, std::ostream* out) {
    *out << RValue_KindName(value) << ' '
         << (value.is_real() ? format("%.17g", value.real()) : RValue_ToText(value));
}

}  // namespace skl

namespace skl::test {
namespace {

std::deque<CCode> g_functions;

std::mutex g_console_lock;
std::string g_console;

void capture(std::string_view text) {
    const std::scoped_lock lock(g_console_lock);
    g_console += text;
}

}  // namespace

RValue call_on(ZVObjectBase* self, std::string_view name, const std::vector<RValue>& arguments) {
    const int id = Builtin_Find(name);
    if (id < 0) throw std::logic_error("there is no built-in " + std::string(name));
    return VM_CallFunction(self, self, id, arguments);
}

std::string error_of(const std::function<void()>& action) {
    try {
        action();
        return "";
    } catch (const ZVSKLException& error) {
        return error.message;
    }
}

TempFolder::TempFolder() {
    std::random_device random;
    do {
        path_ = std::filesystem::temp_directory_path() / format("skelvane-test-%08x", random());
    } while (!std::filesystem::create_directory(path_));
}

TempFolder::~TempFolder() {
    std::error_code ignored;
    std::filesystem::remove_all(path_, ignored);
}

void TempFolder::write(const std::string& name, std::string_view contents) const {
    std::filesystem::create_directories((path_ / name).parent_path());
    std::ofstream(path_ / name, std::ios::binary) << contents;
}

std::string TempFolder::read(const std::string& name) const {
    std::ostringstream contents;
    contents << std::ifstream(path_ / name, std::ios::binary).rdbuf();
    return contents.str();
}

CoreTest::CoreTest() {
    Console_SetStandardOutput(false);
    g_ReleaseConsole.SetListener(capture);
    g_DebugConsole.SetListener(capture);
    take_console();
    g_GameData = {};
    Core_Reset();
    InitSKLFunctions();
}

CoreTest::~CoreTest() {
    Core_Reset();
    g_functions.clear();
}

const CCode& CoreTest::define(const std::string& name, Body body) {
    return g_functions.emplace_back(name,
                                    [body](SKL_NATIVE_PARAMETERS) { result = body(self, other, args); });
}

RValue CoreTest::method(std::function<RValue(const Args&)> body) {
    // The name sorts behind all others, so no id that was handed out moves.
    const CCode& code = define(format("skl_Script_~%03zu", g_functions.size()),
                               [body](ZVObjectBase*, ZVObjectBase*, const Args& args) { return body(args); });
    return Method_Create(code.script_id(), nullptr);
}

std::string CoreTest::take_console() {
    const std::scoped_lock lock(g_console_lock);
    return std::exchange(g_console, "");
}

}  // namespace skl::test
