/*
 * Makes what a car leaves behind it: smoke and dust from the wheels, tyre marks, sparks of a
 * collision, motor fire and jet flames. Read fetches the particle systems and puts them into the
 * level's set, and Reset ties the flame to the car's model. Refresh then goes through the wheels,
 * gathers what they found on dusty ground into one T_DUST, and raises the cloud behind the car
 * from it. Each wheel's trail remembers its last sample and its open mark from one call to the
 * next.
 */
#include "vehicles/show/car_effects.h"

#include <algorithm>
#include <cmath>

#include "dynamics/contact.h"
#include "dynamics/handler_line.h"
#include "dynamics/timing.h"
#include "intuition/application/application.h"
#include "vehicles/car.h"
#include "vehicles/units.h"
#include "vision/scene/material.h"
#include "vision/scene/scene.h"
#include "vision/sfx/sfx_base.h"

constexpr char  EFFECTS_LINE[] = "EFFECTS";
// 20 km/h is about 5.6 m/s.
constexpr float DUST_SPEED = 20.0f / KMH_PER_M_S;               // m/s from which loose ground is whirled up
constexpr float SAMPLE_DISTANCE = 1.0f;                         // m between two bursts of a wheel, or of dust

// Of a surface's particleFlags.
constexpr uint32_t PARTICLES_DUSTY  = 0x1;      // come without any slip
constexpr uint32_t PARTICLES_THROWN = 0x2;      // fly with the wheel

// What the wheels have found in a step.
struct cCarEffects::T_DUST
{
    t_Particule_base* system;       // of the last wheel; null when its ground isn't dusty
    uint32_t          wheels;       // on dusty ground
    float             heightSum;
};

// --- Reading

static void LoadSystems(const std::string& name, t_List* list)
{
    InitList(list, "pbl", DestroyParticuleBase, 0);
    const std::string folder = GetAppResourceFolder(GameLink.application, "Resources\\Scripts\\Particules\\");
    LoadParticules(GameLink.application, (folder + name + ".ini").c_str(), list);
}

static t_Particule_base* FindSystem(const t_List& list, const char* name)
{
    return static_cast<t_Particule_base*>(FindNode(list.head, name));
}

// All cars share these: the first brings them.
static void AddSharedSystems(const std::string& script, t_List* level)
{
    t_List loaded;
    LoadSystems(script, &loaded);
    // Taken only after the files are loaded, so nobody waits for the lock while they are read.
    const cSemaphoreLock lock(&_SfxBase.lock);
    for (t_Particule_base* system : NodesOf<t_Particule_base>(loaded))
    {
        // A system whose name the level already has stays in loaded and goes when that list is
        // emptied. The others are unhooked before they join the level, as a node hangs in one list
        // at a time.
        if (FindSystem(*level, system->name.text))
            continue;
        SubNode(system);
        AddTail(level, system);
    }
    EmptyList(&loaded, 0);
}

// These move with one car. Gives its flame.
static t_Particule_base* AddOwnSystems(const std::string& script, t_List* level)
{
    t_List loaded;
    LoadSystems(script, &loaded);
    // Searched in the car's own list before it is merged: in the level, the flame of another car
    // could be found under the same name. Null when the script has none.
    t_Particule_base*    flame = FindSystem(loaded, "Blue Flame");
    const cSemaphoreLock lock(&_SfxBase.lock);
    TransferList(&loaded, level);
    return flame;
}

