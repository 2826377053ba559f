/*
 * Adds what lies under and behind the cab to the body mesh, placed by the truck's axles, tail and
 * cab rear. AddChassis joins frame, engine cover, fifth wheel, tail and exhausts. The wheel arches
 * are a call of their own, as they need the cab's outline for the front pair; the rear pair
 * follows the fairings. Most parts are made for the left side, where x is positive, and mirrored.
 * The exhaust's mouth and the red lens are also offered to callers, from the same measures that
 * the parts here use.
 */
#include "chassis.h"

#include <cmath>
#include <numbers>
#include <vector>

#include "fairing.h"
#include "parts_picture.h"
#include "shapes.h"
#include "wheel.h"

constexpr float PI = std::numbers::pi_v<float>;
constexpr float FRAME = 0.98f;              // height of the frame's upper edge
constexpr float BETWEEN = 0.62f;            // x of the fairings' inner side

namespace
{
void AddFrame(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // The frame runs from 0.6 before the front axle to the tail; y grows to the rear.
    const float front = truck.frontAxle - 0.6f, middle = (front + truck.tail) / 2, half = (truck.tail - front) / 2;
    body->AddPartPair(MakeBox({0.04f, half, 0.12f}), materials.black, At({0.42f, middle, FRAME - 0.12f}));
    body->AddPart(MakeBox({BETWEEN, half, 0.02f}), materials.black, At({0, middle, 0.74f}));
    body->AddPart(MakeBox({0.5f, half - 0.5f, 0.2f}), materials.black, At({0, middle, 0.54f}));
    for (const float axle : {truck.frontAxle, truck.rearAxle})
        body->AddPart(MakeCylinder(0.09f, 2 * truck.wheelSide, 10), materials.black, At({0, axle, WHEEL_RADIUS}, 0, 90));
    // The tread plates fill the gap between the rails' outer sides, 0.42 + 0.04, and the fairings
    // at 0.62. They end 0.62 before the rear axle, which must therefore lie beyond y = 1.17.
    const fvector step = {0.46f, 0.55f, FRAME}, across = {BETWEEN - step.x, 0, 0}, along = {0, truck.rearAxle - 0.62f - step.y, 0};
    body->AddPartPair(ShowPart(MakePlate(step, step + across, step + across + along, step + along), PART::TREAD_PLATE), materials.parts);
    for (const float y : {1.2f, 2.45f})
        body->AddPart(MakeCylinder(0.05f, 0.8f, 8), materials.black, At({0, y, FRAME - 0.1f}, 0, 90));
}

void AddEngineCover(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const uint8_t side = body->NewSurface(), rear = body->NewSurface();
    // The cover stands 0.02 behind the cab and 0.03 inside the fairings. It has no front or
    // bottom, and ends at 0.55, where the tread plates begin.
    const float   front = truck.cabRear + 0.02f, end = 0.55f, half = BETWEEN - 0.03f;
    const fvector a = {half, front, 1.32f}, b = {half, end - 0.1f, 1.12f}, c = {half, end, 0.8f}, d = {half, front, 0.8f};
    body->AddPart(ShowPart(MakePlate(b, MirrorPoint(b), MirrorPoint(a), a), PART::LOUVRES), materials.parts);
    body->AddPanelPair({d, c, b, a}, materials.black, side);
    body->AddPanel({c, MirrorPoint(c), MirrorPoint(b), b}, materials.black, rear);
}

// The coupling of a trailer: a greased plate with a slot that opens to the rear.
void AddFifthWheel(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr int   steps = 14;
    constexpr float radius = 0.46f, height = FRAME + 0.12f, thickness = 0.05f, slot = 0.09f;
    const uint8_t   top = body->NewSurface(), edge = body->NewSurface();
    const float     middle = truck.rearAxle - 0.15f;
    const auto      outer = [&](int step)
    {
        // From 90 degrees, the front of the plate, round to -77.4 behind. There x is still 0.10,
        // just wider than the slot's 0.09; a full half circle would close the slot.
        const float angle = PI * 0.5f - PI * 0.93f * static_cast<float>(step) / steps;
        return fvector{std::cos(angle) * radius, middle - std::sin(angle) * radius, height};
    };
    const auto inner = [&](int step)
    {
        const fvector at = outer(step);
        // Before the middle, the inner point stays on the line through it; behind, it runs back
        // along the slot's side. For steps 1 to 7 it is the same point, so the panels between them
        // are triangles.
        return fvector{std::min(at.x, slot), std::max(at.y, middle), height};
    };
    const fvector down = {0, 0, -thickness};
    for (int step = 0; step < steps; ++step)
    {
        const fvector a = outer(step), b = outer(step + 1), c = inner(step + 1), d = inner(step);
        body->AddPanelPair({a, b, c, d}, materials.black, top);
        body->AddPanelPair({a + down, b + down, b, a}, materials.chrome, edge);
    }
    // Reaches from 0.95 to 1.07, into both the frame's top at 0.98 and the plate's underside at
    // 1.05, so no gap shows.
    body->AddPart(MakeBox({0.5f, 0.07f, 0.06f}), materials.black, At({0, middle, FRAME + 0.03f}));
}

// Shared by the tail lamps and MakeRedLens, so that the lens keeps covering the lamp's outer half.
constexpr float LAMP_OUTER = 1.19f, LAMP_INNER = 0.72f, LAMP_BOTTOM = 0.84f, LAMP_TOP = 0.98f;

// Seen from behind. The left side comes first.
T_MODEL_MESH MakeTailPanel(float y, float left, float right, float bottom, float top)
{
    return MakePlate({left, y, bottom}, {right, y, bottom}, {right, y, top}, {left, y, top});
}

void AddTail(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // The board's rear face lies at y and the bumper's at y + 0.03. The pictures stand 0.004 and
    // 0.003 behind these, or they would share a plane with them.
    const float y = truck.tail, surface = y + 0.004f;
    body->AddPart(MakeRoundedBox({1.2f, 0.05f, 0.075f}, 0.04f), materials.black, At({0, y - 0.02f, 0.56f}));
    body->AddPart(MakeBox({BETWEEN, 0.03f, 0.095f}), materials.black, At({0, y - 0.03f, 0.855f}));
    body->AddPartPair(ShowPart(MakeTailPanel(surface, LAMP_OUTER, LAMP_INNER, LAMP_BOTTOM, LAMP_TOP), PART::TAIL_LAMP), materials.parts);
    body->AddPart(ShowPart(MakeTailPanel(y + 0.033f, 1.14f, -1.14f, 0.51f, 0.61f), PART::CHEVRONS), materials.parts);
    body->AddPart(MakeTailPanel(surface, 0.26f, -0.26f, 0.80f, 0.92f), materials.plate);
}

void AddExhausts(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const fvector      mouth = GetExhaustMouth(truck);
    const T_MODEL_MESH soot = MakeCylinder(0.064f, 0.02f, 12);      // pipes have no inside
    if (truck.stacks == 0)
    {
        // The last piece goes 0.1 outwards over 0.25 backwards, which is 22 degrees: the turn of
        // the soot below.
        body->AddPartPair(MakePipe({mouth - fvector{0.1f, 1.5f, 0}, mouth - fvector{0.1f, 0.25f, 0}, mouth}, 0.06f, 12), materials.chrome);
        body->AddPartPair(soot, materials.black, At(mouth, -90, 0, -22));
        return;
    }
    const fvector foot = {mouth.x, mouth.y - 0.12f, 1.1f};
    // A point so far above the pipe's foot, and so far behind it.
    const auto    above = [foot](float way, float back = 0) { return foot + fvector{0, back, way}; };
    const float   length = mouth.z - foot.z;
    body->AddPartPair(MakePipe({foot, above(length - 0.55f), above(length - 0.2f, 0.02f), mouth}, 0.065f, 12), materials.chrome);
    // The bend ends with 0.1 backwards over 0.2 upwards, about 27 degrees. Change the bend and
    // this angle must change too.
    body->AddPartPair(soot, materials.black, At(mouth, -27));
    // A wider sleeve round the straight part. It ends 0.15 below the bend, and needs a pipe longer
    // than 1.05.
    body->AddPartPair(MakePipe({above(0.35f), above(length - 0.7f)}, 0.085f, 12), materials.chrome);
}

// A point of an arch's edge, and the way that leads off from the wheel.
struct T_ARCH_POINT
{
    float y, z;
    float awayY, awayZ;
};

// From behind the wheel over it to the front.
std::vector<T_ARCH_POINT> FollowArch(float axle, float radius, float bottomBehind)
{
    constexpr float bottom = 0.27f;
    std::vector<T_ARCH_POINT> path = {{axle + radius, bottomBehind, 1, 0}};
    for (int i = 0; i <= ARCH_STEPS; ++i)
    {
        // On the unit circle the point is also the direction away from the wheel, so y and z serve
        // as both.
        const float angle = PI * static_cast<float>(i) / ARCH_STEPS, y = std::cos(angle), z = std::sin(angle);
        path.push_back({axle + radius * y, WHEEL_RADIUS + radius * z, y, z});
    }
    path.push_back({axle - radius, bottom, -1, 0});
    return path;
}

// The dark space that a wheel turns in, and a lip round its edge. The panels' side is a function of the height.
template <class Function>
void AddArch(cBodyMesh* body, const std::vector<T_ARCH_POINT>& path, const T_TRUCK_MATERIALS& materials, const Function& sideAt)
{
    struct T_SECTION_POINT { float out, away; };
    // The lip starts and ends inside the panel, at -0.02 and -0.01, and stands out by 0.035
    // between, so its edges stay hidden.
    constexpr T_SECTION_POINT section[] = {{-0.02f, 0}, {0.035f, 0}, {0.03f, 0.04f}, {-0.01f, 0.055f}};
    const uint8_t inside = body->NewSurface(), wall = body->NewSurface(), lip = body->NewSurface();
    const fvector middle = {BETWEEN, (path.front().y + path.back().y) / 2, path.back().z};
    const auto    at = [&](const T_ARCH_POINT& point, const T_SECTION_POINT& on)
    { return fvector{sideAt(point.z) + on.out, point.y + point.awayY * on.away, point.z + point.awayZ * on.away}; };
    for (size_t i = 0; i + 1 < path.size(); ++i)
    {
        const T_ARCH_POINT &a = path[i], &b = path[i + 1];
        const fvector deepA = {BETWEEN, a.y, a.z}, deepB = {BETWEEN, b.y, b.z};
        body->AddPanelPair({at(a, section[0]), at(b, section[0]), deepB, deepA}, materials.black, inside);
        // A fan from the middle of the lower edge closes the arch towards the frame. It is added
        // in both windings, to face the wheel and the frame.
        body->AddPanelPair({middle, deepA, deepB}, materials.black, wall);
        body->AddPanelPair({deepB, deepA, middle}, materials.black, wall);
        for (size_t j = 0; j + 1 < std::size(section); ++j)
            body->AddPanelPair({at(a, section[j + 1]), at(b, section[j + 1]), at(b, section[j]), at(a, section[j])}, materials.black, lip);
    }
}
}

