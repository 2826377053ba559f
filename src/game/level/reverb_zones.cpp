// The zones of a level that echo, and the section "REVERB" of its script.
#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "sound/acoustics.h"
#include "vehicles/race/trigger.h"
#include "vision/file/object_properties.h"
#include "vuzivov/matrix.h"

namespace
{
constexpr char REVERB[] = "REVERB";     // the section, and the zones' event

// One number of a zone: WriteZones reads it through the member pointer, ReadZone stores it through
// the function.
struct T_PARAMETER
{
    float T_SOUND_ACOUSTICS::*value;
    void (*set)(T_SOUND_ACOUSTICS* preset, float value);
};

// As they stand in a line, behind the zone's name, whether it is on, and its shape.
using A = T_SOUND_ACOUSTICS;
// The order is the file format. Reading and writing both walk this table, so moving a row or
// adding one in the middle shifts the numbers of scripts already written.
constexpr T_PARAMETER PARAMETERS[] = {
    {&A::density, SetAcousticDensity},
    {&A::diffusion, SetAcousticDiffusion},
    {&A::gain, SetAcousticGain},
    {&A::gainHF, SetAcousticGainHF},
    {&A::decayTime, SetAcousticDecayTime},
    {&A::decayHFRatio, SetAcousticDecayHFRatio},
    {&A::reflectionsGain, SetAcousticReflectionsGain},
    {&A::reflectionsDelay, SetAcousticReflectionsDelay},
    {&A::lateReverbGain, SetAcousticLateReverbGain},
    {&A::lateReverbDelay, SetAcousticLateReverbDelay},
    {&A::airAbsorptionGainHF, SetAcousticAirAbsorptionGainHF},
    {&A::roomRolloffFactor, SetAcousticRoomRolloffFactor},
    {&A::zoneRolloff, [](A* preset, float value) { preset->zoneRolloff = value; }},
};

// Sixteen fields: the name, the switch, the shape and the 13 parameters. The count follows the
// table by itself; the empty entry ends the list.
constexpr T_SCRIPT_COMMAND REVERB_COMMANDS[] = {{"REVERB_TYPE", 0, 3 + std::size(PARAMETERS)}, {}};

auto& Zones()
{
    return _GameBase.level.reverbZones;
}

// A zone starts as a box of the object's own size, switched on; a line of the script may change
// that later. Without a preset the object gets no zone.
void AddZone(t_object* object)
{
    constexpr uint32_t  growth = 8;
    const T_REVERB_ZONE zone   = {object, NewSoundAcoustics(object->name)};
    if (!zone.preset)
        return;
    GetObjectPlacement(object, &zone.preset->matrix);
    // Comes after the placement, since it overwrites the position in that matrix with the one in
    // the world.
    GetObjectWorldPos(object, &PositionOf(zone.preset->matrix));
    zone.preset->zoneMode = ZONE_BOX;
    SetAcousticZoneSize(zone.preset, object->halfExtents.x, object->halfExtents.y, object->halfExtents.z);
    SetAcousticEnable(zone.preset, 1);
    AddTableEntryResize(&_GameBase.level.reverbZones, &zone, growth);
}

// With no local player, or one who has reverb switched off, entering a zone turns the active
// acoustics off. An object that isn't in the table changes nothing.
void EnterZone(const t_object* object)
{
    const T_PLAYER* player = Game_LocalPlayer();
    for (const T_REVERB_ZONE& zone : Zones())
        if (zone.object == object)
            SetActiveAcoustics(player && player->reverb ? zone.preset : nullptr);
}

// A local player's car sets its zone in every step in which it is inside.
uintptr_t ReverbZoneHandler(t_Handler*, uint32_t command, T_HANDLER_ARGS* args)
{
    auto* object = reinterpret_cast<t_object*>(args->value);
    if (command == HANDLER_QUERY)
        return reinterpret_cast<uintptr_t>(REVERB);
    if (command == HANDLER_INIT)
        AddZone(object);
    if (command == HANDLER_SET)
        EnterZone(object);
    return 0;
}

// Changes a zone that is already in the table, found by name without regard to case; a line for an
// unknown name is ignored. Each read moves the cursor on, so the order of the calls is the order
// of the fields.
void ReadZone(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    const char*    name   = GetScriptString(&cursor);
    for (const T_REVERB_ZONE& zone : Zones())
    {
        if (CompareNoCase(zone.object->name, name) != 0)
            continue;
        SetAcousticEnable(zone.preset, GetScriptNumber(&cursor) != 0);
        // Whatever isn't a sphere counts as a box.
        zone.preset->zoneMode = GetScriptNumber(&cursor) == ZONE_SPHERE ? ZONE_SPHERE : ZONE_BOX;
        for (const T_PARAMETER& parameter : PARAMETERS)
            parameter.set(zone.preset, GetScriptFloat(&cursor));
        return;
    }
}

// Must put the fields in the order in which ReadZone takes them.
void WriteZones(t_sList* lines)
{
    for (const T_REVERB_ZONE& zone : Zones())
    {
        T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(lines, REVERB_COMMANDS, 0);
        WriteScriptString(line, zone.object->name);
        WriteScriptULong(line, zone.preset->enable);
        WriteScriptULong(line, zone.preset->zoneMode);
        for (const T_PARAMETER& parameter : PARAMETERS)
            WriteScriptFloat(line, zone.preset->*parameter.value);
    }
}
}

void Game_ReadLevelReverb(t_Script* script)
{
    // The table must be ready before the handler is bound, because HANDLER_INIT appends to it. The
    // script comes last: its lines only find zones that were added before.
    InitTable(&_GameBase.level.reverbZones, sizeof(T_REVERB_ZONE));
    BindEventHandler(_GameBase.level.scene, REVERB, TRIGGER_REVERB, ReverbZoneHandler);
    ReadScriptCommands(script, REVERB, REVERB_COMMANDS, ReadZone);
}

bool Game_WriteLevelReverb()
{
    return RewriteLevelSection(REVERB, WriteZones);
}

void Game_FreeLevelReverb()
{
    // The active acoustics may be one of the presets removed below, so they are let go first.
    SetActiveAcoustics(nullptr);
    for (const T_REVERB_ZONE& zone : Zones())
        RemoveResource(zone.preset);
    SubTable(&_GameBase.level.reverbZones);
}
