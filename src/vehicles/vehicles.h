// The vehicles: trucks that drive, and all that belongs to one in a race. They lie below the game, which reaches them through
// cCar and is reached through GameLink.
//
//     car.h           the truck, which owns one of each of the following
//     engines.h       its motor and jet
//     drivetrain/     clutch, gearbox and differentials
//     chassis/        steering, brakes, helps and aerodynamics: the forces of a substep
//     wheel/          suspension, wheel and tyre
//     damage.h        what breaks
//     input/  seat/   controllers, force feedback and motion seats
//     show/           model, sound, effects and dashboard
//     track/  autopilot/     driving lines, and the computer's driver
//     race/  replay/  laps and results, and their recording
#pragma once

#include "vehicles/car.h"
#include "vehicles/game_link.h"
#include "vehicles/replay/replay.h"
#include "vehicles/seat/motion_seat.h"
#include "vehicles/track/track.h"
