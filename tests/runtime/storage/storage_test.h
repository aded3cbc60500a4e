// The fixture of this folder: both file areas in a temporary folder, and a log of asynchronous events.
#pragma once

#include <map>

#include "runtime/storage/async.h"
#include "runtime/storage/storage.h"
#include "tests/support/builtin_cases.h"

namespace skl::test {

class StorageTest : public CoreTest {
public:
    struct Event {
        int number;
        std::map<std::string, RValue> fields;
    };

    StorageTest() {
        std::filesystem::create_directories(folder / "game");
        std::filesystem::create_directories(folder / "save");
        std::filesystem::current_path(folder / "game");
        Storage_Init(folder / "game", folder / "save");
        running_ = this;
        g_AsyncHooks.perform_event = [](int number) { running_->record(number); };
    }

    ~StorageTest() override {
        Storage_Shutdown();
        g_AsyncHooks = {};
        std::filesystem::current_path(started_in_);
    }

    void restart() {
        Storage_Shutdown();
        Storage_Init(folder / "game", folder / "save");
    }

    bool exists(const std::string& name) const { return std::filesystem::exists(folder / name); }

    template <typename... Arguments>
    static std::string error_in(const char* name, const Arguments&... arguments) {
        return error_of([&] { call(name, arguments...); });
    }

    TempFolder folder;
    std::vector<Event> events;
    std::function<void()> on_event;

private:
    void record(int number) {
        Event& event = events.emplace_back(Event{number, {}});
        if (const CDS_Map* map = DS_Map_Get(Async_LoadMap())) {
            for (const DS_MapEntry* entry : map->Entries()) event.fields[entry->key.text()] = entry->value;
        }
        if (on_event) on_event();
    }

    static inline StorageTest* running_ = nullptr;
    const std::filesystem::path started_in_ = std::filesystem::current_path();
};

}  // namespace skl::test
