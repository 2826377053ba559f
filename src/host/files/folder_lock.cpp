/*
 * Locks a folder by an exclusive flock on its descriptor; closing that lets the next waiter in.
 */
#include "host/files/folder_lock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

cFolderLock::cFolderLock(const std::string& hostPath) : m_folder(open(hostPath.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
{
    if (m_folder >= 0)
        flock(m_folder, LOCK_EX);
}

cFolderLock::~cFolderLock()
{
    if (m_folder >= 0)
        close(m_folder);
}
