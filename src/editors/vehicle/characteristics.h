// What a car's settings mean: curves and texts for the vehicle editor's pages. Nothing here changes the car.
#pragma once

#include <string>

#include "editors/controls/curves.h"

class cAeroSurface;
class cCar;
struct T_ENGINE;
struct T_FILTER;

// --- vehicle_curves.cpp
T_CURVES TyreCurves(const cCar& car, uint32_t kind);        // T_VEHICLE_GRAPH; of the first wheel, on the ground that it is on
T_CURVES EngineCurves(const T_ENGINE& engine);              // torque and power at full throttle
T_CURVES AeroCurves(const cAeroSurface& surface);           // drag and lift over the whole circle of attack
T_CURVES FilterResponseCurve(const T_FILTER& filter);       // up to half the sample rate
float RaceGravity();                                        // m/s^2, positive
float FullTorque(const T_ENGINE& engine, int32_t rpm);      // N m, with full throttle and boost
float FullPower(const T_ENGINE& engine, int32_t rpm);       // metric horsepower

// --- info_texts.cpp
std::string EnginePeakText(const T_ENGINE& engine);
std::string AeroText(const cCar& car);
std::string WheelsText(const cCar& car);
std::string RadioStatisticsText();
std::string SteeringCharacteristicsText(const cCar& car);   // empty for three wheels or fewer
