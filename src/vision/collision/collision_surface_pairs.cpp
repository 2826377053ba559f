/*
 * Holds the contact values for each ordered pair of surfaces and moves them between the table and
 * its script. Loading fills the table with defaults, then lets the script's commands overwrite
 * single pairs. The commands depend on their order: MAT_TYPE chooses a row, and the MAT_PROP
 * commands after it each fill one pair of that row. Reader and writer go through the same two
 * member lists, so the order of the fields is set in one place.
 */
#include "vision/collision/collision_surface_pairs.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "exec/core/log.h"
#include "exec/file/file.h"
#include "exec/script/script.h"
#include "exec/script/script_user.h"

T_SURFACE_PAIR SurfacePairs[SURFACE_TYPES][SURFACE_TYPES];
STRING         SurfaceParticleScript;

// The values go by the order of the struct's members, so a new member in the middle shifts those
// after it. A k_lat of 40 is a friction coefficient of 0.004.
static constexpr T_SURFACE_PAIR DEFAULT_PAIR = {50000, 15000, 40, 1, 1, 1, 1, 450, 10, 1000, 0, 0, 0, 0, 0};
static constexpr char SECTION[] = "SurfaceProps";

// The values in the order of the script's fields.
static constexpr float T_SURFACE_PAIR::*FLOATS[] = {
    &T_SURFACE_PAIR::k_damp,   &T_SURFACE_PAIR::c_damp,        &T_SURFACE_PAIR::k_lat,    &T_SURFACE_PAIR::g_uR,
    &T_SURFACE_PAIR::g_uR_HighSpeed, &T_SURFACE_PAIR::g_cs,    &T_SURFACE_PAIR::g_uC,     &T_SURFACE_PAIR::turn_friction,
    &T_SURFACE_PAIR::vib_ampl, &T_SURFACE_PAIR::vib_freq,      &T_SURFACE_PAIR::vib_rnd,
};
static constexpr uint32_t T_SURFACE_PAIR::*NUMBERS[] = {
    &T_SURFACE_PAIR::slipSound, &T_SURFACE_PAIR::rollSound, &T_SURFACE_PAIR::particles, &T_SURFACE_PAIR::particleFlags,
};

enum T_SURFACE_COMMAND : uint16_t
{
    COMMAND_TYPE,
    COMMAND_PROPERTIES,
    COMMAND_PARTICLES,
};

// MAT_PROP has 16 fields: the second surface's name, 11 floats and 4 whole numbers.
static constexpr T_SCRIPT_COMMAND COMMANDS[] = {
    {"MAT_TYPE", COMMAND_TYPE, 1},
    {"MAT_PROP", COMMAND_PROPERTIES, 1 + std::size(FLOATS) + std::size(NUMBERS)},
    {"PARTICULES", COMMAND_PARTICLES, 1},
    {},
};

static const char* ScriptPath(const char* name)
{
    return MakeFilename(MakePathFromResources("Scripts")->text, name)->text;
}

static void ReadPair(T_FIELD_CURSOR* cursor, T_SURFACE_PAIR* row)
{
    // An unknown name gives SURFACE_UNDEFINED, so its values land in that column of the row.
    T_SURFACE_PAIR& pair = row[GetSurfaceTypeFromName(GetScriptString(cursor))];
    // Each read moves the cursor on, so the floats must come before the numbers, as
    // SaveSurfaceProps writes them.
    for (const auto value : FLOATS)
        pair.*value = GetScriptFloat(cursor);
    for (const auto value : NUMBERS)
        pair.*value = static_cast<uint32_t>(GetScriptNumber(cursor));
}

// The field's first user word is the address of the row that the last MAT_TYPE chose.
static void SurfacePropsCommand(uint16_t id, t_sList* fields)
{
    T_FIELD_CURSOR cursor = FirstField(fields);
    // A reference to the row variable in LoadSurfaceProps, so the choice lasts from one command to
    // the next.
    auto*& row = *UserOf<T_SURFACE_PAIR*>(cursor);
    if (id == COMMAND_TYPE)
        row = SurfacePairs[GetSurfaceTypeFromName(GetScriptString(&cursor))];
    else if (id == COMMAND_PROPERTIES)
        ReadPair(&cursor, row);
    else
        AllocString(&SurfaceParticleScript, ScriptPath(GetScriptString(&cursor)));
}

void LoadSurfaceProps()
{
    const char* path = ScriptPath("Material_Props.ini");
    if (!FileExists(path))
        return;
    // Pairs that the script leaves out keep these defaults.
    for (auto& row : SurfacePairs)
        std::fill(std::begin(row), std::end(row), DEFAULT_PAIR);
    // Gives a MAT_PROP that comes before the first MAT_TYPE a row to write to.
    T_SURFACE_PAIR* row = SurfacePairs[SURFACE_UNDEFINED];
    GenericReadScript(path, SECTION, COMMANDS, SurfacePropsCommand, 0, reinterpret_cast<uintptr_t>(&row));
}

bool SaveSurfaceProps()
{
    const char* path = ScriptPath("Material_Props.ini");
    if (!FileExists(path))
        XR_CreateFile(path);
    t_Script* script = OpenScript(path);
    if (!script)
        return false;

    t_sList* list = StartWriteScript(script, SECTION);
    if (SurfaceParticleScript.text)
    {
        // A buffer as long as the whole path has room for the bare name, and c_str ends at the
        // first zero.
        std::string name(SurfaceParticleScript.size, '\0');
        StripPathAndExt(name.data(), SurfaceParticleScript.text);
        WriteScriptString(WriteScriptCommand(list, COMMANDS, COMMAND_PARTICLES), name.c_str());
    }
    // The row's MAT_TYPE must precede its properties, since the reader remembers the row. All 19 *
    // 19 = 361 pairs are written, even those that equal the defaults.
    for (uint32_t first = 0; first < SURFACE_TYPES; ++first)
    {
        WriteScriptString(WriteScriptCommand(list, COMMANDS, COMMAND_TYPE), GetSurfaceTypeName(first));
        for (uint32_t second = 0; second < SURFACE_TYPES; ++second)
        {
            T_SCRIPT_COMMAND_SAVE* command = WriteScriptCommand(list, COMMANDS, COMMAND_PROPERTIES);
            WriteScriptString(command, GetSurfaceTypeName(second));
            for (const auto value : FLOATS)
                WriteScriptFloat(command, SurfacePairs[first][second].*value);
            for (const auto value : NUMBERS)
                WriteScriptULong(command, SurfacePairs[first][second].*value);
        }
    }
    // The result is kept, as the script is released before returning.
    const bool isSaved = FinishWriteScript(script);
    RemoveResource(script);
    return isSaved;
}

void KillSurfaceProps()
{
    FreeString(&SurfaceParticleScript);
}

const T_SURFACE_PAIR* GetSurfacePairProps(uint32_t first, uint32_t second)
{
    // A code of 25 reads row or column 0, so the result always points into the table.
    const auto known = [](uint32_t type) { return type < SURFACE_TYPES ? type : uint32_t{SURFACE_UNDEFINED}; };
    return &SurfacePairs[known(first)][known(second)];
}
