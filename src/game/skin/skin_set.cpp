// Each vehicle's skins: those of the section "SKINS" of its script, then its ".skin" files.
#include "game/skin/skin_set.h"

#include <algorithm>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "game/level/game_vehicles.h"
#include "game/skin/skin_internal.h"
#include "game/skin/skin_library.h"
#include "picasso/texture/texture.h"

namespace
{
enum T_SKINS_COMMAND : uint16_t { SKIN, BASE_PATH, MOTIFDIR, MATERIAL, COLOUR };

constexpr T_SCRIPT_COMMAND SKINS_COMMANDS[] = {{"SKIN", SKIN, SCRIPT_ALL_FIELDS},         {"BASE_PATH", BASE_PATH, 1},
                                               {"MOTIFDIR", MOTIFDIR, 1},
                                               {"MATERIAL", MATERIAL, SCRIPT_ALL_FIELDS}, {"COLOUR", COLOUR, SCRIPT_ALL_FIELDS}, {}};

// The ids count up from 672, so TEXT_HIGHLIGHTS is 673 and TEXT_TEXTURE 676. A new value in the
// middle would move those after it to other game texts.
enum T_ZONE_TEXT : int32_t { TEXT_BODY = 672, TEXT_HIGHLIGHTS, TEXT_MOTIF, TEXT_GLASS, TEXT_TEXTURE };

// "Body" and "Background" are two script words for one game text. The empty last row ends the
// table.
constexpr T_VAL2STRING ZONE_LABELS[] = {{TEXT_BODY, "Body"},   {TEXT_BODY, "Background"},
                                        {TEXT_HIGHLIGHTS, "Specular"}, {TEXT_MOTIF, "Motif"},
                                        {TEXT_GLASS, "Glass"}, {TEXT_TEXTURE, "Texture"}, {}};
constexpr T_VAL2STRING ZONE_COLOURS[] = {{0, "Diffuse"}, {1, "Specular"}, {}};
constexpr T_VAL2STRING PROPERTIES[]   = {{SKIN_AMBIENT, "ambiant"},     {SKIN_DIFFUSE, "diffuse"},      {SKIN_SPECULAR, "specular"},
                                         {SKIN_OPACITY, "opacity"},     {SKIN_SHININESS, "shininess"},  {SKIN_REFLEXION, "reflexion"},
                                         {SKIN_REFLEXION, "reflection"}, {}};

constexpr int32_t BODY_LAYER = 0, GLASS_LAYER = 1;

// --- Parts of a set

void FreeEntry(t_Node* node)
{
    // The strings and layers belong to the entry, whereas the received picture is a resource: just
    // the entry's one use of it is given back.
    auto* entry = static_cast<T_SKIN_ENTRY*>(node);
    FreeString(&entry->skin_name);
    FreeString(&entry->picture);
    FreeSkinLayers(entry->layers);
    if (entry->received)
        RemoveResource(entry->received);
}

void FreeZone(t_Node* node)
{
    auto* zone = static_cast<T_SKIN_ZONE*>(node);
    FreeString(&zone->label);
    FreeString(&zone->picture);
}

void FreeBinding(t_Node* node)
{
    FreeString(&static_cast<T_SKIN_MATERIAL*>(node)->material);
}

void FreeSet(t_Node* node)
{
    auto* set = static_cast<T_VEHICLE_SKINS*>(node);
    FreeString(&set->vehicle);
    FreeString(&set->bitmap_folder);
    // The nodes own strings and layers, which the free functions given to InitList release. The
    // size has to be that of the node type in the list.
    EmptyList(&set->entries, sizeof(T_SKIN_ENTRY));
    EmptyList(&set->zones, sizeof(T_SKIN_ZONE));
    EmptyList(&set->bindings, sizeof(T_SKIN_MATERIAL));
}

void AddZone(T_VEHICLE_SKINS* set, int32_t layer, const char* word, int32_t which, const char* picture)
{
    auto* zone = NewTailOf<T_SKIN_ZONE>(&set->zones, nullptr);
    if (!zone)
        return;
    // A word that isn't in ZONE_LABELS gives 0 and becomes the label itself; "Specular" gives 673,
    // and the label is that game text.
    zone->text_id = static_cast<int32_t>(FindV2SByString(ZONE_LABELS, word));
    zone->name    = AllocString(&zone->label, zone->text_id ? Game_Text(zone->text_id) : word);
    // A layer below -1 counts as the base colour and one too high as the last layer, which limits
    // what CountZoneLayers can ask for.
    zone->layer   = std::clamp(layer, ZONE_BASE_COLOUR, MOST_SKIN_LAYERS - 1);
    zone->which   = which;
    AllocString(&zone->picture, picture);
}

void AddBinding(T_VEHICLE_SKINS* set, int32_t layer, const char* material, uint32_t properties)
{
    auto* binding = NewTailOf<T_SKIN_MATERIAL>(&set->bindings, nullptr);
    if (!binding)
        return;
    binding->name       = AllocString(&binding->material, material);
    // A material has no base colour to take, so -1 becomes layer 0 here.
    binding->layer      = std::max(layer, 0);
    binding->properties = properties;
}

// --- The script

T_VEHICLE_SKINS* SetOf(T_FIELD_CURSOR cursor)
{
    return UserOf<T_VEHICLE_SKINS>(cursor);
}

void ReadZoneOrBinding(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR   cursor = FirstField(fields);
    T_VEHICLE_SKINS* set    = SetOf(cursor);
    // Replaces the vehicle's name, which NewVehicleSkinSet has entered as the folder.
    if (id == BASE_PATH)
        AllocString(&set->bitmap_folder, GetScriptString(&cursor));
    // SKIN lines come by here too; they wait for ReadPredefinedSkin, which runs once the zones are
    // known.
    if (id != COLOUR && id != MATERIAL)
        return;

    // Each read moves the cursor on, so the order of these statements is the order of the fields.
    // The word is a zone's label for COLOUR and a material's name for MATERIAL.
    const int32_t layer = GetScriptNumber(&cursor);
    const char*   word  = GetScriptString(&cursor);
    if (id == COLOUR)
    {
        const int32_t which = GetScriptValue(ZONE_COLOURS, &cursor);
        // The picture is optional: at the end of the fields the zone gets an empty one.
        AddZone(set, layer, word, which, cursor->succ ? GetScriptString(&cursor) : "");
        return;
    }
    // The remaining words add up: "ambiant" and "diffuse" give 0x1 | 0x2 = 0x3. Without any, the
    // material is bound but takes nothing.
    uint32_t properties = 0;
    while (cursor->succ)
        properties |= FindV2SByString(PROPERTIES, GetScriptString(&cursor));
    AddBinding(set, layer, word, properties);
}

void ReadPredefinedSkin(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (id != SKIN || !cursor->succ)
        return;
    T_VEHICLE_SKINS* set  = SetOf(cursor);
    const char*      name = GetScriptString(&cursor);
    T_SKIN_LAYER     layers[2];
    // Two layers are read whatever the zones say, with six fields each: two colours, then four
    // values in the order of the braces. With the name that makes 13 fields.
    for (T_SKIN_LAYER& layer : layers)
    {
        for (uint32_t* colour : {&layer.firstColour, &layer.secondColour})
            *colour = static_cast<uint32_t>(GetScriptNumber(&cursor));
        // The cast keeps the lowest eight bits, so 255 is the highest value that comes through
        // unchanged.
        for (uint8_t* value : {&layer.opacity, &layer.shininess, &layer.shininess_level, &layer.env_strength})
            *value = static_cast<uint8_t>(GetScriptNumber(&cursor));
    }
    // The mark keeps UpdateVehicleSkin from changing the entry's layers, and makes
    // Game_IsSkinAvailable ask whether the player has the skin.
    if (T_SKIN_ENTRY* entry = AddSkinEntry(set, name, layers, std::size(layers)))
        entry->isShipped = true;
}

void AddDefaults(T_VEHICLE_SKINS* set)
{
    // Zones and bindings are judged apart: a script with COLOUR lines but no MATERIAL lines keeps
    // its own zones and still gets the bindings below.
    if (IsListEmpty(&set->zones))
    {
        AddZone(set, BODY_LAYER, "Body", 0, "Base.tga");
        AddZone(set, ZONE_BASE_COLOUR, "Motif", 0, "");
        AddZone(set, BODY_LAYER, "Specular", 1, "");
        AddZone(set, GLASS_LAYER, "Glass", 0, "");
    }
    if (!IsListEmpty(&set->bindings))
        return;
    // The body's ambient and diffuse colours are left alone, as its paint is in the baked picture.
    // The glass has its colour from the layer.
    for (const char* material : {"body", "body1S", "body2S", "bodynoenv"})
        AddBinding(set, BODY_LAYER, material, SKIN_SPECULAR | SKIN_SHININESS | SKIN_REFLEXION);
    for (const char* material : {"Glass", "GlassNoEnv"})
        AddBinding(set, GLASS_LAYER, material, SKIN_AMBIENT | SKIN_DIFFUSE);
}

// The zones first, wherever their lines stand: they say how many layers an entry has.
void ReadSkinsSection(T_VEHICLE_SKINS* set)
{
    t_Script* script = Game_OpenVehicleScript(set->name);
    if (script)
    {
        // Both callbacks get the set from here through SetOf, so it has to be in place before the
        // first read.
        script->user1 = reinterpret_cast<uintptr_t>(set);
        ReadScriptCommands(script, "SKINS", SKINS_COMMANDS, ReadZoneOrBinding);
    }
    // A vehicle without a script needs the defaults too. They come before the second pass because
    // AddSkinEntry sizes each entry by the zones.
    AddDefaults(set);
    if (!script)
        return;
    ReadScriptCommands(script, "SKINS", SKINS_COMMANDS, ReadPredefinedSkin);
    RemoveResource(script);
}

void ReadSkinFiles(T_VEHICLE_SKINS* set)
{
    // These follow the script's skins, so a search from the head meets a shipped skin before a
    // file of the same name.
    for (const T_SKIN_FILE& file : ListSkinFiles(set->name))
        AddSkinEntry(set, file.skin.c_str(), file.layers.data(), static_cast<uint32_t>(file.layers.size()));
}
}

