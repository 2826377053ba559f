// The one way in which this layer opens files.
#pragma once

#include <string>

// The file's number, or -1. Folders, pipes, sockets and devices are refused before they are opened: a pipe would wait for its other
// end, and a device may start something. The user's mask takes its part of a new file's rights away.
int OpenOrdinaryFile(const std::string& hostPath, int flags);
