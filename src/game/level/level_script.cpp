// The sections "World" and "Ref_Times" of a level's script.
#include "game/level/level_script.h"

#include <algorithm>
#include <utility>

#include "exec/exec.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "intuition/application/application.h"
#include "picasso/card_options.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/texture.h"
#include "vision/file/scene_file.h"
#include "vision/render/background.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vision/water/water.h"

t_Script* Game_OpenLevelScript(const char* level)
{
    return Game_OpenScript(FormatText("Levels\\%s.ini", level));
}

// Opens the script of the loaded level, lets write fill the section's lines and saves. The answer
// is false both when the script can't be opened and when the save fails; once opened, the script
// is given back either way.
bool RewriteLevelSection(const char* section, void (*write)(t_sList* lines))
{
    t_Script* script = Game_OpenLevelScript(TextOf(_GameBase.level.name));
    if (!script)
        return false;
    write(StartWriteScript(script, section));
    const bool saved = FinishWriteScript(script);
    RemoveResource(script);
    return saved;
}

// --- "World"

namespace
{
// The order carries meaning. The six texts come first because their ids index WORLD_TEXTS, and
// each fog keeps type, density and colour side by side because ReadFog and WriteFog count from the
// type. A new text belongs before FOG_TYPE, with its member at the same place in WORLD_TEXTS.
enum T_WORLD_COMMAND : uint16_t
{
    SCENE, SKY, SUN_TEXTURE, INTRO_MUSIC, SKILL, GEN_CAM_DIST,      // texts
    FOG_TYPE, FOG_DENSITY, FOG_COLOUR,
    BACKGROUND_FOG_TYPE, BACKGROUND_FOG_DENSITY, BACKGROUND_FOG_COLOUR,
    BACKGROUND_COLOUR, SUN_COLOUR, BLOOM_PARAMS,
};

// Both readings of "World" use this table, and each callback passes over the ids that aren't its
// own. The last number agrees with the values taken from a line: four floats for BLOOM_PARAMS, one
// value for the others.
constexpr T_SCRIPT_COMMAND WORLD_COMMANDS[] = {
    {"SCENE", SCENE, 1}, {"SKY", SKY, 1}, {"SUN_TEXTURE", SUN_TEXTURE, 1}, {"INTRO_MUSIC", INTRO_MUSIC, 1}, {"SKILL", SKILL, 1},
    {"GEN_CAM_DIST", GEN_CAM_DIST, 1}, {"FOG_TYPE", FOG_TYPE, 1}, {"FOG_DENSITY", FOG_DENSITY, 1}, {"FOG_COLOUR", FOG_COLOUR, 1},
    {"BACKGROUND_FOG_TYPE", BACKGROUND_FOG_TYPE, 1}, {"BACKGROUND_FOG_DENSITY", BACKGROUND_FOG_DENSITY, 1},
    {"BACKGROUND_FOG_COLOUR", BACKGROUND_FOG_COLOUR, 1}, {"BACKGROUND_COLOUR", BACKGROUND_COLOUR, 1}, {"SUN_COLOUR", SUN_COLOUR, 1},
    {"BLOOM_PARAMS", BLOOM_PARAMS, 4}, {}};

// By their commands.
constexpr STRING T_LEVEL_WORLD::*WORLD_TEXTS[] = {&T_LEVEL_WORLD::sceneName,  &T_LEVEL_WORLD::skyTexture, &T_LEVEL_WORLD::sunTexture,
                                                  &T_LEVEL_WORLD::introMusic, &T_LEVEL_WORLD::skill,      &T_LEVEL_WORLD::cameraDistance};

// Runs before the scene is open, so it touches nothing but the level's strings. Ids from FOG_TYPE
// on fail the size test and wait for ReadWorldLook.
void ReadWorldText(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (id < std::size(WORLD_TEXTS))
        AllocString(&(_GameBase.level.world.*WORLD_TEXTS[id]), GetScriptString(&cursor));
}

// The line is counted from the fog's first one.
void ReadFog(T_FOG* fog, uint16_t line, T_FIELD_CURSOR* cursor)
{
    // The comparison is unsigned, so a negative number ends at the upper limit as well: -1 becomes
    // 4294967295 and is cut to FOG_KIND_RANGE.
    if (line == 0)
        fog->kind = std::min<uint32_t>(GetScriptNumber(cursor), FOG_KIND_RANGE);
    if (line == 1)
        fog->density = GetScriptFloat(cursor);
    if (line == 2)
        fog->colour = static_cast<uint32_t>(GetScriptNumber(cursor));
    // Done again after each fog line, with the values known so far. The last of the lines
    // therefore leaves a fog that has them all, whatever their order, and a missing line keeps the
    // fog's former value.
    GenerateFog(fog, 255, fog->density);
}

void WriteFog(t_sList* lines, const T_FOG& fog, uint16_t first)
{
    WriteScriptULong(WriteScriptCommand(lines, WORLD_COMMANDS, first), fog.kind);
    WriteScriptData(WriteScriptCommand(lines, WORLD_COMMANDS, first + 1), FormatText("%.10f", fog.density));    // thin fogs need the digits
    WriteScriptHex(WriteScriptCommand(lines, WORLD_COMMANDS, first + 2), fog.colour);
}

void ReadBackground(t_backgnd* background, uint16_t id, T_FIELD_CURSOR* cursor)
{
    if (id >= BACKGROUND_FOG_TYPE && id <= BACKGROUND_FOG_COLOUR)
        ReadFog(&background->worldFog, id - BACKGROUND_FOG_TYPE, cursor);
    if (id != BACKGROUND_COLOUR && id != SUN_COLOUR)
        return;
    IntToRGBA(static_cast<uint32_t>(GetScriptNumber(cursor)), &background->colours[id == SUN_COLOUR ? BACKGND_SUN : BACKGND_LEVEL]);
    ApplyLightToBackGnd(background);
}

// Needs the open scene, for the values go straight into it. Fog lines are dropped when the scene
// has no fog, and background lines when it has no background; the bloom is read in either case,
// since it belongs to the whole screen.
void ReadWorldLook(uint16_t id, t_sList* fields)
{
    t_scene*       scene  = _GameBase.level.scene;
    T_FIELD_CURSOR cursor = FirstField(fields);
    if (id >= FOG_TYPE && id <= FOG_COLOUR && scene->fog)
    {
        ReadFog(scene->fog, id - FOG_TYPE, &cursor);
        EnableSceneFog(scene);
    }
    if (scene->background)
        ReadBackground(scene->background, id, &cursor);
    if (id != BLOOM_PARAMS)
        return;
    T_BLOOM& bloom = _VisionBase.postProcess.bloom;
    // The four values have no names in the script, only their order, which must stay the same as
    // in WriteWorld.
    for (float* value : {&bloom.brightPass, &bloom.intensity, &bloom.sky, &bloom.environment})
        *value = GetScriptFloat(&cursor);
    if (scene->background)
        SetBackGndSkyIllum(scene->background, bloom.sky);
}

T_TEXTURE* OpenWorldTexture(const STRING& name)
{
    constexpr uint32_t flags = RES_ON_CARD | RES_CARD_ONLY | RES_OWN_NAME | RES_SHARE | RES_ACTIVATE;
    // An empty name gives null, which ApplyWorldTextures takes as leave the scene's own texture in
    // place. A texture that fails to open ends the same way.
    if (!*TextOf(name))
        return nullptr;
    const cTextureSizeLimit limit;
    return static_cast<T_TEXTURE*>(OpenAppResource(GameLink.application, &_PicassoBase->textures, name.text, flags, 0));
}

// The material is left as it is: the sky was prepared for it before the scene's fog marked all materials.
void ReplaceSkyTexture(T_MATERIAL* material, T_TEXTURE* texture)
{
    T_TEXTURE* old = std::exchange(material->slots[SLOT_DIFFUSE], texture);
    // Stages can point to the same texture as the slot. They are switched before the old one is
    // given back, or they would keep a pointer to a resource this material no longer holds.
    std::ranges::replace(material->stages, old, texture);
    RemoveResource(old);
}

void ApplyWorldTextures(t_backgnd* background)
{
    const T_LEVEL_WORLD& world = _GameBase.level.world;
    // Only the first vertex table of the sky is looked at, and its material must already have a
    // diffuse texture, because ReplaceSkyTexture swaps one for another and gives the old one back.
    const t_vt*          dome  = background->sky ? FirstOf(*background->sky->vertexTables) : nullptr;
    if (dome && dome->material->slots[SLOT_DIFFUSE])
        if (T_TEXTURE* sky = OpenWorldTexture(world.skyTexture))
            ReplaceSkyTexture(dome->material, sky);
    if (T_TEXTURE* sun = OpenWorldTexture(world.sunTexture))
        if (T_TEXTURE* old = std::exchange(background->sunTexture, sun))
            RemoveResource(old);
}

// Fog, colours and bloom are taken from the live scene and screen, so changes made there since
// loading are what gets saved. Empty texts get no line, and neither do the parts that the scene
// lacks.
void WriteWorld(t_sList* lines)
{
    const t_scene* scene = _GameBase.level.scene;
    for (uint16_t id = 0; id < std::size(WORLD_TEXTS); ++id)
        if (const char* text = TextOf(_GameBase.level.world.*WORLD_TEXTS[id]); *text)
            WriteScriptString(WriteScriptCommand(lines, WORLD_COMMANDS, id), text);
    if (scene->fog)
        WriteFog(lines, *scene->fog, FOG_TYPE);
    if (const t_backgnd* background = scene->background)
    {
        WriteFog(lines, background->worldFog, BACKGROUND_FOG_TYPE);
        WriteScriptHex(WriteScriptCommand(lines, WORLD_COMMANDS, BACKGROUND_COLOUR), GetConstantTRGBA(&background->colours[BACKGND_LEVEL]));
        WriteScriptHex(WriteScriptCommand(lines, WORLD_COMMANDS, SUN_COLOUR), GetConstantTRGBA(&background->colours[BACKGND_SUN]));
    }

    const T_BLOOM&         bloom = _VisionBase.postProcess.bloom;
    T_SCRIPT_COMMAND_SAVE* line  = WriteScriptCommand(lines, WORLD_COMMANDS, BLOOM_PARAMS);
    for (const float value : {bloom.brightPass, bloom.intensity, bloom.sky, bloom.environment})
        WriteScriptFloat(line, value);
}
}

