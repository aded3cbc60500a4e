// What the files of audio built-ins share.
#pragma once

#include "runtime/audio/audio.h"
#include "runtime/builtins/builtins.h"
#include "runtime/data/launch_options.h"

namespace skl {

inline AudioFalloff read_audio_falloff(const Args& args, int first) {
    return {args.float32(first), args.float32(first + 1), args.float32(first + 2)};
}

inline RValue int32_array(const std::vector<int>& numbers) {
    std::vector<RValue> items;
    for (const int number : numbers) items.push_back(RValue::int32(number));
    return RValue_MakeArray(std::move(items));
}

}  // namespace skl

// A built-in that does nothing at all, and has no result, while the switch -noaudio is given.
#define SKL_AUDIO_BUILTIN(name, argument_count)                        \
    static void run_##name(SKL_NATIVE_PARAMETERS);                     \
    SKL_BUILTIN(name, argument_count) {                                \
        if (!g_Launch.no_audio) run_##name(result, self, other, args); \
    }                                                                  \
    static void run_##name(SKL_NATIVE_PARAMETERS)
