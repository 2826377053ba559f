// Drives. This machine has one, "C:", which holds the whole file system.
#include <cstring>

#include "exec/file/file.h"
#include "exec/resource/resource.h"
#include "host/files/files.h"

namespace
{
constexpr uint32_t SYSTEM_DRIVE = 3;        // C:
constexpr uint32_t FIXED_DISK   = 3;

// The size in the largest unit that keeps it within 32 bits.
uint32_t ScaledSize(uint64_t bytes, char* unit)
{
    uint32_t steps = 0;
    // Each step rounds down: 5368709120 bytes become 5242880 after one step, which fits.
    while (bytes > UINT32_MAX)
    {
        bytes /= 1024;
        ++steps;
    }

    // The unit's word is what follows the number.
    char text[64];
    // A text for the value 0 is made only to get at its unit, and it must contain a space. The
    // caller's buffer needs room for the word.
    strcpy(unit, strchr(MemUnitFrom(0, text, steps), ' ') + 1);
    return uint32_t(bytes);
}

bool GetDriveSpace(uint32_t drive, T_DISK_SPACE* space)
{
    // Any other drive fails before the host is asked and leaves the space unset, so callers read
    // it only after true.
    return drive == SYSTEM_DRIVE && GetDiskSpace("C:\\", space);
}
}

void InitDrives()
{
    InitList(&_ResourceBase.drives, "Drive list", nullptr, 0);
    T_DISK_DRIVE* drive = NewTailOf<T_DISK_DRIVE>(&_ResourceBase.drives, nullptr);
    if (!drive)
        return;
    drive->number    = SYSTEM_DRIVE;
    drive->driveType = FIXED_DISK;
    strcpy(drive->label, "System");
    // The name points into the node itself and lives as long as it does. The drive is therefore
    // named "System", not "C:".
    drive->name = drive->label;
}

bool SetCurrentDrive(uint32_t drive)
{
    // Nothing is switched; this only tells whether the drive is the one that is always current.
    return drive == SYSTEM_DRIVE;
}

uint32_t GetCurrentDrive()
{
    return SYSTEM_DRIVE;
}

uint32_t GetFreeDiskSpace(uint32_t drive, char* unit)
{
    T_DISK_SPACE space;
    // 0 also stands for a failure, and the unit is then left untouched.
    return GetDriveSpace(drive, &space) ? ScaledSize(space.free, unit) : 0;
}

uint32_t GetTotalDiskSpace(uint32_t drive, char* unit)
{
    T_DISK_SPACE space;
    return GetDriveSpace(drive, &space) ? ScaledSize(space.total, unit) : 0;
}

T_DISK_DRIVE* GetFirstDrive()
{
    return FirstOf(_ResourceBase.drives);
}

T_DISK_DRIVE* GetDriveByName(const char* name)
{
    return static_cast<T_DISK_DRIVE*>(FindNode(_ResourceBase.drives.head, name));
}

T_DISK_DRIVE* GetDriveByNumber(uint32_t number)
{
    for (T_DISK_DRIVE* drive : _ResourceBase.drives)
        if (drive->number == number)
            return drive;
    return nullptr;
}

uint32_t CountDrives()
{
    return CountListEntries(&_ResourceBase.drives);
}
