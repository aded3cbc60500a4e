// Reads what RollbackStateWriter wrote, and rebuilds the arrays, structs, methods and curves in it.
#pragma once

#include <optional>
#include <unordered_map>

#include "runtime/rollback/state/format.h"

namespace skl {

// One for each state. The functions give false, or nothing, after raising an error, and throw ReadError for
// data that is cut short.
class RollbackStateReader {
public:
    // The ids of the instances that the writer was given.
    explicit RollbackStateReader(ByteReader& in, std::span<const int32_t> mapping = {})
        : in_(in), mapping_(mapping) {}

    // Only with `create` does the instance become one of the saved object. Variables that the record lacks
    // are left alone.
    bool ReadInstance(CInstance& instance, bool create);
    std::optional<RValue> ReadValue() { return ReadValue({}); }

    // Fills in the instances that did not exist yet when a value referred to them. Until then those values
    // are undefined.
    bool ResolvePending();

private:
    // Where a value is going: to an array's index, a member's slot or a method's self.
    struct Place {
        static constexpr int kBoundSelf = -1;
        void store(RValue value) const;

        ZVObjectBase* container;
        int position;
    };
    struct Pending {
        Place place;
        int id;
        int object_index;
    };
    struct Reference {
        ZVObjectBase* object = nullptr;  // null after an error
        bool complete = false;           // otherwise its contents follow
    };

    bool ReadInto(Place place);
    std::optional<RValue> ReadValue(Place place);
    std::optional<RValue> ReadPayload(Kind kind, Place place);
    std::optional<RValue> ReadInstanceReference();
    std::optional<RValue> ReadArray();
    std::optional<RValue> ReadObject(Place place);
    RValue ReadInstanceObject(Place place);
    bool ReadContents(ZVObjectBase& object);
    bool ReadVariables(ZVObjectBase& container);
    Reference ReadReference(int object_kind);
    ZVObjectBase* CreateObject(int object_kind);

    ByteReader& in_;
    std::span<const int32_t> mapping_;
    std::unordered_map<int, ZVObjectBase*> objects_;
    std::vector<Pending> pending_;
    CInstance* root_ = nullptr;
    int depth_ = 0;
};

}  // namespace skl
