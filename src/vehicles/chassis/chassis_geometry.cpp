// What follows from the chassis' settings, its damage and the car's model.
#include <algorithm>
#include <cmath>
#include <numeric>

#include "dynamics/geometry/geom_aggregate.h"
#include "dynamics/geometry/geom_point_set.h"
#include "vehicles/car.h"
#include "vision/scene/object.h"

// --- The model and the collision shape

static std::span<cGeom*> PartsOf(cGeom* shape)
{
    // A null shape or a single geom gives an empty span, so that callers need no check. Otherwise
    // the span is a view of the aggregate's own list: writing to it reorders the collision shape.
    return shape && shape->type == GEOM_AGGREGATE ? static_cast<cGeomAggregate*>(shape)->children : std::span<cGeom*>();
}

std::span<T_PROBE> HullPointsOf(const cCar* car)
{
    for (cGeom* part : PartsOf(car->shape))
        if (part->type == GEOM_HULL)
            return static_cast<cGeomPointSet*>(part)->points;
    return {};
}

static uint32_t SlotAt(const fvector& place, uint32_t wheelCount)
{
    // The front lies at negative y and the left at positive x. A wheel at x -0.8, y 1.3 is rear
    // and right: slot 2 * 1 + 1 = 3. On a two-wheeler the side is ignored and it would be slot 1.
    const uint32_t isRear = place.y >= 0.0f, isRight = place.x <= 0.0f;
    return wheelCount == 2 ? isRear : 2 * isRear + isRight;
}

// The spheres of the collision shape are the wheels. They are put in the order of the slots when each slot has just one.
void cChassis::FindWheelShapes()
{
    std::vector<cGeom**> places;
    for (cGeom*& part : PartsOf(car->shape))
        if (part->type == GEOM_SPHERE)
            places.push_back(&part);

    cGeom* bySlot[MAX_WHEELS] = {};
    for (cGeom** place : places)
        bySlot[SlotAt((*place)->offset, wheelCount)] = *place;
    // Two spheres in one slot leave another slot empty, and then the order of the list is kept as
    // it was found.
    const bool isSorted = places.size() == wheelCount && std::count(bySlot, bySlot + wheelCount, nullptr) == 0;
    for (uint32_t slot = 0; slot < std::min<size_t>(wheelCount, places.size()); ++slot)
    {
        if (isSorted)
            *places[slot] = bySlot[slot];
        wheelShapes[slot] = *places[slot];
        wheelShapes[slot]->SetRadius(wheels[slot].model->radius);
    }
}

void cChassis::BindModel()
{
    const cCarDisplay& display = car->display;
    wheelCount = static_cast<uint16_t>(display.wheelCount);
    frontWheelCount = static_cast<uint16_t>(display.frontWheelCount);
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
    {
        t_object* wheel = display.wheel[slot];
        wheels[slot].model = wheel;
        suspensions[slot].mount = MovePoint(wheel->relativeMatrix, wheel->centre.position);
    }
    FindWheelShapes();

    for (uint32_t index = 0; index < AERO_SURFACES; ++index)
        if (const T_MODEL_WING& wing = display.wings[index]; wing.isGiven)
        {
            aero.surfaces[index].area = wing.area;
            aero.surfaces[index].orientation = aero.bases[index] = wing.matrix;
        }
}

void cChassis::MoveWheelShape(uint32_t slot)
{
    if (wheelShapes[slot])
        wheelShapes[slot]->offset = wheels[slot].body->mQ;
}

// --- Wheels

float MeasureWheelWidth(const t_object* wheel)
{
    constexpr float band = 0.8f;        // of the radius: from there outwards it is the tyre
    const T_LOD_ENTRY* finest = wheel->lod && wheel->lod->count > 0 ? &wheel->lod->entries[0] : nullptr;
    const auto vertices = finest ? std::span(finest->vertices, finest->vertexCount) : std::span(wheel->vertices, wheel->vertexCount);

    float left = -INFINITY, right = INFINITY;
    for (const T_VERTICE& vertex : vertices)
        if (FDist(&vertex.position, &wheel->centre.position) >= band * wheel->radius)
        {
            left = std::max(left, vertex.position.x);
            right = std::min(right, vertex.position.x);
        }
    // Left is at positive x: vertices from -0.11 to 0.11 give 0.22 m. Without any vertex in the
    // band the difference is minus infinity, and the result 0 tells the caller that nothing was
    // measured.
    return std::max(left - right, 0.0f);
}

void cChassis::SetupWheelDimensions()
{
    for (uint32_t slot = 0; slot < wheelCount; ++slot)
    {
        cWheel&     wheel = wheels[slot];
        // The width comes from the first wheel of the axle, so both sides get the same; the radius
        // is each wheel's own.
        const float width = MeasureWheelWidth(wheels[IsFront(slot) ? 0 : frontWheelCount].model);
        if (width > 0.0f && wheel.model->radius > 0.0f)         // one without a mesh keeps the size of its rim
            wheel.Resize(width, wheel.model->radius, wheelScaleOption != 0);
        wheel.SetDrivelineInertia(car->motor.inertia + wheelInertia);
    }
    wheelRadiusRef = wheels[0].radius;
}

void cChassis::SetEngineInertia(float inertia)
{
    car->motor.inertia = inertia;
    SetupWheelDimensions();
}

void cChassis::SetChassisWheelInertia(float inertia)
{
    wheelInertia = inertia;
    SetupWheelDimensions();
}

