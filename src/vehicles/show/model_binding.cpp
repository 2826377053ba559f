// A car gets its model, and finds its parts in it by their names.
#include <algorithm>

#include "dynamics/geometry/geom_box.h"
#include "dynamics/handler_line.h"
#include "exec/core/log.h"
#include "exec/resource/resource_path.h"
#include "intuition/application/application.h"
#include "vehicles/car.h"
#include "vehicles/show/model_internal.h"
#include "vision/file/object_properties.h"
#include "vision/file/scene_file.h"
#include "vision/scene/animation.h"
#include "vision/scene/bounding_box.h"
#include "vision/scene/fog.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/vision_base.h"
#include "vuzivov/matrix.h"

// Takes a car from the four names on its script line to a model of its own, cloned out of a scene
// that several cars may share. Read stores the names and calls Bind, which opens the scene, clones
// the model with its materials and then searches that clone by child names for what moves, blows
// or carries. The searches run in a fixed order, since MeasureModel builds the collision shape
// from the wheels that FindParts has stored. A missing scene or model ends Bind early and leaves
// the car without a display.
constexpr char     DISPLAY_LINE[] = "DISPLAY";
constexpr uint32_t OWN_SCENE = RES_HIERARCHICAL | RES_OWN_NAME;

// --- Finding by name

std::vector<t_object*> FindModelParts(const t_object* parent, const char* text)
{
    std::vector<t_object*> found;
    // The search goes on from the successor of the last hit; started at the hit itself it would
    // return the same node for ever.
    for (t_Node* node = FindNodePartial(parent->subResources.head, text); node; node = FindNodePartial(node->succ, text))
        found.push_back(static_cast<t_object*>(node));
    return found;
}

t_object* FindModelPart(const t_object* parent, const char* text)
{
    return static_cast<t_object*>(FindNodePartial(parent->subResources.head, text));
}

t_object* FindModelChild(const t_object* parent, const char* name)
{
    return static_cast<t_object*>(FindNode(parent->subResources.head, name));
}

// Searches this car's own copies, not the scene's list, so a caller that changes the material
// changes it for this car alone. Null until CopyModel has filled the list.
T_MATERIAL* cCarDisplay::FindMaterial(const char* name) const
{
    const auto found = std::ranges::find_if(materials, [name](const T_MATERIAL* each) { return CompareNoCase(each->name, name) == 0; });
    return found != materials.end() ? *found : nullptr;
}

// --- The script's line

void cCarDisplay::Read(cCar* car, t_Script* script)
{
    // A second Bind would overwrite the model and materials of the first without removing them.
    // After a scene that wasn't found m_scene is still null, so a later line gets another try.
    if (m_scene)
        return;
    // The lambda captures nothing, so it gets at this object through the user pointer given as the
    // last argument.
    ReadHandlerLine(script, DISPLAY_LINE, 4, [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        cCarDisplay*   display = UserOf<cCarDisplay>(cursor);
        for (std::string* name : {&display->m_sceneName, &display->m_dashboardName, &display->m_dashboardName2, &display->m_wingSceneName})
            *name = GetScriptString(&cursor);
    }, this);
    if (!m_sceneName.empty())
        Bind(car);
}

void cCarDisplay::Write(t_Script* script) const
{
    T_SCRIPT_COMMAND_SAVE* line = AddScriptCommandName(script, DISPLAY_LINE);
    // Fields are told apart only by their place, so the order must stay that of Read, and an empty
    // name is written too in order to hold its place.
    for (const std::string* name : {&m_sceneName, &m_dashboardName, &m_dashboardName2, &m_wingSceneName})
        WriteScriptString(line, name->c_str());
}

// --- Scenes

static t_scene* OpenCarScene(const std::string& name, uint32_t flags, uint32_t loadFlags)
{
    return static_cast<t_scene*>(OpenAppResource(GameLink.application, &_VisionBase.scenes, name.c_str(), flags, loadFlags));
}

// Trucks of one kind share their scene, but not one that a tool has open: nobody may have saved what was changed there.
static t_scene* OpenModelScene(const std::string& name)
{
    // Loaded scenes are compared by the bare name, but a new one is opened by the name as given.
    const std::string bareName = BareResourceName(name);
    for (t_scene* scene : _VisionBase.scenes)
    {
        // Only a scene with RES_SHARE is taken, the flag set below on what this function has
        // opened itself.
        if (!(scene->flags & RES_SHARE) || CompareNoCase(scene->name, bareName.c_str()) != 0)
            continue;
        // One more user, matched by the one RemoveResource that each car's destructor calls for
        // its scene.
        ++scene->useCount;
        return scene;
    }
    t_scene* scene = OpenCarScene(name, OWN_SCENE, SCENE_LOAD_VEHICLE | SCENE_LOAD_CHECK_SOURCES);
    if (scene)
        scene->flags |= RES_SHARE;
    return scene;
}