void cCarEffects::Read(t_Script* script)
{
    // Systems are there already, so a second call must not add the car's own ones to the level
    // again.
    if (!m_systems.empty())
        return;
    ReadHandlerLine(script, EFFECTS_LINE, 2, [](uint16_t, t_sList* fields)
    {
        T_FIELD_CURSOR cursor = FirstField(fields);
        cCarEffects*   effects = UserOf<cCarEffects>(cursor);
        effects->m_sharedScript = GetScriptString(&cursor);
        effects->m_ownScript = GetScriptString(&cursor);
    }, this);
    // The names stay read even when no effects can be shown, so Write still gives the line back.
    // m_systems remains empty then, and SystemOf answers null for every surface.
    if (m_sharedScript.empty() || !_SfxBase.isRunning || !GameLink.raceWorld || !GameLink.raceWorld->scene)
        return;

    t_List* level = GetSceneParticleSet(GameLink.raceWorld->scene, GameLink.application);
    AddSharedSystems(m_sharedScript, level);
    // The order counts, as a surface names its system by its index here. The table is filled
    // before this car's own systems join the level, which keeps them out of it.
    for (t_Particule_base* system : NodesOf<t_Particule_base>(*level))
        m_systems.push_back(system);
    // The level may lack either system; BurnMotor passes over an emitter without one.
    InitParticuleEmitter(&m_fire, FindSystem(*level, "Fire"));
    InitParticuleEmitter(&m_fireSmoke, FindSystem(*level, "FireSmoke"));
    m_flame = AddOwnSystems(m_ownScript, level);
}

void cCarEffects::Write(t_Script* script) const
{
    T_SCRIPT_COMMAND_SAVE* line = AddScriptCommandName(script, EFFECTS_LINE);
    WriteScriptString(line, m_sharedScript.c_str());
    WriteScriptString(line, m_ownScript.c_str());
}

void cCarEffects::Reset(const cCar* car)
{
    // Forgets open marks and sample places, so no mark is drawn from where the car was before to
    // where it is now.
    std::ranges::fill(m_trails, T_WHEEL_TRAIL{});
    m_lastDust = {};
    if (!m_flame)
        return;
    const cSemaphoreLock lock(&_SfxBase.lock);
    // The owner is the model as it is at this moment, so a car that gets another model needs a
    // Reset after it. Attached systems follow the same owner.
    m_flame->owner = car->model;
    for (const T_PARTICULE_ATTACH& attached : m_flame->attach)
        if (attached.system)
            attached.system->owner = car->model;
}

void cCarEffects::UpdateBudget(const cCar* car) const
{
    // Starts from the flame because m_systems doesn't hold it. The largest system sets the size.
    uint32_t particles = m_flame ? m_flame->particles : 0;
    for (const t_Particule_base* system : m_systems)
        particles = std::max<uint32_t>(particles, system->particles);
    // With a budget of 100, four wheels and a flame, the count is 100 * (4 + 2) = 600; without the
    // flame it is 500.
    if (GameLink.particleBudget != 0 && particles != 0)
        AllocParticuleBlock(GameLink.particleBudget * (car->chassis.wheelCount + (m_flame ? 2 : 1)), particles);
}

// --- What the ground gives off

t_Particule_base* cCarEffects::SystemOf(const T_SURFACE_PAIR& surface) const
{
    // An index beyond the table gives null, which callers have to check for.
    return surface.particles < m_systems.size() ? m_systems[surface.particles] : nullptr;
}

// Lengthways and sideways together; 1 is a locked wheel, or one that slides across at 50 m/s.
static float SlideOf(const cTire& tyre)
{
    constexpr float perSideSpeed = 0.02f;
    return std::fabs(tyre.mSr) + std::fabs(tyre.latVelocity) * perSideSpeed;
}

