// The report, on the console, of how two saved states differ.
#pragma once

#include <deque>
#include <string>
#include <unordered_set>

#include "runtime/rollback/state/format.h"
#include "runtime/sequences/curves/curve.h"

namespace skl {

// One for each report. Throughout, `a` is of the base state and `b` of the rollback state, and a path such
// as varMap.enemy.varMap.route[2] names them.
class StateDiff {
public:
    // Throws ReadError for a damaged state.
    void DiffStates(ByteView base, ByteView rollback);

private:
    void CompareInstances(const CInstance& a, const CInstance& b);
    void CompareVariables(const std::string& path, const MemberMap& a, const MemberMap& b);
    void CompareValues(const std::string& path, const RValue& a, const RValue& b);
    void ComparePayloads(const std::string& path, const RValue& a, const RValue& b);
    void CompareArrays(const std::string& path, const RefDynamicArrayOfRValue* a,
                       const RefDynamicArrayOfRValue* b);
    void CompareObjects(const std::string& path, const ZVObjectBase* a, const ZVObjectBase* b);
    void CompareContents(const std::string& path, const ZVObjectBase& a, const ZVObjectBase& b);
    void CompareCurves(const std::string& path, const CAnimCurve& a, const CAnimCurve& b);
    void CompareChannels(const std::string& path, const CAnimCurveChannel& a, const CAnimCurveChannel& b);
    void ComparePoints(const std::string& path, const CCurvePoint& a, const CCurvePoint& b);

    // Prints a line when they differ, and tells whether they are equal.
    template <typename Field>
    bool CompareFields(const std::string& path, const Field& a, const Field& b);
    void Report(const std::string& difference) const;

    int position_ = 0;  // of the instances that are being compared
    const char* object_name_ = "";
    std::unordered_set<const RValue*> seen_;
    std::deque<RValue> selves_;  // of methods, which do not hold them as values: seen_ needs their addresses
    int depth_ = 0;
};

}  // namespace skl
