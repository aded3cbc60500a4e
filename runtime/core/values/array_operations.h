// Editing, comparing and sorting script arrays. These change the array itself, for everyone who holds it:
// none of them copies on write.
#pragma once

#include <initializer_list>
#include <unordered_map>

#include "runtime/core/calls/call.h"
#include "runtime/core/calls/index_range.h"
#include "runtime/core/values/array.h"

namespace skl {

using ScriptArray = RefDynamicArrayOfRValue;

inline RValue Array_CreateReals(std::initializer_list<double> reals) {
    return RValue_MakeArray({reals.begin(), reals.end()});
}

// Empty for a length below 1.
RValue Array_Create(int length, const RValue& value = {});

// -1 for a value that is no array.
inline int Array_LengthOfValue(const RValue& value) {
    return value.is_array() ? value.array()->GetLength() : -1;
}

inline bool Array_Resize(ScriptArray& array, int length) { return array.Resize(std::max(length, 0)); }
void Array_Push(ScriptArray& array, RValue value);
void Array_PushValue(const RValue& array, RValue value);  // ignores what is no array

// A negative index counts from the end; one beyond the end first grows the array with zeros.
void Array_Insert(ScriptArray& array, int index, std::vector<RValue> values);
void Array_Overwrite(ScriptArray& array, int index, std::vector<RValue> values);

// The range must be one of this array.
std::vector<RValue> Array_Gather(const ScriptArray& array, IndexRange range);
void Array_Delete(ScriptArray& array, IndexRange range);

// Stores along the range, for as long as the values last; skips places that the array no longer has.
void Array_Scatter(ScriptArray& array, IndexRange range, Values values);

// Item by item, and through nested arrays, with the comparison epsilon.
bool Array_Equals(const ScriptArray& a, const ScriptArray& b);

// Whether a belongs behind b in a sort. What has no order goes last either way: texts that are not numeric
// behind the numbers, then NaN and undefined.
bool RValue_SortsAfter(const RValue& a, const RValue& b, double epsilon, bool ascending);

// Stable. A comparator gets two items and answers a positive number when the first belongs behind the other.
void Array_Sort(ScriptArray& array, bool ascending);
void Array_Sort(ScriptArray& array, const RValue& comparator, ZVObjectBase* self, ZVObjectBase* other);

// Values are the same when they hash alike and are equal, so 0.9999999 and 1 are two, but 1 and 1.000001 one.
class ValueSet {
public:
    // False when the set had it already.
    bool insert(const RValue& value);
    bool contains(const RValue& value) const;

private:
    std::unordered_multimap<uint32_t, RValue> by_hash_;
};

// The first occurrence of each.
std::vector<RValue> Values_Distinct(Values values);

}  // namespace skl