const T_SURFACE_PAIR* cCarEffects::EmitWheelParticles(const cCar* car, uint32_t slot) const
{
    constexpr float   lift = 1.5f;                  // m/s
    constexpr fvector aboveGround = {0, 0, 0.5f};   // m: else the ground would cut a cloud in half
    const cChassis& chassis = car->chassis;
    const uint32_t  budget = GameLink.particleBudget;
    // Null tells FollowWheel that no sample was taken. Past this point the surface is returned
    // even when nothing is emitted, so the wheel's next sample is again a full distance away.
    if (budget == 0 || !chassis.wheelShapes[slot])
        return nullptr;
    const T_SURFACE_PAIR* surface = GetSurfacePairProps(chassis.wheelShapes[slot]->surface, chassis.surfaceType[slot]);
    const cTire&          tyre = chassis.wheels[slot].tire;

    // The more particles a machine can afford, the sooner a tyre smokes.
    const float smokesFrom = 0.5f - std::min(0.001f * static_cast<float>(budget), 0.3f);
    // Loose ground needs speed only, not slip: a wheel that rolls cleanly over it still whirls up
    // dust.
    const bool  whirls = surface->particleFlags & PARTICLES_DUSTY && std::fabs(tyre.longVelocity) > DUST_SPEED;
    t_Particule_base* system = SystemOf(*surface);
    // A budget of 100 sets smokesFrom to 0.5 - 0.1 = 0.4; from 300 on it stays at 0.2. The slide
    // must be above it unless the ground is whirled up.
    if (!system || (!whirls && SlideOf(tyre) <= smokesFrom))
        return surface;
    // The factor never falls below 1, so particles fly at least as fast as the car: a slip of 0.3
    // counts as 1, one of 2 doubles the speed.
    const fvector thrown = car->body->mDQ * std::max(std::fabs(tyre.mSr), 1.0f) + fvector{0, 0, lift};
    const fvector place = chassis.contacts[slot].point + aboveGround;
    EmitParticules(system, &place, surface->particleFlags & PARTICLES_THROWN ? &thrown : nullptr, 0, budget);
    return surface;
}

// The particles of a blow fly on along the wall, and the harder the blow, the faster. A body that only lies there, or leans on the wall,
// gives off none.
void cCarEffects::EmitCollisionParticles(const T_CONTACT& contact, const fvector& velocity, const fvector& force) const
{
    constexpr float   softest = 5.0f;           // N s; a truck's weight alone is more
    constexpr float   slowest = 1.0f;           // m/s
    constexpr float   sharePerImpulse = 0.001f;
    // Force over one substep gives the impulse, so the threshold doesn't depend on the length of a
    // substep.
    const float       impulse = FVectorNorm(&force) * SUBSTEP_TIME;
    t_Particule_base* system = SystemOf(*GetSurfacePairProps(contact.firstSurface, contact.secondSurface));
    if (GameLink.particleBudget == 0 || impulse < softest || FVectorNorm(&velocity) < slowest || !system)
        return;
    fvector way;
    ApplyFMatrixRotFV(&contact.frame, &velocity, &way);
    // The contact's third axis is added to lead the particles off the surface. An impulse of 250 N
    // s gives a quarter of the speed; from 1000 on it is the whole.
    way = (way + AxisOf(contact.frame, 2)) * std::min(impulse * sharePerImpulse, 1.0f);
    EmitParticules(system, &PositionOf(contact.frame), &way, 0, GameLink.particleBudget);
}

void cCarEffects::RaiseDust(const cCar* car, const T_DUST& dust)
{
    constexpr float aboveGround = 0.1f;
    // dust.system comes from the last wheel sampled, so no cloud rises when that one stood on
    // other ground. Two dusty wheels are needed, which also keeps the division below away from 0.
    if (!dust.system || dust.wheels < 2 || std::fabs(car->ForwardSpeed()) <= DUST_SPEED)
        return;
    // The car's front lies at negative y, so this axis points backwards, and half the model's
    // length along it reaches the tail.
    const fvector& back = AxisOf(car->body->worldMatrix, 1);
    fvector        place = car->body->mQ + back * car->model->halfExtents.y;
    // The height comes from the ground, not from the body: contacts at 0.2 and 0.4 m give 0.3 +
    // 0.1 = 0.4 m.
    place.z = dust.heightSum / static_cast<float>(dust.wheels) + aboveGround;
    if (FDist(&place, &m_lastDust) > SAMPLE_DISTANCE)
        EmitParticules(dust.system, &place, &back, 0, GameLink.particleBudget);
    m_lastDust = place;
}

