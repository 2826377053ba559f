/*
 * Builds the inside of a cab from the truck's measures. Lining, dashboard, seat, roll cage and
 * switch box go into the body mesh; the instrument pod, needles, lit lamps, steering wheel and
 * driver become objects of their own in the scene, tied to a parent by name. AddCabin adds them in
 * turn, and what must follow the shell asks a cCab for its outline at a height. Places are in the
 * truck's axes: x grows to the driver's left, y to the rear, z upwards. Placements of objects are
 * in these axes too.
 */
#include "cabin.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "cab.h"
#include "dials.h"
#include "parts_picture.h"
#include "shapes.h"
#include "vuzivov/matrix.h"

constexpr float PI = std::numbers::pi_v<float>;

namespace
{
constexpr fvector STEERING_WHEEL = {DRIVER_HEAD.x, -2.16f, 1.5f};

// The lining is a second, smaller cab: a copy of the truck's measures is drawn in by 0.05 at the
// rear, front, sides and roof, and cCab makes the faces from it.
void AddLining(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr float thickness = 0.05f;
    T_TRUCK         inner = truck;
    inner.cabRear -= thickness;
    for (T_CAB_EDGE& edge : inner.edges)
    {
        edge.front += thickness;
        edge.half -= thickness;
        // A corner of 0.12 would shrink to 0.07 and is held at 0.08, so that a small one cannot
        // reach zero or turn negative.
        edge.corner = std::max(edge.corner - thickness, 0.08f);
        // Only edges above the lintel come down, to bring the roof under the outer one. The others
        // keep the heights they have in the shell.
        edge.height -= edge.height > truck.lintel ? thickness : 0;
    }
    // cCab keeps a reference to its truck, so the copy must outlive it. Here the cab is gone when
    // the statement ends.
    cCab(inner).AddLining(body, materials);
}

// Three flat panels from side to side: top, face and floor. They end 0.07 inside the shell, which
// is about 0.02 short of the lining.
void AddDashboard(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr float  rear = -2.35f;
    const uint8_t    top = body->NewSurface(), face = body->NewSurface();
    const T_CAB_EDGE outline = cab.OutlineAt(truck.sill);
    const float      half = outline.half - 0.07f, high = truck.sill - 0.02f;
    const fvector    screen = {half - outline.corner, outline.front + 0.1f + truck.bulge, high};
    // The top falls by 0.03 towards the driver. From there the face drops 0.25 and comes 0.08
    // nearer to him.
    const fvector    edge = {half, rear, high - 0.03f}, foot = {half, rear + 0.08f, high - 0.28f};
    body->AddPanel({screen, edge, MirrorPoint(edge), MirrorPoint(screen)}, materials.cabin, top);
    body->AddPanel({foot, MirrorPoint(foot), MirrorPoint(edge), edge}, materials.cabin, face);

    // The floor is narrower in front by the corner's size, as the dashboard's top is, to keep out
    // of the rounded corners.
    const fvector floorRear = {half, truck.cabRear - 0.03f, CABIN_FLOOR}, floorFront = {half - outline.corner, screen.y, CABIN_FLOOR};
    body->AddPanel({floorRear, MirrorPoint(floorRear), MirrorPoint(floorFront), floorFront}, materials.cabin, top);
}

// A pod on the dashboard that leans back. In its own axes x is the driver's right and he looks along y; its dials are lit.
void AddInstruments(T_MODEL_SCENE* scene, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // A dial reaches 0.075 to both sides of its x: from -0.16 to -0.01 and from 0.01 to 0.16, with
    // 0.02 left between them.
    constexpr float radius = 0.075f, lean = -25;
    const struct { const char* name; const T_DIAL& dial; float x; } dials[] = {{"RevCounter", REV_COUNTER, -0.085f},
                                                                               {"Speedometer", SPEEDOMETER, 0.085f}};
    const uint16_t  orange = scene->AddMaterial({.name = "Needle", .ambient = 0xFF5A14, .diffuse = 0});
    // The reference is used again after the needles are added, so AddObject must leave earlier
    // objects where they are.
    T_MODEL_OBJECT& pod = scene->AddObject("DB_Dashboard", "Body");
    pod.placement = At({DRIVER_HEAD.x, -2.48f, truck.sill + 0.08f}, lean, 0, 180);
    // Half the depth is 0.04 and the middle lies at 0.045, so the box begins at y = 0.005. The
    // dials at 0 and the needles at -0.004 are thus nearer to the driver.
    pod.mesh.Add(MakeRoundedBox({0.2f, 0.04f, 0.095f}, 0.03f), materials.black, At({0, 0.045f, 0}));
    pod.castsShadow = false;
    for (const auto& [name, dial, x] : dials)
    {
        const T_MODEL_MAP face = {SLOT_DIFFUSE, std::string("Trucks\\Truck") + name, 1, 0};
        pod.mesh.Add(MakePlate({x - radius, 0, -radius}, {x + radius, 0, -radius}, {x + radius, 0, radius}, {x - radius, 0, radius}),
                     scene->AddMaterial({.name = name, .ambient = 0xFFFFFF, .diffuse = 0, .maps = {face}}));
        T_MODEL_OBJECT& needle = scene->AddObject(name + std::string("Needle"), "DB_Dashboard");
        const FMATRIX   onPod = At({x, -0.004f, 0});
        // The parent's name does not place the needle: its spot on the pod has to be carried into
        // the truck's axes here.
        MulFMatrix(&pod.placement, &onPod, &needle.placement);
        needle.mesh.Add(MakeNeedle(-0.15f * radius, 0.88f * radius, 0.05f * radius), orange);
        needle.properties = NeedleProperties(dial);
        needle.castsShadow = false;
    }
}

// What lights each lamp: two blink with how bad things are, the others tell which helps are on.
constexpr const char* BLINKS = "FV_TYPE=SHOW\nFV_MIN=1\nFV_MAX=50\n";
constexpr const char* SHINES = "FV_TYPE=SHOW\nFV_VALUE=100\n";
// The index of a row also picks the lamp's picture in ShowLamp, so the order here must be that of
// the pictures.
constexpr struct { const char *name, *source, *light; } LAMPS[DASHBOARD_LAMPS] = {
    {"LampHeat", "WATER_TEMP_LIGHT", BLINKS}, {"LampDamage", "DAMAGE_LIGHT", BLINKS},
    {"LampABS", "ABS", SHINES}, {"LampASR", "ASR", SHINES}, {"LampESP", "ESP", SHINES}};

// On the pod's left, where no dial on the screen hides them: a row of lamps over a row of switches.
void AddSwitches(T_MODEL_SCENE* scene, cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr int   switches = DASHBOARD_LAMPS;
    constexpr float halfWidth = 0.0185f, halfHeight = 0.0125f, middle = 0.028f, standOff = 0.002f;
    // Turned by 195 degrees where the pod has 180: the panel stands to the driver's left and faces
    // him.
    const FMATRIX   panel = At({DRIVER_HEAD.x + 0.325f, -2.42f, truck.sill + 0.01f}, -25, 0, 195);
    const uint16_t  lamps = scene->AddMaterial({.name = "Lamps", .ambient = 0xFFFFFF, .diffuse = 0,
                                                .maps = {{SLOT_DIFFUSE, "Trucks\\TruckLamps", 1, 0}}});
    const auto      makeLamp = [](float x, float y)
    {
        return MakePlate({x - halfWidth, y, middle - halfHeight}, {x + halfWidth, y, middle - halfHeight},
                         {x + halfWidth, y, middle + halfHeight}, {x - halfWidth, y, middle + halfHeight});
    };
    T_MODEL_MESH    box;
    box.Add(MakeRoundedBox({0.115f, 0.03f, 0.055f}, 0.02f), materials.black, At({0, 0.03f, 0}));
    for (int i = 0; i < switches; ++i)
    {
        // With five lamps, i - 2 runs from -2 to 2 and x from -0.084 to 0.084. A lamp is 0.037
        // wide, which leaves gaps of 0.005.
        const float x = 0.042f * static_cast<float>(i - switches / 2);
        // The unlit lamp is part of the box. The lit one lies 0.002 before it as an object of its
        // own, and covers it while shown.
        box.Add(ShowLamp(makeLamp(x, -standOff), i, false), lamps);
        T_MODEL_OBJECT& lit = scene->AddObject(LAMPS[i].name, "Body");
        lit.placement = panel;
        lit.mesh.Add(ShowLamp(makeLamp(x, -2 * standOff), i, true), lamps);
        lit.properties = std::string("[FOLLOW_VAL]\nFV_DATA=") + LAMPS[i].source + "\n" + LAMPS[i].light;
        lit.castsShadow = false;
        // The switches' tilt is fixed and has nothing to do with the lamps above them.
        box.Add(MakeBox({0.004f, 0.016f, 0.004f}), materials.white, At({x, -0.008f, -0.012f}, i % 3 == 0 ? 30 : -30));
    }
    body->mesh.Add(box, panel);
}

// The wheel turns on its column, and a player may hide both.
void AddSteeringWheel(T_MODEL_SCENE* scene, const T_TRUCK_MATERIALS& materials)
{
    constexpr int        steps = 24;
    constexpr float      radius = 0.21f, tilt = -62;
    std::vector<fvector> rim;
    // One point more than there are steps: the last falls on the first and closes the ring.
    for (int i = 0; i <= steps; ++i)
    {
        const float angle = 2 * PI * static_cast<float>(i) / steps;
        rim.push_back({radius * std::cos(angle), radius * std::sin(angle), 0});
    }
    T_MODEL_OBJECT& column = scene->AddObject("Column", "Body");
    column.placement = At(STEERING_WHEEL, tilt);
    column.mesh.Add(MakeCylinder(0.03f, 0.34f, 6), materials.black, At({0, 0, -0.17f}));
    column.properties = "[FOLLOW_VAL]\nFV_DATA=HIDE_WHEEL\nFV_TYPE=SHOW\nFV_VALUE=100\n";

    // As a child of the column the wheel is hidden with it. Its rim lies in the plane of x and y,
    // so turning about Z spins it in place.
    T_MODEL_OBJECT& wheel = scene->AddObject("Steering", "Column");
    wheel.placement = column.placement;
    wheel.mesh.Add(MakePipe(rim, 0.017f, 6), materials.black);
    wheel.mesh.Add(MakeBox({radius, 0.022f, 0.006f}), materials.black);
    wheel.mesh.Add(MakeBox({0.022f, radius / 2, 0.006f}), materials.black, At({0, radius / 2, 0}));
    wheel.mesh.Add(MakeBox({0.012f, 0.019f, 0.019f}), materials.white, At({0, -radius, 0}));       // marks straight ahead
    wheel.properties = "[FOLLOW_VAL]\nFV_DATA=TURN\nFV_TYPE=ROT\nFV_AXIS=Z\nFV_MIN_ANGLE=-100\nFV_MAX_ANGLE=100\n";
}

void AddSeat(cBodyMesh* body, const T_TRUCK_MATERIALS& materials)
{
    const float x = DRIVER_HEAD.x, y = DRIVER_HEAD.y;
    body->AddPart(MakeRoundedBox({0.27f, 0.06f, 0.45f}, 0.05f), materials.black, At({x, y + 0.24f, 1.72f}, -8));
    // Pads beside the head: their inner sides are 0.165 from its middle, and the helmet's radius
    // is 0.14.
    for (const float side : {-0.2f, 0.2f})
        body->AddPart(MakeRoundedBox({0.035f, 0.13f, 0.13f}, 0.03f), materials.black, At({x + side, y + 0.12f, 2.06f}));
    body->AddPart(MakeRoundedBox({0.25f, 0.24f, 0.08f}, 0.05f), materials.black, At({x, y + 0.05f, 1.26f}));
}

// The cage that saves the driver when the truck rolls over.
void AddRollCage(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const float top = truck.lintel + 0.14f, rear = truck.cabRear - 0.14f, half = 0.98f, radius = 0.025f;
    // A point beside the windscreen, 0.02 behind where the rounded corner begins. The outline is
    // the outer shell's, so 0.1 inwards also clears the lining's 0.05.
    const auto  screenAt = [&](float height)
    {
        const T_CAB_EDGE edge = cab.OutlineAt(height);
        return fvector{edge.half - 0.1f, edge.front + truck.bulge + edge.corner + 0.02f, height};
    };
    body->AddPart(MakePipe({{half, rear, CABIN_FLOOR}, {half, rear, top - 0.1f}, {half - 0.1f, rear, top}, {0.1f - half, rear, top},
                            {-half, rear, top - 0.1f},
                            {-half, rear, CABIN_FLOOR}}, radius, 5), materials.white);
    body->AddPart(MakePipe({{half - 0.05f, rear, top - 0.08f}, {-half, rear, CABIN_FLOOR + 0.2f}}, radius, 5), materials.white);
    body->AddPart(MakePipe({{half, rear, truck.sill}, {-half, rear, truck.sill}}, radius, 5), materials.white);
    // Dark, as in the shade of the posts: the sun would draw a bright line beside them, right before the driver's eyes.
    body->AddPartPair(MakePipe({{half - 0.06f, rear, top - 0.04f}, screenAt(truck.lintel), screenAt(truck.sill)}, radius, 5),
                      materials.cabin);
}

// Built around the head's middle, since AddCabin places the mesh at DRIVER_HEAD.
T_MODEL_MESH MakePilot(const T_TRUCK_MATERIALS& materials)
{
    T_MODEL_MESH pilot;
    pilot.Add(MakeRoundedBox({0.22f, 0.12f, 0.26f}, 0.09f), materials.suit, At({0, 0.06f, -0.43f}, -6));
    for (const float side : {-1.0f, 1.0f})
    {
        const fvector shoulder = {side * 0.22f, 0.04f, -0.27f}, elbow = {side * 0.29f, -0.22f, -0.47f};
        // Taking the head's place from the wheel's gives the hand in the mesh's own axes: 0.2 to
        // the side, just within the rim's 0.21. Move either constant and the arms follow.
        const fvector hand = STEERING_WHEEL - DRIVER_HEAD + fvector{side * 0.2f, 0.03f, 0.02f};
        pilot.Add(MakePipe({shoulder, elbow, hand}, 0.05f, 6), materials.suit);
        pilot.Add(MakeBall(0.05f, 6), materials.black, At(hand));
    }
    return pilot;
}

T_MODEL_MESH MakeHelmet(const T_TRUCK_MATERIALS& materials)
{
    constexpr int   columns = 8, rows = 2;
    constexpr float radius = 0.14f;
    std::vector<T_MODEL_ROW> visor(rows + 1);
    for (int row = 0; row <= rows; ++row)
    {
        // From -14.4 to 21.6 degrees of height. The longitude below runs from -162 to -18, centred
        // on -90, which is straight ahead.
        const float latitude = PI * (-0.08f + 0.2f * static_cast<float>(row) / rows);
        for (int column = 0; column <= columns; ++column)
        {
            const float longitude = PI * (-0.9f + 0.8f * static_cast<float>(column) / columns);
            const fvector out = {std::cos(longitude) * std::cos(latitude), std::sin(longitude) * std::cos(latitude), std::sin(latitude)};
            // Flat faces cut inside the sphere they are drawn on. In steps of 18 degrees their
            // middles sink from 0.146 to about 0.142, still outside the helmet's 0.14.
            visor[row].push_back(out * (radius + 0.006f));
        }
    }
    T_MODEL_MESH helmet;
    helmet.Add(MakeBall(radius, 16), materials.white);
    helmet.Add(MakeLoft(visor), materials.black);
    return helmet;
}
}

void AddCabin(T_MODEL_SCENE* scene, cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    AddLining(body, truck, materials);
    const cCab cab(truck);
    AddDashboard(body, cab, truck, materials);
    AddInstruments(scene, truck, materials);
    AddSwitches(scene, body, truck, materials);
    AddSteeringWheel(scene, materials);
    AddSeat(body, materials);
    AddRollCage(body, cab, truck, materials);

    // Body and head share one placement, so both meshes must keep DRIVER_HEAD as their origin.
    T_MODEL_OBJECT& pilot = scene->AddObject("Pilot", "Body");
    pilot.placement = At(DRIVER_HEAD);
    pilot.mesh = MakePilot(materials);
    T_MODEL_OBJECT& head = scene->AddObject("Head", "Body");
    head.placement = At(DRIVER_HEAD);
    head.mesh = MakeHelmet(materials);
}
