// The built-ins that make, edit, search and walk arrays. Most take an optional offset and length. Those
// whose names end in _ext work in place, where their namesakes give a new array.
#include "runtime/builtins/builtins.h"
#include "runtime/core/library/random.h"
#include "runtime/core/values/array_operations.h"
#include "runtime/core/values/operators.h"

namespace skl {
namespace {

enum class Access { Read, Write };

// After an error that was quiet, an empty array stands in.
ScriptArray& array_at(const Args& args, int i, Access access = Access::Read) {
    ScriptArray* array = access == Access::Write ? args.mutable_array(i) : args.array(i);
    return array ? *array : *ScriptArray::CreateEmpty();
}

// The range of the first argument that the arguments from `offset_argument` on select.
struct Selection {
    Selection(const Args& args, int offset_argument, Access access = Access::Read)
        : array(array_at(args, 0, access)), range(IndexRange::of(array.items, args, offset_argument)) {}

    std::vector<RValue> values() const { return Array_Gather(array, range); }
    std::span<RValue> in_index_order() const {
        return std::span(array.items).subspan(range.lowest(), range.count);
    }

    // The index of the first element for which `test(element, index)` holds, or -1. The test may run a script
    // that changes the array, so it gets a copy, and elements that have gone are passed over.
    template <typename Test>
    int find(Test test) const {
        for (int i = 0; i < range.count; ++i) {
            const int index = range[i];
            if (index < array.GetLength() && test(RValue(array.items[index]), index)) return index;
        }
        return -1;
    }

    template <typename Visit>
    void for_each(Visit visit) const {
        find([&](const RValue& element, int index) {
            visit(element, index);
            return false;
        });
    }

    int index_of(const RValue& value) const {
        return find([&](const RValue& element, int) { return RValue_Equal(element, value); });
    }

    // Gives the number of values.
    size_t store(const std::vector<RValue>& replacements) const {
        Array_Scatter(array, range, replacements);
        return replacements.size();
    }

    ScriptArray& array;
    const IndexRange range;
};

// The function in the second argument.
class Callback {
public:
    Callback(ZVObjectBase* self, ZVObjectBase* other, const Args& args)
        : self_(self), other_(other), function_(args.callable(1)) {}

    template <typename... Arguments>
    RValue operator()(const Arguments&... arguments) const {
        const RValue values[] = {arguments...};
        return VM_InvokeMethodValue(self_, other_, function_, values);
    }