// --- Tyre marks

// Across the way that the wheel takes over the ground. Sliding sideways, a tyre rubs with its whole length.
static T_MARK_EDGE CalcMarkEdge(const cCar* car, uint32_t slot, uint32_t colour)
{
    constexpr fvector      aboveGround = {0, 0, 0.01f};
    const T_RIGID_BODY&    body = *car->body;
    const T_WHEEL_CONTACT& contact = car->chassis.contacts[slot];
    // The body's own speed plus what its turning adds at the contact point: in a spin each wheel
    // has its own way.
    fvector                way = body.mDQ + FCrossProduct(body.worldRotVel, contact.point - body.mQ), axle;
    FVectorNormal(&way, &way);
    ApplyFMatrixRotFV(&body.worldMatrix, &AxisOf(car->chassis.wheels[slot].body->worldMatrix, 0), &axle);
    // A wheel that rolls straight on moves across its axle, which gives half of halfExtents.x; one
    // that slides along its axle gives all of it.
    const float   halfWidth = (std::fabs(FDotProduct(way, axle)) * 0.5f + 0.5f) * car->display.wheel[slot]->halfExtents.x;
    // The normal crossed with the way points to the side of the travel, so the mark stays square
    // to the movement whichever way the wheel is steered.
    const fvector aside = FCrossProduct(contact.normal, way) * halfWidth, centre = contact.point + aboveGround;
    return {centre + aside, centre - aside, colour, colour};
}

// A straight mark makes do with long quads; one that bends gets short ones.
static bool NeedsQuad(const T_MARK_EDGE& last, const T_MARK_EDGE& now, float rimWidth)
{
    constexpr float bendWeight = 2500.0f, longest = 10.0f;      // in rim widths
    const fvector   left = now.left - last.left, right = now.right - last.right, difference = right - left;
    // For a rim of 0.2 m the limit is 2 * 2 = 4. A straight mark reaches it when both edges have
    // moved about 1.41 m. If the edges differ by 3 cm, bend is 2500 * 0.0009 = 2.25, and 2.25 +
    // 5.06 alone is past it.
    const float     bend = bendWeight * FDotProduct(difference, difference), length = longest * rimWidth;
    return FDotProduct(left, left) + FDotProduct(right, right) + bend + bend * bend >= length * length;
}

void cCarEffects::LayMark(const cCar* car, uint32_t slot)
{
    constexpr float        marksFrom = 0.1f;
    constexpr float        fullLoad = 20.0f;        // N
    const cWheel&          wheel = car->chassis.wheels[slot];
    const T_WHEEL_CONTACT& contact = car->chassis.contacts[slot];
    T_MARK_CURSOR&         strip = m_trails[slot].strip;
    const float            slide = SlideOf(wheel.tire);
    // A strip that is still open has to go on to be ended below, even though the tyre no longer
    // slides.
    if (slide <= marksFrom && !strip.started)
        return;

    // Half the full load and a slide of 0.6 give a density of 0.3. The outer limit is needed
    // because a slide can exceed 1, and more than 255 would not fit the top byte of the colour.
    const float    density = std::min(std::clamp(wheel.tire.load / fullLoad, 0.0f, 1.0f) * slide, 1.0f);
    const uint32_t colour = static_cast<uint32_t>(WholePart(density * 255.0f)) << 24 | 0xFFFFFF;
    T_MARK_EMITTER emitter = {&strip, contact.triangle->owner, CalcMarkEdge(car, slot, colour), contact.normal,
                              car->chassis.surfaceType[slot]};
    // Closes the strip at the present edge, so the mark reaches the place where the sliding
    // stopped instead of the last quad's end.
    if (slide <= marksFrom)
        EndTireMark(&emitter);
    else if (!strip.started || NeedsQuad(strip.last, emitter.edge, wheel.width))
        AddTireMark(&emitter);
}

