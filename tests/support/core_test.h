// The base of all fixtures: a clean core with the built-ins registered, captured consoles, and the means to
// call built-ins and to stand in for game functions.
#pragma once

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <ostream>

#include "runtime/core/calls/call.h"
#include "runtime/core/collector/gc.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"

namespace skl {

// For expectations: the same kind and the same contents, without tolerance. Arrays compare item by item.
bool operator==(const RValue& a, const RValue& b);
void PrintTo(const RValue& value, std::ostream* out);

}  // namespace skl

namespace skl::test {

// Calls a built-in by name.
RValue call_on(ZVObjectBase* self, std::string_view name, const std::vector<RValue>& arguments = {});
template <typename... Arguments>
RValue call(std::string_view name, const Arguments&... arguments) {
    return call_on(&GlobalObject(), name, {RValue(arguments)...});
}

template <typename... Items>
RValue array_of(const Items&... items) {
    return RValue_MakeArray({RValue(items)...});
}

// The message of the script error that the action raises, or "" when it raises none.
std::string error_of(const std::function<void()>& action);

// An empty folder that is removed with all it holds.
class TempFolder {
public:
    TempFolder();
    ~TempFolder();
    TempFolder(const TempFolder&) = delete;
    TempFolder& operator=(const TempFolder&) = delete;

    const std::filesystem::path& path() const { return path_; }
    std::string operator/(const std::string& name) const { return path_ / name; }
    void write(const std::string& name, std::string_view contents) const;
    std::string read(const std::string& name) const;  // "" when missing

private:
    std::filesystem::path path_;
};

class CoreTest : public ::testing::Test {
public:
    using Body = std::function<RValue(ZVObjectBase* self, ZVObjectBase* other, const Args& args)>;

    CoreTest();
    ~CoreTest() override;

    // Enters a function in the code table until the end of the test.
    const CCode& define(const std::string& name, Body body);

    // An unbound method that runs the body. Its id stays valid when further functions are defined this way.
    RValue method(std::function<RValue(const Args&)> body);

    // What both consoles printed since the last call.
    std::string take_console();
};

}  // namespace skl::test
