/*
 * Points the device settings at the fake tracker library in the build folder, starts the device
 * system and checks when the tracker is accepted and how its frames become axis values. The test
 * opens the same library a second time, so it shares the frame that the device system reads and
 * can change it before each refresh. The settings must be saved before the start, and they are
 * cleared again after each test.
 */
#include "dynamics/device/head_tracker.h"

#include "dynamics_device/device_scene.h"
#include "host/files/files.h"
#include "host/process/library.h"
#include "host/settings/settings.h"
#include "support/folders.h"

class TrackerScene : public DeviceScene
{
protected:
    void StartWith(const char* secondSignature)
    {
        cHostSettings settings("Devices");
        settings.SetText("HeadTracker", ToEnginePath((BUILD_FOLDER + "/tests").c_str()).c_str());
        settings.SetText("HeadTrackerSignature1", "precise head tracking");
        settings.SetText("HeadTrackerSignature2", secondSignature);
        settings.Save();
        Start();
    }
    // The settings outlive the test, so the folder is cleared or later tests would find a tracker
    // as well.
    ~TrackerScene() override
    {
        cHostSettings settings("Devices");
        settings.SetText("HeadTracker", "");
        settings.Save();
    }
};

TEST_F(TrackerScene, ALibraryWithAnotherSignatureIsNotUsed)
{
    // Differs from the right text in its last letter alone, so a comparison that stops early would
    // fail here.
    StartWith("put your head into the gamf");
    EXPECT_EQ(FindDevice("HeadTracking"), nullptr);
}

TEST_F(TrackerScene, ValidNewFramesMoveTheAxes)
{
    StartWith("put your head into the game");
    t_device* tracker = FindDevice("HeadTracking");
    ASSERT_NE(tracker, nullptr);
    // This second opening also keeps the library loaded after KillDeviceSystem, so testStreams can
    // still be read at the end.
    T_HOST_LIBRARY* library = OpenHostLibrary((ToEnginePath((BUILD_FOLDER + "/tests").c_str()) + "\\NPClient.so").c_str());
    T_TRACKER_FRAME* frame = static_cast<T_TRACKER_FRAME*>(FindInLibrary(library, "testFrame"));
    const auto read = [&](uint16_t status, uint16_t number, float pitch) {
        *frame = {status, number, 0, 10, pitch, 30, 1, 2, 3, {}};
        Refresh();
        return tracker->axes[0].value;
    };
    // The fraction is cut towards zero, not rounded: -2.7 gives -2.
    EXPECT_EQ(read(0, 1, -2.7f), -2);
    EXPECT_EQ(tracker->axes[1].value, 10);
    EXPECT_EQ(tracker->axes[4].value, 3);
    EXPECT_EQ(tracker->axes[5].value, 2);
    EXPECT_EQ(read(0, 1, 50), -2);      // the same frame again
    EXPECT_EQ(read(1, 2, 50), -2);      // not valid
    // Number 2 still counts as new, because the invalid frame before it wasn't taken. 1e20 is cut
    // to the largest float below 2^31, which still fits an int32_t.
    EXPECT_EQ(read(0, 2, 1e20f), 2147483520);
    KillDeviceSystem();
    EXPECT_EQ(*static_cast<int*>(FindInLibrary(library, "testStreams")), 0);
    CloseHostLibrary(library);
}
