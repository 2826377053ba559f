// What the vehicle editor's sliders say of their positions.
#pragma once

#include <cstdint>
#include <string>

std::string TorqueText(int32_t position);
std::string PercentText(int32_t position);
std::string HundredthsText(int32_t position);
std::string Fraction4096Text(int32_t position);
std::string MilliradianText(int32_t position);      // in degrees
std::string LengthText(int32_t centimetres);
std::string MillimetreText(int32_t position);
std::string BalanceText(int32_t frontPercent);
std::string MassText(int32_t kilograms);