// The first of the two has the damage display.
void cCarDisplay::OpenDashboard(cCar* car)
{
    constexpr uint32_t loadFlags = SCENE_LOAD_VEHICLE | SCENE_LOAD_CHECK_SOURCES;
    // Without the damage option the second name is tried first, and quietly, because the first
    // name still stands in when it can't be opened.
    if (!HasRaceOption(RACE_DAMAGE))
        m_dashboard = OpenCarScene(m_dashboardName2, OWN_SCENE | RES_QUIET, loadFlags);
    if (!m_dashboard)
        m_dashboard = OpenCarScene(m_dashboardName, OWN_SCENE, loadFlags);
    // A car may do without a dashboard, and then gets null; one that was opened must have this
    // child.
    if (m_dashboard && !FindModelChild(&m_dashboard->root, "DB_Dashboard01"))
        ENGINE_FAULT("Could not find DB_Dashboard01 in dashboard scene");
    car->dashboardScene = m_dashboard;
}

// --- The model

// The copies of other cars lie beside it while those wait in the store.
static t_object* FindOriginalModel(const t_scene* scene)
{
    for (t_object* object : ChildrenOf(&scene->root))
        if (!(object->objectFlags & OBJ_INSTANCE))
            return object;
    return nullptr;
}

// Gives each table of the model a copy of its material, one copy for each different original. Both
// vectors run in step: tables with materials A, B, A use the indices 0, 1, 0 and end with two
// copies. The caller has to remove the copies.
static std::vector<T_MATERIAL*> GiveOwnMaterials(t_scene* scene, t_object* model)
{
    std::vector<T_MATERIAL*> originals, copies;
    ApplyFuncToObjectTree(model, [&](t_object* part)
    {
        ApplyFuncToObjectAllLODVTList(part, [&](t_vt* table)
        {
            // For a material not met before this equals the size, which is just where the copy is
            // about to be appended.
            const size_t index = std::ranges::find(originals, table->material) - originals.begin();
            if (index == originals.size())
            {
                T_MATERIAL* copy = DuplicateMaterial(scene, table->material);
                // Leaves the lambda only: this table keeps the shared material, and the walk goes
                // on.
                if (!copy)
                    return;
                originals.push_back(table->material);
                copies.push_back(copy);
            }
            table->material = copies[index];
        });
    });
    return copies;
}

bool cCarDisplay::CopyModel(cCar* car)
{
    // The car moves its parts itself.
    ApplyFuncToObjectTree(&m_scene->root, [](t_object* object) { ClearObjectAnimFlags(object, ANIM_RUNNING | ANIM_LOOP); });
    t_object* original = FindOriginalModel(m_scene);
    // The scene's use count goes into the clone's name with two digits, so a count of 3 gives an
    // ending of _03.
    model = original ? CloneObject(original, FormatText("%s_%02u", m_scene->name, m_scene->useCount), 0) : nullptr;
    // The scene stays set after this failure, so Read won't bind again and the destructor still
    // gives the scene back.
    if (!model)
    {
        myprintf(0, "Could not find car");
        return false;
    }
    // Has to come before FindParts, which looks for the blur materials among these copies.
    materials = GiveOwnMaterials(m_scene, model);
    // RenderCarModel casts this number back to the car, so the two assignments belong together and
    // the car must live as long as its model is drawn.
    model->userData = reinterpret_cast<uintptr_t>(car);
    model->render = RenderCarModel;
    return true;
}

// --- Parts that come once for each wheel

