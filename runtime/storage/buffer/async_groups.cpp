#include "runtime/storage/buffer/async_groups.h"

#include <deque>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/convert.h"
#include "runtime/storage/async.h"
#include "runtime/storage/buffer/buffer_table.h"
#include "runtime/storage/files/areas.h"
#include "runtime/storage/files/paths.h"

namespace skl {
namespace {

constexpr std::string_view kTextOptions[] = {
    "subtitle", "slottitle", "ps4_titleid", "ps4_fingerprint", "ps5_titleid", "ps5_fingerprint", "temprloc"};
constexpr std::string_view kNumberOptions[] = {
    "savepadindex",     "saveslotsize",       "vita_outofspace_msg",     "accountindex",
    "ps_create_backup", "ps5_nospace_dialog", "ps5_retrysavewhennospace"};

struct Entry {
    std::string file;
    Bytes bytes{};                      // of a save
    std::shared_ptr<IBuffer> target{};  // of a load
    int offset = 0;
    int size = 0;
};

struct Group {
    std::string name;
    std::deque<Entry> entries;

    bool is_load() const { return !entries.empty() && entries.front().target; }
};

std::optional<Group> g_open_group;

class ASYNC_SAVE_LOAD_REQ_CONTEXT final : public HTTP_REQ_CONTEXT {
public:
    explicit ASYNC_SAVE_LOAD_REQ_CONTEXT(Group group) : group_(std::move(group)) {}

    // A game may end between the call and the event. What it saved is saved all the same.
    ~ASYNC_SAVE_LOAD_REQ_CONTEXT() override {
        for (const Entry& entry : group_.entries) {
            if (!entry.target) LoadSave_WriteOrReport(PathOf(entry), entry.bytes);
        }
    }

    AsyncResult Process() override {
        bool succeeded = true;
        for (const Entry& entry : group_.entries) {
            if (!(entry.target ? Load(entry) : LoadSave_WriteSaveFile(PathOf(entry), entry.bytes)))
                succeeded = false;
        }
        // The handler may delete the buffers.
        group_.entries.clear();
        return {kAsyncSaveLoad, DS_Map_CreateWithPairs({{"id", id}, {"status", succeeded}, {"error", 0}})};
    }

private:
    std::string PathOf(const Entry& entry) const {
        return File_IsAbsolute(entry.file) || group_.name.empty() ? entry.file
                                                                  : group_.name + "/" + entry.file;
    }

    bool Load(const Entry& entry) const {
        std::optional<Bytes> file = LoadSave_ReadEitherArea(PathOf(entry));
        if (!file) file = LoadSave_ReadEitherArea(entry.file);
        if (!file) return false;
        IBuffer& target = *entry.target;
        int size = entry.size < 0 ? INT32_MAX : entry.size;
        const int offset = std::max(entry.offset, 0);
        // A load never wraps.
        if (target.kind() == BufferKind::Wrap) size = std::min(size, target.size() - offset);
        if (size > 0) Buffer_CopyFromMemory(target, *file, 0, size, offset);
        return true;
    }

    Group group_;
};

bool mixes_areas(const Group& group) {
    const auto in_bundle = [](const Entry& entry) {
        g_DebugConsole.Output("LOAD: checking file %s\n", entry.file.c_str());
        return LoadSave_BundleFileExists(entry.file);
    };
    const bool mixed = group.entries.size() > 1 && std::ranges::any_of(group.entries, in_bundle);
    g_DebugConsole.Output("LOAD: numFiles %zu, numBundleFiles %d\n", group.entries.size(), mixed);
    return mixed;
}

int start(Group group) {
    if (group.is_load() && mixes_areas(group)) {
        Error_Raise("Do not mix buffer loads from bundle and savedata in one group.");
        return -1;
    }
    return Async_AddRequest(std::make_unique<ASYNC_SAVE_LOAD_REQ_CONTEXT>(std::move(group)), true);
}

int submit(Entry entry) {
    if (!g_open_group) return start({"default", {std::move(entry)}});
    // Of two saves to one file, the later one stands.
    std::deque<Entry>& entries = g_open_group->entries;
    entries.insert(entry.target ? entries.begin() : entries.end(), std::move(entry));
    return -1;
}

bool may_join_group(bool load) {
    if (!g_open_group || g_open_group->entries.empty() || g_open_group->is_load() == load) return true;
    Error_Raise("mixing async save and loads in the same group");
    return false;
}

}  // namespace

void Buffer_AsyncGroupBegin(const std::string& name) {
    if (g_open_group) return Error_Raise("only one buffer group at a time");
    if (name.find_first_of(" \t\r\n\\/") != std::string::npos) {
        return Error_Raise("Group name should not contain whitespace or slash characters.");
    }
    g_open_group = Group{name, {}};
}

int Buffer_AsyncGroupEnd() {
    if (g_open_group && !g_open_group->entries.empty())
        return start(*std::exchange(g_open_group, std::nullopt));
    Error_Raise(g_open_group ? "no content in group to save" : "no matching buffer_group_begin");
    return -1;
}

bool Buffer_AsyncGroupOption(const std::string& name, const RValue& value) {
    if (name == "temprloc") LoadSave_AddAllowedPath(AllowList::Write, RValue_ToText(value), true);
    if (name == "showdialog" || std::ranges::count(kTextOptions, name) > 0) return true;
    if (std::ranges::count(kNumberOptions, name) == 0) {
        g_DebugConsole.Output("unknown option %s passed to F_BUFFER_Async_Group_Option\n", name.c_str());
    }
    return false;
}

int Buffer_SaveAsync(int buffer, std::string file, int offset, int size) {
    const IBuffer* source = may_join_group(false) ? Buffer_Require(buffer) : nullptr;
    if (!source) return -1;
    ByteView bytes = source->UsedBytes().subspan(std::clamp(offset, 0, source->GetUsedSize()));
    if (size >= 0 && size < std::ssize(bytes)) bytes = bytes.first(size);
    return submit({.file = std::move(file), .bytes = {bytes.begin(), bytes.end()}});
}

int Buffer_LoadAsync(int buffer, std::string file, int offset, int size) {
    if (!may_join_group(true) || !Buffer_Require(buffer)) return -1;
    return submit({.file = std::move(file), .target = Buffer_Hold(buffer), .offset = offset, .size = size});
}

void Buffer_ResetAsyncGroups() { g_open_group.reset(); }

}  // namespace skl
