// A car's particles and tyre marks: exhaust flames, a burning motor, what wheels and collisions throw up, and skid marks.
// All but reading runs on the control task.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "vision/sfx/particle.h"
#include "vision/sfx/tire_marks.h"

class cCar;
struct t_Script;
struct T_CONTACT;
struct T_SURFACE_PAIR;

class cCarEffects
{
public:
    void Read(t_Script* script);                    // the line "EFFECTS". Without a race world there are no particles
    void Write(t_Script* script) const;
    void Reset(const cCar* car);
    void Refresh(cCar* car);                        // once a step
    void UpdateBudget(const cCar* car) const;       // lays in the bursts that it may need at once

    // Sparks. Velocity and force as the car's OnContact gets them.
    void EmitCollisionParticles(const T_CONTACT& contact, const fvector& velocity, const fvector& force) const;

private:
    struct T_WHEEL_TRAIL
    {
        T_MARK_CURSOR strip;
        fvector       lastSample;                   // where the ground was last asked for its particles; world
    };
    struct T_DUST;

    t_Particule_base*     SystemOf(const T_SURFACE_PAIR& surface) const;
    const T_SURFACE_PAIR* EmitWheelParticles(const cCar* car, uint32_t slot) const;
    void FollowWheel(const cCar* car, uint32_t slot, T_DUST* dust);
    void LayMark(const cCar* car, uint32_t slot);
    void RaiseDust(const cCar* car, const T_DUST& dust);
    void BurnMotor(const cCar* car);
    void BlowFlames(const cCar* car) const;

    std::string                    m_sharedScript, m_ownScript;
    std::vector<t_Particule_base*> m_systems;       // by the surfaces' particle type. All systems are the level's
    t_Particule_base*              m_flame = nullptr;
    T_PARTICULE_EMITTER            m_fire{}, m_fireSmoke{};
    T_WHEEL_TRAIL                  m_trails[4] = {};
    fvector                        m_lastDust = {};
};