namespace
{
// Packed without gaps: a two-wheeler has its front part at index 0 and its back part at index 1,
// and frontCount tells where the back begins.
struct T_PART_LIST
{
    std::vector<t_object*> parts;       // front left, front right, back left, back right, as far as there are any
    uint32_t               frontCount;
};

// Those of one end of the car, whose names begin with its letter. Of two, the right one mirrors the left.
std::vector<t_object*> FindPartsOfEnd(const t_object* model, const char* text, char end, size_t most)
{
    std::vector<t_object*> parts = FindModelParts(model, text);
    std::erase_if(parts, [end](const t_object* part) { return ToUpperChar(part->name[0]) != end; });
    // The minimum keeps resize from padding the list with null pointers. The cut comes before the
    // sorting by side, so of too many parts the first in the model's order stay.
    parts.resize(std::min(parts.size(), most));
    // Left parts go first and the rest keep their order: FRWheel, FLWheel becomes FLWheel,
    // FRWheel.
    std::stable_partition(parts.begin(), parts.end(), [](const t_object* part) { return ToUpperChar(part->name[1]) == 'L'; });
    if (parts.size() == 2)
    {
        // With the left part at x = -0.9 the right one is put at x = 0.9, with the same y and z. A
        // single part stays where it was modelled.
        const fvector& left = PositionOf(parts[0]->relativeMatrix);
        PositionOf(parts[1]->relativeMatrix) = {-left.x, left.y, left.z};
    }
    return parts;
}

T_PART_LIST FindPartList(const t_object* model, const char* text)
{
    std::vector<t_object*> parts = FindPartsOfEnd(model, text, 'F', MODEL_WHEELS);
    const auto             frontCount = static_cast<uint32_t>(parts.size());
    // The back gets only the room that the front has left, so the whole list never exceeds
    // MODEL_WHEELS. The subtraction can't wrap, as the front was cut to that same limit.
    const auto             back = FindPartsOfEnd(model, text, 'B', MODEL_WHEELS - frontCount);
    for (t_object* part : back)
    {
        // Equal parts stand equally high, whatever the modeller's hand did.
        if (back.size() == 2 && frontCount > 0 && part->radius == parts[0]->radius)
            PositionOf(part->relativeMatrix).z = PositionOf(parts[0]->relativeMatrix).z;
        parts.push_back(part);
    }
    return {parts, frontCount};
}

fvector OffsetFrom(const t_object* wheel, const t_object* part)
{
    return part ? PositionOf(part->relativeMatrix) - PositionOf(wheel->relativeMatrix) : fvector{};
}
}

void cCarDisplay::FindParts()
{
    // The texts match anywhere in a child's name, so a new one must not also occur in the names of
    // another kind.
    static constexpr struct { const char* text; t_object* T_WHEEL_PARTS::* part; } kinds[] = {
        {"ArmH", &T_WHEEL_PARTS::armH},       {"ArmM", &T_WHEEL_PARTS::armM},         {"ArmL", &T_WHEEL_PARTS::armL},
        {"Axis", &T_WHEEL_PARTS::axis},       {"DamperH", &T_WHEEL_PARTS::damperH},   {"DamperL", &T_WHEEL_PARTS::damperL},
        {"TransT", &T_WHEEL_PARTS::transT},   {"TransW", &T_WHEEL_PARTS::transW},     {"SwingArm", &T_WHEEL_PARTS::swingArm},
        {"TubeL", &T_WHEEL_PARTS::tubeL},
    };
    for (const auto& kind : kinds)
    {
        // Slots fill from 0 whichever end a part belongs to, so a lone back part lands in slot 0.
        // MoveWheelParts reckons with that for the swing arm.
        T_WHEEL_PARTS* next = parts;
        for (t_object* part : FindPartList(model, kind.text).parts)
            next++->*kind.part = part;
    }

    const T_PART_LIST wheels = FindPartList(model, "Wheel");
    wheelCount = static_cast<uint32_t>(wheels.parts.size());
    frontWheelCount = wheels.frontCount;
    // Runs after the loop above because it needs axis and damperL, and must run while the wheels
    // still stand as modelled: the offsets are later added to a hub that has moved.
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
    {
        wheel[slot] = wheels.parts[slot];
        // Material names count from 1, so slot 0 looks for TexWB01. Without one the wheel isn't
        // blurred.
        parts[slot].blur = FindMaterial(FormatText("TexWB%02u", slot + 1));
        parts[slot].axisOffset = OffsetFrom(wheel[slot], parts[slot].axis);
        parts[slot].damperOffset = OffsetFrom(wheel[slot], parts[slot].damperL);
    }

    m_cabDashboard = FindModelPart(model, "DB_Dashboard");
    head = FindModelChild(model, "Head");
    // Kept before anything moves, since MoveHead overwrites the position in the matrix and starts
    // from this one each time.
    if (head)
        headRest = PositionOf(head->relativeMatrix);
}

// --- Where the jet and the air act

void cCarDisplay::FindEmitters()
{
    for (const t_object* pipe : FindModelParts(model, "PipeParticules"))
        if (pipeCount < MOST_PIPES)
            pipes[pipeCount++] = {PositionOf(pipe->relativeMatrix), AxisOf(pipe->relativeMatrix, 2)};
    // There is at least one pipe after this, if need be at the model's origin and pointing along
    // y.
    if (pipeCount == 0)
        pipes[pipeCount++] = {.position = {}, .direction = {0, 1, 0}};
    if (const t_object* motor = FindModelPart(model, "MotorParticules"))
        motorEmitter = PositionOf(motor->relativeMatrix);
}

