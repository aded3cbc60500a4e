#include "runtime/storage/files/ini.h"

#include <algorithm>
#include <optional>

#include "runtime/base/utf8.h"
#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/reports/file_errors.h"
#include "runtime/storage/files/areas.h"

namespace skl {
namespace {

constexpr std::string_view kBlanks = " \t\r\n#;";
constexpr std::string_view kLineEnds = "\r\n";
constexpr std::string_view kBareValueEnds = "\r\n#;";
constexpr std::string_view kSpaces = " \t";
constexpr std::string_view kQuotes = "\"'";

bool is_one_of(char c, std::string_view set) { return set.find(c) != std::string_view::npos; }
bool has_any(std::string_view text, std::string_view set) {
    return text.find_first_of(set) != std::string_view::npos;
}

std::string without_trailing(std::string_view text, std::string_view set) {
    return std::string(text.substr(0, text.find_last_not_of(set) + 1));
}

class IniParser {
public:
    explicit IniParser(std::string_view text) : rest_(without_byte_order_mark(text)) {}

    std::list<IniSection> parse() {
        std::list<IniSection> sections;
        for (skip_blanks(); !rest_.empty(); skip_blanks()) {
            if (sections.empty() || rest_[0] == '[') {
                take_until("[");
                if (!take('[')) break;
                const std::string_view name = take_until("]");
                if (!take(']')) break;
                sections.push_front({std::string(name), {}, true});
            } else if (std::optional<IniKey> key = parse_key()) {
                sections.front().keys.push_front(std::move(*key));
            }
        }
        return sections;
    }

private:
    bool take(char expected) {
        const bool found = rest_.starts_with(expected);
        if (found) rest_.remove_prefix(1);
        return found;
    }

    std::string_view take_until(std::string_view ends) {
        const std::string_view taken = rest_.substr(0, rest_.find_first_of(ends));
        rest_.remove_prefix(taken.size());
        return taken;
    }

    // True when a line end or a comment was among them.
    bool skip_blanks() {
        bool left_line = false;
        while (!rest_.empty() && is_one_of(rest_[0], kBlanks)) {
            left_line = left_line || !is_one_of(rest_[0], kSpaces);
            if (is_one_of(rest_[0], "#;")) {
                take_until(kLineEnds);
            } else {
                rest_.remove_prefix(1);
            }
        }
        return left_line;
    }

    std::optional<IniKey> parse_key() {
        std::string name = without_trailing(take_until("=\r\n"), kBlanks);
        if (!take('=') || skip_blanks()) return std::nullopt;
        if (rest_.empty() || !is_one_of(rest_[0], kQuotes)) {
            return IniKey{std::move(name), without_trailing(take_until(kBareValueEnds), kSpaces)};
        }
        const char quote = rest_[0];
        take(quote);
        const std::string_view line = take_until(kLineEnds);
        return IniKey{std::move(name), std::string(line.substr(0, line.find(quote)))};
    }

