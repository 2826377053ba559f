/*
 * Puts the parts of the face onto the front of the cab. Their places are given as heights and
 * distances to the side, and the cab turns these into points on its curved front, with a last
 * number for how far they stand out from it. Shapes from the truck's description and fixed ones
 * are mixed; parts that exist on both sides are described for +x and added as pairs.
 */
#include "front.h"

#include "parts_picture.h"
#include "shapes.h"

namespace
{
void AddGrille(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const float bottom = truck.grilleBottom, top = truck.grilleTop, low = truck.grilleLow, high = truck.grilleHigh;
    // A frame 3 cm larger all round. It stands out 0.012, the picture on it 0.016 and the bars
    // 0.04: surfaces at the same distance would flicker through each other.
    body->AddPart(cab.MakeFrontPanel({bottom - 0.03f, -low - 0.03f, low + 0.03f, top + 0.03f, -high - 0.03f, high + 0.03f}, 0.012f),
                  materials.black);
    body->AddPart(ShowPart(cab.MakeFrontPanel({bottom, -low, low, top, -high, high}, 0.016f), PART::GRILLE), materials.parts);
    for (int i = 0; i < static_cast<int>(truck.bars); ++i)
    {
        // Bars sit in the middle of equal strips. Four bars between 0.8 and 1.32 are at 0.865,
        // 0.995, 1.125 and 1.255, and their width follows the slope of the grille's sides. With 0
        // bars the loop does not run, so nothing is divided by 0.
        const float share = (static_cast<float>(i) + 0.5f) / truck.bars, height = std::lerp(bottom, top, share),
                    half = std::lerp(low, high, share);
        body->AddPart(cab.MakeFrontPanel({height - 0.018f, -half, half, height + 0.018f, -half, half}, 0.04f), materials.chrome);
    }
}

void AddLamps(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    // The slant moves the upper corners towards each other: with the defaults a lamp reaches from
    // 0.9 to 1.16 below and from 0.93 to 1.13 above. A negative one widens the top.
    const T_FRONT_PANEL lamp = {truck.lampBottom, truck.lampInner, truck.lampOuter, truck.lampTop, truck.lampInner + truck.lampSlant,
                                truck.lampOuter - truck.lampSlant};
    body->AddPartPair(ShowPart(cab.MakeFrontPanel(lamp, 0.02f), PART::HEADLAMP), materials.parts);
}

void AddBumper(cBodyMesh* body, const cCab& cab, const T_TRUCK_MATERIALS& materials)
{
    body->AddPart(ShowPart(cab.MakeFrontPanel({0.34f, -0.56f, 0.56f, 0.58f, -0.62f, 0.62f}, 0.01f), PART::GRILLE), materials.parts);
    body->AddPartPair(ShowPart(cab.MakeFrontPanel({0.36f, 0.72f, 1.0f, 0.56f, 0.76f, 1.04f}, 0.01f), PART::LOUVRES), materials.parts);
    // A bent pipe that leaves the front at x = 0.5, runs across 7 cm before it and returns at
    // 0.42. There is one, on the truck's left.
    const std::vector<fvector> hook = {cab.OnFront(0.5f, 0.5f), cab.OnFront(0.5f, 0.5f, 0.07f), cab.OnFront(0.5f, 0.42f, 0.07f),
                                       cab.OnFront(0.5f, 0.42f)};
    body->AddPart(ShowPart(MakePipe(hook, 0.012f, 5), PART::RED), materials.parts);
    body->AddPart(cab.MakeFrontPanel({0.59f, -0.24f, 0.24f, 0.70f, -0.24f, 0.24f}, 0.03f), materials.plate);
}

// A black lip close to the ground.
void AddSplitter(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr int   steps = 14;
    constexpr float half = 1.13f, length = 0.09f, thickness = 0.03f;
    const uint8_t   above = body->NewSurface(), edge = body->NewSurface();
    // Raised by its own thickness, so that its underside is level with the cab's lowest edge.
    const float     height = truck.edges.front().height + 0.03f;
    const fvector   down = {0, 0, -thickness};
    for (int i = 0; i < steps; ++i)
    {
        // From -1.13 to 1.13 in equal steps. One strip's x1 is computed just as the next one's x0,
        // so no gap opens between them.
        const float   x0 = half * (2.0f * static_cast<float>(i) / steps - 1), x1 = half * (2.0f * static_cast<float>(i + 1) / steps - 1);
        const fvector a = cab.OnFront(x0, height, length), b = cab.OnFront(x1, height, length), c = cab.OnFront(x1, height),
                      d = cab.OnFront(x0, height);
        body->AddPanel({a, b, c, d}, materials.black, above);
        body->AddPanel({a + down, b + down, b, a}, materials.black, edge);
    }
}

void AddVisor(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    if (truck.visor == 0)
        return;
    constexpr float half = 1.02f, beforeWall = 0.012f;
    constexpr int   steps = 8;
    const uint8_t   above = body->NewSurface(), below = body->NewSurface();
    // The visor begins above the glass: any lower, and it takes the sky from the driver.
    const float     high = truck.lintel + 0.17f, low = truck.lintel + 0.015f;
    for (int i = 0; i < steps; ++i)
    {
        const float   x0 = half * (2.0f * static_cast<float>(i) / steps - 1), x1 = half * (2.0f * static_cast<float>(i + 1) / steps - 1);
        // The lower edge stands out by the visor's depth while the upper one lies on the wall,
        // which makes a sloping roof over the glass.
        const fvector a = cab.OnFront(x0, low, truck.visor), b = cab.OnFront(x1, low, truck.visor);
        const fvector c = cab.OnFront(x1, high), d = cab.OnFront(x0, high);
        body->AddPanel({a, b, c, d}, materials.body, above, LIVERY::FRONT);      // a flat one, too, has the lettering
        // The same corners in reverse order, to be seen from below.
        body->AddPanel({d, c, b, a}, materials.black, below);

        // The wall under it has the visor's lettering too.
        body->AddPanel({cab.OnFront(x0, low, beforeWall), cab.OnFront(x1, low, beforeWall), c, d}, materials.black, below);
    }
    // Closes the open triangle at the visor's two ends.
    const fvector tip = cab.OnFront(half, low, truck.visor), top = cab.OnFront(half, high), root = cab.OnFront(half, low);
    body->AddPanelPair({tip, root, top}, materials.black, below);
}

void AddWipers(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const float sill = truck.sill;
    // Both wipers point towards -x, so they are two parts and not a mirrored pair. The blades
    // cover 0.60 to 0 and -0.08 to -0.68, just above the sill.
    for (const float x : {0.62f, -0.06f})
    {
        body->AddPart(MakePipe({cab.OnFront(x, sill - 0.04f, 0.02f), cab.OnFront(x - 0.3f, sill + 0.025f, 0.035f)}, 0.009f, 4),
                      materials.black);
        body->AddPart(MakePipe({cab.OnFront(x - 0.02f, sill + 0.02f, 0.02f), cab.OnFront(x - 0.62f, sill + 0.035f, 0.02f)}, 0.006f, 4),
                      materials.black);
    }
}

void AddMirrors(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    const fvector place = GetMirrorPlace(truck);
    // One arm above the mirror and one below. Each takes the cab's outline at its own height,
    // since the cab need not be upright there.
    for (const float height : {place.z + 0.255f, place.z - 0.255f})
    {
        const T_CAB_EDGE edge = cab.OutlineAt(height);
        // The bulge leads from the middle of the front back to its sides, and the corner's radius
        // from there to where the flat side begins.
        const fvector    post = {edge.half - 0.03f, edge.front + truck.bulge + edge.corner, height};      // between the windows
        body->AddPartPair(MakePipe({post, {place.x - 0.03f, place.y, height}}, 0.014f, 5), materials.black);
    }

    // The mirror is turned towards the driver.
    const FMATRIX housing = At(place, 0, 0, 22);
    body->AddPartPair(MakeRoundedBox({0.12f, 0.04f, 0.25f}, 0.03f), materials.black, housing);

    // Both glasses show a picture that was taken backwards, so for the driver its sides are exchanged.
    constexpr float before = 0.044f, half = 0.10f, high = 0.22f;
    // The glass lies a little behind the middle of the housing, on the side that faces the driver.
    T_MODEL_MESH    glass = MakePlate({half, before, -high}, {-half, before, -high}, {-half, before, high}, {half, before, high});
    for (T_MODEL_VERTEX& vertex : glass.vertices)
        vertex.u = 1 - vertex.u;
    body->AddPart(glass, materials.mirror, housing);
    // Not added as a pair: the place and the turn are mirrored, but the glass itself is the same,
    // so both sides keep the exchanged u.
    body->AddPart(glass, materials.mirror, At(MirrorPoint(place), 0, 0, -22));
}
}

fvector GetMirrorPlace(const T_TRUCK& truck)
{
    // Measured at the lintel: 0.23 beyond the cab's side there and 0.22 behind its front. The
    // defaults give a height of 1.875 + 0.08 = 1.955, close to the driver's eyes at 2.
    const T_CAB_EDGE edge = cCab(truck).OutlineAt(truck.lintel);
    return {edge.half + 0.23f, edge.front + 0.22f, (truck.sill + truck.lintel) / 2 + 0.08f};
}

void AddFront(cBodyMesh* body, const cCab& cab, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    AddGrille(body, cab, truck, materials);
    AddLamps(body, cab, truck, materials);
    AddBumper(body, cab, materials);
    AddSplitter(body, cab, truck, materials);
    AddVisor(body, cab, truck, materials);
    AddWipers(body, cab, truck, materials);
    AddMirrors(body, cab, truck, materials);
}
