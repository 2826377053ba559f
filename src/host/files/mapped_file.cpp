#include "host/files/mapped_file.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include "host/files/files.h"
#include "host/files/ordinary_file.h"

// A write into a hole of the file would end the program once the disk is full.
static bool HasRoom(int file, size_t size)
{
    struct stat entry;
    return fstat(file, &entry) == 0 && size_t(entry.st_size) == size && posix_fallocate(file, 0, off_t(size)) == 0;
}

bool cMappedFile::Open(const char* path, size_t size)
{
    Close();
    m_file     = OpenOrdinaryFile(ToHostPath(path), O_RDWR);
    void* data = HasRoom(m_file, size) ? mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, m_file, 0) : MAP_FAILED;
    if (data == MAP_FAILED)
    {
        Close();
        return false;
    }
    m_data = static_cast<uint8_t*>(data);
    m_size = size;
    return true;
}

void cMappedFile::Close()
{
    if (m_data)
        munmap(m_data, m_size);
    if (m_file >= 0)
        close(m_file);
    m_data = nullptr;
    m_file = -1;
}

bool cMappedFile::SetLock(short type)
{
    struct flock range{.l_type = type, .l_whence = SEEK_SET, .l_len = off_t(m_size)};
    return fcntl(m_file, F_OFD_SETLKW, &range) == 0;
}

bool cMappedFile::Lock()
{
    return SetLock(F_WRLCK);
}

// Nothing needs flushing: all who map or read the file share its pages, and the system writes them out by itself.
bool cMappedFile::Unlock()
{
    return SetLock(F_UNLCK);
}
