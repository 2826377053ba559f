// Which player drives with which device.
#include "game/players/device_owners.h"

#include <gmock/gmock.h>

#include <sstream>

#include "dynamics_device/device_scene.h"

namespace
{
using DeviceOwners = DeviceScene;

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

TEST_F(DeviceOwners, GetWhatTheyHaveChosenOrTakenIntoTheirHandsAndElseAFreeOne)
{
    constexpr struct { const char* what; T_SHARING sharing; const char *away, *before, *pressed, *after; } CASES[] = {
        {"Alone he takes what he confirms a page with", SHARING_PAGES, "", "Keyboard", "One", "One"},
        {"and goes back to the keyboard", SHARING_RACE, "", "One", "Keyboard", "Keyboard"},
        {"but not from a wheel, beside which it stands", SHARING_PAGES, "", "Wheel", "Keyboard", "Wheel"},
        {"unless that is lost", SHARING_RACE, "Wheel", "Wheel", "Keyboard", "Keyboard"},
        {"His choice stays his", SHARING_PAGES, "", "Wheel!", "One", "Wheel!"},

        {"A guest takes a pad at his seat", SHARING_SEATS, "", "One Keyboard", "Two", "One Two"},
        {"unless he has chosen the keyboard", SHARING_SEATS, "", "One Keyboard!", "Two", "Two Keyboard!"},
        {"One that is another's stays there", SHARING_SEATS, "", "One Two", "Two", "One Two"},
        {"On other pages he may be gone", SHARING_PAGES, "", "One Keyboard", "Two", "Two Keyboard"},
        {"In a race everybody has his", SHARING_RACE, "", "One Two", "Keyboard", "One Two"},
        {"but for who makes do with the keyboard", SHARING_RACE, "", "Keyboard One", "Two", "Two One"},
        {"and first of all who has lost his", SHARING_RACE, "Two", "Keyboard Two", "One", "Keyboard One"},
        {"The pad is one of all controllers", SHARING_RACE, "", "Multiple Keyboard", "One", "Multiple Keyboard"},

        {"Who sits down gets a free pad", SHARING_SEATS, "", "Keyboard Keyboard Keyboard Keyboard", nullptr, "Keyboard One Two Wheel"},
        {"and keeps the one that he has chosen", SHARING_SEATS, "", "Two Two! Wheel", nullptr, "One Two! Wheel"},
        {"the first one before the others", SHARING_SEATS, "", "Two! Two! Keyboard!", nullptr, "Two! One Keyboard!"},
        {"Nobody gets one that is away", SHARING_SEATS, "One", "One One", nullptr, "Two Keyboard"},
        {"A wheel belongs to all controllers", SHARING_SEATS, "", "Multiple Wheel Wheel", nullptr, "Multiple One Two"},
        {"and so does the last pad", SHARING_SEATS, "One Wheel", "Multiple Two", nullptr, "Multiple Keyboard"},
        {"There may be none left", SHARING_SEATS, "One Two Wheel", "Keyboard Keyboard", nullptr, "Keyboard Keyboard"},
    };
    for (const char* pad : {"One", "Two"})
        Plug(pad).kind = ControllerKind::Pad;
    Plug("Wheel");
    Start();
    for (const auto& row : CASES)
    {
        for (t_device* device : _DeviceBase.devices)
            device->flags = std::ranges::count(WordsOf(row.away), device->name) ? DEVICE_AWAY : 0;
        const auto devicesOf = [](const std::vector<T_DEVICE_OWNER>& owners)
        {
            std::string names;
            for (const T_DEVICE_OWNER& owner : owners)
                names += std::string(owner.device->name) + ' ';
            return names;
        };
        const t_device* pressed = row.pressed ? FindDevice(row.pressed) : nullptr;
        const auto      after   = ShareDevices(OwnersOf(row.before), Game_DrivingDevices(), pressed, row.sharing);
        EXPECT_EQ(devicesOf(after), devicesOf(OwnersOf(row.after))) << row.what;
    }
}
