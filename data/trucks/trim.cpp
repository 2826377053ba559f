#include "trim.h"

#include "fairing.h"
#include "parts_picture.h"
#include "shapes.h"
#include "vuzivov/matrix.h"

namespace
{
const FMATRIX HERE = *GetIdentityMatrix();

void AddRoofLamps(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr float half = 0.8f;
    const float     height = truck.edges[truck.edges.size() - 2].height;
    for (int i = 0; i < static_cast<int>(truck.roofLamps); ++i)
    {
        const float x = half * (2 * static_cast<float>(i) / (truck.roofLamps - 1) - 1);
        body->AddPart(ShowPart(MakeRoundedBox({0.05f, 0.035f, 0.022f}, 0.015f), PART::AMBER), materials.parts, At(cab.OnFront(x, height) + fvector{0, 0.06f, 0.015f}));
    }
}

void AddHorns(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const T_CAB_EDGE& roof = truck.edges.back();
    const T_MODEL_MESH horn = MakeLathe({{0.055f, 0}, {0.03f, 0.06f}, {0.016f, 0.2f}, {0.012f, 0.5f}, {0.03f, 0.5f}, {0.03f, 0.58f}, {0, 0.58f}}, 10);
    const T_MODEL_MESH mouth = MakeLathe({{0, 0.04f}, {0.055f, 0}}, 10);
    for (int i = 0; i < static_cast<int>(truck.horns); ++i)
    {
        const FMATRIX place = At({-0.55f - 0.16f * static_cast<float>(i), roof.front + 0.1f, roof.height + 0.07f}, -90);
        body->AddPart(horn, materials.chrome, place);
        body->AddPart(mouth, materials.black, place);
        body->AddPart(MakeBox({0.01f, 0.02f, 0.035f}), materials.black, At(PositionOf(place) + fvector{0, 0.4f, -0.035f}));
    }
}

// It leads the air over what follows the cab.
void AddSpoiler(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr uint8_t above = 25, behind = 26, side = 27;
    constexpr int     steps = 4;
    const T_CAB_EDGE& roof = truck.edges.back();
    const float       front = roof.front + 0.25f, rear = truck.cabRear - 0.02f, half = roof.half - 0.02f;
    const auto        at = [&](int step, float x)
    {
        const float share = static_cast<float>(step) / steps;
        return fvector{x * (1 - 0.06f * share), front + (rear - front) * share, roof.height + truck.spoiler * share * (1.6f - 0.6f * share)};
    };
    for (int step = 0; step < steps; ++step)
    {
        const fvector a = at(step, half), b = at(step + 1, half);
        body->AddPanel({b, a, MirrorPoint(a), MirrorPoint(b)}, materials.body, above);
        body->AddPanelPair({{b.x, b.y, roof.height}, b, a, {a.x, a.y, roof.height}}, materials.body, side);
    }
    const fvector top = at(steps, half), low = {top.x, top.y, roof.height};
    body->AddPanel({low, MirrorPoint(low), MirrorPoint(top), top}, materials.body, behind);
}

void AddDoorTrim(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const float handle = truck.sill - 0.12f, side = cab.OutlineAt(handle).half;
    body->AddPartPair(MakeRoundedBox({0.012f, 0.08f, 0.018f}, 0.01f), materials.black, At({side + 0.008f, truck.doorWindowRear - 0.06f, handle}));
    const float back = truck.cabRear + 0.004f, high = 1.98f;
    body->AddPart(ShowPart(MakeSurface({{{{0.62f, back, high - 0.42f}, 0, 1}, {{-0.62f, back, high - 0.42f}, 1, 1}}, {{{0.62f, back, high}, 0, 0}, {{-0.62f, back, high}, 1, 0}}}),
                           PART::LOUVRES), materials.parts, HERE);
}

void AddFairingTrim(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const float side = FairingSideAt(1) + 0.003f, rear = truck.rearAxle + truck.arch + 0.07f;
    body->AddPartPair(ShowPart(MakeSurface({{{{side, 0.12f, 0.93f}, 0, 1}, {{side, 0.42f, 0.93f}, 1, 1}}, {{{side, 0.12f, 1.06f}, 0, 0}, {{side, 0.42f, 1.06f}, 1, 0}}}),
                               PART::LOUVRES), materials.parts, HERE);
    body->AddPartPair(MakeBox({0.17f, 0.008f, 0.16f}), materials.black, At({truck.wheelSide, rear, 0.33f}));       // mudflaps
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
