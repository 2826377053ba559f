// Which player drives with which device: with the one that he has chosen or that he drove with last. While that one is away he drives with
// another. A truck that nobody has touched since the start goes to whoever accelerates with a free device.
#pragma once

#include <span>
#include <vector>

struct t_device;
struct T_PLAYER;

// --- The rule by itself
struct T_DEVICE_OWNER
{
    const t_device* device;         // on a shared screen a lost one stays his until he takes another
    bool            hasChosenIt;    // and it is there: nobody gives him another
};

// Says who has what when all have just sat down. The first player comes first, and the devices are all that this machine knows.
std::vector<T_DEVICE_OWNER> ShareDevices(std::vector<T_DEVICE_OWNER> owners, std::span<const t_device* const> devices);

// --- The players of this machine
void      Game_ShareDevices();
void      Game_TakeDevice(const t_device* pressed);                     // which confirms a page, and is for a player who is alone
void      Game_GiveUntouchedTrucks(bool canDrive);                      // in each frame
void      Game_TakeOverDevice(T_PLAYER* player, const T_PLAYER* previous);      // who sat there before. His own choice stays
void      Game_FollowDevices();                                         // after a controller was lost or has come back
void      Game_PollPlayerDevices();                                     // after a change of an active player or of his device
bool      Game_HaveDevicesOfTheirOwn();                                 // two on one would drive both trucks with the same keys
T_PLAYER* Game_DriverWith(const t_device* device);                      // null when it is free

t_device* Game_GetPlayerDevice(const T_PLAYER* player);                 // a stand-in or the keyboard for an absent one; may be null
void      Game_SetPlayerDevice(T_PLAYER* player, const char* name);     // his choice; a car that he drives follows
void      Game_OfferPlayerDevice(T_PLAYER* player, const char* name);   // he drives with it, at least until his own is back

// --- Devices
bool                         Game_IsMergedDevice(const t_device* device);       // "Multiple": all controllers as one
std::vector<const t_device*> Game_DrivingDevices();                             // whether they are there or not
std::vector<const t_device*> Game_DevicesOpenTo(const T_PLAYER* player);        // those that he may choose
