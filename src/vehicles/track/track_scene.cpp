// Reads the properties of a scene's TRACK and SECTION objects, and sets the level's tracks up.
#include "vehicles/track/track_scene.h"

#include <algorithm>
#include <string>
#include <vector>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/script/script_user.h"
#include "vehicles/track/track_file.h"
#include "vehicles/track/track_internal.h"
#include "vision/file/object_properties.h"
#include "vision/scene/property_section.h"
#include "vision/scene/scene.h"

namespace
{
// Ids that COMMANDS gives to the property names. The plain ones are small numbers for a switch
// statement; an id with the SWITCH bit carries its track flags in the other bits, so those flags
// must stay clear of 0x4000.
enum T_TRACK_COMMAND : uint16_t
{
    IGNORED,
    NAME, TYPE,
    MIN_SPEED, MAX_SPEED, MADNESS, BRAKING_POWER,
    ALLOW_VEHICLE, DENY_VEHICLE, FORCE_VEHICLE,
    SPEED_LOWER, SPEED_HIGHER, DAMAGE_LOWER, DAMAGE_HIGHER,

    SWITCH = 0x4000,        // with the flags that it sets or clears
};

// One table serves both kinds of section: a command that has no use in one of them, such as NAME
// in a SECTION, ends in ReadSpeedConfig and matches nothing there. RESPAWN_FORWARD carries two
// flags, so a 0 for it also clears a TRACK_NO_RESPAWN that was set earlier.
constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"TRACK", IGNORED, 1},
    {"PRIO", IGNORED, 1},
    {"KILL", IGNORED, 1},
    {"NAME", NAME, 1},
    {"TYPE", TYPE, 1},
    {"MIN_SPEED", MIN_SPEED, 1},
    {"MAX_SPEED", MAX_SPEED, 1},
    {"MADNESS", MADNESS, 1},
    {"BRAKING_POWER", BRAKING_POWER, 1},
    {"IGNORE_SKILL", uint16_t{SWITCH} | TRACK_IGNORE_SKILL, 1},
    {"AIM_IDEAL_TRAJ", uint16_t{SWITCH} | TRACK_AIM_IDEAL_TRAJ, 1},
    {"USE_BOOST", uint16_t{SWITCH} | TRACK_USE_BOOST, 1},
    {"USE_HANDBRAKE", uint16_t{SWITCH} | TRACK_USE_HANDBRAKE, 1},
    {"NO_RESPAWN", uint16_t{SWITCH} | TRACK_NO_RESPAWN, 1},
    {"RESPAWN_FORWARD", uint16_t{SWITCH} | TRACK_RESPAWN_FORWARD | TRACK_NO_RESPAWN, 1},
    {"RESPAWN_NO_IA", uint16_t{SWITCH} | TRACK_RESPAWN_NO_IA, 1},
    {"RESPAWN_CENTRE", uint16_t{SWITCH} | TRACK_RESPAWN_CENTRE, 1},
    {"ALLOW_VEHICLE", ALLOW_VEHICLE, SCRIPT_ALL_FIELDS},
    {"DENY_VEHICLE", DENY_VEHICLE, SCRIPT_ALL_FIELDS},
    {"FORCE_VEHICLE", FORCE_VEHICLE, SCRIPT_ALL_FIELDS},
    {"SPEED_LOWER", SPEED_LOWER, 1},
    {"SPEED_HIGHER", SPEED_HIGHER, 1},
    {"DAMAGE_LOWER", DAMAGE_LOWER, 2},
    {"DAMAGE_HIGHER", DAMAGE_HIGHER, 2},
    {}};

// Each with the first of a car's damage slots that it stands for.
constexpr T_VAL2STRING DAMAGE_NAMES[] = {{0, "WHEELS"}, {4, "SUSPENSIONS"}, {8, "CHASSIS"}, {9, "MOTOR"}, {10, "GLOBAL"}, {}};

constexpr float PERCENT = 0.01f;

struct T_READING
{
    T_TABLE*                     tracks;
    uint32_t                     pathCount = 0;
    std::vector<const t_object*> paths;         // of the tracks, by their index
    T_TRACK*                     track = nullptr;   // being read; null while its path is left out
    std::vector<T_SECTION_BOX>   sections;
};

T_READING* ReadingOf(const t_sList* fields)
{
    return reinterpret_cast<T_READING*>(static_cast<const T_SCRIPT_FIELD*>(FirstField(fields))->user2);
}