void AddChassis(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    AddFrame(body, truck, materials);
    AddEngineCover(body, truck, materials);
    AddFifthWheel(body, truck, materials);
    AddTail(body, truck, materials);
    AddExhausts(body, truck, materials);
}

// The left lens alone, from x = 1.19 to 0.955. Beyond a distance of 0.004 it lies behind the
// lamp's own picture.
T_MODEL_MESH MakeRedLens(const T_TRUCK& truck, float distance)
{
    return MakeTailPanel(truck.tail + distance, LAMP_OUTER, (LAMP_OUTER + LAMP_INNER) / 2, LAMP_BOTTOM, LAMP_TOP);
}

// With stacks, 0.15 above the last of the truck's edges, so there must be one; without, low down
// and 0.25 before the rear arch.
fvector GetExhaustMouth(const T_TRUCK& truck)
{
    return truck.stacks > 0 ? fvector{0.9f, truck.cabRear + 0.28f, truck.edges.back().height + 0.15f}
                            : fvector{1.25f, truck.rearAxle - truck.arch - 0.25f, 0.22f};
}

void AddWheelArches(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    AddArch(body, FollowArch(truck.frontAxle, truck.arch, 0.27f), materials, [&cab](float height) { return cab.OutlineAt(height).half; });
    AddArch(body, FollowArch(truck.rearAxle, truck.arch, BEHIND_WHEEL), materials, FairingSideAt);
}
