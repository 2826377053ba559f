// The section "Cameras" of a level's script: a line for each camera of the scene.
#include <algorithm>

#include "exec/exec.h"
#include "game/game_base.h"
#include "game/level/level_internal.h"
#include "vehicles/track/track.h"
#include "vision/scene/animation.h"
#include "vision/scene/context.h"
#include "vision/scene/scene.h"
#include "vuzivov/matrix.h"

namespace
{
// WriteCameras names its command by the index in this table, so the entry must stay at 0.
constexpr T_SCRIPT_COMMAND CAMERA_COMMANDS[] = {{"CAMERA", 0, SCRIPT_ALL_FIELDS}, {}};
// The name, ten whole numbers, two places of three coordinates and the sharpness: 1 + 10 + 6 + 1.
constexpr uint32_t         CAMERA_FIELDS = 18;

constexpr int32_t NARROWEST_VIEW = 5000, WIDEST_VIEW = 120000;      // thousandths of a degree
constexpr float   TARGET_DISTANCE = 100.0f;                         // metres ahead, of a camera without a line

// What a camera has until a line of the script replaces it. The target lies ahead on the third
// axis of its matrix: from (0, 0, 5), looking along y, it is (0, 100, 5). Fields that aren't named
// here start at zero, and FindTrackPoint relies on that for the point.
T_LEVEL_CAMERA DefaultRecord(T_3D_CONTEXT* object, uint32_t number)
{
    const FMATRIX& matrix = object->camera.matrix;
    return {.object = object, .kind = LEVEL_CAMERA_FOLLOW, .zoom = ZOOM_NORMAL, .lapControl = LAPS_ALWAYS,
            .number = static_cast<uint16_t>(number), .minFov = 20000, .maxFov = 60000, .animSpeed = 100, .position = PositionOf(matrix),
            .target = PositionOf(matrix) + AxisOf(matrix, 2) * TARGET_DISTANCE, .sharpness = 1.0f};
}

template <class T>
T ReadWithin(T_FIELD_CURSOR* cursor, T lowest, T highest)
{
    // Clamped while it is still 32 bits wide, so that a large number can't wrap round in a smaller
    // field.
    return static_cast<T>(std::clamp<int32_t>(GetScriptNumber(cursor), lowest, highest));
}

// Reads the fields in the order in which WriteCameras writes them; a change to one needs the same
// in the other. A line with an unknown name or too few fields leaves the record as it was.
void ReadCamera(uint16_t, t_sList* fields)
{
    T_FIELD_CURSOR  cursor = FirstField(fields);
    T_LEVEL_CAMERA* camera = Game_FindLevelCamera(GetScriptString(&cursor));
    if (!camera || CountSListEntries(fields) < CAMERA_FIELDS)
        return;
    camera->kind   = ReadWithin(&cursor, LEVEL_CAMERA_STATIC, LEVEL_CAMERA_FOLLOW);
    camera->zoom   = ReadWithin(&cursor, ZOOM_OFF, ZOOM_CUT);
    camera->minFov = ReadWithin(&cursor, NARROWEST_VIEW, WIDEST_VIEW);
    // The lower bound is the angle just read, so the range is never reversed: 60000 followed by
    // 30000 gives 60000 for both.
    camera->maxFov = ReadWithin(&cursor, camera->minFov, WIDEST_VIEW);
    for (int32_t& value : camera->values)
        value = GetScriptNumber(&cursor);
    camera->falseZoom  = static_cast<uint8_t>(GetScriptNumber(&cursor));
    camera->flag       = static_cast<uint8_t>(GetScriptNumber(&cursor));
    camera->animSpeed  = GetScriptNumber(&cursor);
    camera->lapControl = ReadWithin(&cursor, LAPS_ALWAYS, LAPS_AFTER_START);
    // Inside braces the calls run from left to right, which keeps x, y and z in the order of the
    // line.
    for (fvector* place : {&camera->position, &camera->target})
        *place = {GetScriptFloat(&cursor), GetScriptFloat(&cursor), GetScriptFloat(&cursor)};
    camera->sharpness = GetScriptFloat(&cursor);
    // The script holds percent: 150 plays at 1.5.
    SetAnimValue(camera->object, static_cast<float>(camera->animSpeed) / 100.0f);
}

void WriteCameras(t_sList* lines)
{
    for (const T_LEVEL_CAMERA& camera : _GameBase.level.cameras)
    {
        T_SCRIPT_COMMAND_SAVE* line = WriteScriptCommand(lines, CAMERA_COMMANDS, 0);
        WriteScriptString(line, camera.object->name);
        const int32_t numbers[] = {camera.kind,      camera.zoom,      camera.minFov, camera.maxFov,    camera.values[0],
                                   camera.values[1], camera.falseZoom, camera.flag,   camera.animSpeed, camera.lapControl};
        for (const int32_t number : numbers)
            WriteScriptLong(line, number);
        for (const fvector& place : {camera.position, camera.target})
            for (const float coordinate : {place.x, place.y, place.z})
                WriteScriptFloat(line, coordinate);
        WriteScriptFloat(line, camera.sharpness);
    }
}

// Takes the nearest point over all tracks. The first track counts whatever its distance, as the
// camera has no point yet; after it only a smaller one does. Distances of 12, 7 and 9 choose the
// second track, and equal ones keep the earlier.
void FindTrackPoint(T_LEVEL_CAMERA* camera)
{
    float nearest = 0.0f;
    for (T_TRACK& track : TracksOf(&_GameBase.level.tracks))
    {
        float         distance;
        T_TRACK_INFO* point = FindClosestTrackPoint(camera->position, &track, &distance);
        if (camera->point && distance >= nearest)
            continue;
        camera->track = &track;
        camera->point = point;
        nearest       = distance;
    }
}
}

void Game_ReadLevelCameras(t_Script* script)
{
    T_TABLE*      cameras  = &_GameBase.level.cameras;
    const t_List& contexts = _GameBase.level.scene->contexts;
    AddTable(cameras, sizeof(T_LEVEL_CAMERA), CountListEntries(&contexts) + 1);
    for (T_3D_CONTEXT* context : NodesOf<T_3D_CONTEXT>(contexts))
    {
        // The count before the entry is added, plus one: numbers start from 1.
        const T_LEVEL_CAMERA camera = DefaultRecord(context, cameras->count + 1);
        AddTableEntry(cameras, &camera);
    }

    // The records must exist by now, since ReadCamera only changes those it finds by name. The
    // track points come last, because a line may move its camera.
    ReadScriptCommands(script, "Cameras", CAMERA_COMMANDS, ReadCamera);
    for (T_LEVEL_CAMERA& camera : EntriesOf<T_LEVEL_CAMERA>(*cameras))
        FindTrackPoint(&camera);
}

bool Game_WriteLevelCameras()
{
    return RewriteLevelSection("Cameras", WriteCameras);
}

T_LEVEL_CAMERA* Game_FindLevelCamera(const char* name)
{
    // Case doesn't matter, and of several with the same name the first is found. The pointer leads
    // into the table itself, so ReadCamera changes the record in place.
    for (T_LEVEL_CAMERA& camera : _GameBase.level.cameras)
        if (CompareNoCase(camera.object->name, name) == 0)
            return &camera;
    return nullptr;
}
