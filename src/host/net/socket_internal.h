// What the UDP and TCP sockets share.
#pragma once

#include <netinet/in.h>

#include <cstdint>

constexpr int NO_SOCKET = -1;

sockaddr_in ToSocketAddress(uint32_t address, uint16_t port);
sockaddr_in GetBoundAddress(int handle);        // zeros when it can't be read

// Never blocks, and isn't inherited by programs that this one starts.
int  OpenSocket(int type);
bool BindSocket(int handle, uint32_t address, uint16_t port);
void CloseSocket(int* handle);

// For POLLIN or POLLOUT: 1 ready, 0 time is up, -1 error.
int WaitForSocket(int handle, short event, uint64_t microseconds);
