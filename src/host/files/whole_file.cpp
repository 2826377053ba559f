// Files read and written in one go.
#include <dirent.h>
#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdio>
#include <mutex>
#include <set>
#include <utility>

#include "host/files/files.h"
#include "host/files/new_file.h"
#include "host/files/ordinary_file.h"

namespace
{
constexpr mode_t NEW_FILE_MODE = 0666;      // the user's mask takes its part away
constexpr mode_t OWNER_ALONE   = S_IRUSR | S_IWUSR;

// Set through cPrivateFiles and read by WriteNewFile. Each thread has its own, so a private save
// on one leaves the files of the others alone.
thread_local bool writesPrivately = false;

bool WriteAll(int file, const uint8_t* data, size_t size)
{
    while (size > 0)
    {
        // write may take only a part, or be interrupted by a signal before it took anything. The
        // loop goes on from where it stopped.
        const ssize_t written = write(file, data, size);
        if (written < 0 && errno == EINTR)
            continue;
        if (written <= 0)
            return false;
        data += written;
        size -= static_cast<size_t>(written);
    }
    return true;
}

// A link stays one: what it points at is replaced.
std::string FollowLinks(const std::string& hostPath)
{
    // Fails for a file that doesn't exist yet; the path is then used as it came.
    char* target = realpath(hostPath.c_str(), nullptr);
    if (!target)
        return hostPath;
    std::string result = target;
    free(target);
    return result;
}

constexpr char TEMPORARY[] = ".hvn-%d-%u";      // process, and its count of them

// A process that was killed in the middle of a save has left its file. Each folder is looked through once.
void RemoveOrphans(const std::string& folder)
{
    static std::mutex            lock;
    static std::set<std::string> searched;
    // insert tells whether the folder is new, so asking and entering are one step. The lock ends
    // with this if, before the slow walk through the folder.
    if (const std::lock_guard guard(lock); !searched.insert(folder).second)
        return;
    DIR* listing = opendir(folder.c_str());
    if (!listing)
        return;
    while (const dirent* entry = readdir(listing))
    {
        int      process;
        unsigned count;
        // Signal 0 only asks whether the process exists. Any error but ESRCH, such as EPERM for
        // another user's process, means that it is running and its file must stay.
        if (sscanf(entry->d_name, TEMPORARY, &process, &count) == 2 && process > 0 && kill(process, 0) != 0 && errno == ESRCH)
            unlinkat(dirfd(listing), entry->d_name, 0);
    }
    closedir(listing);
}

// The user's mask doesn't count. A file system that keeps no rights, as a stick's, may refuse to take any: then they are its own.
void GiveRights(int file, mode_t mode)
{
    static_cast<void>(fchmod(file, mode));
}

// With the rights that it will have in the end: nobody else can read it meanwhile either.
bool WriteNewFile(const std::string& hostPath, const void* data, size_t size, const struct stat* old)
{
    // An old file with 0640 gives 0640 again, but a thread that writes privately gets 0600 in any
    // case.
    const mode_t mode = writesPrivately ? OWNER_ALONE : old ? old->st_mode & 07777 : NEW_FILE_MODE;
    const int    file = open(hostPath.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    if (file < 0)
        return false;
    // The owner comes before the rights, as fchown can clear the set-user and set-group bits. A
    // file that replaces none keeps what the mask left at open.
    SetOwner(file, hostPath, old);
    if (old)
        GiveRights(file, mode);
    const bool written = WriteAll(file, static_cast<const uint8_t*>(data), size);
    // close stands first so that it also runs after a failed write. It can itself report that data
    // didn't get out.
    return close(file) == 0 && written;
}

bool CopyContent(int from, int to)
{
    std::vector<uint8_t> part(1 << 20);
    ssize_t              count;
    while ((count = read(from, part.data(), part.size())) > 0)
        if (!WriteAll(to, part.data(), static_cast<size_t>(count)))
            return false;
    return count == 0;
}

// The name comes last: until then a power cut leaves the old file. Not every file system can bring a folder's names to the disk.
bool GiveName(const std::string& beside, const std::string& target)
{
    if (!ReachesDisk(beside) || rename(beside.c_str(), target.c_str()) != 0)
        return false;
    // The result doesn't count: the rename has already happened, and the new content is in place.
    ReachesDisk(target.substr(0, target.rfind('/') + 1));
    return true;
}
}

bool ReachesDisk(const std::string& hostPath)
{
    const int  file   = open(hostPath.c_str(), O_RDONLY | O_CLOEXEC);
    const bool synced = file >= 0 && fsync(file) == 0;
    if (file >= 0)
        close(file);
    return synced;
}

// Only a rename within one file system is atomic.
std::string TemporaryBeside(const std::string& hostTarget)
{
    // One count for all threads, so that two saves at once get different names: process 4321 makes
    // .hvn-4321-0, then .hvn-4321-1.
    static std::atomic<uint32_t> counter;
    const std::string            folder = hostTarget.substr(0, hostTarget.rfind('/') + 1);
    RemoveOrphans(folder);
    char name[32];
    snprintf(name, sizeof(name), TEMPORARY, getpid(), counter++);
    return folder + name;
}

// Only for a process that runs as root, whose new files would otherwise belong to root. They get
// the owner of the file that they replace, or else that of the folder.
void SetOwner(int file, const std::string& hostPath, const struct stat* replaced)
{
    struct stat folder;
    if (geteuid() != 0 || (!replaced && stat(hostPath.substr(0, hostPath.rfind('/') + 1).c_str(), &folder) != 0))
        return;
    const struct stat& owner = replaced ? *replaced : folder;
    static_cast<void>(!fchown(file, owner.st_uid, owner.st_gid));
}

bool CopyToNewFile(const std::string& from, const std::string& to, mode_t moreRights)
{
    const int source = OpenOrdinaryFile(from, O_RDONLY);
    if (source < 0)
        return false;
    struct stat  original;
    // A source with 0444 and S_IWUSR as the extra right gives 0644. If the rights can't be read,
    // nobody but the owner gets any.
    const mode_t mode   = fstat(source, &original) == 0 ? (original.st_mode & 07777) | moreRights : OWNER_ALONE;
    const int    target = open(to.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, mode);
    bool         copied = target >= 0;
    if (copied)
    {
        SetOwner(target, to);
        GiveRights(target, mode);
        copied = CopyContent(source, target);
        copied &= close(target) == 0;
    }
    close(source);
    return copied;
}

// The size is taken once. A file that ends earlier counts as failed, and what is appended
// meanwhile isn't read. After a failure the vector is empty; an empty file leaves it empty too,
// but returns true.
bool ReadWholeFile(const char* path, std::vector<uint8_t>* bytes)
{
    bytes->clear();
    const int file = OpenOrdinaryFile(ToHostPath(path), O_RDONLY);
    if (file < 0)
        return false;

    struct stat entry;
    bool        complete = fstat(file, &entry) == 0;
    if (complete)
        bytes->resize(static_cast<size_t>(entry.st_size));
    size_t done = 0;
    while (complete && done < bytes->size())
    {
        const ssize_t count = read(file, bytes->data() + done, bytes->size() - done);
        if (count > 0)
            done += static_cast<size_t>(count);
        else
            complete = count < 0 && errno == EINTR;
    }
    close(file);
    if (!complete)
        bytes->clear();
    return complete;
}

bool WriteWholeFile(const char* path, const void* data, size_t size)
{
    const std::string target    = FollowLinks(ToHostPath(path));
    const std::string temporary = TemporaryBeside(target);
    struct stat       old;
    const bool        replaces = stat(target.c_str(), &old) == 0;
    // The rename would put an ordinary file in the place of a pipe or device.
    if (replaces && !S_ISREG(old.st_mode))
        return false;
    if (WriteNewFile(temporary, data, size, replaces ? &old : nullptr) && GiveName(temporary, target))
        return true;
    unlink(temporary.c_str());
    return false;
}

bool CopyWholeFile(const char* from, const char* to)
{
    const std::string target = FollowLinks(ToHostPath(to)), temporary = TemporaryBeside(target);
    if (CopyToNewFile(ToHostPath(from), temporary, S_IWUSR) && GiveName(temporary, target))
        return true;
    unlink(temporary.c_str());
    return false;
}

// For a caller that has filled the file itself. After a failure that file is left for the caller
// to deal with.
bool FinishWholeFile(const char* beside, const char* path)
{
    return GiveName(ToHostPath(beside), FollowLinks(ToHostPath(path)));
}

// The earlier value is kept so that these can be nested: the inner one puts back true, the
// outermost false. Each must end on the thread where it began.
cPrivateFiles::cPrivateFiles() : m_before(std::exchange(writesPrivately, true)) {}

cPrivateFiles::~cPrivateFiles()
{
    writesPrivately = m_before;
}

// Written in place, without a temporary file, so a failure can leave a part of the data at the
// end.
bool AppendToFile(const char* path, const void* data, size_t size)
{
    const int file = OpenOrdinaryFile(ToHostPath(path), O_WRONLY | O_CREAT | O_APPEND);
    if (file < 0)
        return false;
    const bool written = WriteAll(file, static_cast<const uint8_t*>(data), size);
    return close(file) == 0 && written;
}
