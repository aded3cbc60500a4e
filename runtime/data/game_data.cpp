#include "runtime/data/game_data.h"

#include "runtime/base/bytes.h"
#include "runtime/base/text.h"

namespace skl {

const CCode* Data_CodeAt(int index) {
    if (index == -1) return nullptr;
    if (static_cast<size_t>(index) >= g_GameData.code.size()) {
        throw ReadError(format("there is no code record %d", index));
    }
    return g_GameData.code[index];
}

}  // namespace skl
