/*
 * Sets the program's version just at and just below the one in Online.ini, and checks the message
 * boxes, the result and the address that a "Yes" leads to.
 */
#include "startup/launcher/version_check.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "support/exec_scope.h"
#include "support/own_installation.h"

using testing::ElementsAre;
using testing::HasSubstr;

TEST(VersionCheck, OffersOnlyANewerVersion)
{
    namespace fs         = std::filesystem;
    const fs::path root  = fs::current_path() / "versions";
    const fs::path files = root / "System/Resources";
    fs::remove_all(root);
    fs::create_directories(files / "Auth");
    fs::create_directory_symlink(INSTALLATION_FOLDER + "/System/Resources/Scripts", files / "Scripts");
    cOwnInstallation::Write(files / "Auth/Online.ini", "[UPDATE]\nVERSION 1 2 0 0\nUPDATE 0 0 0 0 \"https://get.invalid/\" setup\n");
    const cExecScope exec(root.string());

    // Equal to VERSION 1 2 0 0. Only the call with true reports "up to date"; the one with false
    // adds no box.
    _ExecBase.programVersion = 0x01020000;
    EXPECT_FALSE(CheckOnlineVersion(true));
    EXPECT_FALSE(CheckOnlineVersion(false));
    _ExecBase.programVersion = 0x0101FFFF;
    EXPECT_FALSE(CheckOnlineVersion(true));
    EXPECT_THAT(exec.boxes, ElementsAre(HasSubstr("up to date"), HasSubstr("newer version")));

    SetMessageBoxFunction([](const char*, const char*, MessageButtons, MessageIcon) { return MessageAnswer::Yes; });
    testing::internal::CaptureStderr();
    EXPECT_TRUE(CheckOnlineVersion(true));
    EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("https://get.invalid/0/setup"));
}
