/*
 * Lets programs of one user meet through names in a private folder: a lock is a locked file,
 * shared memory a mapped file, an event a named pipe. They share one way of opening, which fails
 * when no suitable folder exists, and keep their descriptors in an owner that closes them.
 * TakeEvent waits for an event and a breaker together, so another thread can end the wait.
 */
#include "host/ipc/ipc.h"

#include <fcntl.h>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <cstdlib>
#include <utility>

namespace {

constexpr mode_t OWNER_ONLY = 0600;

// Empty when there is no folder that is safe from other users.
std::string Folder()
{
    // A relative path is ignored: it would lead programs with different working directories to
    // different folders.
    if (const char* given = getenv("XDG_RUNTIME_DIR"); given && *given == '/')
        return given;
    const std::string folder = "/tmp/hvn-" + std::to_string(getuid());
    // The result isn't looked at, as the folder may exist already; the test below decides.
    mkdir(folder.c_str(), 0700);
    struct stat info;
    // lstat doesn't follow a link, so a link in the folder's place is refused. So is a folder with
    // mode 0755, since 077 covers the rights of group and others.
    const bool isOurs = lstat(folder.c_str(), &info) == 0 && S_ISDIR(info.st_mode) && info.st_uid == getuid() && !(info.st_mode & 077);
    return isOurs ? folder : "";
}

cIpcFile OpenObject(const std::string& name, int flags)
{
    const std::string folder = Folder();
    // Without a folder the result is an owner of -1, which IsOpen reports as closed. The mode
    // matters only with O_CREAT.
    return cIpcFile(folder.empty() ? -1 : open((folder + "/" + name).c_str(), flags | O_RDWR | O_CLOEXEC | O_NOFOLLOW, OWNER_ONLY));
}

struct flock WholeFile()
{
    // Start and length stay 0, which means from the first byte to the end, however long the file
    // is. Locks of open files also need l_pid to be 0.
    struct flock lock{};
    lock.l_type = F_WRLCK;
    lock.l_whence = SEEK_SET;
    return lock;
}

}

cIpcFile& cIpcFile::operator=(cIpcFile&& other) noexcept
{
    Close();
    // The other is left with -1, so its destructor doesn't close the descriptor taken over here.
    m_file = std::exchange(other.m_file, -1);
    return *this;
}

void cIpcFile::Close()
{
    if (m_file >= 0)
        close(m_file);
    m_file = -1;
}

// The lock belongs to the open file, not to the process: two ends in one process keep each other out too.
bool cSharedLock::Take(const std::string& name)
{
    // Closes what this object held before, so an earlier lock is gone even if the new one is
    // refused.
    m_file = OpenObject(name, O_CREAT);
    struct flock lock = WholeFile();
    if (m_file.IsOpen() && fcntl(m_file.Get(), F_OFD_SETLK, &lock) == 0)
        return true;
    m_file.Close();
    return false;
}

bool cSharedLock::IsTaken(const std::string& name)
{
    // Not created here: a missing file means that nobody holds the lock. A file left behind means
    // nothing either, so the lock itself is asked.
    const cIpcFile file = OpenObject(name, 0);
    struct flock lock = WholeFile();
    // The call takes no lock. It sets l_type to F_UNLCK when the lock could have been had, and
    // otherwise describes the one in the way.
    return file.IsOpen() && fcntl(file.Get(), F_OFD_GETLK, &lock) == 0 && lock.l_type != F_UNLCK;
}

bool cSharedMemory::Create(const std::string& name, size_t size)
{
    const cIpcFile file = OpenObject(name, O_CREAT);
    // A new file grows from 0 to the size, filled with zeros. The mapping stays valid after the
    // descriptor closes at the end of this method.
    return file.IsOpen() && ftruncate(file.Get(), off_t(size)) == 0 && Map(file, size);
}

bool cSharedMemory::Open(const std::string& name, size_t size)
{
    return Map(OpenObject(name, 0), size);
}

