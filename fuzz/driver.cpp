// libFuzzer's entry points.
#include "fuzz/fuzz.h"

extern "C" int LLVMFuzzerInitialize(int*, char***) {
    fuzz::engine();
    fuzz::prepare();
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    skl::test::error_of([&] { fuzz::try_input({data, size}); });
    skl::GC_Collect();
    fuzz::engine().take_console();
    return 0;
}
