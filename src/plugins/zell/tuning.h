// The sliders of the car settings on a truck that races.
#pragma once

#include "plugins/zell/store.h"
#include "vehicles/drivetrain/gearbox.h"
#include "vehicles/wheel/suspension.h"

class cCar;

namespace zell
{
class cTuner
{
public:
    void Apply(cCar* car, const T_TUNING& tuning, float grip);      // the grip as a share of the script's
    void TakeOff(cCar* car);        // until it is tuned again
    void ForgetCars() { m_untuned.clear(); }

private:
    // As the truck's script has them.
    struct T_UNTUNED
    {
        std::vector<cSuspension> suspensions;
        std::vector<float>       grips;
        cGearBox                 gearbox;
        float                    brakeBalance;
    };

    std::map<const cCar*, T_UNTUNED> m_untuned;
};
}
