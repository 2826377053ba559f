// One instance of the program at a time: whoever locks a file of the settings folder.
#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <future>
#include <semaphore>
#include <string>
#include <thread>
#include <utility>

#include "host/process/background.h"
#include "host/process/process.h"
#include "host/settings/settings.h"

namespace
{
std::thread*          holder;           // while the lock is taken
std::binary_semaphore release{0};

std::string LockPath(const char* name)
{
    return GetSettingsFolder() + '/' + name + ".lock";
}

InstanceLock Lock(int file)
{
    if (file < 0)
        return InstanceLock::Failed;
    if (flock(file, LOCK_EX | LOCK_NB) != 0)
        return errno == EWOULDBLOCK ? InstanceLock::AlreadyRunning : InstanceLock::Failed;

    // That kind of lock can only be seen by trying to take it. This kind shows to whoever asks.
    struct flock sign{.l_type = F_RDLCK};
    fcntl(file, F_OFD_SETLK, &sign);
    return InstanceLock::Taken;
}

// A network file system locks only what is open for writing. Elsewhere somebody else's file, as a start with "sudo" leaves it, does too.
int OpenLockFile(const std::string& path)
{
    const int file = open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
    return file >= 0 ? file : open(path.c_str(), O_RDONLY | O_CLOEXEC);
}

// What a killed program's threads share stays open until the last has gone. On a busy machine that takes the display driver's idle
// ones half a minute, so the lock belongs to a thread with files of its own.
void HoldLock(const std::string& path, std::promise<InstanceLock> answer)
{
    close_range(0, UINT_MAX, CLOSE_RANGE_UNSHARE);
    const int          file   = OpenLockFile(path);
    const InstanceLock result = Lock(file);
    answer.set_value(result);
    if (result == InstanceLock::Taken)
        release.acquire();
    close(file);
}
}

InstanceLock TakeInstanceLock(const char* name)
{
    std::promise<InstanceLock> promise;
    std::future<InstanceLock>  answer = promise.get_future();
    std::thread                thread(HoldLock, LockPath(name), std::move(promise));
    const InstanceLock         result = answer.get();
    if (result == InstanceLock::Taken)
        holder = new std::thread(std::move(thread));
    else
        thread.join();
    return result;
}

// The file stays: removed, it would let a third instance lock a new one while the second waits for the old.
void ReleaseInstanceLock()
{
    if (!holder)
        return;
    release.release();
    holder->join();
    delete std::exchange(holder, nullptr);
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
