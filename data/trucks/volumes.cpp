/*
 * Adds to a truck's scene what goes with the visible body: collision volumes, cameras, emitters,
 * brake lights and a shadow on the ground. The functions don't depend on each other's results;
 * they append objects or cameras whose parent is named "Body", or "BoundingVolume" for the single
 * collision shapes. Sizes follow the truck's description, with the front fixed at y = -3; +x is
 * the left side. MakeWings stands apart, as it takes no truck and returns a scene of its own.
 */
#include "volumes.h"

#include <vector>

#include "cabin.h"
#include "chassis.h"
#include "front.h"
#include "jets.h"
#include "shapes.h"
#include "wheel.h"

namespace
{
// Rings of four points from the wheels' middle over the widest part to the roof. The widest ones must be the farthest from
// the centre of mass: the game moves the four farthest points to the truck's sides.
T_MODEL_MESH MakeHull(const T_TRUCK& truck)
{
    struct T_RING { float half, front, rear, height; };
    const float roof = truck.edges.back().height;
    // From bottom to top: half width, front, rear, height. The middle ring spans the truck's full
    // length and width, the upper one just the cab.
    const T_RING rings[] = {{0.7f, -2.5f, truck.tail - 0.4f, 0.3f}, {1.25f, -3.0f, truck.tail, 0.85f}, {0.85f, -2.1f, truck.cabRear, roof}};

    std::vector<T_MODEL_ROW> rows;
    for (const T_RING& ring : rings)
    {
        const fvector front = {ring.half, ring.front, ring.height}, rear = {ring.half, ring.rear, ring.height};
        // The corners run left front, left rear, right rear, right front. The quads below count on
        // this order in each ring.
        rows.push_back({front, rear, MirrorPoint(rear), MirrorPoint(front)});
    }
    T_MODEL_MESH hull;
    for (const T_MODEL_ROW& row : rows)
        for (const fvector& point : row)
            hull.vertices.push_back({point, 0, 0});
    // Joins each ring to the one above, whose vertices come four later. For ring 0 and i = 3 the
    // quad is 3, 0, 4, 7; the remainder closes the round.
    for (const uint32_t ring : {0u, 4u})
        for (uint32_t i = 0; i < 4; ++i)
            hull.AddQuad(ring + i, ring + (i + 1) % 4, ring + 4 + (i + 1) % 4, ring + 4 + i);
    // The bottom is listed backwards, so that it faces down while the top faces up.
    hull.AddQuad(3, 2, 1, 0);
    hull.AddQuad(8, 9, 10, 11);
    return hull;
}
}

// Adds the enclosing box first and then the shapes that name it as their parent: hull, box and
// four wheel spheres. All are hidden and neither cast nor receive shadows.
void AddVolumes(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material)
{
    constexpr char whole[] = "BoundingVolume";
    const auto     add = [&](const char* name, const T_MODEL_MESH& mesh, const fvector& place, const std::string& collision)
    {
        // This compares addresses, not letters. It holds because the first call passes the array
        // itself; an equal text from elsewhere would not count as the whole.
        const bool      isWhole = name == whole;
        T_MODEL_OBJECT& volume = scene->AddObject(name, isWhole ? "Body" : whole);
        volume.mesh.Add(mesh, material);
        volume.placement = At(place);
        volume.properties = std::string("[DISPLAY]\nHIDE=1\n") + (isWhole ? "KILL=1\n" : "") + "[COLLISION]\n" + collision;
        volume.castsShadow = volume.receivesShadow = false;
    };
    // MakeBox takes half sizes, so the box reaches from -3 to the tail: a tail at 2.6 gives middle
    // -0.2 and half 2.8.
    const float middle = (truck.tail - 3.0f) / 2, half = (truck.tail + 3.0f) / 2;
    add(whole, MakeBox({1.25f, half, 1.4f}), {0, middle, 1.4f}, "TYPE=AGGREGATE\nMAX_TRIANGLE=500\n");
    add("Hull", MakeHull(truck), {}, "TYPE=HULL\nSURFACE=Metal\n");
    add("Box", MakeBox({1.25f, half, 0.6f}), {0, middle, 0.95f}, "TYPE=BOX\nSURFACE=Metal\n");
    for (const char* wheel : {"SphFL", "SphFR", "SphBL", "SphBR"})
    {
        // The letters at 3 and 4 of the name choose axle and side, so "SphBR" lands at the rear
        // axle on the right. A new name must keep these positions.
        const fvector centre = {wheel[4] == 'L' ? truck.wheelSide : -truck.wheelSide,
                                wheel[3] == 'F' ? truck.frontAxle : truck.rearAxle, WHEEL_RADIUS};
        add(wheel, MakeBall(WHEEL_RADIUS, 8), centre, "TYPE=SPHERE\nSURFACE=Rubber\n");
    }
}

