// What happens where two surfaces touch, and which surface each material of the level is.
#include <algorithm>

#include "editors/controls/editor.h"
#include "editors/editors.h"
#include "exec/file/file.h"
#include "exec/script/script_user.h"
#include "game/game_base.h"
#include "intuition/input/mouse.h"
#include "picasso/picasso_base.h"
#include "picasso/texture/bank.h"
#include "tools/controls/controls.h"
#include "tools/frame/paths.h"
#include "vision/collision/collision_surface_pairs.h"
#include "vision/file/scene_file.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/sfx/particle.h"
#include "vision/view/picking.h"

namespace
{
enum T_SURFACE_ITEM : uint32_t
{
    ITEM_PRIMARY = 1, ITEM_SECONDARY = 2, ITEM_SAVE = 5, ITEM_SAVE_SURFACES = 7, ITEM_PICK = 8,
    // The eleven coefficients take 21 to 31 for their sliders and 35 to 45 for their fields. A
    // fifteenth would give its slider the number of the first field.
    ITEM_SLIDERS = 21, ITEM_FIELDS = 35,
    ITEM_SLIP_SOUND = 80, ITEM_ROLL_SOUND, ITEM_PARTICLES, ITEM_PARTICLE_MODE,
    ITEM_MATERIALS = 4097,
};

constexpr uint16_t ICON_MATERIAL = 36;

struct T_COEFFICIENT
{
    const char* label;
    float T_SURFACE_PAIR::*value;
    T_ROW_RANGE range;
    // The slider then counts hundredths of the value, so a range of 0 to 100 stands for 0.00 to
    // 1.00, and the field gets two decimals.
    bool        inHundredths = false;
};

constexpr T_COEFFICIENT COEFFICIENTS[] = {
    {"Bounce", &T_SURFACE_PAIR::k_damp, {0, 200000, 500}},
    {"Damping", &T_SURFACE_PAIR::c_damp, {0, 100000, 500}},
    {"Friction Coef", &T_SURFACE_PAIR::k_lat, {0, 20000, 500}},
    {"Roll. Resistance", &T_SURFACE_PAIR::g_uR, {0, 2000, 1}, true},
    {"Roll. High Speed", &T_SURFACE_PAIR::g_uR_HighSpeed, {0, 10000, 100}, true},
    {"Cornering Stiff.", &T_SURFACE_PAIR::g_cs, {0, 100, 100}, true},
    {"Friction Max", &T_SURFACE_PAIR::g_uC, {0, 100, 100}, true},
    {"Turn Friction", &T_SURFACE_PAIR::turn_friction, {0, 1000, 100}},
    {"Regular Vibr.", &T_SURFACE_PAIR::vib_ampl, {0, 100, 100}},
    {"Random Vibr.", &T_SURFACE_PAIR::vib_rnd, {0, 100, 10}},
    {"Vibration Freq.", &T_SURFACE_PAIR::vib_freq, {0, 1000, 1}},
};

// --- The lists to choose from

T_ROW_NAMES SurfaceTypeNames()
{
    T_ROW_NAMES names;
    for (uint32_t type = 0; type < SURFACE_TYPES; ++type)
        names.push_back(GetSurfaceTypeName(type));
    return names;
}

// What the section's lines of that command name, without folders. None when the script is missing.
T_ROW_NAMES ReadNames(const std::string& path, const char* section, const char* command)
{
    T_ROW_NAMES names;
    t_Script*   script = FileExists(path.c_str()) ? OpenScript(path.c_str()) : nullptr;
    if (!script)
        return names;
    // The callback captures nothing, so the list travels with the script: its address goes into
    // user1 before the reading starts, and UserOf fetches it through the cursor.
    script->user1 = reinterpret_cast<uintptr_t>(&names);
    ReadScriptCommand(script, section, command, [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        auto*          found  = UserOf<T_ROW_NAMES>(cursor);
        found->push_back(NameOf(GetScriptString(&cursor)));
    }, 1);
    RemoveResource(script);
    return names;
}

T_ROW_NAMES SoundNames(const char* section)
{
    return ReadNames(JoinPath(TextOf(_ResourceBase.systemPath), "Resources\\Scripts\\Material_Sounds.ini"), section, "SAMPLE");
}

// A table that names no script of its own counts among the systems that the trucks have brought into the level.
T_ROW_NAMES ParticleNames(const t_scene* scene)
{
    if (SurfaceParticleScript.text)
        return ReadNames(std::string(SurfaceParticleScript.text) + ".ini", "Particules", "NAME");
    T_ROW_NAMES names;
    // A pair stores the index of its particle system, so a name left out must not shift the ones
    // that follow. Leaving out the owned systems is possible because they stand last.
    if (scene->particles)
        for (const t_Particule_base* system : *scene->particles)
            if (!system->owner)             // those of single trucks come behind the shared ones
                names.push_back(TextOf(system->name));
    return names;
}

// Of all that can be touched, in the order in which they are met.
std::vector<T_MATERIAL*> CollectMaterials(t_scene* scene)
{
    std::vector<T_MATERIAL*> materials;
    ApplyFuncToObjectTree(&scene->root, [&](t_object* object)
    {
        if (object->objectFlags & OBJ_COLLISION)
            ApplyFuncToObjectAllLODVTList(object, [&](const t_vt* table)
            {
                // Many tables share a material, and it is listed once, where it is first met.
                if (std::ranges::count(materials, table->material) == 0)
                    materials.push_back(table->material);
            });
    });
    return materials;
}

// --- The editor

class cSurfaceEditor : public cEditor
{
public:
    t_Window* Open(t_Window* raceWindow)
    {
        // Must come before the sorting: the last material is meant as met in the scene, not by the
        // alphabet.
        if (!m_materials.empty())
            m_secondary = SurfaceOf(m_materials.back());
        m_icons = OpenResourceAs<T_TEXTURE_BANK>(&_PicassoBase->textureBanks, "AppWorldIcons",
                                                 RES_SHARE | RES_OWN_NAME | RES_ACTIVATE | RES_QUIET);
        // Sorted before the window opens, because the list's entries are matched to m_materials by
        // their position. The order must not change after that.
        std::ranges::sort(m_materials, [](const T_MATERIAL* a, const T_MATERIAL* b) { return CompareNoCase(a->name, b->name) < 0; });
        return OpenDocked(raceWindow, "Surface Editor");
    }

private:
    ~cSurfaceEditor() override
    {
        // The bank may be missing, and the editor opens without it.
        if (m_icons)
            RemoveResource(m_icons);
    }