// Touching a mapping behind the end of its file would end the program.
bool cSharedMemory::Map(const cIpcFile& file, size_t size)
{
    Close();
    struct stat info;
    if (!file.IsOpen() || fstat(file.Get(), &info) != 0 || !S_ISREG(info.st_mode) || size_t(info.st_size) != size)
        return false;
    void* data = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file.Get(), 0);
    if (data == MAP_FAILED)
        return false;
    m_data = static_cast<uint8_t*>(data);
    m_size = size;
    return true;
}

void cSharedMemory::Close()
{
    if (m_data)
        munmap(m_data, m_size);
    m_data = nullptr;
}

// An event is a pipe with a name: set while there are bytes in it.
bool cSharedEvent::Create(const std::string& name)
{
    const std::string folder = Folder();
    // An existing pipe will do, so either side may come first. Open then checks that the name
    // really is a pipe.
    return !folder.empty() && (mkfifo((folder + "/" + name).c_str(), OWNER_ONLY) == 0 || errno == EEXIST) && Open(name);
}

bool cSharedEvent::Open(const std::string& name)
{
    // Opened for reading and writing, the pipe needs no partner at the other end, and writing to
    // it can't fail for want of a reader.
    m_file = OpenObject(name, O_NONBLOCK);
    struct stat info;
    if (m_file.IsOpen() && fstat(m_file.Get(), &info) == 0 && S_ISFIFO(info.st_mode))
        return true;
    m_file.Close();
    return false;
}

void cSharedEvent::Set()
{
    const char mark = 1;
    while (write(m_file.Get(), &mark, 1) < 0 && errno == EINTR) {}      // a full pipe is set already
}

bool cSharedEvent::Clear()
{
    char marks[64];
    bool wasSet = false;
    // Empties the pipe, however often the event was set: 70 marks take reads of 64 and 6, then one
    // that finds nothing and ends the loop. That last read relies on O_NONBLOCK.
    for (ssize_t count; (count = read(m_file.Get(), marks, sizeof(marks))) > 0 || (count < 0 && errno == EINTR);)
        wasSet = wasSet || count > 0;
    return wasSet;
}

bool cSharedEvent::IsSet() const
{
    pollfd wait{m_file.Get(), POLLIN, 0};
    return poll(&wait, 1, 0) > 0 && (wait.revents & POLLIN);
}

// Stays set until Clear, so one Set ends the waits of several threads, and also one that begins
// later. Non-blocking, so that Clear returns at once when nothing is set.
cWaitBreaker::cWaitBreaker() : m_file(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}

void cWaitBreaker::Set()
{
    eventfd_write(m_file.Get(), 1);
}

void cWaitBreaker::Clear()
{
    eventfd_t value;
    eventfd_read(m_file.Get(), &value);
}

IpcWait TakeEvent(cSharedEvent& event, const cWaitBreaker& breaker, int milliseconds)
{
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::milliseconds(milliseconds);
    for (;;)
    {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(end - Clock::now()).count();
        pollfd waits[] = {{breaker.Descriptor(), POLLIN, 0}, {event.Descriptor(), POLLIN, 0}};
        // The first round polls even with 0 milliseconds, so an event that is already set can be
        // taken without waiting.
        const int ready = poll(waits, 2, milliseconds == WAIT_FOR_EVER ? -1 : int(left > 0 ? left : 0));
        if (ready < 0 && errno != EINTR)
            return IpcWait::Failed;
        // The breaker goes before the event, which then stays set for a later call.
        if (ready > 0 && waits[0].revents)
            return IpcWait::Broken;
        if (ready > 0 && event.Clear())
            return IpcWait::Taken;
        // Interrupted, or another thread was faster: the rest of the time is still ours.
        if (milliseconds != WAIT_FOR_EVER && left <= 0)
            return IpcWait::TimedOut;
    }
}