// Null for a camera or a light.
const t_object* ObjectOf(const t_sList* fields)
{
    const auto* item = UserOf<const T_SCENE_ITEM>(FirstField(fields));
    return item->type == RESOURCE_MODEL ? static_cast<const t_object*>(item) : nullptr;
}

void ReadSpeedConfig(T_SPEED_CONFIG* config, uint16_t id, T_FIELD_CURSOR cursor)
{
    if (id & SWITCH)
    {
        const uint16_t flags = id & ~SWITCH;
        // Any number but 0 sets all flags of the command together, 0 clears them, and the other
        // flags stay.
        config->flags = GetScriptNumber(&cursor) != 0 ? config->flags | flags : config->flags & ~flags;
    }
    switch (id)
    {
    case MIN_SPEED:     config->minSpeed = GetScriptFloat(&cursor); break;
    case MAX_SPEED:     config->maxSpeed = GetScriptFloat(&cursor); break;
    case MADNESS:       config->madness = GetScriptFloat(&cursor); break;
    case BRAKING_POWER: config->brakingPower = GetScriptFloat(&cursor); break;
    }
}

// --- [TRACK]

void SetTrackName(T_TRACK* track, const char* name)
{
    AllocString(&track->name, name);
    // The id is the product of the name's bytes, starting from 1: "AB" gives 65 * 66 = 4290, and
    // an empty name gives 1. The cast keeps bytes above 127 positive where char is signed.
    track->id = 1;
    for (; *name; ++name)
        track->id *= static_cast<uint8_t>(*name);
}

void ReadCarNames(t_List* list, T_FIELD_CURSOR cursor)
{
    // The cursor runs up to the list's closing node, which has no successor, so a command without
    // names adds nothing. Names are appended: a second command extends the list.
    while (cursor->succ)
        NewNameTail(list, GetScriptString(&cursor));
}

float ReadDamageLimit(T_TRACK* track, T_FIELD_CURSOR cursor)
{
    // The part's name has to be read before the number, as each read moves the cursor on. Both
    // limits write the same damageKind, so the last one read decides the part for both.
    track->damageKind = FindV2SByString(DAMAGE_NAMES, GetScriptUpperString(&cursor));
    return GetScriptFloat(&cursor) * PERCENT;
}

void ReadTrackSetting(T_TRACK* track, uint16_t id, T_FIELD_CURSOR cursor)
{
    switch (id)
    {
    case NAME:          SetTrackName(track, GetScriptString(&cursor)); break;
    case ALLOW_VEHICLE: ReadCarNames(&track->allowList, cursor); break;
    case DENY_VEHICLE:  ReadCarNames(&track->denyList, cursor); break;
    case FORCE_VEHICLE: ReadCarNames(&track->forceList, cursor); break;
    // Written in km/h but kept in m/s, so 180 becomes 50; the speeds in the header stay in km/h.
    case SPEED_LOWER:   track->speedLower = GetScriptFloat(&cursor) / KMH_PER_M_S; break;
    case SPEED_HIGHER:  track->speedHigher = GetScriptFloat(&cursor) / KMH_PER_M_S; break;
    case DAMAGE_LOWER:  track->damageLower = ReadDamageLimit(track, cursor); break;
    case DAMAGE_HIGHER: track->damageHigher = ReadDamageLimit(track, cursor); break;
    default:            ReadSpeedConfig(&track->header, id, cursor); break;
    }
}

T_TRACK* AddTrack(T_READING* reading, const t_object* path)
{
    if (!path || !AddTableEntry(reading->tracks, nullptr))
        return nullptr;
    T_TRACK* track = &TracksOf(reading->tracks).back();
    InitTrack(track);
    // The table and paths grow together, so that a track's index also finds its path; AddTurns
    // relies on it.
    track->index = reading->tracks->count - 1;
    if (BuildTrackFromPath(track, path))
    {
        reading->paths.push_back(path);
        return track;
    }
    // The failed entry has to leave the table again, or the index of the next track would run
    // ahead of paths.
    myprintf(1, "Track %s has fewer than two points", path->name);
    FreeTrack(track);
    RemoveTableEntry(reading->tracks, track, -1);
    return nullptr;
}

void CountCommand(uint16_t id, t_sList* fields)
{
    // This also counts objects that AddTrack refuses later, such as cameras or paths that are too
    // short, so the figure is an upper bound.
    if (id == PROPERTIES_BEGIN)
        ++ReadingOf(fields)->pathCount;
}