t_List* GetVehicleSkinSets()
{
    return &_GameBase.level.skinSets;
}

T_VEHICLE_SKINS* NewVehicleSkinSet(const char* vehicle)
{
    auto* set = NewTailOf<T_VEHICLE_SKINS>(GetVehicleSkinSets(), nullptr);
    if (!set)
        return nullptr;
    // The name comes first, as the script and the skin files are looked up by it. The folder is a
    // default that BASE_PATH may replace, and the lists must be ready before anything is read into
    // them.
    set->name = AllocString(&set->vehicle, vehicle);
    AllocString(&set->bitmap_folder, vehicle);
    InitList(&set->entries, "Skins", FreeEntry, 0);
    InitList(&set->zones, "Zones", FreeZone, 0);
    InitList(&set->bindings, "Materials", FreeBinding, 0);
    ReadSkinsSection(set);
    ReadSkinFiles(set);
    return set;
}

void CreateAllVehicleSkins()
{
    InitList(GetVehicleSkinSets(), "VehicleSkins", FreeSet, 0);
    // A vehicle may stand in several categories, or among both cars and traffic; the search keeps
    // it to one set.
    for (const T_CATEGORY* category : _GameBase.system.script.categories)
        for (const t_List* vehicles : {&category->cars, &category->traffic})
            for (const t_Node* vehicle : NodesOf<t_Node>(*vehicles))
                if (!FindVehicleSkinSet(vehicle->name))
                    NewVehicleSkinSet(vehicle->name);
}

