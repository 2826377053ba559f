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

// Others here who have the same truck in it, also when they drive another today: at the screen, then in the whole list. There two weigh
// more than one, and the first ones most, since they are offered a seat before the others.
static std::pair<uint32_t, uint32_t> WeighWearers(const T_PLAYER* player, const T_SKIN_ENTRY* skin)
{
    uint32_t atScreen = 0, here = 0, weight = 2 * Game_CountPlayers();
    for (const T_PLAYER* other : _GameBase.players.local)
    {
        --weight;
        const t_Node* truck = FindNode(other->objConfigs.head, TextOf(player->categoryConfig->car));
        if (other != player && truck && CompareNoCase(TextOf(static_cast<const T_OBJCONFIG*>(truck)->skin), skin->name) == 0)
        {
            atScreen += std::ranges::count(_GameBase.players.active, other) != 0;
            here += weight;
        }
    }
    return {atScreen, here};
}

void GiveFreeSkin(T_PLAYER* player)
{
    std::vector<const T_SKIN_ENTRY*> open;
    if (const T_VEHICLE_SKINS* skins = FindVehicleSkinSet(TextOf(player->categoryConfig->car)))
        for (const T_SKIN_ENTRY* skin : skins->entries)
            if (skin->isShipped && Game_IsSkinAvailable(player, skin))
                open.push_back(skin);
    const auto least = std::ranges::min_element(open, {}, [player](const T_SKIN_ENTRY* skin) { return WeighWearers(player, skin); });
    if (least != open.end())
        Game_SetPlayerSkinByName(player, (*least)->name);
}

// One that he has never had comes in the same paint as everybody's.
void GiveTruck(T_PLAYER* player, const char* name)
{
    const bool isNew = !FindNode(player->objConfigs.head, name);
    Game_SetPlayerCar(player, name);
    if (isNew)
        GiveFreeSkin(player);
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
    GiveFreeSkin(guest);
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