    std::string_view rest_;
};

// As much of the value as a line can hold.
std::string_view writable_part(std::string_view value) {
    value = value.substr(0, value.find_first_of(kLineEnds));
    const bool bare = !value.empty() && !has_any(value, kBareValueEnds) && !is_one_of(value[0], kQuotes) &&
                      trimmed(value) == value;
    // One kind of quote can stand between two of the other.
    return bare ? value : value.substr(0, std::max(value.find('"'), value.find('\'')));
}

// As it stands behind the '='.
std::string written_form(std::string_view value) {
    const std::string part(writable_part(value));
    for (const char quote : kQuotes) {
        if (!is_one_of(quote, part)) return quote + part + quote;
    }
    return part;
}

bool is_writable_section(const IniSection& section) {
    return section.was_read || !has_any(section.name, "]\r\n");
}

bool is_writable_key(std::string_view key) {
    return key.empty() || !(has_any(key, "=\r\n") || key[0] == '[' || is_one_of(key[0], kBlanks) ||
                            is_one_of(key.back(), kBlanks));
}

template <typename List>
auto find_named(List& list, std::string_view name) {
    return std::ranges::find_if(list, [name](const auto& entry) { return entry.name == name; });
}

template <typename List>
bool erase_named(List& list, std::string_view name) {
    const auto found = find_named(list, name);
    if (found == list.end()) return false;
    list.erase(found);
    return true;
}

template <typename Entry>
Entry& find_or_prepend(std::list<Entry>& list, std::string_view name) {
    const auto found = find_named(list, name);
    return found != list.end() ? *found : list.emplace_front(Entry{std::string(name), {}});
}

std::optional<IniFile> g_current;

IniFile* current(const char* action) {
    if (!g_current) Error_Raise("Trying to %s undefined INI file", action);
    return g_current ? &*g_current : nullptr;
}

const IniKey* current_key(std::string_view section, std::string_view key) {
    const IniFile* file = current("read from");
    return file ? file->FindKey(section, key) : nullptr;
}

}  // namespace

IniFile::IniFile(std::string file_name) : file_name_(std::move(file_name)) {
    const std::string path = LoadSave_FindFile(file_name_);
    if (const std::optional<Bytes> bytes = LoadSave_ReadWholeFile(path)) {
        LoadFromText(as_text(*bytes));
    } else if (!path.empty()) {
        Report_UnreadFile(path);
        const bool own = path == LoadSave_FindSaveFile(file_name_);
        g_ReleaseConsole.Output("WARNING: Unable to read %s%s\n", path.c_str(),
                                own ? "; changes to it will not be saved" : "");
        if (own) file_name_.clear();
    }
}

void IniFile::LoadFromText(std::string_view text) { sections_ = IniParser(text).parse(); }

const IniSection* IniFile::FindSection(std::string_view section) const {
    const auto found = find_named(sections_, section);
    return found == sections_.end() ? nullptr : &*found;
}

const IniKey* IniFile::FindKey(std::string_view section, std::string_view key) const {
    const IniSection* holder = FindSection(section);
    if (!holder) return nullptr;
    const auto found = find_named(holder->keys, key);
    return found == holder->keys.end() ? nullptr : &*found;
}

void IniFile::WriteValue(std::string_view section, std::string_view key, std::string_view value) {
    if (section == "SYSTEM_COMMAND") {
        dirty_ = true;
        if (key == "INI_FILE_FLUSH" && value == "NOW") Serialise();
        return;
    }
    IniSection& holder = find_or_prepend(sections_, section);
    if (!is_writable_section(holder) || !is_writable_key(key) || writable_part(value) != value) {
        g_ReleaseConsole.Output("WARNING: An INI file cannot hold all of [%s] %s\n", holder.name.c_str(),
                                std::string(key).c_str());
    }
    find_or_prepend(holder.keys, key).value = value;
    dirty_ = true;
}

bool IniFile::DeleteKey(std::string_view section, std::string_view key) {
    const auto holder = find_named(sections_, section);
    if (holder == sections_.end() || !erase_named(holder->keys, key)) return false;
    dirty_ = true;
    return true;
}

bool IniFile::DeleteSection(std::string_view section) {
    if (!erase_named(sections_, section)) return false;
    dirty_ = true;
    return true;
}

std::string IniFile::Serialise() {
    std::string text;
    for (const IniSection& section : sections_) {
        if (!is_writable_section(section)) continue;
        text += "[" + section.name + "]\r\n";
        for (const IniKey& key : section.keys) {
            if (is_writable_key(key.name)) text += key.name + "=" + written_form(key.value) + "\r\n";
        }
    }
    if (dirty_ && !file_name_.empty()) dirty_ = !LoadSave_WriteOrReport(file_name_, as_bytes(text));
    return text;
}

void Ini_Open(std::string_view file_name) {
    if (file_name.empty()) return;
    Ini_Close();
    g_current.emplace(std::string(file_name));
}

void Ini_OpenFromString(std::string_view text) {
    Ini_Close();
    g_current.emplace().LoadFromText(text);
}

std::string Ini_Close() {
    std::optional<IniFile> file = std::exchange(g_current, std::nullopt);
    return file ? file->Serialise() : "";
}

std::string Ini_ReadString(std::string_view section, std::string_view key, std::string_view fallback) {
    const IniKey* found = current_key(section, key);
    return found ? found->value : std::string(fallback);
}

double Ini_ReadReal(std::string_view section, std::string_view key, double fallback) {
    const IniKey* found = current_key(section, key);
    return found ? std::strtod(found->value.c_str(), nullptr) : fallback;
}

void Ini_WriteString(std::string_view section, std::string_view key, std::string_view value) {
    if (IniFile* file = current("write to")) file->WriteValue(section, key, value);
}

void Ini_WriteReal(std::string_view section, std::string_view key, double value) {
    Ini_WriteString(section, key, format("%f", value));
}

bool Ini_KeyExists(std::string_view section, std::string_view key) {
    return current_key(section, key) != nullptr;
}

bool Ini_SectionExists(std::string_view section) {
    const IniFile* file = current("read from");
    return file && file->FindSection(section);
}

void Ini_DeleteKey(std::string_view section, std::string_view key) {
    if (IniFile* file = current("change")) file->DeleteKey(section, key);
}

void Ini_DeleteSection(std::string_view section) {
    if (IniFile* file = current("change")) file->DeleteSection(section);
}

}  // namespace skl
