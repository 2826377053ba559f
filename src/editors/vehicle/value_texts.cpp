/*
 * Turns whole slider positions into the text shown for them, each function undoing the scale of
 * its kind of slider, with no state between calls.
 */
#include "editors/vehicle/value_texts.h"

#include <cstdlib>

#include "tools/frame/texts.h"
#include "vehicles/units.h"

std::string TorqueText(int32_t position)
{
    return Formatted("%d N.m", position);
}

std::string PercentText(int32_t position)
{
    return Formatted("%d %%", position);
}

std::string HundredthsText(int32_t position)
{
    return Formatted("%1.2f", position / 100.0);
}

std::string Fraction4096Text(int32_t position)
{
    return Formatted("%1.2f", position / 4096.0);
}

// Position 1000 is one radian and reads 57.3°.
std::string MilliradianText(int32_t position)
{
    return Formatted("%1.1f°", position / 1000.0 / RAD_PER_DEGREE);
}

// The size decides the unit, whatever the sign: 99 stays in centimetres, -150 reads -1.50 m.
std::string LengthText(int32_t centimetres)
{
    return abs(centimetres) < 100 ? Formatted("%d cm", centimetres) : Formatted("%1.2f m", centimetres / 100.0);
}

std::string MillimetreText(int32_t position)
{
    return Formatted("%1.1f cm", position / 10.0);
}

// Names the heavier end with its own share: 40 in front reads "Rear 60".
std::string BalanceText(int32_t frontPercent)
{
    return frontPercent == 50 ? "50" : frontPercent > 50 ? Formatted("Front %d", frontPercent) : Formatted("Rear %d", 100 - frontPercent);
}

// Tons are cut, not rounded: 20999 reads "20 Tons".
std::string MassText(int32_t kilograms)
{
    return kilograms <= 20000 ? Formatted("%d Kg", kilograms) : Formatted("%d Tons", kilograms / 1000);
}