void cCarDisplay::FindWings()
{
    t_scene*        wingScene = OpenCarScene(m_wingSceneName, OWN_SCENE | RES_QUIET, 0);
    // A car without a wing scene may have its wings among the children of the model itself.
    const t_object* parent = wingScene ? &wingScene->root : model;
    const char*     names[MODEL_WINGS] = {"WingBody", "WingBody", "WingLeft", "WingRight", "WingDepth", "WingTurn"};
    for (uint32_t i = 0; i < MODEL_WINGS; ++i)
    {
        const t_object* wing = FindModelPart(parent, names[i]);
        if (!wing)
            continue;

        // The body counts twice: seen from above, and from its side.
        const fvector size = wing->halfExtents * 2.0f;
        // Half extents of {1, 2, 0.5} make a size of {2, 4, 1}: the first WingBody gets 4 * 2 = 8,
        // the second 4 * 1 = 4.
        wings[i] = {.isGiven = true, .area = size.y * (i == 1 ? size.z : size.x), .matrix = wing->relativeMatrix};
    }
    // Only numbers and matrices were copied out, so nothing points into the scene any more.
    if (wingScene)
        RemoveResource(wingScene);
}

// --- Its size

// Helpers and the shadow patch are no part of it.
void cCarDisplay::MeasureModel(cCar* car)
{
    // Made first, because it reads children such as BoundingVolume and Hull, which may be among
    // the helpers removed next.
    cGeom* shape = MakeCarShape(model, {wheel, wheelCount});
    RemoveFlaggedObjects(&model->subResources);
    // Taken off before the bounding box is made, so that the patch doesn't add to the car's size,
    // and laid down once everything is measured.
    t_object* shadow = FindModelChild(model, "Shadow");
    if (shadow)
        DetachObject(shadow);
    CreateBoundingBoxObject(model);

    // A box without height has no size of its own and takes the model's, which is known only now.
    // For other shapes the cast gives null and they stay as they are.
    auto* box = dynamic_cast<cGeomOOBB*>(shape);
    if (box && box->halfExtents.z == 0.0f)
        box->halfExtents = model->halfExtents;
    SetObjectDisplay(car, model);
    SetObjectShape(car, shape);
    const fvector size = model->halfExtents * 2.0f;
    SetBodyBoxInertia(car->body, size.x, size.y, size.z);
    if (shadow)
        LayShadowOnGround(model, shadow);
}

// Eight colours in turn, from white down.
static uint32_t DebugColourOf(uint32_t instanceNumber)
{
    constexpr uint32_t halfOpaque = 0x80000000;
    // Inverted so that 0 has all three bits set: car 0 is 0x80FFFFFF, car 1 is 0x80FFFF00, car 7
    // is black and car 8 is white again.
    const uint32_t     bits = ~instanceNumber;
    return halfOpaque | (bits & 4 ? 0xFF0000 : 0) | (bits & 2 ? 0xFF00 : 0) | (bits & 1 ? 0xFF : 0);
}

// The level's fog covers the trucks too. Without one its density is 0.
static void TakeLevelFog(t_scene* carScene)
{
    // Saved and put back, so that the level is still the current scene after the call.
    t_scene* level = _VisionBase.scene;
    EnableSceneFog(carScene);
    _VisionBase.scene = level;
}

void cCarDisplay::Bind(cCar* car)
{
    car->displayScene = m_scene = OpenModelScene(m_sceneName);
    if (!m_scene)
    {
        myprintf(0, "Car scene %s not found", m_sceneName.c_str());
        return;
    }
    TakeLevelFog(m_scene);
    if (!CopyModel(car))
        return;
    SortListByName(m_scene->contexts.head);     // the order in which a player goes through its cameras
    OpenDashboard(car);
    FindParts();
    FindEmitters();
    FindWings();
    // Follows the other searches, because it takes helper objects out of the model that they may
    // be looking for.
    MeasureModel(car);
    debugColour = DebugColourOf(car->instanceNumber);
    if (FindNode(m_scene->materials.head, "Mirror"))
        car->flags |= DYNOBJ_MIRROR;
}

cCarDisplay::~cCarDisplay()
{
    // The model goes before the materials that it uses, and the scenes that they came from go
    // last. A shared scene loses just this one user.
    if (model)
        RemoveResource(model);
    for (T_MATERIAL* material : materials)
        RemoveResource(material);
    for (t_scene* scene : {m_scene, m_dashboard})
        if (scene)
            RemoveResource(scene);
}