void cCarEffects::FollowWheel(const cCar* car, uint32_t slot, T_DUST* dust)
{
    constexpr float        standing = 0.1f;         // m/s
    const T_WHEEL_CONTACT& contact = car->chassis.contacts[slot];
    T_WHEEL_TRAIL&         trail = m_trails[slot];
    // In the air there is no triangle, and LayMark reads its owner, so the strip is just dropped
    // here. The next slide begins a new one and no mark bridges a jump.
    if (!contact.triangle || std::fabs(car->chassis.wheels[slot].tire.longVelocity) <= standing)
    {
        trail.strip.started = false;
        return;
    }

    // Particles go by distance and not by time, so a slow car doesn't pile up clouds in one place.
    const T_SURFACE_PAIR* surface = FDist(&contact.point, &trail.lastSample) > SAMPLE_DISTANCE ? EmitWheelParticles(car, slot) : nullptr;
    if (surface)
    {
        trail.lastSample = contact.point;
        // A wheel on other ground clears the system but leaves count and height sum alone, so the
        // average covers dusty wheels only.
        const bool isDusty = surface->particleFlags & PARTICLES_DUSTY;
        *dust = {isDusty ? SystemOf(*surface) : nullptr, dust->wheels + isDusty, dust->heightSum + (isDusty ? contact.point.z : 0.0f)};
    }
    // Called at every step, not just at a new sample: LayMark decides for itself when a quad is
    // due, and marks don't depend on the particle budget.
    if (GameLink.tyreMarks)
        LayMark(car, slot);
}

// --- Fire

void cCarEffects::BurnMotor(const cCar* car)
{
    constexpr fvector rising = {0, 0, 2};
    // The model gives the place in the car's axes; the fire needs it in the world.
    const fvector     place = MovePoint(car->body->worldMatrix, car->display.motorEmitter);
    for (T_PARTICULE_EMITTER* emitter : {&m_fire, &m_fireSmoke})
        if (emitter->system)
            EmitParticulesTimed(emitter, &place, &rising, 0, 0);
}

void cCarEffects::BlowFlames(const cCar* car) const
{
    const T_JET& jet = car->jet;
    // A maxRpm of 0 would divide by 0 below.
    if (!m_flame || jet.jetThrottle == 0 || jet.mRpm <= 0 || jet.maxRpm <= 0)
        return;
    // Full revolutions with a boost of 1 give 1; half of them without boost give 0.25. With 40
    // particles the latter makes 10 + 1 = 11, and the added one keeps a weak jet from showing
    // none.
    const float share = (jet.mBoost + 1.0f) * static_cast<float>(jet.mRpm) / (2.0f * static_cast<float>(jet.maxRpm));
    const auto  count = static_cast<uint32_t>(WholePart(share * m_flame->particles)) + 1;
    // The pipes' places are handed over in the car's axes, unlike the world places of the other
    // effects here; the flame has the model as its owner since Reset.
    for (const T_PIPE& pipe : std::span(car->display.pipes, car->display.pipeCount))
        EmitParticules(m_flame, &pipe.position, nullptr, count, 0);
}

void cCarEffects::Refresh(cCar* car)
{
    const T_PLAYER_KIND driver = car->device.playerKind;
    // Comes before the check for a model, so that a car without one still sends its state.
    if (car->eventCallback && (driver == PLAYER_LOCAL || driver == PLAYER_COMPUTER))
        car->eventCallback(car, VEHICLE_SEND_STATE, 0, nullptr);
    if (!car->model)
        return;

    T_DUST dust = {};
    for (uint32_t slot = 0; slot < car->chassis.wheelCount; ++slot)
        FollowWheel(car, slot, &dust);
    // Has to follow the loop, since it needs the sums of all wheels.
    RaiseDust(car, dust);
    // A motor damaged to 1 or more burns, and its jet flames stay away.
    if (car->chassis.damage[DAMAGE_MOTOR] >= 1.0f)
        BurnMotor(car);
    else
        BlowFlames(car);
}
