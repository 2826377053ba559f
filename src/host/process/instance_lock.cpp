// One instance of the program at a time: whoever locks a file of the settings folder.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <string>

#include "host/process/process.h"
#include "host/settings/settings.h"

static int lockFile = -1;

InstanceLock TakeInstanceLock(const char* name)
{
    ReleaseInstanceLock();
    const std::string path = GetSettingsFolder() + '/' + name + ".lock";
    const int         file = open(path.c_str(), O_RDONLY | O_CREAT | O_CLOEXEC, 0666);       // one that is there needs no writing
    if (file < 0)
        return InstanceLock::Failed;
    if (flock(file, LOCK_EX | LOCK_NB) == 0)
    {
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
