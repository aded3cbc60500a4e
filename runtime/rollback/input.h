// A player's input as a block of bits. The devices are sampled into it once a frame, and the game reads only
// what the session hands back, so that a frame can run again on the same input.
#pragma once

#include "runtime/base/bytes.h"
#include "runtime/core/values/object.h"

namespace skl {

// Each member is a label, and holds a code or an array of codes. After an error the old definition stays.
void RollbackInput_Define(const ZVObjectBase& definition);
// When nothing is defined.
void RollbackInput_UseDefaults();
// Labels that a sync test reads straight from the devices for that player.
void RollbackInput_DefineMock(int player, const ZVObjectBase& definition);

// In bytes, for one player.
size_t RollbackInput_Size();
// Moves the position, which counts bits, past what it reads.
uint32_t RollbackInput_ReadBits(ByteView block, int code, int& position);

void RollbackInput_AllocateBuffers(int player_count);
void RollbackInput_FreeBuffers();
// The definitions too.
void RollbackInput_Reset();

Bytes RollbackInput_CollectLocal();

// Of all players: the session fills the first, and a saved state holds the second.
std::span<uint8_t> RollbackInput_Incoming();
std::span<uint8_t> RollbackInput_Last();
// Makes the incoming input that of the running frame.
void RollbackInput_AcceptFrame();

// A member for each label, and for a button also its "_pressed" and "_released". Null after an error.
ZVObjectBase* RollbackInput_BuildStruct(int player, bool with_mocks);

}  // namespace skl