void cChassis::SetWheelToe(uint32_t slot)
{
    constexpr float bentByDamage = 0.012f;      // rad
    // Damage adds the bend to the front toe and takes it from the rear one. With a front toe of
    // 0.002 and a damage of 0.5, bend is 0.006 and slots 0 and 1 get 0.008 and -0.008.
    const float bend = bentByDamage * damage[DAMAGE_WHEEL + slot];
    const float toe = IsFront(slot) ? front.toe + bend : rear.toe - bend;
    suspensions[slot].mToe = slot % 2 == 0 ? toe : -toe;
}

// --- Springs and dampers

// With a spring factor of 0 a wheel's spring takes its whole axle's weight at the end of the travel, and stands half way.
void cChassis::SetSuspensionRates()
{
    constexpr float gravity = 9.81f;            // m/s^2; springs are chosen before the car has a world
    constexpr float brokenDamping = 0.1f;       // s
    constexpr float bumpShare = 0.7f, reboundShare = 0.3f;

    const float* broken = damage + DAMAGE_SUSPENSION;
    // The mean of the four suspensions' damage weakens every damper alike. With one broken, health
    // is 0.75 and a dampingRatio of 0.2 becomes 0.1 + 0.1 * 0.75 = 0.175.
    const float  health = 1.0f - std::accumulate(broken, broken + MAX_WHEELS, 0.0f) / MAX_WHEELS;
    const float  damping = brokenDamping + (dampingRatio - brokenDamping) * health;
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        const float axleMass = car->body->mass * (IsFront(slot) ? comFraction : 1.0f - comFraction);
        // For 600 kg on the axle, a factor of 0 and 0.2 m of travel: 600 * 9.81 / 0.2 = 29430 N/m.
        // travelLength must not be 0.
        const float stiffness = axleMass * (gravity + 0.1f * (IsFront(slot) ? front : rear).springFactor) / travelLength;
        suspensions[slot].spring.stiffness = stiffness;
        suspensions[slot].damper.bumpRate = bumpShare * damping * stiffness;
        suspensions[slot].damper.reboundRate = reboundShare * damping * stiffness;
    }
}

void cChassis::SetTravelLength(float length)
{
    travelLength = length;
    // The upper end stays and the lower one moves. With highTravel 0.1 and a length of 0.2,
    // lowTravel is -0.1, and for a wheel of 0.33 m the probe's z is -0.43.
    const float high = suspensions[0].highTravel;
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
    {
        cSuspension& suspension = suspensions[slot];
        suspension.SetTravel(high - length, high);
        probes[slot].localPosition = {suspension.mount.x, suspension.mount.y, suspension.lowTravel - wheels[slot].radius};
    }
    SetSuspensionRates();
}

// Works from the settings each time, so repeated calls don't add up.
void cChassis::ApplyDamage()
{
    for (uint32_t slot = 0; slot < MAX_WHEELS; ++slot)
        SetWheelToe(slot);
    SetSuspensionRates();
}

// --- The centre of mass

float cChassis::PlaceBetweenAxles(float fraction) const
{
    if (wheelCount >= 2)
        return std::lerp(suspensions[wheelCount - 1].mount.y, suspensions[0].mount.y, fraction);
    // Without axles the model's ends take their place: 1 is its front end, at negative y, and 0
    // its rear end.
    return car->model ? car->model->centre.position.y + (1.0f - 2.0f * fraction) * car->model->halfExtents.y : 0.0f;
}

// The hull's corners are the four points that lay farthest from the centre of mass before any was moved.
void cChassis::FitHull()
{
    constexpr size_t corners = 4;
    constexpr float  bumper = 0.15f;    // m beyond the model

    const std::span<T_PROBE> points = HullPointsOf(car);
    // Chosen once and kept as pointers into the hull, since moved points could no longer tell
    // which were outermost. The hull's points must therefore stay where they are in memory.
    if (m_hullCorners.empty())
    {
        for (T_PROBE& point : points)
            m_hullCorners.push_back(&point.localPosition);
        const auto reach = [this](const fvector* point) { return FDist(point, &car->body->centreOfMass); };
        std::ranges::stable_sort(m_hullCorners, std::greater(), reach);
        m_hullCorners.resize(std::min(points.size(), corners));
    }

    // The corner keeps its side: at -0.7, with centre 0 and half 0.9, it goes to -1.05.
    const auto outside = [](float place, float centre, float half) { return centre + (place < 0.0f ? -(half + bumper) : half + bumper); };
    for (fvector* corner : m_hullCorners)
    {
        if (hullOptions & HULL_TO_SIDES && wheelCount == MAX_WHEELS)
            corner->x = outside(corner->x, car->shape->offset.x, car->model->halfExtents.x);
        if (hullOptions & HULL_TO_ENDS && wheelCount == MAX_WHEELS)
            corner->y = outside(corner->y, car->shape->offset.y, car->model->halfExtents.y);
        if (hullOptions & HULL_TO_CENTRE_OF_MASS)
            corner->z = comHeight;
    }
}

void cChassis::SetCentreOfMass(float fraction, float height)
{
    comFraction = fraction;
    comHeight = height;
    // Has to come before FitHull, whose first call measures from this point, and after BindModel,
    // which sets the mounts. The rates below need the new comFraction.
    car->body->centreOfMass = {0.0f, PlaceBetweenAxles(fraction), height};
    SetSuspensionRates();
    FitHull();
}
