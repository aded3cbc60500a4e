#include "runtime/rollback/input.h"

#include <algorithm>
#include <map>

#include "runtime/core/reports/console.h"
#include "runtime/core/reports/error.h"
#include "runtime/core/values/array.h"
#include "runtime/core/values/convert.h"
#include "runtime/core/values/variables.h"
#include "runtime/rollback/input_sources.h"
#include "runtime/rollback/session/backend.h"

namespace skl {
namespace {

constexpr int kMostBits = 8 * kMostInputBytes;

struct RollbackInputDef {
    std::string label;
    int code;
};
using Definitions = std::vector<RollbackInputDef>;

struct InputState {
    Definitions definitions;  // in the order of their codes, which is that of the bits
    std::map<int, Definitions> mocks;

    int player_count = 0;
    Bytes incoming, current, previous, last;
} g_input;

int total_bits(const Definitions& definitions) {
    int bits = 0;
    for (const RollbackInputDef& definition : definitions) bits += RollbackInput_BitWidth(definition.code);
    return bits;
}

void install(Definitions definitions) {
    std::ranges::sort(definitions, {}, &RollbackInputDef::code);
    g_input.definitions = std::move(definitions);
}

bool add_definition(Definitions& definitions, const char* label, const RValue& value) {
    if (!value.is_real()) {
        Error_Raise("Input definition with label %s is not a real value or array of reals.", label);
        return false;
    }
    const int code = RValue_ToInt32(value);
    if (std::ranges::count(definitions, code, &RollbackInputDef::code) > 0) {
        Error_Raise("Input definition contains constant %d twice which is not allowed.", code);
        return false;
    }
    definitions.push_back({label, code});
    const int bits = total_bits(definitions);
    if (bits > kMostBits) {
        Error_Raise("Input definition needs more than %d bits.", kMostBits);
        return false;
    }
    g_DebugConsole.Output("Pushing '%s' with keycode '%d' to input definition, size %d bits.\n", label, code,
                          bits);
    return true;
}

// A value's highest bit comes first, but a byte fills from its lowest.
void write_bits(Bytes& block, int code, int& position, uint32_t value) {
    for (int bit = RollbackInput_BitWidth(code); bit-- > 0; ++position)
        block[position / 8] |= (value >> bit & 1) << position % 8;
}

// Of several codes under one label, the first that is not 0 counts.
void combine(ZVObjectBase& input, const std::string& name, double value) {
    RValue& member = input.LookupOwnVarForWrite(Code_Variable_MemberSlot(name));
    if (member.is_unset() || member.real() == 0) member = value;
}

void add_mock(ZVObjectBase& input, const RollbackInputDef& mock) {
    if (!InputSource_IsPresent(mock.code)) return;
    if (InputSource_IsAnalogue(mock.code)) return input.SetMember(mock.label, InputSource_Value(mock.code));
    const Switch state = InputSource_Switch(mock.code);
    input.SetMember(mock.label, RValue::boolean(state.down));
    input.SetMember(mock.label + "_pressed", RValue::boolean(state.pressed));
    input.SetMember(mock.label + "_released", RValue::boolean(state.released));
}

}  // namespace

void RollbackInput_Define(const ZVObjectBase& definition) {
    if (definition.members.size() == 0) return Error_Raise("Empty input definition.");
    Definitions definitions;
    for (const Member& member : definition.members) {
        if (member.value.is_unset()) continue;
        const RefDynamicArrayOfRValue* array = member.value.array();
        for (const RValue& code : array ? std::span(array->items) : std::span(&member.value, 1)) {
            if (!add_definition(definitions, Code_Variable_NameOf(member.slot), code)) return;
        }
    }
    install(std::move(definitions));
}

void RollbackInput_UseDefaults() {
    if (!g_input.definitions.empty()) return;
    Definitions keys = {
        {"space", vk::space}, {"up", vk::up}, {"left", vk::left}, {"down", vk::down}, {"right", vk::right}};
    for (const char letter : std::string_view("WASDZXC")) keys.push_back({{ascii_lower(letter)}, letter});
    install(std::move(keys));
}

void RollbackInput_DefineMock(int player, const ZVObjectBase& definition) {
    if (definition.members.size() == 0)
        return Error_Raise("Empty mock input definition for player_id %d.", player);
    Definitions mocks;
    for (const Member& member : definition.members) {
        if (member.value.is_unset()) continue;
        if (!member.value.is_real()) return Error_Raise("Mock definition contains non-real value.");
        mocks.push_back({Code_Variable_NameOf(member.slot), RValue_ToInt32(member.value)});
        g_DebugConsole.Output("Pushing '%s' with keycode '%d' to mock input definition for player_id %d.\n",
                              mocks.back().label.c_str(), mocks.back().code, player);
    }
    g_input.mocks[player] = std::move(mocks);
}

size_t RollbackInput_Size() { return (total_bits(g_input.definitions) + 7) / 8; }

uint32_t RollbackInput_ReadBits(ByteView block, int code, int& position) {
    uint32_t value = 0;
    for (int left = RollbackInput_BitWidth(code); left > 0; --left, ++position)
        value = value << 1 | (block[position / 8] >> position % 8 & 1);
    return value;
}

void RollbackInput_AllocateBuffers(int player_count) {
    g_input.player_count = player_count;
    for (Bytes* block : {&g_input.incoming, &g_input.current, &g_input.previous, &g_input.last})
        *block = Bytes(player_count * RollbackInput_Size());
}

void RollbackInput_FreeBuffers() { RollbackInput_AllocateBuffers(0); }
void RollbackInput_Reset() { g_input = {}; }

Bytes RollbackInput_CollectLocal() {
    Bytes block(RollbackInput_Size());
    int position = 0;
    for (const RollbackInputDef& definition : g_input.definitions)
        write_bits(block, definition.code, position, InputSource_Sample(definition.code));
    return block;
}

std::span<uint8_t> RollbackInput_Incoming() { return g_input.incoming; }
std::span<uint8_t> RollbackInput_Last() { return g_input.last; }

void RollbackInput_AcceptFrame() {
    g_input.previous = g_input.last;
    g_input.current = g_input.last = g_input.incoming;
}

ZVObjectBase* RollbackInput_BuildStruct(int player, bool with_mocks) {
    if (player < 0 || player >= g_input.player_count) {
        Error_Raise("Input player_id %d is out of range.", player);
        return nullptr;
    }
    ZVObjectBase* input = Struct_Create();
    int position = 8 * player * static_cast<int>(RollbackInput_Size());
    for (const auto& [label, code] : g_input.definitions) {
        int same_position = position;
        const uint32_t before = RollbackInput_ReadBits(g_input.previous, code, same_position);
        const uint32_t now = RollbackInput_ReadBits(g_input.current, code, position);
        combine(*input, label, InputSource_Decode(code, now));
        if (InputSource_IsAnalogue(code)) continue;
        combine(*input, label + "_pressed", now && !before);
        combine(*input, label + "_released", before && !now);
    }
    if (with_mocks) {
        for (const RollbackInputDef& mock : g_input.mocks[player]) add_mock(*input, mock);
    }
    return input;
}

}  // namespace skl
