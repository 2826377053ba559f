// The players who race at this machine.
#include <algorithm>
#include <utility>

#include "game/frontend/pages.h"
#include "game/skin/skin_set.h"

// Those who may take the slot: its own player, and all who have no other.
std::vector<const t_Node*> CandidatesFor(uint32_t slot)
{
    const T_GAME_PLAYERS&      players    = _GameBase.players;
    std::vector<const t_Node*> candidates = NodesIn(players.local);
    for (uint32_t other = 0; other < LOCAL_SLOTS; ++other)
        if (other != slot)
            std::erase(candidates, players.active[other]);
    return candidates;
}

// Also while he drives another truck.
static bool HasSkin(const T_PLAYER* player, const char* truck, const char* skin)
{
    const t_Node* own = player ? FindNode(player->objConfigs.head, truck) : nullptr;
    return own && CompareNoCase(TextOf(static_cast<const T_OBJCONFIG*>(own)->skin), skin) == 0;
}

void GiveFreeSkin(T_PLAYER* player, std::span<T_PLAYER* const> others)
{
    const char*            truck = TextOf(player->categoryConfig->car);
    const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(truck);
    if (!skins)
        return;
    for (const T_SKIN_ENTRY* skin : skins->entries)
    {
        const auto hasIt = [=](const T_PLAYER* other) { return other != player && HasSkin(other, truck, skin->name); };
        if (skin->isShipped && Game_IsSkinAvailable(player, skin) && std::ranges::none_of(others, hasIt))
        {
            Game_SetPlayerSkinByName(player, skin->name);
            return;
        }
    }
}

// One that he has never had comes in the same paint as everybody's.
void GiveTruck(T_PLAYER* player, const char* name)
{
    const bool isNew = !FindNode(player->objConfigs.head, name);
    Game_SetPlayerCar(player, name);
    if (isNew)
        GiveFreeSkin(player, _GameBase.players.active);
}

// The player who sat there the last time comes back, else the first one who can.
static T_PLAYER* GuestFor(uint32_t slot)
{
    if (const std::vector<const t_Node*> candidates = CandidatesFor(slot); !candidates.empty())
    {
        const auto    position = static_cast<uint16_t>(_GameBase.system.config.slotPlayers[slot]);
        const t_Node* last     = StepListEntries(&_GameBase.players.local, position);
        return Game_FindPlayer((std::ranges::count(candidates, last) != 0 ? last : candidates.front())->name);
    }
    T_PLAYER* guest = Game_CreateNewPlayer(&_GameBase.players.local, FreePlayerName(slot + 1).c_str(), Game_LocalPlayer()->categoryId, 0);
    if (!guest)
        return nullptr;
    Game_OpenPlayerRecords(guest);
    guest->computerDrivers = Game_LocalPlayer()->computerDrivers;       // for the day when he races alone
    guest->miles           = Game_LocalPlayer()->miles;
    AllocString(&guest->deviceName, Game_GetPlayerDevice(Game_LocalPlayer())->name);       // taken, so that he is offered a free one
    GiveFreeSkin(guest, _GameBase.players.active);
    guest->isNewGuest = true;
    return guest;
}

void DismissSpareGuests()
{
    for (T_PLAYER* player : _GameBase.players.local)
        if (std::exchange(player->isNewGuest, false) && !Game_IsPlayerInLevel(player) && !Game_HasRecords(player))
            Game_DeletePlayer(player);
}

static bool FillSlot(uint32_t slot)
{
    const auto& active = _GameBase.players.active;
    if (active[slot] == active[0])
        Game_SetActivePlayer(nullptr, slot);
    if (!active[slot])
        Game_SetActivePlayer(GuestFor(slot), slot);
    if (!active[slot])
        return false;
    Game_SelectPlayerCategory(active[slot], active[0]->categoryId, false);
    return true;
}

void FillLocalSlots(uint32_t count)
{
    T_GAME_PLAYERS& players = _GameBase.players;
    uint32_t        filled = 1;
    while (filled < count && FillSlot(filled))
        ++filled;
    for (uint32_t slot = filled; slot < LOCAL_SLOTS; ++slot)
        Game_SetActivePlayer(nullptr, slot);
    players.active[0]->localPlayers = static_cast<uint16_t>(filled);
    players.activeCount = filled;
    Game_ShareDevices();
}
