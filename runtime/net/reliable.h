// Reliable datagrams: each is sent again until the peer acknowledges it, and delivered once, in any order.
// Both ends must use them. Callers hold the socket mutex.
//
// A datagram is a CRC of all that follows, a type byte, three zeros, a sequence number and the payload.
#pragma once

#include <optional>
#include <string>

#include "runtime/base/bytes.h"

namespace skl {

// Gives the payload's size, or a negative number.
int Rely_Send(int socket, const std::string& host, int port, ByteView payload);

// The payload, unless the datagram is damaged, a repeat or an acknowledgement.
std::optional<ByteView> Rely_Unpack(int socket, ByteView datagram, const std::string& ip, int port);

// Once a step: acknowledges, then resends.
void Rely_RunTimers();

void Rely_ForgetSocket(int socket);
void Rely_Reset();

}  // namespace skl
