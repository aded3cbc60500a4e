// The socket table, whose indices name sockets and servers to scripts, and the step's poll of it.
#pragma once

#include "runtime/core/threads/thread.h"
#include "runtime/net/socket.h"

namespace skl {

inline constexpr int kSocketTableSize = 1024;
inline constexpr int kDefaultConnectTimeout = 50000;

// The debugger serves its link from another thread while a dialog is open. The functions below take the
// mutex themselves; whoever works on a socket holds it.
inline Mutex g_SocketMutex{"SocketMutex"};

inline bool g_network_async_connect = false;
inline int g_network_connect_timeout = kDefaultConnectTimeout;  // milliseconds

// These give the index, or -1. Wrong arguments and a full table raise.
// With a port, the socket is bound to it.
int Network_CreateSocket(SocketKind kind, std::optional<int> port = std::nullopt);
int Network_CreateServer(SocketKind kind, int port, int most_clients, bool raw);

// Enters the socket at the lowest free index, which becomes its id. -1 when the table is full.
int Socket_Add(std::shared_ptr<zvSocket> socket);

// Null when the entry holds no such thing.
zvSocket* Socket_Get(int index);
zvServer* Socket_GetServer(int index);
// A server stands for its listening socket.
zvSocket* Socket_GetOrListener(int index);

// To be held by an event that names these sockets. Until it is let go, their indices are not used again: what
// a script answers to the event would go to a stranger.
std::shared_ptr<const void> Socket_HoldIds(std::initializer_list<int> ids);

// Neither posts an event. A server takes its connections with it.
void Socket_DestroyIndex(int index);
// Gives the index that it had, or -1.
int FreeSocket(const zvSocket* socket);

// Framed datagrams go reliably from a socket that has that turned on.
int Network_SendUDP(int index, const std::string& host, int port, ByteView payload, bool framed);

// The frame's stage. It only posts events.
void Network_ProcessSockets();
// For while a connect holds up the frame.
void Network_PollServers();
// For while a send does: its peer may have to be heard before it reads on, or may be one of these servers.
void Network_ServeDuringSend(zvSocket& sender);

// Empties the table and restores the settings.
void Network_Shutdown();

inline constexpr int kNetworkConnected = 2;
// That, or 0.
int Network_GetConnectionState();

}  // namespace skl