    T_EDITOR_ROWS Rows() override
    {
        // Choosing the second surface does two things: it selects the pair shown below, and it
        // gives that surface to all materials marked in the list.
        T_EDITOR_ROWS rows = {
            ChoiceRow(ITEM_PRIMARY, "Primary Surface", m_surfaces, &m_primary),
            ChoiceRow(ITEM_SECONDARY, "Second. Surface", m_surfaces, &m_secondary).Then([this] { RelabelSelection(); }),
            GapRow(),
        };
        // The order of the two counts: [a][b] and [b][a] are separate entries. The rows are bound
        // to the entry itself, so they have to be made again when either choice changes.
        AppendRows(rows, PairRows(SurfacePairs[m_primary][m_secondary]));
        AppendRows(rows, MaterialRows());
        return rows;
    }

    T_EDITOR_ROWS PairRows(T_SURFACE_PAIR& pair)
    {
        T_EDITOR_ROWS rows;
        for (uint32_t i = 0; const auto& [label, value, range, inHundredths] : COEFFICIENTS)
        {
            rows.push_back(SliderRow(ITEM_SLIDERS + i, label, range, &(pair.*value), inHundredths ? 100 : 1)
                               .Field(ITEM_FIELDS + i, inHundredths ? 2 : 0));
            ++i;
        }
        // These rows store the position of the chosen name, so the order in which the names were
        // read decides what a stored number means.
        AppendRows(rows, {
            ChoiceRow(ITEM_SLIP_SOUND, "Slip Sound", m_slipSounds, &pair.slipSound),
            ChoiceRow(ITEM_ROLL_SOUND, "Roll Sound", m_rollSounds, &pair.rollSound),
            ChoiceRow(ITEM_PARTICLES, "Particule Type", m_particles, &pair.particles),
            ChoiceRow(ITEM_PARTICLE_MODE, "Particule Mode", {"One shot", "Continuous"}, &pair.particleFlags),
            ButtonRow(ITEM_SAVE, "Save", [] { ReportSave(SaveSurfaceProps(), "the table of surfaces"); }),
        });
        return rows;
    }

