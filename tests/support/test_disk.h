// A small disk of its own, to see what a power cut would leave. It needs root and loop devices, and goes with the test's process.
//
//     const cTestDisk disk;                       the current folder lies on it
//     if (!disk.IsThere())
//         GTEST_SKIP() << cTestDisk::NEEDS;
//     EXPECT_EQ(disk.LostByPowerCut(), "");
#pragma once

#include <gtest/gtest.h>
#include <sched.h>
#include <sys/mount.h>

#include <filesystem>
#include <string>

#include "support/child_process.h"

class cTestDisk
{
public:
    static constexpr char NEEDS[] = "a disk of its own needs root and loop devices";

    // Mounts in a name space of the process end with it. The file system itself writes nothing within the time of a test.
    cTestDisk()
    {
        m_isThere = unshare(CLONE_NEWNS) == 0 && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0
                 && Run("rm -rf disk disk.image; mkdir -p disk after; truncate -s 64M disk.image && mkfs.ext4 -q disk.image &&"
                        "mount -o loop,commit=300 disk.image disk");
        if (m_isThere)
            std::filesystem::current_path(m_before / "disk");
    }
    ~cTestDisk() { std::filesystem::current_path(m_before); }
    cTestDisk(const cTestDisk&) = delete;
    cTestDisk& operator=(const cTestDisk&) = delete;

    bool IsThere() const { return m_isThere; }

    void Settle() const { EXPECT_TRUE(Run("sync -f disk")); }       // all that is there now is kept

    // The folder that shows the disk as a power cut would leave it now. Another program has just saved a file: with that the names
    // of all files are kept, but not what they hold.
    std::filesystem::path AfterPowerCut() const
    {
        EXPECT_TRUE(Run("umount after 2>/dev/null; touch disk/other; sync disk/other;"
                        "cp --sparse=always disk.image after.image && mount -o loop after.image after"));
        return m_before / "after";
    }

    // What differs then, but for logs.
    std::string LostByPowerCut() const
    {
        AfterPowerCut();
        cChildProcess diff(m_before, {"diff", "-rq", "-x", "*.txt", "disk", "after"});
        diff.Wait();
        return diff.Output();
    }

private:
    bool Run(const char* commands) const { return cChildProcess(m_before, {"bash", "-c", commands}).Wait() == 0; }

    const std::filesystem::path m_before = std::filesystem::current_path();
    bool                        m_isThere;
};