void TrackCommand(uint16_t id, t_sList* fields)
{
    T_READING* reading = ReadingOf(fields);
    // A refused object sets track to null, which keeps its settings from landing on the track
    // before it.
    if (id == PROPERTIES_BEGIN)
        reading->track = AddTrack(reading, ObjectOf(fields));
    else if (id != PROPERTIES_END && reading->track)
        ReadTrackSetting(reading->track, id, FirstField(fields));
}

// --- [SECTION]

void ReadSectionType(T_SPEED_CONFIG* config, T_FIELD_CURSOR cursor)
{
    const char* name = GetScriptString(&cursor);
    for (const T_VAL2STRING* type = SECTION_TYPE_NAMES; type->text; ++type)
        if (CompareNoCase(type->text, name) == 0)
            config->type = static_cast<uint16_t>(type->code);
}

void SectionCommand(uint16_t id, t_sList* fields)
{
    T_READING*      reading = ReadingOf(fields);
    const t_object* box = ObjectOf(fields);
    // A camera or light adds no entry, so its settings must be dropped too: back() would be the
    // previous box, or nothing at all.
    if (!box || id == PROPERTIES_END)
        return;
    if (id == PROPERTIES_BEGIN)
        reading->sections.push_back({.box = box});
    else if (id == TYPE)
        ReadSectionType(&reading->sections.back().config, FirstField(fields));
    else
        ReadSpeedConfig(&reading->sections.back().config, id, FirstField(fields));
}

void AddTurns(T_TRACK* track, const T_READING& reading)
{
    std::vector<T_SECTION_BOX> dummies, turns;
    for (const T_SECTION_BOX& section : reading.sections)
        if (ParentOf(section.box) == reading.paths[track->index])
            (section.config.type == SECTION_DUMMY ? dummies : turns).push_back(section);
    // The order matters: DetectTurns gives way as soon as the track has turns, so a single section
    // that holds points switches the detection off. Dummies go to a table of their own and leave
    // it on.
    AddDummySectionsToTrack(track, dummies);
    AddSectionsToTrack(track, turns);
    DetectTurns(track);
}

// --- The whole

void BuildTracks(t_scene* scene, T_TABLE* tracks)
{
    T_READING  reading = {tracks};
    const auto read = [&](const char* section, T_SCRIPT_CALLBACK callback)
    { ReadListPropertySection(&scene->root.subResources, section, COMMANDS, callback, reinterpret_cast<uintptr_t>(&reading)); };

    // The table is made in its final size, since tracks don't move.
    read("TRACK", CountCommand);
    AddTable(tracks, sizeof(T_TRACK), reading.pathCount + 1);
    read("TRACK", TrackCommand);
    read("SECTION", SectionCommand);

    for (const T_SECTION_BOX& section : reading.sections)
        if (std::ranges::count(reading.paths, ParentOf(section.box)) == 0)
            myprintf(1, "Section %s belongs to no track", section.box->name);
    for (T_TRACK& track : TracksOf(tracks))
        AddTurns(&track, reading);
}

std::string TrackFileOf(const t_scene* scene)
{
    // A copy, because StripPathAndExt works in the buffer. The string's own length isn't brought
    // up to date by that, hence the c_str() further down.
    std::string name = scene->name;
    StripPathAndExt(name.data(), name.c_str());
    return TextOf(*MakeFilename(TextOf(scene->path), name.c_str()));
}
}

bool InitWorldTracks(t_scene* scene, T_TABLE* tracks, uint32_t number, bool onlyFromFile)
{
    FreeTracks(tracks);
    BuildTracks(scene, tracks);

    // Number 3 in a scene "city" tries "city_03" first and "city" only if that fails.
    const std::string plain = TrackFileOf(scene), numbered = plain + FormatText("_%02d", static_cast<int>(number));
    const bool        fromFile = LoadTrackInfo(tracks, numbered.c_str()) || LoadTrackInfo(tracks, plain.c_str());
    if (onlyFromFile && !fromFile)
        return false;

    // Links come before speeds, because PropagateBraking gives the end of a joining track the
    // speed of its linkPoint. The loop starts with track 0, so the main track's speeds are ready
    // for the others.
    LinkAlternateTracks(tracks, false);
    for (T_TRACK& track : TracksOf(tracks))
        CalcTrackSpeeds(&track);
    RemoveFlaggedObjects(&scene->root.subResources);
    return true;
}