// Comes first of the two readings: it tells which scene to open, and it fetches the texture names
// that Game_ReadLevelWorld applies later. False means that the script names no scene.
bool Game_ReadLevelSceneName(t_Script* script)
{
    ReadScriptCommands(script, "World", WORLD_COMMANDS, ReadWorldText);
    return *TextOf(_GameBase.level.world.sceneName) != 0;
}

void Game_ReadLevelWorld(t_Script* script)
{
    // Must be kept before the script is read, since BLOOM_PARAMS overwrites the screen's bloom.
    _GameBase.level.world.bloomBefore = _VisionBase.postProcess.bloom;
    ReadScriptCommands(script, "World", WORLD_COMMANDS, ReadWorldLook);
    if (t_backgnd* background = _GameBase.level.scene->background)
        ApplyWorldTextures(background);
}

// The water's settings lie with the scene.
bool Game_WriteLevelWorld()
{
    const t_scene* scene = _GameBase.level.scene;
    // The water is saved only after the section was. A scene without a water surface has nothing
    // more to save and counts as success.
    return RewriteLevelSection("World", WriteWorld) && (!FindWaterSurface(scene) || SaveSceneWater(scene, TextOf(scene->path)));
}

void FreeLevelWorld()
{
    T_LEVEL_WORLD& world = _GameBase.level.world;
    // bloomBefore is filled only by Game_ReadLevelWorld, which needs a scene. Without one it may
    // hold nothing useful, so the screen's bloom is left alone; for the bloom to be restored,
    // level.scene must still be set here.
    if (_GameBase.level.scene)
        _VisionBase.postProcess.bloom = world.bloomBefore;
    for (const auto text : WORLD_TEXTS)
        FreeString(&(world.*text));
}

