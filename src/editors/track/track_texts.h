// What the driving-line editor says of its selection. With the engine held.
#pragma once

#include <string>

class cCar;
struct T_TRACK;
struct T_TURN;

std::string DescribeTurn(const T_TURN& turn);
std::string DescribeDriver(const cCar* car, const T_TRACK* track);
std::string DescribeJunction(const T_TRACK* track);     // which trucks take it as an alternate track; empty for the main one
