// The skin record and its resource type.
#include "game/skin/skin.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/memory/memory.h"
#include "exec/resource/resource_file.h"
#include "game/skin/skin_internal.h"

constexpr uint32_t SKIN_TAG       = 0x534B494E;
constexpr uint32_t NEW_LAYERS     = 3;          // body, glass, and one to spare
constexpr uint8_t  NEUTRAL_GAIN   = 128;

// Holds the open skins. OpenSkinFile adds to it, and UnregisterVehicleSkinResource empties it.
static t_List skinResources;

// --- The record

T_SKIN_LAYER* NewSkinLayers(uint32_t count)
{
    // Null for a count of 0 as well as for a failed allocation. The memory comes without
    // constructed layers, so the defaults are written below.
    auto* layers = count > 0 ? static_cast<T_SKIN_LAYER*>(AllocMem(count * sizeof(T_SKIN_LAYER))) : nullptr;
    if (layers)
        std::fill_n(layers, count, T_SKIN_LAYER{});
    return layers;
}

void FreeSkinLayers(T_SKIN_LAYER* layers)
{
    if (layers)
        FreeMem(layers);
}

// Drops the old layers with their values. When there is no memory the count becomes 0, so that
// layer_count and layers agree.
void SetSkinLayerCount(T_SKIN* skin, uint32_t count)
{
    FreeSkinLayers(skin->layers);
    skin->layers      = NewSkinLayers(count);
    skin->layer_count = skin->layers ? count : 0;
}

// InitNewSkin hands this to the sticker list, and DeleteSticker calls it directly. It gives back
// what the sticker holds but not the node itself, which DeleteSticker still has to take out of the
// list.
static void FreeSticker(t_Node* node)
{
    auto* sticker = static_cast<T_SKIN_STICKER*>(node);
    FreeString(&sticker->picture);
    ExchangeSkinTexture(&sticker->texture, nullptr);
}

void DeleteSticker(T_SKIN_STICKER* sticker)
{
    FreeSticker(sticker);
    DelNode(sticker);
}

// Takes off the nearest number of whole turns: three quarters of a turn, 4.71, becomes -1.57.
// Infinity and NaN become 0.
float WithinHalfTurn(float angle)
{
    return std::isfinite(angle) ? std::remainder(angle, 2 * std::numbers::pi_v<float>) : 0;
}

void InitNewSkin(T_SKIN* skin)
{
    // The record must come zeroed: the textures and names aren't set here, and SetSkinLayerCount
    // first frees whatever "layers" points to.
    InitList(&skin->stickers, "stickers", FreeSticker, 0);
    skin->base_colour = 0xFFFFFFFF;
    skin->rgb_gain = skin->alpha_gain = skin->third_gain = NEUTRAL_GAIN;
    skin->grain_scale = 1.0f;

    SetSkinLayerCount(skin, NEW_LAYERS);
    if (!skin->layers)
        return;
    // An opaque red body and a grey second layer. The third keeps the defaults of T_SKIN_LAYER.
    skin->layers[0].firstColour  = 0xFFFF0000;
    skin->layers[0].env_strength = 30;
    skin->layers[1].firstColour  = 0xFF808080;
}

// Points into the given path, so it lives as long as that does. A path without a backslash comes
// back whole.
const char* FileNameIn(const char* path)
{
    const char* separator = strrchr(path, '\\');
    return separator ? separator + 1 : path;
}

void NameSkinAfterFile(T_SKIN* skin, const char* path)
{
    SetResourceName(skin, path);
    // The whole path is stored first to get a buffer that is surely long enough; StripPath then
    // writes the shorter file name over it.
    StripPath(AllocString(&skin->file_name, path), path);
}

void FreeSkin(T_SKIN* skin)
{
    for (STRING* text : {&skin->file_name, &skin->skin_name, &skin->motif_name, &skin->spare_name, &skin->grain_name, &skin->bitmap_folder})
        FreeString(text);
    for (T_TEXTURE** texture : {&skin->base_texture, &skin->motif_texture, &skin->lightmap_texture, &skin->grain_texture})
        ExchangeSkinTexture(texture, nullptr);
    EmptyList(&skin->stickers, sizeof(T_SKIN_STICKER));
    FreeSkinLayers(skin->layers);
    // Last, because the steps above read their pointers from the record.
    FreeMem(skin);
}

// Refuses separators, the drive's colon and wildcards: "a\b" fails and "Red 2" passes. So does an
// empty name.
bool IsSafeSkinName(const char* name)
{
    return !strpbrk(name, "\\/:*?");
}

// --- The resource type

static T_SKIN* OpenSkin(const char* path)
{
    T_RFILE* file = ROpen(path, "r", RESOURCE_SKIN);
    if (!file)
        return nullptr;
    T_SKIN* skin = ReadSkinFile(file->data, file->size, path);
    // The skin outlives the file's data, so ReadSkinFile must not leave pointers into it.
    RClose(file);
    return skin;
}

static T_SKIN* BeginSkin(T_SKIN* skin, const char* path)
{
    if (!skin)
        return nullptr;
    InitNewSkin(skin);
    AllocString(&skin->skin_name, "New Skin");
    NameSkinAfterFile(skin, path);
    return skin;
}

// A new skin takes two commands: HANDLER_CREATE allocates the record and HANDLER_INIT fills and
// names it. Pointers travel as integers, and 0 stands for failure or an unknown command.
static uintptr_t SkinResourceHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    switch (command)
    {
    case HANDLER_CREATE:
        return reinterpret_cast<uintptr_t>(AllocRecord<T_SKIN>());
    case HANDLER_INIT:
        return reinterpret_cast<uintptr_t>(BeginSkin(reinterpret_cast<T_SKIN*>(args->object), reinterpret_cast<const char*>(args->extra)));
    case RESOURCE_COMMAND_FREE:
        FreeSkin(reinterpret_cast<T_SKIN*>(args->value));
        return 0;
    case RESOURCE_COMMAND_SAVE:
        return WriteSkinFile(reinterpret_cast<T_SKIN*>(args->value));
    case RESOURCE_COMMAND_OPEN:
        return reinterpret_cast<uintptr_t>(OpenSkin(reinterpret_cast<const char*>(args->value)));
    default:
        return 0;
    }
}

void RegisterVehicleSkinResource()
{
    const T_RESOURCEH_INIT init{
        .type      = RESOURCE_SKIN,
        .version   = SKIN_VERSION,
        .tag       = SKIN_TAG,
        .command   = SkinResourceHandler,
        .name      = "Skin",
        .folder    = "Resources\\Skins\\",
        .extension = ".skin",
    };
    NewResourceHandler(&init);
    AddResourceList(&skinResources, "VehicleSkin Resource", nullptr, RESOURCE_SKIN);
}

void UnregisterVehicleSkinResource()
{
    // Takes the head anew each time, as RemoveResource may have freed the last one. The handler
    // must still be registered here, because it is what frees a skin.
    while (auto* skin = FirstOf<T_SKIN>(skinResources))
        RemoveResource(skin);
    SubResourceList(&skinResources, sizeof(T_SKIN));
    DelResourceHandler(RESOURCE_SKIN);
}

T_SKIN* OpenSkinFile(const char* path)
{
    return OpenResourceAs<T_SKIN>(&skinResources, path, RES_FULL_PATH);
}

t_List* GetSkinResources()
{
    return &skinResources;
}
