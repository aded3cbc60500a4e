// The built-ins of INI files, JSON and the high-score table.
#include "runtime/builtins/builtins.h"
#include "runtime/storage/files/ini.h"
#include "runtime/storage/highscore.h"
#include "runtime/storage/json.h"

namespace skl {

SKL_BUILTIN(ini_open, 1) { Ini_Open(args.string(0)); }
SKL_BUILTIN(ini_open_from_string, 1) { Ini_OpenFromString(args[0].is_string() ? args[0].text() : ""); }
SKL_BUILTIN(ini_close, 0) { result = Ini_Close(); }
SKL_BUILTIN(ini_read_string, 3) {
    result = Ini_ReadString(args.string(0), args.string(1), RValue_ToText(args[2]));
}
SKL_BUILTIN(ini_read_real, 3) { result = Ini_ReadReal(args.string(0), args.string(1), args.real(2)); }
SKL_BUILTIN(ini_write_string, 3) { Ini_WriteString(args.string(0), args.string(1), RValue_ToText(args[2])); }
SKL_BUILTIN(ini_write_real, 3) { Ini_WriteReal(args.string(0), args.string(1), args.real(2)); }
SKL_BUILTIN(ini_key_exists, 2) { result = RValue::boolean(Ini_KeyExists(args.string(0), args.string(1))); }
SKL_BUILTIN(ini_section_exists, 1) { result = RValue::boolean(Ini_SectionExists(args.string(0))); }
SKL_BUILTIN(ini_key_delete, 2) { Ini_DeleteKey(args.string(0), args.string(1)); }
SKL_BUILTIN(ini_section_delete, 1) { Ini_DeleteSection(args.string(0)); }

SKL_BUILTIN(json_encode, kAnyCount) {
    const JsonLayout layout = args.boolean_or(1, false) ? JsonLayout::Pretty : JsonLayout::Compact;
    result = Json_EncodeMap(args.int32(0), layout).value_or("");
}

SKL_BUILTIN(json_decode, 1) {
    result = Json_Decode(args[0].is_string() ? args[0].text() : format("%.2f", args.real(0)));
}

SKL_BUILTIN(json_stringify, kAnyCount) {
    if (!args.has(0)) return Error_Raise("json_stringify expects a parameter");
    result = Json_Stringify(args[0], args.boolean_or(1, false));
}

SKL_BUILTIN(json_parse, 1) {
    if (!args[0].is_string()) return Error_Raise("json_parse : expects a string argument");
    const std::optional<RValue> value = Json_ParseToValue(args[0].text());
    if (!value) return Error_Raise("JSON parse error");
    result = *value;
}

SKL_BUILTIN(highscore_clear, 0) { HighScore_Clear(true); }
SKL_BUILTIN(highscore_add, 2) { HighScore_Add(args.string(0), args.int32(1)); }
SKL_BUILTIN(highscore_value, 1) { result = HighScore_GetValue(args.int32(0)); }
SKL_BUILTIN(highscore_name, 1) { result = HighScore_GetName(args.int32(0)); }

}  // namespace skl