// --- "Ref_Times"

namespace
{
enum T_TIME_COMMAND : uint16_t { REF_LAP, REF_RACE };

constexpr T_SCRIPT_COMMAND TIME_COMMANDS[] = {{"REF_LAP", REF_LAP, 2}, {"REF_RACE", REF_RACE, 2}, {}};

// Milliseconds above the reference that still win gold, silver and bronze.
constexpr uint32_t LAP_MARGINS[MEDAL_NONE]  = {0, 2000, 5000};
constexpr uint32_t RACE_MARGINS[MEDAL_NONE] = {0, 7000, 15000};

// A lap's, then the race's of the modes race, arcade and duel.
using T_REFERENCE_TIMES = uint32_t[GAME_MODE_DUEL + 1];

void ReadReferenceTime(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    auto&          times  = *UserOf<T_REFERENCE_TIMES>(cursor);
    const uint32_t number = static_cast<uint32_t>(GetScriptNumber(&cursor));
    // For REF_LAP the first number is read but not used. For REF_RACE it counts from the mode
    // race, so 0 is the race itself, and an entry behind the end of the array is dropped.
    const uint32_t entry  = id == REF_LAP ? 0 : GAME_MODE_RACE + number;
    // A negative time becomes 0, which counts as no reference.
    if (entry < std::size(times))
        times[entry] = static_cast<uint32_t>(std::max(GetScriptNumber(&cursor), 0));
}
}

