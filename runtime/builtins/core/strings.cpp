// The built-ins for text.
#include "runtime/builtins/core/strings.h"

#include "runtime/builtins/builtins.h"
#include "runtime/core/library/strings.h"
#include "runtime/core/values/array_operations.h"

namespace skl {
namespace {

bool is_letter(char c) { return ascii_lower(c) >= 'a' && ascii_lower(c) <= 'z'; }
bool is_letter_or_digit(char c) { return is_letter(c) || is_digit(c); }

// A zero byte ends a text.
std::string up_to_zero(const std::string& bytes) { return bytes.c_str(); }

// By value: printing a struct runs its toString, which may change the array that the values came from.
std::vector<std::string> texts_of(std::vector<RValue> values, const char* function) {
    const Args items(values, function);
    std::vector<std::string> texts;
    for (int i = 0; i < items.count(); ++i) texts.push_back(items.string(i));
    return texts;
}

std::vector<std::string> texts_from(const Args& args, int first) {
    return texts_of({args.from(first).begin(), args.from(first).end()}, args.function());
}

const ScriptArray* array_argument(const Args& args, int i, const char* function) {
    if (!args[i].is_array()) Error_Raise("%s :: argument %d is not an array", function, i);
    return args[i].array();
}

// The argument `i` is an array, and an offset and a length may follow it.
std::string join_range(std::string_view delimiter, const Args& args, int i) {
    const ScriptArray* array = array_argument(args, i, "string_build_ext");
    if (!array) return "";
    const IndexRange range = IndexRange::of(array->items, args, i + 1);
    return String_Join(delimiter, texts_of(Array_Gather(*array, range), args.function()));
}

enum TrimmedEnds { kStart = 1, kEnd = 2 };

RValue trim(const Args& args, int ends, const char* count_error) {
    if (args.count() != 1 && args.count() != 2) {
        Error_Raise("%s function expects either 1 or 2 arguments", count_error);
        return RValue::undefined();
    }
    const std::string whole = args.string(0);
    std::string_view text = whole;
    if (args.count() == 1) {
        if (ends & kStart) text = String_TrimStart(text);
        return ends & kEnd ? String_TrimEnd(text) : text;
    }

    const ScriptArray* array = args.array(1);
    if (!array || !std::all_of(array->items.begin(), array->items.end(), std::mem_fn(&RValue::is_string))) {
        Error_Raise("%s :: argument1 should be an array of strings", args.function());
        return RValue::undefined();
    }
    const std::vector<std::string> set = texts_of(array->items, args.function());
    if (ends & kStart) text = String_TrimStartOfSet(text, set);
    return ends & kEnd ? String_TrimEndOfSet(text, set) : text;
}

RValue split(const Args& args, const std::vector<std::string>& delimiters) {
    const std::string text = args.string(0);
    const bool remove_empty = args.boolean_or(2, false);
    const double most_splits = args.real_or(3, INT32_MAX);
    if (most_splits <= 0 || String_Join("", delimiters).empty()) return RValue_MakeArray({args[0]});
    const std::vector<std::string_view> pieces = String_Split(text, delimiters, remove_empty, most_splits);
    return RValue_MakeArray({pieces.begin(), pieces.end()});
}

}  // namespace

std::string Arguments_ToText(const Args& args) {
    if (args.count() < 2 || !args[0].is_string()) return RValue_ToText(args[0]);
    return String_SubstitutePlaceholders(args[0].text(), texts_from(args, 1));
}

std::optional<std::string> Arguments_FillFromArray(const Args& args, const char* function) {
    if (!args[0].is_string()) {
        Error_Raise("%s :: argument 0 is not a string", function);
        return std::nullopt;
    }
    const ScriptArray* values = array_argument(args, 1, function);
    if (!values) return std::nullopt;
    return String_SubstitutePlaceholders(args[0].text(), texts_of(values->items, args.function()));
}

SKL_BUILTIN(string, kAnyCount) { result = Arguments_ToText(args); }
SKL_BUILTIN(string_ext, 2) { result = Arguments_FillFromArray(args, "string_ext").value_or(""); }

SKL_BUILTIN(string_format, 3) {
    result =
        args[0].is_string() ? args[0] : RValue(String_Format(args.real(0), args.int32(1), args.int32(2)));
}

SKL_BUILTIN(chr, 1) { result = String_FromCharacter(args.uint32(0)); }
SKL_BUILTIN(ansi_char, 1) { result = up_to_zero({static_cast<char>(args.int32(0))}); }
SKL_BUILTIN(ord, 1) { result = String_OrdAt(args.string(0), 1); }
SKL_BUILTIN(string_length, 1) { result = String_Length(args.string(0)); }
SKL_BUILTIN(string_char_at, 2) { result = String_CharAt(args.string(0), args.int32(1)); }
SKL_BUILTIN(string_ord_at, 2) { result = String_OrdAt(args.string(0), args.int32(1)); }
SKL_BUILTIN(string_byte_length, 1) { result = args.string(0).size(); }

SKL_BUILTIN(string_byte_at, 2) {
    const std::string text = args.string(0);
    const int size = static_cast<int>(text.size());
    result = size == 0 ? 0 : static_cast<uint8_t>(text[std::clamp(args.int32(1), 1, size) - 1]);
}

SKL_BUILTIN(string_set_byte_at, 3) {
    std::string text = args.string(0);
    const int position = args.int32(1);
    if (position < 1 || position > std::ssize(text)) {
        return Error_Raise("string_set_byte_at : index beyond end of string");
    }
    text[position - 1] = static_cast<char>(args.int32(2));
    result = up_to_zero(text);
}

SKL_BUILTIN(string_pos, 2) { result = String_Pos(args.string(0), args.string(1)); }
SKL_BUILTIN(string_pos_ext, 3) { result = String_Pos(args.string(0), args.string(1), args.int32(2)); }
SKL_BUILTIN(string_last_pos, 2) { result = String_LastPos(args.string(0), args.string(1)); }
SKL_BUILTIN(string_last_pos_ext, 3) {
    result = String_LastPos(args.string(0), args.string(1), args.int32(2));
}
SKL_BUILTIN(string_count, 2) { result = String_Count(args.string(0), args.string(1)); }
SKL_BUILTIN(string_starts_with, 2) { result = RValue::boolean(args.string(0).starts_with(args.string(1))); }
SKL_BUILTIN(string_ends_with, 2) { result = RValue::boolean(args.string(0).ends_with(args.string(1))); }

SKL_BUILTIN(string_copy, 3) { result = String_Copy(args.string(0), args.int32(1), args.int32(2)); }
SKL_BUILTIN(string_delete, 3) { result = String_Delete(args.string(0), args.int32(1), args.int32(2)); }
SKL_BUILTIN(string_insert, 3) { result = String_Insert(args.string(0), args.string(1), args.int32(2)); }
SKL_BUILTIN(string_replace, 3) {
    result = String_Replace(args.string(0), args.string(1), args.string(2), false);
}
SKL_BUILTIN(string_replace_all, 3) {
    result = String_Replace(args.string(0), args.string(1), args.string(2), true);
}
SKL_BUILTIN(string_repeat, 2) { result = String_Repeat(args.string(0), args.int32(1)); }
SKL_BUILTIN(string_lower, 1) { result = String_Lower(args.string(0)); }
SKL_BUILTIN(string_upper, 1) { result = String_Upper(args.string(0)); }
SKL_BUILTIN(string_letters, 1) { result = String_Filter(args.string(0), is_letter); }
SKL_BUILTIN(string_digits, 1) { result = String_Filter(args.string(0), is_digit); }
SKL_BUILTIN(string_lettersdigits, 1) { result = String_Filter(args.string(0), is_letter_or_digit); }
SKL_BUILTIN(string_hash_to_newline, 1) { result = String_HashToNewline(args.string(0)); }

SKL_BUILTIN(string_trim_start, kAnyCount) { result = trim(args, kStart, "string_trim_start::"); }
SKL_BUILTIN(string_trim_end, kAnyCount) { result = trim(args, kEnd, "string_trim_end ::"); }
SKL_BUILTIN(string_trim, kAnyCount) { result = trim(args, kStart | kEnd, "string_trim ::"); }

SKL_BUILTIN(string_concat, kAnyCount) {
    if (args.count() == 0) return Error_Raise("string_concat :: needs at least 1 argument to operate on");
    result = String_Join("", texts_from(args, 0));
}

SKL_BUILTIN(string_concat_ext, kAnyCount) { result = join_range("", args, 0); }
SKL_BUILTIN(string_join, kAnyCount) {
    result = args.has(1) ? String_Join(args.string(0), texts_from(args, 1)) : "";
}
SKL_BUILTIN(string_join_ext, kAnyCount) { result = args.has(1) ? join_range(args.string(0), args, 1) : ""; }
SKL_BUILTIN(string_split, kAnyCount) { result = split(args, {args.string(1)}); }

SKL_BUILTIN(string_split_ext, kAnyCount) {
    const ScriptArray* delimiters = array_argument(args, 1, "string_split_ext");
    if (delimiters) result = split(args, texts_of(delimiters->items, args.function()));
}

SKL_BUILTIN(string_foreach, kAnyCount) {
    const std::string text = args.string(0);
    const RValue callback = args.callable(1);
    const std::vector<std::string_view> characters = String_Characters(text);
    const int size = static_cast<int>(characters.size());
    const double position = args.real_or(2, 1);
    const double offset = position > 0 ? std::max(position - 1, 0.0) : position;
    const IndexRange range = IndexRange::of(size, offset, args.real_or(3, size));
    for (int i = 0; i < range.count; ++i) {
        const RValue arguments[] = {characters[range[i]], range[i] + 1};
        VM_InvokeMethodValue(self, other, callback, arguments);
    }
}

}  // namespace skl
