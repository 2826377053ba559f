// One game controller, which may be unplugged and come back.
#pragma once

#include <SDL2/SDL_gamecontroller.h>

#include <mutex>
#include <optional>

#include "host/input/sdl_forces.h"

// What tells a unit from others of its product: where it is plugged in, or its own address.
struct T_CONTROLLER_UNIT
{
    SDL_JoystickGUID    product;
    std::string         place;          // empty when the system can't tell
};
T_CONTROLLER_UNIT UnitOf(int deviceIndex);

struct T_CONTROLLER_UNITS
{
    std::vector<T_CONTROLLER_UNIT>      atStart;        // none of them is taken for another
    std::vector<const cHostController*> lostPads;       // the last one lost stands last
    std::mutex                          lock;           // of those
};

class cSdlController : public cHostController
{
public:
    cSdlController(int deviceIndex, std::shared_ptr<T_CONTROLLER_UNITS> units);
    ~cSdlController() override;

    const std::string& Name() const override { return m_name; }
    ControllerKind     Kind() const override { return m_kind; }
    bool               HasForces() const override { return m_hasForces; }

    bool Acquire() override;
    void Release() override;
    bool Read(T_CONTROLLER_STATE* state) override;
    bool SendForce(const T_FORCE_EFFECT& effect, bool restart) override;
    void SetForceGain(int32_t gain) override;

private:
    void Open(int deviceIndex);
    void Close();
    bool IsLost() const;
    bool IsLastLostPad() const;
    int  FindAgain() const;

    std::shared_ptr<T_CONTROLLER_UNITS> m_units;
    T_CONTROLLER_UNIT           m_unit;
    std::string                 m_name;
    ControllerKind              m_kind;
    bool                        m_hasForces;
    int32_t                     m_forceGain = 10000;
    std::vector<uint8_t>        m_slots;            // of each axis
    SDL_Joystick*               m_joystick = nullptr;
    SDL_GameController*         m_pad = nullptr;    // the same unit, when it is a pad that SDL knows
    bool                        m_holdsOther = false;       // a pad of another product, while its own is away
    std::optional<cSdlForces>   m_forces;
    std::mutex                  m_lock;             // the main thread acquires while the control task reads
};