    T_EDITOR_ROWS MaterialRows()
    {
        T_ROW_NAMES names;
        for (const T_MATERIAL* material : m_materials)
            names.push_back(material->name);
        // The list is bound to no variable, since several entries can be marked at once. Their
        // flags hold the selection, and FollowSelection reads it from there.
        return {
            GroupRow("Materials"),
            ButtonRow(ITEM_PICK, "Pick Surface", [this] { TakeMouse(POINTER_PICK); }, HasMouse()),
            ButtonRow(ITEM_SAVE_SURFACES, "Save Surfaces", [this] { ReportSave(SaveSceneSurfaces(m_scene), "the level's surfaces"); })
                .Beside(),
            ListRow(ITEM_MATERIALS, names, {}).Icon(ICON_MATERIAL).Then([this] { FollowSelection(); }),
        };
    }

    // The result serves as an index into SurfacePairs and the list of surface names, so a number
    // outside the known types is taken as 0.
    static uint32_t SurfaceOf(const T_MATERIAL* material) { return material->surface < SURFACE_TYPES ? material->surface : 0u; }

    // The function gets each material with its entry of the list.
    template <class T_FUNCTION>
    void ForEachMaterial(const T_FUNCTION& function) const
    {
        // Walks the entries and m_materials in step and relies on one entry for each material in
        // the same order. The index isn't checked, so a list with more entries would read past the
        // end.
        for (size_t i = 0; T_LISTBOX_ENTRY* entry : ListBoxOf(Control(ITEM_MATERIALS))->entries)
            function(m_materials[i++], entry);
    }

    void RelabelSelection() const
    {
        ForEachMaterial([this](T_MATERIAL* material, const T_LISTBOX_ENTRY* entry)
        {
            // Only marked materials change. They are the scene's own, so the race sees the new
            // surface at once, while the file waits for "Save Surfaces".
            if (entry->flags & ENTRY_SELECTED)
                material->surface = static_cast<uint8_t>(m_secondary);
        });
    }

    void FollowSelection()
    {
        ForEachMaterial([this](const T_MATERIAL* material, const T_LISTBOX_ENTRY* entry)
        {
            // With several marked, the last one in the list decides. This changes only the surface
            // on display and relabels no material; that is left to the choice of the second
            // surface.
            if (entry->flags & ENTRY_SELECTED)
                m_secondary = SurfaceOf(material);
        });
    }

    void OnCapturedMouse(const T_MOUSE_MSG& mouse) override
    {
        // Anything but a left press or the right button's release leaves the mouse captured, so
        // the pointer can travel to its goal first.
        if (mouse.action != ACT_LMOUSE_DOWN && mouse.action != ACT_RMOUSE_UP)
            return;
        GiveMouseBack();
        T_COLSCAN_INFO pick = {.x = mouse.x, .y = mouse.y, .mode = PICK_TRIANGLES, .flagsMask = OBJ_HIDDEN};
        // The right button's release gives up without searching the scene. A hit counts only if it
        // names a vertex table, as the material is taken from there.
        const bool     isHit = mouse.action == ACT_LMOUSE_DOWN && GetObjectUnderPoint(&pick, m_scene, &View()->context) && pick.vertexTable;
        SetActive3DContext(nullptr);
        if (isHit)
            Select(pick.vertexTable->material);
    }

    void Select(const T_MATERIAL* picked)
    {
        // Set even when the list lacks the material. That can happen because the list holds only
        // materials of objects with OBJ_COLLISION, while the pick isn't limited to these.
        m_secondary = SurfaceOf(picked);
        if (const auto found = std::ranges::find(m_materials, picked); found != m_materials.end())
            SetListBoxEntry(Control(ITEM_MATERIALS), static_cast<int32_t>(found - m_materials.begin()));
        // Marks the picked material and unmarks the rest, so that a surface chosen next goes to
        // this material alone.
        ForEachMaterial([picked](const T_MATERIAL* material, T_LISTBOX_ENTRY* entry) { SetMarked(entry, material == picked); });
    }

    // Must stay declared ahead of m_materials and m_particles: members are initialised in the
    // order of their declaration, and both are made from the scene.
    t_scene*                 m_scene      = _GameBase.level.scene;
    std::vector<T_MATERIAL*> m_materials  = CollectMaterials(m_scene);
    const T_ROW_NAMES        m_surfaces   = SurfaceTypeNames();
    const T_ROW_NAMES        m_slipSounds = SoundNames("Slip");
    const T_ROW_NAMES        m_rollSounds = SoundNames("Roll");
    const T_ROW_NAMES        m_particles  = ParticleNames(m_scene);
    uint32_t                 m_primary    = SURFACE_METAL;      // feels the contact
    uint32_t                 m_secondary  = SURFACE_UNDEFINED;
};
}

t_Window* OpenSurfaceEditor(t_Window* raceWindow)
{
    return (new cSurfaceEditor)->Open(raceWindow);
}