    auto answers(bool truth) const {
        return [this, truth](const RValue& element, int index) {
            return RValue_ToBool((*this)(element, index)) == truth;
        };
    }

private:
    ZVObjectBase* self_;
    ZVObjectBase* other_;
    RValue function_;
};

std::vector<RValue> filtered(const Selection& selection, const Callback& callback) {
    std::vector<RValue> kept;
    selection.for_each([&](const RValue& element, int index) {
        if (RValue_ToBool(callback(element, index))) kept.push_back(element);
    });
    return kept;
}

std::vector<RValue> reversed(std::vector<RValue> values) {
    std::reverse(values.begin(), values.end());
    return values;
}

bool has_two_arrays(const Args& args) {
    if (!args.has(1)) Error_Raise("%s :: needs at least 2 arguments to operate on", args.function());
    return args.has(1);
}

std::vector<RValue> concatenated(const Args& args) {
    std::vector<RValue> all;
    for (int i = 0; i < args.count(); ++i) {
        const std::vector<RValue>& items = array_at(args, i).items;
        all.insert(all.end(), items.begin(), items.end());
    }
    return all;
}

std::vector<RValue> arguments_from(const Args& args, int first) {
    return {args.from(first).begin(), args.from(first).end()};
}

// The offset -1 is the last element.
RValue element_at(const ScriptArray& array, int offset) {
    if (array.items.empty()) return RValue::undefined();
    return offset < 0 ? array.items.back() : array.items.front();
}

RValue take_element(ScriptArray& array, int offset) {
    RValue element = element_at(array, offset);
    Array_Delete(array, IndexRange::of(array.GetLength(), offset, 1));
    return element;
}

}  // namespace

SKL_BUILTIN(array_create, kAnyCount) {
    result = Array_Create(args.int32_or(0, 0), args.has(1) ? args[1] : 0);
}

SKL_BUILTIN(array_create_ext, 2) {
    const Callback callback(self, other, args);
    const RValue created = Array_Create(args.int32(0));
    std::vector<RValue>& items = created.array()->items;
    for (size_t i = items.size(); i-- > 0;) items[i] = callback(i);
    result = created;
}

SKL_BUILTIN(array_equals, 2) {
    if (args.count() != 2) return Error_Raise("array_equals :: takes 2 arguments");
    result = RValue::boolean(Array_Equals(array_at(args, 0), array_at(args, 1)));
}

SKL_BUILTIN(array_first, 1) { result = element_at(array_at(args, 0), 0); }
SKL_BUILTIN(array_last, 1) { result = element_at(array_at(args, 0), -1); }
SKL_BUILTIN(array_shift, 1) { result = take_element(array_at(args, 0, Access::Write), 0); }
SKL_BUILTIN(array_pop, 1) { result = take_element(array_at(args, 0, Access::Write), -1); }
SKL_BUILTIN(array_resize, 2) { Array_Resize(array_at(args, 0, Access::Write), args.int32(1)); }

SKL_BUILTIN(array_push, kAnyCount) {
    ScriptArray& array = array_at(args, 0, Access::Write);
    Array_Insert(array, array.GetLength(), arguments_from(args, 1));
}

SKL_BUILTIN(array_insert, kAnyCount) {
    if (args.count() < 3) return Error_Raise("array_delete :: takes at least 3 arguments.");
    Array_Insert(array_at(args, 0, Access::Write), args.int32(1), arguments_from(args, 2));
}

SKL_BUILTIN(array_delete, 3) {
    if (args.count() < 3) return Error_Raise("array_delete :: takes 3 arguments.");
    const Selection selection(args, 1, Access::Write);
    Array_Delete(selection.array, selection.range);
}

SKL_BUILTIN(array_copy, 5) {
    if (args.count() != 5) return Error_Raise("array_copy :: takes 5 arguments");
    ScriptArray& destination = array_at(args, 0, Access::Write);
    const ScriptArray& source = array_at(args, 2);
    Array_Overwrite(destination, args.int32(1), Array_Gather(source, IndexRange::of(source.items, args, 3)));
}

SKL_BUILTIN(array_sort, 2) {
    ScriptArray& array = array_at(args, 0, Access::Write);
    if (args[1].kind() == Kind::Bool) return Array_Sort(array, args.boolean(1));
    Array_Sort(array, args.callable(1), self, other);
}

SKL_BUILTIN(array_shuffle, kAnyCount) {
    const std::span<RValue> selected = Selection(args, 1).in_index_order();
    result = RValue_MakeArray({selected.begin(), selected.end()});
    Random_Shuffle(std::span(result.array()->items));
}

SKL_BUILTIN(array_shuffle_ext, kAnyCount) {
    Random_Shuffle(Selection(args, 1, Access::Write).in_index_order());
}

SKL_BUILTIN(array_reverse, kAnyCount) { result = RValue_MakeArray(reversed(Selection(args, 1).values())); }

SKL_BUILTIN(array_reverse_ext, kAnyCount) {
    const Selection selection(args, 1, Access::Write);
    result = selection.store(reversed(selection.values()));
}

SKL_BUILTIN(array_unique, kAnyCount) {
    result = RValue_MakeArray(Values_Distinct(Selection(args, 1).values()));
}

SKL_BUILTIN(array_unique_ext, kAnyCount) {
    const Selection selection(args, 1, Access::Write);
    result = selection.store(Values_Distinct(selection.values()));
}

SKL_BUILTIN(array_concat, kAnyCount) {
    if (has_two_arrays(args)) result = RValue_MakeArray(concatenated(args));
}

SKL_BUILTIN(array_union, kAnyCount) {
    if (has_two_arrays(args)) result = RValue_MakeArray(Values_Distinct(concatenated(args)));
}

SKL_BUILTIN(array_intersection, kAnyCount) {
    if (!has_two_arrays(args)) return;
    std::vector<RValue> common = Values_Distinct(array_at(args, 0).items);
    for (int i = 1; i < args.count(); ++i) {
        ValueSet present;
        for (const RValue& value : array_at(args, i).items) present.insert(value);
        std::erase_if(common, [&](const RValue& value) { return !present.contains(value); });
    }
    result = RValue_MakeArray(std::move(common));
}

SKL_BUILTIN(array_get_index, kAnyCount) { result = Selection(args, 2).index_of(args[1]); }
SKL_BUILTIN(array_contains, kAnyCount) {
    result = RValue::boolean(Selection(args, 2).index_of(args[1]) >= 0);
}

SKL_BUILTIN(array_contains_ext, kAnyCount) {
    const Selection selection(args, 3);
    const std::vector<RValue> wanted = array_at(args, 1).items;
    const auto present = [&](const RValue& value) { return selection.index_of(value) >= 0; };
    const bool needs_all = args.boolean_or(2, false) || wanted.empty();
    result = RValue::boolean(needs_all ? std::all_of(wanted.begin(), wanted.end(), present)
                                       : std::any_of(wanted.begin(), wanted.end(), present));
}

SKL_BUILTIN(array_find_index, kAnyCount) {
    result = Selection(args, 2).find(Callback(self, other, args).answers(true));
}

SKL_BUILTIN(array_any, kAnyCount) {
    result = RValue::boolean(Selection(args, 2).find(Callback(self, other, args).answers(true)) >= 0);
}

SKL_BUILTIN(array_all, kAnyCount) {
    result = RValue::boolean(Selection(args, 2).find(Callback(self, other, args).answers(false)) < 0);
}

SKL_BUILTIN(array_foreach, kAnyCount) { Selection(args, 2).for_each(Callback(self, other, args)); }

SKL_BUILTIN(array_filter, kAnyCount) {
    const Selection selection(args, 2);
    result = RValue_MakeArray(filtered(selection, Callback(self, other, args)));
}

SKL_BUILTIN(array_filter_ext, kAnyCount) {
    const Selection selection(args, 2, Access::Write);
    result = selection.store(filtered(selection, Callback(self, other, args)));
}

SKL_BUILTIN(array_map, kAnyCount) {
    const Selection selection(args, 2);
    const Callback callback(self, other, args);
    std::vector<RValue> mapped;
    selection.for_each([&](const RValue& element, int index) { mapped.push_back(callback(element, index)); });
    result = RValue_MakeArray(std::move(mapped));
}

SKL_BUILTIN(array_map_ext, kAnyCount) {
    const Selection selection(args, 2, Access::Write);
    const Callback callback(self, other, args);
    selection.for_each([&](const RValue& element, int index) {
        RValue_ArrayStoreAt(selection.array, callback(element, index), index);
    });
    result = selection.range.count;
}

SKL_BUILTIN(array_copy_while, kAnyCount) {
    const Selection selection(args, 2);
    const Callback callback(self, other, args);
    std::vector<RValue> copied;
    selection.find([&](const RValue& element, int index) {
        if (!RValue_ToBool(callback(element, index))) return true;
        copied.push_back(element);
        return false;
    });
    result = RValue_MakeArray(std::move(copied));
}

SKL_BUILTIN(array_reduce, kAnyCount) {
    const Selection selection(args, 3);
    const Callback callback(self, other, args);
    std::optional<RValue> total;
    if (args.has(2)) total = args[2];
    selection.for_each([&](const RValue& element, int index) {
        total = total ? callback(*total, element, index) : element;
    });
    if (!total) return Error_Raise("array_reduce :: called with both empty array and no initial value");
    result = *total;
}

}  // namespace skl
