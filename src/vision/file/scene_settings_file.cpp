// "World.ini" beside a scene: what is not in the scene file itself.
#include <string>

#include "exec/file/file.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"
#include "vision/file/scene_file.h"
#include "vision/render/background.h"
#include "vision/scene/light.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/water/water.h"

// Reads lens flare, surfaces of materials and water from the scene's settings, and writes the
// latter two back. LoadSceneSettings opens the script and leaves the scene in user1, from where
// the command handlers fetch it through SceneOf. The two save functions share WriteSettings, which
// opens and closes the script around the section that each of them writes. Surfaces are read and
// written with the same command table, so a change of its fields concerns both directions.
constexpr T_SCRIPT_COMMAND FLARE_COMMANDS[] = {{"LENS_FLARE", 0, 2}, {}};
constexpr T_SCRIPT_COMMAND SURFACE_COMMANDS[] = {{"MAT_PROP_ID", 0, 2}, {}};

static std::string SettingsPath(const std::string& folder)
{
    return folder + "\\World.ini";
}

static t_scene* SceneOf(const t_sList* fields)
{
    return UserOf<t_scene>(FirstField(fields));
}

// --- Reading

static t_backgnd* GetLitBackground(t_scene* scene)
{
    // The lights found by name matter only when a background has to be created; one that exists
    // keeps its own.
    const T_BACKGND_INIT lights = {nullptr, static_cast<T_LIGHT*>(FindNode(scene->lights.head, "SkyLight")),
                                   static_cast<T_LIGHT*>(FindNode(scene->lights.head, "SunLight"))};
    return scene->background ? scene->background : CreateBackGnd(scene, &lights);
}

static void ReadLensFlare(uint16_t, t_sList* list)
{
    t_scene*          scene = SceneOf(list);
    T_FIELD_CURSOR    fields = FirstField(list);
    // Declarators are evaluated from left to right, so the script's name is taken from the cursor
    // before that of the flare.
    const std::string script = GetScriptString(&fields), name = GetScriptString(&fields);
    LoadGlimmets(nullptr, (TextOf(*MakePathFromResources("Scripts\\Glimmets")) + script).c_str(), &scene->lensFlares);

    t_backgnd* background = GetLitBackground(scene);
    if (!background->sunLight)
        return;
    T_GLIMMET_CONTROL& flare = background->sunLight->glimmet;
    // An address, not a copy: the flare sees where the sun moves later, and the background has to
    // live as long as it.
    flare.sunPosition = &background->sunPosition;
    flare.current = static_cast<T_GLIMMET*>(FindNode(scene->lensFlares.head, name.c_str()));
    flare.colour = GetConstantTRGBA(&background->sunColour);
    flare.sampleSize = 4;
    flare.testMode = GLIMMET_TEST_PIXEL;     // else, without post-processing, it would shine through hills and roofs
    flare.images = 1;
}

static void ReadSurface(uint16_t, t_sList* list)
{
    const t_scene*    scene = SceneOf(list);
    T_FIELD_CURSOR    fields = FirstField(list);
    const std::string name = GetScriptString(&fields);
    const auto        surface = static_cast<uint8_t>(GetScriptNumber(&fields));
    // No stop at the first match: materials of the same name all get the surface.
    for (T_MATERIAL* material : scene->materials)
        if (CompareNoCase(material->name, name.c_str()) == 0)
            material->surface = surface;
}

bool LoadSceneSettings(t_scene* scene, const char* scenePath)
{
    const std::string path = SettingsPath(scenePath);
    t_Script* script = FileExists(path.c_str()) ? OpenScript(path.c_str()) : nullptr;
    if (!script)
        return false;
    // Must be set before any section is read, as the handlers have no other way to the scene.
    script->user1 = reinterpret_cast<uintptr_t>(scene);
    ReadScriptCommands(script, "Lens_Flare", FLARE_COMMANDS, ReadLensFlare);
    ReadScriptCommands(script, "Surface", SURFACE_COMMANDS, ReadSurface);
    if (T_WATER* water = FindWaterSurface(scene))
        ReadWaterSettings(water, script);
    return RemoveResource(script);
}

// --- Writing. Each editor writes what it has changed: the scene may also have what was only tried in another.

template <class T_WRITE>
static bool WriteSettings(const std::string& folder, const T_WRITE& write)
{
    t_Script*  script = OpenScriptToWrite(SettingsPath(folder).c_str());
    const bool saved  = script && write(script);
    // The script is closed even when writing failed, hence saved comes last; success needs all
    // three.
    return script && RemoveResource(script) && saved;
}

bool SaveSceneSurfaces(const t_scene* scene)
{
    return WriteSettings(TextOf(scene->path), [scene](t_Script* script)
    {
        t_sList* commands = StartWriteScript(script, "Surface");
        for (const T_MATERIAL* material : scene->materials)
        {
            // 0 is left out of the section. On loading, a material that isn't listed keeps the
            // surface it has.
            if (!material->surface)
                continue;
            T_SCRIPT_COMMAND_SAVE* command = WriteScriptCommand(commands, SURFACE_COMMANDS, 0);
            WriteScriptString(command, material->name);
            WriteScriptUByte(command, material->surface);
        }
        return FinishWriteScript(script);
    });
}

bool SaveSceneWater(const t_scene* scene, const std::string& folder)
{
    return WriteSettings(folder, [scene](t_Script* script) { return WriteWaterSettings(FindWaterSurface(scene), script); });
}
