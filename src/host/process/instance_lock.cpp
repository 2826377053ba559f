// One instance of the program at a time: whoever locks a file of the settings folder.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <string>

#include "host/process/background.h"
#include "host/process/process.h"
#include "host/settings/settings.h"

static int lockFile = -1;

static std::string LockPath(const char* name)
{
    return GetSettingsFolder() + '/' + name + ".lock";
}

InstanceLock TakeInstanceLock(const char* name)
{
    ReleaseInstanceLock();
    const int file = open(LockPath(name).c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0666);       // one that is there needs no writing
    if (file < 0)
        return InstanceLock::Failed;
    if (flock(file, LOCK_EX | LOCK_NB) == 0)
    {
        // That kind of lock can only be seen by trying to take it. This kind shows to whoever asks.
        struct flock sign{.l_type = F_RDLCK};
        fcntl(file, F_OFD_SETLK, &sign);
        lockFile = file;
        return InstanceLock::Taken;
    }
    const bool held = errno == EWOULDBLOCK;
    close(file);
    return held ? InstanceLock::AlreadyRunning : InstanceLock::Failed;
}

// The file stays: removed, it would let a third instance lock a new one while the second waits for the old.
void ReleaseInstanceLock()
{
    if (lockFile >= 0)
        close(lockFile);
    lockFile = -1;
}

bool IsInstanceLockHeld(const char* name)
{
    const int file = open(LockPath(name).c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0)
        return false;
    struct flock sign{.l_type = F_WRLCK};
    const bool   held = fcntl(file, F_OFD_GETLK, &sign) == 0 && sign.l_type != F_UNLCK;
    close(file);
    return held;
}
