// Which player drives with which device.
#include "game/players/device_owners.h"

#include <gmock/gmock.h>

#include <sstream>

#include "dynamics_device/device_scene.h"

namespace
{
using DeviceOwners = DeviceScene;

// Splits at white space. An empty text gives no words, and so a row with an empty "away" has all
// devices present.
std::vector<std::string> WordsOf(const char* text)
{
    std::istringstream stream(text);
    return {std::istream_iterator<std::string>(stream), {}};
}

// The first player's comes first. One that its player has chosen has a "!" behind it.
std::vector<T_DEVICE_OWNER> OwnersOf(const char* devices)
{
    std::vector<T_DEVICE_OWNER> owners;
    for (const std::string& word : WordsOf(devices))
        owners.push_back({FindDevice(word.substr(0, word.find('!')).c_str()), word.ends_with('!')});
    return owners;
}
}

TEST_F(DeviceOwners, SitDownToWhatTheyHaveChosenOrElseToAFreeOne)
{
    // A chosen device is kept unless an earlier player has chosen it too. Free ones are given out
    // as pads first, then the keyboard, then the wheel: in the fourth row "One" is away, so the
    // first player gets "Two" and the second the keyboard, although the wheel is free. "Multiple"
    // takes the wheel, or the last pad that is present, away from the others.
    constexpr struct { const char *what, *away, *before, *after; } CASES[] = {
        {"Who sits down gets a free pad", "", "Keyboard Keyboard Keyboard Keyboard", "Keyboard One Two Wheel"},
        {"and keeps the one that he has chosen", "", "Two Two! Wheel", "One Two! Wheel"},
        {"the first one before the others", "", "Two! Two! Keyboard!", "Two! One Keyboard!"},
        {"Nobody gets one that is away", "One", "One One", "Two Keyboard"},
        {"nor another's for one that is", "One", "One Two", "Keyboard Two"},
        {"A wheel belongs to all controllers", "", "Multiple Wheel Wheel", "Multiple One Two"},
        {"and so does the last pad", "One Wheel", "Multiple Two", "Multiple Keyboard"},
        {"There may be none left", "One Two Wheel", "Keyboard Keyboard", "Keyboard Keyboard"},
    };
    for (const char* pad : {"One", "Two"})
        Plug(pad).kind = ControllerKind::Pad;
    Plug("Wheel");
    Start();
    for (const auto& row : CASES)
    {
        // Overwrites all flags, so nothing of the row before is left.
        for (t_device* device : _DeviceBase.devices)
            device->flags = std::ranges::count(WordsOf(row.away), device->name) ? DEVICE_AWAY : 0;
        const auto devicesOf = [](const std::vector<T_DEVICE_OWNER>& owners)
        {
            std::string names;
            for (const T_DEVICE_OWNER& owner : owners)
                names += std::string(owner.device->name) + ' ';
            return names;
        };
        // Only the names are compared. A "!" in "after" is for the reader; OwnersOf takes it off.
        EXPECT_EQ(devicesOf(ShareDevices(OwnersOf(row.before), Game_DrivingDevices())), devicesOf(OwnersOf(row.after))) << row.what;
    }
}
