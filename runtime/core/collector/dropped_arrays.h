// Arrays that no value holds any more. The collector frees them later, and until then C++ code may read them.
//
// What such an array holds still counts it as a holder. That must not make an item look shared to
// copy-on-write, or scripts could tell when the collector last ran. Structs and instances are not counted:
// what a dropped one holds looks shared until the next collection.
#pragma once

#include <vector>

namespace skl {

class RefDynamicArrayOfRValue;

class DroppedArrays {
public:
    // The last value that held the array is gone.
    void add(RefDynamicArrayOfRValue& array);

    // From now on they do not count as holders of their items.
    void settle();

    // A value holds the array again, and so the array its items.
    static void revive(RefDynamicArrayOfRValue& array);

    // Makes every count agree with the values that exist again, and forgets all arrays.
    void restore();

private:
    std::vector<RefDynamicArrayOfRValue*> dropped_;
    std::vector<RefDynamicArrayOfRValue*> settled_;
};

}  // namespace skl
