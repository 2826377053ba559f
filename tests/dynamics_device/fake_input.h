// An input without hardware: tests set what it reads and look at the forces it was sent.
#pragma once

#include <algorithm>
#include <cstring>
#include <deque>
#include <map>

#include "dynamics/device/device.h"
#include "host/input/input.h"

// Stands in for the host's input with plain data. Tests write to the units and keys of a
// T_FAKE_MACHINE, and the controllers and the input only point into it, so the machine must
// outlive them. Forces take the other way: SendForce leaves them in the unit, where a test can
// look at them.
struct T_FAKE_UNIT
{
    std::string                         name;
    bool                                forces = false;
    ControllerKind                      kind = ControllerKind::Wheel;
    bool                                cutsCustomForce = false;
    bool                                plugged = true;
    bool                                acquired = false;
    T_CONTROLLER_STATE                  state{{}, 0, -1};
    int32_t                             gain = -1;
    std::map<ForceKind, T_FORCE_EFFECT> running;        // emptied when they stop
    uint32_t                            sent = 0;
};

class cFakeController : public cHostController
{
public:
    explicit cFakeController(T_FAKE_UNIT* unit) : m_unit(unit) {}
    ~cFakeController() override { Release(); }

    const std::string& Name() const override { return m_unit->name; }
    ControllerKind     Kind() const override { return m_unit->kind; }
    bool               HasForces() const override { return m_unit->forces; }

    // An unplugged unit can't be acquired. Effects dropped by Release don't come back here; they
    // have to be sent again.
    bool Acquire() override { return m_unit->acquired = m_unit->plugged; }
    void Release() override
    {
        m_unit->running.clear();
        m_unit->acquired = false;
    }
    bool Read(T_CONTROLLER_STATE* state) override
    {
        // Failing also releases the unit, so after it is plugged in again Read keeps failing until
        // Acquire is called.
        if (!m_unit->plugged || !m_unit->acquired)
        {
            Release();
            return false;
        }
        *state = m_unit->state;
        return true;
    }
    bool SendForce(const T_FORCE_EFFECT& effect, bool restart) override
    {
        if (effect.kind == ForceKind::Custom && m_unit->cutsCustomForce)
            return false;
        // An effect that isn't running starts only with restart set. After a Release, a mere
        // update still returns true and counts in sent, but running stays empty.
        if (restart || m_unit->running.count(effect.kind))
            m_unit->running[effect.kind] = effect;
        ++m_unit->sent;
        return true;
    }
    void SetForceGain(int32_t gain) override { m_unit->gain = gain; }

private:
    T_FAKE_UNIT* m_unit;
};

struct T_FAKE_MACHINE
{
    // A deque, because adding a unit at its end leaves references to the earlier ones valid, and
    // tests and controllers keep such references.
    std::deque<T_FAKE_UNIT>   units;
    uint8_t                   keys[HOST_KEYS] = {};
};

class cFakeInput : public cHostInput
{
public:
    explicit cFakeInput(T_FAKE_MACHINE* machine) : m_machine(machine) {}

    std::vector<std::unique_ptr<cHostController>> ListControllers() override
    {
        std::vector<std::unique_ptr<cHostController>> controllers;
        // Unplugged units are listed too; units added later are not.
        for (T_FAKE_UNIT& unit : m_machine->units)
            controllers.push_back(std::make_unique<cFakeController>(&unit));
        return controllers;
    }
    void ReadKeys(uint8_t* keys) override { memcpy(keys, m_machine->keys, HOST_KEYS); }

private:
    T_FAKE_MACHINE* m_machine;
};