void AddCameras(T_MODEL_SCENE* scene, const T_TRUCK& truck)
{
    // The game chooses where the "G" cameras and the driver's look: level from the cab, a little down from behind.
    const fvector eye = DRIVER_HEAD + fvector{0, -0.08f, -0.06f}, ahead = {0.4f, -8, 1.1f};
    const float   roof = truck.edges.back().height;
    // The mirror looks at a point 22 m behind it, farther out and lower. The right mirror takes
    // both points mirrored.
    const fvector mirror = GetMirrorPlace(truck), behind = mirror + fvector{2.4f, 22, -1.6f};      // past the truck's side
    const T_MODEL_CAMERA cameras[] = {
        {"Pilot", eye, ahead, 64},
        {"G01Inside", {0, -2.05f, 1.98f}, {0, -12, 1.1f}, 58},
        {"G02Pilot", eye, ahead, 64},
        {"G07FollowNear", {0, 11, 4.3f}, {0, -4, 1.2f}, 54},
        {"G09FollowFar", {0, 15, 5.6f}, {0, -4, 1.2f}, 52},
        {"R01Wheel", {1.75f, 1.1f, 1.15f}, {1.15f, -6, 0.6f}, 60},           // along the side to the front wheel
        {"R02Roof", {0, -1.9f, roof + 0.35f}, {0, -14, 0.8f}, 60},          // on the roof
        {"R03Rear", {-0.9f, truck.tail - 0.2f, 1.75f}, {0.2f, -4, 1.4f}, 65},   // over the fifth wheel to the cab
        {"MirrorLeft", mirror, behind, 40},
        {"MirrorRight", MirrorPoint(mirror), MirrorPoint(behind), 40},
    };
    // Takes a copy of each camera, because the table is const and the parent is filled in here.
    for (T_MODEL_CAMERA camera : cameras)
    {
        camera.parent = "Body";
        scene->cameras.push_back(camera);
    }
}

void AddEmitters(T_MODEL_SCENE* scene, const T_TRUCK& truck)
{
    const auto add = [scene](const char* name, const FMATRIX& place)
    {
        T_MODEL_OBJECT& emitter = scene->AddObject(name, "Body");
        emitter.kind = MODEL_KIND::DUMMY;
        emitter.placement = place;
    };
    // Jets come before stacks, both for the mouth and for the angle, so a truck that has both
    // smokes from its jets.
    const fvector mouth = truck.jets > 0 ? GetJetMouth(truck) : GetExhaustMouth(truck);
    // Jets blow straight back, stacks mostly upwards, and a plain exhaust almost level. The turn
    // is about x, so the mirrored emitter can use the same angle.
    const float   backwards = truck.jets > 0 ? -90.0f : truck.stacks > 0 ? -35.0f : -85.0f;      // from straight up
    add("PipeParticulesL", At(mouth, backwards));
    add("PipeParticulesR", At(MirrorPoint(mouth), backwards));
    add("MotorParticules", At({0, truck.cabRear + 0.4f, 1.2f}));
}

// Dark until the game shows them.
void AddBrakeLights(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material)
{
    // Keeps the lenses off the lamps' surface, as faces in one plane would flicker.
    constexpr float before = 0.008f;            // the lamps
    cBodyMesh       lenses(material);
    lenses.AddPartPair(MakeRedLens(truck, before), material, At({}));
    T_MODEL_OBJECT& lights = scene->AddObject("BrakeLights", "Body");
    lights.mesh = lenses.mesh;
    lights.properties = "[DISPLAY]\nHIDE=1\n[FOLLOW_VAL]\nFV_DATA=BRAKE\nFV_TYPE=SHOW\nFV_MIN=5\nFV_MAX=100\n";
    lights.castsShadow = false;
}

void AddGroundShadow(T_MODEL_SCENE* scene, const T_TRUCK& truck, uint16_t material)
{
    // The plate reaches 0.37 beyond the hull's half width of 1.25 and 0.4 beyond both ends. It
    // lies 12 mm above the ground so that the two don't share a plane.
    constexpr float side = 1.62f, ends = 0.4f, height = 0.012f;
    T_MODEL_OBJECT& shadow = scene->AddObject("Shadow", "Body");
    const float     front = -3.0f - ends, rear = truck.tail + ends;
    shadow.mesh.Add(MakePlate({-side, front, height}, {side, front, height}, {side, rear, height}, {-side, rear, height}), material);
    shadow.properties = "[MATERIAL]\nMATERIAL=TruckShadow\nZ_BIAS=1\n";
    shadow.castsShadow = false;
}

T_MODEL_SCENE MakeWings()
{
    constexpr float half = 0.05f, front = -2, rear = 2, side = 1;
    T_MODEL_SCENE   scene;
    const uint16_t  material = scene.AddMaterial({.name = "TruckWing"});

    // A wing's first axis is its chord and points ahead; its third points up, or to the left for the rudder.
    const auto level = [](float x, float y, float z) { return FMATRIX{{0, -1, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, x, y, z, 1}}; };
    const struct { const char* name; FMATRIX place; } wings[] = {
        {"WingLeft", level(side, front, 1)},
        {"WingRight", level(-side, front, 1)},
        {"WingDepth", level(0, rear, 1)},
        {"WingTurn", {{0, -1, 0, 0, 0, 0, -1, 0, 1, 0, 0, 0, 0, rear, 1.2f, 1}}},
    };
    for (const auto& wing : wings)
    {
        T_MODEL_OBJECT& object = scene.AddObject(wing.name);
        object.mesh.Add(MakeBox({half, half, half}), material);
        object.placement = wing.place;
    }
    return scene;
}
