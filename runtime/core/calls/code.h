// The code table: every native function of the game, by name. The data file refers to events, creation code
// and global scripts by these names; scripts and methods also get an id.
#pragma once

#include <functional>
#include <source_location>
#include <span>
#include <string>
#include <string_view>

#include "runtime/core/calls/args.h"

namespace skl {

// Function ids: a built-in's row, kFirstScriptId + a script's index, or kFirstExtensionId + an index.
inline constexpr int kFirstScriptId = 100000;
inline constexpr int kFirstExtensionId = 500000;

// Functions with this prefix are scripts.
inline constexpr std::string_view kScriptPrefix = "skl_Script_";

// A function of the game. Constructing one enters it in the code table, where it stays until it is destroyed.
class CCode {
public:
    // It may carry constants, such as a row of a table, but no state: that lives in variables.
    using Entry = std::function<std::remove_pointer_t<NativeFunction>>;

    CCode(std::string function_name, Entry function, std::source_location place = {});
    ~CCode();
    CCode(const CCode&) = delete;
    CCode& operator=(const CCode&) = delete;

    // The function id of a script, else -1.
    int script_id() const;
    // A script's name without its prefix.
    std::string_view script_name() const;

    const std::string name;
    const Entry entry;
    const std::source_location begin;

private:
    friend class CodeTable;
    mutable int script_id_ = -1;
};

// All functions, and the scripts among them, sorted by name so that ids do not depend on link order. Throws
// when two functions have one name.
std::span<const CCode* const> Code_All();
std::span<const CCode* const> Script_Table();

const CCode* Code_Find(std::string_view name);
const CCode* Script_ByIndex(int index);

// With or without the prefix; -1 when there is none.
int Script_IdOfName(std::string_view name);

// The struct that holds a script's static variables, and is the prototype of what it constructs. Made on
// first use; null for an id that names no script.
ZVObjectBase* VM_GetScriptStatics(int script_id);

}  // namespace skl
