// What the driver feels of a car in the steering wheel and the seat.
#pragma once

class cCar;

class cForceFeedback
{
};