void FreeAllVehicleSkins()
{
    EmptyList(GetVehicleSkinSets(), sizeof(T_VEHICLE_SKINS));
}

T_VEHICLE_SKINS* FindVehicleSkinSet(const char* vehicle)
{
    return static_cast<T_VEHICLE_SKINS*>(FindNode(GetVehicleSkinSets()->head, vehicle));
}

T_SKIN_ENTRY* FindVehicleSkin(const char* vehicle, const char* skinName)
{
    const T_VEHICLE_SKINS* set = FindVehicleSkinSet(vehicle);
    return set ? static_cast<T_SKIN_ENTRY*>(FindNode(set->entries.head, skinName)) : nullptr;
}

uint32_t CountZoneLayers(const T_VEHICLE_SKINS* set)
{
    // Without zones this ends as -1 + 1 = 0 layers. The default zones lie on layers 0, -1, 0 and 1
    // and give 2.
    int32_t highest = ZONE_BASE_COLOUR;
    for (const T_SKIN_ZONE* zone : set->zones)
        highest = std::max(highest, zone->layer);
    return static_cast<uint32_t>(highest + 1);
}

T_SKIN_ENTRY* AddSkinEntry(T_VEHICLE_SKINS* set, const char* skinName, const T_SKIN_LAYER* layers, uint32_t count)
{
    auto* entry = NewTailOf<T_SKIN_ENTRY>(&set->entries, nullptr);
    if (!entry)
        return nullptr;
    entry->name = AllocString(&entry->skin_name, skinName);
    // Needs the entry's name from the line above: skin "Red" of a vehicle "Truck" gets
    // "Truck_Red.tex".
    AllocString(&entry->picture, FormatText("%s_%s.tex", set->name, entry->name));

    // An entry never has fewer layers than the zones need, but may have more: with zones for 2, a
    // file with 1 layer gets 2, and one with 3 keeps 3. If the allocation fails the count is 0 and
    // nothing is copied. A count of 0 also allows null for the layers, as UpdateVehicleSkin
    // passes.
    const uint32_t needed = std::max(count, CountZoneLayers(set));
    entry->layers         = NewSkinLayers(needed);
    entry->layer_count    = entry->layers ? needed : 0;
    std::copy_n(layers, std::min(count, entry->layer_count), entry->layers);
    return entry;
}

void Game_FreeSkin(T_SKIN_ENTRY* entry)
{
    // What the entry owns goes first, since FreeEntry reads the pointers from the node that
    // DelNode takes away.
    FreeEntry(entry);
    DelNode(entry);
}

bool Game_IsSkinAvailable(const T_PLAYER* player, const T_SKIN_ENTRY* skin)
{
    return !skin->isShipped || Game_IsItemAvailable(player, skin->name);
}
