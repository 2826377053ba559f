// A skin for the machines that lack it: its layers, then its picture without the largest levels. It stays in memory.
//
//     number of layers; each layer's two colours and four bytes; then, with a picture: mode, first level, last level, pixels
#include <algorithm>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "game/level/game_vehicles.h"
#include "game/level/level_internal.h"
#include "game/online/online_internal.h"
#include "game/skin/skin_set.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"

namespace
{
constexpr uint32_t LARGEST_LEVEL = 9;       // 512 pixels a side: about 350 KB, which a slow line brings in a few seconds

bool CanTravel(uint32_t mode)
{
    return IsCompressedMode(mode) || mode == MODE_ARGB_8888 || mode == MODE_RGB_565;
}

struct T_PACKED_PICTURE
{
    std::string          path;
    T_FILETIME           modified{};
    uint32_t             mode = 0, firstLevel = 0, lastLevel = 0;
    std::vector<uint8_t> pixels;        // none for a picture that can't travel
};

T_PACKED_PICTURE PackPicture(const std::string& path, T_FILETIME modified)
{
    T_PACKED_PICTURE packed{path, modified};
    T_TEXTURE*       picture = LoadTextureFile(path.c_str());
    if (!picture)
        return packed;
    const uint32_t last = std::min(picture->lastLevel, LARGEST_LEVEL);
    if (picture->data && picture->aspect == 0 && picture->firstLevel <= last && CanTravel(picture->mode))
    {
        const uint8_t* end = picture->data + picture->dataSize;
        packed.mode        = picture->mode;
        packed.firstLevel  = picture->firstLevel;
        packed.lastLevel   = last;
        packed.pixels.assign(end - CalcMipRangeSize(picture->firstLevel, last, 0, picture->mode), end);
    }
    FreeTexture(picture);
    return packed;
}

// Kept for all who ask, until the file changes.
void WritePicture(CNetObject* skin, const T_SKIN_ENTRY* entry)
{
    static T_PACKED_PICTURE packed;
    const std::string       path = std::string(Game_GetFolder("Resources\\Textures\\Skins")) + TextOf(entry->picture);
    T_FILETIME              modified;
    if (!GetFileModifiedData(path.c_str(), &modified))
        return;
    if (path != packed.path || CompareFileDate(&modified, &packed.modified) != 0)
        packed = PackPicture(path, modified);
    if (packed.pixels.empty())
        return;
    for (const uint32_t field : {packed.mode, packed.firstLevel, packed.lastLevel})
        skin->WriteU32(field);
    skin->WriteBytes(packed.pixels.data(), packed.pixels.size());
}

void WriteSkin(CNetObject* skin, const T_SKIN_ENTRY* entry)
{
    skin->Begin(entry->layer_count);
    for (const T_SKIN_LAYER& layer : std::span(entry->layers, entry->layer_count))
    {
        skin->WriteU32(layer.firstColour);
        skin->WriteU32(layer.secondColour);
        for (const uint8_t value : {layer.opacity, layer.shininess, layer.shininess_level, layer.env_strength})
            skin->WriteU8(value);
    }
    WritePicture(skin, entry);
}

std::vector<T_SKIN_LAYER> ReadLayers(CNetObject* skin)
{
    std::vector<T_SKIN_LAYER> layers(std::min<uint32_t>(skin->Id(), MOST_SKIN_LAYERS));
    for (T_SKIN_LAYER& layer : layers)
        layer = {skin->ReadU32(), skin->ReadU32(), skin->ReadU8(), skin->ReadU8(), skin->ReadU8(), skin->ReadU8()};
    return layers;
}

// Null without one, and for one whose size isn't that of its levels.
T_TEXTURE* ReadPicture(CNetObject* skin, const char* name)
{
    T_TEXTURE_INIT init = {.flags = TEXTURE_LINEAR, .scale = 1.0f};
    init.mode           = skin->ReadU32();
    init.firstLevel     = skin->ReadU32();
    init.lastLevel      = skin->ReadU32();
    const std::span<const uint8_t> pixels = skin->ViewBytes();
    if (!skin->Good() || !CanTravel(init.mode) || init.firstLevel > init.lastLevel || init.lastLevel > LARGEST_LEVEL ||
        pixels.size() != CalcMipRangeSize(init.firstLevel, init.lastLevel, 0, init.mode))
        return nullptr;

    init.levelCount = init.lastLevel - init.firstLevel + 1;
    auto* picture   = static_cast<T_TEXTURE*>(CreateResource(&_PicassoBase->textures, name, &init, RES_OWN_NAME | RES_ON_CARD));
    if (!picture)
        return nullptr;
    std::ranges::copy(pixels, picture->data);
    return ActivateResource(picture) ? picture : nullptr;
}

// Names are cut when they travel in a member's description.
bool Wears(const T_PLAYER* player, const std::string& car, const std::string& skin)
{
    T_MEMBER_DESCRIPTION worn;
    worn.SetText3(player && player->objConfig ? TextOf(player->objConfig->skin) : "");
    return worn.skin[0] && skin == worn.skin && CompareNoCase(car.c_str(), GetPlayerCarName(player)) == 0;
}
}

// Offers only the skin that the player wears: a request is no way to read his other files. A member whose offer was lost asks again after a
// second.
void OfferSkin(int32_t slot, const std::string& car, const std::string& skin)
{
    constexpr int32_t   period  = 500;      // milliseconds
    const uint32_t      now     = NetworkClock();
    uint32_t&           offered = NetworkGame.members[slot].skinOffered;
    const T_PLAYER*     player  = Game_LocalPlayer();
    const T_SKIN_ENTRY* entry   = Wears(player, car, skin) ? FindVehicleSkin(car.c_str(), TextOf(player->objConfig->skin)) : nullptr;
    if (!entry || (offered != 0 && TimeSince(now, offered) < period))
        return;
    offered = now;
    CNetObject written;
    WriteSkin(&written, entry);
    const auto size = static_cast<uint32_t>(written.Bytes().size());
    if (auto* data = static_cast<uint8_t*>(AllocMem(size)))
    {
        std::ranges::copy(written.Bytes(), data);
        UDPSession.SendCustomData(slot, CUSTOM_DATA_SKIN, car.c_str(), skin.c_str(), data, size);
    }
}

void TakeSkin(int32_t slot, const std::string& car, const std::string& skin, std::span<const uint8_t> bytes)
{
    T_PLAYER* player = NetworkGame.members[slot].player;
    if (!Wears(player, car, skin) || Game_FindPlayerSkin(player))
        return;
    CNetObject read;
    read.AttachBuffer(bytes.data(), bytes.size());
    const std::vector<T_SKIN_LAYER> layers = ReadLayers(&read);
    const std::string               name   = Game_NetworkSkinName(player);
    T_VEHICLE_SKINS*                set    = FindVehicleSkinSet(GetPlayerCarName(player));
    T_SKIN_ENTRY* entry = read.Good() && set ? AddSkinEntry(set, name.c_str(), layers.data(), static_cast<uint32_t>(layers.size()))
                                             : nullptr;
    if (!entry)
        return;
    FreeString(&entry->picture);
    entry->received = ReadPicture(&read, name.c_str());
    myprintf(3, "Received the skin %s, %zu bytes", name.c_str(), bytes.size());
    if (player->car)
        Game_DressCar(player->car, player);
}
