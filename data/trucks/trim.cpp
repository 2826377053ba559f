/*
 * Adds the small outer parts of a truck to the mesh that the caller is building: lamps, horns, an
 * optional spoiler, door handles, louvres and mudflaps. AddTrim calls one helper for each group,
 * and no helper uses what another has added. Their places come from the truck's description and
 * the cab's outline. Lengths are in metres, y grows towards the rear and z upwards.
 */
#include "trim.h"

#include "fairing.h"
#include "parts_picture.h"
#include "shapes.h"
#include "vuzivov/matrix.h"

namespace
{
void AddRoofLamps(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr float half = 0.8f;
    // The last edge is the roof and this is the one below it, so a truck needs at least two edges.
    const float     height = truck.edges[truck.edges.size() - 2].height;
    const int       lamps = static_cast<int>(truck.roofLamps);
    for (int i = 0; i < lamps; ++i)
    {
        // Spreads the lamps evenly from -0.8 to 0.8: of five, i = 1 stands at 0.8 * (2 * 1 / 4 -
        // 1) = -0.4. A single lamp goes to the middle, as the formula would divide zero by zero.
        const float   x = lamps == 1 ? 0 : half * (2 * static_cast<float>(i) / static_cast<float>(lamps - 1) - 1);
        const fvector place = cab.OnFront(x, height) + fvector{0, 0.06f, 0.015f};
        body->AddPart(ShowPart(MakeRoundedBox({0.05f, 0.035f, 0.022f}, 0.015f), PART::AMBER), materials.parts, At(place));
    }
}

void AddHorns(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const T_CAB_EDGE&  roof = truck.edges.back();
    const T_MODEL_MESH horn =
        MakeLathe({{0.055f, 0}, {0.03f, 0.06f}, {0.016f, 0.2f}, {0.012f, 0.5f}, {0.03f, 0.5f}, {0.03f, 0.58f}, {0, 0.58f}}, 10);
    const T_MODEL_MESH mouth = MakeLathe({{0, 0.04f}, {0.055f, 0}}, 10);
    for (int i = 0; i < static_cast<int>(truck.horns); ++i)
    {
        // Lays the lathe's axis down so that the mouth looks ahead; each further horn stands 0.16
        // more to the right.
        const FMATRIX place = At({-0.55f - 0.16f * static_cast<float>(i), roof.front + 0.1f, roof.height + 0.07f}, -90);
        body->AddPart(horn, materials.chrome, place);
        body->AddPart(mouth, materials.black, place);
        // The foot takes the horn's position but not its turn. It is 0.07 high and reaches from
        // the roof's height to the horn's axis.
        body->AddPart(MakeBox({0.01f, 0.02f, 0.035f}), materials.black, At(PositionOf(place) + fvector{0, 0.4f, -0.035f}));
    }
}

// The spoiler leads the air over what follows the cab.
void AddSpoiler(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr int     steps = 4;
    const uint8_t     above = body->NewSurface(), behind = body->NewSurface(), side = body->NewSurface();
    const T_CAB_EDGE& roof = truck.edges.back();
    const float       front = roof.front + 0.25f, rear = truck.cabRear - 0.02f, half = roof.half - 0.02f;
    // The share runs from 0 in front to 1 at the rear. The height climbs fast and then flattens:
    // halfway it is 0.5 * (1.6 - 0.3) = 0.65 of truck.spoiler, at the end all of it.
    const auto        at = [&](int step, float x)
    {
        const float share = static_cast<float>(step) / steps;
        return fvector{x * (1 - 0.06f * share), front + (rear - front) * share,
                       roof.height + truck.spoiler * share * (1.6f - 0.6f * share)};
    };
    for (int step = 0; step < steps; ++step)
    {
        const fvector a = at(step, half), b = at(step + 1, half);
        body->AddPanel({b, a, MirrorPoint(a), MirrorPoint(b)}, materials.body, above);
        // In the first step a lies at the roof's height, so the panel shrinks to a triangle.
        body->AddPanelPair({{b.x, b.y, roof.height}, b, a, {a.x, a.y, roof.height}}, materials.body, side);
    }
    const fvector top = at(steps, half), low = {top.x, top.y, roof.height};
    body->AddPanel({low, MirrorPoint(low), MirrorPoint(top), top}, materials.body, behind);
}

void AddDoorTrim(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // The outline is taken at the handle's own height, so the handle stays on the door where the
    // cab changes its width.
    const float handle = truck.sill - 0.12f, side = cab.OutlineAt(handle).half;
    body->AddPartPair(MakeRoundedBox({0.012f, 0.08f, 0.018f}, 0.01f), materials.black,
                      At({side + 0.008f, truck.doorWindowRear - 0.06f, handle}));

    // Behind the cab.
    const fvector low = {0.62f, truck.cabRear + 0.004f, 1.56f}, high = low + fvector{0, 0, 0.42f};
    body->AddPart(ShowPart(MakePlate(low, MirrorPoint(low), MirrorPoint(high), high), PART::LOUVRES), materials.parts);
}

void AddFairingTrim(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // The 3 mm keep the louvres out of the fairing's plane, where the two would flicker.
    const fvector vent = {FairingSideAt(1) + 0.003f, 0.12f, 0.93f}, along = {0, 0.3f, 0}, up = {0, 0, 0.13f};
    body->AddPartPair(ShowPart(MakePlate(vent, vent + along, vent + along + up, vent + up), PART::LOUVRES), materials.parts);
    const fvector mudflap = {truck.wheelSide, truck.rearAxle + truck.arch + 0.07f, 0.33f};
    body->AddPartPair(MakeBox({0.17f, 0.008f, 0.16f}), materials.black, At(mudflap));
}
}

void AddTrim(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    AddRoofLamps(body, cab, truck, materials);
    AddHorns(body, truck, materials);
    if (truck.spoiler > 0)
        AddSpoiler(body, truck, materials);
    AddDoorTrim(body, cab, truck, materials);
    AddFairingTrim(body, truck, materials);
}
