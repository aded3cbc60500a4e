#include "fuzz/fuzz.h"
#include "runtime/storage/json.h"

void fuzz::prepare() {
    write_seed(
        "object",
        R"({"a":[1,-2.5e3,null,true,{"b":"\u00e9"}],"c":"@i64@7f$i64$","d":"@@nan$$","e":5000000000})");
}

void fuzz::try_input(skl::ByteView input) {
    if (const auto value = skl::Json_ParseToValue(skl::as_text(input))) skl::Json_Stringify(*value, true);
    const int map = skl::Json_Decode(skl::as_text(input));
    skl::Json_EncodeMap(map, skl::JsonLayout::Compact);
    if (map >= 0) skl::test::call("ds_map_destroy", map);
}
