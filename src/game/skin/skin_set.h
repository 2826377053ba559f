// The skins that each vehicle has, and how one gets onto a model: the body takes the skin's baked picture, and the bound
// materials take the colours of its layers.
#pragma once

#include <cstdint>

#include "game/skin/skin.h"

struct t_object;
struct T_MATERIAL;
struct T_PLAYER;
struct T_TEXTURE;

struct T_SKIN_ENTRY : t_Node                // named like the skin
{
    STRING        skin_name;
    STRING        picture;                  // baked, in "Resources\Textures\Skins"; empty: the first layer's plain colour
    uint32_t      layer_count;
    T_SKIN_LAYER* layers;                   // owned
    T_TEXTURE*    received;                 // one use of the picture that another machine has sent, in place of a file
    bool          isShipped;                // of the vehicle's script: nothing may write or delete its picture
};

constexpr int32_t ZONE_BASE_COLOUR = -1;

// A colour that the skin tool offers.
struct T_SKIN_ZONE : t_Node                 // named by its label
{
    STRING  label;
    int32_t text_id;                        // the label's game text; 0: it stands as it is
    int32_t layer;                          // or ZONE_BASE_COLOUR
    int32_t which;                          // 0 the layer's first colour, 1 its second
    STRING  picture;
};

enum T_SKIN_PROPERTIES : uint32_t
{
    SKIN_AMBIENT   = 0x1,
    SKIN_DIFFUSE   = 0x2,
    SKIN_SPECULAR  = 0x4,
    SKIN_OPACITY   = 0x8,
    SKIN_SHININESS = 0x10,
    SKIN_REFLEXION = 0x20,
};

struct T_SKIN_MATERIAL : t_Node             // named like the material
{
    STRING   material;
    uint32_t properties;                    // T_SKIN_PROPERTIES that it takes from the layer
    int32_t  layer;
};

struct T_VEHICLE_SKINS : t_Node             // named like the vehicle
{
    STRING                     vehicle;
    STRING                     bitmap_folder;
    T_LIST_OF<T_SKIN_ENTRY>    entries;
    T_LIST_OF<T_SKIN_ZONE>     zones;
    T_LIST_OF<T_SKIN_MATERIAL> bindings;
};

// --- The sets
void             CreateAllVehicleSkins();               // for the vehicles of all categories
void             FreeAllVehicleSkins();
t_List*          GetVehicleSkinSets();                  // "VehicleSkins"
T_VEHICLE_SKINS* NewVehicleSkinSet(const char* vehicle);                    // from its script and its ".skin" files
T_VEHICLE_SKINS* FindVehicleSkinSet(const char* vehicle);                   // null: none, as for the next
T_SKIN_ENTRY*    FindVehicleSkin(const char* vehicle, const char* skinName);
T_SKIN_ENTRY*    AddSkinEntry(T_VEHICLE_SKINS* set, const char* skinName, const T_SKIN_LAYER* layers, uint32_t count);
void             Game_FreeSkin(T_SKIN_ENTRY* entry);    // out of its set
bool             Game_IsSkinAvailable(const T_PLAYER* player, const T_SKIN_ENTRY* skin);    // a painted one always, whatever its name

// --- New and changed skins
uint32_t      FitSkinLayers(const T_VEHICLE_SKINS* set, T_SKIN* skin);              // to the layers that the zones need; gives their count
bool          UpdateVehicleSkin(const char* vehicle, T_SKIN* skin, bool save);      // its entry; false without a set, or when not saved
T_SKIN*       CreateSkinResource(const T_VEHICLE_SKINS* set, const char* skinName); // entered and saved, else still dirty; the caller's
T_SKIN_ENTRY* Game_DefaultSkin(const T_VEHICLE_SKINS* set);                         // "Red", made when it is missing

// --- On a model. Materials are looked for in the model, never in its scene: several trucks of one kind share that.
T_MATERIAL* FindModelMaterial(t_object* model, const char* name);
uint32_t    ReplaceModelTexture(t_object* model, const char* materialName, T_TEXTURE* texture);     // materials changed; each takes a use
uint32_t    SetBodySkinTexture(t_object* model, T_TEXTURE* texture);
void        ApplySkinColours(const T_VEHICLE_SKINS* set, t_object* model, const T_SKIN_LAYER* layers, uint32_t count);
void        ApplySkinToModel(const T_VEHICLE_SKINS* set, t_object* model, const T_SKIN_ENTRY* entry);
void        ApplyNamedSkin(const T_VEHICLE_SKINS* set, t_object* model, const char* skinName);      // nothing for an unknown one