void Game_SetWorldReferenceTimes()
{
    T_REFERENCE_TIMES times = {};
    if (t_Script* script = Game_OpenLevelScript(TextOf(_GameBase.level.name)))
    {
        // ReadReferenceTime gets at the array through this field. The array lives on the stack,
        // which is enough because the script is given back before the function ends.
        script->user1 = reinterpret_cast<uintptr_t>(&times);
        ReadScriptCommands(script, "Ref_Times", TIME_COMMANDS, ReadReferenceTime);
        RemoveResource(script);
    }

    // The reference was driven over its mode's usual laps, from a standing start. A longer or shorter race differs by flying laps.
    const T_GAME_MODE mode = GameLink.mode == GAME_MODE_ARCADE || GameLink.mode == GAME_MODE_DUEL ? GameLink.mode : GAME_MODE_RACE;
    // Falls back to the present laps when the mode has no usual number, and is at least 1 because
    // the next line divides by it.
    const int64_t     usualLaps = std::max(GameLink.lapsOfMode[mode] ? GameLink.lapsOfMode[mode] : GameLink.laps, 1u);
    const int64_t     lapTime   = times[0] ? times[0] : times[mode] / usualLaps;
    // With 180000 ms over 3 usual laps and a lap of 58000, 5 laps give 180000 + 2 * 58000 = 296000
    // and 1 lap gives 64000. Without a lap reference the average of 60000 is used, so 5 laps give
    // 300000. The signed 64-bit numbers let the difference in laps be negative, and the result
    // stops at 0.
    const auto        raceTime  = static_cast<uint32_t>(std::max<int64_t>(times[mode] + (GameLink.laps - usualLaps) * lapTime, 0));

    T_MEDAL_TIMES& medals = _GameBase.race.medalTimes;
    for (uint32_t medal = 0; medal < MEDAL_NONE; ++medal)
    {
        // Without a reference all three times are 0, margins included, and so they are when the
        // script is missing. A race time of 296000 gives 296000, 303000 and 311000.
        medals.lap[medal]  = times[0] ? times[0] + LAP_MARGINS[medal] : 0;
        medals.race[medal] = times[mode] ? raceTime + RACE_MARGINS[medal] : 0;
    }
}
