#include "jets.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

#include "fairing.h"
#include "parts_picture.h"
#include "scene_writer.h"
#include "shapes.h"

constexpr uint32_t SIDES = 28;
constexpr float    TO_THE_REAR = -90;       // degrees about x, for what is turned about z
constexpr float    BEHIND_CAB = 0.24f;      // room for the air that goes in
constexpr float    ASIDE = 0.935f;          // x: in the middle of a fairing

// Along the jet from its front, in its radii.
constexpr float COWL_FRONT = 0.3f, COWL_REAR = 4.5f, RING_REAR = 4.72f, LENGTH = 7.1f;
constexpr float NOZZLE_WIDE = 0.93f, NOZZLE_NARROW = 0.72f, FLAME_HOLDER = 6.0f;

namespace
{
fvector FrontOf(const T_TRUCK& truck)
{
    constexpr float above = 1.15f;          // the deck, in radii
    const float     y = truck.cabRear + BEHIND_CAB;
    return {ASIDE, y, DeckHeightAt(truck, y) + above * truck.jets};
}

std::vector<T_PROFILE_POINT> Scaled(std::vector<T_PROFILE_POINT> profile, float radius)
{
    for (T_PROFILE_POINT& point : profile)
        point = {point.radius * radius, point.z * radius};
    return profile;
}

// In the truck's paint, with the colours that the fairing's upper edge has below it.
void AddCowl(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    constexpr int   rings = 8;
    constexpr float bulge = 0.06f;
    const uint8_t   surface = body->NewSurface();
    const fvector   front = FrontOf(truck);
    const auto      at = [&](int ring, uint32_t side)
    {
        const float share = static_cast<float>(ring) / rings, along = std::lerp(COWL_FRONT, COWL_REAR, share);
        const float radius = 1 + bulge * std::sin(std::numbers::pi_v<float> * share);
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(side % SIDES) / SIDES;
        return front + fvector{radius * std::cos(angle), along, radius * std::sin(angle)} * truck.jets;
    };
    for (int ring = 0; ring < rings; ++ring)
        for (uint32_t side = 0; side < SIDES; ++side)
            body->AddPanelPair({at(ring, side), at(ring + 1, side), at(ring + 1, side + 1), at(ring, side + 1)}, materials.body, surface,
                               LIVERY::FAIRING);
}
}

void AddJets(cBodyMesh* body, const T_TRUCK& truck, const T_TRUCK_MATERIALS& materials)
{
    if (truck.jets == 0)
        return;
    const FMATRIX place = At(FrontOf(truck), TO_THE_REAR);
    const auto    add = [&](const std::vector<T_PROFILE_POINT>& profile, uint16_t material)
    { body->AddPartPair(MakeLathe(Scaled(profile, truck.jets), SIDES), material, place); };
    const auto show = [&](const std::vector<T_PROFILE_POINT>& profile, PART part)
    { body->AddPartPair(ShowPart(MakeLathe(Scaled(profile, truck.jets), SIDES), part), materials.parts, place); };

    AddCowl(body, truck, materials);
    for (const float along : {1.2f, 3.9f})
        body->AddPartPair(MakeBox(fvector{0.6f, 0.14f, 0.3f} * truck.jets), materials.black,
                          At(FrontOf(truck) + fvector{0, along, -0.98f} * truck.jets));

    // The lip of the intake, from inside round to the cowl, and the fan behind it.
    add({{0.80f, 0.62f}, {0.80f, 0.3f}, {0.83f, 0.1f}, {0.88f, 0.02f}, {0.93f, 0}, {0.98f, 0.06f}, {1, 0.16f}, {1, COWL_FRONT}},
        materials.chrome);
    show({{0, 0.2f}, {0.12f, 0.28f}, {0.22f, 0.5f}, {0.8f, 0.56f}}, PART::FAN);

    // A dark joint, the nozzle, its edge, and the way back in.
    add({{0.99f, COWL_REAR}, {0.94f, COWL_REAR + 0.02f}, {0.94f, RING_REAR}}, materials.black);
    show({{0.94f, RING_REAR}, {0.99f, RING_REAR + 0.04f}, {NOZZLE_WIDE, 5.6f}, {NOZZLE_WIDE - 0.07f, 6.3f}, {NOZZLE_NARROW + 0.03f, LENGTH}},
         PART::NOZZLE);
    add({{NOZZLE_NARROW + 0.03f, LENGTH}, {NOZZLE_NARROW, LENGTH}, {NOZZLE_NARROW + 0.04f, FLAME_HOLDER}}, materials.black);
    show({{NOZZLE_NARROW + 0.04f, FLAME_HOLDER}, {0, FLAME_HOLDER + 0.1f}}, PART::FLAME_HOLDER);
}

void AddJetGlow(T_MODEL_SCENE* scene, const T_TRUCK& truck)
{
    if (truck.jets == 0)
        return;
    constexpr float before = 0.06f;         // the flame holder
    const uint16_t  material = scene->AddMaterial({.name = "JetGlow", .ambient = 0xFFB050, .diffuse = 0});
    T_MODEL_OBJECT& glow = scene->AddObject("JetGlow", "Body");
    cBodyMesh       discs(material);
    discs.AddPartPair(MakeLathe(Scaled({{NOZZLE_NARROW, FLAME_HOLDER + before}, {0, FLAME_HOLDER + 0.1f + before}}, truck.jets), SIDES), material,
                      At(FrontOf(truck), TO_THE_REAR));
    glow.mesh = discs.mesh;
    glow.properties = "[DISPLAY]\nHIDE=1\n[FOLLOW_VAL]\nFV_DATA=BOOST\nFV_TYPE=SHOW\nFV_MIN=30\nFV_MAX=100\n";
    glow.castsShadow = false;
}

fvector GetJetMouth(const T_TRUCK& truck)
{
    constexpr float inside = 0.7f;          // where the flame begins, in radii
    return FrontOf(truck) + fvector{0, (LENGTH - inside) * truck.jets, 0};
}
