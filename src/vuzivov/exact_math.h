// Functions whose results are the same bytes in every build and on every processor, which the C library doesn't promise.
// Everything that moves the physics world, or travels between players, computes with these. (sqrt is exact by itself.)
// Results are within one unit in the last place of the true value.
#pragma once

struct T_SINE_COSINE
{
    float sine;
    float cosine;
};

T_SINE_COSINE ExactSinCos(float angle);     // radians, any size
float ExactSin(float angle);
float ExactCos(float angle);
float ExactTan(float angle);
float ExactAtan2(float y, float x);         // -pi to pi
float ExactAsin(float x);                   // beyond -1..1: the nearest end
float ExactAcos(float x);

float ExactExp(float x);
float ExactLog(float x);                    // natural; -infinity for 0, not a number below
float ExactPow(float base, float exponent); // a negative base only with a whole exponent
