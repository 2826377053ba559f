#include "host/files/ordinary_file.h"

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

int OpenOrdinaryFile(const std::string& hostPath, int flags)
{
    struct stat entry;
    if (stat(hostPath.c_str(), &entry) == 0 && !S_ISREG(entry.st_mode))
        return -1;

    // Something else may have taken its place since. Then at least nothing waits.
    const int file = open(hostPath.c_str(), flags | O_NONBLOCK | O_CLOEXEC, 0666);
    if (file < 0 || (fstat(file, &entry) == 0 && S_ISREG(entry.st_mode)))
        return file;
    close(file);
    return -1;
}
