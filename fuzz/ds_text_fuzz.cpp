// Reads the input as the text form of each data structure. The text is hexadecimal, so the input stands for
// its bytes.
#include "fuzz/fuzz.h"

namespace {

using skl::RValue;
using skl::test::call;

RValue create(const std::string& kind) { return call("ds_" + kind + "_create", 2, 2); }

void write_seed_of(const std::string& kind, const char* adder, const std::vector<RValue>& arguments) {
    std::vector<RValue> all = {create(kind)};
    all.insert(all.end(), arguments.begin(), arguments.end());
    skl::test::call_on(&skl::GlobalObject(), adder, all);
    const std::string text = call("ds_" + kind + "_write", all[0]).text();
    std::string bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes += static_cast<char>(std::stoi(text.substr(i, 2), nullptr, 16));
    fuzz::write_seed(kind, bytes);
}

}  // namespace

void fuzz::prepare() {
    const RValue value =
        skl::test::array_of(1, "two", RValue::int64(3), skl::test::array_of(RValue::undefined()));
    write_seed_of("list", "ds_list_add", {value, 2});
    write_seed_of("map", "ds_map_add", {"key", value});
    write_seed_of("stack", "ds_stack_push", {value});
    write_seed_of("queue", "ds_queue_enqueue", {value});
    write_seed_of("priority", "ds_priority_add", {value, 1});
    write_seed_of("grid", "ds_grid_set", {0, 1, value});
}

void fuzz::try_input(skl::ByteView input) {
    std::string text;
    for (const uint8_t byte : input) text += skl::format("%02X", byte);
    for (const std::string kind : {"list", "map", "stack", "queue", "priority", "grid"}) {
        const RValue structure = create(kind);
        skl::test::error_of([&] {
            call("ds_" + kind + "_read", structure, text);
            call("ds_" + kind + "_read", structure, skl::as_text(input), true);
            call("ds_" + kind + "_write", structure);
        });
        call("ds_" + kind + "_destroy", structure);
    }
}
